#include "foundation/containers/TableauMarque.h"

#include <utility>

#include "foundation/containers/BlocMemoire.h"

int32_t CXTableauMarque::bSetCapacite(int64_t nCapacite) {
  if (!bRedimensionne(m_pElements, m_nCapacite, nCapacite)) return false;
  if (!bRedimensionne(m_pMarques, m_nCapacite, nCapacite)) return false;
  m_nCapacite = static_cast<int32_t>(nCapacite);
  return true;
}

int32_t CXTableauMarque::Alloue(int32_t nNombre) {
  Vide();
  return nNombre == 0 || bSetCapacite(nNombre);
}

int32_t CXTableauMarque::AgranditPour(int32_t nIndice) {
  return bSetCapacite(int64_t{nIndice} + m_nPas);
}

int32_t CXTableauMarque::Agrandit() {
  return bSetCapacite(int64_t{m_nCapacite} + m_nPas);
}

void CXTableauMarque::Vide() {
  free(std::exchange(m_pElements, nullptr));
  free(std::exchange(m_pMarques, nullptr));
  m_nCapacite = m_nNombre = 0;
}

uint32_t* CXTableauMarque::pGetElement(int32_t nIndice) {
  if (nIndice >= m_nCapacite && !AgranditPour(nIndice)) return nullptr;
  if (nIndice >= m_nNombre) m_nNombre = nIndice + 1;
  m_pMarques[nIndice] = 1;
  return &m_pElements[nIndice];
}
