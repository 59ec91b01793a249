#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "composites/ReferenceObjet.h"
#include "elements/TableVariables.h"
#include "foundation/PoolMemoire.h"
#include "foundation/containers/Liste.h"
#include "foundation/errors/Error.h"
#include "foundation/records/CacheRecent.h"
#include "foundation/strings/Sz.h"
#include "host/RappelsHote.h"
#include "interpreter/CacheIdentifiants.h"
#include "interpreter/EtatExecution.h"
#include "interpreter/Interfaces.h"
#include "interpreter/Parcours.h"
#include "values/Valeur.h"

class CContexteThreadExec;
class CDescripteurCode;
class CModuleCode;
class CDumpVisitor;
class IDialogueDBG;
class IObjetModule;
struct SCleCode;
struct STBlocCode;
struct STDescripteurTraitement;
struct STInfoAppelFonction;
struct SPorteurTemporaire;
struct STRechercheProcedure;
struct stInfoErreur;

/// Links a machine into the ring of its parent's children: its third interface.
class CLienVM : public CXNoeudListe {};

/// What other threads ask of a running machine. It takes them up at its next safe point.
enum DemandeVM : uint32_t {
  kDemandeEtat = 1,     // raise the run state to m_nEtatDemande
  kDemandeReprise = 2,  // choose the form of the run loop anew
  kDemandeThread = 4,   // the thread has something to hear: a pause, an end, a command
};

#define OPERATION(nPosition, Resultat, Nom, Arguments) Resultat Nom Arguments override;
#define RESERVE(nPosition)

/// The virtual machine of one execution: the host's main one, one for each thread and context that run code,
/// one for each window, page or object with code of its own. It owns its stack, its errors and its variables.
/// Counted; only the thread that runs it touches it, other threads leave a request.
class CVM : public IVM, public IServicesValeur, public CLienVM, public ITextePosition, public IAppelModuleVM {
 public:
  uint32_t nGetVersion() override;
  uint32_t nGetVersionCompatible() override;

  /// What a machine is made for. Its creator then reserves the stack and adds the first reference.
  struct SOrigine {
    CVM* pclParent = nullptr;
    CVM* pclParentDescripteur = nullptr;
    CVM* pclAutre = nullptr;
    CContexteThreadExec* pclThread = nullptr;
    uint32_t nMode = 0;
    STLienExecution* pstLien = nullptr;  // owned from now on
  };
  explicit CVM(const SOrigine& stOrigine);
  ~CVM();

  // The evaluation stack. Its cells never move, and 50 of them lie behind the limit: a handler may write two
  // or three before it counts them as pushed. The last push of a handler comes last: a full stack is an error
  // that can send the frame elsewhere.
  [[nodiscard]] bool __bReservePile();
  [[nodiscard]] int32_t __nAgranditPile(uint32_t nPages);        // 0 = done
  [[nodiscard]] int32_t __nReserveCellules(uint32_t nCellules);  // 0 = done, else error 1058 is set

  void LiberePile();
  /// After damaged code has taken cells of its caller: empty ones replace them.
  void RemonteAuPlancher();

  /// The next free cell.
  SValeurVM* pSommet() const { return m_stEtat.pSommet; }
  /// 1: the last pushed.
  SValeurVM& Cellule(uint32_t nRang = 1) const { return m_stEtat.pSommet[-int32_t(nRang)]; }
  /// Whether the stack holds so many arguments under their number, and a result cell.
  bool bArgumentsPresents(uint32_t nArguments) const {
    return nArguments <= 255 && &Cellule(nArguments + 2) >= m_pBase;
  }
  /// Counts the cell written at the top as pushed.
  void Empile() {
    if (++m_stEtat.pSommet >= m_pLimite) [[unlikely]] {
      PileAtteinte();
    }
  }
  void EmpileScalaire(uint16_t wType, auto valeur) {
    pSommet()->SetScalaire(wType, valeur);
    Empile();
  }
  void EmpileReference(CElement* pclElement);  // takes over the caller's reference
  void PileAtteinte();                         // makes room, or error 1058
  /// Takes the last cell off the stack. It keeps its content until the next push.
  SValeurVM& Retire() { return *--m_stEtat.pSommet; }
  void Depile() { Retire().Libere(this); }
  void Depile(uint32_t nCellules) {
    while (nCellules--) Depile();
  }

