// Code that the host and component modules have a machine run: by its key, its name, a reference to it, for a
// timer; and what they ask about code.

#include "interpreter/calls/CodeExterne.h"
#include "foundation/records/ObjetEnregistre.h"
#include "host/Application.h"
#include "host/Timers.h"
#include "interpreter/EntreeVM.h"
#include "interpreter/calls/AppelsAutomatiques.h"
#include "interpreter/calls/RechercheProcedure.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "interpreter/threads/GestionnaireThreads.h"
#include "project/code/ContexteExecution.h"
#include "project/contexts/ContexteVM.h"

namespace {

/// Which service runs code of a machine: CVM::m_nMarqueExecution.
enum Service : uint32_t { kCode = 2, kTimer, kHote, kNom, kReference };

// Compared directly with what __nExecuteCode answers, so the values have to stay in step with it.
// kSansCode is not a failure: there was simply nothing to run.
enum Reponse : int32_t { kFait, kSansCode, kErreur };

// Puts a value in place for the length of a scope and the former one back on each way out, early
// returns included. T is deduced from both constructor arguments, which must therefore have
// exactly the same type; hence uint32_t{kTimer} and 1u at the uses.
template <class T>
class Remplace {
 public:
  Remplace(T& place, T valeur) : m_place(place), m_avant(std::exchange(place, valeur)) {}
  ~Remplace() { m_place = m_avant; }
  Remplace(const Remplace&) = delete;
  Remplace& operator=(const Remplace&) = delete;

 private:
  T& m_place;
  const T m_avant;
};

SCleCode Cle(uint32_t nObjetBas, uint32_t nObjetHaut, uint32_t nCode) {
  // Widened before the shift, since a 32-bit value cannot be shifted by 32. High 1 and low 2 give
  // 0x0000000100000002.
  return {uint64_t{nObjetHaut} << 32 | nObjetBas, nCode};
}

/// Hands the error of the run to the caller. Without an error object it is shown.
bool bConclut(CVM& vm, int32_t nReponse, CXError* pclErreur, int32_t* pbExecute) {
  // Tells code that ran from code that does not exist; the return value is true for both.
  if (pbExecute) *pbExecute = nReponse == kFait;
  if (nReponse == kErreur) {
    if (!pclErreur) {
      if (vm.m_clErreur.bErreur()) vm.__AfficheErreurExecution(vm.m_clErreur);
    } else if (pclErreur != &vm.m_clErreur) {
      pclErreur->Copie(vm.m_clErreur);
    }
  }
  return nReponse == kFait || nReponse == kSansCode;
}

bool bExecuteCle(CVM& vm, Service eService, const SOptionsAppel& stOptions, const SCleCode& stCle,
                 void* pArgument, CXError* pclErreur, uint32_t nArguments, int32_t* pbExecute) {
  constexpr uint32_t kCodeInitialisation = 2, kCodeFinInitialisation = 34;
  const Remplace marque(vm.m_nMarqueExecution, uint32_t{eService});
  const int32_t nReponse =
      vm.__nExecuteCode(stOptions, stCle, nullptr, nullptr, pArgument, pArgument, nArguments, 0);
  if (!bConclut(vm, nReponse, pclErreur, pbExecute)) return false;
  // Reached after kSansCode as well: an element without such code also passes this stage.
  if (stCle.nCode == kCodeFinInitialisation && gpclApplication) gpclApplication->m_bFinInitialisation = true;
  if (stCle.nCode == kCodeInitialisation && vm.m_piFournisseurTraitements) {
    vm.m_piFournisseurTraitements->SignaleCode2();
  }
  return true;
}

void* pArgumentCode(const CVM& vm, const SOptionsAppel& stOptions) {
  // An object named in the options goes before the argument of the code that is running now.
  return stOptions.pclObjet ? stOptions.pclObjet : vm.m_stEtat.pclArgument1;
}

/// Where a block's code really is: another one may stand in for it.
STBlocCode* pclSuitRedirection(CVM& vm, STBlocCode* pstBloc) {
  for (int i = 0; pstBloc && pstBloc->nDrapeaux & kBlocRedirige && pstBloc->stRedirection.nObjet; ++i) {
    // Sixteen redirections are followed; a seventeenth gives null, just as a redirection to an
    // unknown key does.
    if (i == 16) return nullptr;  // in a circle
    pstBloc = vm.pclChercheBlocCodeContexte(pstBloc->stRedirection);
  }
  return pstBloc;
}

}  // namespace

