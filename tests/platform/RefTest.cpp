/*
 * Counts destructor runs to show that an object shared by two references, one of them typed as its
 * base, lives until the last lets go.
 */
#include "platform/ref.h"

namespace {

struct Probe : platform::Counted {
  explicit Probe(int& gone) : m_gone(gone) {}
  ~Probe() override { ++m_gone; }
  int& m_gone;
};

TEST(Ref, TheLastOneFreesTheObject) {
  int gone = 0;
  platform::Ref<Probe> first(new Probe(gone));
  platform::Ref<platform::Counted> second = first;
  first = nullptr;
  EXPECT_EQ(gone, 0);
  // Assigning a reference to itself must not free the object in between.
  second = second;
  second = nullptr;
  EXPECT_EQ(gone, 1);
}

}  // namespace
