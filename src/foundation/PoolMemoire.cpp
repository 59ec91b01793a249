/*
 * Hands out blocks from a chain of slabs. pAlloue cuts from the top of the newest slab only;
 * Libere marks a block and lowers the top over free blocks at the end. Vide drops all slabs,
 * including blocks still in use.
 */
#include "foundation/PoolMemoire.h"

#include <cstdlib>

namespace {

/// Each block lies between two words with the size of the whole; the first becomes 0 when the block is freed.
constexpr uint32_t kMots = 8;
constexpr uint32_t kOctetsTranche = 10480;

uint32_t& nMot(uint8_t* pPlace) {
  return *reinterpret_cast<uint32_t*>(pPlace);
}

}  // namespace

struct CXPoolMemoire::Tranche {
  Tranche* pPrecedente;
  uint8_t* pSommet;
  uint8_t* pFin;

  uint8_t* pDebut() { return reinterpret_cast<uint8_t*>(this + 1); }
};

void* CXPoolMemoire::pAlloue(uint32_t nOctets) {
  static_assert(sizeof(Tranche) % 8 == 4, "blocks are aligned to 8 behind their first word");
  // Keeps 2 * nBloc within 32 bits.
  if (nOctets > 0x3FFFFFFF) return nullptr;
  // 13 bytes become 16, and take 24 with both words.
  const uint32_t nBloc = (nOctets + 7) / 8 * 8;
  if (!m_pCourante || m_pCourante->pFin - m_pCourante->pSommet < static_cast<int32_t>(nBloc + kMots)) {
    const uint32_t nTranche = std::max(2 * nBloc, kOctetsTranche);
    auto* pNouvelle = static_cast<Tranche*>(malloc(sizeof(Tranche) + nTranche));
    if (!pNouvelle) return nullptr;
    *pNouvelle = {m_pCourante, pNouvelle->pDebut(), pNouvelle->pDebut() + nTranche};
    m_pCourante = pNouvelle;
  }
  uint8_t* pPlace = m_pCourante->pSommet;
  m_pCourante->pSommet += nBloc + kMots;
  nMot(pPlace) = nMot(m_pCourante->pSommet - 4) = nBloc + kMots;
  return pPlace + 4;
}

void CXPoolMemoire::Libere(void* pBloc) {
  uint8_t* pPlace = static_cast<uint8_t*>(pBloc) - 4;
  Tranche** ppTranche = &m_pCourante;
  // The block must come from this pool, or the walk runs off the chain.
  while (pPlace < (*ppTranche)->pDebut() || pPlace >= (*ppTranche)->pFin)
    ppTranche = &(*ppTranche)->pPrecedente;
  Tranche* pTranche = *ppTranche;

  // The rear word stays, as the loop needs it to step back. With A below B, freeing A moves
  // nothing; freeing B then lowers the top past both.
  nMot(pPlace) = 0;
  while (pTranche->pSommet > pTranche->pDebut()) {
    uint8_t* pDernier = pTranche->pSommet - nMot(pTranche->pSommet - 4);
    if (nMot(pDernier)) return;
    pTranche->pSommet = pDernier;
  }
  if (pTranche == m_pCourante) return;  // the next block comes here
  *ppTranche = pTranche->pPrecedente;
  free(pTranche);
}

void CXPoolMemoire::Vide() {
  while (m_pCourante) free(std::exchange(m_pCourante, m_pCourante->pPrecedente));
}
