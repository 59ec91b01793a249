// What component modules ask about the application and its project.

#include "foundation/serialisation/SerialBuffer.h"
#include "host/Application.h"
#include "host/settings/ElementsProjet.h"
#include "platform/files.h"
#include "project/contexts/Origine.h"
#include "project/description/DescriptionProjet.h"
#include "project/description/EltProjetFile.h"

namespace {

CDescriptionProjet* pclDescription() {
  return gpclApplication->m_clContexte.pclGetDescription();
}

}  // namespace

const char* CRegistreApplication::pszGetNomProjet() {
  return gpclApplication->pszGetNomProjet();
}
const char* CRegistreApplication::pszGetCleRegistre() {
  return gpclApplication->pszGetCleRegistre();
}
const char* CRegistreApplication::pszGetCheminExecutable() {
  return gpclApplication->m_executable.c_str();
}
uint32_t CRegistreApplication::nInfoHote(uint32_t nCode, void* pArgument, CXError* pclErreur) {
  return gpclApplication->nInfoHote(nCode, pArgument, pclErreur);
}
void CRegistreApplication::SetCleRegistre(const char* pszCle) {
  gpclApplication->SetCleRegistre(pszCle);
}
uint32_t CRegistreApplication::bUtiliseTXW() {
  return pclDescription() ? pclDescription()->stTXW.nModeTXW : 0;
}
uint32_t CRegistreApplication::nGetMotProjet13() {
  return pclDescription() ? pclDescription()->nOption1 : 0;
}
uint32_t CRegistreApplication::nGetMotProjet14() {
  return pclDescription() ? pclDescription()->nOption2 : 0;
}
uint32_t CRegistreApplication::nGetMotProjet22() {
  return pclDescription() ? pclDescription()->nValeurFinale : 0;
}
const char* CRegistreApplication::pszGetTexteProjet15() {
  return pclDescription() && !pclDescription()->szTexteA.bEstVide() ? pclDescription()->szTexteA.psz()
                                                                    : nullptr;
}
const char* CRegistreApplication::pszGetTexteProjet24() {
  return pclDescription() ? pclDescription()->szTexteB.psz() : "";
}
const char* CRegistreApplication::pszGetPremierElement() {
  const char* const pszPremiere = pclDescription() ? pclDescription()->pszPremiereFenetre() : nullptr;
  return pszPremiere ? pszPremiere : "";
}

int32_t CRegistreApplication::bElementSuivantProjet(void** ppCurseur) {
  if (!*ppCurseur) {
    m_tabElements.clear();
    m_nSuivant = 0;
    if (pclDescription()) pclDescription()->ListeNoms(m_tabElements, gtabGenresFenetres[0]);
  }
  if (!pclDescription() || m_nSuivant >= m_tabElements.size()) return false;
  *ppCurseur = pclDescription()->pclCherche(m_tabElements[m_nSuivant++], OE_TOUTES);
  return true;
}

const char* CRegistreApplication::pszLitTexteProjetFichier(const char* pszFichier) {
  CEltProjetFile fichier;
  CXSerialBuffer buffer;
  if (!fichier.bOuvre(pszFichier, platform::kRead, platform::kShareRead | platform::kShareWrite,
                      platform::kOpenExisting) ||
      !fichier.bLitSectionBuffer(0, buffer, gpclApplication->m_clTrace.m_nLangue)) {
    return nullptr;
  }
  uint32_t nMot;
  buffer.__FluxLitU32(nMot).LitCXSz(m_szTexte);
  return m_szTexte.psz();
}

void ChercheElementsComposants(CContexteVM& contexte, std::vector<const char*>& tabNoms, uint32_t nGenre,
                               int32_t nDynamique) {
  if (CDescriptionProjet* const pclProjet = contexte.pclGetDescription()) {
    pclProjet->ListeNoms(tabNoms, nGenre, nDynamique);
  }
  for (const auto& pclEnfant : contexte.m_tabEnfants) {
    pclEnfant->Notifie(reinterpret_cast<uint32_t>(&tabNoms), nGenre, nDynamique);
  }
}
