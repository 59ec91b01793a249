#pragma once

#include "values/Valeur.h"

/// What a storage has beyond its own bytes, and how that is released and shared.
enum class FormeStockage {
  EnPlace,       // nothing
  Chaine,        // a string handle
  Variant,       // a holder
  Objet,         // the handle of an object, as a cell has it
  Proprietaire,  // what only the owner of the type knows
};
FormeStockage Forme(const STypeVM& stType);

/// The type of the cells that hold such an object.
constexpr uint16_t wCodeCellule(uint16_t wCode) {
  switch (wCode) {
    case kAutomationDynamique:
    case kDotNetDynamique:
    case kObjetDynamique:
      return wCode & 0xFF;
    default:
      return wCode;
  }
}
