#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>

/// Byte buffer that doubles its room on demand; serialisers and the debugger link write into it.
///
/// The additions without an answer leave out what does not fit: ask bComplet() once at the end.
class CXTamponCroissant {
 public:
  CXTamponCroissant() = default;
  ~CXTamponCroissant() { Libere(); }
  CXTamponCroissant(const CXTamponCroissant&) = delete;
  CXTamponCroissant& operator=(const CXTamponCroissant&) = delete;

  void Libere();
  bool bAgrandit(uint32_t nOctets);  // room for that many in all

  void AjouteOctet(uint8_t n) { Ajoute(&n, 1); }
  void AjouteMot(uint16_t n) { Ajoute(&n, 2); }
  void AjouteEntier(uint32_t n) { Ajoute(&n, 4); }
  void Ajoute(const void* pOctets, uint32_t nOctets) { m_bComplet &= bAjoute(pOctets, nOctets); }
  [[nodiscard]] bool bAjoute(const void* pOctets, uint32_t nOctets) {
    if (nOctets > m_nCapacite - m_nUtilises) return bAjouteAuDela(pOctets, nOctets);
    std::copy_n(static_cast<const uint8_t*>(pOctets), nOctets, m_pDonnees + m_nUtilises);
    m_nUtilises += nOctets;
    return true;
  }
  [[nodiscard]] bool bAjouteTexte(const char* pszTexte) { return bAjoute(pszTexte, strlen(pszTexte)); }
  /// A 32-bit length, then the text in UTF-8.
  [[nodiscard]] bool bAjouteTexteUTF8(const char* pszTexte);

  const uint8_t* pDonnees() const { return m_pDonnees; }
  uint32_t nUtilises() const { return m_nUtilises; }
  uint32_t nCapacite() const { return m_nCapacite; }
  bool bComplet() const { return m_bComplet; }
  void SetCroissant(bool bCroissant) { m_bCroissant = bCroissant; }

 private:
  bool bAjouteAuDela(const void* pOctets, uint32_t nOctets);

  uint8_t* m_pDonnees = nullptr;
  uint32_t m_nUtilises = 0;
  uint32_t m_nCapacite = 0;
  uint32_t m_bCroissant = 1;
  bool m_bComplet = true;
};
