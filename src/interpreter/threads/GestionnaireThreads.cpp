/*
 * Keeps the list of threads that run engine code, and with it the switch between single-thread and
 * multithread mode. A program thread enters by AjouteThread, leaves the list by FinThread, and is
 * still counted until LibereHandlesThreadsTermines has seen its handle end. Foreign threads count
 * from pclAttacheThread to the last DetacheThread. m_clVerrou guards the tables and the count;
 * waits for a thread to end run without it, because an ending thread needs it. A second mutex,
 * gVerrouCreation, guards the making and deleting of the one manager.
 */
#include "interpreter/threads/GestionnaireThreads.h"

#include <algorithm>
#include <new>
#include <utility>

#include "foundation/Partage.h"
#include "host/Application.h"
#include "host/LienExecution.h"
#include "interpreter/Diagnostics.h"
#include "interpreter/VM.h"
#include "interpreter/threads/VerrouThread.h"
#include "platform/messages.h"

constinit std::atomic<CGestionnaireThreads*> gpclGestionnaireThreads = nullptr;

namespace {

constinit std::mutex gVerrouCreation;

/// The contexts give back the machines that they have made for the thread.
void OublieThread(const CContexteThreadExec& contexte) {
  if (gpclApplication) gpclApplication->m_clContexte.RetireCleArbre(contexte);
}

}  // namespace

CGestionnaireThreads& InitGestionnaireThreads() {
  const std::lock_guard verrou(gVerrouCreation);
  if (!gpclGestionnaireThreads) gpclGestionnaireThreads = new CGestionnaireThreads;
  return *gpclGestionnaireThreads;
}

bool bArreteThreadsProgramme() {
  CGestionnaireThreads* const pclGestionnaire = gpclGestionnaireThreads;
  return !pclGestionnaire || pclGestionnaire->bArreteThreads();
}

bool bTermineGestionnaireThreads() {
  const std::lock_guard verrou(gVerrouCreation);
  CGestionnaireThreads* const pclGestionnaire = gpclGestionnaireThreads;
  if (pclGestionnaire && !pclGestionnaire->bLibereThreads()) return false;
  delete gpclGestionnaireThreads.exchange(nullptr);
  return true;
}

void QuitteMultithread() {
  CGestionnaireThreads* const pclGestionnaire = gpclGestionnaireThreads;
  if (pclGestionnaire && pclGestionnaire->bThreadsATerminer())
    pclGestionnaire->LibereHandlesThreadsTermines(0);
}

uint32_t nMessageCommandeThread() {
  return platform::registered("KV_MessageCommandeThread");
}

CGestionnaireThreads::CGestionnaireThreads() : m_nProcesseurs(platform::processors().process) {}

// Called with m_clVerrou held. The count starts at 1 for the main thread, so the first call takes
// it to 2 and switches the mode; a further call, from 2 to 3, finds the flags set and only counts.
void CGestionnaireThreads::Compte() {
  ++m_nThreads;
  if (gbMultithread) return;
  ++gnEpoqueVerrous;
  gbMultithread = 1;
  gbMonoThread = 0;
  platform::yield();  // a foreign thread: the main one may just be changing a count the plain way
}

void CGestionnaireThreads::Decompte() {
  // From 3 to 2 nothing changes; from 2 to 1 the main thread is alone again and the plain mode
  // returns.
  if (--m_nThreads != 1) return;
  gbMultithread = 0;
  gbMonoThread = 1;
}

// Threads of the program

void CGestionnaireThreads::AjouteThread(CContexteThreadExec& contexte) {
  const std::lock_guard verrou(m_clVerrou);
  m_tabThreads.push_back(&contexte);
  Compte();
  if (gpiDiagnostics) gpiDiagnostics->NotifieThread(contexte, true);
}

void CGestionnaireThreads::FinThread(CContexteThreadExec& contexte) {
  const std::lock_guard verrou(m_clVerrou);
  if (!std::erase(m_tabThreads, &contexte)) return;
  // Just the handle moves on: the context can no longer be reached through the list, and the count
  // goes down later, in LibereHandlesThreadsTermines.
  m_tabTermines.push_back(contexte.m_hThread);
  m_bATerminer = true;
  contexte.DemandeArret();
  if (gpiDiagnostics) gpiDiagnostics->NotifieThread(contexte, false);
}

void CGestionnaireThreads::RetireThread(const CContexteThreadExec& contexte) {
  const std::lock_guard verrou(m_clVerrou);
  std::erase(m_tabThreads, &contexte);
}

