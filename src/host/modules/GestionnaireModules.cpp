#include "host/modules/GestionnaireModules.h"

#include <algorithm>

#include "foundation/ModePlateforme.h"
#include "foundation/errors/Messages.h"
#include "foundation/streams/FileStream.h"
#include "foundation/streams/paths/Chemins.h"
#include "foundation/streams/paths/Fichiers.h"
#include "platform/files.h"
#include "platform/modules.h"

CGestionnaireModules* gpclGestionnaireModules = nullptr;

namespace {

constexpr uint32_t kNumeroMaximum = 0xFFFF;
constexpr uint32_t kMoteur = 0;

bool bRefuse(CXError* pclErreur, uint32_t nErreur, auto... inserts) {
  if (pclErreur) pclErreur->SetErreur(nErreur, inserts...);
  return false;
}

template <class T>
T& Place(std::vector<T>& tab, uint32_t nIndice) {
  if (nIndice >= tab.size()) tab.resize(nIndice + 10);
  return tab[nIndice];
}

}  // namespace

CGestionnaireModules::CGestionnaireModules(uint32_t nMasque, INotificationModules* piNotification)
    : m_piNotification(piNotification), m_nMasque(nMasque) {
  gpclGestionnaireModules = this;
}

CGestionnaireModules::~CGestionnaireModules() {
  gpclGestionnaireModules = nullptr;
  DechargeModules();
}

void CGestionnaireModules::Detruit(uint32_t nDrapeaux) {
  DetruitObjet(this, nDrapeaux);
}

int32_t CGestionnaireModules::Release() {
  return --m_nReferences;
}

const char* CGestionnaireModules::pszNomModule(uint32_t nModule) const {
  const CModuleDeclare* const pclModule = pclDeclare(nModule);
  return pclModule ? pclModule->fichier.c_str() : "<inconnue>";
}

// Declaring

bool CGestionnaireModules::bDeclareModule(const char* pszFichier, uint32_t nDrapeaux, uint32_t nModule,
                                          uint32_t nComposant, bool bEmprunte, bool bAccepteExistant,
                                          CXError* pclErreur) try {
  if (nDrapeaux & m_nMasque) return true;
  if (nModule > kNumeroMaximum || nComposant > kNumeroMaximum) return bRefuse(pclErreur, 3005, nModule);
  if (const CModuleDeclare* const pclExistant = pclDeclare(nModule)) {
    return bAccepteExistant || bRefuse(pclErreur, 3006, pclExistant->fichier.c_str(), pszFichier, nModule);
  }
  auto pclModule = std::make_unique<CModuleDeclare>();
  pclModule->pclGestionnaire = this;
  pclModule->wDrapeaux = nDrapeaux;
  pclModule->fichier = pszFichier;
  pclModule->nModule = nModule;
  pclModule->bEmprunte = bEmprunte;
  CModuleDeclare& module = *(Place(m_tabModules, nModule) = std::move(pclModule));
  if (!(nDrapeaux & kModuleFramework)) return true;
  CModuleDeclare*& pclPlace = Place(m_tabComposants, nComposant);
  if (pclPlace) return bRefuse(pclErreur, 3006, pclPlace->fichier.c_str(), pszFichier, nComposant);
  pclPlace = &module;
  return true;
} catch (const std::bad_alloc&) {
  return false;
}

/// What the installation's list says about a number; other platforms have none.
bool CGestionnaireModules::bConsulte(uint32_t nModule, CXError* pclErreur) {
  return gnModePlateforme == kModeWeb || bChercheModuleRegistre(nModule, "NativeDllList", pclErreur);
}

CModuleDeclare* CGestionnaireModules::pclGetModule(uint32_t nModule, CXError* pclErreur) {
  if (CModuleDeclare* const pclModule = pclDeclare(nModule)) return pclModule;
  if (!bConsulte(nModule, pclErreur)) return nullptr;
  if (CModuleDeclare* const pclModule = pclDeclare(nModule)) return pclModule;
  return bDeclareModuleConnu(nModule, pclErreur) ? pclDeclare(nModule) : nullptr;
}

CModuleDeclare* CGestionnaireModules::pclGetModuleConnu(uint32_t nModule) {
  CModuleDeclare* const pclModule = pclDeclare(nModule);
  return pclModule || !bDeclareModuleConnu(nModule, nullptr) ? pclModule : pclDeclare(nModule);
}

bool CGestionnaireModules::bDeclareModuleConnu(uint32_t nModule, CXError* pclErreur) {
  const STModuleConnu* const pst = pstGetModuleConnu(nModule, m_nPlateforme);
  if (!pst) return bRefuse(pclErreur, 3005, nModule);
  if (pst->nDrapeaux == kModuleRetire) return bRefuse(pclErreur, 3013, pst->pszFichier, m_produit.c_str());
  return bDeclareModule(pst->pszFichier, pst->nDrapeaux, nModule, nModule, false, false, pclErreur);
}

