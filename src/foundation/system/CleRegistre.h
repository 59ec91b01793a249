#pragma once

#include <cstdint>

#include "platform/registry.h"

/// The settings that the installed environment keeps for an account: a named key of a product, and a walk
/// over its sub-keys.
class CCleRegistre {
 public:
  /// SOFTWARE\Brevant\<product>\<version>\Common\<name>; an empty name becomes "(empty)". A missing key is
  /// made, or a failure.
  bool bOuvre(const char* pszProduit, const char* pszVersion, const char* pszNom, bool bCree);
  void __FermeClesRegistre();

  /// Makes the next sub-key of the opened key the current one. False: there is none left.
  bool __bSousCleSuivante();
  const platform::Ref<platform::Key>& Courante() const { return m_courante; }  // first the opened key itself
  bool __bLitValeurDWORD(const char* pszNom, uint32_t& nValeur) const;         // at most 4 bytes of it

 private:
  platform::Ref<platform::Key> m_ouverte;
  platform::Ref<platform::Key> m_courante;
  uint32_t m_nIndice = 0;  // of the next sub-key
};
