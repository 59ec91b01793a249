#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "foundation/errors/Error.h"
#include "foundation/records/ObjetEnregistre.h"
#include "foundation/strings/Sz.h"
#include "host/run/FinProgramme.h"
#include "host/Interfaces.h"
#include "host/Timers.h"
#include "project/contexts/ContexteVM.h"
#include "project/contexts/Origine.h"
#include "project/contexts/components/Composants.h"

class CContexteThreadExec;
class CFichierParametres;
class CGestionnaireModules;
class CKVLChargee;
class IModuleEtats;
class IModuleFenetres;
class IPorteFenetres;
struct SEnregistrementLocale;
struct STLaunchParams;
struct STLienExecution;

/// How the run was started; a set of bits.
enum ModeExecution : uint32_t {
  kExecLanceur = 1,   // a launcher, of the first
  kExecLanceur2 = 2,  // or second kind
  kExecService = 4,
  kExecTest = 0x10,  // from the editor,
  kExecTestSansDebogueur = 0x20,
  kExecTestAutomatique = 0x40,
  kExecDebogueur = 0x80,
  kExecScenario = 0x100,
  kExecElement17 = 0x200,
  kExecServeur = 0x400,
  kExecHeberge = 0x800,
  kExecScenarioEnregistre = 0x1000,
  kExecProjetEnKVL = 0x20000000,  // the project description came from the project's only library
};

/// What the whole process is started for; a set of bits.
enum DrapeauHote : uint32_t {
  kHoteFenetresWeb = 1,  // windows also serve a browser
  kHoteTampon = 8,       // the project carries the version stamp
  kHoteLanceur2 = 0x40,
  kHotePages = 0x100,
  kHoteInterruption = 0x200,  // Ctrl+Break is heard
  kHoteEnregistreur = 0x482,
};
inline uint32_t gnModeHote = 0;
inline int32_t gnVersionMoteur = 16;            // the highest one that a caller has asked for
inline const char* gpszNomProduit = "Kovalin";  // the launcher's text
/// The kinds of windows, internal windows and window templates on the platform of the run; the last one is
/// that of elements whose code a program loads by name.
inline std::array<uint32_t, 4> gtabGenresFenetres = {2, 8, 18, 2};

/// The engine's parameters as component modules ask for them ("Execution", codes 3052 and 3053). Each module
/// gets the kind and the mode when it is initialised.
class CParametresMoteur final {
 public:
  virtual int32_t bTermine(uint32_t nMot);         // 0: ends the project and releases the modules
  virtual uint32_t nGetParametre(uint32_t nCode);  // 1

  void* hModule = nullptr;
  uint32_t nGenre = 1;
  uint32_t nMode = 0;
  uint32_t bActif = 1;
};

/// The context of the project that the host runs: its name and settings are the host's.
class CContexteApplication final : public CContexteVM {
 public:
  CContexteApplication() : CContexteVM(&m_clOrigine, nullptr) { m_clOrigine.m_pclContexte = this; }

  const char* pszGetNomComplet() override;
  const char* pszGetNamespace() override;
  const char* pszGetAssemblage() override;
  void GetIdentifiantLibrairie(CXSz& szIdentifiant) override;
  const char* pszGetRepertoire() override { return m_repertoire.c_str(); }
  const char* pszGetRepertoireAnalyse() override;
  void GetInfoProjet(uint32_t nInfo, CValeurDynamique& info) override;
  void VisiteVMContexte(CDumpVisitor& visiteur) override;
  bool bOuvreAnalyse(CQDCallback* pclDonnees, CXError* pclErreur) override;
  /// When the first request of an end wants it; the run's result then is what the code returns.
  bool bExecuteCodeFermeture(CXError* pclErreur) override;
  bool bChargeKVLExterne(CXError* pclErreur) override;
  int32_t nChargeCodeElement(STDemandeChargement& stDemande, CXError* pclErreur) override;
  void Detruit(uint32_t nDrapeaux) override;  // of the whole host
  uint32_t nGetPropriete(uint32_t nNumero) override;

  std::vector<CXSz> m_tabKVLExternes;  // that the launcher has named

 private:
  CContexteVM* pclPremierEnfant() const;

  COrigine m_clOrigine;
};