  // Running code.
  /// Runs the current frame until it ends or the machine stops.
  void __Execute(void* pclArgument1, void* pclArgument2, void* pCrochet);
  void SetEtatExecution(int32_t nEtat);
  bool bMarche() const { return m_nEtat < kFinContexte; }
  void __DemandeReprise() { PosteDemande(kDemandeReprise); }
  void __DemandeDebogueur(uint32_t nRaison);  // 0: before an instruction, 1: after one
  // From any thread.
  void PosteDemande(uint32_t nDemandes);
  void DemandeEtat(int32_t nEtat);  // at once on the machine's own thread; otherwise only upwards
  void FixeEtatVMFilles(int32_t nEtat, const CContexteThreadExec* pclThread);  // null: on every thread
  /// To all machines of a thread: a state to go to, or 0 when the thread only has something to hear.
  static void DemandeThread(const CContexteThreadExec& thread, int32_t nEtat);
  bool bTermineParcours(bool bGardeContexte);  // whether enclosing loops remain
  void TermineParcoursContexte();

  // Entering and leaving.
  [[nodiscard]] bool __EmpileExecution(GenreExecution eGenre, void* pDetail);
  void __DepileExecution();
  void __AjouteDetailExecution(GenreExecution eGenre, void* pDetail);
  void __SauveEtat() {
    SEtatContexte* pstSauve = m_pstEtatsLibres;
    if (pstSauve) {
      m_pstEtatsLibres = pstSauve->pstSauve;
    } else {
      pstSauve = new SEtatContexte;
    }
    *pstSauve = m_stEtat;
    m_stEtat.pstSauve = pstSauve;
    m_stEtat.nMotSauvegarde = 0;
  }
  /// Ready for code of a new run, after the last one has ended in whatever way.
  void __ReinitialiseEtat();
  void __RestaureEtat() {
    SEtatContexte* const pstSauve = m_stEtat.pstSauve;
    static_cast<SEtatContexte&>(m_stEtat) = *pstSauve;
    pstSauve->pstSauve = std::exchange(m_pstEtatsLibres, pstSauve);
  }
  void __TraiteToucheEnAttente();
  [[nodiscard]] bool __bReferenceInstance(CInstanceClasse* pclInstance, STReferenceObjet& stObjet);
  CQDCallback* pclPrendDonnees(void* pclContexteBase, void* pclObjet, void* pclArgument1);  // null: none
  void RendDonnees(CQDCallback* pclDonnees);
  [[nodiscard]] bool __bEntreContexte(const STReferenceObjet* pstObjet, CContexteExecution& contexte,
                                      uint32_t nArguments, bool bLiaisonReference, bool bListeVariable);
  void __SortContexte();
  [[nodiscard]] bool __bExecuteContexte(uint32_t nArguments, const STReferenceObjet* pstObjet,
                                        CContexteExecution& contexte, void* pclArgument1, void* pclArgument2,
                                        bool bLiaisonReference, bool bListeVariable, SValeurVM* pclResultat);
  [[nodiscard]] bool __bExecuteTraitementDeclare(CContexteExecution& contexte,
                                                 const STReferenceObjet* pstObjet, void* pclArgument1,
                                                 void* pclArgument2, SValeurVM* pclResultat);
  [[nodiscard]] bool __bExecuteFrameEnAttente();
  [[nodiscard]] bool __bExecuteFrameErreurEnAttente();
  /// After a run that was started from outside: the handler code, here or in another machine, that waits for
  /// its error.
  [[nodiscard]] bool bExecuteTraitementEnAttente();
  int32_t __nExecuteCode(const SOptionsAppel& stOptions, const SCleCode& stCle, CInstanceClasse* pclInstance,
                         void* pclObjet, void* pclArgument1, void* pclArgument2, uint32_t nArguments,
                         uint32_t nDrapeaux);
  uint32_t __nExecuteCallback(CModuleCode& module, const void* pArguments);
  [[nodiscard]] bool bExecuteContexteEmbarque(void* pclObjet, CContexteExecution& contexte,
                                              SValeurVM& resultat, bool bAffiche);

