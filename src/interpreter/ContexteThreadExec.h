#pragma once

#include <atomic>
#include <cstdint>

#include "foundation/PoolMemoire.h"
#include "foundation/errors/Error.h"
#include "foundation/strings/Sz.h"
#include "platform/threads.h"

class CComposantsFramework;
class CContexteExecution;
class CSyncObjectInfo;
class CVM;
struct STBlocCode;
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

/// A thread on which compiled code runs: the main one, those of the language and those of services. Its
/// machines take their short-lived records from its pool. Belongs to the thread manager; lives until its last
/// child is gone.
class CContexteThreadExec {
 public:
  enum Etat : uint32_t { kMarche, kSuspendu, kAttend, kPause, kTermine };

  /// The folded name finds it. Numbers count up from 1 and wrap at 16 bits.
  CContexteThreadExec(const char* pszNom, CContexteThreadExec* pclParent);
  ~CContexteThreadExec();
  CContexteThreadExec(const CContexteThreadExec&) = delete;
  CContexteThreadExec& operator=(const CContexteThreadExec&) = delete;

  // From other threads. What they ask takes effect at the thread's next safe point.
  [[nodiscard]] bool bSuspend(CXError* pclErreur);
  [[nodiscard]] bool bReprend(CXError* pclErreur);
  [[nodiscard]] bool bFixePriorite(uint32_t nPriorite, CXError* pclErreur);  // 0 low, 1 normal, 2 high
  void PosteCommande();
  void PosteCommandeModule(const STBlocCode& stBloc);
  void DemandeArret();
  void Reveille(uint32_t nValeur);

  /// The thread's own event, on which it waits for locks and pauses: look again at the state.
  [[nodiscard]] bool bCreeEvenement(CXError* pclErreur);
  platform::Ref<platform::Event>* pEvenementArret(CXError* pclErreur);
  platform::Ref<platform::Event>* pEvenementCommande(CXError* pclErreur);

  bool bThreadCourant() const { return platform::thread_id() == m_nThread; }

  uint16_t m_wNumero;
  CContexteThreadExec* m_pclParent;
  std::atomic<int32_t> m_nEnfants = 0;
  CXSz m_szNom;
  CXSz m_szNomReplie;
  platform::Ref<platform::Thread> m_hThread;
  uint32_t m_nThread = 0;

  std::atomic<uint32_t> m_nEtat = kMarche;
  uint32_t m_nEtatSauve = kMarche;
  std::atomic<bool> m_bArretDemande = false;
  uint32_t m_nValeurReveil = 0;
  uint32_t m_nPriorite = 1;

  CVM* m_pclVM = nullptr;                       // the machine that runs
  CContexteExecution* m_pclContexte = nullptr;  // of an automatic procedure that the thread was started for
  CXPoolMemoire m_clPool;
  SFicheArret m_stArret;

  platform::Ref<platform::Event> m_hArret;
  platform::Ref<platform::Event> m_hCommande;
  platform::Ref<platform::Event> m_hPropre;
  stVerrouThread* m_pstVerrouAttendu = nullptr;
  CContexteThreadExec* m_pclAttenteSuivante = nullptr;  // in that lock's queue
  bool m_bTientVerrouComposant = false;

  CComposantsFramework* m_pclComposants = nullptr;  // entries of component modules for this thread; owned
  CSyncObjectInfo* m_pclInfoDebug = nullptr;
};
