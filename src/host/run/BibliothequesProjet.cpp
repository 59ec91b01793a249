// The library archives of the project that runs, and the code files that it loads by name.

#include <cstring>

#include "foundation/ModePlateforme.h"
#include "foundation/VersionMoteur.h"
#include "foundation/records/CacheRecent.h"
#include "foundation/streams/paths/Chemins.h"
#include "host/Application.h"
#include "host/LienExecution.h"
#include "host/settings/InfoExe.h"
#include "platform/modules.h"
#include "platform/processes.h"
#include "project/archives/RegistreKVL.h"
#include "project/contexts/Bibliotheques.h"
#include "project/contexts/Collections.h"
#include "project/loading/Chargement.h"

namespace {

std::string DossierProgramme() {
  char szProgramme[261] = "";
  platform::program_path(szProgramme, sizeof szProgramme);
  return std::string(DecoupeChemin(szProgramme).LecteurRepertoire());
}

/// Projects of the tools that make programs carry an element with the version stamp.
bool bPorteTampon(CContexteVM& contexte) {
  constexpr char kszTampon[] = "VersionVI:";
  SPlaceElementKVL stPlace;
  for (const SEntreeKVL& stKVL : contexte.m_tabKVL) {
    STElementKVL* const pclElement =
        stKVL.pclKVL ? stKVL.pclKVL->pclChercheElement("KV120Outil", nullptr, nullptr) : nullptr;
    if (!pclElement) continue;
    CKVL outil;
    CXError erreur;
    if (!outil.bOuvreElement(*pclElement, 0, erreur)) return false;
    STElementKVL* const pclImage = outil.pclChercheElement(nullptr, "produit.jpg", nullptr);
    CXBlocMemoire bloc;
    return pclImage && outil.bLitPartie(*pclImage, 0, bloc, erreur) &&
           bloc.nTaille() >= sizeof kszTampon - 1 &&
           memcmp(bloc.pDonnees(), kszTampon, sizeof kszTampon - 1) == 0;
  }
  return false;
}

}  // namespace

bool CApplication::bDonneKVL(const char* pszFichier, uint64_t nPosition, const char* pszLibelle,
                             bool bProgramme) {
  if (!pszFichier) return false;
  std::string nom;
  if (nPosition == ~uint64_t{0}) nPosition = nLitInfoExe(pszFichier, &nom);
  std::string chemin = pszFichier;
  if (nPosition == 0 && gnModePlateforme != kModeWeb) {
    if (bProgramme) {
      chemin = std::string(DecoupeChemin(pszFichier).LecteurRepertoire()) + nom;
    } else if (DecoupeChemin(pszFichier).LecteurRepertoire().empty()) {
      chemin = DossierProgramme() + (nom.empty() ? pszFichier : nom);
    }
  }
  CKVLChargee* const pclKVL =
      pclChargeKVL(&m_clErreur, {.pszChemin = chemin.c_str(), .nDebut = nPosition}, nullptr);
  if (!pclKVL || !bAjouteKVLVerifiee(*pclKVL, pszLibelle)) return false;
  if (bPorteTampon(m_clContexte)) gnModeHote |= kHoteTampon;
  return true;
}

bool CApplication::bAjouteKVLVerifiee(CKVLChargee& kvl, const char* pszLibelle) {
  const SEnteteKVL& entete = kvl.Entete();
  uint32_t nMessage = 0;
  if (gnModePlateforme == kModeWeb) {
    if (entete.nDeploiement < kVersionDeploiementMinimale) {
      nMessage = 5101;
    } else if (entete.nDeploiementMinimal > kVersionDeploiement) {
      nMessage = 5102;
    }
  }
  if (!nMessage) {
    m_clContexte.AjouteKVL(kvl, *m_clContexte.m_pclOrigine, SEntreeKVL::kPropre);
    return m_clContexte.bLitListeComposants(kvl, &m_clErreur);
  }
  m_clErreur.SetErreur(1029, kvl.pszGetNomFichier());
  m_clErreur.SetMessage(nMessage, pszLibelle ? pszLibelle : "", entete.szTampon.psz(), kszTamponVersion);
  m_clErreur.AjouteInfoDev("Version de déploiement de la KVL : %1!u!", entete.nDeploiement);
  m_clErreur.AjouteInfoDev("Version de déploiement minimale de la KVL : %1!u!", entete.nDeploiementMinimal);
  m_clErreur.AjouteInfoDev("Version interne de la KVL : %1", entete.szTampon.psz());
  m_clErreur.AjouteInfoDev("Version de déploiement de la VM : %1!u!", kVersionDeploiement);
  m_clErreur.AjouteInfoDev("Version de déploiement compatible de la VM : %1!u!", kVersionDeploiementMinimale);
  m_clErreur.AjouteInfoDev("Version interne de la VM : %1", kszTamponVersion);
  LibereKVL(&kvl);
  return false;
}