  // Calls. The stack holds a result cell, the arguments and their number. Afterwards the result cell remains
  // when one was wanted and the answer is not kAppelErreur, and nothing otherwise.
  int32_t nAppelleProcedure(const STReferenceObjet* pstObjet, STBlocCode* pstBloc, uint32_t nArguments,
                            bool bResultat, uint32_t nDrapeaux);
  /// For call instructions: makes the frame, in which the run loop goes on. False: nothing done, because the
  /// call needs more than that.
  [[nodiscard]] bool bAppelleDirect(STBlocCode* pstBloc, uint32_t nDrapeaux);
  [[nodiscard]] bool bTermineSimplement(CContexteExecution& contexte, const SValeurVM* pclValeur);
  /// The same without what belongs to a call of the program: procedures that run by themselves, errors that
  /// the called code has left.
  int32_t __nExecuteProcedure(const STReferenceObjet* pstObjet, STBlocCode* pstBloc, uint32_t nArguments,
                              bool bResultat, uint32_t nDrapeaux);
  // Those that answer false have set the error.
  [[nodiscard]] bool bAppelleProcedureParNom(const char* pszNom, uint32_t nArguments, bool bResultat,
                                             uint32_t nDrapeaux);
  [[nodiscard]] bool bAppelleProcedureEntier(CContexteVM* pclContexte, const char* pszNom,
                                             uint32_t nArguments,
                                             bool bResultat);  // pushes the number of arguments
  /// On the machine of a window or page, which the element designates.
  [[nodiscard]] bool nAppelleProcedureFenetre(CElement& fenetre, STBlocCode* pstBloc, uint32_t nArguments,
                                              bool bResultat, uint32_t nDrapeaux);
  /// A procedure of what the element stands for: a window, or the object that a variable holds.
  int32_t nAppelleProcedureQualifiee(CElement& qualificatif, const char* pszNom, uint32_t nArguments,
                                     bool bResultat, uint32_t nDrapeaux);
  [[nodiscard]] bool nAppelleMethodeReference(const STReferenceObjet& stObjet, const char* pszNom,
                                              uint32_t nSignature, uint32_t nDrapeaux);
  /// Of the class of a base level, or of the level itself (-1). kAppelSansEffet: it has none.
  int32_t nAppelleConstructeur(const STReferenceObjet& stObjet, int32_t nNiveau, uint32_t nArguments);
  /// Of the instance's class, then of its bases.
  [[nodiscard]] bool AppelleDestructeurs(const STReferenceObjet& stObjet);

  // Functions of components. The stack holds a result cell and the arguments, which all stay. With syntax 255
  // the arguments choose it. False: the error is on the machine.
  [[nodiscard]] bool __bExecuteFonctionComposant(uint32_t nComposant, uint32_t nFonction, uint32_t nSyntaxe,
                                                 uint32_t nArguments, uint32_t nOptions);
  /// The same for callers outside of the run loop, who may want the error themselves.
  [[nodiscard]] bool __bAppelleFonctionComposant(uint32_t nComposant, uint32_t nFonction, uint32_t nSyntaxe,
                                                 uint32_t nArguments, uint32_t nOptions, CXError* pclErreur);
  /// In place of a function, the handler that a test has declared for it. The cells are then as after the call.
  ReponseTraitement __nExecuteTraitementNumerote(uint32_t nComposant, uint32_t nFonction, bool bResultat,
                                                 uint32_t nArguments);
  /// The name of a function for messages; empty when it has none.
  CXSz szNomFonction(uint32_t nComposant, uint32_t nFonction);

  // Procedures that run by themselves: at the end of the frame (level 0) or of the code (1) that calls them,
  // or once the machine is ready (2).
  [[nodiscard]] bool bExecuteAppelsDifferes(uint32_t nNiveau);  // of that level and those below
  void VideAppelsDifferes();
  void FinAutomatismesProcedure(const char* pszNom, CXError& erreur);

  void RangeValeurRetour();  // the top cell becomes the result of the running procedure
  [[nodiscard]] bool bTermineResultatProcedure();
  /// Compares two elements through a procedure of the program: below 0, 0 or above.
  [[nodiscard]] bool bCompareParProcedure(const CXObjetEnregistre& procedure, CElement& premier,
                                          CElement& second, int32_t& nResultat);
  /// The same for two values as they are stored, inside a sort: a failure is thrown (CXError).
  int32_t nCompareValeursParProcedure(const CXObjetEnregistre& procedure, const STypeVM& stType,
                                      const void* pPremier, const void* pSecond);
  [[nodiscard]] bool bChercheProcedure(STRechercheProcedure& stRecherche, CXError* pclErreur);
  /// With the machine that runs it: a ReponseRecherche.
  int32_t nChercheProcedureEtVM(const char* pszNom, uint32_t nSelecteur, STRechercheProcedure& stRecherche,
                                CVM** ppclVM);
  /// A reference to the procedure, which the host keeps: a new one, or the common one. Null: the error is
  /// set.
  CXObjetEnregistre* pclGetProcedureValeur(const STDesignationProcedure& stDesignation, bool bNouvelle,
                                           CXError* pclErreur);
  STBlocCode* pclChercheBlocCodeContexte(const SCleCode& stCle);
  CContexteVM* pclContexteProjet() const;  // null: a machine without code of its own

