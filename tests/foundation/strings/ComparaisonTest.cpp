/*
 * Checks the text comparisons and the locale tables they rest on. The comparisons fold case,
 * accents, blanks or symbols according to option bits and answer -1, 0 or 1, but one family
 * answers with the opposite sign. Folding goes through a current locale that is process-wide and
 * can be overridden by a provider, so a test that replaces either must put it back. The table
 * tests compare a locale built from the system with the built-in one.
 */
#include "foundation/strings/locale/Comparaison.h"

#include "foundation/strings/locale/Pliage.h"

TEST(Comparaison, LanguageOptions) {
  // Without options the bytes decide, so "a" (0x61) follows "B" (0x42). "_" (0x5F) lies between
  // the two cases: folded to upper case "A" comes before it, folded to lower case "a" comes after.
  // Natural order compares digit runs as numbers, 2 before 10. A leading zero matters just when
  // the rest is equal, so in "file02b" and "file2a" the letters decide.
  struct {
    const char *a, *b;
    uint32_t options;
    int expected;
  } const cases[] = {
      {"été", "été", 0, 0},
      {"a", "B", 0, 1},
      {"a", "B", OC_CASSE, -1},
      {"a", "ab", 0, -1},
      {" \tAbc\r\n", "aBC", OC_BLANCS | OC_CASSE, 0},
      {" abc", "abc", OC_CASSE, -1},
      {"l'été", "lété", OC_SYMBOLES, 0},
      {"ÉTÉ", "ete", OC_ACCENTS | OC_CASSE, 0},
      {"ÉTÉ", "ete", OC_ACCENTS, -1},
      {"_", "A", OC_MAJUSCULES, 1},
      {"_", "A", OC_MINUSCULES | OC_MAJUSCULES, -1},  // lower case wins
      {"ê", "f", 0, 1},
      {"ê", "f", OC_LOCALE, -1},
      {"file2", "file10", 0, 1},
      {"file2", "file10", OC_NATUREL, -1},
      {"file02", "file2", OC_NATUREL, -1},
      {"file02b", "file2a", OC_NATUREL, 1},
      {"1.10", "1.9", OC_NATUREL, 1},
      {"é2", "f10", OC_NATUREL | OC_LOCALE, -1},
      {"é10", "é9", OC_NATUREL | OC_LOCALE, 1},
  };
  for (auto& c : cases) {
    EXPECT_EQ(nCompareChaineOptionsA(c.options, c.a, c.b), c.expected)
        << c.a << ' ' << c.b << ' ' << c.options;
    // Swapping the operands must flip the sign, otherwise a sort built on the comparison would
    // have no consistent order.
    EXPECT_EQ(nCompareChaineOptionsA(c.options, c.b, c.a), -c.expected)
        << c.b << ' ' << c.a << ' ' << c.options;
    std::u16string a, b;
    // The cast to uint8_t prevents sign extension, which would turn 0xE9 into 0xFFE9.
    for (const char* p = c.a; *p; ++p) a += static_cast<uint8_t>(*p);  // Latin letters have the same codes
    for (const char* p = c.b; *p; ++p) b += static_cast<uint8_t>(*p);
    EXPECT_EQ(nCompareChaineOptionsW(c.options, a, b), c.expected) << c.a << ' ' << c.b << ' ' << c.options;
    EXPECT_EQ(nCompareChaineOptionsW(c.options, b, a), -c.expected) << c.b << ' ' << c.a << ' ' << c.options;
  }
  // As numbers 0x0102 is the smaller, but its low byte 02 is compared with 01 first and makes it
  // the larger.
  EXPECT_EQ(nCompareChaineOptionsW(0, u"\u0102", u"\u0201"), 1);  // the low byte first
  EXPECT_EQ(nCompareChaineOptionsW(0, {}, {}), 0);
}

TEST(Comparaison, LongTextsNeedNoStack) {
  const std::string a(9'000'000, 'a'), b(9'000'000, 'A');  // more than a thread's stack
  EXPECT_EQ(nCompareChaineOptionsA(OC_CASSE, a, b), 0);
}

TEST(Comparaison, Flexible) {
  // The very flexible form also ignores symbols, so the hyphen in "rendez-vous" counts in one
  // result and not in the other. With startsWith the second text must be a beginning of the first:
  // "eta" against "étage" fails, the reverse succeeds.
  struct {
    const char *a, *b;
    bool startsWith;
    int expected, veryFlexible;
  } const cases[] = {
      {"été", "  ETE  ", false, 0, 0}, {"rendez-vous", "Rendezvous", false, -1, 0},
      {"Étage", "eta", false, 1, 1},   {"Étage", "eta", true, 0, 0},
      {"Étage", "", true, 0, 0},       {"eta", "étage", true, -1, -1},
      {"", "  ", false, 0, 0},         {"", "a", false, -1, -1},
      {"a", " ", false, 1, 1},         {"é.t.a.ge", "eta", true, -1, 0},
  };
  for (auto& c : cases) {
    EXPECT_EQ(nCompareChaineSouple(c.a, c.b, c.startsWith), c.expected) << c.a << '|' << c.b;
    EXPECT_EQ(nCompareChaineTresSouple(c.a, c.b, c.startsWith), c.veryFlexible) << c.a << '|' << c.b;
  }
  EXPECT_EQ(nCompareChaineTresSouple("", "-", false), 0);
  // The byte variant does not treat a text of mere symbols as empty, and below it does not accept
  // an empty beginning either.
  EXPECT_EQ(nCompareOctetsTresSouple("", "-", false), -1);
  EXPECT_EQ(nCompareOctetsTresSouple("a", "", true), 1);
}

