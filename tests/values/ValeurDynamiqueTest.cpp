/*
 * Exercises the holder that carries one value of changing type: initial values, copies, steps,
 * text forms, object references and saved records. Helpers build a holder from raw bytes, read its
 * content back as a string, and save or reload it through a serial buffer, so most checks compare
 * plain byte strings. The last test feeds broken records and expects initial values in place of
 * what cannot be read.
 */
#include "values/dynamic/ValeurDynamique.h"

#include "foundation/errors/texts/FicheTextes.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/strings/Chaine.h"
#include "support/Damage.h"
#include "values/dynamic/Objets.h"
#include "values/numbers/Numerique.h"

namespace {

using std::string_literals::operator""s;

CValeurDynamique Porteur(uint16_t wCode, const void* pDonnees, uint32_t nTaille) {
  CValeurDynamique porteur;
  porteur.SetC(wCode, pDonnees, nTaille);
  return porteur;
}

// The dash marks a value without content. An empty string could not, because an empty text does
// have content, of length zero.
std::string Contenu(const CValeurDynamique& porteur) {
  uint32_t nTaille = 0;
  // The size has to be asked first: nLitContenu gets only an address and relies on the buffer
  // being large enough.
  if (porteur->nGetTailleContenu(nTaille) != CR_OK) return "-";
  std::string contenu(nTaille, '?');
  return porteur->nLitContenu(contenu.data()) == CR_OK ? contenu : "-";
}

// With nType 0 the record names the value's own code; another number is written in its place.
std::string Ecrit(const CValeurDynamique& porteur, uint8_t nType = 0) {
  CXSerialBuffer buffer;
  porteur.Serialise(buffer, nType);
  return {reinterpret_cast<const char*>(buffer.pContenu()), buffer.nTaille()};
}

CValeurDynamique Relit(const std::string& octets) {
  CXSerialBuffer buffer(octets.data(), octets.size());
  CValeurDynamique porteur;
  // A value is set beforehand, so that a record which changes nothing would leave the 5 behind and
  // be noticed.
  porteur.SetEntier8(5);
  porteur.Deserialise(buffer);
  // Even a damaged record must be read to its last byte, or the data after it in a stream would be
  // misread.
  EXPECT_EQ(buffer.nReste(), 0u);
  return porteur;
}

TEST(ValeurDynamique, KeepsItsValueOnlyForExactlyItsCode) {
  CValeurDynamique porteur;
  EXPECT_TRUE(porteur.bVide());
  DynSetEntier(porteur, 5);
  int32_t n;
  // Setting the code it already has keeps the 5. Once a flag has made the code 0x0108, setting 8
  // counts as a change and starts again from 0.
  porteur.SetType(8);
  EXPECT_EQ(porteur.nLitEntier(n), CR_OK);
  EXPECT_EQ(n, 5);
  porteur->m_wCode |= 0x0100;
  EXPECT_EQ(porteur.nLitEntier(n), 105);
  porteur.SetType(8);
  EXPECT_EQ(porteur.nLitEntier(n), CR_OK);
  EXPECT_EQ(n, 0);
  // No holder can carry these codes, so it ends up empty instead of keeping the 5 under a wrong
  // type.
  for (const uint16_t wCode : {32, 112, 255, 0x0100}) {
    DynSetEntier(porteur, 5);
    porteur.SetType(wCode);
    EXPECT_EQ(porteur->m_wCode, 0);
    EXPECT_EQ(Contenu(porteur), "-");
  }
}

// Built, read, copied and saved in every type; the record is code, size and content.
TEST(ValeurDynamique, CarriesEveryTypeThroughCopiesAndRecords) {
  const std::string chiffres = "20240229";
  struct {
    uint16_t wCode;
    // The escapes are octal. For code 19 with abc the record is 23 0 for the code, 4 0 0 0 for the
    // size including the closing zero, then the text and that zero; the content read back leaves
    // the zero out.
    std::string source, contenu, record;
  } const tabCas[] = {
      {1, "\1\0\0\0"s, "\1\0\0\0"s, "\1\0\4\0\0\0\1\0\0\0"s},
      {2, "\xFE", "\xFE", "\2\0\1\0\0\0\xFE"s},
      {7, "\2\x80", "\2\x80", "\7\0\2\0\0\0\2\x80"s},
      {10, "0123456789", "0123456789", "\12\0\12\0\0\0"s + "0123456789"},
      {12, "01234567", "01234567", "\14\0\10\0\0\0"s + "01234567"},
      {13, "\5\2\x39\5"s + std::string(14, '\0'), "\5\2\x39\5"s + std::string(14, '\0'),
       "\15\0\22\0\0\0\5\2\x39\5"s + std::string(14, '\0')},
      {16, "a\0b\0"s, "a\0b\0"s, "\20\0\5\0\0\0a\0b\0\0"s},
      {17, "a", "a", "\21\0\1\0\0\0a"s},
      {18, "abc", "abc", "\22\0\4\0\0\0abc\0"s},
      {19, "abc", "abc", "\23\0\4\0\0\0abc\0"s},
      {19, "", "", "\23\0\1\0\0\0\0"s},
      {24, chiffres, chiffres, "\30\0\11\0\0\0"s + chiffres + "\0"s},
      {25, "235959999", "235959999", "\31\0\12\0\0\0"s + "235959999\0"s},
      {26, "01234567", "01234567", "\32\0\10\0\0\0"s + "01234567"},
      {28, "a\0b"s, "a\0b"s, "\34\0\3\0\0\0a\0b"s},
      {29, "a\0b"s, "a\0b"s, "\35\0\3\0\0\0a\0b"s},
      {110, "a\0b\0"s, "a\0b\0"s, "n\0\6\0\0\0a\0b\0\0\0"s},
  };
  for (const auto& cas : tabCas) {
    SCOPED_TRACE(cas.wCode);
    // A count is in characters for the wide C text.
    CValeurDynamique porteur =
        Porteur(cas.wCode, cas.source.data(), cas.wCode == 110 ? 2 : cas.source.size());
    EXPECT_EQ(Contenu(porteur), cas.contenu);
    CValeurDynamique copie(porteur);
    // Retyping the original destroys its value, so the copy passes below only if it does not
    // depend on the original's storage.
    porteur.SetType(cas.wCode | 0x0100);  // the initial value
    copie->m_wCode |= 0x0500;
    copie = CValeurDynamique(copie);
    EXPECT_EQ(copie->m_wCode, cas.wCode | 0x0500);
    EXPECT_EQ(Contenu(copie), cas.contenu);
    // The flags would appear in the second code byte, and the expected records have none.
    copie->m_wCode = cas.wCode;
    EXPECT_EQ(Ecrit(copie), cas.record);
    if (cas.wCode == 29) continue;  // refers to the buffer
    EXPECT_EQ(Contenu(Relit(cas.record)), cas.contenu);
  }
}

TEST(ValeurDynamique, StartsWithTheInitialValueOfTheType) {
  CValeurDynamique porteur;
  // The same holder serves every code in turn, so each result also shows that nothing of the
  // previous type remains.
  const auto Initiale = [&](uint16_t wCode) {
    porteur.SetType(wCode);
    return Contenu(porteur);
  };
  EXPECT_EQ(Initiale(9), std::string(8, '\0'));
  EXPECT_EQ(Initiale(13), "\46\0"s + std::string(16, '\0'));
  EXPECT_EQ(Initiale(16), "");
  EXPECT_EQ(Initiale(24), std::string(8, '\0'));
  // Code 25 starts as nine digit characters, unlike code 24, which starts as eight zero bytes.
  EXPECT_EQ(Initiale(25), "000000000");
  EXPECT_EQ(Initiale(110), "");
}

TEST(ValeurDynamique, StepsTellWhenTheyLeaveTheRange) {
  struct {
    uint16_t wCode;
    int64_t nValeur;
    bool bPlus;
    // 1 tells that the step wrapped round, 105 that the type cannot step. Code 9 answers 0 even at
    // its upper end, where code 5 answers 1.
    int32_t nReponse;
    // Under code 10 one step moves the stored number by 1000000, so 1500000 goes down to 500000.
    int64_t nSuivant;
  } const tabCas[] = {
      {2, 255, true, 1, 0},
      {2, 0, false, 1, 255},
      {3, 7, true, 0, 8},
      {4, 0xFFFFFFFF, true, 1, 0},
      {5, INT64_MAX, true, 1, INT64_MIN},
      {5, -1, true, 0, 0},
      {6, 127, true, 1, 0x80},
      {7, 0x8000, false, 1, 0x7FFF},
      {8, INT32_MAX, true, 1, 0x80000000},
      {9, INT64_MAX, true, 0, INT64_MIN},
      {14, 5, false, 0, 4},
      {1, 0, true, 105, 0},
      {27, 0, true, 105, 0},
      {10, 1500000, false, 0, 500000},
      {10, 123456789012345678, true, 0, 123456789013345678},
  };
  for (const auto& cas : tabCas) {
    SCOPED_TRACE(cas.wCode);
    // Ten bytes serve code 10, the widest here. Narrower types take the low bytes of nValeur,
    // which relies on little-endian order.
    char tabDonnees[10] = {};
    memcpy(tabDonnees, &cas.nValeur, 8);
    CValeurDynamique porteur = Porteur(cas.wCode, tabDonnees, sizeof tabDonnees);
    EXPECT_EQ(cas.bPlus ? porteur->bIncremente() : porteur->bDecremente(), cas.nReponse);
    int64_t nSuivant = 0;
    uint32_t nTaille;
    porteur->nGetTailleNative(nTaille);
    // Only the bytes of the type reach the zeroed nSuivant, so results are bit patterns: code 6
    // stepping up from 127 gives 0x80, not -128.
    memcpy(&nSuivant, Contenu(porteur).data(), std::min<uint32_t>(nTaille, 8));
    EXPECT_EQ(nSuivant, cas.nSuivant);
  }
  CValeurDynamique reel;
  reel.SetReel4(-0.5f);
  EXPECT_FALSE(reel->bPositif());
  EXPECT_EQ(reel->bIncremente(), 0);
  EXPECT_TRUE(reel->bPositif());
}

TEST(ValeurDynamique, TextsComeInSeveralForms) {
  CValeurDynamique porteur;
  const char* pszTexte = nullptr;
  uint32_t nLongueur;
  porteur.SetChaineSz("abc");
  ASSERT_EQ(porteur.nGetChaineSz(pszTexte), CR_OK);
  // The source lies inside the text being replaced, so it must be read before the old block is
  // given up.
  porteur.SetChaineSz(pszTexte + 1);  // a part of itself
  DynSetChaine(porteur, (porteur->nGetTexteA(pszTexte), pszTexte));
  EXPECT_EQ(Contenu(porteur), "bc");
  EXPECT_EQ(porteur.nGetChaineSz(pszTexte), 105);
  porteur->m_wCode |= 0x0100;
  EXPECT_EQ(porteur.nGetChaineSz(pszTexte), 103);

  for (const uint16_t wCode : {18, 19}) {
    porteur.SetType(wCode);
    EXPECT_EQ(porteur->nEcritLarge(u"été"), CR_OK);
    EXPECT_EQ(Contenu(porteur), "été");
    EXPECT_EQ(porteur->nEcritLargeTaille(u"été", 2), CR_OK);
    EXPECT_EQ(Contenu(porteur), "ét");
    // Page 1251 maps the two Cyrillic letters to the single bytes E4 and E0.
    EXPECT_EQ(porteur->nEcritLargePage(1251, u"\u0434\u0430"), CR_OK);
    EXPECT_EQ(Contenu(porteur), "\xE4\xE0");
  }
  porteur.SetChaineUnicodeSz(u"été");
  EXPECT_EQ(porteur->nGetLongueur(nLongueur), CR_OK);
  EXPECT_EQ(nLongueur, 3u);
  // Types of fixed length cut what does not fit: code 17 keeps one character and code 25 nine, so
  // 1234 stays whole and 12345678901234 stops after the 9.
  porteur.SetType(17);
  porteur->nEcritLarge(u"été");
  EXPECT_EQ(Contenu(porteur), "é");
  porteur.SetType(25);
  porteur->nEcritLarge(u"1234");
  EXPECT_EQ(Contenu(porteur), "1234");
  porteur->nEcritLarge(u"12345678901234");
  EXPECT_EQ(Contenu(porteur), "123456789");

  porteur.SetType(18);
  // A count of 5 exceeds the text, and the result must be abc followed by zeros up to the sixth
  // byte. The count of 2 further down cuts the text to ab.
  porteur->nEcritCopie("abc", 5, 2);
  porteur->nGetTexteA(pszTexte);
  EXPECT_EQ(std::string(pszTexte, 6), "abc\0\0\0"s);
  porteur->nEcritCopie("abc", 2, 0);
  EXPECT_EQ(Contenu(porteur), "ab");
}

// Neither Detruit nor Release destroys anything, since the object lives on the test's stack and
// its count is still read after the last release.
class CObjetTest final : public IObjetCompteur {
 public:
  void Detruit(uint32_t) override {}
  int32_t Release() override { return --m_nReferences; }
  int32_t nReferences() const { return m_nReferences; }
};
class CInterfaceTest final : public IObjetReference {
 public:
  int32_t AddRef() override { return ++nReferences; }
  int32_t Release() override { return --nReferences; }
  int32_t nReferences = 0;
};

TEST(ValeurDynamique, HoldsReferencesOnObjects) {
  CObjetTest objet;
  CInterfaceTest interface;
  auto* pclMemo = new CXFicheTextes;
  {
    CValeurDynamique porteur, memo;
    memo.SetMemo(pclMemo);
    // Setting the memo it already holds must end at one reference. A holder that released first
    // would destroy the memo in between.
    memo.SetMemo(pclMemo);
    EXPECT_EQ(pclMemo->m_nReferences, 1);
    porteur.SetNative(50, &objet);
    EXPECT_EQ(objet.nReferences(), 1);
    CValeurDynamique copie(porteur);
    EXPECT_EQ(objet.nReferences(), 2);
    for (const uint16_t wCode : {108, 111}) {
      porteur.SetNative(wCode, &interface);
      porteur->m_wCode |= 0x0500;
      // The assignment gives up what copie held before, so the count is 2 in both rounds. The
      // flags of porteur are not carried over for these codes, unlike those of the plain values
      // above.
      copie = porteur;
      EXPECT_EQ(interface.nReferences, 2);
      EXPECT_EQ(copie->m_wCode, wCode);
      // A reference cannot be saved: the record is the code followed by a size of zero.
      EXPECT_EQ(Ecrit(copie), static_cast<char>(wCode) + std::string(5, '\0'));
    }
    EXPECT_EQ(objet.nReferences(), 0);
  }
  EXPECT_EQ(interface.nReferences, 0);
}

TEST(ValeurDynamique, ListsOwnTheirHolders) {
  CValeurDynamique tabValeurs[2], liste;
  tabValeurs[0].SetChaineSz("abc");
  tabValeurs[1].SetReel8(1.5);
  liste.SetC(83, tabValeurs, 2);
  CValeurDynamique copie(liste);
  liste.Vide();
  const void* pValeurs = nullptr;
  ASSERT_EQ(copie->nGetAdresseC(pValeurs), CR_OK);
  // The assignment gives up the list that contains its source, so the element must be secured
  // before the list is destroyed.
  copie = *static_cast<const CValeurDynamique*>(pValeurs);  // out of its own list
  EXPECT_EQ(Contenu(copie), "abc");
  EXPECT_EQ(Ecrit(Porteur(83, tabValeurs, 2)), "S\0\0\0\0\0"s);
}

TEST(ValeurDynamique, ARecordMayNameAnotherType) {
  CValeurDynamique porteur;
  // An empty holder saves the two code bytes alone, without a size.
  EXPECT_EQ(Ecrit(porteur), "\0\0"s);
  EXPECT_TRUE(Relit("\0\0"s).bVide());
  DynSetEntier(porteur, 5);
  porteur->m_wCode |= 0x0100;
  // The requested 14 replaces the low byte of the code while the flag stays in the high one, so
  // 0x0108 is saved as 0x010E.
  EXPECT_EQ(Ecrit(porteur, 14), "\16\1\4\0\0\0\5\0\0\0"s);
  DynSetChaine(porteur, "longer than a numeric in its compact form");
  // 6 bytes for code and size, then 41 letters and the closing zero: naming type 13 does not
  // shorten the text.
  EXPECT_EQ(Ecrit(porteur, 13).size(), 6 + 42u);
  CInterfaceTest interface;
  porteur.SetInterface(&interface);
  EXPECT_EQ(Ecrit(porteur, 8), "\10\0\0\0\0\0"s);
}

TEST(ValeurDynamique, DamagedRecordsGiveInitialValues) {
  // A size of 4 and four bytes that could pass for an address. The codes below must come back with
  // a null pointer, because using or releasing these bytes would touch foreign memory.
  const std::string pointeur = "\4\0\0\0\x12\x34\x56\x78"s;
  for (const int nCode : {30, 50, 65, 83, 108, 111}) {
    const CValeurDynamique porteur = Relit(std::string{static_cast<char>(nCode), 0} + pointeur);
    EXPECT_EQ(porteur.nType(), nCode);
    const void* pAdresse;
    // Starts as a valid address, so the check below fails if nothing is copied over it.
    void* pObjet = this;
    porteur->nGetAdresseNative(pAdresse);
    memcpy(&pObjet, pAdresse, sizeof pObjet);
    EXPECT_EQ(pObjet, nullptr) << nCode;
  }
  EXPECT_EQ(Contenu(Relit("\11\0\4\0\0\0\1\1\1\1"s)), std::string(8, '\0'));  // cut in half
  EXPECT_EQ(Contenu(Relit("\31\0\4\0\0\0001234"s)), "000000000");
  EXPECT_EQ(Contenu(Relit("n\0\1\0\0\0a"s)), "");
  // The record ends right after the code, which must still be enough to set type and flag.
  EXPECT_EQ(Relit("\13\1"s)->m_wCode, 0x010B);

  CValeurDynamique nombre, texte;
  nombre.SetType(13);
  texte.SetChaineUnicodeSz(u"abc");
  for (const CValeurDynamique& valeur : {nombre, texte}) {
    // The results are not compared; what counts is that whatever was read can still be copied,
    // saved, stepped and destroyed.
    support::damage(Ecrit(valeur), 1, [](std::string_view octets) {
      CXSerialBuffer buffer(octets.data(), octets.size());
      CValeurDynamique porteur;
      porteur.Deserialise(buffer);
      Ecrit(CValeurDynamique(porteur));
      porteur->bIncremente();
      return true;
    });
  }
}

}  // namespace
