#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <vector>

#include "interpreter/threads/ContexteThreadExec.h"

/// Knows every thread that runs code of the engine: the main one, those of the program and of services, and
/// foreign ones that attach themselves. While there are several, the process is in multithread mode.
class CGestionnaireThreads {
 public:
  static constexpr uint32_t kGenresAttache = 17;

  CGestionnaireThreads();

  /// A thread of the program or of a service that is about to run; its handle is set.
  void AjouteThread(CContexteThreadExec& contexte);
  /// The ending thread itself, before its machine goes: stops the machines that it leaves behind. It counts
  /// until it has really ended, since it still gives memory back.
  void FinThread(CContexteThreadExec& contexte);
  void RetireThread(const CContexteThreadExec& contexte);
  /// Its last step.
  void ThreadTermine(CContexteThreadExec& contexte);
  /// Before the code of the program goes. False: a thread does not come back from code of others.
  [[nodiscard]] bool bArreteThreads();
  /// Waits so many ms for each thread that is about to end.
  void LibereHandlesThreadsTermines(uint32_t nDuree = 500);
  bool bThreadsATerminer() const { return m_bATerminer; }

  /// A context for the calling foreign thread, by kind and key, and one use more. Null: memory is short, or
  /// there is no such kind.
  CContexteThreadExec* pclAttacheThread(uint32_t nGenre, uint32_t nCle);
  /// One use less. The last one is the thread's last step in the engine.
  void DetacheThread(uint32_t nGenre, uint32_t nCle);
  /// False: threads of the program still run.
  [[nodiscard]] bool bLibereThreads();

  /// A machine's child for the foreign threads of a kind, made on first use; null: none is attached.
  CVM* pclGetVMAttachee(CVM& vm, uint32_t nGenre);

  /// What ThreadMode answers, before the change: 1 or 2, threads in turn or in parallel, and 4 or 8, on all
  /// processors or on one. -1 only asks.
  uint32_t nModeThread(int32_t nDemande);
  bool bParalleles() const { return m_nMode & kParalleles; }

  /// Stops the threads that were started for the procedure.
  void NotifieThreadsCode(const STBlocCode& stBloc);

  /// Held while another thread's context is in use, which cannot go meanwhile.
  std::recursive_mutex m_clVerrou;
  CContexteThreadExec* m_pclPrincipal = nullptr;     // the host's
  std::vector<CContexteThreadExec*> m_tabThreads{};  // of the program and of services, oldest first

 private:
  enum Mode : uint32_t { kParalleles = 1, kUnProcesseur = 2 };
  struct SAttache {
    uint32_t nGenre, nCle;
    CContexteThreadExec* pclContexte;
    int32_t nUtilisations;
  };

  void Compte();
  void Decompte();

  std::atomic<uint32_t> m_nMode = 0;
  const uint32_t m_nProcesseurs;
  int32_t m_nThreads = 1;  // the main one
  std::vector<SAttache> m_tabAttaches;
  std::vector<platform::Ref<platform::Thread>> m_tabTermines;
  std::atomic<bool> m_bATerminer = false;  // whether there are any
  uint32_t m_nDelaiArret = 5000;           // ms; no thread is waited for twice
};

/// Null until the first use of threads.
extern std::atomic<CGestionnaireThreads*> gpclGestionnaireThreads;
CGestionnaireThreads& InitGestionnaireThreads();
/// Stops the threads of the program. False: some still run, so what they use stays.
[[nodiscard]] bool bArreteThreadsProgramme();
/// At the end of the host. False: threads of the program still run, so what they use stays.
[[nodiscard]] bool bTermineGestionnaireThreads();

inline bool bThreadsParalleles() {
  const CGestionnaireThreads* const pclGestionnaire = gpclGestionnaireThreads;
  return pclGestionnaire && pclGestionnaire->bParalleles();
}
/// Between two runs: back to single-thread mode once the last other thread has ended.
void QuitteMultithread();
/// The number of the messages that end a thread's wait.
uint32_t nMessageCommandeThread();

/// A machine for a thread, child of one with the same code, and with one reference. Null: memory is short.
CVM* pclCreeVMThread(CVM& vmParent, CContexteThreadExec& contexte, uint32_t nMode = 5);
/// Before a machine goes: its children for foreign threads.
void ArreteVMAttachees(CVM& vm);
