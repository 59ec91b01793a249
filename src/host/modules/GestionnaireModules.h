#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "foundation/errors/Error.h"
#include "host/modules/ComposantVM.h"
#include "host/modules/Protocole.h"

class CGestionnaireModules;

enum DrapeauModule : uint32_t {
  kModuleFramework = 1,  // has functions and variables for programs
  kModuleDemarrage = 2,  // loaded when the run starts
  kModuleListe = 4,
  kModuleMoteur = 0x20,
  kModuleFenetres = 0x20000000,  // with a browser only when kHoteFenetresWeb is set
  kModulePages = 0x40000000,     // only with a browser
  kModuleRetire = 0x80000000,
};

struct STModuleConnu {
  const char* pszFichier;
  uint32_t nModule;
  uint32_t nDrapeaux;
};

/// Null: the number is unknown, or means nothing on that platform.
const STModuleConnu* pstGetModuleConnu(uint32_t nModule, uint32_t nPlateforme);

/// The entries of a loaded module; null: it has none of that name.
struct STPointsEntreeModule {
  void* hModule = nullptr;
  EntreeQueryProxy pQueryProxy = nullptr;
  EntreeQueryProxyEx pQueryProxyEx = nullptr;
  EntreeDeclareProxy pDeclareProxy = nullptr;
  EntreeCommande pCommandeComposante = nullptr;
};

/// A component module that the process knows, loaded or not.
struct CModuleDeclare {
  enum Fichier : uint32_t { kInconnu, kTrouve, kAbsent };

  CGestionnaireModules* pclGestionnaire;
  uint16_t wDrapeaux = 0;  // DrapeauModule
  std::string fichier;
  std::string dossier;  // when set, the only one where it is looked for
  int32_t nModule;
  std::unique_ptr<STPointsEntreeModule> pstEntrees;  // null: not loaded
  EntreeExecution pExecution = nullptr;
  EntreeInfoComposante pInfoComposante = nullptr;
  Fichier eFichier = kInconnu;
  bool bEmprunte = false;  // its handle belongs to someone else
  IComposantVM* piBibliotheque = nullptr;
  int32_t nVersion = -1, nVersionCompatible = -1;  // of the library interface that was accepted first
  const STInterfaceRequise* pstRequises = nullptr;
  const STInterfaceOfferte* pstOffertes = nullptr;
  uint16_t nRequises = 0, nOffertes = 0;
};

/// Where files of modules are looked for, in this order; either may be empty.
struct SDossiersModules {
  std::string executable, modules;
};

/// The manager as component modules see it. Version 10; works with modules for 3.
class IGestionnaireModules : public IInterfaceModule {
 public:
  uint32_t nGetVersion() override { return 10; }
  uint32_t nGetVersionCompatible() override { return 3; }
  virtual int32_t Release() = 0;  // 6
  virtual void* pQueryProxyModule(uint32_t nService, uint32_t nModule, uint32_t nReserve,
                                  CXError* pclErreur) = 0;  // 7
  // With the full width of the version numbers, or their low halves.
  virtual void* piGetInterfaceModule(uint32_t nService, uint32_t nModule, uint32_t nVersion,
                                     uint32_t bEntiere, const char* pszInterface, CXError* pclErreur) = 0;
  virtual void* piVerifieInterface(void* piInterface, uint32_t nDemandeur, uint32_t nVersion,
                                   uint32_t bEntiere, const char* pszInterface, CXError* pclErreur) = 0;
  virtual int32_t bLitListeRegistreSansErreur(void* hRacine, const char* pszCle) = 0;           // 10
  virtual void* hGetModuleCharge(uint32_t nModule, CXError* pclErreur) = 0;                     // 11
  virtual int32_t bGetCheminModule(uint32_t nModule, char* pszChemin, CXError* pclErreur) = 0;  // 12
  virtual void* piGetInterfaceModulePour(uint32_t nService, uint32_t nModule, uint32_t nVersion,
                                         uint32_t bEntiere, const char* pszInterface, uint32_t nDemandeur,
                                         CXError* pclErreur) = 0;
  virtual IComposantVM* piGetInterfaceBibliotheque(uint32_t nComposant, uint32_t bNouvelle, uint32_t nMode,
                                                   CXError* pclErreur) = 0;                      // 14
  virtual int32_t bModulePresent(uint32_t nModule, uint32_t nReserve) = 0;                       // 15
  virtual int32_t bLitListeRegistre(CXError* pclErreur, void* hRacine, const char* pszCle) = 0;  // 16
  virtual void* hGetModule(uint32_t nModule) = 0;  // 17: null: not loaded
  virtual int32_t bReserve18(uint32_t, uint32_t, uint32_t) { return 1; }
  virtual void Detruit(uint32_t nDrapeaux) = 0;  // 19

