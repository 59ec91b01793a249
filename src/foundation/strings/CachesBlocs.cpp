/*
 * Gives each thread its own cache of free string blocks, found through a slot, so that taking and
 * returning blocks needs no lock. The mutex guards only the list of all caches. Since a running
 * thread's blocks belong to it alone, others just set a flag, which the owner answers at its next
 * operation. Component modules are told the slot and the allocator by number.
 */
#include "foundation/strings/CachesBlocs.h"

#include <atomic>
#include <mutex>
#include <new>

#include "foundation/Partage.h"
#include "platform/modules.h"
#include "platform/threads.h"

uint32_t gnSlotCachesBlocs = platform::kNoSlot;

namespace {

/// A thread's own cache. Only its thread touches the blocks; others can ask it to give them back.
class CacheThread final : public CXCacheBloc {
 public:
  char* pPrendBloc(uint32_t nCapacite) override {
    RepondDemande();
    return CXCacheBloc::pPrendBloc(nCapacite);
  }
  int32_t bRendBloc(char* pTexte) override {
    RepondDemande();
    return CXCacheBloc::bRendBloc(pTexte);
  }
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }

  void DemandeVide() { m_bVideDemande = true; }

  CacheThread* m_pclSuivant = nullptr;

 private:
  void RepondDemande() {
    // The plain load keeps the usual case cheap. The flag is cleared before emptying, so a request
    // that arrives meanwhile is kept for the next operation.
    if (m_bVideDemande.load(std::memory_order_relaxed) && m_bVideDemande.exchange(false)) Vide();
  }

  std::atomic<bool> m_bVideDemande = false;
};

constinit std::mutex gVerrouCaches;
CacheThread* gpclCaches = nullptr;

}  // namespace

bool bInitCachesBlocs() {
  gnSlotCachesBlocs = platform::slot_allocate();
  if (gnSlotCachesBlocs == platform::kNoSlot) return false;
  CXCacheBloc* const pclCache = pCreeCacheThread();
  return pclCache && platform::slot_set(gnSlotCachesBlocs, pclCache);
}

void TermCachesBlocs() {
  // The slot number goes first, so that pclCache() can no longer hand out a cache that the loop
  // below deletes.
  platform::slot_free(std::exchange(gnSlotCachesBlocs, platform::kNoSlot));
  while (gpclCaches) DetruitCacheThread(gpclCaches);
  gclAllocateurChaine.Vide();
}

CXCacheBloc* pCreeCacheThread() {
  CacheThread* const pclCache = new (std::nothrow) CacheThread;
  if (!pclCache) return nullptr;
  const std::lock_guard verrou(gVerrouCaches);
  pclCache->m_pclSuivant = std::exchange(gpclCaches, pclCache);
  return pclCache;
}

void DetruitCacheThread(CXCacheBloc* pclCache) {
  const std::lock_guard verrou(gVerrouCaches);
  // The search compares addresses and never reads through pclCache, so null or a stranger just
  // reaches the end. Holding the address of the link removes the first cache like any other.
  CacheThread** ppclCache = &gpclCaches;
  while (*ppclCache && *ppclCache != pclCache) ppclCache = &(*ppclCache)->m_pclSuivant;
  CacheThread* const pclTrouve = *ppclCache;
  if (!pclTrouve) return;
  *ppclCache = pclTrouve->m_pclSuivant;
  // Touches the blocks without asking their thread, which must therefore be done with the cache.
  pclTrouve->Vide();
  delete pclTrouve;
}

void VideCachesBlocs() {
  const std::lock_guard verrou(gVerrouCaches);
  const CXCacheBloc* const pclMien = gclAllocateurChaine.pclCache();
  for (CacheThread* pclCache = gpclCaches; pclCache; pclCache = pclCache->m_pclSuivant) {
    // With gbMultithread off all caches can be emptied directly. pclMien is then the allocator
    // itself, which is not in this list and gets its turn after the loop.
    if (pclCache == pclMien || !gbMultithread) {
      pclCache->Vide();
    } else {
      pclCache->DemandeVide();
    }
  }
  if (!gbMultithread) gclAllocateurChaine.Vide();
}

void __EnvoieGeneralParam(void* hModule, CXAllocateurChaine* pclAllocateur, bool bPartage) {
  const auto GeneralParam =
      reinterpret_cast<void (*)(uint32_t, void*)>(platform::find(hModule, "GeneralParam"));
  if (!GeneralParam) return;
  if (!pclAllocateur && bPartage) pclAllocateur = &gclAllocateurChaine;
  // The slot goes as a number, so it must have been allocated before; gbMultithread goes by
  // address, so the module can see later changes.
  GeneralParam(2005, reinterpret_cast<void*>(gnSlotCachesBlocs));
  GeneralParam(2006, &gbMultithread);
  if (pclAllocateur) GeneralParam(2008, pclAllocateur);
}