  /// The machine, its frames and its children.
  void Visite(CDumpVisitor& visiteur);

  // Errors. After a failure a handler has filled m_clErreur and asks whether to go on as if it had succeeded.
  // When not, it touches neither position nor stack any more: an error handler may have moved this very
  // frame.
  [[nodiscard]] bool __bTraiteErreur(CXError& erreur);
  [[nodiscard]] bool bEchec();  // the same for an error that must not pass as a warning
  template <class... T>
  [[nodiscard]] bool bEchec(uint32_t nErreur, T... inserts) {
    m_clErreur.SetErreur(nErreur, inserts...);
    return bEchec();
  }
  void __AfficheErreurExecution(CXError& erreur);  // of one that no instruction has caused
  /// What a display answers: IAffichageErreurs::Reponse.
  int32_t __AfficheException(const CXError& erreur, bool bOutils, bool bRelance, bool bProcessus);
  void __PropageException(const char* pszMessage);  // null: keeps the message
  /// Sends the frames that run to the handler that takes the exception. Without an error object it is the one
  /// that the thread keeps.
  [[nodiscard]] bool bChercheTraitementException(CXError* pclErreur, CVM** ppclVM);
  void __EntreTraitement();   // handler code begins,
  void __QuitteTraitement();  // or ends
  void EnregistreErreurNonFatale(const CXError& erreur, uint32_t nMot);
  int32_t __TraiteErreurNonFatale();  // 1: make the call again
  void DemandeDebogueurErreur(const CXError& erreur);
  void SetContexteRetenu(CContexteExecution* pclContexte);
  void __RetientContexteErreur();
  void __PositionErreur(CXError& erreur, bool bAvant);  // notes where the machine stands,
  void __CompleteInfoErreur(CXError& erreur);           // in which calls, and when
  void __TextePileAppels(CXSz& szTexte, const char* pszPrefixe);
  CContexteExecution* pclGetContexteProfondeur(int32_t nProfondeur);  // with a reference; null: none

  // The program's own errors and handlers. The value of a handler is what it returns, runs or shows, by kind.
  [[nodiscard]] bool bDeclencheErreur(CXError* pclErreur, uint32_t nErreur, const char* pszMessage);
  [[nodiscard]] bool bChangeTraitementErreur(uint32_t nGenre, SValeurVM* pclValeur, CXError* pclErreur);
  [[nodiscard]] bool __bInstalleTraitement(uint32_t nGenre, SValeurVM* pclValeur);  // of exceptions
  /// Fails visibly where the engine can't do something yet.
  void SignaleAbsence(const char* pszOperation);

  /// What a name in a text designates among the variables that the running code sees, with a reference; null
  /// when there is none. False: a step has failed, and the error is set.
  [[nodiscard]] bool bChercheVariableParNom(const char* pszNom, CElement** ppclElement, uint32_t nOption);

  // Operands of simple handlers; bodies in instructions/Instruction.h.
  Position pPosition() const;
  void SetPosition(Position p);
  template <class T>
  T Operande();
  CContexteExecution& Contexte() const { return *m_stEtat.pclContexte; }

  // Direct handlers go on through this table. It leads back to the run loop while something is to be done
  // between two instructions.
  std::atomic<const TableInstructions*> m_ptabSuite;
  SEtatExecution m_stEtat;
  SValeurVM* m_pLimite = nullptr;  // 50 cells before the end of the committed part
  SValeurVM* m_pBase = nullptr;
  uint32_t m_nPagesRestantes = 0;

  int32_t m_nEtat = kMarche;              // EtatVM
  std::atomic<uint32_t> m_nDemandes = 0;  // DemandeVM
  std::atomic<int32_t> m_nEtatDemande = 0;
  int32_t m_nProfondeur = 0;   // nested runs of the loop
  bool m_bControlePas = true;  // whether the debugger looks at the next instruction
  stParcours m_stParcours = {};
  STReferenceObjet m_stObjetEnAttente;  // left by one instruction for the next

