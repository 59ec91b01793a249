/*
 * Runs nConversionTypeC over tables of cases and checks its status and the bytes that it writes.
 * Data makes each source value from a text, so the call reads it at an odd address. The first test
 * compares the entire output buffer, which also shows writes past the expected end. The second
 * converts each case twice, with the last argument true and then false, and only the first call
 * may object to a bad date or time.
 */
#include "foundation/strings/Chaine.h"
#include "values/access/Accesseur.h"
#include "values/conversion/Conversion.h"
#include "values/conversion/Data.h"

// What is written is followed by "#" up to the end of the buffer.
TEST(ConversionTypeC, Forms) {
  static const struct {
    uint16_t source;
    std::string text;
    // Target 28 starts with a two-byte count: 300 characters in 102 bytes leave 100, counted as
    // 0x64 0x00, with status 0.
    uint16_t target;
    // For target 13 the size packs digits and decimals: 0x0402 is four digits with two decimals,
    // so -1.5 is stored as -150, the bytes 6A FF.
    uint32_t options, size;
    // Strings with zero bytes carry an explicit length, as a plain literal would end at the first
    // zero.
    std::string written;
    // Status 2 marks a text without enough room: abcdef in four bytes leaves abc and a zero, while
    // a single byte leaves the buffer untouched.
    int32_t result;
  } cases[] = {
      // One byte
      {12, "0.0000005", 1, 0, 0, {"\0", 1}, 0},
      {1, "256", 1, 0, 0, "\1", 0},
      {110, "7", 1, 0, 0, "\1", 0},
      {28, "", 1, 0, 0, "", 105},
      {8, "-5", 17, 0, 0, "-", 0},
      {24, "20240229", 17, 0, 0, "2", 0},

      // Texts fill their buffer.
      {9, "-5", 18, 0, 8, {"-5\0\0\0\0\0\0", 8}, 0},
      {4, "4000000000", 110, 0, 11, {"4000000000\0", 11}, 0},
      {19, "abcdef", 18, 0, 4, {"abc\0", 4}, 2},
      {19, "abcdef", 18, OT_UNICODE, 8, {"a\0b\0c\0\0\0", 8}, 2},
      {16, "Été", 18, OT_UNICODE, 9, {"\xC9\0t\0\xE9\0\0\0\0", 9}, 0},
      {16, "Été", 110, 0, 5, {"Été\0\0", 5}, 0},
      {8, "12345", 18, 0, 4, {"123\0", 4}, 2},
      {19, "a", 18, 0, 1, "", 2},
      {19, "a", 18, OT_UNICODE, 0, "", 2},
      {30, "memo", 18, 0, 5, {"memo\0", 5}, 0},
      {28, "ab", 18, OT_UNICODE, 6, {"a\0b\0\0\0", 6}, 0},
      {15, "-1", 18, 0, 3, {"-1\0", 3}, 0},

      // Counted bytes
      {19, "abc", 28, 0, 7, {"\3\0abc\0\0", 7}, 0},
      {28, std::string(300, 'x'), 28, 0, 102, "\x64" + std::string(1, '\0') + std::string(100, 'x'), 0},
      {3, "258", 28, 0, 4, {"\2\0\2\1", 4}, 0},
      {19, "abc", 28, 0, 1, "", 2},

      // Numerics, dates, times
      {19, "-1.5", 13, 0, 0x0402, {"\x6A\xFF", 2}, 0},
      {8, "999", 13, 0, 0x0302, "", 105},
      {25, "123456789", 25, 0, 0, {"1234\0", 5}, 0},
      {8, "4529678", 25, 0, 0, {"1234\0", 5}, 0},
      {19, "9", 25, 0, 0, {"9000\0", 5}, 0},
      {26, "20240229123456789", 24, 0, 0, {"20240229\0", 9}, 0},
      {19, "12", 27, 0, 0, "", 112},

      // Refused, though the conversion engine takes most of them
      {14, "1", 8, 0, 0, "", 104},
      {14, "1", 18, 0, 4, "", 104},
      {27, "1", 12, 0, 0, "", 104},
      {16, "20240229", 24, 0, 0, "", 104},
      {110, "a", 18, 0, 4, "", 104},
      {8, "1", 19, 0, 0, "", 104},
  };
  for (auto& c : cases) {
    Data from(c.source, c.text);
    std::string buffer(128, '#');
    EXPECT_EQ(nConversionTypeC(from, c.source, buffer.data(), c.target, c.options, c.size, false), c.result)
        << c.source << " \"" << c.text << "\" to " << c.target;
    EXPECT_EQ(buffer, c.written + std::string(128 - c.written.size(), '#'))
        << c.source << " \"" << c.text << "\" to " << c.target;
  }
}

TEST(ConversionTypeC, TextsAsDatesAndTimes) {
  static const struct {
    uint16_t source;
    const char* text;
    // The check concerns texts without OT_UNICODE: the integer 1, and the text x with that option,
    // both pass.
    uint32_t options;
    // 3 is a bad date, such as February 30, and 4 a bad time, such as 60 seconds in 123060.
    int32_t result;
  } cases[] = {
      {19, "20240229", OT_DATE, 0},       {19, "20240230", OT_DATE, 3},    {19, "2024", OT_DATE, 3},
      {16, "20240230", OT_DATE, 3},       {19, "", OT_DATE | OT_HEURE, 0}, {19, "1230", OT_HEURE, 0},
      {19, "2460", OT_HEURE, 4},          {19, "12305", OT_HEURE, 4},      {19, "123059999", OT_HEURE, 0},
      {19, "123060", OT_HEURE, 4},        {19, "12h0", OT_HEURE, 4},       {8, "1", OT_DATE, 0},
      {19, "x", OT_DATE | OT_UNICODE, 0},
  };
  char text[64];
  for (auto& c : cases) {
    Data from(c.source, c.text);
    EXPECT_EQ(nConversionTypeC(from, c.source, text, 18, c.options, sizeof text, true), c.result) << c.text;
    EXPECT_EQ(nConversionTypeC(from, c.source, text, 18, c.options, sizeof text, false), 0) << c.text;
  }
}