int32_t CVM::bExecuteCode(uint32_t nObjetBas, uint32_t nObjetHaut, uint32_t nCode, CXError* pclErreur,
                          uint32_t nArguments, int32_t* pbExecute) {
  // Taken and cleared in one step: the options hold for this call alone, and calls made by the
  // code that runs do not inherit them.
  const SOptionsAppel stOptions = std::exchange(m_stOptions, {});
  return bExecuteCle(*this, kCode, stOptions, Cle(nObjetBas, nObjetHaut, nCode),
                     pArgumentCode(*this, stOptions), pclErreur, nArguments, pbExecute);
}

int32_t CVM::bExecuteCodeHote(uint32_t nObjetBas, uint32_t nObjetHaut, uint32_t nCode, CXError* pclErreur,
                              uint32_t nArguments, int32_t* pbExecute) {
  // The mode is 1 while the code runs and returns to its former value afterwards, so nested calls
  // from the host restore each other correctly. gpclApplication must exist.
  const Remplace mode(gpclApplication->m_nModeHote, 1u);
  const SOptionsAppel stOptions = std::exchange(m_stOptions, {});
  return bExecuteCle(*this, kHote, stOptions, Cle(nObjetBas, nObjetHaut, nCode),
                     pArgumentCode(*this, stOptions), pclErreur, nArguments, pbExecute);
}

uint32_t CVM::nGetModeHote() {
  return gpclApplication->m_nModeHote;
}
uint32_t CVM::nEchangeModeHote(uint32_t nMode) {
  return std::exchange(gpclApplication->m_nModeHote, nMode);
}

int32_t CVM::bExecuteTimer(void* pTimer, CXError* pclErreur, uint32_t nArguments, int32_t* pbExecute) {
  const SOptionsAppel stOptions = std::exchange(m_stOptions, {});
  const bool bAttend =
      m_nOptions & 2 || (m_pclThread && m_pclThread->m_nEtat == CContexteThreadExec::kAttend);
  STTimer stTimer;
  // While the machine waits, the timer is not even taken.
  if (!bAttend) stTimer = stPrendTimer(*static_cast<const STTimer*>(pTimer), *this);
  // Owns the record from here on, so each return below frees it, and it outlives the run that uses
  // its fields.
  const std::unique_ptr<CXObjetEnregistre, LibereObjetEnregistre> pstProcedure(stTimer.pstProcedure);
  if (!pstProcedure) {
    Depile(nArguments);
    return bConclut(*this, kSansCode, pclErreur, pbExecute);
  }
  if (pstProcedure->m_nArguments) {
    // The recorded arguments go on top of those already there: one passed and two recorded make
    // three. If they cannot be pushed, only the passed ones are left to pop.
    if (!nEmpileArgumentsDifferes(*this, *pstProcedure)) {
      Depile(nArguments);
      return bConclut(*this, kErreur, pclErreur, pbExecute);
    }
    nArguments += pstProcedure->m_nArguments;
  }
  // Ended before its code runs. The run needs only stTimer, which is a copy, and the record owned
  // above.
  if (stTimer.nDrapeaux & kTimerUneFois) FinTimer(stTimer.nNumero);
  const ReferenceVM reference(*this);
  const Remplace marque(m_nMarqueExecution, uint32_t{kTimer});
  const int32_t nReponse =
      __nExecuteCode(stOptions, {pstProcedure->m_nObjet, pstProcedure->m_nCode}, pstProcedure->m_pclInstance,
                     &stTimer, nullptr, pstProcedure->m_pArgumentExecution, nArguments, 0);
  return bConclut(*this, nReponse, pclErreur, pbExecute);
}

