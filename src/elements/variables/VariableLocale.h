#pragma once

#include "elements/VariableNative.h"

// Variables that lie in the block of a table: their end leaves the memory to the table.

/// For types whose values own nothing.
class CVariableLocale final : public CVariableNative {
 public:
  using CVariableNative::CVariableNative;

  int32_t nGetGenreSauvegarde() override { return 3; }
  void Detruit(uint32_t) override { this->~CVariableLocale(); }
};

/// For all others.
class CVariableLocaleContenu final : public CVariable {
 public:
  using CVariable::CVariable;

  int32_t nGetGenreSauvegarde() override { return 4; }
  void Detruit(uint32_t) override { this->~CVariableLocaleContenu(); }
};
static_assert(sizeof(CVariableLocale) == sizeof(CVariable) &&
              sizeof(CVariableLocaleContenu) == sizeof(CVariable));
