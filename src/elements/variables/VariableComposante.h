#pragma once

#include "elements/Variable.h"

/// A variable that a component module publishes. The module is asked for the value at every access and told
/// of every change. While threads run, both happen under the component-call lock.
class CVariableComposante final : public CVariable, public CDansPool<POOL_VARIABLE_COMPOSANTE> {
 public:
  /// Type 0: the one that the module names. The request goes to the module with each access.
  CVariableComposante(uint32_t nComposant, uint32_t nVariable, uint32_t nType, int32_t nDemande);

  using CDansPool<POOL_VARIABLE_COMPOSANTE>::operator new;
  using CDansPool<POOL_VARIABLE_COMPOSANTE>::operator delete;

  /// Binds storage and type until the next access, for who needs them.
  [[nodiscard]] bool bResout(CVM* pclVM, CXError* pclErreur);

  int32_t bGetValeur(SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur) override;
  int32_t bSetValeur(const SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur, uint32_t nOption) override;
  int32_t bIncremente(CVM* pclVM, CXError* pclErreur) override;
  int32_t bDecremente(CVM* pclVM, CXError* pclErreur) override;
  int32_t bAjoute(const SValeurVM* pclOperande, CVM* pclVM, CXError* pclErreur) override;
  int32_t bSoustrait(const SValeurVM* pclOperande, CVM* pclVM, CXError* pclErreur) override;
  int32_t bAjouteNombre(const SValeurVM& nombre, CVM* pclVM, CXError* pclErreur) override;
  CElement* pclClone() override;
  void Detruit(uint32_t nDrapeaux) override;

 private:
  template <class Operation>
  int32_t bAccede(bool bChange, CVM* pclVM, CXError* pclErreur, Operation operation);

  uint32_t m_nComposant;
  uint32_t m_nVariable;
  uint32_t m_nType;
};
static_assert(sizeof(CVariableComposante) == 88);
