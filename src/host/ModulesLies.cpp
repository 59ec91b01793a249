// The component modules that the host binds for itself: windows, pages, reports, the database. A run without
// them hears that they are missing; what is done with those that are there is still to come.

#include "foundation/ModePlateforme.h"
#include "host/Application.h"
#include "host/modules/GestionnaireModules.h"
#include "project/description/DescriptionProjet.h"

namespace {

constexpr uint32_t kFenetres = 1, kDonnees = 7, kEtats = 21, kPages = 31;
constexpr uint32_t kServicePorteFenetres = 18, kServicePortePages = 19;

bool bLie(CApplication& hote, uint32_t nService, uint32_t nModule, const char* pszOperation) {
  // The manager is given the host's error object, so a module that can't be loaded has already
  // been reported there.
  if (!hote.m_pclModules->pQueryProxyModule(nService, nModule, 0, &hote.m_clErreur)) return false;
  hote.m_clErreur.SetErreur(1001);
  hote.m_clErreur.AjouteInfoDevTexte(pszOperation);
  return false;
}

bool bComposantPresent(CApplication& hote, uint32_t nComposant, CXError* pclErreur) {
  // Asking for the shared library loads the module if needed. Mode 0 keeps the error of a failed
  // load in pclErreur, and the pointer stays the module's, so nothing is released here.
  return hote.m_pclModules->piGetInterfaceBibliotheque(nComposant, 0, 0, pclErreur) != nullptr;
}

}  // namespace

bool CApplication::bLieInterfaceObj() {
  // An interface that is already there ends the test at once, and the manager isn't asked again.
  return m_piFenetres || bLie(*this, kServicePorteFenetres, kFenetres, "bLieInterfaceObj");
}

bool CApplication::bLieInterfacePage(uint32_t) {
  return m_piPage || bLie(*this, kServicePortePages, kPages, "bLieInterfacePage");
}

bool CApplication::bLieGestionnaireEtats() {
  return m_piEtats || bLie(*this, 0, kEtats, "bLieGestionnaireEtats");
}

bool CApplication::bPrepareComposant(uint32_t nComposant) {
  switch (nComposant) {
    case kFenetres:
      return bLieInterfaceObj();
    case kEtats:
      return bLieGestionnaireEtats();
    default:
      // Components other than windows and reports need no binding at this point, so they count as
      // ready.
      return true;
  }
}

bool CApplication::bTermineLiaisonComposant(void*, uint32_t nComposant, void*) {
  // Only the database module is handled below; for the others there is nothing to finish.
  if (nComposant != kDonnees) return true;
  m_clErreur.SetErreur(1001);
  m_clErreur.AjouteInfoDevTexte("bTermineLiaisonComposant");
  return false;
}

bool CApplication::bLieQDSiNecessaire() {
  const CModuleDeclare* const pclDonnees = m_pclModules->pclDeclare(kDonnees);
  // The database is wanted in test mode or when its declaration has the start flag. Otherwise the
  // answer is true and nothing is loaded, so false means that a wanted module is missing.
  const bool bVoulu =
      m_nModeExecution & kExecTest || (pclDonnees && pclDonnees->wDrapeaux & kModuleDemarrage);
  return !bVoulu || bComposantPresent(*this, kDonnees, &m_clErreur);
}

CQDCallback* CApplication::pclCreeContexteQD(CDescriptionProjet*, CContexteVM*, CContexteThreadExec*,
                                             CXError* pclErreur) {
  if (bComposantPresent(*this, kDonnees, pclErreur) && pclErreur) {
    pclErreur->SetErreur(1001);
    pclErreur->AjouteInfoDevTexte("pclCreeContexteQD");
  }
  return nullptr;
}

/// Group-ware and the data of the analysis: 0 for a project that has neither.
int32_t CApplication::nDemarreTXM() {
  CDescriptionProjet& description = *m_clContexte.pclGetDescription();
  const uint32_t nOrdre = description.stTXW.nValeurTXW1;
  // Values other than 1 and 2 answer 1 before the analysis is looked at.
  if (nOrdre != 1 && nOrdre != 2) return 1;
  const bool bDonnees = !description.ConstruitCheminAnalyse().empty();
  // With value 1 or 2, no path to an analysis and both modes at 0, there is nothing to start. One
  // of the three is enough to go on.
  if (!bDonnees && !description.stTXW.nModeTXW && !description.stServeur2.nModeServeur2) return 0;
  // When the module is missing, this test has already put the reason into the host's error.
  if (bComposantPresent(*this, kDonnees, &m_clErreur)) {
    m_clErreur.SetErreur(1001);
    m_clErreur.AjouteInfoDevTexte("nDemarreTXM");
  }
  return 1;
}
