// What component modules that run projects themselves ask of the host.

#include "foundation/ModePlateforme.h"
#include "foundation/strings/locale/Nations.h"
#include "host/AffichageErreurs.h"
#include "host/Application.h"
#include "host/ComposantsFramework.h"
#include "host/modules/GestionnaireModules.h"
#include "interpreter/threads/GestionnaireThreads.h"
#include "project/description/DescriptionProjet.h"

namespace {

/// 0 in other modes. What a browser shows is still to come: the run loop reports it.
uint32_t nEnModeWeb(const char* pszOperation) {
  if (gnModePlateforme != kModeWeb) return 0;
  CXError erreur(1001);
  erreur.AjouteInfoDevTexte(pszOperation);
  throw erreur;
}

}  // namespace

uint32_t CApplication::nGetElementWeb(const char*) {
  return nEnModeWeb("nGetElementWeb");
}
uint32_t CApplication::nGetInfoModeWeb() {
  return nEnModeWeb("nGetInfoModeWeb");
}

/// The engine without a project: its modules lie in the folder that the block names.
int32_t CApplication::bInitialiseMoteur(void* pstBloc, CXError* pclErreur) {
  const char* const pszDossier = static_cast<const char* const*>(pstBloc)[1];
  if (bCreeGestionnaireModulesDossier(pszDossier) && bCreeContexteThreadPrincipal() && bCreeVMPrincipale())
    return 1;
  if (pclErreur) pclErreur->Copie(m_clErreur);
  FinModeWeb();
  return 0;
}

void CApplication::FinModeWeb() {
  TermineProjet();
  LibereGestionnaireModules(true);
}

void* CApplication::pclCreeComposantsFramework() {
  return pclCreeComposants();
}

int32_t CApplication::bDeclareModuleHote(const char* pszFichier, uint32_t nDrapeaux, uint32_t nModule,
                                         CXError* pclErreur) {
  if (m_pclModules) {
    return m_pclModules->bDeclareModule(pszFichier, nDrapeaux, nModule, nModule, false, true, pclErreur);
  }
  if (pclErreur) pclErreur->SetErreur(3005, nModule);
  return 0;
}

int32_t CApplication::bLitListeModulesRegistre(CXError* pclErreur, void* hRacine, const char* pszCle,
                                               uint32_t, uint32_t) {
  return m_pclModules && m_pclModules->bLitListeRegistre(pclErreur, hRacine, pszCle);
}

/// Threads of modules that run code of the engine: 3 adds the calling one, 4 takes it back.
int32_t CApplication::bThreads(uint32_t nCode) {
  constexpr uint32_t kGenreHote = 6;
  switch (nCode) {
    case 3:
      return InitGestionnaireThreads().pclAttacheThread(kGenreHote, 0) != nullptr;
    case 4:
      InitGestionnaireThreads().DetacheThread(kGenreHote, 0);
      return 1;
    default:
      return 0;
  }
}

int32_t CApplication::nAfficheErreurTest(CXError* pclErreur) {
  if (!(m_nModeExecution & kExecTest) || !pclVM()) return -1;
  return nAfficheException(*pclVM(), *pclErreur, false, true, false);
}

uint32_t CApplication::nGetLangueInterne() {
  return m_clTrace.m_nLangue ? nNationVersConstante(m_clTrace.m_nLangue) : 0;
}

void CApplication::SetLangue(uint32_t nLangue) {
  const int32_t nNation = nConstanteVersNation(nLangue);
  if (nNation >= 0) m_clTrace.bSetLangueExecution(nNation);
}

uint32_t CApplication::nGetOptionProjet() {
  CDescriptionProjet* const pclDescription = m_clContexte.pclGetDescription();
  return pclDescription ? pclDescription->nOption1 : 0;
}
