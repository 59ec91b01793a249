/*
 * Checks the text class through its assignments, insertions, searches, fields, replacements and
 * formatting. Many cases pass the object's own buffer as the source, so a method must not destroy
 * or move that text before it has read it. Others fix the difference between a null and an empty
 * text: pszNul tells them apart, whereas psz gives "" for both. Positions and counts outside the
 * text are cut to fit or answered with a failure.
 */
#include "foundation/strings/Sz.h"

TEST(Sz, AssignmentsTakeTheirOwnText) {
  CXSz sz("abcdef");
  sz.Affecte(sz.psz());
  EXPECT_STREQ(sz.psz(), "abcdef");
  sz.Affecte(sz.psz() + 2);
  EXPECT_STREQ(sz.psz(), "cdef");
  // Both sources point into the text being replaced: "cdef", "-" and the "f" at offset 3.
  sz.AffecteConcatene(sz.psz(), "-", sz.psz() + 3);
  EXPECT_STREQ(sz.psz(), "cdef-f");
  sz.Ajoute(sz.psz());
  EXPECT_STREQ(sz.psz(), "cdef-fcdef-f");
  // The two characters at offset 4, "-f", go in behind the first c. The insertion shifts the very
  // text it reads from.
  sz.Insere(1, sz.psz() + 4, 2);
  EXPECT_STREQ(sz.psz(), "c-fdef-fcdef-f");
  sz.Milieu(3, 3, sz);
  EXPECT_STREQ(sz.psz(), "def");
  sz.Droite(1, sz);
  EXPECT_STREQ(sz.psz(), "f");
}

TEST(Sz, NullAndEmptyTexts) {
  CXSz sz("a");
  sz.Affecte(nullptr);
  EXPECT_EQ(sz.pszNul(), nullptr);
  // Equality treats null and empty as the same.
  EXPECT_TRUE(sz.bEgal(CXSz("")));
  EXPECT_EQ(sz.nCherche(0, "a"), -1);
  // Adding nothing, or a negative count, must not turn a null text into an empty one.
  sz.AjouteN("ab", 0);
  sz.Insere(0, "ab", -2);
  EXPECT_EQ(sz.pszNul(), nullptr);
  sz.AjouteCar('x');
  sz.InsereCarDebut('w');
  EXPECT_STREQ(sz.psz(), "wx");
  sz.AffecteCar(0);
  EXPECT_EQ(sz.pszNul(), nullptr);
}

TEST(Sz, CountsBeyondTheTextAreCut) {
  const std::vector<char> exact = {'a', 'b', 'c', 0};  // the sanitiser sees a byte read behind it
  CXSz sz(exact.data(), 100);
  // A count of 4 covers the closing zero, which must not become part of the text, or the next
  // addition would be hidden behind it.
  sz.AjouteN(exact.data(), 4);
  sz.AjouteN(exact.data(), 100);
  EXPECT_STREQ(sz.psz(), "abcabcabc");
  sz.Insere(1, exact.data(), 100);
  // A position beyond the end appends, and a negative one inserts at the start.
  sz.Insere(99, "!");
  sz.Insere(-5, "?", 1);
  EXPECT_STREQ(sz.psz(), "?aabcbcabcabc!");
}

TEST(Sz, PartsOfAText) {
  const CXSz sz("ab");
  CXSz part;
  sz.Droite(3, part);
  EXPECT_STREQ(part.psz(), "ab");
  // No characters from the right give an empty text, but a middle part that starts beyond the end
  // gives null.
  sz.Droite(0, part);
  EXPECT_STREQ(part.pszNul(), "");
  sz.Milieu(1, 9, part);
  EXPECT_STREQ(part.psz(), "b");
  sz.Milieu(3, 1, part);
  EXPECT_EQ(part.pszNul(), nullptr);

  const char* rest = part.pszExtraitJusqua("key=value", '=');
  EXPECT_STREQ(part.psz(), "key");
  EXPECT_STREQ(rest, "value");
  // Without a separator the same pointer comes back and the part becomes null, so a caller can
  // tell that nothing was taken.
  EXPECT_EQ(part.pszExtraitJusqua(rest, '='), rest);
  EXPECT_EQ(part.pszNul(), nullptr);
}

