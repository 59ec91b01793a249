/*
 * Runs the code of one frame. __Execute notes the stack level, checks that the run may start, lets
 * ExecuteInstructions work and has TermineExecution put stack and state back. The run loop
 * executes stretches of instructions until the state is no longer the running one or a request is
 * pending, and bContinue decides between two stretches whether to go on. Requests arrive as bits
 * in m_nDemandes, together with a swap of m_ptabSuite for a table whose entries lead back to the
 * loop. Under a debugger the same table brings control back after each instruction.
 */
#include "foundation/Partage.h"
#include "instructions/Instruction.h"
#include "interpreter/Diagnostics.h"
#include "interpreter/VM.h"
#include "interpreter/errors/Traitement.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "interpreter/threads/GestionnaireThreads.h"

namespace {

constexpr uint8_t kPointArret = 76;
constexpr uint16_t kSansLigne = 0xFFFF;

/// Takes the place of every opcode while the run loop wants to see each instruction.
[[gnu::regparm(2)]] Position Retour(CVM&, Position p) {
  // A handler is entered with the position after its opcode, so one back is the opcode that has
  // not run yet, and the loop resumes exactly there.
  return p - 1;
}
constinit const TableInstructions gtabRetour = [] {
  TableInstructions tab{};
  for (auto& pfn : tab) pfn = Retour;
  return tab;
}();

// Releases the code lock on every way out of __Execute, an exception included.
struct VerrouCode {
  stVerrouThread* const pst;  // null: none was taken
  ~VerrouCode() {
    if (pst) LibereVerrou(*pst);
  }
};

/// Step over: the frame has reached another line.
bool bArretLigneSuivante(CContexteExecution& contexte) {
  if (!contexte.m_bArretLigneSuivante) return false;
  const uint16_t wLigne = contexte.nGetLigneCourante(false);
  // Neither 0 nor 0xFFFF counts as a line, so a step does not stop on code that has no line of its
  // own.
  return wLigne > 0 && wLigne != kSansLigne && wLigne != contexte.m_wLigneDepart;
}

}  // namespace

void CVM::SetEtatExecution(int32_t nEtat) {
  m_nEtat = nEtat;
  // With the mark gone, bContinue will not turn a later stop into a running state unless the mark
  // is set again.
  if (nEtat >= kFinContexte && m_stEtat.pclContexte) m_stEtat.pclContexte->m_bRepriseApresArret = false;
}

void CVM::PosteDemande(uint32_t nDemandes) {
  // The bits go in before the table is swapped: a loop that comes back through gtabRetour must
  // find the reason, or it would install its fast table again and run on.
  m_nDemandes |= nDemandes;
  m_ptabSuite = &gtabRetour;
}

void CVM::DemandeEtat(int32_t nEtat) {
  // A machine without a thread, or one asked from its own thread, changes state at once; otherwise
  // the state is only posted and its run loop takes it up.
  if (!m_pclThread || m_pclThread->bThreadCourant()) return SetEtatExecution(nEtat);
  int32_t nDemande = m_nEtatDemande;
  // Keeps the highest state asked for: with 3 pending, a request for 2 changes nothing. A failed
  // exchange reloads nDemande, so the comparison is made anew.
  while (nEtat > nDemande && !m_nEtatDemande.compare_exchange_weak(nDemande, nEtat)) {
  }
  PosteDemande(kDemandeEtat);
}

void CVM::PrendDemandes() {
  if (!m_nDemandes.load(std::memory_order_relaxed)) return;
  // All bits are taken at once and before the state is read: a request that comes in between sets
  // its bit again and is seen next time.
  const uint32_t nDemandes = m_nDemandes.exchange(0);
  if (nDemandes & kDemandeEtat) EleveEtatExecution(m_nEtatDemande.exchange(0));
  if (nDemandes & kDemandeThread && platform::check() == platform::Order::kEnd) EleveEtatExecution(kArret);
}