int32_t CVM::bExecuteRefProcedure(CXObjetEnregistre* pstReference, STReferenceObjet*, uint32_t nArguments,
                                  CXError* pclErreur, int32_t* pbExecute) {
  const SOptionsAppel stOptions = std::exchange(m_stOptions, {});
  // Without a reference there is no code, which counts as success; the arguments still have to go.
  if (!pstReference) {
    Depile(nArguments);
    return bConclut(*this, kSansCode, pclErreur, pbExecute);
  }
  const auto [pArgument1, pArgument2] = ArgumentsExecution(*this, stOptions, *pstReference);
  const ReferenceVM reference(*this);
  const Remplace marque(m_nMarqueExecution, uint32_t{kReference});
  const int32_t nReponse =
      __nExecuteCode(stOptions, {pstReference->m_nObjet, pstReference->m_nCode}, pstReference->m_pclInstance,
                     nullptr, pArgument1, pArgument2, nArguments, 0);
  if (!bConclut(*this, nReponse, pclErreur, pbExecute)) return false;
  if (nReponse != kFait || !m_pclThread) return true;
  // An error on its way to a handler of an outer machine.
  const SFicheArret& stArret = m_pclThread->m_stArret;
  // The run itself answered kFait, yet one of these three states turns the result into false with
  // the error of the thread's record. *pbExecute keeps saying that the code ran.
  if (stArret.nEtat != SFicheArret::kVersTraitement && stArret.nEtat != SFicheArret::kVersBloc &&
      stArret.nEtat != SFicheArret::kNonTraitee) {
    return true;
  }
  if (pclErreur) pclErreur->Copie(stArret.clErreur);
  return false;
}

int32_t CVM::bExecuteProcedureNommee(const char* pszNom, uint32_t, CXError* pclErreur, uint32_t nArguments,
                                     int32_t* pbExecute) {
  const SOptionsAppel stOptions = std::exchange(m_stOptions, {});
  const Remplace mode(gpclApplication->m_nModeHote, 1u);
  STRechercheProcedure stRecherche(pszNom);
  CVM* pclCible = nullptr;
  if (nChercheProcedureEtVM(pszNom, kContexteProjet, stRecherche, &pclCible) != kTrouvee) {
    Depile(nArguments);
    return bConclut(*this, kErreur, pclErreur, pbExecute);
  }
  STBlocCode& bloc = *stRecherche.pstBloc;
  // Being found is not enough: a block without this flag cannot be called by name, and the caller
  // gets error 1140.
  if (!(bloc.nDrapeaux & kBlocAppelable)) {
    m_clErreur.SetErreur(1140, pszNom);
    Depile(nArguments);
    return bConclut(*this, kErreur, pclErreur, pbExecute);
  }
  // Within the same project the code runs on this machine, even if the search named another one.
  CVM& cible = pclCible->pclContexteProjet() == pclContexteProjet() ? *this : *pclCible;
  // A refused move has left the cells here, so they are popped here; the error is on the target.
  // After a successful move they belong to the target.
  if (&cible != this && !bDeplaceCellules(*this, cible, nArguments)) {
    Depile(nArguments);
    return bConclut(cible, kErreur, pclErreur, pbExecute);
  }
  return bExecuteCle(cible, kNom, stOptions, bloc.stCle, pArgumentCode(cible, stOptions), pclErreur,
                     nArguments, pbExecute);
}

bool bDeplaceCellules(CVM& source, CVM& cible, uint32_t nCellules) {
  // Room is made first, so false means that not one cell has moved.
  if (cible.__nReserveCellules(nCellules)) return false;
  // The deepest of the cells, so that they arrive in the same order. With three cells it is the
  // one three below the top.
  SValeurVM* const pPremiere = source.pSommet() - nCellules;
  for (uint32_t i = 0; i < nCellules; ++i) {
    SValeurVM::Deplace(*cible.pSommet(), pPremiere[i]);
    cible.Empile();
  }
  // The contents have already gone to the target; only the places remain to be given up, once all
  // cells are across.
  for (uint32_t i = 0; i < nCellules; ++i) source.Retire();
  return true;
}

// What is known about code

int32_t CVM::bExisteCode(uint32_t nObjetBas, uint32_t nObjetHaut, uint32_t nCode) {
  STBlocCode* const pstBloc =
      pclSuitRedirection(*this, pclChercheBlocCodeContexte(Cle(nObjetBas, nObjetHaut, nCode)));
  CModuleCode* pclModule = nullptr;
  // Success hands over a reference to the module, which is not needed here and must be released.
  if (!pstBloc || nGetCodeElement(pstBloc, &pclModule, nullptr) != kCodeTrouve) return false;
  pclModule->Release();
  return true;
}

