// Execution parts and code of elements that have files of their own.

#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/streams/FileStream.h"
#include "foundation/streams/container/GenresFichier.h"
#include "foundation/streams/paths/Chemins.h"
#include "foundation/streams/paths/Fichiers.h"
#include "host/Application.h"
#include "platform/files.h"
#include "project/contexts/Bibliotheques.h"
#include "project/contexts/ContexteVM.h"
#include "project/contexts/Origine.h"
#include "project/description/DescriptionProjet.h"
#include "project/description/EltProjetFile.h"
#include "project/loading/Chargement.h"

namespace {

constexpr uint32_t kClasse = 4, kCodeProjet = 0x1001;
constexpr uint32_t kSectionCode = 4;
constexpr uint32_t kPartage = platform::kShareRead | platform::kShareWrite;

bool bEchecFichier(CXError* pclErreur, CXStreamDelegue& fichier) {
  if (pclErreur) pclErreur->Copie(*fichier.pclGetErreurBis());
  return false;
}

/// Tells whether a file is still the one that was read.
uint32_t nTamponFichier(const char* pszFichier) {
  const auto pFichier = platform::open(pszFichier, platform::kRead, kPartage, platform::kOpenExisting);
  uint64_t nDate = 0;
  if (pFichier) platform::file_time(*pFichier, nDate);
  return static_cast<uint32_t>(nDate ^ nDate >> 32);
}

/// What the context has of a file. Every load of it shares that.
STElementCharge& FicheFichier(CContexteVM& contexte, const char* pszFichier) {
  for (const auto& pstFiche : contexte.m_tabFichiersCharges) {
    if (bMemeChemin(pstFiche->szNom.Vue(), pszFichier)) return *pstFiche;
  }
  STElementCharge& stFiche = *contexte.m_tabFichiersCharges.emplace_back(std::make_unique<STElementCharge>());
  stFiche.szNom = CXSz(pszFichier);
  return stFiche;
}

/// The code section of a file that stands open.
int32_t nChargeSectionCode(CEltProjetFile& fichier, CContexteVM& contexte, const char* pszNom,
                           CXError* pclErreur) {
  const int32_t nSection = fichier.nChercheSection(kSectionCode);
  CXBlocMemoire bloc;
  if (nSection < 0) return -1;
  if (!fichier.bLitSection(nSection, bloc)) return bEchecFichier(pclErreur, fichier), -1;
  return nChargeBlocCode(contexte, bloc, pszNom);
}

int32_t nEchecPartie(CXError* pclErreur, CXStreamDelegue& fichier, const STDemandeChargement& stDemande) {
  bEchecFichier(pclErreur, fichier);
  if (pclErreur) {
    pclErreur->AjouteErreur(1024, stDemande.pszChemin);
    pclErreur->AjouteInfoDevTexte(
        "Chargement de la partie exécution d'un objet directement dans le fichier physique");
    pclErreur->AjouteInfoDev("Nom physique du fichier : %1!s!", stDemande.pszChemin);
    pclErreur->AjouteInfoDev("Type de fichier : %1!d!", stDemande.nGenre);
    pclErreur->AjouteInfoDev("Langue de la partie exécution demandée : %1!d!", stDemande.nLangue);
  }
  return kChargementEchec;
}

int32_t nEchecCode(CXError* pclErreur, const STDemandeChargement& stDemande) {
  if (pclErreur) {
    pclErreur->AjouteErreur(1082, stDemande.pszChemin);
    pclErreur->AjouteInfoDevTexte("Chargement du code d'un élément directement dans le fichier physique");
    pclErreur->AjouteInfoDev("Nom physique du fichier : %1!s!", stDemande.pszChemin);
    pclErreur->AjouteInfoDev("Type de fichier : %1!d!", stDemande.nGenre);
  }
  return kChargementEchec;
}

/// Classes keep their code beside their description: "<name>.kvc.kcc" and "<name>.kvc.kbc".
int32_t nChargeFichierClasse(CContexteVM& contexte, STDemandeChargement& stDemande, CXError* pclErreur) {
  CDescriptionProjet* const pclDescription = contexte.pclGetDescription();
  if (!pclDescription || !stDemande.pszNom) return kChargementEchec;
  const std::string dossier = pclDescription->szRepertoire.psz();
  const std::string chemin = stDemande.pszChemin ? stDemande.pszChemin : "";
  const std::string_view sousDossier = DecoupeChemin(chemin).LecteurRepertoire();
  std::string base = CheminDansDossier(dossier, std::string(sousDossier) + stDemande.pszNom + ".kvc");
  if (!bFichierExiste((base + ".kbc").c_str())) {
    base = CheminDansDossier(dossier, std::string(stDemande.pszNom) + ".kvc");
    if (!bFichierExiste((base + ".kbc").c_str())) return kChargementEchec;
  }
  STElementCharge* const pstFiche = stDemande.pstFiche;
  if (pstFiche && pstFiche->nIndiceCode >= 0) {
    stDemande.nCode = pstFiche->nIndiceCode;
    stDemande.pstLien = pstEnregistreLienExecution(*contexte.m_pclOrigine);
  } else {
    const int32_t nCode = nOuvreFichierCode((base + ".kcc").c_str(), kClasse, contexte,
                                            *contexte.m_pclOrigine, &stDemande.pstLien, pclErreur);
    if (nCode < 0) return kChargementEchec;
    stDemande.nCode = nCode;
    if (pstFiche) pstFiche->nIndiceCode = nCode;
  }
  stDemande.nEtat = kLuFichier;
  return kCharge;
}

}  // namespace

