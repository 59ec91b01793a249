/*
 * Pins down the exact output of the printing functions, the message templates and the conversions
 * between numbers and texts, mostly as tables of a call and its expected result. The expectations
 * follow the C library of Windows where it differs from others, as in exponents of three digits
 * and %I64d. Bounded and failing calls are also checked for what they leave untouched.
 */
#include "platform/formats.h"

#include <cmath>
#include <limits>

#include "platform/errors.h"

namespace {

using namespace platform;

constexpr double kInfinity = std::numeric_limits<double>::infinity();

TEST(Formats, IntegersAndTexts) {
  // A few rules are easy to break. A precision switches off zero padding, so %08.3d gives five
  // blanks and 005. A negative width from an argument aligns left. %hd keeps the low 16 bits:
  // 0x18000 becomes 0x8000, or -32768. A null text prints as (null), which a precision shortens
  // like other texts. An unknown letter prints as itself, while %n prints nothing.
  const std::pair<std::string, const char*> cases[] = {
      {printed("%d|%5d|%-5d|%05d|%+d|% d|%.3d", -7, 42, 42, -42, 5, 5, 7), "-7|   42|42   |-0042|+5| 5|007"},
      {printed("%u %x %X %o %#x %#X %#o %#x", -1, 255, 255, 8, 255, 255, 8, 0),
       "4294967295 ff FF 10 0xff 0XFF 010 0"},
      {printed("%I64d %lld %I64u %I32d %ld %hd %hu", INT64_MIN, 5ll, UINT64_MAX, 6, 7l, 0x18000, 0x18000),
       "-9223372036854775808 5 18446744073709551615 6 7 -32768 32768"},
      {printed("%08X %4.2x %-6.3d| %08.3d %.0d.", 0xABCu, 5, 5, 5, 0), "00000ABC   05 005   |      005 ."},
      {printed("%*d|%-*d|%*d|%.*s", 4, 1, 4, 1, -4, 1, 2, "abc"), "   1|1   |1   |ab"},
      {printed("%s %5s %-5s| %.2s %s %.3s", "é", "ab", "ab", "abc", nullptr, nullptr),
       "é    ab ab   | ab (null) (nu"},
      {printed("%S %ls %hs %.1S %c%C%-3c|", u"€é", u"w", "h", u"xy", 'a', u'é', 'b'), "€é w h x aéb  |"},
      {printed("%p %08p %10p", 0x12FF7C, 0, 0xABC), "0012FF7C 00000000   00000ABC"},
      {printed("100%% %Fs %y %n", "far", 0), "100% far y "},
      {printed("%"), ""},
      {printed("%s", std::string(3000, 'x').c_str()), nullptr},
  };
  // A null expectation stands for the 3000 letters, a text longer than a small fixed buffer would
  // hold.
  for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected ? expected : std::string(3000, 'x'));
}

TEST(Formats, Reals) {
  // Halves are judged by the exact binary value: 0.25 is a true half and gives 0.3, but 0.35 is
  // stored slightly below and gives 0.3 too, as 1.005 gives 1.00. Zero padding does not apply to
  // infinities and NaN, which get blanks.
  const std::pair<std::string, const char*> cases[] = {
      {printed("%f %.0f %#.0f %.2f %8.3f %-8.1f| %08.2f", 1.5, 3.0, 3.0, -0.005, 3.14159, 2.5, -1.5),
       "1.500000 3 3. -0.01    3.142 2.5     | -0001.50"},
      {printed("%e %.0e %.2E %e", 12345.678, 9.5, 1e-300, 0.0),
       "1.234568e+004 1e+001 1.00E-300 0.000000e+000"},
      {printed("%g %g %g %g %G %#g %.3g", 0.0001, 0.00001, 100000.0, 1000000.0, 1e-10, 1.5, 1234.0),
       "0.0001 1e-005 100000 1e+006 1E-010 1.50000 1.23e+003"},
      // Values exactly halfway go away from zero, in every position; their neighbours do not.
      {printed("%.0f %.0f %.1f %.2f %.1f %.0e %.1e %.3e", 0.5, 2.5, 0.25, 0.125, 0.35, 25.0, 12500.0,
               12345.0),
       "1 3 0.3 0.13 0.3 3e+001 1.3e+004 1.235e+004"},
      {printed("%.1f %.2f", 1125899906842624.25, 1.005), "1125899906842624.3 1.00"},
      {printed("%5.1f|%-5f|%05G|%+f", kInfinity, -kInfinity, std::nan(""), kInfinity),
       "  inf|-inf |  NAN|+inf"},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);

  const std::string longest = printed("%.1100f", -std::numeric_limits<double>::max());
  // The sign, 309 digits before the point, the point and 1100 digits behind it.
  EXPECT_EQ(longest.size(), 1u + 309 + 1 + 1100);
}