/// Between two stretches of instructions: whether the run goes on, in the frame itself or in one that a call
/// instruction has put before it.
bool CVM::bContinue(const CContexteExecution& contexte) {
  PrendDemandes();
  for (;;) {
    CContexteExecution& courant = Contexte();
    if ((m_nEtat == kVersAutreVM || m_nEtat == kArret) && courant.m_bRepriseApresArret) {
      SetEtatExecution(kMarche);
    }
    if (bMarche()) return true;
    if (&courant == &contexte) return false;
    // The frame in front has ended but is not the one this run was started for, so it is closed
    // and the frame below it is judged in the next turn.
    TermineAppelDirect(courant);
  }
}

bool CVM::bPeutExecuter(const SValeurVM* pEntree) {
  const platform::Order eOrdre = platform::check();
  if (eOrdre == platform::Order::kEnd) {
    SetEtatExecution(kArret);
    return false;
  }
  const bool bTropProfond = m_nProfondeur > kProfondeurMaximale || eOrdre == platform::Order::kStackExhausted;
  // The stack grows by a page only when the entry level has reached the limit, and not at all when
  // the calls are nested too deep.
  if (!bTropProfond && (pEntree < m_pLimite || __nAgranditPile(1) == 0)) [[likely]]
    return true;
  m_clErreur.SetErreur(1058);
  m_clErreur.AjouteInfoDev("%1, %2!d!", "vm", 978);
  if (bTropProfond) m_clErreur.AjouteInfoDevTexte("LIMITE_NB_MAX_APPEL_PROCEDURE");
  static_cast<void>(__bTraiteErreur(m_clErreur));
  return false;
}

void CVM::__Execute(void* pclArgument1, void* pclArgument2, void* pCrochet) {
  CContexteExecution& contexte = Contexte();
  if (gbMultithread) QuitteMultithread();
  CModuleCode& module = contexte.Module();
  const VerrouCode verrou{gbMultithread && bAttendVerrouCode(*this, module) ? &module.m_stVerrou : nullptr};
  void* const pSuivi = gpiDiagnostics ? gpiDiagnostics->__NotifieDebutExecution(*this, pCrochet) : nullptr;
  m_stEtat.pclArgument1 = pclArgument1;
  m_stEtat.pclArgument2 = pclArgument2;
  if (pclArgument1) contexte.m_pclObjetExecution = pclArgument1;
  SValeurVM* const pEntree = pSommet();
  // RemonteAuPlancher fills the stack up to this level if the code takes off more than it has put
  // on.
  contexte.m_pPlancher = pEntree;
  // The flag is taken off while the code runs, so that nested calls do not see it;
  // TermineExecution gives it back.
  const uint32_t nAccepteVide = m_nDrapeauxAppel & kAccepteVide;
  m_nDrapeauxAppel &= ~kAccepteVide;

  if (bPeutExecuter(pEntree)) {
    ++m_nProfondeur;
    ExecuteInstructions(contexte);
    --m_nProfondeur;
    --contexte.m_pPosition;  // on the instruction that ended it
  }
  TermineExecution(contexte, pEntree, nAccepteVide);
  if (pSuivi) gpiDiagnostics->__NotifieFinExecution(*this, pSuivi);
}

/// The frame still stands: what ends with it can be code of the program.
void CVM::TermineExecution(CContexteExecution& contexte, const SValeurVM* pEntree, uint32_t nAccepteVide) {
  // This state ends one frame only, so the caller goes on. Other states stay and reach the
  // caller's loop too.
  if (m_nEtat == kFinContexte) SetEtatExecution(kMarche);
  if (m_pclThread && m_pclThread->m_stArret.pclContexteTraitement == &contexte) __QuitteTraitement();
  m_nDrapeauxAppel |= nAccepteVide;
  if (contexte.bBouclesOuvertes()) TermineParcoursContexte();
  contexte.LibereInstances(*this);
  // The stack leaves at its entry level: entered with 5 cells, a run that ends with 8 drops three,
  // one that ends with 3 is moved up by two.
  if (pSommet() < pEntree) RemonteAuPlancher();
  while (pSommet() > pEntree) Depile();
}

