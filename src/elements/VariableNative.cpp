/*
 * Destroys variables of numbers and booleans through the shared helper DetruitObjet.
 */
#include "elements/VariableNative.h"

#include "foundation/Operations.h"

void CVariableNative::Detruit(uint32_t nDrapeaux) {
  DetruitObjet(this, nDrapeaux);
}