TEST(Comparaison, NamesAnswerTheReversedSign) {
  // A positive result means that the first name comes first, so callers must not mix these results
  // with those of the other comparisons.
  EXPECT_EQ(nCompareSzSansCasse("a", "B"), 1);
  EXPECT_EQ(nCompareSzSansCasse("B", "a"), -1);
  EXPECT_EQ(nCompareSzSansCasse("", "a"), 1);
  EXPECT_EQ(nCompareSzSansCasse("Prénom", "PRENOM"), 0);
  EXPECT_NE(nCompareSzSansCasse("æ", "a"), 0);
  // Collation gives "Æ" the place of "a" and "ð" that of "d", which the plain comparison without
  // case does not do. It still keeps "þ" and "Þ" apart.
  EXPECT_EQ(nCompareSzCollation("Ætherð", "aTHERD"), 0);
  EXPECT_EQ(nCompareSzCollation("a", "b"), 1);
  EXPECT_NE(nCompareSzCollation("þ", "Þ"), 0);
  EXPECT_EQ(nCompareSzCollationN("abc", "abd", 2), 0);
  EXPECT_TRUE(bEgalSzCollationN("x", "y", 0));
}

TEST(Comparaison, SystemOrder) {
  EXPECT_EQ(nCompareSzLocale(3, "Élan", "elan"), 0);
  // Option 0 lets the accent count, whereas 3 above ignores both accent and case. The sign is the
  // usual one here, negative when the first text comes first.
  EXPECT_EQ(nCompareSzLocale(0, "élan", "elan"), 1);
  EXPECT_EQ(nCompareSzLocale(0, "a", "b"), -1);
  EXPECT_EQ(nCompareSzLocaleN(3, "ÉLAN du", "elan", 4), 0);
  EXPECT_EQ(nCompareSzLocaleN(3, "el", "elan", 4), -1);

  // A current locale without tables must not be dereferenced: the comparison has to give its
  // normal answer all the same.
  const SEnregistrementLocale unknown{nullptr, nullptr, nullptr, nullptr, nullptr, 0xFFFFF};
  SetLocaleCourante(0, &unknown);
  EXPECT_EQ(nCompareSzLocale(kLocaleCourante | 3, "Élan", "elan"), 0);
  // The setting outlives the test, and the record it points to is a local variable.
  SetLocaleCourante(0, nullptr);
}

TEST(Comparaison, SearchWithoutCase) {
  const char* text = "Un ÉTÉ";
  // The match starts behind "Un ", three bytes in. Case is folded but accents are not, so "ete" is
  // not found.
  EXPECT_EQ(pszChercheSansCasse(text, "été"), text + 3);
  EXPECT_EQ(pszChercheSansCasse(text, "ete"), nullptr);
  EXPECT_EQ(pszChercheSansCasse(text, "étés"), nullptr);
}

TEST(Pliage, Characters) {
  // The value 2 removes the accent and 4 drops symbols and blanks. The bool chooses the direction
  // of the case folding and has no effect when case is not folded. kLocaleCourante changes no
  // result by itself.
  struct {
    char c;
    uint32_t options;
    bool upper;
    char expected;  // NUL: dropped
  } const cases[] = {{'é', 0, true, 'é'},
                     {'é', PL_CASSE, true, 'É'},
                     {'É', PL_CASSE, false, 'é'},
                     {'é', 2, true, 'e'},
                     {'é', 3, true, 'E'},
                     {',', 4, true, 0},
                     {'a', 4, true, 'a'},
                     {' ', 7, true, 0},
                     {'é', 7, false, 'e'},
                     {'5', 7, true, '5'},
                     {'é', 3 | kLocaleCourante, true, 'E'}};
  for (auto& c : cases) {
    char folded = 0;
    // A dropped character is reported by false together with a NUL, so the caller can skip it
    // without looking at its value.
    EXPECT_EQ(bPlieCaractere(c.c, c.options, c.upper, folded), c.expected != 0);
    EXPECT_EQ(folded, c.expected);
  }
}