 protected:
  ~IGestionnaireModules() = default;
};

/// Hears of each module that is loaded. 0 refuses it.
struct INotificationModules {
  virtual int32_t bModuleLie(CModuleDeclare& module, CXError* pclErreur) = 0;  // 0

 protected:
  ~INotificationModules() = default;
};

/// The component modules of the process: declares, finds, loads and binds them, hands their interfaces to
/// each other and tells them the host's settings. Threads call it one after the other.
class CGestionnaireModules final : public IGestionnaireModules {
 public:
  CGestionnaireModules(uint32_t nMasque, INotificationModules* piNotification);
  ~CGestionnaireModules();
  CGestionnaireModules(const CGestionnaireModules&) = delete;
  CGestionnaireModules& operator=(const CGestionnaireModules&) = delete;

  int32_t Release() override;
  void* pQueryProxyModule(uint32_t nService, uint32_t nModule, uint32_t nReserve,
                          CXError* pclErreur) override;
  void* piGetInterfaceModule(uint32_t nService, uint32_t nModule, uint32_t nVersion, uint32_t bEntiere,
                             const char* pszInterface, CXError* pclErreur) override;
  void* piVerifieInterface(void* piInterface, uint32_t nDemandeur, uint32_t nVersion, uint32_t bEntiere,
                           const char* pszInterface, CXError* pclErreur) override;
  int32_t bLitListeRegistreSansErreur(void* hRacine, const char* pszCle) override;
  void* hGetModuleCharge(uint32_t nModule, CXError* pclErreur) override;
  int32_t bGetCheminModule(uint32_t nModule, char* pszChemin, CXError* pclErreur) override;
  void* piGetInterfaceModulePour(uint32_t nService, uint32_t nModule, uint32_t nVersion, uint32_t bEntiere,
                                 const char* pszInterface, uint32_t nDemandeur, CXError* pclErreur) override;
  IComposantVM* piGetInterfaceBibliotheque(uint32_t nComposant, uint32_t bNouvelle, uint32_t nMode,
                                           CXError* pclErreur) override;
  int32_t bModulePresent(uint32_t nModule, uint32_t nReserve) override;
  int32_t bLitListeRegistre(CXError* pclErreur, void* hRacine, const char* pszCle) override;
  void* hGetModule(uint32_t nModule) override;
  void Detruit(uint32_t nDrapeaux) override;

  // Declaring.
  [[nodiscard]] bool bDeclareModule(const char* pszFichier, uint32_t nDrapeaux, uint32_t nModule,
                                    uint32_t nComposant, bool bEmprunte, bool bAccepteExistant,
                                    CXError* pclErreur);
  /// The engine itself: a module that is in memory.
  [[nodiscard]] bool bDeclareModuleCharge(const char* pszNom, uint32_t nModule, void* hModule,
                                          EntreeQueryProxy pQueryProxy, EntreeInfoComposante pInfoComposante,
                                          CXError* pclErreur);
  [[nodiscard]] bool bDeclareModuleHandle(const char* pszNom, bool bFramework, uint32_t nModule,
                                          void* hModule, CXError* pclErreur);
  [[nodiscard]] bool bLitListeFichier(const void* pListe, CXError* pclErreur);
  /// Declares the number when the installation's list of that name has it. False: the list is damaged.
  [[nodiscard]] bool bChercheModuleRegistre(uint32_t nModule, const char* pszListe, CXError* pclErreur);