void CGestionnaireThreads::ThreadTermine(CContexteThreadExec& contexte) {
  // Termine may delete the context, so the application lets go of it first.
  OublieThread(contexte);
  contexte.Termine();
}

bool CGestionnaireThreads::bArreteThreads() {
  for (;;) {  // what runs may still start others
    platform::Ref<platform::Thread> hThread;
    {
      const std::lock_guard verrou(m_clVerrou);
      if (m_tabThreads.empty()) break;
      for (CContexteThreadExec* const pclContexte : m_tabThreads) pclContexte->DemandeArret();
      // The newest thread's handle is copied so that the wait can run without the lock, which that
      // thread takes in FinThread to leave the list.
      hThread = m_tabThreads.back()->m_hThread;
    }
    if (platform::wait(hThread, m_nDelaiArret) == 0) continue;
    // After one wait of 5000 ms in vain, later calls just look whether the thread has ended.
    m_nDelaiArret = 0;
    return false;
  }
  LibereHandlesThreadsTermines(m_nDelaiArret);
  return !m_bATerminer;
}

void CGestionnaireThreads::LibereHandlesThreadsTermines(uint32_t nDuree) {
  std::vector<platform::Ref<platform::Thread>> tabTermines;
  {
    const std::lock_guard verrou(m_clVerrou);
    tabTermines.swap(m_tabTermines);
  }
  // With 3 handles of which 2 have ended, 1 stays in tabTermines and Decompte runs twice. The rest
  // goes back by insertion, not by a swap, since FinThread may have added handles during the
  // waits.
  const size_t nAttendus = tabTermines.size();
  std::erase_if(tabTermines, [=](const auto& hThread) { return platform::wait(hThread, nDuree) == 0; });

  const std::lock_guard verrou(m_clVerrou);
  for (size_t i = tabTermines.size(); i < nAttendus; ++i) Decompte();
  m_tabTermines.insert(m_tabTermines.end(), tabTermines.begin(), tabTermines.end());
  m_bATerminer = !m_tabTermines.empty();
}

void CGestionnaireThreads::NotifieThreadsCode(const STBlocCode& stBloc) {
  const std::lock_guard verrou(m_clVerrou);
  for (CContexteThreadExec* const pclContexte : m_tabThreads) {
    if (pclContexte->m_pstBloc == &stBloc) pclContexte->DemandeArret();
  }
}

// Foreign threads

CContexteThreadExec* CGestionnaireThreads::pclAttacheThread(uint32_t nGenre, uint32_t nCle) try {
  if (nGenre >= kGenresAttache) return nullptr;
  const std::lock_guard verrou(m_clVerrou);
  for (SAttache& stAttache : m_tabAttaches) {
    if (stAttache.nGenre != nGenre || stAttache.nCle != nCle) continue;
    ++stAttache.nUtilisations;
    return stAttache.pclContexte;
  }
  // Room is made before the context, so that push_back cannot throw for lack of memory and leave
  // the new context without an owner.
  m_tabAttaches.reserve(m_tabAttaches.size() + 1);
  auto* const pclContexte = new CContexteThreadExec("", m_pclPrincipal);
  pclContexte->SetThread(platform::current_thread());
  m_tabAttaches.push_back({nGenre, nCle, pclContexte, 1});
  Compte();
  return pclContexte;
} catch (const std::bad_alloc&) {
  return nullptr;
}

void CGestionnaireThreads::DetacheThread(uint32_t nGenre, uint32_t nCle) {
  CContexteThreadExec* pclContexte;
  {
    const std::lock_guard verrou(m_clVerrou);
    const auto trouve = std::ranges::find_if(m_tabAttaches, [=](const SAttache& stAttache) {
      return stAttache.nGenre == nGenre && stAttache.nCle == nCle;
    });
    if (trouve == m_tabAttaches.end() || --trouve->nUtilisations > 0) return;
    pclContexte = trouve->pclContexte;
    m_tabAttaches.erase(trouve);
    pclContexte->DemandeArret();
  }
  OublieThread(*pclContexte);
  pclContexte->Termine();
  const std::lock_guard verrou(m_clVerrou);
  // Counted off last, so the process stays in multithread mode while the context is being taken
  // down.
  Decompte();
}

