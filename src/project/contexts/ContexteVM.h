#pragma once

#include <memory>
#include <string>
#include <vector>

#include "composites/CatalogueTypes.h"
#include "foundation/serialisation/Brouilleur.h"
#include "platform/ref.h"
#include "project/archives/ReferencesComposants.h"
#include "project/code/CacheCode.h"

class CContexteExecution;
class CContexteThreadExec;
class CDescriptionClasse;
class CDescriptionProjet;
class CEltDescriptionProjet;
class CDescripteurCodeVariables;
class CDumpVisitor;
class CKVLChargee;
class CMessagesTraduits;
class COrigine;
class CParametresRegionaux;
class CQDCallback;
class CValeurDynamique;
class CXBlocMemoire;
class CXError;
class IObjetCompte;
struct STDemandeChargement;
struct STDemandeElement;
struct STElementCharge;
struct STElementKVL;
struct STEntreeContexte;
struct STLienExecution;
struct STLaunchParams;
struct STRechercheProcedure;
struct stCollectionContexte;

/// What new dates and times of a program hold in place of the current ones.
struct SDateHeureParDefaut {
  bool bDefinie = false;
  char szDate[9] = {};
  char szHeure[10] = {};
};

/// One thread that runs a context's code.
struct SEntreeThread {
  CContexteThreadExec* pclThread;
  CVM* pclVM;                         // with a reference
  CQDCallback* pclDonnees = nullptr;  // its data-access context, with a reference; null: none yet
};

/// One library of a context. Its place in the list is its number for the program.
struct SEntreeKVL {
  enum Source : uint32_t { kPropre = 1, kRessource = 2 };

  CKVLChargee* pclKVL = nullptr;  // with a reference of the registry; null: free
  COrigine* pclOrigine = nullptr;
  uint32_t nSource = 0;  // of the program or loaded by name, or from another module's resources
};

/// Asks for objects of a kind from a context's libraries.
struct SDemandeCollecte {
  uint32_t nGenre;
  std::vector<std::unique_ptr<STEntreeContexte>>* ptabEntrees;
};

/// Where a library element was found.
struct SPlaceElementKVL {
  CKVLChargee* pclKVL = nullptr;
  const char* pszChemin = "";  // of the library
  STElementKVL* pclElement = nullptr;
  uint64_t nPosition = 0;
};

/// Where the analysis of a context lies.
enum LieuAnalyse { kAnalyseDeplacee, kAnalysePropre, kAnalyseParent };

/// The home of one body of compiled code: the project that runs, a component, a project or code that another
/// program opened. It owns the code, the machines that run it, its libraries, types and collections.
///
/// Life: construction, bCreeMoteur, libraries and description, bDemarre, bExecuteFermeture, Termine,
/// __LibereRessources, __LibereObjets. Every step of the end is harmless the second time.
class CContexteVM {
 public:
  /// Who makes the descriptor puts the context into it. A parent that starts nothing passes that on.
  CContexteVM(COrigine* pclOrigine, CContexteVM* pclParent);
  CContexteVM(const CContexteVM&) = delete;
  CContexteVM& operator=(const CContexteVM&) = delete;

