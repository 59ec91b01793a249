/*
 * Checks how error records are turned into texts for users and for developers, how value types are
 * named inside messages, and how a memo record loads its content on demand. The helpers Compose
 * and Nom pass in a string that already holds "before", so an exact comparison also shows that the
 * old content was replaced. The type names depend on the global gstConnaissanceTypes, which one
 * test fills with callbacks and empties again before it ends.
 */
#include "foundation/errors/Error.h"
#include "foundation/errors/texts/FicheTextes.h"
#include "foundation/errors/texts/NomsTypes.h"
#include "foundation/errors/texts/TextesErreur.h"
#include "values/Valeur.h"

namespace {

std::string Compose(const CXError& erreur) {
  CXSz szTexte("before");
  ComposeMessageErreur(szTexte, erreur);
  return szTexte.psz();
}

TEST(ErrorTexts, TellUsersWhereAndWhat) {
  CXError erreur;
  erreur.InsereTexte("Oops");
  EXPECT_EQ(Compose(erreur), "Oops");
  erreur.SetInfo(EIT_COMPOSANT, "Stock");
  EXPECT_EQ(Compose(erreur), "Erreur dans le composant Stock.\r\nOops");
  erreur.RemplaceTexte(&erreur.m_pszPosition, "Button1");
  erreur.m_wLigne = 7;
  erreur.SetFonction("Milieu", 1);
  erreur.m_nErreurSysteme = 5;
  erreur.RemplaceTexte(&erreur.m_pszErreurSysteme, "Refused");
  EXPECT_EQ(Compose(erreur),
            "Erreur à la ligne 7 de Button1 du composant Stock.\r\nVous avez appelé la fonction Milieu.\r\n"
            "Oops\r\n\r\nMessage renvoyé par le système :\r\n\r\nRefused (5)");
  // 0xFFFF means that no line is known: the position stays, but "à la ligne 7 de" gives way to
  // "dans".
  erreur.m_wLigne = 0xFFFF;
  EXPECT_TRUE(Compose(erreur).starts_with("Erreur dans Button1 du composant Stock.\r\n"));
}

TEST(ErrorTexts, GiveDevelopersTheReports) {
  CXError erreur, autre;
  erreur.SetInfo(EIT_COMPOSANT, "Stock");
  autre.InsereTexte("Other");
  CXSz szTexte("before"), szRapport, szAutreRapport;
  // Unlike ComposeMessageErreur, this call appends, so "before" stays in front. The complement
  // takes the place of the component line, which shows up in the second call, where no complement
  // is passed.
  ComposeDetailErreur("Header", szTexte, "more", erreur, &autre);
  erreur.GetRapport(szRapport);
  autre.GetRapport(szAutreRapport);
  EXPECT_EQ(szTexte.psz(),
            "before\r\n\r\nHeader\r\n\r\n----- Informations techniques -----\r\n\r\n"
            "Complément : more\r\n\r\n" +
                std::string(szRapport.psz()) + "\r\n" + szAutreRapport.psz());
  szTexte.Libere();
  ComposeDetailErreur(nullptr, szTexte, nullptr, erreur, nullptr);
  EXPECT_EQ(szTexte.psz(), "\r\n\r\n----- Informations techniques -----\r\n\r\nComposant : Stock\r\n\r\n" +
                               std::string(szRapport.psz()));
}

TEST(ErrorTexts, JoinTheCallStacks) {
  CXError erreur, interne, sansPile;
  CXSz szPile("before");
  // With no stack at all the call fails and still empties the string.
  EXPECT_FALSE(bComposePileErreur(szPile, erreur));
  EXPECT_TRUE(szPile.bEstVide());
  erreur.SetInfo(EIT_PILEZQ, "a");
  interne.SetInfo(EIT_PILEZQ, "b");
  // The error without a stack must leave no gap: one blank line separates "a" from "b", not two.
  erreur.AjouteErreurImbriquee(&sansPile, false, true);
  erreur.AjouteErreurImbriquee(&interne, false, true);
  EXPECT_TRUE(bComposePileErreur(szPile, erreur));
  EXPECT_STREQ(szPile.psz(), "a\r\n\r\nb");
}

std::string Nom(uint16_t wCode, uint32_t nDescription = 0, const void* pStockage = nullptr) {
  CXSz szNom("before");
  NomTypeMessage(szNom, STypeVM{wCode, nDescription}, pStockage);
  return szNom.psz();
}

TEST(TypeNames, NameWhatMessagesSpeakOf) {
  // Static, so that the lambdas below can return its address without capturing anything.
  static const STypeVM stElements{zqEntier_4, 0};
  gstConnaissanceTypes = {
      [](const STypeVM&) { return "CClient"; },
      [](const STypeVM&, const void* pStockage, uint32_t) { return pStockage ? "Email" : nullptr; },
      [](const STypeVM& stType) { return stType.nDescription; },
      [](const void*) { return &stElements; },
  };
  // The codes combine a base type with flags: 0x1024 is 36 plus 0x1000, which adds "dynamique" to
  // the name. 0x4025 is 37 plus 0x4000, and there the class name is not used although the
  // description is 1.
  const struct {
    uint16_t wCode;
    uint32_t nDescription;
    const void* pStockage;
    const char* pszNom;
  } cas[] = {
      {0x0101, 0, nullptr, "booléen"},
      {18, 0, nullptr, "chaîne"},
      {117, 0, nullptr, "type inconnu"},
      {36, 0, nullptr, ""},
      {36, 1, nullptr, "CClient"},
      {37, 1, nullptr, "CClient"},
      {37, 0, nullptr, "objet d'une classe"},
      {0x1024, 1, nullptr, "CClient dynamique"},
      {0x1024, 0, nullptr, "structure dynamique"},
      {0x1025, 1, nullptr, "CClient dynamique"},
      {0x1025, 0, nullptr, "objet d'une classe"},
      {0x4025, 1, nullptr, "objet d'une classe"},
      {0x1022, 0, nullptr, "tableau"},
      {0x1022, 0, &stElements, "tableau (entier)"},
      {111, 0, nullptr, "type avancé"},
      {0x106F, 0, &stElements, "Email"},
      {113, 2, nullptr, "pile"},
      {113, 5, nullptr, "tableau associatif"},
      {113, 6, nullptr, "conteneur"},
  };
  for (const auto& c : cas) EXPECT_EQ(Nom(c.wCode, c.nDescription, c.pStockage), c.pszNom) << c.wCode;
  // The callbacks are global and must not reach later tests. Without them even description 1 falls
  // back to the general wording.
  gstConnaissanceTypes = {};
  EXPECT_EQ(Nom(37, 1), "objet d'une classe");
}

TEST(MemoRecord, LoadsItsContentOnce) {
  auto* pclFiche = new CXFicheTextes;
  pclFiche->AjouteReference();
  pclFiche->SetTexte1("a");
  // Null takes the text away again, and its slot in the pair table then reads -1.
  pclFiche->SetTexte1(nullptr);
  EXPECT_EQ(pclFiche->m_szTexte1.pszNul(), nullptr);
  EXPECT_EQ(pclFiche->m_tabPaire[1], -1);
  // Static for the captureless loader; the separate reset is needed because a static is
  // initialised once per process, even if the test is repeated.
  static int nChargements;
  nChargements = 0;
  pclFiche->SetChargeur([](CXFicheTextes* pcl) {
    ++nChargements;
    pcl->SetContenu(CXChaine("loaded"));
  });
  EXPECT_EQ(pclFiche->pGetContenu()->Vue(), "loaded");
  EXPECT_EQ(pclFiche->pGetContenu()->Vue(), "loaded");
  EXPECT_EQ(nChargements, 1);
  EXPECT_EQ(pclFiche->Release(), 0);
}

}  // namespace
