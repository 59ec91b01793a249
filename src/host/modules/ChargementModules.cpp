// Loading a component module: its file, its entries, the versions of its interfaces, the hand-shake.

#include <algorithm>
#include <utility>

#include "foundation/errors/Messages.h"
#include "foundation/streams/paths/Chemins.h"
#include "foundation/streams/paths/Fichiers.h"
#include "foundation/strings/CachesBlocs.h"
#include "host/Application.h"
#include "host/modules/ComposantMoteur.h"
#include "host/modules/GestionnaireDonnees.h"
#include "host/modules/GestionnaireModules.h"
#include "platform/errors.h"
#include "platform/modules.h"
#include "platform/processor.h"
#include "platform/threads.h"
#include "values/conversion/Conversion.h"

namespace {

constexpr uint32_t kDotNet = 20, kDotNet2 = 56, kDotNet4 = 64, kDonnees = 7, kAutresDonnees = 30;
constexpr uint32_t kServiceBibliotheque = 60, kServiceGestionnaireDonnees = 76;
constexpr uint32_t kEchecInitialisation = 1114, kErreurInterne = 1020;

template <class T>
T pTrouve(void* hModule, const char* pszEntree) {
  // The cast can't check the signature, so T must be the entry's true type. A module may lack an
  // entry, which is why the callers test the pointer before a call.
  return reinterpret_cast<T>(platform::find(hModule, pszEntree));
}

/// The full name of a module's file, from the first folder that has it. Without it, the name in the second
/// folder, or the bare one, which the system then looks for.
bool bCheminFichierModule(const std::string& fichier, const SDossiersModules& st, std::string& chemin) {
  // With A and B as folders, A\file is tried, then B\file. When neither exists, the path still
  // holds the second try, which bLie goes on to load.
  for (const std::string* const pDossier : {&st.executable, &st.modules}) {
    chemin = *pDossier;
    if (!chemin.empty()) AjouteSeparateurFinal(chemin);
    chemin += fichier;
    // An empty folder never counts as a hit, since the bare name would be tested against the
    // current directory.
    if (!pDossier->empty() && bFichierExiste(chemin.c_str())) return true;
  }
  return false;
}

bool bRefuse(CXError* pclErreur, uint32_t nErreur, auto... inserts) {
  // The answer is false in any case, so a caller can report and refuse in one return, with or
  // without an error object.
  if (pclErreur) pclErreur->SetErreur(nErreur, inserts...);
  return false;
}

/// A module that lacks an interface of its own kind doesn't say so itself.
void SignaleSansInterface(const CModuleDeclare& module, CXError* pclErreur) {
  // An error that is already set, such as a version that doesn't fit, says more and is kept.
  if (pclErreur && !pclErreur->bErreur()) pclErreur->SetErreur(2003, module.fichier.c_str());
}

void LieEntrees(STPointsEntreeModule& st, void* hModule) {
  st.hModule = hModule;
  // Entries that the module doesn't export stay null, and each use has to allow for that.
  st.pQueryProxy = pTrouve<EntreeQueryProxy>(hModule, "pQueryProxy");
  st.pQueryProxyEx = pTrouve<EntreeQueryProxyEx>(hModule, "pQueryProxyEx");
  st.pDeclareProxy = pTrouve<EntreeDeclareProxy>(hModule, "DeclareProxy");
  st.pCommandeComposante = pTrouve<EntreeCommande>(hModule, "CommandeComposante");
}

/// The engine shows itself. False: the module refuses it.
bool bPoigneeDeMain(EntreeExecution pExecution) {
  // A module without the entry can't refuse, so it passes.
  if (!pExecution) return true;
  STSourceMessages stSource{.hModule = gpclParametresMoteur->hModule,
                            .nGenre = gpclParametresMoteur->nGenre,
                            .nMode = gpclParametresMoteur->nMode};
  // The full block is offered first; a module that doesn't accept it is asked again with the
  // engine's handle alone. The block lives on the stack and ends with this call. Addresses travel
  // as 32-bit numbers.
  return pExecution(kExecutionSourceEx, reinterpret_cast<uint32_t>(&stSource)) ||
         pExecution(kExecutionSource, reinterpret_cast<uint32_t>(stSource.hModule));
}

bool bRecoitParametres(EntreeExecution pExecution, const STParametresExecution& stParametres) {
  const uint32_t nBloc = reinterpret_cast<uint32_t>(&stParametres);
  // As in the hand-shake, the extended form goes first. False, also for a missing entry, makes
  // bPresente hand the character set over through the library.
  return pExecution && (pExecution(kExecutionParametresEx, nBloc) || pExecution(kExecutionParametres, nBloc));
}

void EnvoieReglages(const CGestionnaireModules& gestionnaire, EntreeCommande pCommande) {
  if (!pCommande) return;
  // Command 0 carries 1 for a language other than French, command 1 the message file or 0, command
  // 2 the host's callback. The file name is the manager's own string, not a temporary.
  pCommande(0, gestionnaire.m_nLangue != kLangueFrancais);
  pCommande(1, gestionnaire.m_fichierMessages.empty()
                   ? 0
                   : reinterpret_cast<uint32_t>(gestionnaire.m_fichierMessages.c_str()));
  pCommande(2, reinterpret_cast<uint32_t>(gestionnaire.m_pfnRappelHote));
}

/// Conversions and arithmetic of the engine.
bool bRecoitServices(void* hModule) {
  void* const hMoteur = gpclParametresMoteur->hModule;
  // Both bindings must succeed; when the conversions fail, the arithmetic is not tried.
  return nLieConversionModule(hModule, hMoteur) && nLieCalculModule(hModule, hMoteur);
}

/// What a module offers must fit what another needs.
bool bVerifieInterfaceRequise(const STInterfaceRequise& stRequise, const CModuleDeclare& demandeur,
                              const CModuleDeclare& fournisseur, CXError* pclErreur) {
  const char* const pszFournisseur = fournisseur.fichier.c_str();
  const char* const pszDemandeur = demandeur.fichier.c_str();
  for (uint32_t i = 0; i < fournisseur.nOffertes; ++i) {
    const STInterfaceOfferte& st = fournisseur.pstOffertes[i];
    if (st.nService != stRequise.nService) continue;
    // The required version must lie between the compatible and the current one. With 8 and 11 on
    // offer, 7 gives error 3002, 9 passes and 12 gives 3003. The first entry for the service
    // decides, and a service that isn't offered gives 3004.
    if (stRequise.nVersion < st.nVersionCompatible) {
      return bRefuse(pclErreur, 3002, pszFournisseur, pszDemandeur);
    }
    return stRequise.nVersion <= st.nVersion || bRefuse(pclErreur, 3003, pszFournisseur, pszDemandeur);
  }
  return bRefuse(pclErreur, 3004, pszFournisseur, pszDemandeur);
}

}  // namespace

