#pragma once

#include <atomic>
#include <cstdint>

class CContexteThreadExec;
class CModuleCode;
class CVM;

/// Changes whenever runs have begun, or begin now, that take no locks beside others that do.
extern std::atomic<uint32_t> gnEpoqueVerrous;

/// A lock that belongs to a thread and is handed to the longest waiting one: that of the component calls and
/// the one of each code module. Zero is free.
struct stVerrouThread {
  static constexpr uint32_t kAttendu = 0x80000000;  // others may wait

  bool bPossede(uint32_t nThread) const { return (nProprietaire & ~kAttendu) == nThread; }
  /// Whether the owner is also alone in the code: every run since the module was loaded has taken the lock.
  bool bSeul(uint32_t nThread) const { return bPossede(nThread) && nEpoque == gnEpoqueVerrous; }

  std::atomic<uint32_t> nProprietaire = 0;  // thread identifier, and kAttendu
  uint32_t nProfondeur = 0;                 // of the owner's runs; 0: handed over, not taken yet
  const uint32_t nEpoque = gnEpoqueVerrous;
};

enum PriseVerrou : int32_t {
  kVerrouPris,
  kVerrouAttendu,  // the thread is queued: it waits for its own event and asks again
  kVerrouCroise,   // its owner waits for what this thread holds; the thread goes on without
};
[[nodiscard]] PriseVerrou nPrendVerrou(stVerrouThread& stVerrou, CContexteThreadExec& contexte);
/// One level less; at none the oldest waiter becomes the owner.
void LibereVerrou(stVerrouThread& stVerrou);

/// Takes the run lock of a module for the machine's thread and waits for it. False: the run goes on without,
/// because threads run in parallel, because waiting would never end, or because it has to stop at once.
[[nodiscard]] bool bAttendVerrouCode(CVM& vm, CModuleCode& module);

/// The lock around calls into components that are not safe on several threads; only in multithread mode.
/// False: the machine has been asked to stop, so the call is not made.
[[nodiscard]] bool bVerrouilleAppelComposant(CVM& vm);
/// Does nothing when the machine's thread doesn't hold the lock.
void DeverrouilleAppelComposant(CVM& vm);
/// How many calls of the machine's thread hold the lock: a function may give up its own level before it ends.
uint32_t nNiveauAppelComposant(CVM& vm);