std::string CheminDansDossier(std::string dossier, const std::string& chemin) {
  std::string complet;
  if (chemin.starts_with('.')) return bCheminAbsolu(dossier, chemin, complet) ? complet : chemin;
  if (nLongueurRacine(chemin) || chemin.starts_with('\\')) return chemin;
  AjouteSeparateurFinal(dossier);
  return dossier + chemin;
}

int32_t nOuvreFichierCode(const char* pszFichier, uint32_t nGenre, CContexteVM& contexte, COrigine& origine,
                          STLienExecution** ppstLien, CXError* pclErreur) {
  if (!*pszExtensionCode(nGenre)) return -2;
  CEltProjetFile fichier(nGenre);
  if (!fichier.bOuvre(pszFichier, platform::kRead, kPartage, platform::kOpenExisting)) {
    return bEchecFichier(pclErreur, fichier), -1;
  }
  const int32_t nCode = nChargeSectionCode(fichier, contexte, pszFichier, pclErreur);
  if (nCode >= 0) *ppstLien = pstEnregistreLienExecution(origine);
  return nCode;
}

int32_t nLitFichierCode(STDemandeChargement& stDemande, CXError* pclErreur) {
  if (!stDemande.pszChemin || !bFichierExiste(stDemande.pszChemin)) return kChargementAbsent;
  stDemande.nomComplet = stDemande.pszChemin;
  stDemande.nEtat = kLuFichier;
  if (!stDemande.pclDonnees) return kCharge;
  CXFileStream fichier;
  const bool bLu =
      fichier.bOuvre(stDemande.pszChemin, platform::kRead, kPartage, platform::kOpenExisting, 0, nullptr) &&
      fichier.nGetTaille() <= UINT32_MAX && stDemande.pclDonnees->SetTaille(fichier.nGetTaille()) &&
      fichier.bLit(stDemande.pclDonnees->pDonnees(), stDemande.pclDonnees->nTaille(), nullptr);
  if (bLu) return kCharge;
  if (pclErreur) pclErreur->Copie(*fichier.pclGetErreurBis());
  return kChargementEchec;
}