/// The language and the records of a run.
class CTraceApplication final : public IApplicationTrace {
 public:
  CTraceApplication() = default;
  ~CTraceApplication();
  CTraceApplication(const CTraceApplication&) = delete;
  CTraceApplication& operator=(const CTraceApplication&) = delete;

  void VisiteContexte(CDumpVisitor& visiteur) override;
  int32_t StartLog(const char* pszModele, uint32_t nOptions, CXError* pclErreur) override;
  int32_t StartAudit(const char* pszModele, uint32_t nOptions, CXError* pclErreur, CVM* pclVM) override;
  int32_t bSetLangueExecution(uint32_t nLangue) override;
  int32_t bSetParametresRegionaux(uint32_t nJeuCaracteres, uint32_t nLangue) override;
  void SetMotEtats(uint32_t nMot) override;
  void Detruit(uint32_t nDrapeaux) override;

  uint32_t m_nLangue = 0;  // nation number; 0: none chosen
  bool m_bLangueForcee = false;
  uint32_t m_nJeuCaracteres = 127;
  uint32_t m_nLangueRegionale = 0;
  uint32_t m_nMotEtats = 0;

 private:
  SEnregistrementLocale* m_pLocale = nullptr;  // of the regional language; null: the default one
};

/// The identity of the application, for the modules that keep settings of it.
class CRegistreApplication final : public IApplicationRegistre {
 public:
  int32_t bElementSuivantProjet(void** ppCurseur) override;
  const char* pszLitTexteProjetFichier(const char* pszFichier) override;
  const char* pszGetNomProjet() override;
  const char* pszGetCleRegistre() override;
  uint32_t bUtiliseTXW() override;
  const char* pszGetCheminExecutable() override;
  uint32_t nGetMotProjet13() override;
  uint32_t nGetMotProjet14() override;
  const char* pszGetTexteProjet15() override;
  void SetCleRegistre(const char* pszCle) override;
  uint32_t nInfoHote(uint32_t nCode, void* pArgument, CXError* pclErreur) override;
  uint32_t nGetMotProjet22() override;
  const char* pszGetPremierElement() override;
  const char* pszGetTexteProjet24() override;

 private:
  CXSz m_szTexte;
  std::vector<const char*> m_tabElements;  // of the walk
  size_t m_nSuivant = 0;
};

/// The host: runs the project for the launcher, and stands between the engine and its component modules.
/// There is one in the process while the library is loaded, and it runs one project.
class CApplication final : public IApplication, public IApplicationServices, public IApplicationDossiers {
 public:
  explicit CApplication(void* hInstance);
  ~CApplication();
  CApplication(const CApplication&) = delete;
  CApplication& operator=(const CApplication&) = delete;

  // The run: ExecutionProjet.cpp. False: nothing ran, and the reason was shown.
  bool bExecute(const char* pszFichier, const char* pszLigneCommande, uint32_t nMode, int32_t* pnResultat);
  bool bExecuteProjet();
  void ExecuteProtege();  // the same; an error of the processor ends the process
  bool bExecuteSansFichierProjet();
  bool bDemarreProjet();
  bool bExecutePremierElement(uint32_t nGenre);
  bool bExecuteFenetres(uint32_t nGenre);
  void DemandeFenetreSuivante(const char* pszNom);
  bool bCreeContexteThreadPrincipal();
  bool bCreeVMPrincipale();
  bool bFermeProjet();
  /// Only the first call has an effect.
  void FixeTypeExecution(uint32_t nGenre, int32_t nPlateforme, uint32_t nMot, uint32_t nGenreParametres);

  // The run of a test, with the launch text of the editor: ExecutionTest.cpp.
  bool bExecuteTest(const char* pszLancement, int32_t* pnResultat);
  bool bDemarreLancement(uint32_t nGenre, const char* pszLancement, int32_t* pnResultat);
  bool bPrepareLancement(uint32_t nGenre, int32_t* pnResultat);
  void ExecuteLancement();

  // Its end: FinProgramme.cpp.
  void AfficheTexteFin();
  void TermineProjet();  // harmless the second time
  void RedemarreSiDemande();

