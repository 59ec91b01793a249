/*
 * Checks conversions between code pages, UTF-16 and UTF-8, and the step that brings operands of
 * different kinds to a common one. Results arrive in a CXChaine, in memory the caller must free,
 * or in a buffer of fixed size, and each form has its own rules for lengths and failure. Lengths
 * passed in may be -1 for a text that ends with a NUL. An end marker is carried across as a
 * special last character as long as its flag is set.
 */
#include "foundation/strings/Conversions.h"

#include "foundation/strings/ChainesTypees.h"
#include "foundation/strings/Encodage.h"
#include "foundation/strings/TableauChaines.h"

namespace {

using std::string_view_literals::operator""sv;

// The view does not own the text, so it must not outlive the string or a change to it.
std::u16string_view Unites(const CXChaine& chaine) {
  return {chaine.pwszTexte(), chaine.nLongueur() / 2};
}

CXChaine Unicode(const char* pszTexte) {
  CXChaine chaine;
  EXPECT_EQ(nMultiByteVersChaineUnicode(chaine, pszTexte, -1, 1252), CR_OK);
  return chaine;
}

TEST(Conversions, TextsOfAnyLengthComeBack) {
  for (const size_t nLongueur : {1, 333, 334, 999, 1000, 70000}) {
    std::string texte(nLongueur, 'é');
    // The euro sign is one byte in page 1252 but three in UTF-8, while "é" takes two. The UTF-8
    // length is therefore 2 * (n - 1) + 3, which is 2n + 1, as expected below.
    texte.back() = '€';
    CXChaine chaine(texte.c_str());
    // Source and result are the same string, so the old text must stay readable until the
    // conversion is done.
    ASSERT_EQ(CXChaine::nVersUnicode(chaine, chaine, 1252), CR_OK);
    EXPECT_EQ(chaine.nGenre(), GC_UNICODE);
    EXPECT_EQ(Unites(chaine), std::u16string(nLongueur - 1, u'é') + u'€');
    EXPECT_EQ(chaine.pwszTexte()[nLongueur], 0);
    CXChaine utf8;
    ASSERT_EQ(CXChaine::nVersAnsi(utf8, chaine, 65001), CR_OK);
    EXPECT_EQ(utf8.nLongueur(), 2 * nLongueur + 1);
    ASSERT_EQ(CXChaine::nVersAnsi(chaine, chaine, 1252), CR_OK);
    EXPECT_EQ(chaine.Vue(), texte);
    EXPECT_EQ(chaine.nGenre(), GC_ANSI);
  }
}

TEST(Conversions, FailuresAndEmptyTextsLeaveAnEmptyString) {
  CXChaine chaine("abc");
  // Page 4711 is unknown to the system. The former text "abc" must be gone after the refusal, so
  // that a caller who ignores the code does not take it for the result.
  EXPECT_EQ(nMultiByteVersChaineUnicode(chaine, "texte", -1, 4711), CR_OPERATION_REFUSEE);
  EXPECT_EQ(chaine.pBloc(), nullptr);
  chaine = CXChaine("abc");
  EXPECT_EQ(nUnicodeVersOctets(chaine, u"texte", -1, 4711), CR_OPERATION_REFUSEE);
  EXPECT_EQ(chaine.pBloc(), nullptr);
  chaine = CXChaine("abc");
  // A null text is no error: the answer is CR_OK with an empty string.
  EXPECT_EQ(nMultiByteVersChaineUnicode(chaine, nullptr, -1, 1252), CR_OK);
  EXPECT_EQ(chaine.pBloc(), nullptr);
  EXPECT_EQ(CXChaine("").pwszCopieUnicode(), nullptr);
}

TEST(Conversions, MissingCharactersAreReported) {
  CXChaine chaine;
  bool bDefaut = false;
  ASSERT_EQ(nUnicodeVersChaineAnsi(chaine, u"aé", -1, 1252, "#", &bDefaut), CR_OK);
  EXPECT_FALSE(bDefaut);
  // The Cyrillic letter does not exist in page 1252, so "#" replaces it and bDefaut is set. The
  // text before it converted completely and left bDefaut false.
  ASSERT_EQ(nUnicodeVersChaineAnsi(chaine, u"a\u044Fb", 3, 1252, "#", &bDefaut), CR_OK);
  EXPECT_EQ(chaine.Vue(), "a#b");
  EXPECT_TRUE(bDefaut);
}

TEST(Conversions, TheEndMarkerStaysOneExceptInUtf8) {
  CXChaine ansi("ab"), unicode, octets, retour;
  // Adds the byte 0xFF and the marker flag. Converted, the marker becomes the unit 0xFFFF and not
  // "ÿ", which is what 0xFF means in page 1252. The way back restores the single byte and the
  // flag.
  ASSERT_EQ(ansi.nAjouteMarqueur(), CR_OK);
  ansi.SetTypeChaine(zqChaîne);
  ASSERT_EQ(CXChaine::nVersUnicode(unicode, ansi, 1252), CR_OK);
  EXPECT_EQ(Unites(unicode), u"ab\xFFFF");
  EXPECT_EQ(unicode.nGenre(), GC_UNICODE | GC_MARQUEUR);
  ASSERT_EQ(CXChaine::nVersAnsi(retour, unicode, 1252), CR_OK);
  EXPECT_EQ(retour.Vue(), "ab\xFF");
  EXPECT_EQ(retour.nGenre(), GC_ANSI | GC_MARQUEUR);
  ASSERT_EQ(CXChaine::nVersOctets(octets, unicode, 1252), CR_OK);
  EXPECT_EQ(octets.Vue(), "ab\xFF");
  EXPECT_EQ(octets.nGenre(), GC_BUFFER | GC_MARQUEUR);
  // The byte 0xFF is invalid in UTF-8, so here the marker is lost and the replacement character
  // stands in its place.
  ASSERT_EQ(CXChaine::nVersUnicode(unicode, ansi, 65001), CR_OK);
  EXPECT_EQ(Unites(unicode), u"ab\xFFFD");

  // An ordinary "ÿ" at the end is no marker.
  ASSERT_EQ(CXChaine::nVersUnicode(unicode, CXChaine("abÿ"), 1252), CR_OK);
  EXPECT_EQ(Unites(unicode), u"abÿ");

  // The copies come from the C heap, so free is the deleter, and delete would be wrong.
  const std::unique_ptr<char16_t, decltype(&free)> pwszCopie(ansi.pwszCopieUnicode(), free);
  EXPECT_EQ(std::u16string_view(pwszCopie.get()), u"ab\xFFFF");
  const std::unique_ptr<char, decltype(&free)> pszCopie(Unicode("Été").pszCopieAnsi(), free);
  EXPECT_STREQ(pszCopie.get(), "Été");
}

TEST(Conversions, NewTextsForCallers) {
  char16_t* pwszTexte = nullptr;
  char* pszTexte = nullptr;
  // A stale value, so that a count left unwritten would show.
  int32_t n = 7;
  EXPECT_TRUE(bAnsiVersUnicodeCourant(nullptr, pwszTexte, n));
  EXPECT_EQ(pwszTexte, nullptr);
  ASSERT_TRUE(bAnsiVersUnicodeCourant("Été", pwszTexte, n));
  // Measured up to the NUL, the count includes it: 3 characters give 4. With an explicit length,
  // as in the next call, it is just the 2 converted characters, though a NUL still follows them.
  EXPECT_EQ(n, 4);
  EXPECT_EQ(std::u16string_view(pwszTexte), u"Été");
  ASSERT_TRUE(bUnicodeVersAnsiCourant(pwszTexte, 2, pszTexte, n));
  EXPECT_EQ(n, 2);
  EXPECT_STREQ(pszTexte, "Ét");
  // The pointer is reused for the next result, so the old text has to be freed first.
  free(pszTexte);
  pszTexte = pszUnicodeVersPageCode(pwszTexte, -1, 65001);
  EXPECT_STREQ(pszTexte, "\xC3\x89t\xC3\xA9");
  char* const pszAnsi = pszUTF8VersAnsi(pszTexte);
  EXPECT_STREQ(pszAnsi, "Été");
  free(pszAnsi);
  free(pszTexte);
  free(pwszTexte);
  // On failure the pointer is reset to null and the count to 0, which leaves the caller nothing to
  // free. Here the pointer still held the freed text from before.
  EXPECT_FALSE(bUnicodeVersAnsiAlloue(4711, u"x", -1, pszTexte, n));
  EXPECT_EQ(pszTexte, nullptr);
  EXPECT_EQ(n, 0);
}

TEST(Conversions, ToUtf8) {
  CXChaine utf8;
  ASSERT_EQ(CXChaine::nVersUTF8(utf8, "Été", -1, 1252), CR_OK);
  EXPECT_EQ(utf8.Vue(), "\xC3\x89t\xC3\xA9");
  // The length of 3 stops before the last byte, the start of an incomplete character.
  ASSERT_EQ(CXChaine::nVersUTF8(utf8, "\xC3\x89t\xC3", 3, 65001), CR_OK);
  EXPECT_EQ(utf8.Vue(), "\xC3\x89t");
  const CXChaine longue = [] {
    CXChaine chaine;
    EXPECT_EQ(chaine.nComplete(5000, 'x'), CR_OK);
    return chaine;
  }();
  // The result held UTF-16 before, so its kind must change along with the text.
  utf8 = Unicode("Été");
  ASSERT_EQ(CXChaine::nVersUTF8(utf8, "abc", -1, 1252), CR_OK);
  EXPECT_EQ(utf8.nGenre(), GC_ANSI);
  EXPECT_EQ(CXChaine::nVersUTF8(utf8, "Été", -1, 4711), CR_OPERATION_REFUSEE);
  EXPECT_TRUE(utf8.bEstVide());
  // The result now shares a block of 5000 bytes. Writing the short text into it would damage
  // longue, so the conversion needs another block.
  utf8 = longue;
  ASSERT_EQ(CXChaine::nVersUTF8(utf8, "é", -1, 1252), CR_OK);
  EXPECT_EQ(longue.nLongueur(), 5000u);
  ASSERT_EQ(CXChaine::nVersUTF8(utf8, nullptr, -1, 1252), CR_OK);
  EXPECT_TRUE(utf8.bEstVide());
}

TEST(Encodage, Utf8IntoTheCallersBytes) {
  // A text that fills the buffer has no NUL behind it, as with "abcd". If the limit falls inside a
  // character, nothing is written: "abéé" needs 6 bytes and has 5. Input already in UTF-8 gives up
  // one byte for the NUL, so 4 bytes hold "abc".
  const struct {
    uint32_t nPage;
    const char* pszTexte;
    uint32_t nCapacite;
    std::string_view attendu;  // all bytes of the destination
    uint32_t nEcrits;
  } cas[] = {
      {1252, "déjà", 8, "d\xC3\xA9j\xC3\xA0\0\0"sv, 6},
      {1252, "abcdef", 4, "abcd", 4},
      {1252, "abéé", 5, "\0\0\0\0\0"sv, 0},
      {1252, "aébcd", 5,
       "a\xC3\xA9"
       "bc",
       5},
      {65001, "abcdef", 4, "abc\0"sv, 3},
      {65001, "ab", 4, "ab\0\0"sv, 2},
      {65001, "ab", 0, "", 0},
  };
  for (const auto& c : cas) {
    // The filler shows whether the unused rest was set to zero.
    std::string destination(c.nCapacite, '#');
    EXPECT_EQ(nTexteVersUTF8(c.nPage, c.pszTexte, strlen(c.pszTexte), destination.data(), c.nCapacite),
              c.nEcrits);
    EXPECT_EQ(destination, c.attendu) << c.pszTexte;
  }
}

TEST(Encodage, DecodesOneCharacter) {
  // nOctets goes in as the bytes available and comes out as the bytes used, 0 on failure. A lead
  // byte is not checked strictly: 0xA9 is taken as the start of two bytes, and its low bits 9
  // shifted by 6 plus 0x29 give 0x269. Cut sequences, a wrong second byte and 0xF8 are refused.
  const struct {
    std::string_view texte;
    int32_t nCaractere, nOctets;
  } cas[] = {
      {"a", 'a', 1},
      {"\xC3\xA9t", 0xE9, 2},
      {"\xE2\x82\xAC", 0x20AC, 3},
      {"\xF0\x9F\x98\x80", 0x1F600, 4},
      {"\xA9\xA9", 0x269, 2},
      {"", -1, 0},
      {"\xC3", -1, 0},
      {"\xC3"
       "A",
       -1, 0},
      {"\xE2\x82", -1, 0},
      {"\xF0\x9F\x98", -1, 0},
      {"\xF8\x80\x80\x80", -1, 0},
  };
  for (const auto& c : cas) {
    const std::vector<char> texte(c.texte.begin(), c.texte.end());  // reads behind it are seen
    int32_t nOctets = texte.size();
    EXPECT_EQ(nDecodeCaractereUTF8(texte.data(), nOctets), c.nCaractere);
    EXPECT_EQ(nOctets, c.nOctets);
  }
}

TEST(Encodage, CopiesUnitsAndReadsHexadecimalDigits) {
  char16_t texte[4] = {};
  // With no destination the call returns the room needed, three units and the NUL. With room for 2
  // it copies two, and the zeroed array supplies the end.
  EXPECT_EQ(nCopieUnicode(UINT32_MAX, u"abc", 0, nullptr), 4u);
  EXPECT_EQ(nCopieUnicode(UINT32_MAX, u"abc", 2, texte), 2u);
  EXPECT_EQ(std::u16string_view(texte), u"ab");

  uint32_t nChiffres = 9;
  // Reading stops at the first character that is not a digit: 1f is 31, from two digits. The count
  // is purely an output, so its former value 9 has no effect.
  EXPECT_EQ(nLitHexa64("1fG", nChiffres), 31u);
  EXPECT_EQ(nChiffres, 2u);
  EXPECT_EQ(nLitHexa64("G", nChiffres), 0u);
  EXPECT_EQ(nChiffres, 0u);
  EXPECT_EQ(nLitHexa64("FEDCBA9876543210", nChiffres), 0xFEDCBA9876543210u);
}

TEST(ChainesTypees, TheCommonKindTakesInTheOthers) {
  // Zero means that no kind has been seen yet, so the first one is taken without a conversion.
  // After that 16 wins over 19 and 28 over both, in either order. Two different kinds among these
  // report that a conversion is needed, whichever wins. The value 8 has no influence.
  const struct {
    uint16_t wCommun, wType, wAttendu;
    bool bConversion;
  } cas[] = {{0, 16, 16, false}, {0, 19, 19, false}, {0, 28, 28, false},  {16, 16, 16, false},
             {16, 19, 16, true}, {16, 28, 28, true}, {19, 16, 16, true},  {19, 28, 28, true},
             {28, 16, 28, true}, {28, 19, 28, true}, {28, 28, 28, false}, {19, 8, 19, false},
             {0, 8, 0, false}};
  for (const auto& c : cas) {
    uint16_t wCommun = c.wCommun;
    EXPECT_EQ(nAccumuleTypeChaine(wCommun, c.wType), c.bConversion);
    EXPECT_EQ(wCommun, c.wAttendu);
  }
}

TEST(ChainesTypees, BringsOperandsToOneKind) {
  CXChaine ansi("é"), unicode = Unicode("é"), buffer;
  ASSERT_EQ(buffer.nSetOctets("é", 1), CR_OK);
  const SChaineTypee a{&ansi, zqChaîne}, u{&unicode, zqChaîneUnicode}, b{&buffer, zqBuffer};
  {
    // Each case has its own object because it holds the converted texts that pclTextes may point
    // to.
    SChainesAccordees accord;
    ASSERT_EQ(nAccordeChaines(a, nullptr, accord), CR_OK);
    EXPECT_EQ(accord.wType, zqChaîne);
    // No conversion was needed, so the pointer leads to the caller's own string, which must
    // outlive accord.
    EXPECT_EQ(accord.pclTextes[0], &ansi);
    EXPECT_EQ(accord.pclTextes[1], nullptr);
  }
  {
    SChainesAccordees accord;
    ASSERT_EQ(nAccordeChaines(a, &u, accord), CR_OK);
    EXPECT_EQ(accord.wType, zqChaîneUnicode);
    EXPECT_EQ(Unites(*accord.pclTextes[0]), u"é");
    EXPECT_EQ(accord.pclTextes[1], &unicode);
  }
  {
    SChainesAccordees accord;
    ASSERT_EQ(nAccordeChaines(u, &b, accord), CR_OK);
    EXPECT_EQ(accord.wType, zqBuffer);
    // Going to a buffer keeps the UTF-16 bytes as they are: "é" is E9 00, low byte first, and is
    // not turned back into one byte.
    EXPECT_EQ(accord.pclTextes[0]->Vue(), "é\0"sv);
    EXPECT_EQ(accord.pclTextes[0]->nGenre(), GC_BUFFER);
  }
}

TEST(ChainesTypees, ConvertsArraysInPlace) {
  CXChaine ansi("é");
  // Element 2 is written after a single append, so the array must grow on access and leave element
  // 1 empty.
  CXTableauChaines tableau(10, 10);
  ASSERT_TRUE(tableau.bAjouteTexte("un"));
  *tableau.ppGetElement(2) = Unicode("deux");
  const SChaineTypee operande{&ansi, zqChaîne};
  CXTableauChaines* const pclTableau = &tableau;
  SChainesAccordees accord;
  // The kinds inside the array count as well: "deux" is Unicode, so the operand and "un" are
  // converted to match. The array is changed in place, and the caller's ansi is reached through
  // accord instead.
  ASSERT_EQ(nConcateneChainesConverties({&operande, 1}, accord, {&pclTableau, 1}), CR_OK);
  EXPECT_EQ(accord.wType, zqChaîneUnicode);
  EXPECT_EQ(Unites(*accord.pclTextes[0]), u"é");
  EXPECT_EQ(Unites(*tableau.ppGetElement(0)), u"un");
  EXPECT_TRUE(tableau.ppGetElement(1)->bEstVide());
  EXPECT_EQ(Unites(*tableau.ppGetElement(2)), u"deux");
}

}  // namespace