bool CGestionnaireModules::bVerifieInterfaces(const CModuleDeclare& module, CXError* pclErreur) const {
  for (uint32_t i = 0; i < module.nRequises; ++i) {
    const STInterfaceRequise& st = module.pstRequises[i];
    const CModuleDeclare* const pclFournisseur = pclDeclare(st.nModule);
    // A provider that isn't loaded yet is passed over here; the second half of this check covers
    // the pair when that module arrives.
    if (pclFournisseur && pclFournisseur->pstEntrees &&
        !bVerifieInterfaceRequise(st, module, *pclFournisseur, pclErreur)) {
      return false;
    }
  }
  // Now the other way round: the modules in memory may need interfaces of the newcomer, and a
  // single misfit refuses it.
  return std::ranges::all_of(m_tabModules, [&](const auto& pclAutre) {
    if (!pclAutre || !pclAutre->pstEntrees || pclAutre->nModule == module.nModule) return true;
    for (uint32_t i = 0; i < pclAutre->nRequises; ++i) {
      const STInterfaceRequise& st = pclAutre->pstRequises[i];
      if (st.nModule == static_cast<uint32_t>(module.nModule) &&
          !bVerifieInterfaceRequise(st, *pclAutre, module, pclErreur)) {
        return false;
      }
    }
    return true;
  });
}