bool CApplication::bAjouteKVL(const char* pszFichier) {
  CKVLChargee* const pclKVL = pclChargeKVL(&m_clErreur, {.pszChemin = pszFichier}, nullptr);
  if (!pclKVL) return false;
  m_clContexte.AjouteKVL(*pclKVL, *m_clContexte.m_pclOrigine, SEntreeKVL::kPropre);
  return m_clContexte.bLitListeComposants(*pclKVL, &m_clErreur);
}

int32_t CApplication::nChargeKVLRessource(void* hModule, const char* pszType, uint16_t nNumero) {
  CKVLChargee* const pclKVL = pclChargeKVLRessources(&m_clErreur, hModule, pszType, nNumero);
  if (!pclKVL) return -1;
  auto& tabKVL = m_clContexte.m_tabKVL;
  if (tabKVL.empty()) tabKVL.emplace_back();  // the project's own place, which is never unloaded
  for (size_t i = 0; i < tabKVL.size(); ++i) {
    if (tabKVL[i].pclKVL != pclKVL) continue;
    LibereKVL(pclKVL);
    return i;
  }
  const bool bProgramme = hModule == platform::loaded(nullptr);
  const uint32_t nKVL = m_clContexte.AjouteKVL(*pclKVL, *m_clContexte.m_pclOrigine,
                                               bProgramme ? SEntreeKVL::kPropre : SEntreeKVL::kRessource);
  if (m_clContexte.bLitListeComposants(*pclKVL, &m_clErreur) &&
      bEnregistreKVL(m_clContexte, *pclKVL, &m_clErreur)) {
    return nKVL;
  }
  static_cast<void>(bDechargeKVL(m_clContexte, nKVL, nullptr));
  return -1;
}

void CApplication::DechargeKVLRessource(void* hModule, const char* pszType, uint16_t nNumero) {
  const CKVLChargee* const pclKVL = pclChercheKVLRessources(hModule, pszType, nNumero);
  for (size_t i = m_clContexte.m_tabKVL.size(); pclKVL && i-- > 0;) {
    if (m_clContexte.m_tabKVL[i].pclKVL != pclKVL) continue;
    static_cast<void>(bDechargeKVL(m_clContexte, i, &m_clErreur));
    return;
  }
}

// Code files

bool CApplication::bChargeFichierCode(const char* pszFichier, CXError* pclErreur) {
  const VerrouBibliotheques verrou;
  STDemandeChargement stDemande{.pszNom = pszFichier, .nGenre = gtabGenresFenetres.back()};
  int32_t nReponse = m_clContexte.nChargeCodeElement(stDemande, pclErreur);
  if (nReponse == kChargementAbsent) {
    stDemande.pszNom = nullptr;
    stDemande.pszChemin = pszFichier;
    stDemande.pszFichier = pszNomFichierDeChemin(pszFichier);
    nReponse = m_clContexte.nChargeCodeElement(stDemande, pclErreur);
    if (nReponse == kCharge && pclErreur) pclErreur->Vide();
    if (nReponse == kChargementAbsent && pclErreur) pclErreur->SetErreur(1025, pszFichier);
  }
  if (nReponse != kCharge) return false;
  if (stDemande.pstLien) SupprimeLienExecution(stDemande.pstLien);
  if (stDemande.nCode >= 0) m_clContexte.m_clCode.SetIndependant(stDemande.nCode, true);
  m_tabFichiersCode.push_back({pszFichier, stDemande.nCode});
  return true;
}

bool CApplication::bDechargeFichierCode(const char* pszFichier) {
  const VerrouBibliotheques verrou;
  STCacheRecent::PerimeTous();
  for (auto fichier = m_tabFichiersCode.begin(); fichier != m_tabFichiersCode.end(); ++fichier) {
    if (!CXSz(fichier->nom.c_str()).bEgalSansCasse(pszFichier)) continue;
    if (fichier->nCode >= 0) m_clContexte.m_clCode.SetIndependant(fichier->nCode, false);
    m_tabFichiersCode.erase(fichier);
    break;
  }
  return true;
}

void CApplication::LibereFichiersCode() {
  m_tabFichiersCode.clear();
}
