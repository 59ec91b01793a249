#pragma once

#include <atomic>
#include <cstdint>

/// Set while the process runs one engine thread: counts then change with plain arithmetic and shared lists
/// take no lock. `gbMultithread` is its counterpart: per-thread caches and pools serve.
extern int32_t gbMonoThread;
extern int32_t gbMultithread;

/// Whether free lists keep the blocks that they are given. They do not in the checked build, so that the
/// sanitiser sees every use after release; the tests of such a list switch it on.
extern bool gbGardeBlocs;

/// Reference counts of content that several threads may share.
inline void AjouteReference(int32_t& nReferences) {
  if (gbMonoThread) {
    ++nReferences;
  } else {
    std::atomic_ref(nReferences).fetch_add(1, std::memory_order_relaxed);
  }
}

/// Answers the new count: at 0 the caller frees the content.
[[nodiscard]] inline int32_t nRetireReference(int32_t& nReferences) {
  if (gbMonoThread) return --nReferences;
  return std::atomic_ref(nReferences).fetch_sub(1, std::memory_order_acq_rel) - 1;
}

[[nodiscard]] inline bool bPartage(int32_t& nReferences) {
  if (gbMonoThread) return nReferences > 1;
  return std::atomic_ref(nReferences).load(std::memory_order_acquire) > 1;
}

/// Takes a lock only in multithread mode, and remembers whether it did.
template <class Verrou>
class VerrouPartage {
 public:
  explicit VerrouPartage(Verrou& verrou) : m_pVerrou(gbMonoThread ? nullptr : &verrou) {
    if (m_pVerrou) m_pVerrou->lock();
  }
  ~VerrouPartage() {
    if (m_pVerrou) m_pVerrou->unlock();
  }
  VerrouPartage(const VerrouPartage&) = delete;
  VerrouPartage& operator=(const VerrouPartage&) = delete;

 private:
  Verrou* m_pVerrou;
};
