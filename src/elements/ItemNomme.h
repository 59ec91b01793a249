#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "foundation/strings/Sz.h"
#include "values/dynamic/ValeurDynamique.h"

class CXSerialBuffer;

/// What a saved execution state has kept of an object of the program, such as a window: its name, the values
/// of its properties and its children. The debugger evaluates expressions on it.
class CItemNomme {
 public:
  /// Reads an object without its children. False: the record is damaged. The position is behind it in any
  /// case.
  [[nodiscard]] bool bLit(CXSerialBuffer& buffer);

  CItemNomme* pclAjouteFils(std::unique_ptr<CItemNomme> pclFils, CItemNomme* pclLien);
  /// The item itself or a child; with bLiens also what the item knows that it is linked with. Neither case
  /// nor accents count.
  CItemNomme* pclCherche(const char* pszNom, bool bLiens);
  /// Null: the property was not saved.
  const CValeurDynamique* pclGetPropriete(uint16_t wPropriete) const;

 private:
  CXSz m_szNom;
  std::map<uint16_t, CValeurDynamique> m_tabProprietes;
  std::vector<std::unique_ptr<CItemNomme>> m_tabFils;
  CItemNomme* m_pclLien = nullptr;  // an older item; null: none
};
