/*
 * Checks 256-bit by 128-bit division by multiplying back, on 100000 pseudo-random cases whose
 * fixed seed makes failures repeatable.
 */
#include "values/numbers/EntierLarge.h"

#include <random>

// Words at the edges lead long division through its rare corrections.
TEST(EntierLarge, QuotientAndRemainderGiveTheDividend) {
  constexpr uint32_t edges[] = {0, 0, 1, 2, 0x7FFFFFFF, 0x80000000, 0x80000001, 0xFFFFFFFE, 0xFFFFFFFF};
  std::mt19937 random(1);
  const auto word = [&] { return random() % 4 ? edges[random() % std::size(edges)] : uint32_t(random()); };
  for (int i = 0; i < 100000; ++i) {
    Entier256 dividend;
    Entier128 divisor;
    for (uint32_t& n : dividend.tabMots) n = word();
    for (uint32_t& n : divisor.tabMots) n = word();
    if (divisor.bNul()) continue;
    Entier256 quotient = dividend;
    // Divise leaves the quotient in place of the dividend and returns the remainder.
    const Entier128 remainder = quotient.Divise(divisor);
    ASSERT_LT(remainder, divisor);

    Entier256 sum(remainder);
    for (int j = 0; j < 8; ++j) {
      uint64_t n = 0;
      for (int k = 0; j + k < 8; ++k) {
        // Schoolbook multiplication, lowest word first. Carry, word and product together reach at
        // most 2^64 - 1, so n cannot overflow; from k = 4 on only the carry moves up.
        n += sum.tabMots[j + k] + (k < 4 ? uint64_t{quotient.tabMots[j]} * divisor.tabMots[k] : 0);
        sum.tabMots[j + k] = static_cast<uint32_t>(n);
        n >>= 32;
      }
    }
    ASSERT_EQ(sum, dividend);

    Entier256 produit = Produit(Entier128(dividend), divisor);
    EXPECT_TRUE(produit.Divise(divisor).bNul());
    EXPECT_EQ(produit, Entier256(Entier128(dividend)));
  }
}