  // The operation table, shared with component modules.
  virtual CDescriptionProjet* pclGetDescription();  // 0
  virtual CContexteVM* pclGetContexteOuvrant() { return nullptr; }
  virtual CContexteVM* pclGetContexteParent() { return m_pclParent; }
  virtual CContexteVM* pclGetContexteProjet() { return nullptr; }
  virtual CContexteVM* pclGetContexteComposant() { return nullptr; }  // 4
  virtual const char* pszGetNom() { return ""; }                      // 5
  virtual const char* pszGetNomProjet() { return nullptr; }
  virtual const char* pszGetNomComplet();  // 7: with those of its parents, divided by points
  virtual const char* pszGetNamespace() { return ""; }
  virtual const char* pszGetAssemblage() { return ""; }
  virtual void GetIdentifiantLibrairie(CXSz& szIdentifiant);  // 10
  virtual const char* pszGetRepertoire();                     // 11: ends with a backslash
  virtual const char* pszGetRepertoireAnalyse() { return m_repertoireAnalyse.c_str(); }
  virtual int32_t nReserve13() { return 1; }
  virtual void GetInfoComposant(uint32_t /*nInfo*/, CValeurDynamique& /*info*/) {}  // 14
  virtual void GetInfoProjet(uint32_t nInfo, CValeurDynamique& info);               // 15
  virtual void* pGetInfo(uint32_t nInfo, void* pArgument);
  virtual void VisiteVMContexte(CDumpVisitor& visiteur);         // 17
  virtual STBlocCode* pclTrouveBlocCode(const SCleCode& stCle);  // 18: null: not here
  virtual ReponseCode pclCreeContexteExecution(const SCleCode& stCle, CContexteExecution** ppclContexte,
                                               CXError* pclErreur);  // 19: a new frame for the code
  /// Whether the context keeps the error for its caller. Its machines then get that state.
  virtual bool bFixeEtatVM(int32_t /*nEtat*/, const CXError& /*erreur*/) { return false; }  // 20
  virtual int32_t nReserve21() { return 2; }
  virtual int32_t nReserve22() { return 2; }
  virtual void SetParametresLancement(STLaunchParams* pstParametres) { m_pstLancement = pstParametres; }
  /// A procedure of this context for a search that began above it.
  virtual bool bChercheBlocCodeCle(STRechercheProcedure& /*stRecherche*/) { return false; }  // 24
  virtual bool bOuvreAnalyse(CQDCallback* pclDonnees, CXError* pclErreur);                   // 25
  /// The data-access context of a thread; null: it has none yet.
  virtual CQDCallback* pclChercheObjetPourCle(const CContexteThreadExec& thread, bool bParent);  // 26
  /// A new one for the thread, or another context's, with a reference. Null: the error is set.
  virtual CQDCallback* pclCreeObjetPourCle(CContexteThreadExec& thread, CXError* pclErreur);
  virtual bool bPrepare(void* /*pArgument*/, uint32_t /*nDrapeau*/) { return true; }  // 28
  virtual bool bExecuteCodeFermeture(CXError* pclErreur);                             // 29
  virtual bool bEstNomme(const char* /*pszNom*/) { return false; }                    // 30
  virtual bool bOptionBibliotheque() { return false; }  // 31: its library gives its file back after loads
  virtual CXBrouilleur* pclGetBrouilleur() { return &m_clBrouilleur; }
  virtual uint16_t nGetNumeroInstance() { return m_wInstance; }
  virtual bool bSauveEtat(CXSerialBuffer* pclFlux, CXError* pclErreur);         // 34
  virtual bool bSauveEtatPartage(CXSerialBuffer* pclFlux, CXError* pclErreur);  // 35
  virtual bool bRestaureEtat(CXSerialBuffer* pclFlux, CXError* pclErreur);
  virtual bool bRestaureEtatPartage(CXSerialBuffer* pclFlux, CXError* pclErreur);
  virtual bool bChargeKVLExterne(CXError* /*pclErreur*/) { return true; }  // 38
  /// Finds the execution part of an element. The answers are those of all loaders: ReponseChargement.
  virtual int32_t nChargeCodeElement(STDemandeChargement& stDemande, CXError* pclErreur);  // 39
  virtual int32_t nChargeCodeKVLPropre(STDemandeChargement& /*stDemande*/, CXError* /*pclErreur*/) {
    return 1;
  }
  virtual void CollecteObjetsKVL(SDemandeCollecte& stDemande);  // 41
  virtual bool bLitElementKVL(STEntreeContexte& stEntree, CXBlocMemoire& bloc, void* pLecteur,
                              CXError* pclErreur);
  virtual int32_t bReserve43(uint32_t, uint32_t) { return 0; }
  virtual uint32_t pclChercheElementNomProjet(const char* pszNom);  // 44: its kind; 0: none
  virtual bool bAnalysePropre() { return false; }                   // 45
  virtual int32_t nChargeCodeTest(const char* pszElement, uint32_t nGenre, COrigine& origine,
                                  STLienExecution** ppstLien);
  virtual int32_t nChargeFichierCode(const char* pszFichier, uint32_t nGenre, COrigine& origine,
                                     STLienExecution** ppstLien, CXError* pclErreur);  // 47
  virtual int32_t nDemandeKVL(STDemandeElement& stDemande, CXError* pclErreur);        // 48
  virtual bool bChercheElementKVL(uint64_t nIdentifiant, SPlaceElementKVL& stPlace);   // 49
  virtual void Detruit(uint32_t nDrapeaux) = 0;                                        // 50
  /// The regional settings of a nation, with a reference; null: the project has none for it.
  virtual platform::Ref<CParametresRegionaux> pclGetObjetAnnexe(uint32_t nNation);  // 51
  virtual uint32_t nGetPropriete(uint32_t nNumero) { return nNumero == 3; }
  virtual bool bSetOption(uint32_t nOption, uint32_t nValeur);
  virtual int32_t nReserve54() { return 1; }  // 54

  // Its life. Whoever asked for it finds the reason of a failure in the error.
  [[nodiscard]] bool bCreeMoteur(void* pclTrace, CXError* pclErreur);
  [[nodiscard]] bool bDemarre(CXError* pclErreur);
  [[nodiscard]] bool bExecuteFermeture(CXError* pclErreur);
  void Termine();
  void __LibereRessources();
  void __LibereObjets();
  void LibereTout();  // all steps of the end that are left

  // The machines of its threads.
  /// The machine that runs the context's code on a thread, made on first need. Null: memory is short.
  CVM* pclGetVMPourCle(CContexteThreadExec* pclThread);
  /// The machine for code that the context itself has to run: on the calling thread, which needn't be the
  /// host's.
  CVM& VMCourante();
  void AjouteVMPourCle(CVM& vm, CContexteThreadExec& thread);  // when the thread has none yet
  void RetireCle(const CContexteThreadExec& thread);           // the thread ends,
  void RetireCleArbre(const CContexteThreadExec& thread);      // also in the contexts below
  CQDCallback* pclGetObjetPourCle(CContexteThreadExec& thread, CXError* pclErreur);
  void VisiteVM(CDumpVisitor& visiteur);
  void FixeEtatVM(int32_t nEtat);  // of all machines, those of the contexts below too

