#pragma once

#include "elements/VariableNative.h"

// The variables of a table, whose values lie in the table's block. Saved states tell them from others.

/// For types whose values own nothing.
class CVariableLocale final : public CVariableNative {
 public:
  using CVariableNative::CVariableNative;

  int32_t nGetGenreSauvegarde() override { return 3; }
};

/// For all others.
class CVariableLocaleContenu final : public CVariable {
 public:
  using CVariable::CVariable;

  int32_t nGetGenreSauvegarde() override { return 4; }
};
static_assert(sizeof(CVariableLocale) == sizeof(CVariable) &&
              sizeof(CVariableLocaleContenu) == sizeof(CVariable));
