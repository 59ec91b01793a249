/*
 * Runs a procedure of the language on a thread of its own. nThreadExecuteNomAuto makes the
 * context, a child machine and the call on that machine's stack while still on the starter's
 * thread, then creates a suspended system thread and lets it go once it is registered.
 * ExecuteThread runs the code there, undoes the call and gives everything back. On success the new
 * thread releases machine and context; on failure the starter does.
 */
#include "interpreter/threads/ThreadsLangage.h"

#include <algorithm>
#include <string>

#include "host/Timers.h"
#include "interpreter/VM.h"
#include "interpreter/threads/GestionnaireThreads.h"
#include "platform/errors.h"
#include "project/code/CacheCode.h"
#include "project/code/ContexteExecution.h"
#include "project/contexts/ContexteVM.h"

namespace {

std::string GenereNomThread(CGestionnaireThreads& threads) {
  static std::atomic<uint32_t> nProchain = 0;
  const std::lock_guard verrou(threads.m_clVerrou);
  for (;;) {
    // If a listed thread already bears THREAD0, THREAD1 is tried next; the counter is shared by
    // all calls and goes on from the last number.
    std::string nom = "THREAD" + std::to_string(nProchain++);
    const auto bPorte = [&nom](const CContexteThreadExec* pclThread) {
      return nom == pclThread->m_szNomReplie.psz();
    };
    if (std::ranges::none_of(threads.m_tabThreads, bPorte)) return nom;
  }
}

/// The frame is the machine's current one; result cell, arguments and their number lie on its stack.
void TermineAppel(CVM& vm, uint32_t nArguments) {
  vm.__SortContexte();
  // Result cell and number come on top of the arguments: 3 arguments take 5 cells, as many as
  // bPrepareAppel reserves.
  vm.Depile(nArguments + 2);
}

void ExecuteThread(void* pDonnees) {
  CVM& vm = *static_cast<CVM*>(pDonnees);
  CContexteThreadExec& thread = *vm.m_pclThread;
  const auto nArguments = vm.Cellule().Contenu<uint32_t>();
  CContexteVM* const pclProjet = vm.pclContexteProjet();
  thread.m_pclVM = &vm;
  if (pclProjet) pclProjet->AjouteVMPourCle(vm, thread);
  vm.__Execute(nullptr, nullptr, nullptr);
  TermineAppel(vm, nArguments);
  if (!vm.bExecuteAppelsDifferes(1) || !vm.bExecuteTraitementEnAttente()) {
    vm.__AfficheErreurExecution(vm.m_clErreur);
  }
  ArreteTimersVM(vm);
  // From here on NotifieThreadsCode no longer finds this thread by its procedure.
  thread.m_pstBloc = nullptr;
  thread.m_pclVM = nullptr;

  CGestionnaireThreads& threads = *gpclGestionnaireThreads;
  // FinThread comes first, while the machine still exists; ThreadTermine comes last, as it may
  // delete the context that the lines before it use.
  threads.FinThread(thread);
  if (pclProjet) pclProjet->RetireCle(thread);
  vm.Release();
  threads.ThreadTermine(thread);
}

/// Everything that the thread needs of its starter, whose cells may go afterwards: references become copies.
bool bPrepareAppel(CVM& vm, CContexteExecution& contexte, const STReferenceObjet* pstObjet,
                   const SValeurVM* pclArguments, uint32_t nArguments) {
  if (vm.__nReserveCellules(nArguments + 2)) {
    // The frame has not been entered yet, so it is released here and not through TermineAppel.
    contexte.Release();
    return false;
  }
  vm.EmpileScalaire(zqInconnu, 0);
  for (uint32_t i = 0; i < nArguments; ++i) {
    *vm.pSommet() = {};
    SValeurVM::Copie(pclArguments[i], *vm.pSommet());
    vm.Empile();
  }
  vm.EmpileScalaire(zqEntier_4, nArguments);
  if (vm.__bEntreContexte(pstObjet, contexte, nArguments, false, false)) return true;
  TermineAppel(vm, nArguments);
  return false;
}

}  // namespace

bool nThreadExecuteNomAuto(CVM& vm, uint32_t /*nOptions: of data access*/, STBlocCode& stBloc,
                           const STReferenceObjet* pstObjet, uint32_t nArguments) {
  CGestionnaireThreads& threads = InitGestionnaireThreads();
  threads.LibereHandlesThreadsTermines();
  auto* const pclThread = new CContexteThreadExec(GenereNomThread(threads).c_str(), vm.m_pclThread);
  CVM* const pclVM = pclCreeVMThread(vm, *pclThread);
  CContexteExecution* pclContexte = nullptr;
  const ReponseCode eCode =
      pclVM ? nCreeContexteExecution(&stBloc, &pclContexte, &vm.m_clErreur) : kCodeSansMemoire;

  if (!pclContexte) {
    if (eCode == kCodeTrouve || eCode == kCodeSansMemoire) vm.m_clErreur.SetErreur(1063);
  } else if (!bPrepareAppel(*pclVM, *pclContexte, pstObjet, &vm.Cellule(nArguments), nArguments)) {
    vm.m_clErreur.Transfere(pclVM->m_clErreur);
  } else if (const auto hThread = platform::start(ExecuteThread, pclVM, 0, true)) {
    // Handle, block and list entry are set before the resume, because ExecuteThread clears the
    // block and FinThread needs the other two. Once resumed, the thread may end at any moment, so
    // its context and machine are not touched again here.
    pclThread->SetThread(hThread);
    pclThread->m_pstBloc = &stBloc;
    threads.AjouteThread(*pclThread);
    platform::resume(*hThread);
    return true;
  } else {
    const uint32_t nErreurSysteme = platform::last_error();
    vm.m_clErreur.SetErreur(2901);
    vm.m_clErreur.SetErreurSysteme(nErreurSysteme);
    TermineAppel(*pclVM, nArguments);
  }
  if (pclVM) pclVM->Release();
  pclThread->Termine();
  return eCode == kCodeAbsent;  // nothing to run
}

void ArreteThreadProcedure(CVM&, const STBlocCode& stBloc) {
  if (CGestionnaireThreads* const pclGestionnaire = gpclGestionnaireThreads) {
    pclGestionnaire->NotifieThreadsCode(stBloc);
  }
}