TEST(Sz, Fields) {
  // An empty text has one empty field, a null text none. An empty separator leaves the whole text
  // as field 0. In "aaaa" the separator "aa" matches twice without overlap, so field 1 is the
  // empty text between them.
  struct {
    const char* text;
    const char* separator;
    int field;
    const char* expected;
  } const cases[] = {
      {"one", ";", 0, "one"}, {"one;two", ";", 1, "two"},      {"one;two", ";", 2, nullptr},
      {";", ";", 1, ""},      {"a\r\nb\r\nc", "\r\n", 1, "b"}, {"a", "", 0, "a"},
      {"a", "", 1, nullptr},  {"a;b", ";", -1, nullptr},       {"", ";", 0, ""},
      {"aaaa", "aa", 1, ""},  {nullptr, ";", 0, nullptr},
  };
  for (auto& c : cases) {
    CXSz field;
    ASSERT_EQ(CXSz(c.text).bExtraitChamp(c.field, c.separator, field), c.expected != nullptr) << c.field;
    EXPECT_STREQ(field.psz(), c.expected ? c.expected : "");
  }
}

TEST(Sz, LengthAndFilling) {
  CXSz sz("ab  ");
  sz.SupprimeEspacesFin();
  sz.Complete(5, '.');
  EXPECT_STREQ(sz.psz(), "ab...");
  // The same method cuts a text that is longer than the wanted length.
  sz.Complete(1, '.');
  EXPECT_STREQ(sz.psz(), "a");
}

TEST(Sz, SearchAndEqualityWithoutCase) {
  const CXSz sz("L'été, l'ÉTÉ");
  // Positions count one byte per accented letter: L, apostrophe and é come before the t at 3. The
  // capital ÉTÉ starts at 9.
  EXPECT_EQ(sz.nCherche(3, "t"), 3);
  EXPECT_EQ(sz.nCherche(4, "été"), -1);
  EXPECT_EQ(sz.nChercheSansCasse(3, "été"), 9);
  EXPECT_EQ(sz.nChercheSansCasse(10, "été"), -1);
  EXPECT_EQ(sz.nChercheSansCasse(99, "t"), -1);
  // This comparison ignores the accent as well as the case.
  EXPECT_TRUE(CXSz("Élan").bEgalSansCasse("elan"));
  EXPECT_FALSE(CXSz("Élan").bEgalSansCasse("elans"));
  EXPECT_TRUE(CXSz().bEgalSansCasse(""));
  EXPECT_FALSE(CXSz().bEgalSansCasse("a"));
}

TEST(Sz, Replace) {
  // Matches are taken from left to right without overlap, so "aaa" with "aa" becomes "ba". A null
  // replacement deletes, an empty search text changes nothing, and a start of 2 leaves the dash at
  // 1 alone.
  struct {
    const char *text, *former, *replacement;
    bool ignoreCase;
    int start;
    const char* expected;
  } const cases[] = {
      {"a-b-c", "-", "--", false, 0, "a--b--c"},
      {"a-b-c", "-", "+", false, 2, "a-b+c"},
      {"a-b-c", "-", nullptr, false, 0, "abc"},
      {"Été été ÉTÉ", "été", "hiver", true, 0, "hiver hiver hiver"},  // accented letters have a case too
      {"Été été ÉTÉ", "été", "hiver", false, 0, "Été hiver ÉTÉ"},
      {"aaa", "aa", "b", false, 0, "ba"},
      {"aaa", "", "b", false, 0, "aaa"},
      {"aaa", "a", "b", false, 3, "aaa"},
  };
  for (auto& c : cases) {
    CXSz sz(c.text);
    sz.Remplace(c.former, c.replacement, c.ignoreCase, c.start);
    EXPECT_STREQ(sz.psz(), c.expected);
  }
}

TEST(Sz, FormatHasRoomForAnyText) {
  CXSz sz("name");
  sz.Formate("%s: %.400f", sz.psz(), 1e300);
  // "name: " has 6 characters, 1e300 has 301 digits before the point, and the point with 400
  // decimals makes 401.
  EXPECT_EQ(sz.nLongueur(), 6 + 301 + 401);
  sz.Formate("%600s|%s", "a", static_cast<const char*>(nullptr));
  // The null argument is written as "(null)", which makes 7 characters with the bar.
  EXPECT_EQ(sz.nLongueur(), 600 + 7);
  EXPECT_STREQ(CXSz::Formatee("%d%%", 5).psz(), "5%");
}

TEST(Sz, AccentsRemovedInPlace) {
  CXSz sz("çà et Là œuf");
  sz.AffecteSansAccent(sz.psz());
  // Letters are also raised to capitals. The ligature stays one character, so the text keeps its
  // length.
  EXPECT_STREQ(sz.psz(), "CA ET LA ŒUF");
}
