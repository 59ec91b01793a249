#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "foundation/strings/Sz.h"

class CXSerialBuffer;

/// Texts by number.
class CXTableauIdTexte {
 public:
  void SetTexte(uint32_t nIdentifiant, const char* pszTexte);
  const char* pszCherche(uint32_t nIdentifiant) const;  // empty when there is none
  int32_t nNombre() const { return m_tabTextes.size(); }
  void Vide() { m_tabTextes.clear(); }

  /// Reads a count and as many pairs; texts that are empty do not stay. False when the content ends too
  /// early.
  [[nodiscard]] bool bCharge(CXSerialBuffer& buffer);

 private:
  std::vector<std::pair<uint32_t, CXSz>> m_tabTextes;
};

/// The same with a number for the whole, stored before the count.
class CXListeEnregistrements : public CXTableauIdTexte {
 public:
  uint32_t nEntete() const { return m_nEntete; }
  void Vide();
  [[nodiscard]] bool bCharge(CXSerialBuffer& buffer);

 private:
  uint32_t m_nEntete = 0;
};