  CXError m_clErreur;
  CXError m_clErreurNonFatale;
  CXError m_clErreurModule;         // handed to every call into a component module
  uint32_t m_nErreurEnAttente = 0;  // a non-fatal error waits for the end of the call
  uint32_t m_nErreurDeclenchee = 0;
  std::shared_ptr<stInfoErreur> m_pstInfoErreur;  // the report that handler code can read

  // Frames that took an error raised elsewhere. Each holds a reference.
  struct SAttente {
    CContexteExecution* pclRetenu = nullptr;  // may take one
    CVM* pclVM = nullptr;                     // that holds the pending frame; null: this one
    CContexteExecution* pclEnAttente = nullptr;
    bool bEnCours = false;
  };
  SAttente m_stException;
  SAttente m_stErreur;

  // Relations; references all of them.
  CVM* m_pclParent;
  CVM* m_pclParentDescripteur;
  CVM* m_pclAutre;
  CXNoeudListe m_clFilles;  // anchor of the children's ring
  CContexteThreadExec* m_pclThread;
  CVM* m_tabAttachees[17] = {};  // children for foreign threads, by their kind; each a reference
  STLienExecution* m_pstLien;
  CContexteExecution* m_pclContexteAlterne = nullptr;  // in which the debugger evaluates
  CContexteExecution* m_pclContexteFenetre = nullptr;  // holds the variables of the window

  SOptionsAppel m_stOptions;
  uint32_t m_nDrapeauxAppel = 0;  // DrapeauExecution
  uint32_t m_nOptions = 0;        // 1 entries take no lock, 2 timers wait
  uint32_t m_nDrapeauxGenre = 0;
  uint32_t m_nMarqueExecution = 0;  // which outside service runs code: 2 to 6
  uint32_t m_nDrapeauxTrace = 1;
  uint32_t m_nGenresEmpiles = 0;
  bool m_bFermeture = false;
  bool m_bDialogue = false;  // an error display holds the machine
  bool m_bRechercheEnCours = false;
  bool m_bLiaisonReference = true;  // 0: code elements get copies for parameters by reference
  std::recursive_mutex m_clVerrou;  // held by every entry from outside

  CXNoeudListe m_tabDifferes[3];  // calls to make, by level
  CXPoolMemoire m_clPoolLocales;  // the values of the frames' variables
  STCacheRecent m_stRecherches;
  CCacheIdentifiants<IObjetModule> m_clIdentifiants;
  CTableVariables m_clVariables;
  CTableVariables* m_pclVariables = &m_clVariables;  // in use: another machine's while its call runs here
  IAppelModuleVM* m_piAppel = this;                  // first of the chain of hooks
  SPorteurTemporaire* m_pstPorteurs = nullptr;       // buffers of the external call that runs
  STInfoAppelFonction* m_pstAppel = nullptr;         // the built-in call that runs
  IObjetCompte* m_tabReferencesModules[8] = {};      // objects that component modules keep here
  void* m_tabBlocsClasse[3] = {};                    // globals of the class that runs

  // The object whose code the machine runs.
  void* m_pclObjetLie = nullptr;
  void* m_tabObjetsLies[5] = {};
  CElement* m_pclElementObjet = nullptr;
  CDescripteurCode* m_pclDescripteur = nullptr;
  CQDCallback* m_pclContexteDonneesLie = nullptr;
  uint32_t m_nDrapeauxLiaison = 0;
  uint32_t m_tabMotsDescripteur[2] = {};
  IFournisseurTraitements* m_piFournisseurTraitements = nullptr;
  void* m_pclLienExterne = nullptr;
  IControleHeberge* m_piControleHeberge = nullptr;
  uint32_t m_nControleHeberge = 0;

  // Call-backs of a program that embeds the engine.
  platform::Ref<CXListeNommee> m_pclRappels;  // for this machine and those of its elements
  SRappel m_stRappel;                         // the one in use
  SRappel m_stRappelCompatible;
  void* m_pCrochetFenetre = nullptr;
  uint32_t m_nDrapeauxCrochet = 0;  // 1: the call-back comes from a tree, 2: told that the object is ready
  CXSz m_szTouche;
  bool m_bToucheEnAttente = false;
  CXSz m_szTexteMemorise;

  // What component modules call.
#include "interpreter/VMOperations.def"