CModuleDeclare* CGestionnaireModules::pclGetModuleIndice(uint32_t nComposant, uint32_t nMode,
                                                         CXError* pclErreur) {
  enum { kSignale, kSilencieux, kDeclareSeulement };
  const auto pclTrouve = [&] {
    return nComposant < m_tabComposants.size() ? m_tabComposants[nComposant] : nullptr;
  };
  if (CModuleDeclare* const pclModule = pclTrouve()) return pclModule;
  if (nMode == kDeclareSeulement) return nullptr;
  if (!pclDeclare(nComposant)) {
    if (nMode == kSignale && !bConsulte(nComposant, pclErreur)) return nullptr;
    const STModuleConnu* const pst = pstGetModuleConnu(nComposant, m_nPlateforme);
    if (!pclDeclare(nComposant) && pst && pst->nDrapeaux & kModuleFramework &&
        !bDeclareModuleConnu(nComposant, pclErreur)) {
      return nullptr;
    }
  }
  CModuleDeclare* const pclModule = pclTrouve();
  if (!pclModule && nMode == kSignale) bRefuse(pclErreur, 3005, nComposant);
  return pclModule;
}

// Settings

void CGestionnaireModules::SetLangue(uint32_t nLangue) {
  m_nLangue = nLangue;
  ParcourtLies([=](CModuleDeclare& module) {
    if (module.pExecution) module.pExecution(kExecutionLangue, nLangue);
    if (const EntreeCommande pCommande = module.pstEntrees->pCommandeComposante) {
      pCommande(0, nLangue != kLangueFrancais);
    }
  });
}

void CGestionnaireModules::SetOptionHote(uint32_t nOption) {
  m_nOptionHote = nOption;
  for (size_t i = 0; i < m_tabComposants.size(); ++i) {
    const CModuleDeclare* const pclModule = m_tabComposants[i];
    if (pclModule && pclModule->piBibliotheque)
      pclModule->piBibliotheque->bSetParametre(nOption != 0, nullptr);
  }
}

void CGestionnaireModules::SetParametresExecution(const STParametresExecution& stParametres) {
  m_stParametres = stParametres;
  ParcourtLies([&](CModuleDeclare& module) {
    const uint32_t nBloc = reinterpret_cast<uint32_t>(&m_stParametres);
    if (module.pExecution && (module.pExecution(kExecutionParametresEx, nBloc) ||
                              module.pExecution(kExecutionParametres, nBloc))) {
      return;
    }
    const uint32_t nIndice = module.nModule;
    if (nIndice < m_tabComposants.size() && m_tabComposants[nIndice] &&
        m_tabComposants[nIndice]->piBibliotheque) {
      m_tabComposants[nIndice]->piBibliotheque->bSetJeuCaracteres(stParametres.nJeuCaracteres,
                                                                  stParametres.pstLocale);
    }
  });
}

void CGestionnaireModules::DiffuseMessage5238(uint32_t nMot) {
  ParcourtLies([=](CModuleDeclare& module) {
    if (module.pExecution) module.pExecution(kExecutionMessage5238, nMot);
  });
}

uint32_t CGestionnaireModules::nSetFichierMessages(const char* pszChemin) {
  m_fichierMessages.clear();
  if (pszChemin && *pszChemin) {
    if (!bFichierExiste(pszChemin)) return 1;
    if (!platform::open(pszChemin, platform::kRead, platform::kShareRead | platform::kShareWrite,
                        platform::kOpenExisting)) {
      return 2;
    }
    m_fichierMessages = pszChemin;
  }
  ParcourtLies([=](CModuleDeclare& module) {
    if (const EntreeCommande pCommande = module.pstEntrees->pCommandeComposante) {
      pCommande(1, reinterpret_cast<uint32_t>(pszChemin));
    }
  });
  return 0;
}

void CGestionnaireModules::ListeFichiersModules(CXSz& szListe, bool bTous) {
  char szMoteur[261] = "";
  const CModuleDeclare* const pclMoteur = pclDeclare(kMoteur);
  if (pclMoteur && pclMoteur->pstEntrees)
    platform::file_of(pclMoteur->pstEntrees->hModule, szMoteur, sizeof szMoteur);
  const std::string dossier(DecoupeChemin(szMoteur).LecteurRepertoire());
  std::string liste;
  for (const auto& pclModule : m_tabModules) {
    if (!pclModule || pclModule->fichier.empty()) continue;
    if (pclModule->nModule != int32_t{kMoteur} && !bTous && !(pclModule->wDrapeaux & kModuleListe)) continue;
    (liste += liste.empty() ? "" : "\r\n").append(dossier).append(pclModule->fichier) += '\t';
  }
  szListe = CXSz(liste.c_str());
}

bool CGestionnaireModules::SetDossierModule(uint32_t nModule, const char* pszDossier, CXError* pclErreur) {
  CModuleDeclare* const pclModule = pclGetModule(nModule, pclErreur);
  if (pclModule) pclModule->dossier = pszDossier;
  return pclModule != nullptr;
}

void CGestionnaireModules::PrepareIndices(uint32_t nNombre) {
  if (m_tabComposants.size() < nNombre) m_tabComposants.resize(nNombre);
}
