// The code of windows, reports and other elements, for the component modules that show them.

#include "foundation/streams/paths/Chemins.h"
#include "host/Application.h"
#include "host/LienExecution.h"
#include "platform/modules.h"
#include "project/archives/RegistreKVL.h"
#include "project/contexts/Origine.h"
#include "project/loading/Chargement.h"

// Goes on without a requester: the null makes the search start in the application's own context.
CXError* CApplication::pclChargePartieExecution(const char* pszNom, const char* pszChemin, uint32_t nGenre,
                                                CXBlocMemoire* pclDonnees, uint32_t nDrapeaux) {
  return pclChargePartieExecutionEx(pszNom, pszChemin, nullptr, nGenre, pclDonnees, nDrapeaux);
}

// Returns null on success, otherwise the address of m_clErreur. The application keeps that object
// and the next load empties it, so a caller must read or copy it before loading anything else.
CXError* CApplication::pclChargePartieExecutionEx(const char* pszNom, const char* pszChemin,
                                                  const STLienExecution* pstDemandeur, uint32_t nGenre,
                                                  CXBlocMemoire* pclDonnees, uint32_t nDrapeaux) {
  STDemandeChargement stDemande{.pszNom = pszNom,
                                .pszChemin = pszChemin,
                                .nGenre = nGenre,
                                .nDrapeaux = nDrapeaux,
                                .pclDonnees = pclDonnees,
                                .nLangue = m_clTrace.m_nLangue};
  if (pszChemin) stDemande.pszFichier = pszNomFichierDeChemin(pszChemin);
  m_clErreur.Vide();
  // A requester shifts the search only if it has an origin and that origin has a context. If
  // either is null, the application's context serves.
  const COrigine* const pclOrigine = pstDemandeur ? pstDemandeur->pclOrigine : nullptr;
  CContexteVM* pclContexte =
      pclOrigine && pclOrigine->m_pclContexte ? pclOrigine->m_pclContexte : &m_clContexte;
  // The last dot separates component and element: "A.B.Fen" gives the component "A.B" and the
  // element "Fen". A null name or one without a dot skips this step.
  if (const char* const pszPoint = pszNom ? strrchr(pszNom, '.') : nullptr) {
    const std::string composant(pszNom, pszPoint);
    COrigine* pclComposant;
    // A component that is found changes two things together, the context to search and the name,
    // which loses its prefix. An unknown one changes neither, so the whole name, dot included, is
    // then looked up in the first context. A failure ends the load with the error that the call
    // was given to fill.
    switch (__nChargeComposant(*pclContexte, composant.c_str(), {}, &pclComposant, &m_clErreur)) {
      case kComposantTrouve:
        pclContexte = pclComposant->m_pclContexte;
        stDemande.pszNom = pszPoint + 1;
        break;
      case kComposantInconnu:
        break;
      case kComposantEchec:
        return &m_clErreur;
    }
  }

  const int32_t nReponse = pclContexte->nChargeCodeElement(stDemande, &m_clErreur);
  // Callers of this method don't receive the link, so it is released here whatever the answer was,
  // before the first return that could skip it.
  if (stDemande.pstLien) SupprimeLienExecution(stDemande.pstLien);
  if (nReponse == kCharge) return nullptr;
  // Only an absent element gets its message here, with the path named in preference to the logical
  // name. After another failure m_clErreur goes back as the loader left it.
  if (nReponse == kChargementAbsent) {
    const char* const pszCherche = pszChemin ? pszChemin : pszNom ? pszNom : "";
    m_clErreur.SetErreur(1025, pszCherche);
    m_clErreur.AjouteInfoDevTexte("Chargement de la partie exécution d'un objet");
    m_clErreur.AjouteInfoDev(pszChemin ? "Nom physique : %1!s!" : "Nom logique : %1!s!", pszCherche);
    m_clErreur.AjouteInfoDev("Type cherché : %1!d!", nGenre);
  }
  return &m_clErreur;
}

CXError* CApplication::pclChargePartieExecutionRessource(const char* pszNom, void* hModule,
                                                         const char* pszGroupe, uint32_t nRessource,
                                                         CXBlocMemoire* pclDonnees, uint32_t nGenre,
                                                         uint32_t nDrapeaux) {
  m_clErreur.Vide();
  CKVLChargee* const pclKVL = pclChercheKVLRessources(hModule, pszGroupe, nRessource);
  // Without a name the call only asks whether the library can be found, and null says yes. If
  // there is neither library nor name, the code goes on and reports an absence.
  if (pclKVL && !pszNom) return nullptr;
  STDemandeChargement stDemande{.pszNom = pszNom,
                                .nGenre = nGenre,
                                .nDrapeaux = nDrapeaux,
                                .pclDonnees = pclDonnees,
                                .nLangue = m_clTrace.m_nLangue};
  // A library that isn't found counts as an absent element, so both cases end in error 1025 with
  // the module, the group and the identifier as details.
  const int32_t nReponse = pclKVL ? nChargeCodeObjetKVL(*pclKVL, m_clContexte, stDemande,
                                                        *m_clContexte.m_pclOrigine, false, &m_clErreur)
                                  : kChargementAbsent;
  if (stDemande.pstLien) SupprimeLienExecution(stDemande.pstLien);
  if (nReponse == kCharge) return nullptr;
  if (nReponse == kChargementAbsent) {
    char szModule[261] = "";
    platform::file_of(hModule, szModule, sizeof szModule);
    m_clErreur.SetErreur(1025, pszNom ? pszNom : "");
    m_clErreur.AjouteInfoDevTexte(
        "Chargement de la partie exécution d'un objet dans les ressources d'une DLL");
    m_clErreur.AjouteInfoDev("Nom logique : %1!s!", pszNom ? pszNom : "");
    m_clErreur.AjouteInfoDev("Type cherché : %1!d!", nGenre);
    // The handle is shown as a number beside the module's file. This cast compiles only where a
    // pointer fits in 32 bits.
    m_clErreur.AjouteInfoDev("DLL : %1!s!(%2!d!)", szModule, reinterpret_cast<uint32_t>(hModule));
    m_clErreur.AjouteInfoDev("Groupe de ressource : %1!s!", pszGroupe);
    m_clErreur.AjouteInfoDev("Identifiant de ressource : %1!u!", nRessource);
  }
  return &m_clErreur;
}
