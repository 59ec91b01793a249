#include "platform/collation.h"

#include <random>

#include "platform/errors.h"

namespace {

using namespace platform;

int order(const std::string& a, const std::string& b, uint32_t flags = 0, uint32_t locale = kLocaleUser) {
  return compare(locale, flags, a.data(), a.size(), b.data(), b.size()) - 2;
}

int order(const std::u16string& a, const std::u16string& b, uint32_t flags = 0) {
  return compare(kLocaleUser, flags, a.data(), a.size(), b.data(), b.size()) - 2;
}

template <class Text>
Text mapped(const Text& text, uint32_t flags, uint32_t locale = kLocaleUser) {
  Text out(text.size() + 1, '#');
  out.resize(map(locale, flags, text.data(), text.size(), out.data(), out.size()));
  return out;
}

TEST(Collation, TablesOfTheEngine) {
  const struct {
    char character, upper, lower, plain;
  } cases[] = {{'a', 'A', 'a', 'a'}, {'é', 'É', 'é', 'e'}, {'Ÿ', 'Ÿ', 'ÿ', 'Y'}, {'ÿ', 'Ÿ', 'ÿ', 'y'},
               {'š', 'Š', 'š', 's'}, {'œ', 'Œ', 'œ', 'œ'}, {'Ø', 'Ø', 'ø', 'O'}, {'ß', 'ß', 'ß', 'ß'},
               {'÷', '÷', '÷', '÷'}, {'×', '×', '×', '×'}, {'þ', 'Þ', 'þ', 'þ'}, {'ç', 'Ç', 'ç', 'c'},
               {'@', '@', '@', '@'}, {'[', '[', '[', '['}};
  for (const auto& c : cases) {
    const auto at = static_cast<uint8_t>(c.character);
    EXPECT_EQ(static_cast<char>(upper_table()[at]), c.upper) << c.character;
    EXPECT_EQ(static_cast<char>(lower_table()[at]), c.lower) << c.character;
    EXPECT_EQ(static_cast<char>(accentless_table()[at]), c.plain) << c.character;
  }
  const std::string rising = "'- _€019aAªáÁzZžŽÿ";
  for (size_t i = 1; i < rising.size(); ++i)
    EXPECT_LT(weight_table()[static_cast<uint8_t>(rising[i - 1])],
              weight_table()[static_cast<uint8_t>(rising[i])]);
}

TEST(Collation, SingleCharactersSortByTheirWeight) {
  for (int a = 0; a < 255; ++a)
    for (int b = 0; b < 255; ++b) {
      const int expected = (weight_table()[a] > weight_table()[b]) - (weight_table()[a] < weight_table()[b]);
      ASSERT_EQ(order(std::string(1, static_cast<char>(a)), std::string(1, static_cast<char>(b))), expected)
          << a << " " << b;
    }
}

TEST(Collation, WordsSortAsReadersExpect) {
  const std::vector<std::string> bytes = {"",     "_x",   "10",   "2",     "co te", "cote",  "co-te", "Cote",
                                          "coté", "côte", "côté", "cotes", "été",   "œuvre", "x"};
  for (size_t i = 1; i < bytes.size(); ++i) EXPECT_EQ(order(bytes[i - 1], bytes[i]), -1) << bytes[i];
  const std::vector<std::u16string> units = {u"élan", u"Elbe", u"lodz", u"łódź", u"Lund", u"Ωμέγα",
                                             u"ёлка", u"Ёлка", u"ёлки", u"ель",  u"жук",  u"中"};
  for (size_t i = 1; i < units.size(); ++i) EXPECT_EQ(order(units[i - 1], units[i]), -1) << i;
}

/// Hash tables fold and compare: equal must mean folded alike. Sorting needs a true order.
template <class Text>
void check_order(const Text& alphabet) {
  std::mt19937 random(1);
  const auto word = [&] {
    Text text(random() % 4, 0);
    for (auto& character : text) character = alphabet[random() % alphabet.size()];
    return text;
  };
  for (int i = 0; i < 20000; ++i) {
    const Text a = word(), b = word(), c = word();
    for (uint32_t flags = 0; flags < 4; ++flags) {
      const uint32_t fold = (flags & kCompareIgnoreCase ? kMapUpper : 0) |
                            (flags & kCompareIgnoreAccents ? kMapDropAccents : 0);
      const int ab = order(a, b, flags);
      ASSERT_EQ(ab == 0, mapped(a, fold) == mapped(b, fold)) << i << " " << flags;
      ASSERT_EQ(ab, -order(b, a, flags));
      const bool chained = ab <= 0 && order(b, c, flags) <= 0;
      ASSERT_TRUE(!chained || order(a, c, flags) <= 0) << i << " " << flags;
    }
  }
}

TEST(Collation, EqualTextsFoldAlikeAndTheOrderHolds) {
  check_order<std::string>("aªAeéÉàbB-' 1_,œŒæÆoOºÿŸyY");
  check_order<std::u16string>(u"aªAéÉ-' ,œiIıİĳſsSşŞσςΣάΆαИйЙёЁẖĥHÿŸ中か");
}

TEST(Collation, Mappings) {
  const struct {
    uint32_t locale, flags;
    const char* text;
    const char* mapped;
  } bytes[] = {{0x400, 0x200, "Été œ", "ÉTÉ Œ"},
               {1036, 0x1000100, "ÉTÉ", "été"},
               {0x800, 2, "Élève ÿ", "Eleve y"},
               {1033, 6, "L'Été, à 20 € !", "LEtea20"},
               {1033, 4, "- !", ""},
               {1049, 0x200, "\xEC\xE8\xF0", "\xCC\xC8\xD0"},
               {1041, 0x200,
                "\x93\xFA"
                "a",
                "\x93\xFA"
                "A"},
               {1045, 2, "\xB3\xF3", "lo"}};
  for (const auto& c : bytes) EXPECT_EQ(mapped<std::string>(c.text, c.flags, c.locale), c.mapped) << c.text;

  const std::u16string name = u"ŁÓDŹ Ёлка", lower = u"łódź ёлка", text = u"łódź, «Ёлка» 中。",
                       letters = u"LODZЕЛКА中";
  EXPECT_EQ(mapped(name, kMapLower), lower);
  EXPECT_EQ(mapped(text, kMapDropAccents | kMapDropSymbols | kMapUpper), letters);
}

TEST(Collation, LengthsLocalesAndFailures) {
  char out[4];
  EXPECT_EQ(map(kLocaleUser, kMapUpper, "abcd", -1, nullptr, 0), 4);
  EXPECT_EQ(map(kLocaleUser, kMapUpper, "abcd", -1, out, 3), 0);
  EXPECT_EQ(last_error(), 122u);
  EXPECT_EQ(map(kLocaleUser, kMapDropSymbols, "--", -1, out, 4), 0);
  EXPECT_EQ(last_error(), 0u);

  EXPECT_EQ(compare(1036, 3, "Élan", -1, "elan", -1), 2);
  EXPECT_EQ(compare(1036, 0, "abc", 2, "abd", 2), 2);
  EXPECT_EQ(compare(1049, 1, "\xEC\xE8\xF0", -1, "\xCC\xC8\xD0", -1), 2);  // "мир" and "МИР" in their page
  EXPECT_EQ(compare(1033, 1, "\xEC\xE8\xF0", -1, "\xCC\xC8\xD0", -1), 2);
  EXPECT_EQ(compare(0x12345, 0, "a", -1, "a", -1), 0);
  EXPECT_EQ(compare(0x12345, 0, u"a", -1, u"a", -1), 0);
  EXPECT_EQ(map(0x12345, 0, "a", -1, out, 4), 0);
  EXPECT_EQ(last_error(), 87u);
}

}  // namespace
