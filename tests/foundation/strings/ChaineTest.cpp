/*
 * Exercises CXChaine, a byte string whose handles share one block until a change gives the
 * changing handle its own. Most tests watch three things after a call: the text, the kind flags in
 * nGenre(), and pBloc(), whose pointer value tells a shared block from a copied one. Lengths are
 * byte counts even for UTF-16 text, so the helpers halve or double them. An empty string exists in
 * two forms, with a null block or with a block of length 0, and the expectations tell them apart.
 */
#include "foundation/strings/Chaine.h"

namespace {

using std::string_view_literals::operator""sv;

/// Every text ends with two NUL bytes.
std::string Texte(const CXChaine& chaine) {
  // Two zero bytes also make one 16-bit NUL, which lets the same block be read through
  // pwszTexte(). The result is a copy, so it stays valid when the string changes later.
  EXPECT_EQ(chaine.pszTexte()[chaine.nLongueur()], '\0');
  EXPECT_EQ(chaine.pszTexte()[chaine.nLongueur() + 1], '\0');
  return std::string(chaine.Vue());
}

// The bytes go in first and the kind is set on the block they created. EXPECT is used because the
// ASSERT macros cannot return from a function that has a result.
CXChaine Unicode(std::u16string_view texte) {
  CXChaine chaine;
  EXPECT_EQ(chaine.nSetBuffer(texte.data(), texte.size() * 2), CR_OK);
  chaine.SetTypeChaine(zqChaîneUnicode);
  return chaine;
}

std::u16string TexteUnicode(const CXChaine& chaine) {
  // An odd byte count would lose half a unit in the division below.
  EXPECT_EQ(chaine.nLongueur() % 2, 0u);
  return {chaine.pwszTexte(), chaine.nLongueur() / 2};
}

TEST(Chaine, CopiesShareTheBlockUntilOneChanges) {
  CXChaine premiere("abc");
  CXChaine seconde = premiere;
  EXPECT_EQ(premiere.pBloc(), seconde.pBloc());
  EXPECT_FALSE(premiere.bPrivee());
  // The block is shared here, so the append has to move seconde to a block of its own. That leaves
  // premiere as the sole owner, which the last expectation of this group confirms.
  ASSERT_EQ(seconde.nAjouteBuffer("d", 1), CR_OK);
  EXPECT_EQ(Texte(premiere), "abc");
  EXPECT_EQ(Texte(seconde), "abcd");
  EXPECT_TRUE(premiere.bPrivee());

  // The second round repeats the separation for a replacement of the whole text instead of an
  // append.
  seconde = premiere;
  ASSERT_EQ(seconde.nSetBuffer("neuf", 4), CR_OK);
  EXPECT_EQ(Texte(premiere), "abc");
  CXChaine vide("");
  EXPECT_EQ(vide.pBloc(), nullptr);
  // A size of 2 is reported although there is no block, so a null pBloc() must not be taken for a
  // size of 0.
  EXPECT_EQ(vide.nGetTailleOctets(), 2u);
  vide.Libere();
}

TEST(Chaine, KindChangesStayOutOfTheOtherStrings) {
  CXChaine texte("abc");
  CXChaine buffer = texte;
  // Setting a flag on a shared block must separate the handle too, because the flags would
  // otherwise change for texte as well. The type change that follows replaces the kind but leaves
  // GC_MARQUEUR in place.
  buffer.SetDrapeau(GC_MARQUEUR, true);
  buffer.SetTypeChaine(zqBuffer);
  EXPECT_EQ(buffer.nGenre(), GC_BUFFER | GC_MARQUEUR);
  buffer.SetTypeChaine(zqDate);
  buffer.SetDrapeau(GC_MARQUEUR, false);
  EXPECT_EQ(buffer.nGenre(), GC_BUFFER);
  EXPECT_EQ(texte.nGenre(), GC_ANSI);
}

TEST(Chaine, AssignmentKeepsTheKindOfAPrivateBlock) {
  CXChaine chaine = Unicode(u"été");
  // "été" takes 6 bytes and "hiver" 10, which still fit, so the private block is reused and keeps
  // its Unicode kind.
  const char* pBloc = chaine.pBloc();
  ASSERT_EQ(chaine.nAffecteWsz(u"hiver"), CR_OK);
  EXPECT_EQ(TexteUnicode(chaine), u"hiver");
  EXPECT_EQ(chaine.nGenre(), GC_UNICODE);
  EXPECT_EQ(chaine.pBloc(), pBloc);
  // A null source counts as empty whatever length comes with it, and the block is given up.
  ASSERT_EQ(chaine.nSetBuffer(nullptr, 5), CR_OK);
  EXPECT_EQ(chaine.pBloc(), nullptr);
}

TEST(Chaine, RefusesSizesBeyondTheLimit) {
  CXChaine vide, chaine("abc");
  EXPECT_EQ(vide.nAlloue(0), CR_OK);
  EXPECT_EQ(vide.nAlloue(kTailleRefusee), CR_TAILLE);
  EXPECT_EQ(vide.nSetTailleOctets(kTailleRefusee), CR_TAILLE);
  EXPECT_EQ(vide.pBloc(), nullptr);
  // The source holds one character, so the size has to be refused before a byte is read.
  EXPECT_EQ(chaine.nSetBuffer("x", kTailleRefusee), CR_TAILLE);
  // Here the sum is checked: 3 bytes present plus kTailleRefusee - 3 reaches the refused size
  // exactly.
  EXPECT_EQ(chaine.nAjouteBuffer("x", kTailleRefusee - 3), CR_TAILLE);
  // In 32 bits 3 + 0xFFFFFFFF wraps to 2, which would look acceptable. The next call wraps in the
  // same way, since 0x80000002 units of two bytes give 4.
  EXPECT_EQ(chaine.nAjouteOctets(nullptr, 0xFFFFFFFF), CR_TAILLE);
  EXPECT_EQ(chaine.nCompleteUnicode(0x80000002, u'x'), CR_TAILLE);
  EXPECT_EQ(Texte(chaine), "abc");
}

TEST(Chaine, AFailureForMemoryKeepsTheText) {
  CXChaine place, chaine("abc");
  // This block must stay alive to the end of the test, since it is what makes the later
  // reservations run out of memory.
  ASSERT_EQ(place.nReserve(kTailleRefusee - 1), CR_OK);  // half of what there is
  // The copy makes the block shared, so the reservation fails while allocating a new block. The
  // string privee below takes the other path, the growth of a block it owns alone.
  const CXChaine copie = chaine;
  EXPECT_EQ(chaine.nReserve(kTailleRefusee - 1), CR_MEMOIRE);
  EXPECT_EQ(chaine.pBloc(), copie.pBloc());
  CXChaine privee("def");
  EXPECT_EQ(privee.nReserve(kTailleRefusee - 1), CR_MEMOIRE);
  EXPECT_EQ(Texte(privee), "def");
}

TEST(Chaine, TruncationLeavesTheOtherHandlesWhole) {
  CXChaine entiere = Unicode(u"abcd");
  entiere.SetDrapeau(GC_MARQUEUR, true);
  CXChaine debut;
  // 8 bytes are the full length of four units, so no cut is needed and the block can be shared.
  debut.Affecte(entiere, 8);
  EXPECT_EQ(debut.pBloc(), entiere.pBloc());
  // 4 bytes keep two units. The cut needs a separate block, and GC_MARQUEUR is dropped there
  // because the end it marks is no longer part of the text.
  debut.Affecte(entiere, 4);
  EXPECT_EQ(TexteUnicode(debut), u"ab");
  EXPECT_EQ(debut.nGenre(), GC_UNICODE);
  EXPECT_EQ(TexteUnicode(entiere), u"abcd");
  EXPECT_EQ(entiere.nGenre(), GC_UNICODE | GC_MARQUEUR);
  debut.Affecte(entiere, 0);
  EXPECT_EQ(debut.pBloc(), nullptr);

  // A shared block cut to nothing.
  debut = entiere;
  debut.__Tronque(0);
  EXPECT_EQ(debut.pBloc(), nullptr);
  EXPECT_TRUE(entiere.bPrivee());
  // Once private, the block is kept with length 0, whereas the shared handle above simply let go
  // of it.
  entiere.__Tronque(0);
  EXPECT_EQ(Texte(entiere), "");
  EXPECT_NE(entiere.pBloc(), nullptr);
}

TEST(Chaine, ReservingASharedBlockKeepsItsWholeText) {
  CXChaine longue;
  ASSERT_EQ(longue.nComplete(5000, 'x'), CR_OK);
  CXChaine copie = longue;
  // The 10 bytes asked for are fewer than the 5000 in use. The new private block must be sized by
  // the larger of the two, or the text would be cut.
  ASSERT_EQ(copie.nReserve(10), CR_OK);
  EXPECT_TRUE(copie.bPrivee());
  EXPECT_EQ(Texte(copie), std::string(5000, 'x'));
}

TEST(Chaine, SourcesMayLieInTheStringThatChanges) {
  const std::string texte = "0123456789" + std::string(94, '-');  // a full block: any addition moves it
  // Runs one change on a private and on a shared string. Growing frees or leaves the old block, so
  // a source pointer into it must be used before that happens. The string autre shows that a
  // shared block was not written to.
  const auto chaque = [&](auto change, const std::string& attendu) {
    for (const bool bPartagee : {false, true}) {
      CXChaine chaine(texte.c_str());
      const CXChaine autre = bPartagee ? chaine : CXChaine(texte.c_str());
      change(chaine);
      EXPECT_EQ(Texte(chaine), attendu);
      EXPECT_EQ(Texte(autre), texte);
    }
  };
  // Source and destination overlap: bytes 2 to 4 move to the front of the same block.
  chaque([](CXChaine& s) { EXPECT_EQ(s.nSetBuffer(s.pszTexte() + 2, 3), CR_OK); }, "234");
  chaque([](CXChaine& s) { EXPECT_EQ(s.nAjouteBuffer(s.pszTexte() + 2, 3), CR_OK); }, texte + "234");
  chaque([](CXChaine& s) { EXPECT_EQ(s.nConcatene(s), CR_OK); }, texte + texte);
  // Option 1 permits using up the first operand, which is here also the second operand and the
  // result.
  chaque([](CXChaine& s) { EXPECT_EQ(CXChaine::nConcateneDans(s, s, s, 1), CR_OK); }, texte + texte);
  // The string grows by the separator before it is added to itself, so its old length must be
  // used, or the second half would end in "+".
  chaque([](CXChaine& s) { EXPECT_EQ(s.nAjouteAvecSeparateur(CXChaine("+"), &s, false), CR_OK); },
         texte + "+" + texte);
  chaque([](CXChaine& s) { EXPECT_EQ(s.nMilieu(3, 2, s), CR_OK); }, "34");
  chaque([](CXChaine& s) { s.Affecte(s, 2); }, "01");
  // A transfer to itself must not release the block it is about to hand over.
  chaque([](CXChaine& s) { EXPECT_EQ(s.nTransfere(s), CR_OK); }, texte);
}

TEST(Chaine, Concatenation) {
  const CXChaine fin("fin");
  CXChaine chaine;
  // Appending to an empty string copies nothing and takes a share of the other block.
  ASSERT_EQ(chaine.nConcatene(fin), CR_OK);
  EXPECT_EQ(chaine.pBloc(), fin.pBloc());

  // The first operand is used up only when that is allowed and it is not shared.
  for (const uint32_t nOptions : {0u, 1u}) {
    CXChaine debut("debut "), resultat;
    ASSERT_EQ(CXChaine::nConcateneDans(debut, fin, resultat, nOptions), CR_OK);
    EXPECT_EQ(Texte(resultat), "debut fin");
    EXPECT_EQ(debut.bEstVide(), nOptions == 1);
    // The extra handle makes resultat shared, so it keeps its text even with option 1. The
    // destination debut may be empty or still hold "debut " at this point.
    const CXChaine partage = resultat;
    ASSERT_EQ(CXChaine::nConcateneDans(resultat, fin, debut, nOptions), CR_OK);
    EXPECT_EQ(Texte(debut), "debut finfin");
    EXPECT_EQ(Texte(resultat), "debut fin");
  }
  CXChaine vide, resultat;
  ASSERT_EQ(CXChaine::nConcateneDans(vide, fin, resultat, 0), CR_OK);
  EXPECT_EQ(resultat.pBloc(), fin.pBloc());
}

TEST(Chaine, OneSeparatorBetweenTwoTexts) {
  // A separator already at the end of the text or at the start of the addition is not doubled. An
  // empty addition changes nothing, while a null one still closes the text with a separator: "a"
  // becomes "a, ". With bPasSiVide an empty text gets no leading separator.
  const struct {
    const char *pszTexte, *pszSeparateur, *pszAjout;
    bool bPasSiVide;
    const char* pszAttendu;
  } cas[] = {
      {"C:\\dossier", "\\", "fichier", false, "C:\\dossier\\fichier"},
      {"C:\\dossier\\", "\\", "fichier", false, "C:\\dossier\\fichier"},
      {"C:\\dossier", "\\", "\\fichier", false, "C:\\dossier\\fichier"},
      {"", "\\", "fichier", true, "fichier"},
      {"", "\\", "fichier", false, "\\fichier"},
      {"a", ", ", "", false, "a"},
      {"a", ", ", nullptr, false, "a, "},
      {"a, ", ", ", nullptr, false, "a, "},
      {"a", "", "b", false, "ab"},
  };
  for (const auto& c : cas) {
    CXChaine chaine(c.pszTexte);
    const CXChaine ajout(c.pszAjout);
    ASSERT_EQ(
        chaine.nAjouteAvecSeparateur(CXChaine(c.pszSeparateur), c.pszAjout ? &ajout : nullptr, c.bPasSiVide),
        CR_OK);
    EXPECT_EQ(Texte(chaine), c.pszAttendu);
  }
}

TEST(Chaine, PadsAndCutsToALength) {
  CXChaine chaine("ab");
  ASSERT_EQ(chaine.nComplete(5, '*'), CR_OK);
  EXPECT_EQ(Texte(chaine), "ab***");
  ASSERT_EQ(chaine.nComplete(1, '*'), CR_OK);
  EXPECT_EQ(Texte(chaine), "a");
  CXChaine vide;
  ASSERT_EQ(vide.nComplete(0, '*'), CR_OK);
  EXPECT_EQ(vide.pBloc(), nullptr);
  ASSERT_EQ(vide.nComplete(3, '*'), CR_OK);
  EXPECT_EQ(Texte(vide), "***");

  // The target length counts units here, so 3 means 6 bytes. The two bytes of the euro sign
  // differ, which would expose a fill made byte by byte.
  CXChaine unicode = Unicode(u"a");
  ASSERT_EQ(unicode.nCompleteUnicode(3, u'€'), CR_OK);
  EXPECT_EQ(TexteUnicode(unicode), u"a€€");
  ASSERT_EQ(unicode.nCompleteUnicode(2, u'€'), CR_OK);
  EXPECT_EQ(TexteUnicode(unicode), u"a€");
}

TEST(Chaine, PartsAreClamped) {
  const CXChaine chaine("abcdef");
  // From offset 4 two bytes remain, so 9 is cut to 2. The large values catch wrapping: 1 +
  // 0xFFFFFFFF is 0 in 32 bits, and 0xFFFFFFFF + 2 is 1. An offset at or past the end gives an
  // empty text.
  const struct {
    uint32_t nDebut, nOctets;
    const char* pszAttendu;
  } cas[] = {{2, 2, "cd"}, {4, 9, "ef"}, {1, 0xFFFFFFFF, "bcdef"},
             {2, 0, ""},   {6, 1, ""},   {0xFFFFFFFF, 2, ""}};
  for (const auto& c : cas) EXPECT_EQ(Texte(chaine.Milieu(c.nDebut, c.nOctets)), c.pszAttendu);
}

TEST(Chaine, HandsAPrivateBlockOverAndCopiesASharedOne) {
  CXChaine source("abc"), destination;
  const char* pBloc = source.pBloc();
  ASSERT_EQ(source.nTransfere(destination), CR_OK);
  EXPECT_EQ(destination.pBloc(), pBloc);
  EXPECT_EQ(source.pBloc(), nullptr);
  // With a second handle on the block it cannot be given away, so source receives its own copy.
  const CXChaine partage = destination;
  ASSERT_EQ(destination.nTransfere(source), CR_OK);
  EXPECT_TRUE(source.bPrivee());
  EXPECT_EQ(Texte(source), "abc");
}

TEST(Chaine, Search) {
  const CXChaine texte("abcabcab"), abc("abc"), vide;
  EXPECT_EQ(texte.nCherche(abc), 0);
  EXPECT_EQ(texte.nCherche(abc, 1), 3);
  EXPECT_EQ(texte.nCherche(abc, 4), -1);
  EXPECT_EQ(texte.nCherche(abc, 0xFFFFFFFF), -1);
  EXPECT_EQ(texte.nCherche(vide), -1);
  EXPECT_EQ(vide.nCherche(abc), -1);
  EXPECT_EQ(texte.nChercheSz("ab", 4), 6);
  EXPECT_EQ(texte.nChercheSz(""), -1);
  EXPECT_EQ(texte.nChercheArriere(abc), 3);
  // The bound limits where a match may begin: the one at 3 lies beyond 2, which leaves the one at
  // 0.
  EXPECT_EQ(texte.nChercheArriere(abc, 2), 0);
  EXPECT_EQ(texte.nChercheArriere(vide), -1);
  EXPECT_EQ(texte.nCompteOccurrencesSz("ab"), 3u);
  // Matches do not overlap: they are counted at 0 and 2, and the single "a" left over is too
  // short.
  EXPECT_EQ(CXChaine("aaaaa").nCompteOccurrencesSz("aa"), 2u);
  EXPECT_EQ(texte.nCompteOccurrencesSz(""), 0u);
}

TEST(Chaine, ComparesUnsignedBytesThenLengths) {
  const CXChaine ab("ab"), abc("abc"), abd("abd"), accent("é"), vide;
  CXChaine zero("x");
  // Gives a block of length 0, which must compare equal to the null block of vide.
  zero.__Tronque(0);
  EXPECT_EQ(CXChaine::nCompareBinaire(ab, abc), -1);
  // The accented letter starts with a byte above 0x7F. Compared as signed char it would be
  // negative and come before "a".
  EXPECT_EQ(CXChaine::nCompareBinaire(accent, abc), 1);
  EXPECT_EQ(CXChaine::nCompareBinaire(vide, zero), 0);
  EXPECT_EQ(CXChaine::nCompareDebutBinaire(abc, abd, 2), 0);
  EXPECT_EQ(CXChaine::nCompareDebutBinaire(abc, abd, 3), -1);
  EXPECT_EQ(CXChaine::nCompareDebutBinaire(abc, ab, 3), 1);
  EXPECT_TRUE(CXChaine::bCommenceParBinaire(abc, ab));
  EXPECT_FALSE(CXChaine::bCommenceParBinaire(ab, abc));
}

TEST(Chaine, TheEndMarkerGoesWhenTheTextGoesOn) {
  CXChaine chaine;
  ASSERT_EQ(chaine.nAjouteMarqueur(), CR_OK);
  EXPECT_EQ(Texte(chaine), "\xFF");
  EXPECT_EQ(chaine.nGenre(), GC_MARQUEUR);
  chaine.SetTypeChaine(zqChaîne);
  CXChaine debut("abc");
  // The appended text brings its marker flag along, because its end is now the end of debut.
  ASSERT_EQ(debut.nConcatene(chaine), CR_OK);
  EXPECT_EQ(debut.nGenre(), GC_MARQUEUR | GC_ANSI);
  ASSERT_EQ(debut.nAjouteBuffer("d", 1), CR_OK);
  EXPECT_EQ(debut.nGenre(), GC_ANSI);
  // The same byte set as ordinary content does not raise the flag, so the flag and not the byte
  // decides what is a marker.
  ASSERT_EQ(chaine.nSetBuffer("\xFF", 1), CR_OK);
  EXPECT_EQ(chaine.nGenre(), GC_ANSI);
}

TEST(Chaine, BuffersWriteNothingBehindTheirData) {
  CXChaine buffer;
  ASSERT_EQ(buffer.nSetOctets("a\0b\0cdef", 8), CR_OK);
  EXPECT_EQ(buffer.nGenre(), GC_BUFFER);
  EXPECT_EQ(buffer.Vue(), "a\0b\0cdef"sv);
  // The two bytes overwrite "a\0" and set the length to 2, with no NULs behind them. That is why
  // growing to 8 brings back the old "b\0cdef".
  buffer.__CopieOctets(0, "xy", 2);
  EXPECT_EQ(buffer.Vue(), "xy");
  ASSERT_EQ(buffer.nSetTailleOctets(8), CR_OK);
  EXPECT_EQ(buffer.Vue(), "xyb\0cdef"sv);
  buffer.__TronqueOctets(4);
  // A null source only makes room: capacity reaches at least 4 + 200, and the length stays 4.
  ASSERT_EQ(buffer.nAjouteOctets(nullptr, 200), CR_OK);
  EXPECT_GE(buffer.nCapacite(), 204u);
  EXPECT_EQ(buffer.Vue(), "xyb\0"sv);

  // Cutting at the length still makes the buffer private.
  CXChaine copie;
  // Unlike Affecte, which shares the block when the length covers the full text, this call
  // separates it.
  copie.AffecteLongueur(buffer, 4);
  EXPECT_TRUE(copie.bPrivee());
  copie = buffer;
  copie.__TronqueOctets(0);
  EXPECT_EQ(copie.pBloc(), nullptr);
  EXPECT_EQ(buffer.nLongueur(), 4u);
}

}  // namespace
