#pragma once

#include <cstdint>

class CValeurDynamique;

/// Array that grows by index and knows which entries were handed out. New entries are 0 or empty.
template <class T>
class CXTableauIndexe {
 public:
  // The operation table, shared with component modules. 0: no memory, and nothing has changed.
  virtual int32_t Alloue(int32_t nNombre);        // 0: an empty array with that capacity
  virtual int32_t AgranditPour(int32_t nIndice);  // 1: the new capacity
  virtual int32_t Agrandit();                     // 2: by one step
  virtual void Vide();                            // 3

  CXTableauIndexe(int32_t nCapacite, int32_t nPas) : m_nPas(nPas) { Alloue(nCapacite); }
  ~CXTableauIndexe() { Vide(); }
  CXTableauIndexe(const CXTableauIndexe&) = delete;
  CXTableauIndexe& operator=(const CXTableauIndexe&) = delete;

  T* pGetElement(int32_t nIndice);  // marks it used; null when memory is short
  bool bUtilise(int32_t nIndice) const { return nIndice < m_nNombre && m_pMarques[nIndice]; }
  int32_t nNombre() const { return m_nNombre; }  // one past the highest entry handed out
  int32_t nCapacite() const { return m_nCapacite; }

 private:
  int32_t nSetCapacite(int64_t nCapacite);

  T* m_pElements = nullptr;
  uint32_t* m_pMarques = nullptr;
  int32_t m_nCapacite = 0;
  int32_t m_nNombre = 0;
  int32_t m_nPas;
};

/// What values of type 64 hold.
struct CXTableauMarque final : CXTableauIndexe<uint32_t> {
  using CXTableauIndexe::CXTableauIndexe;
};
/// What values of type 82 hold.
struct CXTableauPool final : CXTableauIndexe<CValeurDynamique> {
  using CXTableauIndexe::CXTableauIndexe;
};
static_assert(sizeof(CXTableauMarque) == 24);
