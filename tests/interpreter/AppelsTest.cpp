#include "support/Machine.h"
#include "support/Programme.h"

namespace {

TEST(Calls, PassArgumentsAndReturnAValue) {
  for (const int version : {102, 103, 300, 500}) {
    Programme p(version);
    p.procedure("difference").parametre("a", 8).parametre("b", 8).code([](Code& c) {
      c.lis("a").lis("b").op(135).renvoie();
    });
    p.procedure("twice").parametre("n", 8).locale("kept", 8).code([](Code& c) {
      c.vide().lis("n").entier(-1).appelle("difference", 2).ecris("kept");
      c.vide().lis("kept").lis("n").entier(-1).op(136).appelle("difference", 2).renvoie();
    });
    for (int i = 0; i < 2; ++i) EXPECT_EQ(p.appelle("twice", {21}), 43) << version;
  }
}

}  // namespace
