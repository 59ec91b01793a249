#include "foundation/errors/texts/TextesErreur.h"

#include "foundation/errors/Error.h"
#include "foundation/errors/Messages.h"
#include "foundation/strings/Sz.h"

namespace {

const char* pszNonNul(const char* pszTexte) {
  return pszTexte ? pszTexte : "";
}

const char* pszInfo(const CXError& erreur, uint32_t nGenre) {
  const char* pszTexte = nullptr;
  erreur.bGetInfo(nGenre, &pszTexte);
  return pszNonNul(pszTexte);
}

template <class... T>
std::string Message(uint32_t nMessage, T... inserts) {
  CXSz szMessage;
  bChargeMessageFormate(nMessage, szMessage, inserts...);
  return szMessage.psz();
}

}  // namespace

void ComposeMessageErreur(CXSz& szTexte, const CXError& erreur) {
  std::string texte;
  const char* pszPosition = pszNonNul(erreur.m_pszPosition);
  const char* pszComposant = pszInfo(erreur, EIT_COMPOSANT);
  if (*pszPosition) {
    texte = erreur.m_wLigne == 0xFFFF ? Message(28395, pszPosition)
                                      : Message(28396, erreur.m_wLigne, pszPosition);
    if (*pszComposant) texte += " " + Message(25569, pszComposant);
    texte += ".\r\n";
  } else if (*pszComposant) {
    texte = Message(25568, pszComposant) + "\r\n";
  }
  if (*pszNonNul(erreur.m_pszFonction)) {
    const std::string fonction = Message(28391, erreur.m_pszFonction);
    if (!fonction.empty()) texte += fonction + "\r\n";
  }
  texte += pszNonNul(erreur.m_pszMessage);
  if (*pszNonNul(erreur.m_pszErreurSysteme)) {
    CXSz szTitre;
    texte += "\r\n";
    if (bChargeMessage(28394, szTitre)) texte = texte + "\r\n" + szTitre.psz() + "\r\n";
    texte = texte + "\r\n" + erreur.m_pszErreurSysteme;
    if (erreur.m_nErreurSysteme) texte += " (" + std::to_string(erreur.m_nErreurSysteme) + ")";
  }
  szTexte.Affecte(texte.c_str());
}

void ComposeDetailErreur(const char* pszEntete, CXSz& szTexte, const char* pszComplement,
                         const CXError& erreur, const CXError* pclAutre) {
  std::string texte = "\r\n\r\n";
  if (pszEntete) texte = texte + pszEntete + "\r\n\r\n";
  texte += "----- " + Message(28883) + " -----\r\n\r\n";
  if (pszComplement) texte += Message(28882) + " : " + pszComplement + "\r\n";
  const char* pszComposant = pszInfo(pclAutre ? *pclAutre : erreur, EIT_COMPOSANT);
  if (*pszComposant) {
    texte += Message(25567) + " : " + pszComposant + "\r\n\r\n";
  } else if (pszComplement) {
    texte += "\r\n";
  }
  CXSz szRapport;
  erreur.GetRapport(szRapport);
  texte += szRapport.psz();
  if (pclAutre) {
    pclAutre->GetRapport(szRapport);
    texte = texte + "\r\n" + szRapport.psz();
  }
  szTexte.Ajoute(texte.c_str());
}

bool bComposePileErreur(CXSz& szTexte, const CXError& erreur) {
  szTexte.Libere();
  const char* pszPile = nullptr;
  if (!erreur.bGetInfo(EIT_PILEZQ, &pszPile)) return false;
  szTexte.Affecte(pszPile);
  if (!erreur.m_ptabImbriquees) return true;
  for (int32_t i = 0; i < erreur.m_ptabImbriquees->nNombre(); ++i) {
    if (!erreur.m_ptabImbriquees->Element<const CXError*>(i)->bGetInfo(EIT_PILEZQ, &pszPile)) continue;
    szTexte.Ajoute("\r\n\r\n");
    szTexte.Ajoute(pszPile);
  }
  return true;
}
