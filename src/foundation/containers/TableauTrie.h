#pragma once

#include <cstdint>
#include <vector>

#include "foundation/strings/Sz.h"

/// A list of texts that can be sorted, searched, joined and split. Null texts count as empty; indexes are not
/// checked.
class CXTableauTrie {
 public:
  int32_t nNombre() const { return m_tabTextes.size(); }
  CXSz& Element(int32_t nIndice) { return m_tabTextes[nIndice]; }
  const CXSz& Element(int32_t nIndice) const { return m_tabTextes[nIndice]; }

  void Ajoute(const char* pszTexte) { m_tabTextes.emplace_back(pszTexte); }
  void AjouteDebut(const char* pszTexte, int32_t nCaracteres) {
    m_tabTextes.emplace_back(pszTexte, nCaracteres);
  }
  void AjouteN(const char* pszTexte, int32_t nCopies) {
    m_tabTextes.resize(nNombre() + nCopies, CXSz(pszTexte));
  }
  int32_t AjouteTableau(const CXTableauTrie& autre);  // the new count
  void Insere(int32_t nIndice, const char* pszTexte);
  void Remplace(const char* pszTexte, int32_t nIndice) { m_tabTextes[nIndice].Affecte(pszTexte); }
  int32_t SupprimeA(int32_t nIndice);  // the new count
  void Vide() { m_tabTextes.clear(); }

  /// -1 when there is none. Unless exact, neither case nor accents count.
  int32_t nCherche(const char* pszTexte, bool bExact, int32_t nPremier = 0) const;

  // By bytes, but for the one that ignores the case of plain letters.
  void Trie();
  void TrieSansCasse();
  void TrieDecroissant();

  [[nodiscard]] bool bJoint(CXSz& szTexte, const char* pszSeparateur) const;  // false: no memory
  void Decoupe(const char* pszTexte, const char* pszSeparateur);              // an empty text is one element

 private:
  std::vector<CXSz> m_tabTextes;
};
