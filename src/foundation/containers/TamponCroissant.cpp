#include "foundation/containers/TamponCroissant.h"

#include <cstdlib>
#include <utility>

#include "foundation/strings/Chaine.h"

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
  CXChaine copie;  // of a part of this buffer, which moves when it grows
  if (static_cast<uint32_t>(static_cast<const uint8_t*>(pOctets) - m_pDonnees) < m_nUtilises) {
    if (copie.nSetOctets(pOctets, nOctets)) return false;
    pOctets = copie.pBloc();
  }
  if (nOctets >= kTailleRefusee || !bAgrandit(m_nUtilises + nOctets)) return false;
  memcpy(m_pDonnees + m_nUtilises, pOctets, nOctets);
  m_nUtilises += nOctets;
  return true;
}
