#include "platform/locale.h"

#include "platform/errors.h"
#include "platform/settings.h"

namespace {

using namespace platform;

std::string number(const char* value, const NumberFormat& format) {
  char out[64] = "refused";
  const int size = format_number(1036, value, format, out, sizeof out);
  EXPECT_TRUE(size == 0 || size == static_cast<int>(strlen(out)) + 1);
  return out;
}

TEST(Locale, Numbers) {
  const struct {
    const char* value;
    NumberFormat format;
    const char* text;
  } cases[] = {
      {"1234567.891", {}, "1,234,567.89"},
      {"-1234567.895", {.decimal = ",", .thousands = " "}, "-1 234 567,90"},
      {"999.995", {}, "1,000.00"},
      {"0.5", {.leading_zero = false}, ".50"},
      {"0.4", {.digits = 0, .leading_zero = false}, "0"},
      {"0012345678", {.digits = 0, .grouping = 32}, "1,23,45,678"},
      {"12345678", {.digits = 0, .grouping = 0}, "12345678"},
      {"12345678", {.digits = 0, .grouping = 30}, "12345,678"},
      {".5", {.digits = 1}, "0.5"},
      {"5.", {.digits = 1}, "5.0"},
      {"-0.001", {}, "0.00"},
      {"-7", {.digits = 0, .negative_order = 0}, "(7)"},
      {"-7", {.digits = 0, .negative_order = 2}, "- 7"},
      {"-7", {.digits = 0, .negative_order = 3}, "7-"},
      {"-7", {.digits = 0, .negative_order = 4}, "7 -"},
      {"-7", {.negative_order = 5}, "refused"},
      {"", {}, "refused"},
      {"-", {}, "refused"},
      {"1,5", {}, "refused"},
      {"1.2.3", {}, "refused"},
      {"+1", {}, "refused"},
      {"1", {.digits = 0xFFFFFFFF}, "refused"},
  };
  for (const auto& c : cases) EXPECT_EQ(number(c.value, c.format), c.text) << c.value;

  char out[5] = "";
  EXPECT_EQ(format_number(1036, "1.25", {}, out, 4), 0);
  EXPECT_EQ(last_error(), 122u);
  EXPECT_EQ(format_number(1036, "1.25", {}, nullptr, 0), 5);
  EXPECT_EQ(format_number(1036, "1.25", {}, out, 5), 5);
  EXPECT_STREQ(out, "1.25");
  EXPECT_EQ(format_number(1036, "x", {}, out, 5), 0);
  EXPECT_EQ(last_error(), 87u);
}

TEST(Locale, Amounts) {
  CurrencyFormat format;
  format.symbol = "€";
  char out[32];
  const char* const positive[] = {"€1.50", "1.50€", "€ 1.50", "1.50 €"};
  for (format.positive_order = 0; format.positive_order < 4; ++format.positive_order) {
    ASSERT_GT(format_currency(1036, "1.5", format, out, sizeof out), 0);
    EXPECT_STREQ(out, positive[format.positive_order]);
  }
  format.positive_order = 0;
  format.negative_order = 8;
  ASSERT_GT(format_currency(1036, "-1234.5", format, out, sizeof out), 0);
  EXPECT_STREQ(out, "-1,234.50 €");
  format.negative_order = 15;
  ASSERT_GT(format_currency(1036, "-1", format, out, sizeof out), 0);
  EXPECT_STREQ(out, "(1.00 €)");
  format.negative_order = 16;
  EXPECT_EQ(format_currency(1036, "-1", format, out, sizeof out), 0);
}

TEST(Locale, ListSeparatorFollowsTheLanguageOrTheSetting) {
  char out[4];
  const struct {
    uint16_t language;
    const char* separator;
  } cases[] = {{1036, ";"}, {1033, ","}, {1031, ";"}, {1041, ","}};
  for (const auto& c : cases) {
    Override language{settings().user_language, c.language};
    list_separator(out);
    EXPECT_STREQ(out, c.separator) << c.language;
  }
  Override separator{settings().list_separator, "abc"};
  list_separator(out);
  EXPECT_STREQ(out, "abc");
  settings().list_separator = "abcd";
  list_separator(out);
  EXPECT_STREQ(out, "");
}

TEST(Locale, MultiplyDivideRoundsAwayFromZero) {
  const int32_t cases[][4] = {
      {480, 160, 240, 320}, {5, 1, 2, 3},          {-5, 1, 2, -3},
      {5, 1, -2, -3},       {7, 1, 3, 2},          {INT32_MAX, INT32_MAX, INT32_MAX, INT32_MAX},
      {1, 1, 0, -1},        {INT32_MAX, 2, 1, -1}, {INT32_MIN, 1, INT32_MIN, 1}};
  for (const auto& c : cases) EXPECT_EQ(multiply_divide(c[0], c[1], c[2]), c[3]) << c[0];
}

}  // namespace