void CVM::ExecuteInstructions(CContexteExecution& contexte) {
  m_stEtat.nVersionCode = contexte.Module().nVersion();
  const TableInstructions& tab = m_stEtat.nVersionCode > 102 ? gtabInstructionsV8 : gtabInstructionsV7;
  m_stEtat.ptabInstructions = &tab;
  const TableInstructions* const ptabSuite = m_ptabSuite.load(std::memory_order_relaxed);
  const bool bDemandeAutour = m_nProfondeur > 1 && m_nDemandes.load(std::memory_order_relaxed);
  const SPoint stPoint = stGetPoint();
  bool bLevee = false;
  for (;;) {
    try {
      // Processed here and not in the catch block, so that an exception thrown by the processing
      // is caught as well.
      if (bLevee) static_cast<void>(__bTraiteErreur(m_clErreur));
      bLevee = false;
      if (!bContinue(contexte)) break;
      IDialogueDBG* const piDialogue = gpiDiagnostics ? gpiDiagnostics->pclGetDialogueDBG(*this) : nullptr;
      if (piDialogue) [[unlikely]] {
        ExecuteAvecDebogueur(Contexte(), *piDialogue);
        continue;
      }
      Contexte().m_nNiveauDebug = 0;
      // A request posted since bContinue may lose its table here, but its bit was set first and
      // the loop condition below sees it.
      if (m_ptabSuite.load(std::memory_order_relaxed) != &tab) m_ptabSuite = &tab;
      Position p = pPosition();
      while (bMarche() && !m_nDemandes.load(std::memory_order_relaxed)) p = tab[*p](*this, p + 1);
      SetPosition(p);
    } catch (...) {
      PrendErreurLevee(stPoint);
      if (bLevee) SetEtatExecution(kArret);  // its processing has thrown too
      // The first exception has its error processed in the next turn; one thrown by that
      // processing clears the flag and is not processed again.
      bLevee = !bLevee;
    }
  }
  if (m_ptabSuite.load(std::memory_order_relaxed) != ptabSuite) m_ptabSuite = ptabSuite;
  // The run around this one was to look for what has been taken up here, and needs its fast table again.
  if (bDemandeAutour) __DemandeReprise();
}

/// Every instruction comes back here, where the debugger may hold the thread.
void CVM::ExecuteAvecDebogueur(CContexteExecution& contexte, IDialogueDBG& dialogue) {
  const TableInstructions& tab = *m_stEtat.ptabInstructions;
  m_ptabSuite = &gtabRetour;
  contexte.m_nNiveauDebug = 1;
  if (bArretLigneSuivante(contexte) || dialogue.bArretEntree(m_pclThread)) __DemandeDebogueur(0);
  m_bControlePas = true;
  while (bMarche() && !m_nDemandes.load(std::memory_order_relaxed)) {
    if (dialogue.bEspionsActifs() && !dialogue.bVerifieEspions(*this)) __AfficheErreurExecution(m_clErreur);
    if (m_bControlePas && *contexte.m_pPosition != kPointArret &&
        (bArretLigneSuivante(contexte) || dialogue.bArretInstruction(m_pclThread))) {
      __DemandeDebogueur(0);
    }
    // An instruction that clears this flag suppresses the step test before the next instruction,
    // and only there.
    m_bControlePas = true;
    // Read from the frame after the debugger calls, so a position changed there is the one that
    // runs.
    const Position p = contexte.m_pPosition;
    contexte.m_pPosition = tab[*p](*this, p + 1);
  }
  if (!bMarche() && contexte.m_bArretSortie) dialogue.DemandeArretGeneral();
}

void CVM::__DemandeDebogueur(uint32_t nRaison) {
  IDialogueDBG* const piDialogue = gpiDiagnostics ? gpiDiagnostics->pclGetDialogueDBG(*this) : nullptr;
  if (piDialogue && !piDialogue->nTraiteArret(m_pclThread, nRaison, -1, 1)) {
    __AfficheErreurExecution(piDialogue->Erreur());
  }
}
