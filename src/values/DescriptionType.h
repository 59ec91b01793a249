#pragma once

#include <cstdint>

#include "foundation/Partage.h"

class CCatalogueTypes;
class CXSerialBuffer;

/// What the description word of a type refers to for classes, structures, arrays and containers. Counted by
/// its second field; the operations here come first in every description's table.
class CDescriptionType {
 public:
  virtual uint32_t nGetTailleDonnees() { return 0; }  // 0: bytes of a value in native storage
  virtual uint32_t nGetTaille(uint32_t /*nDisposition*/) { return 0; }  // 1: in target layout 0 to 5
  // The saved forms: the short one tells a known description from others, the full one holds it.
  virtual void EcritIdentite(CXSerialBuffer*, CCatalogueTypes*, uint32_t /*nOptions*/) {}          // 2
  virtual int32_t bCharge(CXSerialBuffer*, uint32_t /*nOptions*/, CCatalogueTypes*) { return 0; }  // 3
  virtual int32_t bFormeComplete(uint32_t, uint32_t /*nOptions*/) { return 0; }  // 4: which one to write
  virtual void EcritComplet(CXSerialBuffer*, CCatalogueTypes*, uint32_t /*nOptions*/,
                            CDescriptionType* /*pclStructure*/) {}  // 5
  virtual int32_t bLitComplet(CXSerialBuffer*, uint32_t /*nOptions*/, CCatalogueTypes*, uint32_t /*nFin*/,
                              uint32_t) {  // 6
    return 0;
  }
  virtual void Detruit(uint32_t nDrapeaux) = 0;  // 7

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