SDossiersModules CGestionnaireModules::Dossiers(const CModuleDeclare& module) const {
  // A module with a folder of its own is looked for only there. The place of the executable's
  // folder stays empty, so it can't match.
  if (!module.dossier.empty()) return {{}, module.dossier};
  return {m_dossierExecutable, m_dossierModules};
}

bool CGestionnaireModules::bLie(CModuleDeclare& module, const std::string& fichier,
                                const SDossiersModules& st, CXError* pclErreur) {
  std::string chemin;
  // The result isn't needed: the path is filled in either way, and a bare name leaves the search
  // to the system.
  bCheminFichierModule(fichier, st, chemin);
  if (void* const hModule = platform::load(chemin.c_str())) {
    LieEntrees(*module.pstEntrees, hModule);
    return true;
  }
  // The system's error must be read at once, before another call can replace it.
  const uint32_t nSysteme = platform::last_error();
  if (!pclErreur) return false;
  pclErreur->SetErreur(1065, chemin.c_str());
  pclErreur->SetErreurSystemeFormate(nSysteme, fichier.c_str());
  pclErreur->AjouteInfoDev("DLL qui provoque le chargement : %1", "ZUDA");
  pclErreur->AjouteInfoDev("DLL à charger : %1", fichier.c_str());
  pclErreur->AjouteInfoDev("DLL chargée : %1", chemin.c_str());
  if (!st.modules.empty()) pclErreur->AjouteInfoDev("Chemin des DLL : %1", st.modules.c_str());
  if (!st.executable.empty()) pclErreur->AjouteInfoDev("Chemin de l'EXE : %1", st.executable.c_str());
  return false;
}

/// The bridge to the newest runtime that the version allows.
bool CGestionnaireModules::bLieDotNet(CModuleDeclare& module, CXError* pclErreur) {
  // A version that was asked for goes before the general setting.
  const int32_t nVersion = m_nVersionDotNetDemandee ? m_nVersionDotNetDemandee : m_nVersionDotNet;
  for (const auto& [nVoulue, nModule] : {std::pair{4, kDotNet4}, {2, kDotNet2}, {1, kDotNet}}) {
    // A positive version allows just its own bridge: 2 tries module 56 alone. Zero or less tries
    // 4, then 2, then 1.
    if (nVersion > 0 && nVersion != nVoulue) continue;
    const CModuleDeclare* const pclPont = pclGetModuleConnu(nModule);
    // The bridge's file is bound to the entries of the module that was asked for, and it is looked
    // for in that module's folders.
    if (pclPont && bLie(module, pclPont->fichier, Dossiers(module), pclErreur)) return true;
  }
  return false;
}

bool CGestionnaireModules::bChargeModule(CModuleDeclare& module, bool bSignale, bool bBibliotheque,
                                         CXError* pclErreur) {
  // The entries must exist before the hand-shake: they mark the module as loaded, so a request for
  // it from within bPresente doesn't load it a second time.
  module.pstEntrees = std::make_unique<STPointsEntreeModule>();
  bool bTrouve = module.nModule == int32_t{kDotNet}
                     ? bLieDotNet(module, pclErreur)
                     : bLie(module, module.fichier, Dossiers(module), pclErreur);
  // The additional folder is a second chance for modules without a folder of their own; the bridge
  // has already made its own round of tries.
  if (!bTrouve && module.dossier.empty() && !m_dossierSupplementaire.empty() &&
      module.nModule != int32_t{kDotNet}) {
    bTrouve = bLie(module, module.fichier, {m_dossierExecutable, m_dossierSupplementaire}, pclErreur);
  }
  if (bTrouve) {
    // Earlier tries may have left an error although a later one found the file.
    if (pclErreur) pclErreur->Vide();
    bool bAcceptee = false;
    // The flag turns true only when bPresente has come back with true, so a hand-shake that is cut
    // short counts as a refusal and the module is unloaded.
    if (!platform::guarded([&] { bAcceptee = bPresente(module, bBibliotheque, pclErreur); }) && pclErreur) {
      pclErreur->SetErreur(kErreurInterne);
      pclErreur->AjouteInfoDevTexte(module.fichier.c_str());
    }
    if (bAcceptee) return true;
    // The library's code lies in the module, so it has to be released before the unloading.
    if (module.piBibliotheque) std::exchange(module.piBibliotheque, nullptr)->Release();
    platform::unload(module.pstEntrees->hModule);
  } else if (!bSignale) {
    // A caller that wants no report, as for an optional module, gets its error object back empty.
    if (pclErreur) pclErreur->Vide();
  } else if (pclErreur && pclErreur->m_nErreur == 1065 &&
             (module.nModule == int32_t{kDotNet} || module.nModule == int32_t{kDotNet2} ||
              module.nModule == int32_t{kDotNet4})) {
    // The system's reason picks the added message: 1114 gives 25456, another one 25535.
    pclErreur->AjouteMessage(pclErreur->m_nErreurSysteme == kEchecInitialisation ? 25456 : 25535);
  }
  // Whatever refused it leaves nothing of it behind.
  module.pstEntrees = nullptr;
  module.pExecution = nullptr;
  module.pInfoComposante = nullptr;
  // Zero counts keep later checks away from tables that lay in the unloaded module.
  module.nOffertes = module.nRequises = 0;
  return false;
}

