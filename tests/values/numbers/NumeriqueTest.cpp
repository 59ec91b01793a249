/*
 * Tests the decimal number type, a signed 128-bit integer with a precision and a number of
 * decimals (its scale). lit() and ecrit() turn values from and to text and check the status on the
 * way, so that cases read as plain decimals. As a status, 1 means that digits were lost, 2 that
 * the number or its text does not fit, and 4 a zero divisor or a negative value for an unsigned
 * target. Rounding depends on the operation, so several tests use negative halves to tell the
 * directions apart.
 */
#include "values/numbers/Numerique.h"

#include "values/numbers/Monetaire.h"

namespace {

CNumerique lit(const char* text, int expected = 0) {
  CNumerique n;
  EXPECT_EQ(n.nSetTexteA(text), expected) << text;
  return n;
}

std::string ecrit(const CNumerique& n, const SFormatNumerique& format = {}, int expected = 0) {
  char text[99];
  EXPECT_EQ(n.nFormate(text, format, sizeof text), expected) << text;
  return text;
}

}  // namespace

// Results that were computed another way: see reference.py.
TEST(Numerique, Reference) {
  static const struct {
    char operation;
    const char *a, *b, *result;
    int status;
  } cases[] = {
#include "numerics.inc"
  };
  for (auto& c : cases) {
    const CNumerique a = lit(c.a);
    const CNumerique b = lit(c.b);
    CNumerique result;
    int status = 0;
    switch (c.operation) {
      case '+':
        status = CNumerique::nAjoute(a, b, result);
        break;
      case '-':
        status = CNumerique::nRetranche(a, b, result);
        break;
      case '*':
        status = CNumerique::nMultiplie(a, b, result);
        break;
      case '/':
        status = CNumerique::nDivise(a, b, result);
        break;
      case '%':
        status = CNumerique::nReste(a, b, result);
        break;
      case '<':
        result.nDepuisEntier64(CNumerique::nCompare(a, b));
        break;
      case 'r':
        // nArrondit works in place, so a is copied into result first; b supplies its integer
        // argument.
        status = (result = a).nArrondit(atoi(c.b));
        break;
    }
    EXPECT_EQ(ecrit(result), c.result) << c.a << ' ' << c.operation << ' ' << c.b;
    EXPECT_EQ(status, c.status) << c.a << ' ' << c.operation << ' ' << c.b;

    // The keys for sorting order the same way and give the value back.
    uint8_t keyA[32], keyB[32];
    EXPECT_EQ(a.nEcritCleTri(keyA), 0);
    EXPECT_EQ(b.nEcritCleTri(keyB), 0);
    // memcmp reads all 32 bytes of arrays that start uninitialised, so the keys have to fill them
    // entirely.
    const int order = memcmp(keyA, keyB, sizeof keyA);
    EXPECT_EQ((order > 0) - (order < 0), CNumerique::nCompare(a, b)) << c.a << ' ' << c.b;
    // The key is read into a number with the decimals of a, so that trailing zeros match the text
    // too.
    CNumerique back(38, a.nGetEchelle());
    EXPECT_EQ(back.nLitCleTri(keyA), 0);
    EXPECT_EQ(ecrit(back), c.a);
  }
}

