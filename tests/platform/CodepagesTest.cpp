#include "platform/codepages.h"

#include "platform/errors.h"

namespace {

using namespace platform;

std::u16string wide(uint32_t page, const std::string& text) {
  std::u16string units(to_wide(page, text.data(), static_cast<int>(text.size()), nullptr, 0), u'#');
  EXPECT_EQ(to_wide(page, text.data(), static_cast<int>(text.size()), units.data(), units.size()),
            static_cast<int>(units.size()));
  return units;
}

std::string narrow(uint32_t page, const std::u16string& units) {
  std::string text(from_wide(page, units.data(), static_cast<int>(units.size()), nullptr, 0), '#');
  EXPECT_EQ(from_wide(page, units.data(), static_cast<int>(units.size()), text.data(), text.size()),
            static_cast<int>(text.size()));
  return text;
}

TEST(Codepages, EveryByteOfASingleBytePageComesBack) {
  std::string all;
  for (int byte = 0; byte < 256; ++byte) all += static_cast<char>(byte);
  for (const uint32_t page : {0, 850, 874, 1250, 1251, 1252, 1253, 1254, 1255, 1256, 1257, 1258})
    EXPECT_EQ(narrow(page, wide(page, all)), all) << page;
}

TEST(Codepages, CharactersOfAllPages) {
  const struct {
    uint32_t page;
    const char* text;
    std::u16string units;
  } cases[] = {
      {0, "\x80 \x8C\xE9\x81", u"€ Œé\u0081"},
      {850, "\x82t\x82 \xC4", u"été ─"},
      {874, "\xA1\xFB", u"ก๛"},
      {1250, "\xA3\xF3\x64\x9F", u"Łódź"},
      {1251, "\xCC\xE8\xF0", u"Мир"},
      {1253, "\xD9\xF9", u"Ωω"},
      {1254, "\xDE\xFD", u"Şı"},
      {1255, "\xF9\xC8", u"ש\u05B8"},
      {1256, "\xDA\xED", u"عي"},
      {1257, "\xEB\xFE", u"ėž"},
      {1258, "\xD0\xFE", u"Đ₫"},
      {932, "\x93\xFA\x96{\xB1~", u"日本ｱ~"},
      {936, "\x80\xD6\xD0\xCE\xC4", u"€中文"},
      {949, "\xC7\xD1\x81\x41", u"한갂"},
      {950, "\xA4\xA4\xA4\xE5\xA4\x51", u"中文十"},
      {1361, "\xD0\x65\x88\x61", u"한가"},
      {65001, "\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80", u"é€😀"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(wide(c.page, c.text), c.units) << c.page;
    EXPECT_EQ(narrow(c.page, c.units), c.text) << c.page;
  }
}

TEST(Codepages, DoubleBytePagesAreReadBackAsWritten) {
  for (const uint32_t page : {932, 936, 949, 950, 1361}) {
    int known = 0;
    for (int unit = 0x80; unit < 0xFFFD; ++unit) {
      const std::u16string character(1, static_cast<char16_t>(unit));
      const std::string text = narrow(page, character);
      if (text == "?") continue;
      ++known;
      ASSERT_EQ(wide(page, text), character) << page << " " << unit;
    }
    EXPECT_GT(known, 9000) << page;
  }
}

TEST(Codepages, MalformedTextGivesReplacements) {
  EXPECT_EQ(wide(65001, "a\xC3(\xE2\x82\xED\xA0\x80\xC0\xAF\xF4\x90z\xF0\x9F\x98"),
            u"a\uFFFD(\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD\uFFFDz\uFFFD");
  EXPECT_EQ(narrow(65001, {0xD83D, u'a', 0xDE00}),
            "\xEF\xBF\xBD"
            "a\xEF\xBF\xBD");
  EXPECT_EQ(wide(932, "\x81\nb\xFF\x93"), u"\uFFFD\nb\uFFFD\uFFFD");
}

TEST(Codepages, LengthsAndFailures) {
  char16_t units[4] = {9, 9, 9, 9};
  char text[4];
  EXPECT_EQ(to_wide(1252, "ab", -1, units, 4), 3);
  EXPECT_EQ(units[2], 0);
  EXPECT_EQ(from_wide(1252, u"ab", -1, text, 3), 3);
  EXPECT_STREQ(text, "ab");

  for (const uint32_t page : {1252, 932, 65001}) {
    set_last_error(0);
    EXPECT_EQ(to_wide(page, "abcde", 5, units, 4), 0);
    EXPECT_EQ(last_error(), 122u);
    set_last_error(0);
    EXPECT_EQ(from_wide(page, u"abcde", 5, text, 4), 0);
    EXPECT_EQ(last_error(), 122u);
    EXPECT_EQ(to_wide(page, "", 0, units, 4), 0);
    EXPECT_EQ(last_error(), 87u);
  }
  EXPECT_EQ(to_wide(437, "a", 1, units, 4), 0);
  EXPECT_EQ(from_wide(437, u"a", 1, text, 4), 0);

  bool substituted = false;
  EXPECT_EQ(from_wide(1252, u"a\u0416", 2, text, 4, "_", &substituted), 2);
  EXPECT_TRUE(substituted);
  EXPECT_EQ(text[1], '_');
  from_wide(1252, u"aé", 2, text, 4, "_", &substituted);
  EXPECT_FALSE(substituted);
}

TEST(Codepages, ConsoleTextsInPlace) {
  char text[] = "été €";
  to_oem(text, 5);
  EXPECT_STREQ(text, "\x82t\x82 ?");
  from_oem(text, 5);
  EXPECT_STREQ(text, "été ?");
}

}  // namespace
