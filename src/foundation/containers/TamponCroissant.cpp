#include "foundation/containers/TamponCroissant.h"

#include <cstdlib>
#include <utility>

#include "kovalin/codes.h"

void CXTamponCroissant::Libere() {
  free(std::exchange(m_pDonnees, nullptr));
  m_nUtilises = m_nCapacite = 0;
}

bool CXTamponCroissant::bAgrandit(uint32_t nOctets) {
  if (!m_bCroissant || nOctets >= kTailleRefusee) return false;
  uint32_t nCapacite = m_nCapacite ? m_nCapacite : nOctets;
  while (nCapacite < nOctets) nCapacite *= 2;
  void* const pDonnees = realloc(m_pDonnees, nCapacite);
  if (!pDonnees) return false;
  m_pDonnees = static_cast<uint8_t*>(pDonnees);
  m_nCapacite = nCapacite;
  return true;
}

bool CXTamponCroissant::bAjouteAuDela(const void* pOctets, uint32_t nOctets) {
  // The bytes may be part of this buffer, which moves when it grows.
  const uintptr_t nPosition = reinterpret_cast<uintptr_t>(pOctets) - reinterpret_cast<uintptr_t>(m_pDonnees);
  if (nOctets >= kTailleRefusee || !bAgrandit(m_nUtilises + nOctets)) return false;
  memcpy(m_pDonnees + m_nUtilises, nPosition < m_nUtilises ? m_pDonnees + nPosition : pOctets, nOctets);
  m_nUtilises += nOctets;
  return true;
}