TEST(Numerique, ReadsTexts) {
  const std::string many = "0." + std::string(60, '3');
  const struct {
    std::string text, expected;
    // Leading zeros count: +007.50 has precision 5. 12 followed by 60 zero decimals keeps 37 of
    // them, since 12 * 10^37 is below 2^127 and 12 * 10^38 is not.
    int precision, scale, status;
  } cases[] = {
      {"1e5", "100000", 6, 0, 0},
      {"12abc", "12", 2, 0, 0},
      {" - 3,5", "-3.5", 2, 1, 0},
      {"+007.50", "7.50", 5, 2, 0},
      {"1.25 E + 1", "12.5", 3, 1, 0},
      {"1.5d-2", "0.015", 3, 3, 0},
      {"1.2.3", "1.2", 2, 1, 0},
      {"-0", "0", 1, 0, 0},
      {"", "0", 0, 0, 0},
      {"170141183460469231731687303715884105727", "170141183460469231731687303715884105727", 38, 0, 0},
      // Decimals beyond the 38th are dropped, and those that find no room.
      {"1.23456789012345e-30", "0.00000000000000000000000000000123456789", 38, 38, 1},
      {many, "0." + std::string(38, '3'), 38, 38, 1},
      {"12." + std::string(60, '0'), "12." + std::string(37, '0'), 38, 37, 0},
      {"0." + std::string(60, '0') + "1e61", "1", 38, 0, 0},
      {"7e-2000000000", "0." + std::string(38, '0'), 38, 38, 1},
      {"0e99999999999", "0", 38, 0, 0},
  };
  for (auto& c : cases) {
    const CNumerique n = lit(c.text.c_str(), c.status);
    EXPECT_EQ(ecrit(n), c.expected) << c.text;
    EXPECT_EQ(n.nGetPrecision(), c.precision) << c.text;
    EXPECT_EQ(n.nGetEchelle(), c.scale) << c.text;
  }
  // The first text is 2^127, one more than the largest value.
  for (const char* text : {"170141183460469231731687303715884105728", "1e39", "2e38", "1e999999999"})
    lit(text, 2);
  CNumerique wide;
  EXPECT_EQ(wide.nSetTexteW(u"-12,5e1"), 0);
  EXPECT_EQ(ecrit(wide), "-125");
  EXPECT_EQ(wide.nSetTexteA(nullptr), 0);
  EXPECT_TRUE(wide.bEstNul());
}

TEST(Numerique, Formats) {
  const struct {
    const char* text;
    // In order: flags, kind, width and decimals, where -1 sets no fixed count. Flag 1 aligns left
    // and wins over the zero fill of 2; 8 adds a plus sign and 16 groups the digits in threes.
    SFormatNumerique format;
    // Negative numbers in hexadecimal and octal are two's complement, with the leading digit
    // repeated up to the width: -2 in four places is FFFE, while -256 without a width is f00.
    const char* expected;
    // Kind f rounds halves upwards, -1.5 to -1 and 2.5 to 3, but kind d turns -1.5 into -2.
    int status;
  } cases[] = {
      {"1234567.891", {16, 'f', 0, 2}, "1 234 567.89", 1},
      {"1234567.891", {16 | 8, 'f', 0, -1}, "+1 234 567.891", 0},
      {"-0.4", {1, 'f', 0, 0}, "-0", 1},
      {"-1.5", {1, 'f', 0, 0}, "-1", 1},
      {"2.5", {1, 'f', 0, 0}, "3", 1},
      {"2.5", {0, 'f', 8, 3}, "   2.500", 0},
      {"-2.5", {2, 'f', 8, 3}, "-002.500", 0},
      {"2.5", {1 | 2, 'f', 6, -1}, "2.5   ", 0},
      {"-1.5", {1, 'd', 0, -1}, "-2", 1},
      {"1234.5", {1, 'e', 0, -1}, "1.2345e+03", 0},
      {"-0.0125", {1, 'E', 0, 5}, "-1.250E-02", 0},
      {"0", {1, 'e', 0, -1}, "0e+00", 0},
      {"255", {0, 'x', 4, -1}, "  ff", 0},
      {"-2", {0, 'X', 4, -1}, "FFFE", 0},
      {"-256", {1, 'x', 0, -1}, "f00", 0},
      {"-8", {0, 'o', 5, -1}, "77770", 0},
  };
  for (auto& c : cases) EXPECT_EQ(ecrit(lit(c.text), c.format, c.status), c.expected) << c.text;

  char text[] = "......";
  // Five bytes hold four characters and the terminator, so only the last four of 1234.5 remain.
  EXPECT_EQ(lit("1234.5").nFormate(text, {}, 5), 2);
  EXPECT_STREQ(text, "34.5");
  EXPECT_EQ(lit("7").nFormate(text, {0, 'f', 0, INT32_MAX}, 5), 2);
  // Byte 5 is the first one past the size given, so it must keep its dot.
  EXPECT_EQ(text[5], '.');
}