int32_t CVM::bCodeMarque(uint32_t nObjetBas, uint32_t nObjetHaut, uint32_t nCode) {
  const STBlocCode* const pstBloc = pclChercheBlocCodeContexte(Cle(nObjetBas, nObjetHaut, nCode));
  // The bare flag bit, not 1: test it against zero.
  return pstBloc ? pstBloc->nDrapeaux & kBlocAppelable : 0;
}

void* CVM::pGetDonneesCode(uint32_t nObjetBas, uint32_t nObjetHaut, uint32_t nCode) {
  STBlocCode* pstBloc = pclChercheBlocCodeContexte(Cle(nObjetBas, nObjetHaut, nCode));
  // Data of the block itself goes first; the redirection is followed only when it has none. The
  // pointer leads into the block's own table and is not the caller's to free.
  if (pstBloc && pstBloc->tabSupplement.empty()) pstBloc = pclSuitRedirection(*this, pstBloc);
  return pstBloc && !pstBloc->tabSupplement.empty() ? pstBloc->tabSupplement.data() : nullptr;
}

void* CVM::pclGetCodeCle(uint32_t nObjetBas, uint32_t nObjetHaut, uint32_t nCode, CXError* pclErreur) {
  STBlocCode* const pstBloc = pclChercheBlocCodeContexte(Cle(nObjetBas, nObjetHaut, nCode));
  CModuleCode* pclModule = nullptr;
  // Only invalid code gives null. A key without a block, or a block without code, gives a handle
  // with no module, whose questions answer 0.
  if (pstBloc && nGetCodeElement(pstBloc, &pclModule, pclErreur) == kCodeInvalide) return nullptr;
  auto* const pclPoignee = new (std::nothrow) CPoigneeCode(pclModule);
  // The handle takes over the module's reference and releases it when it is destroyed. If the
  // handle could not be allocated, that has to happen here.
  if (!pclPoignee && pclModule) pclModule->Release();
  return pclPoignee;
}

CPoigneeCode::~CPoigneeCode() {
  if (m_pclModule) m_pclModule->Release();
}
void CPoigneeCode::Detruit(uint32_t nDrapeaux) {
  DetruitObjet(this, nDrapeaux);
}
uint32_t CPoigneeCode::nParametresMinimum() {
  return m_pclModule ? m_pclModule->nParametresMinimum() : 0;
}
uint32_t CPoigneeCode::nParametres() {
  return m_pclModule ? m_pclModule->nParametresMaximum() : 0;
}
uint32_t CPoigneeCode::nDrapeau4() {
  return m_pclModule ? m_pclModule->nGenre() & 4 : 0;
}

// Blocks

bool bExecuteBloc(CVM& vm, STBlocCode& bloc, uint32_t nArguments, const STReferenceObjet* pstObjet,
                  void* pclObjet, void* pclArgument2, bool bListeVariable, SValeurVM* pclResultat) {
  // The caller has already pushed a result cell and nArguments cells above it. They are popped on
  // each path, also when no code is found.
  CContexteExecution* pclContexte = nullptr;
  const ReponseCode eCode = nCreeContexteExecution(&bloc, &pclContexte, &vm.m_clErreur);
  if (!pclContexte) {
    vm.Depile(nArguments + 1);
    // A block without code is a success with no result; any other reason for the missing context
    // is a failure.
    return eCode == kCodeAbsent;
  }
  SValeurVM& resultat = vm.Cellule(nArguments + 1);
  CQDCallback* const pclDonnees = pclObjet ? vm.pclPrendDonnees(nullptr, pclObjet, nullptr) : nullptr;
  CQDCallback* const pclAvant = vm.m_stEtat.pclContexteDonnees;
  // Replaced only when the object supplied data of its own. The former context returns right after
  // the run, before that data is given back.
  if (pclDonnees) vm.m_stEtat.pclContexteDonnees = pclDonnees;
  const bool bFait = vm.__bExecuteContexte(nArguments, pstObjet, *pclContexte, pclObjet, pclArgument2, true,
                                           bListeVariable, &resultat);
  vm.m_stEtat.pclContexteDonnees = pclAvant;
  if (pclDonnees) vm.RendDonnees(pclDonnees);
  vm.Depile(nArguments);
  // Read before the cell is popped. If the code left the cell untyped, *pclResultat keeps its old
  // value.
  if (resultat.stType.wCode && pclResultat) SValeurVM::Remplace(*pclResultat, resultat, &vm);
  vm.Depile();
  return bFait;
}