/// The hand-shake with a module that is in memory. A refusal releases what it has given.
bool CGestionnaireModules::bPresente(CModuleDeclare& module, bool bBibliotheque, CXError* pclErreur) {
  const STPointsEntreeModule& st = *module.pstEntrees;
  if (st.pDeclareProxy) {
    st.pDeclareProxy(&module.pstOffertes, &module.nOffertes, &module.pstRequises, &module.nRequises);
  }
  // The tables filled just above are compared before the module's Execution entry is looked up, so
  // one with unfit interfaces is never greeted.
  if (!bVerifieInterfaces(module, pclErreur)) return false;

  module.pExecution = pTrouve<EntreeExecution>(st.hModule, "Execution");
  if (!bPoigneeDeMain(module.pExecution)) return bRefuse(pclErreur, 3009, module.fichier.c_str());
  // A module that doesn't take the parameters isn't refused; the result decides below whether its
  // library is needed at once.
  const bool bParametres = bRecoitParametres(module.pExecution, m_stParametres);
  EnvoieReglages(*this, st.pCommandeComposante);
  if (!bRecoitServices(st.hModule)) return bRefuse(pclErreur, 3009, module.fichier.c_str());
  __EnvoieGeneralParam(st.hModule, static_cast<CXAllocateurChaine*>(m_pAllocateur), false);

  if (module.nModule == int32_t{kDonnees} && !bPresenteDonnees(module, pclErreur)) return false;
  // Modules outside the framework are done here; they have no library and the host isn't notified
  // of them.
  if (!(module.wDrapeaux & kModuleFramework)) return true;
  module.pInfoComposante = pTrouve<EntreeInfoComposante>(st.hModule, "InfoComposante");
  // The host's listener has a veto, and uses it before the library is made.
  if (m_piNotification && !m_piNotification->bModuleLie(module, pclErreur)) return false;
  // The library is made now when the caller wants it, or when it is the only way left to pass on
  // the character set. Otherwise piGetInterfaceBibliotheque makes it at the first request.
  if (bBibliotheque || !bParametres) {
    // What it was told may have made it ask for itself.
    if (!module.piBibliotheque) module.piBibliotheque = piCreeBibliotheque(module, true, pclErreur);
    if (!module.piBibliotheque) return false;
    if (!bParametres) {
      module.piBibliotheque->bSetJeuCaracteres(m_stParametres.nJeuCaracteres, m_stParametres.pstLocale);
    }
  }
  return true;
}

