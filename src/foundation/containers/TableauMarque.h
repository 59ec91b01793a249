#pragma once

#include <cstdint>

/// Array of 32-bit entries that grows by index and knows which of them were handed out. An entry is defined
/// once its user has written it.
class CXTableauMarque {
 public:
  // The operation table, shared with component modules. False: no memory, and nothing has changed.
  virtual int32_t Alloue(int32_t nNombre);        // 0: an empty array with that capacity
  virtual int32_t AgranditPour(int32_t nIndice);  // 1
  virtual int32_t Agrandit();                     // 2: by one step
  virtual void Vide();                            // 3

  CXTableauMarque(int32_t nCapacite, int32_t nPas) : m_nPas(nPas) { Alloue(nCapacite); }
  ~CXTableauMarque() { Vide(); }
  CXTableauMarque(const CXTableauMarque&) = delete;
  CXTableauMarque& operator=(const CXTableauMarque&) = delete;

  uint32_t* pGetElement(int32_t nIndice);  // marks it used; null when memory is short
  bool bUtilise(int32_t nIndice) const { return nIndice < m_nNombre && m_pMarques[nIndice]; }
  int32_t nNombre() const { return m_nNombre; }  // one past the highest entry handed out
  int32_t nCapacite() const { return m_nCapacite; }

 private:
  int32_t bSetCapacite(int64_t nCapacite);

  uint32_t* m_pElements = nullptr;
  uint32_t* m_pMarques = nullptr;
  int32_t m_nCapacite = 0;
  int32_t m_nNombre = 0;
  int32_t m_nPas;
};
static_assert(sizeof(CXTableauMarque) == 24);
