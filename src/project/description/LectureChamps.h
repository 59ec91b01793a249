#pragma once

#include <concepts>
#include <cstdint>
#include <vector>

#include "foundation/containers/BlocMemoire.h"
#include "foundation/containers/TableauIdTexte.h"
#include "foundation/containers/TableauTrie.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/strings/Sz.h"

/// Reads the fields of a project description from plain content, each from the first version that has it.
/// What does not fit its block or the content makes the whole damaged: the caller then drops what was read.
class CLectureChamps {
 public:
  /// Descriptions with an older format word have no version of their own, and their fields no blocks.
  struct SFormat {
    uint32_t nVersion = 0;
    bool bAncien = false;
  };

  explicit CLectureChamps(CXSerialBuffer& buffer) : m_buffer(buffer) {}

  bool bIntacte() const { return m_bIntacte; }
  void Refuse() { m_bIntacte = false; }

  template <class... T>
  void Lit(T&... champs) {
    (LitChamp(champs), ...);
  }
  template <class... T>
  void Depuis(uint32_t nPremiere, T&... champs) {
    if (format.nVersion >= nPremiere) Lit(champs...);
  }

  /// A size that counts itself, then fields. What follows those that are read here is passed over.
  template <class Lecture>
  void Bloc(Lecture lit) {
    uint32_t nTaille;
    const uint32_t nFin = m_buffer.nLitTailleBloc(&nTaille);
    if (nTaille < sizeof nTaille) Refuse();
    Jusqua(nFin, lit);
  }
  /// A block, but only since the current format.
  template <class Lecture>
  void Section(Lecture lit) {
    if (format.bAncien) return lit();
    Bloc(lit);
  }
  template <class Lecture>
  void Octets(uint32_t nOctets, Lecture lit) {
    if (nOctets > m_buffer.nReste()) return Refuse();
    Jusqua(m_buffer.nPosition() + nOctets, lit);
  }
  /// A count, then as many items, each of at least one byte.
  template <class Lecture>
  void Liste(Lecture lit) {
    uint32_t nNombre;
    Lit(nNombre);
    if (nNombre > m_buffer.nReste()) Refuse();
    for (; nNombre && m_bIntacte; --nNombre) lit();
  }

  SFormat format;
  uint32_t nNiveau = 0;  // of linked projects in each other

 private:
  template <class Lecture>
  void Jusqua(uint32_t nFin, Lecture lit) {
    if (m_bIntacte) lit();
    if (m_buffer.nPosition() > nFin) Refuse();
    m_buffer.SetPosition(nFin);
  }

  template <std::integral T>
  void LitChamp(T& nValeur) {
    if (m_buffer.bLitExact(&nValeur, sizeof nValeur)) return;
    nValeur = 0;
    Refuse();
  }
  void LitChamp(CXSz& szTexte) {
    if (!m_buffer.nReste()) Refuse();
    m_buffer.LitCXSz(szTexte);
  }
  void LitChamp(CXSzValeur& couple) { Lit(couple.szTexte, couple.nValeur); }
  void LitChamp(CXTableauIdTexte& tabTextes) { m_bIntacte &= tabTextes.bCharge(m_buffer); }
  void LitChamp(CXListeEnregistrements& lstTextes) { m_bIntacte &= lstTextes.bCharge(m_buffer); }
  void LitChamp(CXTableauTrie& tabTextes) {
    tabTextes.Vide();
    Liste([&] {
      CXSz szTexte;
      Lit(szTexte);
      tabTextes.Ajoute(szTexte.psz());
    });
  }
  template <class T>
  void LitChamp(std::vector<T>& tabElements) {
    tabElements.clear();
    Liste([&] { Lit(tabElements.emplace_back()); });
  }
  void LitChamp(CXBlocMemoire& bloc) {
    uint32_t nOctets;
    Lit(nOctets);
    Octets(nOctets, [&] {
      const uint8_t* const pOctets = m_buffer.pContenu() + m_buffer.nPosition();
      if (!bloc.SetContenu(pOctets, nOctets)) throw std::bad_alloc();
    });
  }

  CXSerialBuffer& m_buffer;
  bool m_bIntacte = true;
};
