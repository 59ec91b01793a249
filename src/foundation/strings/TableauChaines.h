#pragma once

#include "foundation/strings/Chaine.h"

/// Array of strings that grows by index. Places at and beyond the count hold no string.
class CXTableauChaines {
 public:
  // The operation table, shared with component modules. False: no memory, and nothing has changed.
  virtual void Detruit(uint32_t nDrapeaux) { DetruitObjet(this, nDrapeaux); }  // 0
  virtual int32_t Alloue(int32_t nNombre);        // 1: an empty array with that capacity
  virtual int32_t AgranditPour(int32_t nIndice);  // 2
  virtual int32_t Agrandit();                     // 3: by one step
  virtual void Libere();                          // 4: the strings and the block

  CXTableauChaines(int32_t nCapacite, int32_t nPas) : m_nPas(nPas) { Alloue(nCapacite); }
  ~CXTableauChaines() { Libere(); }
  CXTableauChaines(const CXTableauChaines&) = delete;
  CXTableauChaines& operator=(const CXTableauChaines&) = delete;

  /// The string at an index, to read or to assign; the count follows. Null when memory is short.
  CXChaine* ppGetElement(int32_t nIndice);
  [[nodiscard]] bool bAjouteTexte(const char* pszTexte);
  [[nodiscard]] bool bAjouteOctets(const void* pOctets, uint32_t nOctets);
  bool PartageElement(int32_t nIndice, const CXChaine& chaine);
  void Supprime(int32_t nIndice) { SupprimeElements(nIndice, 1); }
  void SupprimePremiers(int32_t nNombre) { SupprimeElements(0, nNombre); }
  void LibereElements() { SupprimeElements(0, m_nNombre); }

  int32_t nNombre() const { return m_nNombre; }
  int32_t nCapacite() const { return m_nCapacite; }

 private:
  int32_t bSetCapacite(int64_t nCapacite);
  void SupprimeElements(int32_t nIndice, int32_t nNombre);

  CXChaine* m_pChaines = nullptr;
  int32_t m_nCapacite = 0;
  int32_t m_nNombre = 0;
  int32_t m_nPas;
};
static_assert(sizeof(CXTableauChaines) == 20);