TEST(Numerique, Rounding) {
  const struct {
    const char* text;
    // Mode 0 rounds halves up, so -1.5 gives -1 but -1.51 gives -2. Mode 1 rounds down. Mode 2
    // goes up as if only the first dropped digit counted: 1.2 gives 2, 1.01 gives 1.
    int scale, mode;
    const char* expected;
  } cases[] = {{"-1.5", 0, 0, "-1"}, {"-1.51", 0, 0, "-2"}, {"1.5", 0, 0, "2"},  {"1.9", 0, 1, "1"},
               {"-1.1", 0, 1, "-2"}, {"1.2", 0, 2, "2"},    {"1.01", 0, 2, "1"}, {"0.95", 1, 0, "1.0"}};
  for (auto& c : cases) {
    CNumerique n = lit(c.text);
    EXPECT_EQ(n.nReduitEchelle(c.scale, c.mode), 1) << c.text;
    EXPECT_EQ(ecrit(n), c.expected) << c.text;
  }
  CNumerique n = lit("-1.5");
  // Unlike mode 0 above, nSetEchelle turns the same -1.5 into -2.
  EXPECT_EQ(n.nSetEchelle(0), 1);
  EXPECT_EQ(ecrit(n), "-2");
  EXPECT_EQ(n.nSetEchelle(3), 0);
  EXPECT_EQ(ecrit(n), "-2.000");
  n = lit("-12.75");
  n.nPartieDecimale();
  EXPECT_EQ(ecrit(n), "0.75");
}

TEST(Numerique, ArithmeticAtItsLimits) {
  CNumerique r = lit("5");
  EXPECT_EQ(CNumerique::nDivise(lit("1"), lit("0.00"), r), 4);
  EXPECT_EQ(CNumerique::nReste(lit("7"), lit("0.9"), r), 4);  // the integer part of the divisor is 0
  // Both failed calls leave the earlier result alone.
  EXPECT_EQ(ecrit(r), "5");
  EXPECT_EQ(CNumerique::nDivise(lit("-1"), lit("3"), r), 1);
  EXPECT_EQ(ecrit(r), "-0.3333333333333333333333333333333333334");
  EXPECT_EQ(CNumerique::nAjoute(lit("1.5"), lit("2.25"), r), 0);
  EXPECT_EQ(r.nGetPrecision(), 38);

  const CNumerique most = lit("170141183460469231731687303715884105727");
  EXPECT_EQ(CNumerique::nAjoute(most, lit("1"), r), 2);
  EXPECT_EQ(CNumerique::nMultiplie(most, lit("2"), r), 2);
  // Without the point the sum is 2^127, one too many. Its last decimal, an 8, is dropped instead
  // of the sum being refused, hence status 1.
  EXPECT_EQ(CNumerique::nAjoute(lit("17.0141183460469231731687303715884105727"),
                                lit("0.0000000000000000000000000000000000001"), r),
            1);
  EXPECT_EQ(ecrit(r), "17.014118346046923173168730371588410572");

  CNumerique n = most;
  // On overflow the value still wraps to the most negative one, which the next call uses.
  EXPECT_EQ(n.nIncremente(), 2);
  EXPECT_EQ(n.nValeurAbsolue(), 2);  // the most negative value has no magnitude
  n = lit("-0.5");
  EXPECT_EQ(n.nIncremente(), 0);
  EXPECT_EQ(ecrit(n), "0.5");
  EXPECT_EQ(n.nDecremente(), 0);
  EXPECT_EQ(ecrit(n), "-0.5");
}