TEST(Formats, BoundedForms) {
  char out[8];
  // The filling shows which bytes a call has left alone.
  memset(out, '#', sizeof out);
  // Text that does not fit is cut at the limit and reported as -1, without an ending zero: the
  // fifth byte is still '#'.
  EXPECT_EQ(print(out, 4, "%s", "abcdef"), -1);
  EXPECT_EQ(std::string(out, 5), "abcd#");
  // Text that fits exactly returns its length but has no ending zero either; only a limit of 5
  // leaves room for it.
  EXPECT_EQ(print(out, 4, "%d", 1234), 4);
  EXPECT_EQ(std::string(out, 5), "1234#");
  EXPECT_EQ(print(out, 5, "%d", 1234), 4);
  EXPECT_EQ(out[4], 0);
  // This form keeps one place for the ending zero, so 4 units hold three letters, and it returns
  // the number stored instead of -1.
  EXPECT_EQ(print_ended(out, 4, "%s", "abcdef"), 3);
  EXPECT_STREQ(out, "abc");
  EXPECT_EQ(print_ended(out, 0, "x"), 0);

  // vprint takes a va_list, which only a function with variable arguments can supply.
  const auto wide = [](char16_t* units, size_t count, const char16_t* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int length = vprint(units, count, format, arguments);
    va_end(arguments);
    return length;
  };
  char16_t units[32];
  // In a wide format %s takes wide text, while %S and %hs take narrow text. The length counts
  // units, not bytes: three letters, -0042, 0.5 and four blanks are 15.
  const int length = wide(units, 32, u"%s %S %hs %05d %g", u"Ж", "€", "é", -42, 0.5);
  EXPECT_EQ(length, 15);
  EXPECT_EQ(std::u16string(units), u"\u0416 \u20AC \u00E9 -0042 0.5");
}

TEST(Formats, MessageTemplates) {
  // Each argument fills 32 bits, pointers included, and templates count from 1: %2 is 0xFFFFFFFE,
  // printed as -2, and %10 is 11.
  const uint32_t arguments[] = {
      reinterpret_cast<uint32_t>("Clients"), 0xFFFFFFFE, 0xAB, 0, 'z', 0, 0, 0, 0, 11};
  // Refused are numbers beyond the count, unfinished templates, results without text, and formats
  // that need more than one 32-bit argument, write to memory or take wide text. %0 ends the
  // message, so what follows it does not appear.
  const struct {
    const char* message;
    int count;
    const char* text;  // null: refused
  } cases[] = {
      {"Le fichier %1 a %2!d! lignes", 2, "Le fichier Clients a -2 lignes"},
      {"%3!08X! %3!x! %3!u! %3!08lx! %3!p! %10!d! %5!c!", 11, "000000AB ab 171 000000ab 000000AB 11 z"},
      {"%1%1!10s!%1!-10s!|%1!.3s!", 1, "Clients   ClientsClients   |Cli"},
      {"100%% %.%!%n%r%t%b.%0 hidden %9", 0, "100% .!\r\n\r\t ."},
      {"%4", 4, "(null)"},
      {"%3", 2, nullptr},
      {"%2!d", 2, nullptr},
      {"%2!*d!", 2, nullptr},
      {"%2!I64d!", 2, nullptr},
      {"%2!f!", 2, nullptr},
      {"%2!n!", 2, nullptr},
      {"%1!S!", 2, nullptr},
      {"%1!ls!", 2, nullptr},
      {"50%", 0, nullptr},
      {"", 0, nullptr},
      {"%0", 0, nullptr},
  };
  for (const auto& c : cases) {
    std::string text = "before";
    set_last_error(0);
    EXPECT_EQ(format(c.message, arguments, c.count, text), c.text != nullptr) << c.message;
    // A refused template must leave the target as it was.
    EXPECT_EQ(text, c.text ? c.text : "before");
    EXPECT_EQ(last_error(), c.text ? 0u : 87u);
  }
  std::string text(600, 'x');  // the target may be an argument
  const uint32_t own[] = {reinterpret_cast<uint32_t>(text.c_str())};
  // The argument points into the target itself, so the result has to be complete before the target
  // changes.
  ASSERT_TRUE(format("%1%1", own, 1, text));
  EXPECT_EQ(text, std::string(1200, 'x'));
}