  // Finding; null: there is none, and the error tells so where one is given.
  CModuleDeclare* pclGetModule(uint32_t nModule, CXError* pclErreur);
  CModuleDeclare* pclGetModuleIndice(uint32_t nComposant, uint32_t nMode, CXError* pclErreur);
  CModuleDeclare* pclGetModuleConnu(uint32_t nModule);
  CModuleDeclare* pclDeclare(uint32_t nModule) const {  // without looking further
    return nModule < m_tabModules.size() ? m_tabModules[nModule].get() : nullptr;
  }

  // Loading.
  STPointsEntreeModule* pstGetPointsEntree(uint32_t nModule, CXError* pclErreur);
  [[nodiscard]] bool bChargeModule(CModuleDeclare& module, bool bSignale, bool bBibliotheque,
                                   CXError* pclErreur);
  [[nodiscard]] bool bChargeModulesDemarrage(CXError* pclErreur);
  void DechargeModules();

  // Settings of the host: kept, and told to every module that is loaded.
  void SetLangue(uint32_t nLangue);
  void SetOptionHote(uint32_t nOption);
  void SetParametresExecution(const STParametresExecution& stParametres);
  void DiffuseMessage5238(uint32_t nMot);
  uint32_t nSetFichierMessages(const char* pszChemin);  // 0 done, 1 no such file, 2 it can't be opened
  void ListeFichiersModules(CXSz& szListe, bool bTous);
  [[nodiscard]] bool SetDossierModule(uint32_t nModule, const char* pszDossier, CXError* pclErreur);
  void PrepareIndices(uint32_t nNombre);

  int32_t m_nVersionDotNet = 0, m_nVersionDotNetDemandee = 0;
  STParametresExecution m_stParametres;
  void* m_pAllocateur = nullptr;
  std::string m_dossierModules, m_dossierExecutable, m_dossierSupplementaire;
  int32_t m_nOptionHote = -1;
  uint32_t m_nLangue = 12;
  uint32_t m_nPlateforme = 0;
  std::string m_fichierMessages;
  std::string m_produit = "Kovalin", m_versionProduit = "16.0";
  void* m_pfnRappelHote = nullptr;  // reads messages for modules

  const std::vector<std::unique_ptr<CModuleDeclare>>& tabModules() const { return m_tabModules; }

 private:
  bool bConsulte(uint32_t nModule, CXError* pclErreur);
  bool bDeclareModuleConnu(uint32_t nModule, CXError* pclErreur);
  SDossiersModules Dossiers(const CModuleDeclare& module) const;
  bool bLie(CModuleDeclare& module, const std::string& fichier, const SDossiersModules& st,
            CXError* pclErreur);
  bool bLieDotNet(CModuleDeclare& module, CXError* pclErreur);
  bool bPresente(CModuleDeclare& module, bool bBibliotheque, CXError* pclErreur);
  bool bPresenteDonnees(const CModuleDeclare& module, CXError* pclErreur);
  bool bVerifieInterfaces(const CModuleDeclare& module, CXError* pclErreur) const;
  IComposantVM* piCreeBibliotheque(CModuleDeclare& module, bool bVerifie, CXError* pclErreur);
  const char* pszNomModule(uint32_t nModule) const;
  /// What a module is told can make it declare others.
  template <class Action>
  void ParcourtLies(Action action) {
    for (size_t i = 0; i < m_tabModules.size(); ++i) {
      CModuleDeclare* const pclModule = m_tabModules[i].get();
      if (pclModule && pclModule->pstEntrees) action(*pclModule);
    }
  }

  int32_t m_nReferences = 0;
  INotificationModules* m_piNotification;
  const uint32_t m_nMasque;  // declarations with one of these flags are left out
  std::vector<std::unique_ptr<CModuleDeclare>> m_tabModules;  // by number; null: not declared
  std::vector<CModuleDeclare*> m_tabComposants;               // by component index
};

extern CGestionnaireModules* gpclGestionnaireModules;
