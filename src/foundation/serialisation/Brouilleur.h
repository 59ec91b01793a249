#pragma once

#include <cstdint>

#include "foundation/Operations.h"

/// Scrambles bytes in place under a key state of 16 bytes, so that stored files do not show their content at
/// a glance. It is no protection against someone who has the engine.
///
/// Operations that take a key state use the object's own one for null.
class CXBrouilleur {
 public:
  static constexpr uint32_t kTailleEtat = 16;

  // The operation table, shared with component modules.
  virtual void Detruit(uint32_t nDrapeaux) { DetruitObjet(this, nDrapeaux); }              // 0
  virtual int32_t Release();                                                               // 1
  virtual int32_t SetEtat(const uint8_t* pEtat);                                           // 2
  virtual int32_t SetEtatOctets(const void* pOctets, uint32_t nOctets);                    // 3: the rest is 0
  virtual void DeriveEtat(uint8_t* pEtat, const char* pszCle);                             // 4
  virtual int32_t DeriveEtatPropre(const char* pszCle);                                    // 5
  virtual void Brouille(void* pOctets, uint32_t nOctets, const uint8_t* pEtat = nullptr);  // 6
  virtual void Debrouille(void* pOctets, uint32_t nOctets, const uint8_t* pEtat = nullptr);  // 7
  virtual void __DeriveEtat(uint8_t* pEtat, const char* pszCle);                             // 8

  CXBrouilleur() = default;
  void AjouteReference() { ++m_nReferences; }
  const uint8_t* pEtat() const { return m_tabEtat; }

 private:
  int32_t m_nReferences = 0;
  uint8_t m_tabEtat[kTailleEtat] = {};
};
static_assert(sizeof(CXBrouilleur) == 24);