TEST(Formats, RealsToTextAndDigits) {
  // The digits are significant ones. 1234567 fits into seven and stays plain, while 123456789 is
  // rounded and gets an exponent. Small values change over early: 0.1 stays plain, 0.05 does not.
  const struct {
    double value;
    int digits;
    const char* text;
  } cases[] = {
      {0, 15, "0"},
      {1, 7, "1"},
      {-0.1f, 7, "-0.1"},
      {0.05, 15, "5e-002"},
      {123456789, 7, "1.234568e+008"},
      {1234567, 7, "1234567"},
      {16777216, 7, "1.677722e+007"},
      {1e100, 14, "1e+100"},
      {0.1 + 0.2, 15, "0.3"},
      {-1.5e-300, 15, "-1.5e-300"},
      {kInfinity, 7, "inf"},
  };
  for (const auto& c : cases) {
    char text[40];
    real_to_text(c.value, c.digits, text);
    EXPECT_STREQ(text, c.text);
  }

  int point;
  bool negative;
  // Six digits behind the point are asked for; the result has no point, and the position tells
  // where it belongs: 3 here, for 123.456789.
  EXPECT_EQ(real_digits(-123.4567891, 6, point, negative), "123456789");
  EXPECT_EQ(point, 3);
  EXPECT_TRUE(negative);
  // 0.0078125 is a true half at the sixth place and rounds away from zero to 0.007813. The zero
  // before the point counts as a digit, hence position 1.
  EXPECT_EQ(real_digits(0.0078125, 6, point, negative), "0007813");
  EXPECT_EQ(point, 1);
  EXPECT_FALSE(negative);
}

TEST(Formats, TextsToNumbers) {
  // The last column is the number of characters used, leading blanks included; 0 means that no
  // number was found and the end is the start of the text. An exponent without digits is left
  // unread, so "1e" uses one character. Even an exponent too long for an integer must give
  // infinity rather than wrap around.
  const struct {
    const char* text;
    double value;
    int read;
  } reals[] = {
      {"12.5", 12.5, 4},
      {" \t-1.5e3x", -1500, 8},
      {"+.5", 0.5, 3},
      {"5.", 5, 2},
      {"1e", 1, 1},
      {"1,5", 1, 1},
      {"inf", 0, 0},
      {"nan", 0, 0},
      {"0x10", 0, 1},
      {"", 0, 0},
      {"-", 0, 0},
      {"--1", 0, 0},
      {".e5", 0, 0},
      {"1e999", kInfinity, 5},
      {"10e99999999999999999999", kInfinity, 23},
      {"-1e-999", 0, 7},
      {"0.1", 0.1, 3},
      {"0.0001e999", kInfinity, 10},
      {"1.7976931348623157e308", 1.7976931348623157e308, 22},
  };
  for (const auto& c : reals) {
    const char* end;
    EXPECT_EQ(text_to_real(c.text, &end), c.value) << c.text;
    EXPECT_EQ(end - c.text, c.read) << c.text;
  }

  // Values out of range stop at the nearest limit, yet all their digits are used. A blank after
  // the sign means no number.
  const struct {
    const char* text;
    int64_t value;
    int read;
  } integers[] = {
      {" 42abc", 42, 3},
      {"-9223372036854775808", INT64_MIN, 20},
      {"9223372036854775808", INT64_MAX, 19},
      {"-99999999999999999999", INT64_MIN, 21},
      {"+7", 7, 2},
      {"- 7", 0, 0},
      {"x", 0, 0},
  };
  for (const auto& c : integers) {
    const char* end;
    EXPECT_EQ(text_to_integer(c.text, &end), c.value) << c.text;
    EXPECT_EQ(end - c.text, c.read) << c.text;
  }
}

TEST(Formats, ComparesAsciiLettersOnly) {
  EXPECT_EQ(compare_ascii("Abc", "aBC"), 0);
  EXPECT_NE(compare_ascii("é", "É"), 0);
  EXPECT_LT(compare_ascii("ab", "abc"), 0);
  // Bytes compare as unsigned: é starts with 0xC3, above z at 0x7A.
  EXPECT_GT(compare_ascii("é", "z"), 0);
  // Letters compare in lower case: _ is 0x5F, below a at 0x61 but above A at 0x41.
  EXPECT_LT(compare_ascii("_", "A"), 0);
  EXPECT_EQ(compare_ascii("abX", "ABy", 2), 0);
}

}  // namespace
