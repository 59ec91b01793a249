/*
 * Keeps free lists of memory blocks for each thread, so that a pool can hand out a returned block
 * without asking the heap. A thread finds its lists through a platform slot, or through the first
 * thread's block while gbMultithread is off. The slot must be allocated by bInitContextesThread
 * before lists can be made. The blocks also hang in one chain, so that those still there at the
 * end can be freed together.
 */
#include "interpreter/ContexteThread.h"

#include <cstdlib>
#include <mutex>
#include <new>
#include <utility>

#include "foundation/Partage.h"
#include "foundation/strings/CachesBlocs.h"
#include "platform/threads.h"

namespace {

struct BlocThread : stContexteThread {
  BlocThread* pstSuivant = nullptr;
};

constinit std::mutex gVerrouBlocs;
BlocThread* gpstBlocs = nullptr;
BlocThread* gpstPremier = nullptr;  // of the thread that loaded the library
uint32_t gnSlotBlocs = platform::kNoSlot;

BlocThread* pstBlocCourant() {
  return gnSlotBlocs == platform::kNoSlot ? nullptr : static_cast<BlocThread*>(platform::slot(gnSlotBlocs));
}

/// Null where the library was not started, as in small tests: blocks then come from the heap.
stContexteThread::ListeLibre* pstListe(uint32_t nPool) {
  BlocThread* const pstBloc = gbMultithread ? pstBlocCourant() : gpstPremier;
  return pstBloc ? &pstBloc->tabListes[nPool] : nullptr;
}

// The block must be in the chain, as the walk does not test for its end. Going by the address of
// each link treats the first block like the others.
void Retire(BlocThread* pstBloc) {
  const std::lock_guard verrou(gVerrouBlocs);
  BlocThread** ppst = &gpstBlocs;
  while (*ppst != pstBloc) ppst = &(*ppst)->pstSuivant;
  *ppst = pstBloc->pstSuivant;
  if (gpstPremier == pstBloc) gpstPremier = nullptr;
}

void VideListe(stContexteThread::ListeLibre& stListe) {
  // A free block holds the address of the next one in its first bytes, so it must be read before
  // the block is freed.
  while (void* const pBloc = stListe.pPremier) {
    stListe.pPremier = *static_cast<void**>(pBloc);
    std::free(pBloc);
  }
  stListe.nNombre = 0;
}

}  // namespace

int32_t bInitContextesThread() {
  gnSlotBlocs = platform::slot_allocate();
  return pstInitContexteThread() ? static_cast<int32_t>(gnSlotBlocs) : -1;
}

stContexteThread* pstInitContexteThread() {
  if (gnSlotBlocs == platform::kNoSlot) return nullptr;
  // A second call on the same thread gives the same block.
  if (BlocThread* const pstBloc = pstBlocCourant()) return pstBloc;
  auto* const pstBloc = new (std::nothrow) BlocThread;
  if (!pstBloc) return nullptr;
  {
    const std::lock_guard verrou(gVerrouBlocs);
    pstBloc->pstSuivant = std::exchange(gpstBlocs, pstBloc);
    if (!gpstPremier) gpstPremier = pstBloc;
  }
  platform::slot_set(gnSlotBlocs, pstBloc);
  if (gnSlotCachesBlocs != platform::kNoSlot && !platform::slot(gnSlotCachesBlocs)) {
    platform::slot_set(gnSlotCachesBlocs, pCreeCacheThread());
  }
  return pstBloc;
}

void LibereContexteThread() {
  BlocThread* const pstBloc = pstBlocCourant();
  if (!pstBloc) return;
  if (gnSlotCachesBlocs != platform::kNoSlot) {
    auto* const pclCache = static_cast<CXCacheBloc*>(platform::slot(gnSlotCachesBlocs));
    // Cleared first, so that nothing reaches the cache through the slot while it is destroyed.
    platform::slot_set(gnSlotCachesBlocs, nullptr);
    DetruitCacheThread(pclCache);
  }
  // Must come before the slot is cleared, because VidePool finds the thread's block through it.
  for (uint32_t nPool = 0; nPool < kNombrePools; ++nPool) VidePool(nPool);
  platform::slot_set(gnSlotBlocs, nullptr);
  Retire(pstBloc);
  delete pstBloc;
}

void LibereTousContextesThread() {
  // Other threads must be done with their pools by now: the chain is taken apart without the lock.
  platform::slot_free(std::exchange(gnSlotBlocs, platform::kNoSlot));
  gpstPremier = nullptr;
  while (BlocThread* const pstBloc = gpstBlocs) {
    gpstBlocs = pstBloc->pstSuivant;
    for (auto& stListe : pstBloc->tabListes) VideListe(stListe);
    delete pstBloc;
  }
}

void* pAlloueBlocPool(uint32_t nPool, size_t nOctets) noexcept {
  if (auto* const pstPool = pstListe(nPool)) {
    if (void* const pBloc = pstPool->pPremier) {
      pstPool->pPremier = *static_cast<void**>(pBloc);
      --pstPool->nNombre;
      return pBloc;
    }
  }
  // The size counts only here. A block from the list is not measured, so a pool must be used for
  // one size.
  return std::malloc(nOctets);
}

void LibereBlocPool(uint32_t nPool, void* pBloc) noexcept {
  auto* const pstPool = pBloc ? pstListe(nPool) : nullptr;
  // The block goes to the list of the thread that frees it, not of the one that allocated it. Null
  // has no list and ends in free, which ignores it.
  if (!pstPool || !gbGardeBlocs || pstPool->nNombre >= pstPool->nLimite) {
    std::free(pBloc);
    return;
  }
  *static_cast<void**>(pBloc) = pstPool->pPremier;
  pstPool->pPremier = pBloc;
  ++pstPool->nNombre;
}

void VidePool(uint32_t nPool) {
  if (BlocThread* const pstBloc = pstBlocCourant()) VideListe(pstBloc->tabListes[nPool]);
}
