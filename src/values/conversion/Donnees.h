#pragma once

#include <concepts>
#include <cstdint>
#include <cstring>
#include <string_view>
#include <tuple>

#include "foundation/strings/Chaine.h"
#include "kovalin/codes.h"
#include "values/calendar/DateHeure.h"
#include "values/conversion/Objets.h"
#include "values/numbers/Monetaire.h"
#include "values/numbers/Numerique.h"

// The data of values as the conversions see it: one C++ type for each kind.

/// Data lies at any address.
template <class T>
T LitDonnee(const void* pPlace) {
  T valeur;
  memcpy(&valeur, pPlace, sizeof valeur);
  return valeur;
}
template <class T>
void EcritDonnee(void* pPlace, const T& valeur) {
  memcpy(pPlace, &valeur, sizeof valeur);
}

struct SBooleen {
  int32_t nValeur;
};
struct SHandle {
  int32_t nValeur;
};
struct SDuree {
  int64_t nValeur;
};
/// The digits of a date (8) or time (9).
template <size_t nChiffres>
struct SChiffres {
  char szTexte[nChiffres + 1];
};
using SDateTexte = SChiffres<8>;
using SHeureTexte = SChiffres<9>;

template <class T>
concept Entier = std::integral<T> && !std::same_as<T, char> && !std::same_as<T, bool>;
template <class T>
concept Nombre = Entier<T> || std::floating_point<T> || std::same_as<T, SMonetaire>;

/// Types 1 to 15, and those whose data is a record.
using TypesDonnees = std::tuple<void, SBooleen, uint8_t, uint16_t, uint32_t, uint64_t, int8_t, int16_t,
                                int32_t, int64_t, SMonetaire, float, double, CNumerique*, int32_t, SHandle>;
template <uint16_t wCode>
struct SDonnee : std::tuple_element<wCode, TypesDonnees> {};
template <>
struct SDonnee<zqDate> {
  using type = SDateTexte;
};
template <>
struct SDonnee<zqHeure> {
  using type = SHeureTexte;
};
template <>
struct SDonnee<zqDateHeure> {
  using type = SDateHeure;
};
template <>
struct SDonnee<zqDurée> {
  using type = SDuree;
};
template <uint16_t wCode>
using Donnee = typename SDonnee<wCode>::type;

inline std::string_view VueChaine(const void* pPlace) {
  char* const pTexte = LitDonnee<char*>(pPlace);
  if (!pTexte) return {};
  return {pTexte, SEnteteChaine::De(pTexte).nLongueur};
}

/// What a source gives: a number, a digit text, a character, the bytes of a buffer, or a C text, which may be
/// null. Booleans come as integers.
template <uint16_t wCode>
decltype(auto) LitSource(const void* pSource) {
  if constexpr (wCode == zqBooléen) {
    return int32_t{LitDonnee<int32_t>(pSource) != 0};
  } else if constexpr (wCode == zqNumérique) {
    return (*LitDonnee<const CNumerique*>(pSource));
  } else if constexpr (wCode == zqDate || wCode == zqHeure) {
    Donnee<wCode> chiffres{};
    memcpy(chiffres.szTexte, pSource, sizeof chiffres - 1);
    return chiffres;
  } else if constexpr (wCode == zqCaractère) {
    return LitDonnee<char>(pSource);
  } else if constexpr (wCode == zqBuffer) {
    return VueChaine(pSource);
  } else if constexpr (wCode == zqTexteAnsi || wCode == zqChaîne || wCode == zqSourceDeDonnées) {
    return LitDonnee<const char*>(pSource);  // a string's handle points to its text
  } else if constexpr (wCode == kObjetTexte) {
    auto* const piObjet = LitDonnee<IObjetTexte*>(pSource);
    return piObjet ? piObjet->pszTexte() : nullptr;
  } else {
    return LitDonnee<Donnee<wCode>>(pSource);
  }
}
