/*
 * Joins a table of variables and the interface that component modules call in one object.
 */
#pragma once

#include "elements/TableVariables.h"
#include "foundation/Interface.h"

/// Variables that a component module keeps for itself.
class CTableVariablesAutonome final : public IInterfaceModule, public CTableVariables {
 public:
  explicit CTableVariablesAutonome(uint32_t nMot) : m_nMot(nMot) {}

  uint32_t nGetVersion() override { return 2; }
  virtual void Reserve6(uint32_t) {}                              // 6
  virtual void DetruitTable(CTableVariablesAutonome* pclTable) {  // 7
    delete pclTable;
  }
  virtual uint32_t nGetMot() { return m_nMot; }  // 8

  // The destructor of CTableVariables is not virtual, so destruction has to start from this type.
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }

 private:
  uint32_t m_nMot;  // the module's
};