TEST(Numerique, NativeStorage) {
  uint8_t bytes[18];
  memset(bytes, 0xEE, sizeof bytes);
  CNumerique n = lit("999");
  EXPECT_EQ(n.nExporte(bytes, 3, 2), 2);  // 99900 needs more than the two bytes of three digits
  EXPECT_EQ(bytes[0], 0xEE);
  EXPECT_EQ(ecrit(n), "999");

  n = lit("-123.456");
  // Seven digits take four bytes, so byte 4 keeps its filler. -12345.6 hundredths become -12346.
  EXPECT_EQ(n.nExporte(bytes, 7, 2), 1);
  EXPECT_EQ(bytes[4], 0xEE);
  CNumerique back;
  back.nImporte(bytes, 7, 2);
  EXPECT_EQ(ecrit(back), "-123.46");  // dropped digits round down
  EXPECT_EQ(back.nGetTailleMantisse(), 4);

  // Precision 0 asks for the compact form, which begins with the number's own precision and scale,
  // here 3 and 2.
  EXPECT_EQ(lit("-1.25").nExporte(bytes, 0, 0), 0);
  EXPECT_EQ(bytes[0], 3);
  EXPECT_EQ(bytes[1], 2);
  back.LitCompact(bytes);
  EXPECT_EQ(ecrit(back), "-1.25");
  bytes[0] = bytes[1] = 200;  // damaged
  back.LitCompact(bytes);
  EXPECT_EQ(back.nGetEchelle(), 38);

  // Three digits are stored in two bytes, and the limits are those of the bytes, not 999.
  n = CNumerique(3);
  n.SetMinimum();
  EXPECT_EQ(ecrit(n), "-32767");
  n.SetMaximum();
  EXPECT_EQ(ecrit(n), "32767");
}

TEST(Numerique, Integers) {
  const struct {
    const char* text;
    int status32, status64, unsigned32, unsigned64;
  } cases[] = {
      {"1024", 0, 0, 0, 0},
      {"1024.9", 1, 1, 1, 1},
      {"-2147483648", 0, 0, 4, 4},
      {"-2147483649", 2, 0, 4, 4},
      {"2147483648", 2, 0, 0, 0},
      {"4294967296", 2, 0, 2, 0},
      {"-9223372036854775808", 2, 0, 4, 4},
      {"9223372036854775808", 2, 2, 2, 0},
      {"18446744073709551616", 2, 2, 2, 2},
  };
  for (auto& c : cases) {
    const CNumerique n = lit(c.text);
    int32_t i32 = 0;
    int64_t i64 = 0;
    uint32_t u32 = 77;
    // 77 marks an output that was not written: a negative number, status 4, must leave it alone.
    uint64_t u64 = 77;
    EXPECT_EQ(n.nVersEntier32(i32), c.status32) << c.text;
    EXPECT_EQ(n.nVersEntier64(i64), c.status64) << c.text;
    EXPECT_EQ(n.nVersNonSigne32(u32), c.unsigned32) << c.text;
    EXPECT_EQ(n.nVersNonSigne64(u64), c.unsigned64) << c.text;
    const long double value = strtold(c.text, nullptr);
    // Casting a real that is out of range is undefined, so the status is tested first and keeps
    // the cast from running.
    EXPECT_TRUE(c.status32 >= 2 || i32 == static_cast<int32_t>(value)) << c.text;
    EXPECT_TRUE(c.status64 >= 2 || i64 == static_cast<int64_t>(value)) << c.text;
    EXPECT_TRUE(c.unsigned32 >= 2 || u32 == static_cast<uint32_t>(value)) << c.text;
    EXPECT_TRUE(c.unsigned64 >= 2 || u64 == static_cast<uint64_t>(value)) << c.text;
    EXPECT_TRUE(c.unsigned64 != 4 || u64 == 77) << c.text;
  }

  CNumerique n;
  n.nDepuisEntier64(-5);
  EXPECT_EQ(n.nGetPrecision(), 3);
  EXPECT_EQ(ecrit(n), "-5");
  n.nDepuisNonSigne64(UINT64_MAX);
  EXPECT_EQ(ecrit(n), "18446744073709551615");
  n = CNumerique(10, 4);
  // The scale stays 4, while the precision of 10 does not stop a number of 19 digits.
  EXPECT_EQ(n.nSetEntier64(INT64_MIN), 0);
  EXPECT_EQ(ecrit(n), "-9223372036854775808.0000");
  n = CNumerique(38, 38);
  // 2 with 38 decimals would need 2 * 10^38, which is above 2^127.
  EXPECT_EQ(n.nSetEntier64(2), 2);
}