  // Modules, settings and description of the run: settings/Configuration.cpp.
  bool bCreeGestionnaireModules(const char* pszDossier, const void* pstListe, bool bRegistre);
  bool bCreeGestionnaireModulesDossier(const char* pszDossier);
  void LibereGestionnaireModules(bool bGardeModules);
  bool bInitialiseDossiers(const char* pszLigneCommande, const char* pszFichier, const char* pszSecond,
                           const char* pszZone, uint32_t nMotFenetre);
  bool bLitConfiguration(CXError* pclErreur);
  bool bLitFichierProjet(const CXBlocMemoire& donnees, CXError* pclErreur);
  bool bCreeDescriptionProjet(const CXBlocMemoire& donnees, CXError* pclErreur);
  void LitParametres();

  // Libraries of the project and code files: BibliothequesProjet.cpp.
  bool bDonneKVL(const char* pszFichier, uint64_t nPosition, const char* pszLibelle, bool bProgramme);
  bool bAjouteKVLVerifiee(CKVLChargee& kvl, const char* pszLibelle);
  bool bAjouteKVL(const char* pszFichier);
  int32_t nChargeKVLRessource(void* hModule, const char* pszType, uint16_t nNumero);
  void DechargeKVLRessource(void* hModule, const char* pszType, uint16_t nNumero);
  bool bChargeFichierCode(const char* pszFichier, CXError* pclErreur);
  bool bDechargeFichierCode(const char* pszFichier);
  void LibereFichiersCode();

  // Who the application is: settings/Identite.cpp.
  void GetTexteSociete(CXSz& szSociete, bool bRepli);
  const char* pszGetCleRegistre();
  void SetCleRegistre(const char* pszCle);
  const char* pszGetNomTest();  // the folder and key of the project that an editor tests
  uint32_t nGetGUIDBibliotheque(void* pstBloc);

  // Where it keeps its data: settings/Dossiers.cpp. Buffers hold 260 bytes.
  /// The company's and the program's own folder in a folder of the system.
  bool bGetDossierDonneesApplication(uint32_t nDossierSysteme, char* pszDossier, bool bCree);
  bool bGetDossierParType(uint32_t nGenre, bool bCree, char* pszDossier);
  void SetDossierDonnees(const char* pszDossier);
  const char* pszGetRepertoireEtats(bool bGlobal);
  void SetRepertoireEtats(const char* pszDossier, bool bGlobal);

  // The component modules that the host itself binds: ModulesLies.cpp. False: the error is the host's.
  bool bLieInterfaceObj();
  void DelieModules();
  bool bLieInterfacePage(uint32_t nGenre);
  bool bLieGestionnaireEtats();
  bool bPrepareComposant(uint32_t nComposant);
  bool bTermineLiaisonComposant(void* piComposant, uint32_t nComposant, void* piDemandeur);
  CQDCallback* pclCreeContexteQD(CDescriptionProjet* pclDescription, CContexteVM* pclContexte,
                                 CContexteThreadExec* pclThread, CXError* pclErreur);
  bool bLieQDSiNecessaire();
  int32_t nDemarreTXM();  // 0: goes on, 1: failed, 2: the program ends here

  // Errors that belong to no machine: they are shown. Answers whether the program is to start again.
  bool nAfficheErreur(const CXError& erreur);

  // IApplication
  uint32_t nGetVersion() override;
  uint32_t nGetVersionCompatible() override { return 19; }
  void* pclResoutElement(const char* pszNom) override;
  CXError* pclChargePartieExecutionRessource(const char* pszNom, void* hModule, const char* pszGroupe,
                                             uint32_t nRessource, CXBlocMemoire* pclDonnees, uint32_t nGenre,
                                             uint32_t nDrapeaux) override;
  CXError* pclChargePartieExecution(const char* pszNom, const char* pszChemin, uint32_t nGenre,
                                    CXBlocMemoire* pclDonnees, uint32_t nDrapeaux) override;
  CXError* pclChargePartieExecutionEx(const char* pszNom, const char* pszChemin,
                                      const STLienExecution* pstDemandeur, uint32_t nGenre,
                                      CXBlocMemoire* pclDonnees, uint32_t nDrapeaux) override;
  const char* pszGetNomProjet() override;
  CXError* pclChargePartieExecutionDemande(void* pstDemande) override;
  uint32_t nGetMot12() override { return m_nMot12; }
  uint32_t nInfoHote(uint32_t nCode, void* pArgument, CXError* pclErreur) override;
  uint32_t nGetElementWeb(const char* pszNom) override;
  int32_t nChargePartieExecutionInterface(void* pstDemande, CXError* pclErreur) override;
  int32_t nCompileCode(void* pArgument1, void* pArgument2) override;
  int32_t bThreads(uint32_t nCode) override;
  uint32_t nGetLangueExecution() override { return m_clTrace.m_nLangue; }
  void* nChercheCodeElement(uint32_t nMot) override;
  void* piGetDossiers() override { return static_cast<IApplicationDossiers*>(this); }
  int32_t bGetDossierApplication(char* pszDossier, uint32_t nGenre, uint32_t nReserve) override;
  void* PrepareIndexBibliotheque(void* pclObjet) override;