  SValeurVM* pclNouvelleValeur() override;
  void LibereValeur(SValeurVM* pclValeur) override;
  CTableau* pclNouveauTableau(uint16_t wType, uint32_t nDimensions, const int32_t* pnDimensions) override;
  uint32_t nGetTailleElementTableau(CTableau* pclTableau) override;
  void* pGetAdresseElement(CTableau* pclTableau, uint32_t nIndices, const int32_t* pnIndices,
                           uint32_t nMot) override;
  int32_t bConvertitValeur(SValeurVM* pclValeur, uint16_t wType) override;
  void* pclGetAllocateurNumerique() override;

  void Detruit(uint32_t nDrapeaux) override;
  void DecritPosition(CXSz* pszTexte) override;

  uint32_t nAppelleSyntaxe(CVM* pclVM, CMaillonParcours* pclAppel) override;
  uint32_t nAppelleSyntaxeObjet(CVM* pclVM, CMaillonParcours* pclAppel) override;
  uint32_t nLitProprieteObjet(CVM* pclVM, CMaillonParcours* pclAppel) override;
  uint32_t nEcritProprieteObjet(CVM* pclVM, CMaillonParcours* pclAppel) override;

 private:
  /// How deep the machine is in entries.
  struct SPoint {
    const SExecution* pstExecution;
    const SEtatContexte* pstSauve;
    int32_t nProfondeur;
  };
  SPoint stGetPoint() const {
    return {m_stEtat.pstExecution, m_stEtat.pstSauve, m_nProfondeur};
  }
  void PrendErreurLevee(const SPoint& stPoint);

  void RendVariableParcours();
  void PrendDemandes();
  bool bContinue(const CContexteExecution& contexte);
  void TermineExecution(CContexteExecution& contexte, const SValeurVM* pEntree, uint32_t nAccepteVide);
  void TermineAppelDirect(CContexteExecution& contexte);
  bool bPeutExecuter(const SValeurVM* pEntree);
  void ExecuteInstructions(CContexteExecution& contexte);
  void ExecuteAvecDebogueur(CContexteExecution& contexte, IDialogueDBG& dialogue);

  bool bAppelsDifferes() const {
    return m_tabDifferes[0].pclSuivant() != &m_tabDifferes[0];
  }
  int32_t nTermineAppel(int32_t nReponse, uint32_t nErreurEnAttente, bool bResultat, uint32_t nDrapeaux);
  void ConclutAppelDirect(uint32_t nArguments, bool bFait, uint32_t nErreurEnAttente, uint32_t nDrapeaux);
  void TraiteErreurLaissee(uint32_t nErreurEnAttente, int32_t nReponse, uint32_t nDrapeaux);
  int32_t nPrepareAppel(STBlocCode* pstBloc, bool bResultat, uint32_t nDrapeaux,
                        CContexteExecution** ppclContexte);
  int32_t nExecuteContexte(const STReferenceObjet* pstObjet, CContexteExecution& contexte,
                           uint32_t nArguments, bool bResultat, SValeurVM& resultat, void* pclArgument1,
                           void* pclArgument2);
  int32_t __nExecuteProcedureContexte(const STReferenceObjet* pstObjet, STBlocCode* pstBloc,
                                      uint32_t nArguments, bool bResultat, uint32_t nDrapeaux);
  int32_t __nExecuteProcedureFenetre(CVM& cible, const STReferenceObjet* pstObjet, STBlocCode* pstBloc,
                                     uint32_t nArguments, bool bResultat, uint32_t nDrapeaux);
  int32_t nAppelleAilleurs(CVM& cible, const STReferenceObjet* pstObjet, STBlocCode* pstBloc,
                           uint32_t nArguments, bool bResultat, uint32_t nDrapeaux);
  [[nodiscard]] bool __bLieInstanceContexteBase(const STReferenceObjet& stObjet);
  void LivreResultatExterne(SValeurVM& valeur);

  int32_t nExecuteCle(const SOptionsAppel& stOptions, const SCleCode& stCle, CInstanceClasse* pclInstance,
                      void* pclObjet, void* pclArgument1, void* pclArgument2, uint32_t nArguments);
  uint32_t nExecuteNatif(CModuleCode& module, const uint8_t* pArguments);
  bool bExecuteAttente(SAttente& stAttente, GenreExecution eGenre,
                       bool (*pfnPositionne)(CContexteExecution&));
  void PrendRappels();

  SEtatContexte* m_pstEtatsLibres = nullptr;  // spare records for saved states
  int32_t m_nReferences = 0;
  uint32_t m_nMarqueValide = 0xFEDCBA98;
  CVM* m_pclSuivante = nullptr;  // in the list of all machines
  CVM* m_pclPrecedente = nullptr;
};