TEST(Numerique, RealsAndCurrency) {
  double real = 0;
  EXPECT_EQ(lit("-1234567.89").nVersReel8(real), 1);
  EXPECT_EQ(real, -1234567.89);
  lit("12345678901234567890123456789.012345678").nVersReel8(real);
  EXPECT_DOUBLE_EQ(real, 12345678901234567890123456789.012345678);
  float real4 = 0;
  lit("0.1").nVersReel4(real4);
  EXPECT_EQ(real4, 0.1f);

  SMonetaire money;
  char text[SMonetaire::kTailleTexte];
  EXPECT_EQ(lit("-1.2345678").nVersMonetaire(money), 1);
  EXPECT_STREQ(money.pszVersTexte(text), "-1.234568");  // down
  CNumerique n;
  // The currency's bytes serve directly as the mantissa, since they count millionths; hence the
  // scale of 6.
  n.SetMantisse(23, 6, &money);
  EXPECT_EQ(ecrit(n), "-1.234568");
  EXPECT_EQ(lit("604462909807314587.353087").nVersMonetaire(money), 0);
  EXPECT_EQ(lit("604462909807314587.353088").nVersMonetaire(money), 2);

  uint32_t low, middle, high;
  int32_t negative;
  uint8_t scale;
  EXPECT_EQ(lit("-4294967297.5").nVersDecimal96(low, middle, high, negative, scale), 0);
  // Without the point the magnitude is 42949672975 = 10 * 2^32 + 15, which gives the low and
  // middle words; the final ones are the sign flag and the scale.
  EXPECT_EQ((std::vector<uint32_t>{low, middle, high, uint32_t(negative), scale}),
            (std::vector<uint32_t>{15, 10, 0, 1, 1}));
}

// Component modules call the operations by their numbers.
TEST(Numerique, OperationTable) {
  CNumerique n = lit("-2.5");
  // The object starts with the pointer to its table of virtual methods, so inserting or moving one
  // of them shifts the numbers that callers use.
  void** const table = *reinterpret_cast<void***>(&n);
  const auto call = [&](int position) {
    // Passing the object as an ordinary first argument relies on the platform's calling convention
    // for methods.
    return reinterpret_cast<int32_t (*)(CNumerique*)>(table[position])(&n);
  };
  EXPECT_EQ(call(1), 1);
  EXPECT_EQ(call(17), 6);
  EXPECT_EQ(call(21), 2);
  EXPECT_EQ(call(23), 1);
  // Entry 11 changes n itself, from -2.5 to 2.5.
  EXPECT_EQ(call(11), 0);
  EXPECT_EQ(ecrit(n), "2.5");
  uint8_t compact[18];
  lit("7.25").EcritCompact(compact);
  reinterpret_cast<void (*)(CNumerique*, const void*)>(table[6])(&n, compact);
  EXPECT_EQ(ecrit(n), "7.25");
  reinterpret_cast<int32_t (*)(CNumerique*, const char16_t*)>(table[29])(&n, u"8");
  EXPECT_EQ(ecrit(n), "8");
}