/// The database module loads the other one itself.
bool CGestionnaireModules::bPresenteDonnees(const CModuleDeclare& module, CXError* pclErreur) {
  auto* const piDonnees = static_cast<IGestionnaireDonnees*>(
      piGetInterfaceModulePour(kServiceGestionnaireDonnees, kDonnees, 11, 1, "QDManager", 0, pclErreur));
  if (!piDonnees) {
    SignaleSansInterface(module, pclErreur);
    return false;
  }
  piDonnees->SetGestionnaireModules(this);
  // Room for 260 characters and the final zero, which is what bGetCheminModule expects.
  char szAutres[261];
  const bool bFait = bGetCheminModule(kAutresDonnees, szAutres, pclErreur);
  if (bFait) piDonnees->SetFichierSecondModule(szAutres);
  piDonnees->Release();
  // Without a path for the second module the first one is refused too. The interface has been
  // released in both cases.
  return bFait;
}

IComposantVM* CGestionnaireModules::piCreeBibliotheque(CModuleDeclare& module, bool bVerifie,
                                                       CXError* pclErreur) {
  const EntreeQueryProxy pQueryProxy = module.pstEntrees->pQueryProxy;
  // The module needs its entries by now; one without pQueryProxy is treated like one that answers
  // null.
  void* const piCandidate = pQueryProxy ? pQueryProxy(kServiceBibliotheque) : nullptr;
  auto* const piBibliotheque =
      static_cast<IComposantVM*>(piVerifieInterface(piCandidate, 0, 3, 1, "ZQLibrary", pclErreur));
  if (!piBibliotheque) {
    SignaleSansInterface(module, pclErreur);
    return nullptr;
  }
  // Further libraries of the same module skip this, as its first one has already passed.
  if (bVerifie) {
    const int32_t nVersion = piBibliotheque->nGetVersionComposant();
    const int32_t nCompatible = piBibliotheque->nGetVersionComposantCompatible();
    uint32_t nErreur = 0;
    // Two values of -1 mean that nothing was declared, so the module's own versions are adopted.
    if (module.nVersion == -1 && module.nVersionCompatible == -1) {
      module.nVersion = nVersion;
      module.nVersionCompatible = nCompatible;
    } else if (module.nVersion < nCompatible) {
      nErreur = 3009;
    } else if (module.nVersionCompatible > nVersion) {
      nErreur = 3010;
    }
    if (nErreur) {
      piBibliotheque->Release();
      bRefuse(pclErreur, nErreur, module.fichier.c_str());
      return nullptr;
    }
  }
  // The library gets its manager and the option before it initialises, so that it can use them
  // while doing so.
  piBibliotheque->SetGestionnaire(this);
  piBibliotheque->bSetParametre(m_nOptionHote != 0, nullptr);
  if (piBibliotheque->bInitialiseComposant()) return piBibliotheque;
  // The error belongs to the library and must be copied before the release.
  if (pclErreur) pclErreur->Copie(*piBibliotheque->pclGetErreur());
  piBibliotheque->Release();
  return nullptr;
}

bool CGestionnaireModules::bChargeModulesDemarrage(CXError* pclErreur) {
  // These modules are left out at the start even when they have the flag; a later request can
  // still load them.
  constexpr int32_t ktabJamais[] = {20, 48, 54, 56, 64};
  // The size is read anew on each turn, so the loop stays valid if the list grows while a module
  // loads.
  for (size_t i = 0; i < m_tabModules.size(); ++i) {
    CModuleDeclare* const pclModule = m_tabModules[i].get();
    if (!pclModule || pclModule->pstEntrees || !(pclModule->wDrapeaux & kModuleDemarrage) ||
        std::ranges::find(ktabJamais, pclModule->nModule) != std::end(ktabJamais)) {
      continue;
    }
    // The first failure ends the start; modules loaded before it stay in memory.
    if (!bChargeModule(*pclModule, true, true, pclErreur)) return false;
  }
  return true;
}

