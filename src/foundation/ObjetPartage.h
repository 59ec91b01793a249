#pragma once

#include "foundation/Partage.h"

/// Base of the counted objects that component modules release through the second operation of their table.
/// platform::Ref holds them too.
class CObjetPartage {
 public:
  virtual void Detruit(uint32_t nDrapeaux) = 0;  // 0
  virtual int32_t Release() {                    // 1
    const int32_t nReferences = nRetireReference(m_nReferences);
    if (nReferences == 0) Detruit(1);
    return nReferences;
  }

  CObjetPartage(const CObjetPartage&) = delete;
  CObjetPartage& operator=(const CObjetPartage&) = delete;
  void AjouteReference() { ::AjouteReference(m_nReferences); }
  void retain() { AjouteReference(); }
  void release() { Release(); }

  int32_t m_nReferences = 0;

 protected:
  CObjetPartage() = default;
  ~CObjetPartage() = default;
};
