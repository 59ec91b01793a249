#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "foundation/strings/Sz.h"
#include "values/dynamic/ValeurDynamique.h"

class CXSerialBuffer;

/// An attribute that compiled types, members and containers carry.
class CXDescripteur {
 public:
  enum Genre : uint32_t { GD_DRAPEAU = 1, GD_ENTIER, GD_TEXTE, GD_VALEUR };

  int32_t nGetEntier() const;       // 0 when the value is no number
  const char* pszGetTexte() const;  // empty when it has no text

  void Ecrit(CXSerialBuffer& buffer) const;
  [[nodiscard]] bool bLit(CXSerialBuffer& buffer);  // the kind is known already

  Genre m_eGenre = GD_DRAPEAU;  // how the value is saved
  uint32_t m_nIdentifiant = 0;
  CXSz m_szNom;
  CValeurDynamique m_valeur;  // true, for a flag
};

/// A saved value for an object that outlives the buffer.
void LitValeurDurable(CXSerialBuffer& buffer, CValeurDynamique& valeur);

/// The attributes of one owner, copied with it.
class CXPorteurDescripteurs {
 public:
  CXPorteurDescripteurs() = default;
  CXPorteurDescripteurs(const CXPorteurDescripteurs& source);
  CXPorteurDescripteurs(CXPorteurDescripteurs&& source) noexcept = default;
  CXPorteurDescripteurs& operator=(CXPorteurDescripteurs source) noexcept {
    m_ptabDescripteurs.swap(source.m_ptabDescripteurs);
    return *this;
  }

  /// The first one of that identifier; null: none.
  const CXDescripteur* pChercheElement(uint32_t nIdentifiant) const;
  /// All in their order.
  std::span<const CXDescripteur> Elements() const {
    if (!m_ptabDescripteurs) return {};
    return *m_ptabDescripteurs;
  }

  void EcritListeDescripteurs(CXSerialBuffer& buffer) const;
  /// False: one is damaged or of a newer kind; those before it are there, and the position is behind the list
  /// all the same.
  [[nodiscard]] bool bLit(CXSerialBuffer& buffer);

 private:
  std::unique_ptr<std::vector<CXDescripteur>> m_ptabDescripteurs;
};
