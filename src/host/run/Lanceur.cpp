// The entries that a launcher calls.

#include "kovalin/launcher.h"

#include <cstring>

#include "foundation/VersionMoteur.h"
#include "foundation/containers/BlocMemoire.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/streams/paths/Chemins.h"
#include "host/AffichageErreurs.h"
#include "host/Application.h"
#include "host/modules/GestionnaireModules.h"
#include "platform/paths.h"
#include "platform/threads.h"
#include "project/Cles.h"
#include "project/loading/DemandeChargement.h"

namespace {

/// A component that the launcher adds to those of the project.
struct SReferenceLanceur {
  const char *pszNom, *pszChemin, *pszVersion;
  uint32_t nSurDemande, nDrapeaux;
};

/// The host; null when the library has not started.
CApplication* pclHote() {
  platform::enter();
  return gpclApplication;
}

int32_t bMontre(CApplication& hote, bool bFait) {
  if (!bFait) hote.nAfficheErreur(hote.m_clErreur);
  return bFait;
}

std::string Texte(const char* pszTexte) {
  return pszTexte ? pszTexte : "";
}

/// A folder that is too long changes nothing.
void PrendDossier(const char* pszDossier, std::string& destination) {
  std::string dossier = Texte(pszDossier);
  AjouteSeparateurFinal(dossier);
  if (dossier.size() < platform::kMaxPath) destination = std::move(dossier);
}

/// What the project, or a library of it, holds for an element: the beginning of its data.
struct SInfoElement {
  const char* pszBibliotheque;  // null: the project
  const char* pszElement;
  char szInfo[29];
};
void LitInfoElement(CApplication& hote, SInfoElement& st) {
  CContexteVM* pclContexte = &hote.m_clContexte;
  if (st.pszBibliotheque) {
    const COrigine* const pclOrigine = pclContexte->pclChercheComposantCharge(st.pszBibliotheque);
    if (!pclOrigine || !pclOrigine->m_pclContexte) return;
    pclContexte = pclOrigine->m_pclContexte;
  }
  CXBlocMemoire donnees;
  STDemandeChargement stDemande{.pszNom = st.pszElement, .nDrapeaux = kSansCode, .pclDonnees = &donnees};
  if (pclContexte->nChargeCodeElement(stDemande, &hote.m_clErreur) != kCharge) return;
  if (stDemande.pstLien) SupprimeLienExecution(stDemande.pstLien);
  const uint32_t nOctets = std::min<uint32_t>(donnees.nTaille(), sizeof st.szInfo - 1);
  memcpy(st.szInfo, donnees.pDonnees(), nOctets);
  st.szInfo[nOctets] = '\0';
}

/// Not built yet: says so, as any other failure.
int32_t nAbsente(const char* pszEntree) {
  CApplication* const pclApplication = pclHote();
  if (!pclApplication) return 0;
  pclApplication->m_clErreur.SetErreur(1001);
  pclApplication->m_clErreur.AjouteInfoDevTexte(pszEntree);
  return bMontre(*pclApplication, false);
}

}  // namespace

int32_t ZQ_ListeDLL(const void* pstListe, const char* pszDossier) {
  CApplication* const pclApplication = pclHote();
  return pclApplication &&
         bMontre(*pclApplication, pclApplication->bCreeGestionnaireModules(pszDossier, pstListe, true));
}

int32_t ZQ_CheminDLL(const char* pszDossier) {
  CApplication* const pclApplication = pclHote();
  return pclApplication &&
         bMontre(*pclApplication, pclApplication->bCreeGestionnaireModulesDossier(pszDossier));
}

int32_t ZQ_ListeKVL(const void* pstListe, uint32_t) {
  struct SListe {
    uint32_t nMot;
    const void* pOctets;
    uint32_t nOctets;
  };
  CApplication* const pclApplication = pclHote();
  if (!pclApplication || !pstListe) return 0;
  const auto& st = *static_cast<const SListe*>(pstListe);
  CXSerialBuffer buffer;
  buffer.SetCle(kszCleArchive);
  buffer.EcritCode(st.pOctets, st.nOctets);
  if (!buffer.Rembobine()) {
    pclApplication->m_clErreur.SetErreur(1029, "");
    return bMontre(*pclApplication, false);
  }
  uint32_t nNoms;
  buffer.__FluxLitU32(nNoms);
  while (nNoms-- && buffer.nReste()) {
    buffer.LitCXSz(pclApplication->m_clContexte.m_tabKVLExternes.emplace_back());
  }
  return 1;
}

int32_t ZQ_DonneKVL(const char* pszFichier, uint32_t nPositionBas, uint32_t nPositionHaut) {
  CApplication* const pclApplication = pclHote();
  return pclApplication &&
         bMontre(*pclApplication,
                 pclApplication->bDonneKVL(pszFichier, uint64_t{nPositionHaut} << 32 | nPositionBas, nullptr,
                                           false));
}

void ZQ_DonneREP(const char* pszDossier) {
  if (CApplication* const pclApplication = pclHote()) pclApplication->SetDossierDonnees(pszDossier);
}

void ZQ_DonneFinInit(void* pfnRappel, void* pUtilisateur) {
  if (CApplication* const pclApplication = pclHote()) {
    pclApplication->m_stFinInitialisation = {pfnRappel, pUtilisateur};
  }
}

int32_t ZQ_DonneTXM(const char* pszTexte1, const char* pszTexte2) {
  CApplication* const pclApplication = pclHote();
  return pclApplication && pclApplication->SetUtilisateurTXM(pszTexte1, pszTexte2);
}