bool CGestionnaireThreads::bLibereThreads() {
  LibereHandlesThreadsTermines();
  for (;;) {
    SAttache stAttache;
    {
      const std::lock_guard verrou(m_clVerrou);
      if (m_tabAttaches.empty()) return m_nThreads == 1;
      // Uses are cut to 1, so that one DetacheThread drops the entry however often it was
      // attached: 3 becomes 1, then 0.
      m_tabAttaches.front().nUtilisations = 1;
      stAttache = m_tabAttaches.front();
    }
    DetacheThread(stAttache.nGenre, stAttache.nCle);
  }
}

CVM* pclCreeVMThread(CVM& vmParent, CContexteThreadExec& contexte, uint32_t nMode) try {
  auto* const pclVM =
      new CVM({.pclParent = &vmParent,
               .pclThread = &contexte,
               .nMode = nMode,
               .pstLien = vmParent.m_pstLien ? new STLienExecution(*vmParent.m_pstLien) : nullptr});
  // The reference that the caller gets; when the stack cannot be reserved, the Release below gives
  // it back.
  pclVM->AddRef();
  pclVM->m_nOptions = vmParent.m_nOptions;
  if (pclVM->__bReservePile()) return pclVM;
  pclVM->Release();
  return nullptr;
} catch (const std::bad_alloc&) {
  return nullptr;
}

CVM* CGestionnaireThreads::pclGetVMAttachee(CVM& vm, uint32_t nGenre) {
  if (nGenre >= kGenresAttache) return nullptr;
  const std::lock_guard verrou(m_clVerrou);
  CVM*& pclVM = vm.m_tabAttachees[nGenre];
  if (pclVM) return pclVM;
  // Takes the first attached thread of the kind, whatever its key. When there is none the slot
  // stays null, so a later call looks again.
  const auto trouve = std::ranges::find(m_tabAttaches, nGenre, &SAttache::nGenre);
  if (trouve != m_tabAttaches.end()) pclVM = pclCreeVMThread(vm, *trouve->pclContexte, 6);
  return pclVM;
}

void ArreteVMAttachees(CVM& vm) {
  for (CVM*& pclVM : vm.m_tabAttachees) {
    if (!pclVM) continue;
    pclVM->DemandeEtat(kArret);
    pclVM->FixeEtatVMFilles(kArret, nullptr);
    std::exchange(pclVM, nullptr)->Release();
  }
}

// Modes

uint32_t CGestionnaireThreads::nModeThread(int32_t nDemande) {
  const std::lock_guard verrou(m_clVerrou);
  const uint32_t nAvant = m_nMode;
  // Mode 0 answers 1 + 4 = 5; both flags set answer 2 + 8 = 10. Asking for 10 in mode 0 returns 5
  // and, if the system agrees to one processor, leaves both flags set.
  const uint32_t nReponse = (nAvant & kParalleles ? 2 : 1) | (nAvant & kUnProcesseur ? 8 : 4);
  // -1 has all bits set, so it must be caught before they are tested.
  if (nDemande == -1) return nReponse;

  uint32_t nMode = nAvant;
  if (nDemande & 4 && nMode & kUnProcesseur && platform::use_processors(m_nProcesseurs)) {
    nMode &= ~kUnProcesseur;
  }
  if (nDemande & 8 && !(nMode & kUnProcesseur) && platform::use_processors(1)) nMode |= kUnProcesseur;
  if (nDemande & 1) nMode &= ~kParalleles;
  if (nDemande & 2) nMode |= kParalleles;
  // Holds just when kParalleles is newly set: from 0 to 1, not from 1 to 1.
  if (nMode & ~nAvant & kParalleles) ++gnEpoqueVerrous;
  m_nMode = nMode;
  return nReponse;
}

// What component modules ask of it

int32_t CVM::bAttacheThread(uint32_t nGenreAttache, uint32_t) {
  return InitGestionnaireThreads().pclAttacheThread(nGenreAttache, 0) != nullptr;
}

int32_t CVM::bDetacheThread(uint32_t nGenreAttache, uint32_t nCle) {
  if (CGestionnaireThreads* const pclGestionnaire = gpclGestionnaireThreads) {
    pclGestionnaire->DetacheThread(nGenreAttache, nCle);
  }
  return 1;
}

int32_t CVM::bThreadPrincipal() {
  const CGestionnaireThreads* const pclGestionnaire = gpclGestionnaireThreads;
  // Without a manager no threads have been used yet, so the caller counts as the main one.
  return !pclGestionnaire || m_pclThread == pclGestionnaire->m_pclPrincipal;
}

uint32_t CVM::nGetMessageCommandeThread() {
  return gpclGestionnaireThreads ? nMessageCommandeThread() : 0;
}