namespace {

/// False: there is no room, and the error is on the machine.
bool bEmpileAppel(CVM& vm, std::span<const SValeurVM> arguments) {
  // One cell for the result, one for the argument count that bExecuteBlocVM may push afterwards
  // without reserving again.
  if (vm.__nReserveCellules(arguments.size() + 2)) return false;
  // Type 0 marks the result as not yet set, which bExecuteBloc tests at the end.
  vm.EmpileScalaire(0, 0);
  for (const SValeurVM& argument : arguments) {
    *vm.pSommet() = {};
    SValeurVM::Copie(argument, *vm.pSommet());
    vm.Empile();
  }
  return true;
}

}  // namespace

bool bExecuteBlocArguments(CVM& vm, STBlocCode& bloc, const STReferenceObjet* pstObjet,
                           std::span<const SValeurVM> arguments, void* pclObjet, void* pclArgument2,
                           SValeurVM* pclResultat) {
  if (!vm.__EmpileExecution(kExecutionTraitement, &bloc)) return false;
  const ReferenceVM reference(vm);
  // If the frame cannot be pushed the block is not run, and there is nothing to pop; bExecuteBloc
  // clears the frame in the other case.
  const bool bFait = bEmpileAppel(vm, arguments) && bExecuteBloc(vm, bloc, arguments.size(), pstObjet,
                                                                 pclObjet, pclArgument2, false, pclResultat);
  vm.__DepileExecution();
  return bFait;
}

bool bExecuteBlocVM(CVM& vm, CVM& cible, STBlocCode& bloc, const STReferenceObjet* pstObjet,
                    std::span<const SValeurVM> arguments, SValeurVM* pclResultat) {
  // Such blocks take the path of an ordinary procedure call, with the count on top of the
  // arguments and no result asked for, so pclResultat is not written.
  if (nAutomatismes(bloc)) {
    if (!bEmpileAppel(vm, arguments)) return false;
    vm.EmpileScalaire(zqEntier_4, arguments.size());
    return vm.nAppelleProcedure(pstObjet, &bloc, arguments.size(), false, 0) != kAppelErreur;
  }
  // Another thread's machine lends its variables, never itself.
  const bool bAutreThread = cible.m_pclThread != vm.m_pclThread;
  if (bAutreThread && cible.pclContexteProjet() != vm.pclContexteProjet()) {
    vm.m_clErreur.SetErreur(1141);
    return false;
  }
  CVM& execute = bAutreThread ? vm : cible;
  // Has an effect only across threads, when this machine runs the code with the other's variables;
  // otherwise it puts the same pointer back.
  const Remplace variables(execute.m_pclVariables, cible.m_pclVariables);
  if (bExecuteBlocArguments(execute, bloc, pstObjet, arguments, nullptr, nullptr, pclResultat)) return true;
  // Callers look for the error on vm, wherever the code ran.
  if (&execute != &vm) vm.m_clErreur.Copie(execute.m_clErreur);
  return false;
}

bool bExecuteProcedureNomVM(CVM& vm, uint32_t nSelecteur, const char* pszNom,
                            std::span<const SValeurVM> arguments, SValeurVM* pclResultat) {
  STRechercheProcedure stRecherche(pszNom);
  CVM* pclCible = nullptr;
  return vm.nChercheProcedureEtVM(pszNom, nSelecteur, stRecherche, &pclCible) == kTrouvee &&
         bExecuteBlocVM(vm, *pclCible, *stRecherche.pstBloc, nullptr, arguments, pclResultat);
}

