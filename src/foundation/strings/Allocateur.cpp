/*
 * Manages the memory of string blocks: a header, the text, and a few bytes behind it. Requests are
 * rounded to a capacity, served from the free lists of the calling thread's cache if possible, and
 * otherwise from the heap. Returned blocks go the opposite way, to a list first and to the heap
 * when the list refuses them.
 */
#include "foundation/strings/Allocateur.h"

#include <cstdlib>
#include <cstring>

#include "foundation/Partage.h"
#include "foundation/strings/CachesBlocs.h"
#include "foundation/strings/Chaine.h"
#include "platform/threads.h"

// constinit rules out initialization at run time, so strings of other static objects can already
// use it.
constinit CXAllocateurChaine gclAllocateurChaine;

namespace {

// Only the two exact capacities have a list. A block that got just the bytes asked for, because
// memory was short, normally goes back to the heap.
int nListe(uint32_t nCapacite) {
  return nCapacite == CXCacheBloc::kPetite ? 0 : nCapacite == CXCacheBloc::kMoyenne ? 1 : -1;
}

/// A free block keeps the link to the next one in its reference count.
char*& pSuivant(char* pTexte) {
  return reinterpret_cast<char*&>(SEnteteChaine::De(pTexte).nReferences);
}

// The larger the step, the larger the margin. From 1000 bytes, a request for 1050 gives 1200, 1150
// gives 1500, 1400 gives 2000 and 1600 gives 3200. A new block counts from 0, so 1500 gives 3000.
uint32_t nCapaciteBloc(uint32_t nActuelle, uint32_t nDemandee) {
  if (nDemandee <= CXCacheBloc::kPetite) return CXCacheBloc::kPetite;
  if (nDemandee <= CXCacheBloc::kMoyenne) return CXCacheBloc::kMoyenne;
  const uint32_t nAjout = nDemandee - nActuelle;
  if (nAjout < nActuelle / 10) return nActuelle + nActuelle / 5;
  if (nAjout < nActuelle / 5) return nActuelle + nActuelle / 2;
  if (nAjout < nActuelle / 2) return nActuelle * 2;
  return nDemandee * 2;
}

/// The block with room for that many bytes, moved or new; null when memory is short. The growth margin is
/// given up when there is no memory for it.
char* pDimensionne(char* pTexte, uint32_t nActuelle, uint32_t nDemandee) {
  constexpr uint32_t nAutour = sizeof(SEnteteChaine) + 4;
  char* const pZone = pTexte ? pTexte - sizeof(SEnteteChaine) : nullptr;
  uint32_t nCapacite = nCapaciteBloc(nActuelle, nDemandee);
  void* pNouvelle = realloc(pZone, nCapacite + nAutour);
  // A failed realloc leaves the old block intact, so it can be tried again with the exact size,
  // and the caller still has its text after a second failure.
  if (!pNouvelle) pNouvelle = realloc(pZone, (nCapacite = nDemandee) + nAutour);
  if (!pNouvelle) return nullptr;
  pTexte = static_cast<char*>(pNouvelle) + sizeof(SEnteteChaine);
  SEnteteChaine::De(pTexte).nCapacite = nCapacite;
  return pTexte;
}

}  // namespace

char* CXCacheBloc::pPrendBloc(uint32_t nCapacite) {
  const int n = nListe(nCapacite);
  if (n < 0 || !m_pBlocs[n]) return nullptr;
  --m_nBlocs[n];
  // The link is read before the exchange replaces the head. It overwrote the reference count,
  // which whoever takes the block must set again.
  return std::exchange(m_pBlocs[n], pSuivant(m_pBlocs[n]));
}

