#pragma once

#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <utility>

#include "foundation/Operations.h"

/// An owned block of bytes that knows its size; data of archive elements travel in it.
class CXBlocMemoire {
 public:
  // The operation table, shared with component modules.
  virtual void Detruit(uint32_t nDrapeaux) { DetruitObjet(this, nDrapeaux); }  // 0
  /// 1: a block of that size, not initialised; the same size keeps the content. False: no memory, and the
  /// block is empty.
  virtual int32_t SetTaille(uint32_t nOctets);

  CXBlocMemoire() = default;
  ~CXBlocMemoire() { free(m_pDonnees); }
  CXBlocMemoire(const CXBlocMemoire&) = delete;
  CXBlocMemoire& operator=(const CXBlocMemoire&) = delete;

  void Echange(CXBlocMemoire& autre) {
    std::swap(m_pDonnees, autre.m_pDonnees);
    std::swap(m_nTaille, autre.m_nTaille);
  }
  [[nodiscard]] bool SetContenu(const void* pOctets, uint32_t nOctets);

  uint8_t* pDonnees() const { return m_pDonnees; }  // null when the size is 0
  uint32_t nTaille() const { return m_nTaille; }

 private:
  uint8_t* m_pDonnees = nullptr;
  uint32_t m_nTaille = 0;
};
static_assert(sizeof(CXBlocMemoire) == 12);

/// Frees a list whose nodes begin with the pointer to the next one.
void LibereListeChainee(void** ppTete);

/// Gives a C block of plain cells another size; new cells are 0. False: no memory, and nothing has changed.
template <class T>
[[nodiscard]] bool bRedimensionne(T*& pCellules, int64_t nAncienne, int64_t nNouvelle) {
  if (nNouvelle < 1 || nNouvelle > INT32_MAX / static_cast<int64_t>(sizeof(T))) return false;
  T* const pNouvelles = static_cast<T*>(realloc(static_cast<void*>(pCellules), nNouvelle * sizeof(T)));
  if (!pNouvelles) return false;
  if (nNouvelle > nAncienne) {
    memset(static_cast<void*>(pNouvelles + nAncienne), 0, (nNouvelle - nAncienne) * sizeof(T));
  }
  pCellules = pNouvelles;
  return true;
}
