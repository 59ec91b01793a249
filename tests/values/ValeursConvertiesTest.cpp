/*
 * Checks conversions along four paths: readers that fill a C++ variable, cells that change type in
 * place, holders, and accessors that write into a buffer of the caller. Readers leave their source
 * as it was, and a refused change in place must leave the old value intact. Refusals arrive as
 * false with a CXError or as a return code.
 */
#include "foundation/errors/Error.h"
#include "foundation/strings/Chaine.h"
#include "interpreter/VM.h"
#include "values/access/Acces.h"
#include "values/access/Accesseur.h"
#include "values/access/Lectures.h"
#include "values/dynamic/ValeurDynamique.h"
#include "values/numbers/Numerique.h"

namespace {

SValeurVM Texte(const char* pszTexte) {
  SValeurVM valeur;
  valeur.SetChaine(CXChaine(pszTexte));
  return valeur;
}

TEST(ValeursConverties, ReadersConvertWhatIsOfAnotherType) {
  CXError erreur;
  SValeurVM texte = Texte("12"), nombre;
  int32_t n = 0;
  bool b = false;
  CXChaine chaine;
  EXPECT_TRUE(bValeurVersEntier(texte, false, n, &erreur));
  EXPECT_EQ(n, 12);
  EXPECT_TRUE(bValeurVersBooleen(texte, b, &erreur));
  EXPECT_TRUE(b);
  nombre.SetReel8(1.5);
  EXPECT_TRUE(bValeurVersChaine(nombre, chaine, &erreur));
  EXPECT_EQ(chaine.Vue(), "1.5");
  EXPECT_EQ(texte.Chaine().Vue(), "12");
  texte.Libere(nullptr);
}

TEST(ValeursConverties, CellsChangeTheirTypeInPlace) {
  CXError erreur;
  SValeurVM valeur;
  // The flag 0x0100 outlives each change of type: 0x0108 becomes 0x0113 and later 0x011C.
  valeur.SetScalaire(0x0108, 12);
  EXPECT_TRUE(valeur.bConvertitSimple(19, nullptr, &erreur));
  EXPECT_EQ(+valeur.stType.wCode, 0x0113);
  EXPECT_EQ(valeur.Chaine().Vue(), "12");
  const char* const pBloc = valeur.Chaine().pBloc();
  EXPECT_TRUE(valeur.bConvertitSimple(28, nullptr, &erreur));
  EXPECT_EQ(valeur.Chaine().pBloc(), pBloc);  // an unshared block moves
  // Type 31 is satisfied by the text already there, so the cell stays at code 28.
  EXPECT_TRUE(bConvertitVersDescripteur(valeur, {31}, nullptr, &erreur));
  EXPECT_EQ(+valeur.stType.wCode, 0x011C);
  valeur.Libere(nullptr);

  // A refused conversion leaves the value, and no numeric behind.
  valeur.Set<uint64_t>(26, 5);
  EXPECT_FALSE(valeur.bConvertitSimple(13, nullptr, &erreur));
  EXPECT_EQ(erreur.m_nErreur, 1021u);
  EXPECT_EQ(+valeur.stType.wCode, 26);
  EXPECT_EQ(valeur.Contenu<uint64_t>(), 5u);
}

TEST(ValeursConverties, CellsOwnTheCTextsMadeForThem) {
  for (const uint16_t wCode : {18, 110}) {
    SValeurVM valeur = Texte("abc"), copie;
    EXPECT_TRUE(valeur.bConvertitSimple(wCode, nullptr, nullptr));
    SValeurVM::Copie(valeur, copie);
    // The original goes first, so a copy that merely borrowed its C text would be left with a dead
    // pointer.
    valeur.Libere(nullptr);
    EXPECT_TRUE(copie.bConvertitSimple(19, nullptr, nullptr));
    EXPECT_EQ(copie.Chaine().Vue(), "abc");
    copie.Libere(nullptr);
  }
}

TEST(ValeursConverties, HoldersKeepTheirMarks) {
  CValeurDynamique porteur;
  int32_t n = 0;
  DynSetChaine(porteur, "300");
  porteur->m_wCode |= 0x0500;
  // Each conversion starts from the type the one before left, so the 300 must survive the whole
  // chain to be read as a number at the end.
  for (const uint16_t wCode : {18, 110, 16, 13, 19, 28, 19}) {
    EXPECT_LT(porteur.nConvertit(wCode), 100) << wCode;
    EXPECT_EQ(porteur->m_wCode, wCode | 0x0500);
  }
  EXPECT_EQ(porteur.nConvertit(8), CR_OK);
  // The flags are removed because nLitEntier accepts only the bare code.
  porteur->m_wCode = 8;
  EXPECT_EQ(porteur.nLitEntier(n), CR_OK);
  EXPECT_EQ(n, 300);
  EXPECT_EQ(porteur.nConvertit(2), CR_DEPASSEMENT);  // cut, and converted all the same
  EXPECT_EQ(porteur.nLitEntier(n), CR_OK);
  // One byte is left of 300: 300 - 256 = 44.
  EXPECT_EQ(n, 44);
  for (const uint16_t wCode : {20, 111}) {  // 20: no holder can carry it
    DynSetChaine(porteur, "abc");
    EXPECT_EQ(porteur.nConvertit(wCode), CR_TYPES_REFUSES);
    const char* pszTexte = nullptr;
    // After a refusal the text must still be readable, so a conversion may not give up the old
    // value before the new one exists.
    ASSERT_EQ(porteur->nGetTexteA(pszTexte), CR_OK);
    EXPECT_STREQ(pszTexte, "abc");
  }
}

TEST(ValeursConverties, HoldersGetTheDeclaredType) {
  CXError erreur;
  CValeurDynamique porteur;
  SValeurVM texte = Texte("12");
  EXPECT_TRUE(bValeurVersDynamiqueTypee(texte, {8}, porteur, nullptr, &erreur));
  EXPECT_EQ(porteur->m_wCode, 8);
  EXPECT_TRUE(bValeurVersDynamiqueTypee(texte, {31}, porteur, nullptr, &erreur));
  // Type 31 leaves the choice to the value, and a text gives the holder code 19.
  EXPECT_EQ(porteur->m_wCode, 19);
  EXPECT_FALSE(bValeurVersDynamiqueTypee(texte, {65}, porteur, nullptr, &erreur));
  EXPECT_STREQ(erreur.m_pszMessage, "Une valeur de type 'chaîne' ne peut pas être convertie en 'police'.");
  texte.Libere(nullptr);
}

TEST(ValeursConverties, AccessorsFillFixedBuffers) {
  CXError erreur;
  SValeurVM texte = Texte("123456");
  int32_t n = 0;
  // The question marks make a byte that was never written visible.
  char szTampon[5] = "????";
  EXPECT_TRUE(CAccesseurValeur(texte).bGetNatif(&n, 8, 0, 0, &erreur));
  EXPECT_EQ(n, 123456);
  CAccesseurValeurTypeC accesseur(texte);
  EXPECT_TRUE(accesseur.bGetNatif(szTampon, 18, 0, 4, &erreur));
  // The limit of 4 includes the closing zero, so three digits fit. The fifth byte is the zero the
  // array ended with from the start.
  EXPECT_EQ(std::string(szTampon, 5), std::string("123\0", 5));
  EXPECT_TRUE(accesseur.bGetNatif(szTampon, 18, 0, 0, &erreur));
  EXPECT_FALSE(accesseur.bGetNatif(szTampon, 30, 0, 4, &erreur));
  EXPECT_EQ(erreur.m_nErreur, 1021u);
  texte.Libere(nullptr);
}

}  // namespace