void CGestionnaireModules::DechargeModules() {
  // The order matters: libraries end while all modules are still in memory, then the modules hear
  // of the end, and only then are they unloaded.
  for (size_t i = 0; i < m_tabComposants.size(); ++i) {
    CModuleDeclare* const pclModule = m_tabComposants[i];
    if (!pclModule || !pclModule->piBibliotheque) continue;
    // The pointer is cleared first, so that nothing called during the end can reach this library
    // through the module.
    IComposantVM* const piBibliotheque = std::exchange(pclModule->piBibliotheque, nullptr);
    piBibliotheque->TermineComposant();
    piBibliotheque->Release();
  }
  ParcourtLies([](CModuleDeclare& module) {
    // A borrowed module belongs to someone else, so it is neither told to end here nor unloaded
    // below.
    if (!module.bEmprunte && module.pExecution) module.pExecution(kExecutionFin, 0);
  });
  m_tabComposants.clear();
  // The list is emptied before the first unloading, so a lookup during the loop finds no
  // half-removed module. The records themselves live until the loop is over.
  for (const auto& pclModule : std::exchange(m_tabModules, {})) {
    if (!pclModule || !pclModule->pstEntrees) continue;
    if (pclModule->piBibliotheque) pclModule->piBibliotheque->Release();  // its index was another module's
    if (!pclModule->bEmprunte) platform::unload(pclModule->pstEntrees->hModule);
  }
}

STPointsEntreeModule* CGestionnaireModules::pstGetPointsEntree(uint32_t nModule, CXError* pclErreur) {
  CModuleDeclare* const pclModule = pclGetModule(nModule, pclErreur);
  // The first request loads the module, with its library and with errors reported.
  if (!pclModule || (!pclModule->pstEntrees && !bChargeModule(*pclModule, true, true, pclErreur)))
    return nullptr;
  return pclModule->pstEntrees.get();
}

// Modules that are in memory

bool CGestionnaireModules::bDeclareModuleCharge(const char* pszNom, uint32_t nModule, void* hModule,
                                                EntreeQueryProxy pQueryProxy,
                                                EntreeInfoComposante pInfoComposante, CXError* pclErreur) {
  if (!bDeclareModule(pszNom, kModuleFramework, nModule, nModule, true, false, pclErreur)) return false;
  CModuleDeclare& module = *pclDeclare(nModule);
  // The two function entries are the engine's own and nothing is looked up by name. The extended
  // query stays null, so requests go to the plain one that was passed in.
  module.pstEntrees =
      std::make_unique<STPointsEntreeModule>(STPointsEntreeModule{.hModule = hModule,
                                                                  .pQueryProxy = pQueryProxy,
                                                                  .pDeclareProxy = DeclareProxy,
                                                                  .pCommandeComposante = CommandeComposante});
  // The tables are filled before the listener and the library get to see the module. There is no
  // Execution entry here, so the hand-shake falls away.
  DeclareProxy(&module.pstOffertes, &module.nOffertes, &module.pstRequises, &module.nRequises);
  module.pInfoComposante = pInfoComposante;
  if (m_piNotification && !m_piNotification->bModuleLie(module, pclErreur)) return false;
  module.piBibliotheque = piCreeBibliotheque(module, true, pclErreur);
  return module.piBibliotheque != nullptr;
}

bool CGestionnaireModules::bDeclareModuleHandle(const char* pszNom, bool bFramework, uint32_t nModule,
                                                void* hModule, CXError* pclErreur) {
  constexpr uint32_t kNotifies = 256;
  if (!bDeclareModule(pszNom, bFramework ? uint32_t{kModuleFramework} : 0, nModule, nModule, true, true,
                      pclErreur)) {
    return false;
  }
  CModuleDeclare& module = *pclDeclare(nModule);
  // A second declaration of a bound module changes nothing and succeeds.
  if (module.pstEntrees) return true;
  // This mark keeps DechargeModules from ending or unloading a module that the engine didn't load.
  module.bEmprunte = true;
  module.pstEntrees = std::make_unique<STPointsEntreeModule>();
  LieEntrees(*module.pstEntrees, hModule);
  module.pInfoComposante = pTrouve<EntreeInfoComposante>(hModule, "InfoComposante");
  // Only numbers below 256 are announced: 255 reaches the listener, 256 doesn't.
  return nModule >= kNotifies || !m_piNotification || m_piNotification->bModuleLie(module, pclErreur);
}

// What modules ask of each other

