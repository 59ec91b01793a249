#pragma once

#include <cstdint>

#include "foundation/Operations.h"

/// Growable array of fixed-size elements that are copied byte by byte; the base of the engine's shared list
/// classes. Private bookkeeping uses std::vector. Indexes are not checked; an element handed over may lie in
/// the array itself. Additions answer the new count, or 0 when memory is short: the array then stays as it
/// was.
class CXTableau {
 public:
  // The operation table, shared with component modules.
  virtual int32_t Agrandit();  // 0: by one step; the new capacity
  virtual void Detruit(uint32_t nDrapeaux) { DetruitObjet(this, nDrapeaux); }  // 1
  virtual int32_t Copie(const void* pElements, int32_t nNombre);               // 2: a block of exactly these
  virtual int32_t Compacte();                                             // 3: shrinks the block to the count
  virtual int32_t CopieElements(const void* pElements, int32_t nNombre);  // 4

  CXTableau() = default;
  CXTableau(uint32_t nTailleElement, int32_t nPas, int32_t nJeu);
  ~CXTableau();
  CXTableau(const CXTableau&) = delete;
  CXTableau& operator=(const CXTableau&) = delete;

  void InitPointeurs(int32_t nPas, int32_t nJeu);
  int32_t Ajoute(const void* pElement);
  int32_t Insere(int32_t nIndice, const void* pElement);
  /// Beyond the count, copies of the filler take the places up to the index.
  int32_t SetElement(int32_t nIndice, const void* pElement, const void* pRemplissage);
  bool Reserve(int32_t nNombre);  // room for that many more
  void Echange(int32_t nPremier, int32_t nSecond);
  void Deplace(int32_t nDepuis, int32_t nVers);
  void Supprime(int32_t nIndice, int32_t nNombre);
  int32_t SupprimeUn(int32_t nIndice);  // shrinks beyond the slack; the new count
  void* pCherche(const void* pCle, int32_t (*pfnCompare)(const void* pCle, const void* pElement)) const;
  void Vide();

  int32_t nNombre() const { return m_nNombre; }
  int32_t nCapacite() const { return m_nCapacite; }
  void* pElement(int32_t nIndice) const {
    return m_pDonnees + static_cast<size_t>(nIndice) * m_nTailleElement;
  }
  template <class T>
  T& Element(int32_t nIndice) const {
    return *static_cast<T*>(pElement(nIndice));
  }

 protected:
  bool bSetCapacite(int64_t nCapacite);

  uint32_t m_nTailleElement = 4;
  int32_t m_nNombre = 0;
  int32_t m_nCapacite = 0;
  int32_t m_nPas = 1;
  int32_t m_nJeu = 0;
  uint8_t* m_pDonnees = nullptr;
};
static_assert(sizeof(CXTableau) == 28);
