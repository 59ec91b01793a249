#pragma once

#include <bitset>
#include <cstdint>
#include <memory>
#include <vector>

#include "composites/ReferenceObjet.h"
#include "elements/TableVariables.h"
#include "foundation/records/CacheRecent.h"
#include "interpreter/Parcours.h"
#include "interpreter/threads/ContexteThread.h"
#include "project/code/ModuleCode.h"
#include "project/code/TraitementDeclare.h"

struct STDescripteurTraitement;
struct STraitementInterrompu;

/// Through which others reach the handlers that the running code has declared.
class ITraitementsContexte {
 public:
  virtual void* pTraitements0() { return nullptr; }  // 0
  virtual int32_t nChercheTraitement(const char* pszCle,
                                     IExecutionTraitement** ppiExecution) = 0;  // 1: 0 found, 1 no, 2 none
  virtual IReferenceTraitement* pclDepileTraitement() = 0;  // 2: with the queue's reference
  virtual CContexteExecution* pclGetContexte() = 0;         // 3

 protected:
  ~ITraitementsContexte() = default;
};

/// Why a frame is being left.
enum MarqueSortie : uint32_t {
  kSortieNormale = 0,
  kSortieErreur = 1,        // an outer frame took a non-fatal error
  kSortieException = 2,     // an outer frame took an exception
  kRenvoieApresErreur = 3,  // with the value of the handler
  kRenvoieApresException = 4,
};