void* CGestionnaireModules::pQueryProxyModule(uint32_t nService, uint32_t nModule, uint32_t,
                                              CXError* pclErreur) {
  const STPointsEntreeModule* const pst = pstGetPointsEntree(nModule, pclErreur);
  if (!pst) return nullptr;
  void* const pObjet = pst->pQueryProxyEx ? pst->pQueryProxyEx(nService, gpclParametresMoteur->nGenre,
                                                               gpclParametresMoteur->nMode, 0)
                                          : nullptr;
  // The extended entry is asked first, with the engine's kind and mode; if it is missing or
  // answers null, the plain one gets its turn.
  return pObjet || !pst->pQueryProxy ? pObjet : pst->pQueryProxy(nService);
}

void* CGestionnaireModules::piGetInterfaceModule(uint32_t nService, uint32_t nModule, uint32_t nVersion,
                                                 uint32_t bEntiere, const char* pszInterface,
                                                 CXError* pclErreur) {
  return piGetInterfaceModulePour(nService, nModule, nVersion, bEntiere, pszInterface, nModule, pclErreur);
}

void* CGestionnaireModules::piGetInterfaceModulePour(uint32_t nService, uint32_t nModule, uint32_t nVersion,
                                                     uint32_t bEntiere, const char* pszInterface,
                                                     uint32_t nDemandeur, CXError* pclErreur) {
  return piVerifieInterface(pQueryProxyModule(nService, nModule, 0, pclErreur), nDemandeur, nVersion,
                            bEntiere, pszInterface, pclErreur);
}

void* CGestionnaireModules::piVerifieInterface(void* piInterface, uint32_t nDemandeur, uint32_t nVersion,
                                               uint32_t bEntiere, const char* pszInterface,
                                               CXError* pclErreur) {
  // Null passes through without a new error, since the caller may already hold the reason.
  if (!piInterface) return nullptr;
  auto& offerte = *static_cast<IInterfaceModule*>(piInterface);
  // Without bEntiere only the low 16 bits of the offered versions count: 0x20005 is compared as 5.
  // The wanted version isn't masked, so it must be a plain low number then.
  const uint32_t nMasque = bEntiere ? ~0u : 0xFFFF;
  const bool bAncienne = nVersion < (offerte.nGetVersionCompatible() & nMasque);
  // The interface is returned as it came, with no added reference.
  if (!bAncienne && nVersion <= (offerte.nGetVersion() & nMasque)) return piInterface;
  if (pclErreur) {
    pclErreur->SetErreur(bAncienne ? 3002 : 3003, pszNomModule(offerte.nGetModule()),
                         pszNomModule(nDemandeur));
    pclErreur->AjouteInfoDev("Récupération de l'interface %1", pszInterface);
    pclErreur->AjouteInfoDev("DLL qui utilise l'interface : %1!d!", nDemandeur);
  }
  return nullptr;
}

IComposantVM* CGestionnaireModules::piGetInterfaceBibliotheque(uint32_t nComposant, uint32_t bNouvelle,
                                                               uint32_t nMode, CXError* pclErreur) {
  // The component is an index here, not a module number as in pstGetPointsEntree.
  CModuleDeclare* const pclModule = pclGetModuleIndice(nComposant, nMode, pclErreur);
  if (!pclModule) return nullptr;
  // Only mode 0 keeps the error of a failed load; other modes find it cleared.
  if (!pclModule->pstEntrees && !bChargeModule(*pclModule, nMode == 0, true, pclErreur)) return nullptr;
  if (!pclModule->piBibliotheque && pclModule->wDrapeaux & kModuleFramework) {
    pclModule->piBibliotheque = piCreeBibliotheque(*pclModule, true, pclErreur);
  }
  // The shared library stays the module's. A new one is made for the caller alone and isn't
  // stored, so DechargeModules won't end it.
  if (!bNouvelle || !pclModule->piBibliotheque) return pclModule->piBibliotheque;
  return piCreeBibliotheque(*pclModule, false, pclErreur);
}

void* CGestionnaireModules::hGetModuleCharge(uint32_t nModule, CXError* pclErreur) {
  // This may load the module, whereas hGetModule only looks at what is there.
  const STPointsEntreeModule* const pst = pstGetPointsEntree(nModule, pclErreur);
  return pst ? pst->hModule : nullptr;
}

