#pragma once

#include "elements/Element.h"
#include "interpreter/threads/ContexteThread.h"

/// A parameter that a component module passes by reference: writes go into the module's own holder, which
/// keeps its type, and raise its flag.
class CElementParametre final : public CElement, public CDansPool<POOL_PARAMETRE> {
 public:
  /// Both belong to the module; the flag may be null.
  CElementParametre(CValeurDynamique& porteur, int32_t* pbEcrit) : m_porteur(porteur), m_pbEcrit(pbEcrit) {}

  int32_t eGetGenreElement() override { return GE_PARAMETRE; }
  uint16_t wGetTypeValeur() override;
  int32_t bSetValeur(const SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur, uint32_t nOption) override;
  int32_t bGetValeur(SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur) override;
  int32_t bIncremente(CVM* pclVM, CXError* pclErreur) override;
  int32_t bDecremente(CVM* pclVM, CXError* pclErreur) override;
  int32_t bSetOctets(const void* pOctets, uint32_t nOctets, CXError* pclErreur) override;
  int32_t bGetOctets(const void** ppOctets, uint32_t* pnOctets, CXError* pclErreur) override;
  int32_t bSetOctetsBis(const void* pOctets, uint32_t nOctets, CXError* pclErreur) override;
  int32_t bGetOctetsBis(const void** ppOctets, uint32_t* pnOctets, CXError* pclErreur) override;
  CElement* pclClone() override;
  void Detruit(uint32_t nDrapeaux) override;

 private:
  bool bEcritOctets(const void* pOctets, uint32_t nOctets);
  bool bLitOctets(const void*& pOctets, uint32_t& nOctets) const;

  CValeurDynamique& m_porteur;
  int32_t* m_pbEcrit;
};