  // IApplicationServices
  int32_t bDemarreModeWebDefaut(void* pstOptions, CXError* pclErreur) override;
  void* piGetInterfacePageLiee() override { return m_piPage; }
  int32_t bDemarreProjetHeberge(const char* pszLancement, CXError* pclErreur) override;
  int32_t bDemarreProjetPrincipal(const char* pszProjet, const char* pszBibliotheque,
                                  CXError* pclErreur) override;
  int32_t bLanceProjet(CXError* pclErreur) override;
  int32_t bArreteProjet(uint32_t nMot) override;
  void FinModeWeb() override;
  void SetCheminProjet(const char* pszDossier) override { SetDossierDonnees(pszDossier); }
  uint32_t nGetLangue() override { return m_clTrace.m_nLangue; }
  int32_t nAfficheErreurTest(CXError* pclErreur) override;
  void SetRappelFin(void* pfnRappel, void* pUtilisateur) override;
  uint32_t nGetHeureLocale(void* pstHeure) override { return nInfoHote(9, pstHeure, nullptr); }
  int32_t bDeclareModuleHote(const char* pszFichier, uint32_t nDrapeaux, uint32_t nModule,
                             CXError* pclErreur) override;
  uint32_t nGetLangueInterne() override;
  void SetLangue(uint32_t nLangue) override;
  void SetSansPremierElement(uint32_t bSans) override;
  void* pclGetListeElements(uint32_t nGenre, uint32_t nOption) override;
  void SetDossierWeb(const char* pszDossier) override;
  int32_t bSetParametreWeb(uint32_t nCode, uint32_t nValeur) override;
  uint32_t nGetLanguesProjet(uint32_t* pnLangues, uint32_t nMaximum) override;
  uint32_t nGetInfoModeWeb() override;
  uint32_t nGetOptionProjet() override;
  void SetNomApplication(const char* pszNom) override;
  int32_t bLitListeModulesDefaut(CXError* pclErreur) override;
  void* pclCreeComposantsFramework() override;
  uint32_t nGetMotFenetre() override { return m_nMotFenetre; }
  void SetFournisseur(IFournisseurHote* piFournisseur) override { m_piFournisseur = piFournisseur; }
  int32_t SetUtilisateurTXM(const char* pszTexte1, const char* pszTexte2) override;
  int32_t bOuvreCanalDebogueur(const char* pszConnexion, uint32_t nMot) override;
  void SetOptionTXM(uint32_t nOption) override { m_stTXM.nOption = nOption; }
  int32_t bDemarreModeWeb(void* pstOptions, uint32_t nGenrePage, CXError* pclErreur,
                          uint32_t nReserve) override;
  int32_t bSetParametresRegionaux(uint32_t nJeuCaracteres, uint32_t nLangue) override {
    return m_clTrace.bSetParametresRegionaux(nJeuCaracteres, nLangue);
  }
  int32_t bInitialiseMoteur(void* pstBloc, CXError* pclErreur) override;
  int32_t bLitListeModulesRegistre(CXError* pclErreur, void* hRacine, const char* pszCle, uint32_t nReserve1,
                                   uint32_t nReserve2) override;

  // IApplicationDossiers
  const char* pszGetDossierEtatsUtilisateur() override;
  const char* pszGetDossierEtats() override { return pszGetRepertoireEtats(false); }
  int32_t bExtraitFichierProjet(void* pstBloc, CXError* pclErreur) override;
  const char* pszGetCheminExecutable() override { return m_executable.c_str(); }
  void* pclGetFichierParametres() override;
  uint32_t nDemandeDialogue(uint32_t, uint32_t) override { return 0; }
  uint32_t nGetMotDialogue() override { return 0; }

