#pragma once

#include <memory>
#include <vector>

#include "composites/ReferenceObjet.h"
#include "elements/TableVariables.h"
#include "foundation/records/CacheRecent.h"
#include "interpreter/ContexteThread.h"
#include "interpreter/Parcours.h"
#include "project/ModuleCode.h"

class CTraitementDeclare;
struct STDescripteurTraitement;
struct STLienExecution;

/// Through which the error processing reaches the handlers that the running code has declared.
class ITraitementsContexte {
 public:
  virtual void* pTraitements0() { return nullptr; }  // 0
  virtual int32_t nChercheTraitement(const char* pszCle,
                                     void** ppiExecution) = 0;  // 1: 0 found, 1 no, 2 none
  virtual void* pclDepileTraitement() = 0;                      // 2
  virtual CContexteExecution* pclGetContexte() = 0;             // 3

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
  virtual void ChargeTableLignes();                       // 10
  virtual void ResynchronisePosition();                   // 11: of a frame that runs native code
  virtual uint16_t nGetLigneCourante(int32_t bAvant);     // 12: 0xFFFF: none

  // ITraitementsContexte
  int32_t nChercheTraitement(const char* pszCle, void** ppiExecution) override;
  void* pclDepileTraitement() override;
  CContexteExecution* pclGetContexte() override { return this; }

  explicit CContexteExecution(CModuleCode& module);
  ~CContexteExecution();

  void AddRef();
  void Release();

  /// Checks the number of arguments, which lie on the machine's stack, and makes locals and parameters.
  [[nodiscard]] bool bPrepareAppel(uint32_t nArguments, bool bListeVariable, bool bDetail,
                                   STLienExecution* pstLien);
  [[nodiscard]] bool bAlloueReferencesExternes();

  // Loops: the blocks of the enclosing ones.
  void EmpileSauvegarde(const stParcours& parcours);
  bool bDepileSauvegarde(stParcours& parcours);  // whether more remain
  bool bBouclesOuvertes() const { return m_nSauvegardes != 0; }
  stParcours* pstSauvegarde(uint32_t nNiveau);  // 0: of the directly enclosing loop; null beyond the last

  // Protected blocks.
  void SauveBlocCourant(uint32_t nPositionReprise, uint32_t nProfondeurPile, bool bRapport);
  uint32_t nRestaureBlocCourant();

  // Where an error or exception sends the frame. The first three answer false where the code has no such
  // place.
  bool bVaAuDeuxiemeTraitement();
  bool bVaAuTroisiemeTraitement();
  bool bVaALigne(uint16_t wLigne);
  void VaAuPremierTraitementErreur();
  void VaAuPremierTraitementException();
  uint32_t nReprendApresErreur();  // 0x8102 to 0x8104, or 0
  bool bNoteInfoErreur();

  // Handlers declared by the code.
  int32_t nLitDeclarationsTraitements(std::vector<CTraitementDeclare*>& tabSauves);
  void RestaureTraitements(std::vector<CTraitementDeclare*>& tabSauves);

  CModuleCode& Module() const { return *m_pclModule; }
  CVM* pclVM() const { return m_pclVM; }

  /// Up to date whenever something else than a direct handler can look.
  const uint8_t* m_pPosition = nullptr;
  const uint8_t* m_pDebutCode = nullptr;

  CModuleCode* m_pclModule;
  CVM* m_pclVM = nullptr;
  int32_t m_nReferences = 1;

  // The call.
  SValeurVM* m_pclResultat = nullptr;  // result cell of the call; null: none wanted
  uint32_t m_nArguments = 0;
  SValeurVM* m_pclArguments = nullptr;                 // the cell behind the last argument
  std::unique_ptr<uint32_t[]> m_ptabNonPasses;         // by optional parameter: 1 = not passed
  uint32_t m_nNonPasseLu = 0;                          // the next one that the code asks for
  CContexteExecution* m_pclContexteDefauts = nullptr;  // where default values are evaluated
  uint32_t m_nModeLiaison = 1;                         // 0: parameters by reference receive copies
  STReferenceObjet m_stObjet;                          // the current object of a method
  void* m_pclContexteDonnees = nullptr;                // data-access context to put back afterwards
  void* m_pclObjetExecution = nullptr;                 // for which an outside caller runs the code

  // Handlers of errors and exceptions; the newest comes first.
  struct SReprise {
    const uint8_t* pPosition = nullptr;
    bool bRapport = false;  // the error report is kept for the program
  };
  SReprise m_tabReprises[3];  // exception case, error case, protected block
  STDescripteurTraitement* m_pstTraitementsErreur = nullptr;
  STDescripteurTraitement* m_pstTraitementsException = nullptr;
  bool m_bDansTraitement = false;
  MarqueSortie m_eSortie = kSortieNormale;
  bool m_bRepriseApresArret = false;

  /// The protected block that runs.
  struct SBloc {
    uint32_t nSauvegardes = 0;     // loops that were open when it began
    uint32_t nProfondeurPile = 0;  // cells on the stack then
  };
  SBloc m_stBloc;
  std::vector<SBloc> m_tabBlocs;

  STCacheRecent m_stRecherches;
  std::vector<CElement*> m_tabReferencesExternes;  // by index; each resolved on first use
  void* m_pclDifferes = nullptr;                   // calls to make when the frame ends
  uint32_t m_nCompte = 0;                          // count word and option flag of the extended instruction
  bool m_bOption = false;

  // The debugger's.
  uint32_t m_nNiveauDebug = 0;  // 0: fast form of the run loop; 1: checking form; above: choose anew
  bool m_bArretLigneSuivante = false;
  bool m_bArretSortie = false;
  uint16_t m_wLigneDepart = 0;

 private:
  struct SBlocSauve;

  SBlocSauve* m_pstSauvegardes = nullptr;
  uint32_t m_nSauvegardes = 0;
  std::vector<CTraitementDeclare*> m_tabDeclares;  // in the order of their declaration
  void* m_pclElementProjet = nullptr;
  CContexteExecution* m_pclSuivant = nullptr;  // in the list of all frames
  CContexteExecution* m_pclPrecedent = nullptr;
};
