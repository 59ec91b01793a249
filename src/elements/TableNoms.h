#pragma once

#include <array>
#include <cstdint>
#include <forward_list>
#include <string>
#include <string_view>
#include <utility>

/// How the table of names sees a text: in capitals and without accents.
uint32_t nHacheNom(std::string_view nom);
bool bMemeNom(std::string_view a, std::string_view b);

/// The names under which the engine offers its identifiers, each with what its user hangs on it. Neither case
/// nor accents count. Component modules see the names in the order of the walk.
template <class Valeur>
class CTableNoms {
 public:
  struct Noeud {
    std::string nom;
    Valeur valeur;
  };

  /// Null: not there. An empty name is never found.
  Noeud* pclCherche(std::string_view nom) {
    if (nom.empty()) return nullptr;
    for (Noeud& noeud : pclBucket(nom)) {
      if (bMemeNom(noeud.nom, nom)) return &noeud;
    }
    return nullptr;
  }

  /// For a name that was not found.
  Noeud& Ajoute(std::string_view nom, Valeur valeur) {
    return pclBucket(nom).emplace_front(Noeud{std::string(nom), std::move(valeur)});
  }

  /// A walk over all names; null at its end. A bucket shows its latest name first.
  Noeud* pclPremier() {
    m_nAlveole = 0;
    m_courant = m_tabAlveoles[0].begin();
    return pclCourant();
  }
  Noeud* pclSuivant() {
    ++m_courant;
    return pclCourant();
  }

 private:
  using Alveole = std::forward_list<Noeud>;

  Alveole& pclBucket(std::string_view nom) { return m_tabAlveoles[nHacheNom(nom) % m_tabAlveoles.size()]; }
  Noeud* pclCourant() {
    while (m_courant == m_tabAlveoles[m_nAlveole].end()) {
      if (m_nAlveole + 1 == m_tabAlveoles.size()) return nullptr;
      m_courant = m_tabAlveoles[++m_nAlveole].begin();
    }
    return &*m_courant;
  }

  std::array<Alveole, 109> m_tabAlveoles;
  uint32_t m_nAlveole = 0;
  typename Alveole::iterator m_courant;
};