int32_t CXCacheBloc::bRendBloc(char* pTexte) {
  const SEnteteChaine& entete = SEnteteChaine::De(pTexte);
  const int n = nListe(entete.nCapacite);
  // Another module's allocator may be unloaded before its blocks are used again.
  if (n < 0 || m_nBlocs[n] >= kMaximum || entete.pclAllocateur != &gclAllocateurChaine || !gbGardeBlocs)
    return 0;
  pSuivant(pTexte) = std::exchange(m_pBlocs[n], pTexte);
  ++m_nBlocs[n];
  return 1;
}

void CXCacheBloc::Vide() {
  for (int n = 0; n < 2; ++n) {
    while (char* pTexte = m_pBlocs[n]) {
      // The link lies in the block itself and must be read before the block is freed.
      m_pBlocs[n] = pSuivant(pTexte);
      SEnteteChaine::De(pTexte).pclAllocateur->LibereBloc(pTexte);
    }
    m_nBlocs[n] = 0;
  }
}

CXCacheBloc* CXAllocateurChaine::pclCache() {
  // The allocator's own lists have no lock, so they serve only while gbMultithread is off. After
  // that a thread without a cache gets null and works with the heap.
  if (!gbMultithread) return this;
  if (gnSlotCachesBlocs == platform::kNoSlot) return nullptr;
  return static_cast<CXCacheBloc*>(platform::slot(gnSlotCachesBlocs));
}

int32_t CXAllocateurChaine::nAlloueBloc(char** ppTexte, uint32_t nCapacite) {
  CXCacheBloc* const pclCache = this->pclCache();
  char* pTexte = pclCache ? pclCache->pPrendBloc(nCapaciteBloc(0, nCapacite)) : nullptr;
  if (!pTexte) {
    pTexte = pDimensionne(nullptr, 0, nCapacite);
    if (!pTexte) return CR_MEMOIRE;
    SEnteteChaine::De(pTexte).pclAllocateur = this;
  }
  // A block from a list still holds its old header. Its capacity and allocator stay valid, the
  // other fields and the zero bytes at both ends are set anew.
  SEnteteChaine& entete = SEnteteChaine::De(pTexte);
  entete.nGenre = 0;
  entete.nReferences = 1;
  entete.nLongueur = 0;
  memset(pTexte, 0, 2);
  memset(pTexte + entete.nCapacite, 0, 2);
  *ppTexte = pTexte;
  return CR_OK;
}

int32_t CXAllocateurChaine::nRealloueBloc(char** ppTexte, uint32_t nCapacite) {
  const SEnteteChaine& ancien = SEnteteChaine::De(*ppTexte);
  CXCacheBloc* const pclCache = this->pclCache();
  char* pTexte = pclCache ? pclCache->pPrendBloc(nCapaciteBloc(ancien.nCapacite, nCapacite)) : nullptr;
  if (pTexte) {
    SEnteteChaine& entete = SEnteteChaine::De(pTexte);
    entete.nGenre = ancien.nGenre;
    entete.nReferences = 1;
    entete.nLongueur = ancien.nLongueur;
    // The 2 bytes behind the content go along, so nCapacite must be at least the present length.
    memcpy(pTexte, *ppTexte, ancien.nLongueur + 2);
    // Must come last: ancien refers to the header of this block, which is now freed or linked into
    // a list.
    RendBloc(*ppTexte);
  } else {
    pTexte = pDimensionne(*ppTexte, ancien.nCapacite, nCapacite);
    if (!pTexte) return CR_MEMOIRE;
  }
  // The end has moved with the capacity, so its zero bytes are written again.
  memset(pTexte + SEnteteChaine::De(pTexte).nCapacite, 0, 2);
  *ppTexte = pTexte;
  return CR_OK;
}

void CXAllocateurChaine::RendBloc(char* pTexte) {
  CXCacheBloc* const pclCache = this->pclCache();
  if (!pclCache || !pclCache->bRendBloc(pTexte)) LibereBloc(pTexte);
}

void CXAllocateurChaine::LibereBloc(char* pTexte) {
  free(pTexte - sizeof(SEnteteChaine));
}
