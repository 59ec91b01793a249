#pragma once

#include <cstddef>
#include <cstdint>

class CVM;
struct SValeurVM;

/// What goes with every call into an object of a component module.
class CContexteAppelExterne {
 public:
  explicit CContexteAppelExterne(CVM* pclVM) : m_pclVM(pclVM) {}
  virtual void Detruit(uint32_t /*nDrapeaux*/) {}  // 0: the caller owns it

  uint32_t m_nTaille = 20;
  CVM* m_pclVM;  // for which the call is made; may be null
  uint32_t m_tabReserve[2] = {};

 protected:
  ~CContexteAppelExterne() = default;
};

/// The same for a call of an entry of an object's class, which can have a result.
class CContexteAppelModule final : public CContexteAppelExterne {
 public:
  using CContexteAppelExterne::CContexteAppelExterne;

  int32_t m_nMot = -1;
  uint32_t m_tabMots[3] = {};  // they describe the call
  SValeurVM* m_pclResultat = nullptr;
};
static_assert(sizeof(CContexteAppelExterne) == 20 && sizeof(CContexteAppelModule) == 40);