  // The contexts below. Other threads may load components meanwhile.
  COrigine& AjouteOrigine(std::unique_ptr<COrigine> pclOrigine);
  /// Null: it belongs to another context. Its context stays.
  std::unique_ptr<COrigine> RetireOrigine(const COrigine& origine);
  void AjouteAccessible(COrigine& origine);
  void OublieAccessible(const COrigine& origine);  // also in the contexts below
  /// A component that the context's code has reached before, or the context itself. Null: it has to be
  /// loaded.
  COrigine* pclChercheComposantCharge(const char* pszNom);
  /// Gives each project that the description names a context below this one. With the folder of the project's
  /// file, the descriptions of those projects are read anew from theirs.
  [[nodiscard]] bool bCreeContextesEnfants(CDescriptionProjet& description, const char* pszDossier,
                                           CXError* pclErreur);
  bool bPrepareEnfants(void* pArgument);
  /// One step of their end, from the last to the first.
  [[nodiscard]] bool bFermeOriginesEnfants(bool (COrigine::*pfnEtape)(CXError*), CXError* pclErreur);
  void TermineEnfants();

  // Its libraries.
  CKVLChargee* pclKVLPropre() const { return m_tabKVL.empty() ? nullptr : m_tabKVL.front().pclKVL; }
  uint32_t AjouteKVL(CKVLChargee& kvl, COrigine& origine, uint32_t nSource);
  [[nodiscard]] bool bLitListeComposants(CKVLChargee& kvl, CXError* pclErreur);
  void OublieObjetKVL();       // what was derived from the libraries
  void LibereBibliotheques();  // when the code has gone

  /// The procedure that a search names, here or in a context below. False: the search goes on elsewhere.
  bool bChercheBlocProcedure(STRechercheProcedure& stRecherche);
  /// The class of a qualified name, as the context's code sees it. Null: the error is set.
  CDescriptionClasse* pclResoutNomQualifie(const char* pszNom, CXError* pclErreur);
  void InitialiseBrouilleur(const char* pszNom);
  void ListeComposantsContexte(CXSz& szListe);

  COrigine* const m_pclOrigine;
  CContexteVM* const m_pclParent;
  platform::Ref<CDescriptionProjet> m_pclDescription;
  CCatalogueTypes m_clTypes;
  CCacheCode m_clCode{this, &m_clTypes};
  CVM* m_pclVM = nullptr;  // its own machine, on the main thread

  std::vector<STReferenceComposant> m_tabComposants;  // that its libraries name
  std::vector<SEntreeKVL> m_tabKVL;                   // the first is its own
  std::vector<std::unique_ptr<COrigine>> m_tabEnfants;
  std::vector<COrigine*> m_tabAccessibles;  // contexts that its code reaches by name
  std::vector<std::unique_ptr<CDescripteurCodeVariables>> m_tabObjetsCollections;  // in order of creation
  std::vector<std::unique_ptr<stCollectionContexte>> m_tabCollections;
  std::vector<std::unique_ptr<STElementCharge>> m_tabFichiersCharges;  // code that came from files
  std::vector<std::unique_ptr<CMessagesTraduits>> m_tabMessages;

  std::string m_repertoire;  // of a component's library, or what a host gave
  std::string m_repertoireAnalyse;
  STLaunchParams* m_pstLancement = nullptr;  // the owner's of the topmost context
  SDateHeureParDefaut m_stDateHeureParDefaut;
  uint32_t m_nCodeDemarrage = 0x30000;
  uint32_t m_bTypesSansClasse = 1;  // while a library registers its elements
  bool m_bCodeProjetCharge = false;
  bool m_bSansDemarrage = false;
  bool m_bDemarre = false;

 protected:
  ~CContexteVM();

  /// Notes the folder of the analysis, and opens the one that the description names. Null: none of its own.
  [[nodiscard]] bool bOuvreAnalyseContexte(CEltDescriptionProjet* pclPropre, LieuAnalyse eLieu,
                                           CXError* pclErreur);
  /// The parent's data-access context, with a reference.
  CQDCallback* pclEmprunteDonnees(CContexteThreadExec& thread, CXError* pclErreur);

  uint32_t m_nOption = 0;

 private:
  /// With bPartages, those of the program also have the components that no context owns.
  std::vector<CContexteVM*> tabContextesEnfants(bool bPartages) const;
  SEntreeThread* pstEntree(const CContexteThreadExec& thread);
  CQDCallback* pclGardeDonnees(const CContexteThreadExec& thread, CQDCallback* pclDonnees);

  std::vector<SEntreeThread> m_tabThreads;
  CQDCallback* m_pclDonnees = nullptr;  // the first data-access context, with a reference of its own
  IObjetCompte* m_tabObjets[8] = {};    // kept until the context ends; the first comes from the libraries
  CXBrouilleur m_clBrouilleur;
  CXSz m_szNomComplet;
  uint16_t m_wInstance;
  bool m_bFermeture = false;
  bool m_bTermine = false;
};