  // The project that runs. Its folder is that of the context.
  CContexteApplication m_clContexte;
  CComposantsPartages m_clComposantsPartages;
  CTraceApplication m_clTrace;
  CRegistreApplication m_clRegistre;
  CContexteThreadExec* m_pclThread = nullptr;  // the main one; with a reference
  CVM* pclVM() const { return m_clContexte.m_pclVM; }
  CXError m_clErreur;

  void* const m_hInstance;
  std::unique_ptr<CGestionnaireModules> m_pclModules;
  std::unique_ptr<CFichierParametres> m_pclParametres;
  uint32_t m_nModeExecution = 0;  // ModeExecution
  uint32_t m_nGenreHote = 0x801;  // the platform bits that conditional code asks for
  bool m_bTypeFixe = false;
  uint32_t m_nGenreExecution = 0;
  uint32_t m_nMotExecution = 0;
  bool m_bBoucleMessages = false;  // the host owns the message loop of the process
  int32_t m_nProfondeur = 0;
  int32_t* m_pnResultat = nullptr;  // the launcher's; written when closing code runs
  std::unique_ptr<STLaunchParams> m_pstLancement;  // of a test

  // Folders end with a backslash, names have no extension.
  std::string m_executable, m_programme;
  std::string m_fichierProjet, m_ligneCommande;
  std::string m_dossierDonnees;  // given by the launcher
  std::string m_dossierEmbarque;
  std::string m_produit = "Kovalin";  // in registry paths
  std::string m_produitAffiche = "Kovalin";
  std::string m_cleTest, m_cleRegistre;

  std::string m_premierElement;
  uint32_t m_nGenrePremierElement = 0;
  std::string m_zone;  // with the arguments of the first element; empty: none
  uint32_t m_nMotFenetre = 0;
  bool m_bFenetreSuivante = false;
  std::string m_fenetreSuivante;

  // What the launcher has left for later.
  struct SRappelLanceur {
    void* pfn = nullptr;
    void* pUtilisateur = nullptr;
  };
  SRappelLanceur m_stFinInitialisation, m_stRequete, m_stErreurEditeur;
  uint32_t m_nOptionsErreurEditeur = 0;
  struct SReglagesTXM {
    std::string texte1, texte2, parametre;
    uint32_t nOption = 0;
  };
  SReglagesTXM m_stTXM;
  void* m_piJournalService = nullptr;

  // Component modules that are bound. The lock is held while one is: its code runs meanwhile.
  std::recursive_mutex m_clVerrouModules;
  IPorteFenetres* m_piPorteFenetres = nullptr;
  IModuleFenetres* m_piFenetres = nullptr;
  void* m_piPage = nullptr;
  IModuleEtats* m_piEtats = nullptr;
  IFournisseurHote* m_piFournisseur = nullptr;
  IDestructible* m_piSecondGestionnaire = nullptr;

  CListeRefProcedures m_clProcedures;
  SListeTimers m_stTimers;
  std::vector<std::unique_ptr<STLienExecution>> m_tabLiens;  // that no machine has taken yet
  uint32_t m_nMot12 = 0;
  bool m_bAppelAjax = false;          // some functions are refused meanwhile
  uint32_t m_nOptionsExecution = 0;   // what the program has chosen: 2 keeps procedures found by name
  uint32_t m_nModeHote = 0;           // 1 while a machine runs code that the host or a module has asked for
  bool m_bFinInitialisation = false;  // code 34 of an element has run

  /// Code that the program has loaded by the name of its file.
  struct SFichierCode {
    std::string nom;
    int32_t nCode;
  };
  std::vector<SFichierCode> m_tabFichiersCode;

 private:
  std::optional<std::string> m_tabDossiersEtats[2];  // local, global; made on first use
  std::string m_dossierEtatsUtilisateur;
  std::string m_cheminAnalyse;
  bool m_bAnalyseSansControle = false;
};

/// Null before the library starts and after it has ended.
inline CApplication* gpclApplication = nullptr;
inline CParametresMoteur* gpclParametresMoteur = nullptr;
