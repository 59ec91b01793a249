/*
 * Tests the currency type, a signed count of millionths whose limit is 604462909807314587.353087,
 * or 2^79 - 1 of them. lit() and ecrit() carry values in and out as text, so expectations stay in
 * decimal. The arithmetic changes the left operand in place and returns whether the result fits.
 * The tests also pin down what a failure leaves behind: arithmetic keeps the old value, while
 * conversions store another one.
 */
#include "values/numbers/Monetaire.h"

#include <cmath>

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
    // A real has only one operand, so b is not parsed here.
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
      // Both sides must be the same double, not merely close.
      EXPECT_EQ(a.rVersReel(), strtod(c.result, nullptr));
    }
  }
}

TEST(Monetaire, Texts) {
  const struct {
    const char *text, *expected;
  } cases[] = {{"12.3456789", "12.345678"}, {" -0.5", "-0.5"}, {"+3.000000", "3"}, {"abc", "0"},
               {"-0.000001", "-0.000001"},  {"1.2.3", "1.2"},  {".25x", "0.25"},   {"-0", "0"}};
  for (auto& c : cases) EXPECT_EQ(ecrit(lit(c.text)), c.expected) << c.text;
  SMonetaire m;
  EXPECT_TRUE(m.bDepuisTexteW(u"-604462909807314587.353087"));
  EXPECT_EQ(ecrit(m), "-604462909807314587.353087");
  // Only -1e begins with a minus and is readable, its empty exponent ignored; the two others are
  // too large and leave 0.
  for (const char* text :
       {"604462909807314587.353088", "-1e", "99999999999999999999999999999999999999999999"}) {
    const bool fits = text[0] == '-';
    EXPECT_EQ(m.bDepuisTexteA(text), fits) << text;
    EXPECT_EQ(ecrit(m), fits ? "-1" : "0");
  }
}

TEST(Monetaire, StaysAsItWasWhenTheResultDoesNotFit) {
  SMonetaire most = lit("604462909807314587.353087");
  EXPECT_FALSE(most.bAjoute(lit("0.000001")));
  EXPECT_FALSE(most.bIncremente());
  EXPECT_FALSE(most.bMultiplie(lit("1.1")));
  EXPECT_FALSE(most.bDivise(lit("0")));
  EXPECT_FALSE(most.bDivise(lit("0.1")));
  // The range is symmetric, so negating the largest value gives the smallest.
  most.Oppose();
  EXPECT_FALSE(most.bSoustrait(lit("0.000001")));
  EXPECT_FALSE(most.bDecremente());
  EXPECT_EQ(ecrit(most), "-604462909807314587.353087");
  // Here the operand is the very object being changed.
  EXPECT_TRUE(most.bSoustrait(most));
  EXPECT_EQ(ecrit(most), "0");
}

TEST(Monetaire, IntegersAndReals) {
  const struct {
    const char* text;
    // The whole value drops decimals towards zero, except within seven millionths of the next
    // integer: 2.999993 gives 3. The rounded one takes halves away from zero.
    int64_t whole, rounded;
  } cases[] = {{"2.999992", 2, 3},
               {"2.999993", 3, 3},
               {"-2.5", -2, -3},
               {"2.499999", 2, 2},
               {"604462909807314587.353087", 604462909807314587, 604462909807314587}};
  for (auto& c : cases) {
    EXPECT_EQ(lit(c.text).nVersEntier64(), c.whole) << c.text;
    EXPECT_EQ(lit(c.text).nVersEntier64Arrondi(), c.rounded) << c.text;
  }
  SMonetaire m;
  EXPECT_TRUE(m.bDepuisEntier64(-604462909807314587));
  EXPECT_EQ(ecrit(m), "-604462909807314587");
  EXPECT_FALSE(m.bDepuisEntier64(-604462909807314588));
  // An integer that does not fit stops at the limit, unlike texts and reals, which leave 0.
  EXPECT_EQ(ecrit(m), "-604462909807314587.353087");
  EXPECT_EQ(SMonetaire::nCompareEntier(lit("-3.000001"), -3), -1);
  EXPECT_EQ(SMonetaire::nCompareEntier(lit("3"), 3), 0);
  EXPECT_EQ(SMonetaire::nCompare(lit("0.1"), lit("-700")), 1);
  for (const double real : {HUGE_VAL, -HUGE_VAL, std::nan(""), 1e18, 1e300}) {
    // Starting from 5 proves that the failed conversion itself writes the 0.
    m = lit("5");
    EXPECT_FALSE(m.bDepuisReel(real));
    EXPECT_EQ(ecrit(m), "0");
  }
}
