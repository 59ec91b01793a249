#include "foundation/containers/TableauMarque.h"

#include <memory>
#include <utility>

#include "foundation/containers/BlocMemoire.h"
#include "values/dynamic/ValeurDynamique.h"

template <class T>
int32_t CXTableauIndexe<T>::nSetCapacite(int64_t nCapacite) {
  // Value holders may be moved byte by byte.
  if (!bRedimensionne(m_pElements, m_nCapacite, nCapacite)) return 0;
  if (!bRedimensionne(m_pMarques, m_nCapacite, nCapacite)) return 0;
  std::uninitialized_value_construct(m_pElements + m_nCapacite, m_pElements + nCapacite);
  return m_nCapacite = static_cast<int32_t>(nCapacite);
}

template <class T>
int32_t CXTableauIndexe<T>::Alloue(int32_t nNombre) {
  Vide();
  return nNombre == 0 || nSetCapacite(nNombre);
}

template <class T>
int32_t CXTableauIndexe<T>::AgranditPour(int32_t nIndice) {
  return nSetCapacite(int64_t{nIndice} + m_nPas);
}

template <class T>
int32_t CXTableauIndexe<T>::Agrandit() {
  return nSetCapacite(int64_t{m_nCapacite} + m_nPas);
}

template <class T>
void CXTableauIndexe<T>::Vide() {
  T* const pElements = std::exchange(m_pElements, nullptr);
  const int32_t nCapacite = std::exchange(m_nCapacite, 0);
  m_nNombre = 0;
  free(std::exchange(m_pMarques, nullptr));
  std::destroy_n(pElements, nCapacite);
  free(pElements);
}

template <class T>
T* CXTableauIndexe<T>::pGetElement(int32_t nIndice) {
  if (nIndice >= m_nCapacite && !AgranditPour(nIndice)) return nullptr;
  if (nIndice >= m_nNombre) m_nNombre = nIndice + 1;
  m_pMarques[nIndice] = 1;
  return &m_pElements[nIndice];
}

template class CXTableauIndexe<uint32_t>;
template class CXTableauIndexe<CValeurDynamique>;