void* CGestionnaireModules::hGetModule(uint32_t nModule) {
  const CModuleDeclare* const pclModule = pclDeclare(nModule);
  return pclModule && pclModule->pstEntrees ? pclModule->pstEntrees->hModule : nullptr;
}

int32_t CGestionnaireModules::bGetCheminModule(uint32_t nModule, char* pszChemin, CXError* pclErreur) {
  *pszChemin = 0;
  CModuleDeclare* const pclModule = pclGetModule(nModule, pclErreur);
  if (!pclModule) return 0;
  // The buffer must hold 261 characters. For a loaded module the system names the file that is
  // really in use.
  if (pclModule->pstEntrees) return platform::file_of(pclModule->pstEntrees->hModule, pszChemin, 261) != 0;
  std::string chemin;
  // A file that isn't found still gives the path that a load would try.
  bCheminFichierModule(pclModule->fichier, Dossiers(*pclModule), chemin);
  // A path of 260 characters still fits with its final zero; a longer one is refused and the
  // buffer stays empty.
  if (chemin.size() > 260) return bRefuse(pclErreur, 1065, chemin.c_str());
  chemin.copy(pszChemin, chemin.size());
  pszChemin[chemin.size()] = 0;
  return 1;
}

int32_t CGestionnaireModules::bModulePresent(uint32_t nModule, uint32_t) {
  CModuleDeclare* const pclModule = pclGetModule(nModule, nullptr);
  if (!pclModule) return 0;
  if (pclModule->pstEntrees) return 1;
  // The search is made once and its result kept, so a file that appears or vanishes later isn't
  // noticed.
  if (pclModule->eFichier == CModuleDeclare::kInconnu) {
    std::string chemin;
    const bool bTrouve = bCheminFichierModule(pclModule->fichier, Dossiers(*pclModule), chemin) ||
                         (pclModule->dossier.empty() && platform::would_load(pclModule->fichier.c_str()));
    pclModule->eFichier = bTrouve ? CModuleDeclare::kTrouve : CModuleDeclare::kAbsent;
  }
  return pclModule->eFichier == CModuleDeclare::kTrouve;
}

// Modules that load the engine themselves

int32_t InitDLLEx(void* hModule, uint32_t nDrapeaux) {
  platform::enter();
  constexpr uint32_t kSansPoignee = 4, kAvecAllocateur = 0x10;
  const CGestionnaireModules* const pclGestionnaire = gpclGestionnaireModules;
  if (!pclGestionnaire) return 0;
  // Flag 4 leaves out both the greeting and the parameters; the settings and services below are
  // sent in any case.
  if (!(nDrapeaux & kSansPoignee)) {
    const auto pExecution = pTrouve<EntreeExecution>(hModule, "Execution");
    if (!bPoigneeDeMain(pExecution)) return 0;
    // The result is ignored: a module that doesn't take the parameters is still accepted.
    bRecoitParametres(pExecution, pclGestionnaire->m_stParametres);
  }
  EnvoieReglages(*pclGestionnaire, pTrouve<EntreeCommande>(hModule, "CommandeComposante"));
  if (!bRecoitServices(hModule)) return 0;
  auto* const pclAllocateur = static_cast<CXAllocateurChaine*>(pclGestionnaire->m_pAllocateur);
  // The last argument is true for exactly 1 or whenever 0x10 is set: 0x14 gives true, 5 gives
  // false.
  __EnvoieGeneralParam(hModule, pclAllocateur, nDrapeaux == 1 || nDrapeaux & kAvecAllocateur);
  return 1;
}

int32_t InitDLL(void* hModule) {
  // Zero means a full hand-shake, with false as the last argument of the general parameters.
  return InitDLLEx(hModule, 0);
}

void TermDLL(void* hModule) {
  platform::enter();
  // Only the notice of the end is sent; the caller loaded the module and unloads it.
  if (const auto pExecution = pTrouve<EntreeExecution>(hModule, "Execution")) pExecution(kExecutionFin, 0);
}
