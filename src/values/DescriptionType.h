#pragma once

#include <cstdint>

#include "foundation/Partage.h"

class CXSerialBuffer;

/// What the description word of a type refers to for classes, structures, arrays and containers. Counted by
/// its second field; the operations here come first in every description's table.
class CDescriptionType {
 public:
  virtual uint32_t nGetTailleDonnees() { return 0; }  // 0: bytes of a value in native storage
  virtual uint32_t nGetTaille(uint32_t /*nDisposition*/) { return 0; }  // 1: in target layout 0 to 5
  virtual void EcritIdentite(CXSerialBuffer*, void*, uint32_t) {}       // 2
  virtual int32_t bCharge(CXSerialBuffer*, uint32_t /*nOptions*/, void* /*pclCatalogue*/) { return 0; }  // 3
  virtual int32_t bOption(uint32_t, uint32_t) { return 0; }                                              // 4
  virtual int32_t bEcrit(CXSerialBuffer*, void*, uint32_t, uint32_t) { return 0; }                       // 5
  virtual int32_t Operation6(uint32_t, uint32_t, uint32_t, uint32_t, uint32_t) { return 0; }             // 6
  virtual void Detruit(uint32_t nDrapeaux) = 0;                                                          // 7

  CDescriptionType(const CDescriptionType&) = delete;
  CDescriptionType& operator=(const CDescriptionType&) = delete;

  void AjouteReference() { ::AjouteReference(m_nReferences); }
  void Libere() {
    if (nRetireReference(m_nReferences) <= 0) Detruit(1);
  }

 protected:
  CDescriptionType() = default;
  ~CDescriptionType() = default;

  int32_t m_nReferences = 0;
};
static_assert(sizeof(CDescriptionType) == 8);
