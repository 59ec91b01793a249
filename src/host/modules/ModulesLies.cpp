// The component modules that the host binds for itself: windows, pages, reports, the database. A run without
// them hears that they are missing; what is done with pages and the database is still to come.

#include "foundation/ModePlateforme.h"
#include "foundation/Partage.h"
#include "foundation/strings/locale/Comparaison.h"
#include "host/Application.h"
#include "host/modules/GestionnaireModules.h"
#include "host/modules/ModulesHote.h"
#include "platform/modules.h"
#include "project/description/DescriptionProjet.h"

namespace {

constexpr uint32_t kFenetres = 1, kDonnees = 7, kEtats = 21, kPages = 31;
constexpr uint32_t kServicePorteFenetres = 18, kServicePortePages = 19, kServiceEtats = 90;

const char* pszFichier(const CGestionnaireModules& modules, uint32_t nModule) {
  const CModuleDeclare* const pclModule = modules.pclDeclare(nModule);
  return pclModule ? pclModule->fichier.c_str() : "";
}

std::string Chemin(CGestionnaireModules& modules, uint32_t nModule) {
  char szChemin[261] = "";
  platform::file_of(modules.hGetModule(nModule), szChemin, sizeof szChemin);
  return szChemin;
}

/// Null: one of the two refuses the other's version, or there is no window module.
IPorteFenetres* piOuvrePorte(CGestionnaireModules& modules, CXError& erreur) {
  constexpr char kszVersionMinimale[] = "15.00Aa";
  auto* const piPorte =
      static_cast<IPorteFenetres*>(modules.pQueryProxyModule(kServicePorteFenetres, kFenetres, 0, &erreur));
  if (!piPorte) return nullptr;
  const bool bAccepte = piPorte->bAccepte(kszNomModule, kszVersionModule);
  if (bAccepte && nCompareSzOptions(piPorte->pszGetVersion(), kszVersionMinimale, 0) >= 0) {
    piPorte->SetGestionnaireModules(&modules);
    return piPorte;
  }
  char szVersions[17] = "";
  piPorte->GetVersions(kszNomModule, szVersions);
  const std::string version(szVersions, strnlen(szVersions, 8)), voulue = szVersions + 8;
  const std::string moteur = Chemin(modules, 0), fenetres = Chemin(modules, kFenetres);
  const char* const pszFenetres = pszFichier(modules, kFenetres);
  if (bAccepte) {
    erreur.AjouteMessage(28567, kszNomModule, pszFenetres, kszVersionMinimale, moteur.c_str(),
                         kszVersionModule, version.c_str(), fenetres.c_str());
  } else {
    erreur.AjouteMessage(28117, kszNomModule, pszFenetres, voulue.c_str(), moteur.c_str(), kszVersionMinimale,
                         kszVersionModule, version.c_str(), fenetres.c_str());
  }
  erreur.m_nNiveau = NE_ERREUR;
  piPorte->Release();
  return nullptr;
}

bool bLie(CApplication& hote, uint32_t nService, uint32_t nModule, const char* pszOperation) {
  if (!hote.m_pclModules->pQueryProxyModule(nService, nModule, 0, &hote.m_clErreur)) return false;
  hote.m_clErreur.SetErreur(1001);
  hote.m_clErreur.AjouteInfoDevTexte(pszOperation);
  return false;
}

bool bComposantPresent(CApplication& hote, uint32_t nComposant, CXError* pclErreur) {
  return hote.m_pclModules->piGetInterfaceBibliotheque(nComposant, 0, 0, pclErreur) != nullptr;
}

}  // namespace

bool CApplication::bLieInterfaceObj() {
  const VerrouPartage verrou(m_clVerrouModules);
  if (m_piFenetres) return true;
  if (gnModePlateforme == kModeWeb && !(gnModeHote & kHoteFenetresWeb)) {
    m_clErreur.SetErreur(3005, kFenetres);
    return false;
  }
  if (!m_piPorteFenetres) m_piPorteFenetres = piOuvrePorte(*m_pclModules, m_clErreur);
  m_piFenetres =
      m_piPorteFenetres ? static_cast<IModuleFenetres*>(m_piPorteFenetres->piGetModuleFenetres()) : nullptr;
  if (!m_piFenetres) {
    if (!m_clErreur.bErreur()) m_clErreur.SetErreur(2003, pszFichier(*m_pclModules, kFenetres));
    return false;
  }
  m_piFenetres->SetVM(pclVM());
  if (m_stFinInitialisation.pfn) {
    m_piFenetres->SetFinInitialisation(m_stFinInitialisation.pfn, m_stFinInitialisation.pUtilisateur);
  }
  if (CDescriptionProjet* const pclDescription = m_clContexte.pclGetDescription()) {
    m_piFenetres->SetDescription(pclDescription);
  }
  return true;
}

/// While the machine that the windows know is still there.
void CApplication::DelieModules() {
  m_piEtats = nullptr;
  if (IModuleFenetres* const piFenetres = std::exchange(m_piFenetres, nullptr)) piFenetres->SetVM(nullptr);
  if (IPorteFenetres* const piPorte = std::exchange(m_piPorteFenetres, nullptr)) piPorte->Release();
}

bool CApplication::bLieInterfacePage(uint32_t) {
  return m_piPage || bLie(*this, kServicePortePages, kPages, "bLieInterfacePage");
}

bool CApplication::bLieGestionnaireEtats() {
  if (m_piEtats) return true;
  m_piEtats = static_cast<IModuleEtats*>(
      m_pclModules->piGetInterfaceModulePour(kServiceEtats, kEtats, 5, 1, "ManagerEtatExe", 0, &m_clErreur));
  if (!m_piEtats) {
    if (!m_clErreur.bErreur()) m_clErreur.SetErreur(2003, pszFichier(*m_pclModules, kEtats));
    return false;
  }
  m_piEtats->SetMot(m_clTrace.m_nMotEtats);
  m_piEtats->SetJeuCaracteres(m_clTrace.m_nJeuCaracteres);
  return true;
}

bool CApplication::bPrepareComposant(uint32_t nComposant) {
  switch (nComposant) {
    case kFenetres:
      return bLieInterfaceObj();
    case kEtats:
      return bLieGestionnaireEtats();
    default:
      return true;
  }
}

bool CApplication::bTermineLiaisonComposant(void*, uint32_t nComposant, void*) {
  if (nComposant != kDonnees) return true;
  m_clErreur.SetErreur(1001);
  m_clErreur.AjouteInfoDevTexte("bTermineLiaisonComposant");
  return false;
}

bool CApplication::bLieQDSiNecessaire() {
  const CModuleDeclare* const pclDonnees = m_pclModules->pclDeclare(kDonnees);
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
  if (nOrdre != 1 && nOrdre != 2) return 1;
  const bool bDonnees = !description.ConstruitCheminAnalyse().empty();
  if (!bDonnees && !description.stTXW.nModeTXW && !description.stServeur2.nModeServeur2) return 0;
  if (bComposantPresent(*this, kDonnees, &m_clErreur)) {
    m_clErreur.SetErreur(1001);
    m_clErreur.AjouteInfoDevTexte("nDemarreTXM");
  }
  return 1;
}
