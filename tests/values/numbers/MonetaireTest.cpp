#include "values/numbers/Monetaire.h"

namespace {

SMonetaire lit(const char* text) {
  SMonetaire m;
  EXPECT_TRUE(m.bDepuisTexteA(text)) << text;
  return m;
}

std::string ecrit(const SMonetaire& m) {
  char text[SMonetaire::kTailleTexte];
  return m.pszVersTexte(text);
}

}  // namespace

// Results that were computed another way (see reference.py); an empty one does not fit.
TEST(Monetaire, Reference) {
  static const struct {
    char operation;
    const char *a, *b, *result;
  } cases[] = {
#include "currencies.inc"
  };
  for (auto& c : cases) {
    SMonetaire a;
    bool fits = false;
    if (c.operation == 'r') {
      fits = a.bDepuisReel(strtod(c.a, nullptr));
    } else {
      a = lit(c.a);
      const SMonetaire b = lit(c.b);
      switch (c.operation) {
        case '+':
          fits = a.bAjoute(b);
          break;
        case '-':
          fits = a.bSoustrait(b);
          break;
        case '*':
          fits = a.bMultiplie(b);
          break;
        case '/':
          fits = a.bDivise(b);
          break;
      }
    }
    EXPECT_EQ(fits, *c.result != 0) << c.a << ' ' << c.operation << ' ' << c.b;
    if (fits) {
      EXPECT_EQ(ecrit(a), c.result) << c.a << ' ' << c.operation << ' ' << c.b;
      EXPECT_EQ(a.rVersReel(), strtod(c.result, nullptr));
    }
  }
}
