/*
 * Checks the formatting of numbers that are already text, the conversion of reals to text, and the
 * storage size of a decimal number by its precision. The large table drives the formatter through
 * rounding, exponents, padding and trimming. The formatter changes the string it is given.
 */
#include "foundation/strings/codecs/TexteNumerique.h"

TEST(TexteNumerique, Formats) {
  // A width or decimals of -1 and digits of 0 set no limit. Alignment 0 pads on the left, 1 on the
  // right, 2 not at all. "*E*" stands for a number that does not fit, such as 123 in a width of 2.
  // Rounding may carry into a new digit, as -9.96 becomes -10.0, and a result of zero loses its
  // minus sign.
  struct {
    const char* text;
    int width, decimals, digits, alignment;
    bool expand, trim;
    const char* expected;
  } const cases[] = {
      {"1.5e3", -1, -1, 0, 0, true, false, "1500"},
      {" 1.5e+003 ", -1, -1, 0, 0, true, false, "1500"},
      {"-1.5e-003", -1, -1, 0, 0, true, false, "-0.0015"},
      {"1.5e-1", -1, -1, 0, 0, true, false, "0.15"},
      {"123.45e1", -1, -1, 0, 0, true, false, "1234.5"},
      {"1.5e+010", -1, -1, 0, 0, false, true, "1.5e+010"},  // the exponent keeps its zero
      {"1e500", -1, -1, 0, 0, true, false, "*E*"},
      {"1.25", -1, 1, 0, 0, true, false, "1.3"},
      {"-9.96", -1, 1, 0, 0, true, false, "-10.0"},
      {"9.5", -1, 0, 0, 0, true, false, "10"},
      {".5", -1, 0, 0, 0, true, false, "1"},
      {"12.", -1, 0, 0, 0, true, false, "12"},
      {"12", -1, 2, 0, 0, true, false, "12.00"},
      {"12.5", -1, 3, 0, 0, true, false, "12.500"},
      {"+12,500", -1, -1, 0, 0, true, false, "12,5"},
      {"-0.001", -1, 2, 0, 0, true, false, "0.00"},
      {"123456789", -1, -1, 6, 0, true, false, "123457000"},
      {"0.00999996", -1, -1, 5, 0, true, false, "0.01"},
      {"999999.6", -1, -1, 6, 0, true, false, "1000000"},
      {"123", 2, -1, 0, 0, true, false, "*E*"},
      {"12", 5, -1, 0, 0, true, false, "   12"},
      {"12", 5, -1, 0, 1, true, false, "12   "},
      {"12", 5, -1, 0, 2, true, false, "12"},
      {"12.500", -1, 3, 0, 0, true, true, "12.5"},
      {"", -1, -1, 6, 0, true, true, ""},
  };
  for (auto& c : cases) {
    std::string text = c.text;
    FormateTexteNumerique(text, c.width, c.decimals, c.digits, c.alignment, c.expand, c.trim);
    EXPECT_EQ(text, c.expected) << c.text;
  }
}

TEST(TexteNumerique, Reals) {
  EXPECT_EQ(Reel4VersTexte(0.1f), "0.1");
  EXPECT_EQ(Reel4VersTexte(1.0f), "1");
  // Six significant digits are kept and the rest filled with zeros. The 8-byte reals below keep
  // thirteen, which hides the binary error of 0.1 + 0.2.
  EXPECT_EQ(Reel4VersTexte(123456789.0f), "123457000");
  EXPECT_EQ(Reel4VersTexte(-0.0f), "0");
  EXPECT_EQ(Reel8VersTexte(1.0 / 3), "0.3333333333333");
  EXPECT_EQ(Reel8VersTexte(0.1 + 0.2), "0.3");
  EXPECT_EQ(Reel8VersTexte(1e100), "1" + std::string(100, '0'));
  EXPECT_EQ(Reel8VersTexte(-1.25e-300), "-0." + std::string(299, '0') + "125");
}

TEST(TexteNumerique, MantissaSizes) {
  // The size is the fewest bytes for a signed number of so many digits: 9999999 exceeds the
  // 8388607 of three bytes and needs four. Precisions outside 1 to 38 give 18.
  for (const auto& [precision, size] :
       {std::pair{0, 18}, {1, 1}, {7, 4}, {9, 4}, {19, 9}, {38, 16}, {39, 18}, {-1, 18}}) {
    EXPECT_EQ(nTailleMantisseNumerique(precision), size) << precision;
  }
}
