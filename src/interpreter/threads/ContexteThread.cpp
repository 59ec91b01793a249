/*
 * Gives each prepared thread its own free lists of memory blocks, so that taking and returning a
 * block needs no lock. A platform slot leads from a thread to its context, and a list under a
 * mutex links all contexts. The slot must be allocated before any thread is prepared, and each
 * thread should give up its context before the final shutdown, which reports failure while others
 * remain. With a single engine thread the first context serves whoever calls.
 */
#include "interpreter/threads/ContexteThread.h"

#include <cstdlib>
#include <mutex>
#include <new>
#include <utility>

#include "foundation/Partage.h"
#include "foundation/strings/CachesBlocs.h"
#include "platform/threads.h"

namespace {

struct Contexte final : stContexteThread {
  Contexte* pSuivant = nullptr;
};

uint32_t gnSlot = platform::kNoSlot;
constinit std::mutex gVerrou;
Contexte* gpContextes = nullptr;  // of all threads
/// Serves every thread while the process runs one engine thread, so it stays when its own thread has ended.
Contexte* gpPremier = nullptr;

Contexte* pContexteAppelant() {
  return gnSlot == platform::kNoSlot ? nullptr : static_cast<Contexte*>(platform::slot(gnSlot));
}

/// Null where nothing has prepared the thread: it then does without free lists.
Contexte* pContexteCourant() {
  return gbMultithread ? pContexteAppelant() : gpPremier;
}

Contexte* pCreeContexte() {
  Contexte* const pContexte = new (std::nothrow) Contexte;
  if (!pContexte) return nullptr;
  // The slot is set before the context enters the common list, so a failure here has nothing to
  // unlink.
  if (!platform::slot_set(gnSlot, pContexte)) {
    delete pContexte;
    return nullptr;
  }
  const std::lock_guard verrou(gVerrou);
  pContexte->pSuivant = std::exchange(gpContextes, pContexte);
  if (!gpPremier) gpPremier = pContexte;
  return pContexte;
}

void Vide(stContexteThread::ListeLibre& liste) {
  while (void* const pBloc = liste.pPremier) {
    // A free block holds the address of the next one in its first bytes, which must be read before
    // the block is freed. Pooled blocks therefore have to be at least as large as a pointer.
    liste.pPremier = *static_cast<void**>(pBloc);
    free(pBloc);
  }
  liste.nNombre = 0;
}

void Vide(stContexteThread& stContexte) {
  for (stContexteThread::ListeLibre& liste : stContexte.tabListes) Vide(liste);
}

}  // namespace

int32_t bInitContextesThread() {
  gnSlot = platform::slot_allocate();
  // Success gives the slot number, which may be 0; only -1 means failure.
  return gnSlot != platform::kNoSlot && pCreeContexte() ? static_cast<int32_t>(gnSlot) : -1;
}

stContexteThread* pstInitContexteThread() {
  // A second call on the same thread returns the context that it already has.
  if (Contexte* const pContexte = pContexteAppelant()) return pContexte;
  Contexte* const pContexte = pCreeContexte();
  if (!pContexte) return nullptr;
  CXCacheBloc* const pclCache = pCreeCacheThread();
  // The block cache is optional: if its slot cannot be set, it is destroyed and the thread still
  // gets its context.
  if (pclCache && !platform::slot_set(gnSlotCachesBlocs, pclCache)) DetruitCacheThread(pclCache);
  return pContexte;
}

void LibereContexteThread() {
  Contexte* const pContexte = pContexteAppelant();
  if (!pContexte) return;
  CXCacheBloc* const pclCache = static_cast<CXCacheBloc*>(platform::slot(gnSlotCachesBlocs));
  platform::slot_set(gnSlotCachesBlocs, nullptr);
  DetruitCacheThread(pclCache);

  Vide(*pContexte);
  platform::slot_set(gnSlot, nullptr);
  // The first context is emptied and loses its slot, but stays in the list.
  if (pContexte == gpPremier) return;
  const std::lock_guard verrou(gVerrou);
  // Walking over the links instead of the contexts lets the head be removed like any other
  // element.
  Contexte** ppContexte = &gpContextes;
  while (*ppContexte != pContexte) ppContexte = &(*ppContexte)->pSuivant;
  *ppContexte = pContexte->pSuivant;
  delete pContexte;
}

bool bTermContextesThread() {
  LibereContexteThread();
  platform::slot_free(std::exchange(gnSlot, platform::kNoSlot));
  const std::lock_guard verrou(gVerrou);
  // New contexts go to the head, so the first one is always last. If it is also the head, it is
  // alone: with another thread's context T in front, the heads differ and the result is false.
  if (gpContextes != gpPremier) return false;
  if (gpPremier) Vide(*gpPremier);
  // Both pointers become null in one step, and the old first context is deleted.
  delete std::exchange(gpPremier, gpContextes = nullptr);
  return true;
}

// nOctets counts only when malloc is called, and a pooled block keeps its old size. A pool number
// must therefore go with the same size at every call.
void* pAlloueBlocPool(uint32_t nPool, size_t nOctets) noexcept {
  if (Contexte* const pContexte = pContexteCourant()) {
    stContexteThread::ListeLibre& liste = pContexte->tabListes[nPool];
    if (void* const pBloc = liste.pPremier) {
      liste.pPremier = *static_cast<void**>(pBloc);
      --liste.nNombre;
      return pBloc;
    }
  }
  return malloc(nOctets);
}

void LibereBlocPool(uint32_t nPool, void* pBloc) noexcept {
  Contexte* const pContexte = gbGardeBlocs ? pContexteCourant() : nullptr;
  // A block goes back to malloc's heap when blocks are not to be kept, the thread has no context
  // or the list has reached its limit.
  if (!pContexte || pContexte->tabListes[nPool].nNombre >= pContexte->tabListes[nPool].nLimite) {
    free(pBloc);
    return;
  }
  stContexteThread::ListeLibre& liste = pContexte->tabListes[nPool];
  *static_cast<void**>(pBloc) = std::exchange(liste.pPremier, pBloc);
  ++liste.nNombre;
}

void VidePools() {
  if (Contexte* const pContexte = pContexteAppelant()) Vide(*pContexte);
}