int32_t nChargeDepuisFichierPhysique(CContexteVM& contexte, STDemandeChargement& stDemande,
                                     CXError* pclErreur) {
  if (stDemande.nGenre == 0) return nLitFichierCode(stDemande, pclErreur);
  if (stDemande.nGenre == kClasse) return nChargeFichierClasse(contexte, stDemande, pclErreur);
  if (!stDemande.pszChemin || !bFichierExiste(stDemande.pszChemin)) return kChargementAbsent;
  const VerrouBibliotheques verrou;
  CEltProjetFile fichier(stDemande.nGenre);
  if (!fichier.bOuvre(stDemande.pszChemin, platform::kRead, kPartage, platform::kOpenExisting)) {
    return bEchecFichier(pclErreur, fichier), kChargementEchec;
  }

  if (stDemande.nDrapeaux & kDonneesBrutes) {
    const int32_t nReponse = nLitFichierCode(stDemande, pclErreur);
    if (nReponse != kCharge) return nReponse;
  } else if (stDemande.pclDonnees) {
    int32_t nSection = stDemande.nEnregistrement;
    if (nSection < 0) nSection = fichier.nChercheSection(stDemande.nGenreEnregistrement);
    if (nSection < 0) nSection = fichier.nSectionExecution();
    if (!fichier.bLitSection(nSection, *stDemande.pclDonnees, stDemande.nLangue)) {
      return nEchecPartie(pclErreur, fichier, stDemande);
    }
  }
  stDemande.nomComplet = stDemande.pszChemin;
  stDemande.nEtat = kLuFichier;
  if (stDemande.nGenre == kCodeProjet) return kCharge;

  STElementCharge& st =
      stDemande.pstFiche ? *stDemande.pstFiche : FicheFichier(contexte, stDemande.pszChemin);
  const uint32_t nTampon = nTamponFichier(stDemande.pszChemin);
  if (st.nIndiceCode >= 0 && st.nTampon != nTampon) {
    if (!contexte.m_clCode.bRetireFichierCode(st.nIndiceCode)) {
      if (pclErreur) pclErreur->SetErreur(1138, stDemande.pszChemin);
      return kChargementEchec;
    }
    st.nIndiceCode = -1;
  }
  if (st.nIndiceCode < 0) {
    if (stDemande.nDrapeaux & kSansCode) return kCharge;
    st.nIndiceCode = nChargeSectionCode(fichier, contexte, stDemande.pszChemin, pclErreur);
    if (st.nIndiceCode < 0) return nEchecCode(pclErreur, stDemande);
    st.nTampon = nTampon;
  }
  stDemande.nCode = st.nIndiceCode;
  stDemande.pstLien = pstEnregistreLienExecution(*contexte.m_pclOrigine);
  return kCharge;
}

int32_t nChargeCodeFichierNom(CContexteVM& contexte, STDemandeChargement& stDemande, CXError* pclErreur) {
  const char* const pszAvant = stDemande.pszChemin;
  const char* const pszChemin = pszAvant ? pszAvant : stDemande.pszNom;
  if (!pszChemin || !*pszChemin || stDemande.nGenre == kClasse) return kChargementAbsent;
  const std::string nom = pszChemin;
  const std::string dossierProjet(DecoupeChemin(gpclApplication->m_fichierProjet).LecteurRepertoire());
  int32_t nReponse = kChargementAbsent;
  for (const std::string& essai :
       {nom, nom + pszExtensionElement(stDemande.nGenre), CheminDansDossier(dossierProjet, nom)}) {
    for (const std::string& chemin : {CheminDansDossier(contexte.pszGetRepertoire(), essai), essai}) {
      if (chemin.size() > 260) continue;
      stDemande.pszChemin = chemin.c_str();
      nReponse = nChargeDepuisFichierPhysique(contexte, stDemande, pclErreur);
      stDemande.pszChemin = pszAvant;
      if (nReponse != kChargementAbsent) return nReponse;
    }
  }
  return nReponse;
}
