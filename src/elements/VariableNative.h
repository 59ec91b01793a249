#pragma once

#include "elements/Variable.h"

/// A variable of a type whose values hold no content of their own: numbers, dates, times, booleans.
class CVariableNative : public CVariable {
 public:
  using CVariable::CVariable;

  static void* operator new(size_t nOctets, const std::nothrow_t&) noexcept {
    return pAlloueBlocPool(POOL_VARIABLE_NATIVE, nOctets);
  }
  static void operator delete(void* pBloc) { LibereBlocPool(POOL_VARIABLE_NATIVE, pBloc); }
  static void* operator new(size_t, void* pPlace) noexcept { return pPlace; }

  int32_t nGetGenreSauvegarde() override { return 1; }
  void Detruit(uint32_t nDrapeaux) override;
};
