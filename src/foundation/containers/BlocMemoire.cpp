#include "foundation/containers/BlocMemoire.h"

#include <utility>

int32_t CXBlocMemoire::SetTaille(uint32_t nOctets) {
  if (nOctets == m_nTaille) return 1;
  free(m_pDonnees);
  m_pDonnees = nOctets ? static_cast<uint8_t*>(malloc(nOctets)) : nullptr;
  m_nTaille = m_pDonnees ? nOctets : 0;
  return m_nTaille == nOctets;
}

bool CXBlocMemoire::SetContenu(const void* pOctets, uint32_t nOctets) {
  CXBlocMemoire nouveau;  // the bytes may be part of this block
  if (!nouveau.SetTaille(nOctets)) return false;
  if (nOctets) memcpy(nouveau.m_pDonnees, pOctets, nOctets);
  std::swap(m_pDonnees, nouveau.m_pDonnees);
  std::swap(m_nTaille, nouveau.m_nTaille);
  return true;
}

void LibereListeChainee(void** ppTete) {
  while (void* pNoeud = *ppTete) {
    *ppTete = *static_cast<void**>(pNoeud);
    free(pNoeud);
  }
}