namespace {

bool bAppelDelegueIci(CVM& vm, STBlocCode& bloc, void* pclObjet, std::span<SValeurVM> cellules,
                      CXError* pclErreur) {
  if (!vm.__EmpileExecution(kExecutionExterne, &bloc)) return bConclut(vm, kErreur, pclErreur, nullptr);
  const ReferenceVM reference(vm);
  // cellules[0] receives the result and the others are the arguments, so there must be at least
  // one cell.
  const uint32_t nArguments = cellules.size() - 1;
  bool bFait = !vm.__nReserveCellules(nArguments + 2);
  if (bFait) {
    vm.EmpileScalaire(0, 0);
    // The addresses of the cells are pushed, not their values, so the code works on the caller's
    // own cells.
    for (SValeurVM& argument : cellules.subspan(1)) vm.EmpileScalaire(zqAdresseCellule, &argument);
    bFait = bExecuteBloc(vm, bloc, nArguments, nullptr, pclObjet, nullptr, false, &cellules[0]);
  }
  vm.__DepileExecution();
  return bFait || bConclut(vm, kErreur, pclErreur, nullptr);
}

}  // namespace

bool bAppelDelegue(CVM& vm, STBlocCode& bloc, void* pclObjet, std::span<SValeurVM> cellules,
                   CXError* pclErreur) {
  // A machine is used only by its own thread. From another one, the call attaches the current
  // thread and runs on a machine created for this call.
  if (!vm.m_pclThread || vm.m_pclThread->bThreadCourant()) {
    return bAppelDelegueIci(vm, bloc, pclObjet, cellules, pclErreur);
  }
  constexpr uint32_t kGenreDelegue = CGestionnaireThreads::kGenresAttache - 1;
  const uint32_t nThread = platform::thread_id();
  CGestionnaireThreads& gestionnaire = InitGestionnaireThreads();
  CContexteThreadExec* const pclThread = gestionnaire.pclAttacheThread(kGenreDelegue, nThread);
  CVM* const pclVM = pclThread ? pclCreeVMThread(vm, *pclThread) : nullptr;
  if (!pclVM && pclErreur) pclErreur->SetErreur(1063);
  const bool bFait = pclVM && bAppelDelegueIci(*pclVM, bloc, pclObjet, cellules, pclErreur);
  // The machine goes before the thread it was created for is detached. Both steps also run after a
  // failure, for whatever was obtained.
  if (pclVM) pclVM->Release();
  if (pclThread) gestionnaire.DetacheThread(kGenreDelegue, nThread);
  return bFait;
}

/// For code of a program that embeds the engine: the value that it leaves on the stack is its result.
bool CVM::bExecuteContexteEmbarque(void* pclObjet, CContexteExecution& contexte, SValeurVM& resultat,
                                   bool bAffiche) {
  const ReferenceVM reference(*this);
  if (!__EmpileExecution(kExecutionEmbarquee, nullptr)) return false;
  // Bits 1 and 2 are set, bit 4 follows bAffiche and the others are kept: 12 becomes 11 without
  // display and 15 with it.
  const Remplace drapeaux(m_nDrapeauxAppel, (m_nDrapeauxAppel & ~4u) | 3 | (bAffiche ? 4 : 0));
  const int32_t nEtat = m_nEtat;
  EmpileScalaire(zqEntier_4, 0);
  bool bFait = false;
  if (__bEntreContexte(nullptr, contexte, 0, true, false)) {
    m_stEtat.pclArgument1 = pclObjet;
    if (!m_stEtat.pclArgument2) m_stEtat.pclArgument2 = pclObjet;
    // The height before the first instruction. Whatever is above it at the end was left by the
    // code, and the topmost cell is the result.
    const SValeurVM* const pEntree = pSommet();
    contexte.m_pPlancher = pEntree;
    ++m_nProfondeur;
    ExecuteInstructions(contexte);
    --m_nProfondeur;
    // A run that ended in an error or a stop gives no result, even if it left cells behind.
    if (m_nEtat != kErreurAuRepos && m_nEtat != kArret) {
      bFait = true;
      if (pSommet() > pEntree) SValeurVM::Remplace(resultat, Cellule(), this);
    }
    if (m_nEtat != kErreurAuRepos && m_bToucheEnAttente) __TraiteToucheEnAttente();
    TermineExecution(contexte, pEntree, 0);
  }
  __SortContexte();
  // An error or a stop inside the embedded code ends here: the machine returns to the state it had
  // on entry.
  SetEtatExecution(nEtat);
  // The cell pushed before the context was entered; it goes whether or not the code ran.
  Depile();
  __DepileExecution();
  return bFait;
}
