#pragma once

#include <cstdint>

class CElement;
class CXError;

/// An item of a data file, as the database module hands it out: what stands behind the variables of items.
class IRubriqueQD {
 public:
  // clang-format off
#define RESERVE(n) virtual int32_t nReserve##n() { return 0; }
  RESERVE(0) RESERVE(1) RESERVE(2) RESERVE(3) RESERVE(4) RESERVE(5) RESERVE(6) RESERVE(7) RESERVE(8)
  RESERVE(9) RESERVE(10) RESERVE(11)
  virtual int32_t nGetTaille() = 0;  // 12: number of values of an array; of other items at most 1
#undef RESERVE
  // clang-format on

 protected:
  ~IRubriqueQD() = default;
};

/// An element that keeps a copy of the item's value, of an array's element with that index. Null: the error
/// is set.
CElement* pclCreeRubriqueCopie(IRubriqueQD& rubrique, int32_t nIndice, CXError* pclErreur);
