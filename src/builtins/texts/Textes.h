#pragma once

#include <new>
#include <string_view>

#include "builtins/Entree.h"
#include "foundation/strings/ChainesTypees.h"

// Texts as the built-in functions see them: the characters of ANSI texts and buffers are bytes, those of
// Unicode texts 16-bit units.

template <class C>
using Vue = std::basic_string_view<C>;

template <class C>
Vue<C> Caracteres(const CXChaine& texte) {
  return {reinterpret_cast<const C*>(texte.pszTexte()), texte.nLongueur() / sizeof(C)};
}

/// A new text of these characters.
template <class C>
STexteType Texte(Vue<C> caracteres, uint16_t wType) {
  STexteType resultat{{}, wType};
  const uint32_t nOctets = caracteres.size() * sizeof(C);
  if (!nOctets) return resultat;
  const int nReponse = wType == zqBuffer ? resultat.texte.nSetOctets(caracteres.data(), nOctets)
                                         : resultat.texte.nSetBuffer(caracteres.data(), nOctets);
  if (nReponse >= CR_MEMOIRE) throw std::bad_alloc();
  resultat.texte.SetTypeChaine(wType);
  return resultat;
}
template <class C>
STexteType Texte(const std::basic_string<C>& caracteres, uint16_t wType) {
  return Texte(Vue<C>(caracteres), wType);
}

/// What functions answer that have no text to give.
inline STexteType TexteEOT(uint16_t wType) {
  return wType == zqChaîneUnicode ? Texte(Vue<char16_t>(u"\x04"), wType) : Texte(Vue<char>("\x04"), zqChaîne);
}

/// Runs the action with the characters of the texts in their common kind, which it gets first.
template <class Action, class... Textes>
auto AvecCaracteres(Action action, const Textes&... textes) {
  const SChaineTypee tabTextes[] = {{const_cast<CXChaine*>(&textes.texte), textes.wType}...};
  SChainesAccordees accord;
  if (nConcateneChainesConverties(tabTextes, accord) >= CR_MEMOIRE) throw std::bad_alloc();
  return [&]<size_t... i>(std::index_sequence<i...>) {
    return accord.wType == zqChaîneUnicode ? action(accord.wType, Caracteres<char16_t>(*accord.pclTextes[i])...)
                                           : action(accord.wType, Caracteres<char>(*accord.pclTextes[i])...);
  }
  (std::index_sequence_for<Textes...>());
}
