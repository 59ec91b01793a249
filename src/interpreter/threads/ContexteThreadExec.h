#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <span>

#include "foundation/PoolMemoire.h"
#include "foundation/errors/Error.h"
#include "foundation/strings/Sz.h"
#include "host/ComposantsFramework.h"
#include "platform/threads.h"
#include "platform/waits.h"

class CContexteExecution;
class CVM;
struct STBlocCode;
struct stInfoErreur;
struct stVerrouThread;

/// What a thread's last error makes of its runs. Written by the thread itself.
struct SFicheArret {
  enum Etat : uint32_t {
    kAucun = 0,
    kVersTraitement = 2,  // on the way to a handler of the machine below
    kVersBloc = 3,        // to a protected block or a case of the code
    kDansTraitement = 4,  // handler code runs
    kNonTraitee = 5,      // ended the thread
    kTerminee = 6,
  };

  uint32_t nEtat = kAucun;
  CVM* pclVM = nullptr;
  CXError clErreur;
  CVM* pclVMTraitement = nullptr;                       // where handler code runs,
  CContexteExecution* pclContexteTraitement = nullptr;  // in the frame that has taken the error
  const uint8_t* pPositionTraitement = nullptr;
};

struct STraitementInterrompu {
  SFicheArret stArret;
  std::shared_ptr<stInfoErreur> pstInfo;
};

/// A thread on which compiled code runs: the main one, those of the language, of services and of foreign
/// modules. Its machines take their short-lived records from its pool. The thread, its machines and the
/// contexts of threads that it started each hold one reference.
class CContexteThreadExec {
 public:
  enum Etat : uint32_t { kMarche, kSuspendu, kAttend, kPause, kTermine };

  /// The folded name finds it. Numbers count up from 1 and wrap at 16 bits. Throws std::bad_alloc.
  CContexteThreadExec(const char* pszNom, CContexteThreadExec* pclParent);
  ~CContexteThreadExec();
  CContexteThreadExec(const CContexteThreadExec&) = delete;
  CContexteThreadExec& operator=(const CContexteThreadExec&) = delete;

  void AddRef() { ++m_nReferences; }
  void Release() {
    if (--m_nReferences == 0) delete this;
  }
  /// The thread has ended: gives its own reference back.
  void Termine();

  /// Before code runs on it.
  void SetThread(platform::Ref<platform::Thread> hThread);
  bool bThreadCourant() const { return platform::thread_id() == m_nThread; }

  // From other threads, which hold the lock of the thread manager. What they ask takes effect at the thread's
  // next safe point.
  [[nodiscard]] bool bSuspend(CXError* pclErreur);
  [[nodiscard]] bool bReprend(CXError* pclErreur);
  [[nodiscard]] bool bFixePriorite(uint32_t nPriorite, CXError* pclErreur);  // 0 low, 1 normal, 2 high
  void PosteCommande();  // ends the wait that the thread is in
  void DemandeArret();
  void Reveille(uint32_t nValeur);  // out of a pause
  Etat eEtat() const { return m_bSuspendu ? kSuspendu : Etat(m_nEtat.load()); }

  // Waits of the thread itself, which go on hearing commands. Times are hundredths of a second; all ones: no
  // limit.
  /// 1 for the first object, 0x81 for a mutex there whose owner died, and so on; 0: the time is over, or a
  /// command came.
  uint32_t nAttendObjetsSync(uint32_t nCentiemes, std::span<const platform::Ref<platform::Waitable>> objets);
  void AttenteSimple(uint32_t nCentiemes) { nAttendObjetsSync(nCentiemes, {}); }
  /// Until the thread's own event or a command says that something has changed; what, the caller looks up.
  /// False: the thread is to end.
  [[nodiscard]] bool bAttendEvenementPropre();
  uint32_t nAttendCommande();  // pauses; the value that it is woken with, 0 by a command
  /// Takes what has come for the thread. True: a command.
  bool PompeMessagesThread();

  uint16_t m_wNumero;
  CContexteThreadExec* const m_pclParent;
  const CXSz m_szNom;
  CXSz m_szNomReplie;
  platform::Ref<platform::Thread> m_hThread;
  uint32_t m_nThread = 0;

  std::atomic<uint32_t> m_nEtat = kMarche;  // as the thread itself sees it: it does not know of suspensions
  std::atomic<bool> m_bSuspendu = false;
  std::atomic<bool> m_bArretDemande = false;
  uint32_t m_nPriorite = 1;

  CVM* m_pclVM = nullptr;  // the machine that runs; only for the thread itself
  /// The block of the automatic procedure that the thread was started for, while it runs.
  std::atomic<const STBlocCode*> m_pstBloc = nullptr;
  CXPoolMemoire m_clPool;
  SFicheArret m_stArret;

  const platform::Ref<platform::Event> m_hArret;              // stays signalled from the end of the thread on
  const platform::Ref<platform::Event> m_hCommande;           // what other threads of the program signal
  const platform::Ref<platform::Event> m_hPropre;             // for locks and pauses: look again
  std::atomic<stVerrouThread*> m_pstVerrouAttendu = nullptr;  // set by VerrouThread.cpp, like the next
  CContexteThreadExec* m_pclAttenteSuivante = nullptr;

  /// Functions and variables of component modules for this thread; null: memory is short.
  CComposantsFramework* pclGetComposants() {
    if (!m_pclComposants) m_pclComposants = pclCreeComposants();
    return m_pclComposants;
  }
  CComposantsFramework* m_pclComposants = nullptr;  // made on first use; owned

 private:
  uint32_t nAttend(uint32_t nCentiemes, std::span<const platform::Ref<platform::Waitable>> objets);

  std::atomic<int32_t> m_nReferences = 1;
  std::atomic<uint32_t> m_nValeurReveil = 0;
};
