#pragma once

#include "elements/Variable.h"

/// A variable of a type whose values hold no content of their own: numbers and booleans.
class CVariableNative : public CVariable, public CDansPool<POOL_VARIABLE_NATIVE> {
 public:
  using CVariable::CVariable;

  using CDansPool<POOL_VARIABLE_NATIVE>::operator new;
  using CDansPool<POOL_VARIABLE_NATIVE>::operator delete;

  int32_t nGetFamillePropriete() override { return 2; }
  int32_t bGetValeur(SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur) override;
  int32_t bSetValeur(const SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur, uint32_t nOption) override;
  CElement* pclClone() override;
  int32_t nGetGenreSauvegarde() override { return m_pstDescripteur ? 3 : 1; }
  void Detruit(uint32_t nDrapeaux) override;
};
