#pragma once

#include <cstdint>

class CValeurDynamique;
struct STypeVM;

/// Is shown the elements of an array, list, stack or queue one after another, in their order.
class IVisiteurElements {
 public:
  /// The key is null but in associative arrays. 0 goes on; anything else ends the visit, which answers it.
  virtual int32_t nElement(const CValeurDynamique* pclCle, void* pStockage, const STypeVM& stType) = 0;

 protected:
  ~IVisiteurElements() = default;
};