/// The frame of one running piece of code: its position, its locals and parameters, its loops and its
/// handlers. Counted: the machine that runs it holds one reference.
class CContexteExecution : public CTableVariables,
                           public ITraitementsContexte,
                           public CDansPool<POOL_CONTEXTE_EXECUTION> {
 public:
  // The operation table goes on behind Detruit.
  void Detruit(uint32_t nDrapeaux) override;
  virtual void pGetDescriptionOrigine(void* pstOrigine);  // 1
  virtual int64_t i64GetIdentifiantObjet();               // 2
  virtual const SCleCode* pGetIdentite();                 // 3
  virtual const char* pszGetNomElement();                 // 4
  virtual const char* pszGetNomComplet();                 // 5
  virtual uint32_t nGetAttribut();                        // 6
  virtual void* pclGetElement();                          // 7: holds the globals of the code
  virtual const char* pszGetNomModule();                  // 8
  virtual uint32_t nGetIdentifiantCode();                 // 9
  virtual void ChargeTableLignes() {}                     // 10: the lines are always there
  virtual void ResynchronisePosition() {}                 // 11: for a frame that runs native code
  virtual uint16_t nGetLigneCourante(int32_t bAvant);     // 12: 0xFFFF: none

  // ITraitementsContexte
  int32_t nChercheTraitement(const char* pszCle, IExecutionTraitement** ppiExecution) override;
  IReferenceTraitement* pclDepileTraitement() override;
  CContexteExecution* pclGetContexte() override { return this; }

  explicit CContexteExecution(CModuleCode& module);
  ~CContexteExecution();

  // Frames of procedures that only calculate are kept for the next call, while one engine thread runs.
  /// Null: there is none, or an argument needs more than to be copied.
  static CContexteExecution* pclReprend(CModuleCode& module, CVM& vm, uint32_t nArguments);
  /// Instead of the last release. False: too much has been done with the frame.
  bool bGarde();
  static void Vide(CModuleCode& module);

  void AddRef() { AjouteReference(m_nReferences); }
  void Release() {
    if (nRetireReference(m_nReferences) == 0) Detruit(1);
  }

  /// Checks the number of arguments, which lie on the machine's stack, and makes locals and parameters.
  [[nodiscard]] bool bPrepareAppel(uint32_t nArguments, bool bListeVariable, bool bDetail);
  /// The external references of the code by index; each is resolved on first use.
  std::vector<CElement*>& ReferencesExternes();

  // Loops: the blocks of the enclosing ones.
  void EmpileSauvegarde(const stParcours& parcours) { Annexes().tabSauvegardes.push_back(parcours); }
  bool bDepileSauvegarde(stParcours& parcours);  // whether more remain
  uint32_t nBoucles() const { return m_pstAnnexes ? m_pstAnnexes->tabSauvegardes.size() : 0; }
  bool bBouclesOuvertes() const { return nBoucles() != 0; }
  stParcours* pstSauvegarde(uint32_t nNiveau);  // 0: of the directly enclosing loop; null beyond the last

  // Protected blocks. The first answers false when the code has no such position.
  [[nodiscard]] bool SauveBlocCourant(uint32_t nPositionReprise, uint32_t nProfondeurPile, bool bRapport);
  uint32_t nRestaureBlocCourant();  // cells that were on the stack when the block began
  /// Where code that follows takes what goes wrong, as the code has noted it.
  struct SReprise {
    const uint8_t* pPosition = nullptr;
    bool bRapport = false;  // the error report is kept for the program
    uint32_t nBoucles = 0;  // that were open when the code noted it
  };
  /// The protected block that runs.
  struct SBloc {
    uint32_t nSauvegardes = 0;     // loops that were open when it began
    uint32_t nProfondeurPile = 0;  // cells on the stack then
    SReprise stReprise;            // of an outer block while an inner one runs
  };
  SBloc& BlocCourant() { return Annexes().stBloc; }
  enum RangReprise { kCasException, kCasErreur, kBlocProtege };
  SReprise& Reprise(RangReprise eRang) { return Annexes().tabReprises[eRang]; }
  /// Where an error has sent the frame: the loops that go on there, and the cells that remain.
  const SBloc& BlocRepris() { return Annexes().stRepris; }
  /// What the frame's handler code handles, while code that it has called handles an error of its own.
  std::shared_ptr<STraitementInterrompu>& TraitementInterrompu() { return Annexes().pstInterrompu; }

  // Where an error or exception sends the frame. Those with a result answer false or 0 where there is no such
  // place.
  void VaAuPremierTraitement(MarqueSortie eSortie);  // the end of the procedure
  bool bVaAuDeuxiemeTraitement();                    // the error case
  bool bVaAuTroisiemeTraitement();                   // the exception case
  /// Into the protected block (0x8102), the error case that it has noted (0x8103), or out of it (0x8104).
  uint32_t nReprendApresErreur();
  bool bNoteInfoErreur();  // whether it has noted an exception case, which then finds the report
  bool bVaALigne(uint16_t wLigne);

  // Handlers declared behind the instruction that has just been read: 1 when there are none, 0 after a
  // failure. Those of an outer instruction wait in the argument until they are put back.
  int32_t nLitDeclarationsTraitements(FileTraitements& tabSauves);
  void RestaureTraitements(FileTraitements& tabSauves) { Annexes().tabTraitements = std::move(tabSauves); }
  CTraitementDeclare* pclPremierTraitement() const {
    return m_pstAnnexes && !m_pstAnnexes->tabTraitements.empty() ? m_pstAnnexes->tabTraitements.front().get()
                                                                 : nullptr;
  }

  // The last ten elements that were found by name; the key says how. Answers carry a reference.
  CElement* pclChercheCacheNom(const char* pszNom, uint32_t nCle);
  void AjouteCacheNom(const char* pszNom, uint32_t nCle, CElement* pclElement);
  STCacheRecent& Recherches() { return Annexes().stRecherches; }

  /// For component modules: names (1, 2, 4), line (3), attribute (5), code identifier (6), identity (7).
  uint32_t nGetInfo(uint32_t nDemande);
  /// The variables that the code shares with other code: of its collection, of its class, or of the machine.
  /// Null: no class runs.
  CTableVariables* pclTableGlobales();

  CModuleCode& Module() const { return *m_pclModule; }
  CVM* pclVM() const { return m_pclVM; }

  /// Up to date whenever something else than a direct handler can look.
  const uint8_t* m_pPosition = nullptr;
  const uint8_t* m_pDebutCode = nullptr;

  CModuleCode* m_pclModule;
  CVM* m_pclVM = nullptr;
  int32_t m_nReferences = 1;

  // The call.
  const SValeurVM* m_pPlancher = nullptr;  // cells below are the caller's
  SValeurVM* m_pclResultat = nullptr;      // result cell of the call; null: none wanted
  uint32_t m_nArguments = 0;
  SValeurVM* m_pclArguments = nullptr;  // the cell behind the last argument
  std::bitset<256> m_tabNonPasses;      // by optional parameter
  uint8_t m_nNonPasseLu = 0;            // the next one that the code asks for
  uint32_t m_nModeLiaison = 1;          // 0: parameters by reference receive copies
  STReferenceObjet m_stObjet;           // the current object of a method
  bool m_bDonneesRemplacees = false;
  CQDCallback* m_pclContexteDonnees = nullptr;  // data-access context to put back afterwards, when replaced
  void* m_pclObjetExecution = nullptr;          // for which an outside caller runs the code

  /// Of a call that its instruction has made without a run of the loop of its own: what that call gives back.
  struct SAppelDirect {
    SValeurVM* pEntree = nullptr;  // null: no such call
    uint32_t nAccepteVide;
    uint32_t nErreurEnAttente;
    uint32_t nDrapeaux;  // DrapeauAppel
  };
  SAppelDirect m_stDirect;

  // Handlers of errors and exceptions; the newest comes first.
  STDescripteurTraitement* m_pstTraitementsErreur = nullptr;
  STDescripteurTraitement* m_pstTraitementsException = nullptr;
  bool m_bDansTraitement = false;
  MarqueSortie m_eSortie = kSortieNormale;
  bool m_bRepriseApresArret = false;

  uint32_t m_nCompte = 0;  // count word and option flag of the extended instruction
  bool m_bOption;

  // The debugger's.
  uint32_t m_nNiveauDebug = 0;  // 0: fast form of the run loop; 1: checking form; above: choose anew
  bool m_bArretLigneSuivante = false;
  bool m_bArretSortie = false;
  uint16_t m_wLigneDepart = 0;

 private:
  struct SNom {
    CXSz szNom;
    uint32_t nCle;
    CElement* pclElement;
  };

  [[nodiscard]] bool bLieParametres();
  [[nodiscard]] bool bLieGlobales();
  void NoteInfo(const SReprise& stReprise);
  bool bVaAuCas(uint32_t nPosition);

  /// What few frames need.
  struct SAnnexes {
    SReprise tabReprises[3];
    SBloc stRepris;
    std::shared_ptr<STraitementInterrompu> pstInterrompu;
    SBloc stBloc;
    std::vector<SBloc> tabBlocs;
    std::vector<stParcours> tabSauvegardes;
    FileTraitements tabTraitements;
    FileTraitements tabTrouves;  // by nChercheTraitement
    std::vector<CElement*> tabReferencesExternes;
    std::vector<SNom> tabNoms;  // the latest use first
    STCacheRecent stRecherches;
  };
  SAnnexes& Annexes() {
    if (!m_pstAnnexes) m_pstAnnexes = std::make_unique<SAnnexes>();
    return *m_pstAnnexes;
  }

  std::unique_ptr<SAnnexes> m_pstAnnexes;
  CContexteExecution* m_pclSuivant = nullptr;  // among those that are kept
  void* m_pclElementProjet = nullptr;
};

/// The innermost frame of that code among those that the machine runs or has suspended; null: none.
CContexteExecution* pclChercheContexte(const CVM& vm, const CModuleCode& module);
