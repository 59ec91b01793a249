#pragma once

#include <cstdint>

#include "platform/shared.h"

/// The view of a shared zone, taken back with the object. Other processes change the zone while it is read,
/// and may shorten it: then only bLit is safe.
class CXVueMappee {
 public:
  CXVueMappee() = default;
  CXVueMappee(const platform::Ref<platform::Zone>& zone, bool bEcriture) { bMappe(zone, bEcriture); }
  ~CXVueMappee() { Demappe(); }
  CXVueMappee(const CXVueMappee&) = delete;
  CXVueMappee& operator=(const CXVueMappee&) = delete;

  bool bMappe(const platform::Ref<platform::Zone>& zone, bool bEcriture);  // false: no zone, or refused
  void Demappe();

  uint8_t* pVue() const { return m_pVue; }  // null: none
  uint32_t nTaille() const { return m_nTaille; }
  /// False when so many bytes are not there.
  [[nodiscard]] bool bLit(uint32_t nPosition, void* pDestination, uint32_t nOctets) const;

 private:
  uint8_t* m_pVue = nullptr;
  uint32_t m_nTaille = 0;
};