TEST(Pliage, BoundedFolding) {
  std::vector<char> out(4, '#');
  // The capacity includes the NUL, so 4 leaves room for three characters. The first argument
  // limits the source, with -1 for no limit. Dropped characters take no room, which is why "a, b,
  // c" fits below, and a capacity of 1 holds just the NUL.
  EXPECT_EQ(nNormaliseSz(-1, 3, out.data(), 4, "étés", true), 3);
  EXPECT_STREQ(out.data(), "ETE");
  EXPECT_EQ(nNormaliseSz(2, 3, out.data(), 4, "étés", true), 2);
  EXPECT_EQ(nNormaliseSz(-1, 4, out.data(), 4, "a, b, c", true), 3);
  EXPECT_STREQ(out.data(), "abc");
  EXPECT_EQ(nNormaliseSz(-1, 3, out.data(), 1, "étés", true), 0);
  EXPECT_STREQ(out.data(), "");
}

TEST(Pliage, BlanksAndCaseInPlace) {
  char text[] = "\t été \n";
  SupprimeBlancsDebut(text);
  SupprimeBlancsFin(text);
  SzMajuscules(text);
  EXPECT_STREQ(text, "ÉTÉ");
  char blanks[] = "  ";
  SupprimeBlancsFin(blanks);
  EXPECT_STREQ(blanks, "");
  // Such a small pointer value is no address, so reading through it would crash. The call has to
  // return without touching it.
  SzMajuscules(reinterpret_cast<char*>(101));  // the number of a resource
}

// The tables of a locale are made from the system's mappings and order: for the user's own they must agree
// with the built-in ones.
TEST(Locale, ConstructedTablesAgreeWithTheBuiltInOnes) {
  const SEnregistrementLocale& builtIn = LocaleDefaut();
  // The record is created for the caller, who must give it back with LibereEnregistrementLocale.
  SEnregistrementLocale* made = pCreeEnregistrementLocale(1036);
  EXPECT_EQ(made->nLCID, 1036u);
  for (int c = 0; c < 256; ++c) {
    EXPECT_EQ(made->pMajuscules[c], builtIn.pMajuscules[c]) << c;
    EXPECT_EQ(made->pMinuscules[c], builtIn.pMinuscules[c]) << c;
    EXPECT_EQ(made->pSansAccent[c], builtIn.pSansAccent[c]) << c;
    EXPECT_EQ(made->pPoids[c], builtIn.pPoids[c]) << c;
  }
  EXPECT_EQ(made->pClasses[uint8_t('é')], CC_MINUSCULE | CC_ACCENTUEE);
  EXPECT_EQ(made->pClasses[uint8_t(',')], CC_SYMBOLE);
  EXPECT_EQ(made->pClasses[uint8_t('7')], CC_CHIFFRE);
  LibereEnregistrementLocale(made);
}

TEST(Locale, ClassesOfCharacters) {
  // The expected values are sums of bits: 6 is 2 for lower case plus 4 for accented, and 24 is 8
  // for a symbol plus 16. Plain capitals have no bit. "œ", "æ", "ð" and "þ" count as lower case
  // without an accent.
  struct {
    const char* characters;
    int expected;
  } const cases[] = {{"09", 1},      {"azœæðþ", 2},     {"ŠŽŸÀÏÑÖØÝ", 4},    {"šžàïñöøýÿ", 6},
                     {"AZŒÆÐÞß", 0}, {"ƒ™ª²³¹º¼½¾", 0}, {"\t\n\r \xA0", 24}, {"\x01\v!@[`{€÷×¿·", 8}};
  for (auto& c : cases) {
    for (const char* p = c.characters; *p; ++p) {
      EXPECT_EQ(LocaleDefaut().pClasses[static_cast<uint8_t>(*p)], c.expected) << *p;
    }
  }
  EXPECT_EQ(LocaleDefaut().pClasses[0], 0);
}

TEST(Locale, ProviderComesBeforeTheProcessWideValues) {
  struct Provider final : IFournisseurLocale {
    // A copy has its own address, which is how the test tells the provider's locale from the
    // built-in one.
    SEnregistrementLocale locale = LocaleDefaut();
    uint32_t charset = 204;
    int32_t nReserve0() override { return 0; }
    uint32_t nGetCharset() override { return charset; }
    int32_t nReserve2() override { return 0; }
    const SEnregistrementLocale* pGetLocale() override { return &locale; }
  } provider;
  const SEnregistrementLocale other = LocaleDefaut();
  SetLocaleCourante(238, &other);
  EXPECT_EQ(nGetCharsetCourant(), 238u);
  EXPECT_EQ(&LocaleCourante(), &other);
  SetFournisseurLocale(&provider);
  EXPECT_EQ(nGetCharsetCourant(), 204u);
  EXPECT_EQ(&LocaleCourante(), &provider.locale);
  // The result is 0 and not the process-wide 238, so an unusable charset from the provider does
  // not fall back to that value.
  provider.charset = 127;
  EXPECT_EQ(nGetCharsetCourant(), 0u);
  // The provider and the other locale are local variables, so both registrations must be undone
  // before the function returns.
  SetFournisseurLocale(nullptr);
  SetLocaleCourante(0, nullptr);
  EXPECT_EQ(&LocaleCourante(), &LocaleDefaut());
}
