#pragma once

#include <algorithm>
#include <cstring>
#include <iterator>

#include "values/dynamic/ValeurDynamique.h"

// The variant (type 31) of a native storage, which may lie at any address. Zeros are an empty one.

/// The holder as it lies there, to be read.
class CVueVariant {
 public:
  explicit CVueVariant(const void* pStockage) {
    memcpy(m_tab, pStockage, sizeof m_tab);
    if (std::all_of(m_tab, std::end(m_tab), [](uint8_t n) { return n == 0; })) new (m_tab) CValeurDynamique;
  }

  const CValeurDynamique& operator*() const {
    return *std::launder(reinterpret_cast<const CValeurDynamique*>(m_tab));
  }

 private:
  alignas(CValeurDynamique) uint8_t m_tab[sizeof(CValeurDynamique)];
};

/// Moves a new content in and the old one out.
inline void EchangeVariant(void* pStockage, CValeurDynamique& porteur) {
  const CVueVariant ancien(pStockage);
  memcpy(pStockage, &porteur, sizeof porteur);
  memcpy(static_cast<void*>(&porteur), &*ancien, sizeof porteur);
}
