/*
 * Checks the C-style text helpers: bounded copies and formatting into fixed buffers, copies on the
 * heap, conversion to UTF-8 and the reading of launch options. The size given to a copy includes
 * the closing zero, while the limit given to a format does not. The option readers share a cursor
 * that moves on as options are taken, so their calls must follow the order of the command line.
 */
#include "foundation/strings/TexteC.h"

#include "foundation/strings/OptionsLancement.h"
#include "foundation/strings/Sz.h"

namespace {

// Exactly as large as promised, so that the sanitiser sees any byte written behind it.
std::vector<char> Buffer(size_t size) {
  return std::vector<char>(size, '#');
}

}  // namespace

TEST(TexteC, BoundedCopies) {
  // A maximum of -1 sets no limit beyond the buffer. A size of 10 holds nine characters and the
  // zero.
  struct {
    int maximum, size, length;
    const char* expected;
  } const cases[] = {{-1, 4, 3, "abc"}, {-1, 11, 10, "abcdefghij"}, {-1, 10, 9, "abcdefghi"},
                     {2, 11, 2, "ab"},  {20, 11, 10, "abcdefghij"}, {0, 4, 0, ""},
                     {-1, 1, 0, ""}};
  for (auto& c : cases) {
    auto out = Buffer(c.size);
    EXPECT_EQ(nCopieSzBorneeN("abcdefghij", out.data(), c.maximum, c.size), c.length);
    EXPECT_STREQ(out.data(), c.expected);
  }
  // With a size of 0 not even the closing zero may be written.
  char untouched = '#';
  EXPECT_EQ(nCopieSzBornee("abc", &untouched, 0), 0);
  EXPECT_EQ(untouched, '#');

  auto out = Buffer(6);
  nCopieSzBornee("abc", out.data(), 6);
  nAjouteSzBorne(out.data(), 6, "defg");
  EXPECT_STREQ(out.data(), "abcde");
}

TEST(TexteC, BoundedFormat) {
  // Five bytes for a limit of 4, as the closing zero comes on top. A cut text is still closed, and
  // the result is -1.
  auto out = Buffer(5);
  EXPECT_EQ(nFormateTampon(out.data(), 4, "%d", 123456), -1);
  EXPECT_STREQ(out.data(), "1234");
  EXPECT_EQ(nFormateTampon(out.data(), 4, "%d", 12), 2);
  EXPECT_STREQ(out.data(), "12");
  char16_t wide[5];
  EXPECT_EQ(nFormateTamponW(wide, 4, u"%d", 123456), -1);
  EXPECT_EQ(std::u16string(wide), u"1234");
}

TEST(TexteC, Copies) {
  // The copies belong to the caller and are released with free, so they must come from the C heap.
  const auto same = [](auto* copy, auto expected) {
    const bool equal = copy == expected;
    free(copy);
    return equal;
  };
  EXPECT_TRUE(same(SzDuplique("abc"), std::string("abc")));
  EXPECT_TRUE(same(SzDupliqueN("abc", 2), std::string("ab")));
  EXPECT_TRUE(same(SzDupliqueN("abc", 9), std::string("abc")));
  EXPECT_TRUE(same(WszDuplique(u"abc"), std::u16string(u"abc")));
  EXPECT_TRUE(same(WszDupliqueN(u"abc", 2), std::u16string(u"ab")));
}

TEST(TexteC, Utf8) {
  CXSz sz("été €");
  SzAffecteUTF8DepuisAnsi(sz.psz(), sz, 0);
  EXPECT_STREQ(sz.psz(), "\xC3\xA9t\xC3\xA9 \xE2\x82\xAC");
  // Together these flags raise the letters and drop the apostrophe, but keep the accents.
  SzAffecteUTF8DepuisAnsi("l'été", sz, 1 | 4);
  EXPECT_STREQ(sz.psz(), "L\xC3\x89T\xC3\x89");
  SzAffecteUTF8DepuisAnsi("", sz, 3);
  EXPECT_STREQ(sz.pszNul(), "");
  SzAffecteUTF8DepuisAnsi(nullptr, sz, 0);
  EXPECT_EQ(sz.pszNul(), nullptr);
}

TEST(OptionsLancement, ReadsOneAfterTheOther) {
  const char* cursor = "/debug  /NOM=\"C:\\Mes projets\\a.kvp\" /Numéro=-12 /LOG=long-value rest";
  int32_t flag = 0, number = 0;
  char value[8];
  // The option at the cursor is /debug, so asking for NOM fails and leaves the cursor there for
  // the next call.
  EXPECT_FALSE(bLitOptionDrapeau("NOM", cursor, flag));
  EXPECT_TRUE(bLitOptionDrapeau("DEBUG", cursor, flag));
  EXPECT_EQ(flag, 1);
  EXPECT_TRUE(bLitOptionTexte("nom", cursor, value, sizeof value));
  // Seven characters and the zero fill the buffer. The rest of the quoted value is skipped, so the
  // next option is still found.
  EXPECT_STREQ(value, "C:\\Mes ");
  // Option names match without regard to case or accents.
  EXPECT_TRUE(bLitOptionEntier("NUMERO", cursor, number));
  EXPECT_EQ(number, -12);
  EXPECT_TRUE(bLitOptionTexte("LOG", cursor, value, sizeof value));
  EXPECT_STREQ(value, "long-va");
  EXPECT_STREQ(cursor, "rest");
}

TEST(OptionsLancement, UnfinishedOptionsEndTheReading) {
  // Once the name has matched, a missing or unclosed value sends the cursor to the end of the text
  // and leaves the output alone. A name that does not match, as /NO below, does not move it.
  for (const char* text : {"/NOM", "/NOM x", "/NOM=\"a b", "/NOM=\""}) {
    const char* cursor = text;
    char value[8] = "former";
    EXPECT_FALSE(bLitOptionTexte("NOM", cursor, value, sizeof value)) << text;
    EXPECT_STREQ(cursor, "") << text;
    EXPECT_STREQ(value, "former") << text;
  }
  const char* cursor = "/NO";
  int32_t number;
  EXPECT_FALSE(bLitOptionEntier("NOM", cursor, number));
  EXPECT_STREQ(cursor, "/NO");
}