void ZQ_InitGoRequete(void* pfnRappel) {
  if (CApplication* const pclApplication = pclHote()) pclApplication->m_stRequete.pfn = pfnRappel;
}

int32_t ZQ_Run(const char* pszProjet, const char* pszLigneCommande) {
  int32_t nResultat = 0;
  return ZQ_Run_Res(pszProjet, pszLigneCommande, &nResultat);
}

int32_t ZQ_Run_Res(const char* pszProjet, const char* pszLigneCommande, int32_t* pnResultat) {
  CApplication* const pclApplication = pclHote();
  return pclApplication && pclApplication->bExecute(pszProjet, pszLigneCommande, kExecLanceur, pnResultat);
}

int32_t ZQ_Test(const char* pszLancement) {
  int32_t nResultat = 0;
  return ZQ_TestEx(pszLancement, &nResultat);
}
int32_t ZQ_TestEx(const char* pszLancement, int32_t* pnResultat) {
  CApplication* const pclApplication = pclHote();
  return pclApplication && pclApplication->bExecuteTest(pszLancement, pnResultat);
}
int32_t ZQ_Test_Res(const char* pszLancement, int32_t* pnResultat) {
  return ZQ_TestEx(pszLancement, pnResultat);
}

int32_t ZQ_Run_Service(const char*, const char*, void*) {
  return nAbsente("ZQ_Run_Service");
}
int32_t ZQ_Term_Service() {
  return nAbsente("ZQ_Term_Service");
}
int32_t bZQ_RemoteControl(const char*) {
  return nAbsente("bZQ_RemoteControl");
}
int32_t bZQ_MultiRemoteControl(const char*, uint32_t) {
  return nAbsente("bZQ_MultiRemoteControl");
}

uint32_t ZQ_SetParam(uint32_t nCode, void* pValeur) {
  CApplication* const pclApplication = pclHote();
  if (!pclApplication) return 0;
  CApplication& hote = *pclApplication;
  const char* const pszTexte = static_cast<const char*>(pValeur);
  const uint32_t nValeur = reinterpret_cast<uint32_t>(pValeur);
  switch (nCode) {
    case 1002:
      PrendDossier(pszTexte, hote.m_clContexte.m_repertoire);
      return 0;
    case 1003:
      PrendDossier(pszTexte && *pszTexte ? pszTexte : hote.m_clContexte.m_repertoire.c_str(),
                   hote.m_dossierEmbarque);
      return 1;
    case 1004:
      gpszNomProduit = pszTexte;
      return 0;
    case 1005:
      gnModeHote = 4;
      hote.FixeTypeExecution(nValeur, 0, 0, 1);
      return 0;
    case 1007:
      return reinterpret_cast<uint32_t>(hote.m_pclModules.get());
    case 1009:
      hote.m_cleTest = Texte(pszTexte);
      return 1;
    case 1010:
    case 1011:
      if (!hote.m_pclModules) return 0;
      (nCode == 1010 ? hote.m_pclModules->m_produit : hote.m_pclModules->m_versionProduit) = Texte(pszTexte);
      return 1;
    case 1012:
      hote.TermineProjet();
      hote.LibereGestionnaireModules(true);
      return 1;
    case 1013:
      return bMontre(hote, hote.bAjouteKVL(pszTexte));
    case 1014:
      return nValeur == 50 ? reinterpret_cast<uint32_t>(kszTamponVersion) : 0;
    case 1015:
      gbTraitementsAppelExterne = nValeur != 0;
      return 1;
    case 1016:
      hote.m_nGenreHote = nValeur;
      return 1;
    case 1017:
      if (pValeur) LitInfoElement(hote, *static_cast<SInfoElement*>(pValeur));
      return 0;
    case 1018: {
      if (!pValeur) return 0;
      const auto& st = *static_cast<const SReferenceLanceur*>(pValeur);
      STReferenceComposant reference;
      reference.szNom = CXSz(st.pszNom);
      reference.szChemin = CXSz(st.pszChemin);
      reference.szVersionRequise = CXSz(st.pszVersion);
      reference.nSurDemande = st.nSurDemande;
      reference.nDrapeaux = st.nDrapeaux;
      hote.m_clContexte.m_tabComposants.push_back(std::move(reference));
      return 1;
    }
    case 1020:
      return hote.nGetGUIDBibliotheque(pValeur);
    case 1021:
      if (nValeur == 1) gnModeHote |= kHoteTampon;
      return 1;
    case 1023:
      gstFinProgramme.pfnRappelTexte = reinterpret_cast<decltype(gstFinProgramme.pfnRappelTexte)>(pValeur);
      return 1;
    case 1024:
      gstFinProgramme.pUtilisateurTexte = pValeur;
      return 1;
    case 1025:
      hote.m_nOptionsErreurEditeur = nValeur;
      return 1;
    case 1026:
      hote.m_stErreurEditeur.pfn = pValeur;
      return 1;
    case 1027:
      hote.m_stErreurEditeur.pUtilisateur = pValeur;
      return 1;
    case 1028:
      gnVersionMoteur = std::max(gnVersionMoteur, reinterpret_cast<int32_t>(pValeur));
      return 1;
    case 1029:
      hote.m_stTXM.parametre = Texte(pszTexte);
      return 1;
    case 1030:
      hote.SetOptionTXM(nValeur);
      return 1;
    case 1031:
      hote.m_piJournalService = pValeur;
      return 0;
    default:
      return 0;
  }
}
