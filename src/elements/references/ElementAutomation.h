#pragma once

#include "elements/Element.h"
#include "platform/automation.h"

/// An argument of an automation call that the called object may change: a variant that refers to another one,
/// the argument. What comes back goes to the element that stood in its place.
class CElementAutomation final : public CElement {
 public:
  CElementAutomation();
  ~CElementAutomation();

  int32_t eGetGenreElement() override { return GE_AUTOMATION; }
  uint16_t wGetTypeValeur() override;
  void* pGetStockage() override { return &m_stReference; }
  int32_t bSetValeur(const SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur, uint32_t nOption) override;
  int32_t bGetValeur(SValeurVM*, CVM*, CXError*) override { return 0; }
  CElement* pclClone() override { return nullptr; }
  void Detruit(uint32_t nDrapeaux) override;

  platform::Variant m_stValeur;
  CElement* m_pclCible = nullptr;  // with a reference; null: what comes back is dropped

 private:
  platform::Variant m_stReference;
};
