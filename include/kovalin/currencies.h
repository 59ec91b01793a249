#pragma once

#include <cstdint>

/// The currencies and their fixed rates against the euro. Belongs to the engine; gone when it is unloaded.
struct STauxDeChange {
  int32_t* pTaux;          // millionths of a unit for one euro; 0: no fixed rate
  char (*pszSymboles)[8];  // with a NUL each
  uint16_t nNombre;
};
static_assert(sizeof(STauxDeChange) == 12);

extern "C" __attribute__((visibility("default"))) STauxDeChange* OBJ_pclGetTauxDeChange();
