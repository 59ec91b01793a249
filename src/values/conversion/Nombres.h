/*
 * Converts between simple kinds of values through overloads of Convertit, chosen by the types of
 * source and target. Several reduce their source to a simpler one and call another overload: a
 * character goes on as an integer, a text for a real as the number read from it. The result
 * reports overflow or refusal, and an overflow can still come with a written target, such as an
 * integer cut to its low bytes.
 */
#pragma once

#include <algorithm>
#include <limits>
#include <type_traits>
#include <utility>

#include "platform/formats.h"
#include "values/conversion/Donnees.h"

// Conversions to booleans, integers, reals, currency, numerics and handles: one overload for each kind of
// source. Texts are not null.

constexpr int32_t nSelon(bool bTient) {
  return bTient ? CR_OK : CR_DEPASSEMENT;
}
constexpr int32_t nSelonStatut(int32_t nStatutNumerique) {
  // Statuses are ordered: from SN_DEPASSEMENT up they all count as overflow.
  return nSelon(nStatutNumerique < SN_DEPASSEMENT);
}

/// The integer part of a real; one beyond 64 bits gives the nearest integer, what is no number 0.
int64_t nTronque(double fValeur);
/// The number that a text starts with, also between 2^63 and 2^64.
uint64_t nLitNonSigne(const char* pszTexte);

// Booleans

constexpr bool bVrai(Entier auto n) {
  return n != 0;
}
constexpr bool bVrai(char cCaractere) {
  return cCaractere != 0;
}
template <std::floating_point S>
constexpr bool bVrai(S fValeur) {
  // Reals strictly between the two limits are false: 0.0000005 is false, 0.000001 is true. The
  // negated test makes NaN true.
  constexpr S kPresqueZero = 0.000001;
  return !(fValeur > -kPresqueZero && fValeur < kPresqueZero);
}
inline bool bVrai(const SMonetaire& stValeur) {
  return stValeur.nVersEntier64Arrondi() != 0;
}
inline bool bVrai(const CNumerique& valeur) {
  return !valeur.bEstNul();
}
inline bool bVrai(const char* pszTexte) {
  return platform::text_to_integer(pszTexte) != 0;
}

template <class S>
int32_t Convertit(const S& source, SBooleen& cible) {
  cible.nValeur = bVrai(source);
  return CR_OK;
}
inline int32_t Convertit(std::string_view octets, SBooleen& cible) {
  if (octets.empty()) return CR_OPERATION_REFUSEE;
  // Only the first byte decides, so the bytes 0, 1 are false.
  cible.nValeur = octets.front() != 0;
  return CR_OK;
}

// Integers

/// Cut to the target's width, with a warning when that changes it.
template <Entier C, Entier S>
int32_t Coupe(S nValeur, C& cible) {
  // 70000 into 16 unsigned bits leaves 4464 in the target, with CR_DEPASSEMENT.
  cible = static_cast<C>(nValeur);
  return nSelon(std::in_range<C>(nValeur));
}

template <Entier C, Entier S>
int32_t Convertit(S nValeur, C& cible) {
  // An unsigned 70000 into uint16_t gives 4464 and CR_OK; the same number from a signed source
  // gives 4464 and CR_DEPASSEMENT.
  const int32_t nResultat = Coupe(nValeur, cible);
  constexpr bool bSansSignes = std::unsigned_integral<S> && std::unsigned_integral<C>;
  return bSansSignes ? CR_OK : nResultat;  // between these programs only want the low bytes
}

template <Entier C>
int32_t Convertit(SHandle handle, C& cible) {
  cible = static_cast<C>(handle.nValeur);
  return CR_OK;
}

template <Entier C, std::floating_point S>
int32_t Convertit(S fValeur, C& cible) {
  // As reals the highest integers may be the next power of two.
  constexpr S kMinimum = std::numeric_limits<C>::min();
  constexpr S kMaximum = static_cast<S>(std::numeric_limits<C>::max());
  // nTronque stops at INT64_MAX, so for uint64_t the reals from 2^63 up are cast directly, and
  // those from 2^64 up give the highest integer.
  if (std::same_as<C, uint64_t> && fValeur >= S{0x1p63}) {
    cible = fValeur < S{0x1p64} ? static_cast<C>(fValeur) : std::numeric_limits<C>::max();
  } else {
    cible = static_cast<C>(nTronque(fValeur));
  }
  // Compares the real before its fraction is cut: -0.5 into an unsigned target gives 0 with
  // CR_DEPASSEMENT. NaN fails both tests and also gives 0 with the warning.
  return nSelon(fValeur >= kMinimum && fValeur <= kMaximum);
}

template <Entier C>
int32_t Convertit(const SMonetaire& stValeur, C& cible) {
  // uint64_t gets its value from another method than the other integers, and without a warning.
  if constexpr (std::same_as<C, uint64_t>) {
    cible = stValeur.nVersEntier64Arrondi();
    return CR_OK;
  } else {
    return Coupe(stValeur.nVersEntier64(), cible);
  }
}

template <Entier C>
int32_t Convertit(const CNumerique& valeur, C& cible) {
  int64_t nValeur;
  const int32_t nStatut = valeur.nVersEntier64(nValeur);
  // std::max keeps the worse of the two results, the reading as 64 bits and the cut to the target.
  const int32_t nResultat = std::max(Coupe(nValeur, cible), nSelonStatut(nStatut));
  if constexpr (std::unsigned_integral<C> && sizeof(C) >= 4) {  // these refuse whatever is negative
    uint64_t nNonSigne;
    // Replaces the signed outcome, since numbers from 2^63 up only fit the unsigned reading. When
    // this reading fails, the target keeps what the signed one gave.
    return nSelonStatut(valeur.nVersNonSigne64(nNonSigne)) ? CR_DEPASSEMENT : Coupe(nNonSigne, cible);
  }
  return nResultat;
}

template <Entier C>
int32_t Convertit(const char* pszTexte, C& cible) {
  if constexpr (std::same_as<C, uint64_t>) {
    // The reading stops at UINT64_MAX by itself, so no warning comes from a text that is beyond.
    cible = nLitNonSigne(pszTexte);
    return CR_OK;
  } else {
    return Coupe(platform::text_to_integer(pszTexte), cible);
  }
}

// Reals

template <std::floating_point C>
int32_t Convertit(Entier auto nValeur, C& cible) {
  cible = static_cast<C>(nValeur);
  return CR_OK;
}

template <std::floating_point C, std::floating_point S>
int32_t Convertit(S fValeur, C& cible) {
  cible = static_cast<C>(fValeur);
  constexpr S kMaximum = std::numeric_limits<C>::max();
  // A target at least as wide needs no check. From double to float, 1e39 is an overflow, and so is
  // NaN, which fails both comparisons.
  return nSelon(sizeof(C) >= sizeof(S) || (fValeur >= -kMaximum && fValeur <= kMaximum));
}

template <std::floating_point C>
int32_t Convertit(const SMonetaire& stValeur, C& cible) {
  cible = static_cast<C>(stValeur.rVersReel());
  return CR_OK;
}

inline int32_t Convertit(const CNumerique& valeur, float& cible) {
  return nSelonStatut(valeur.nVersReel4(cible));
}
inline int32_t Convertit(const CNumerique& valeur, double& cible) {
  return nSelonStatut(valeur.nVersReel8(cible));
}

template <std::floating_point C>
int32_t Convertit(const char* pszTexte, C& cible) {
  // Goes through the overload for reals, so its range check also holds for a text read into a
  // float.
  return Convertit(platform::text_to_real(pszTexte), cible);
}

// Currency

inline int32_t Convertit(Entier auto nValeur, SMonetaire& cible) {
  // The sign of the type picks the method: as a signed number, an unsigned one from 2^63 up would
  // turn negative.
  if constexpr (std::is_signed_v<decltype(nValeur)>) {
    return nSelon(cible.bDepuisEntier64(nValeur));
  } else {
    return nSelon(cible.bDepuisNonSigne64(nValeur));
  }
}
inline int32_t Convertit(double fValeur, SMonetaire& cible) {
  return nSelon(cible.bDepuisReel(fValeur));
}
inline int32_t Convertit(const CNumerique& valeur, SMonetaire& cible) {
  return nSelonStatut(valeur.nVersMonetaire(cible));
}
inline int32_t Convertit(const char* pszTexte, SMonetaire& cible) {
  return nSelon(cible.bDepuisTexteA(pszTexte));
}

// Numerics. The target is 0.

inline int32_t Convertit(Entier auto nValeur, CNumerique& cible) {
  if constexpr (std::is_signed_v<decltype(nValeur)>) {
    return nSelonStatut(cible.nDepuisEntier64(nValeur));
  } else {
    return nSelonStatut(cible.nDepuisNonSigne64(nValeur));
  }
}
int32_t Convertit(float fValeur, CNumerique& cible);
int32_t Convertit(double fValeur, CNumerique& cible);
int32_t Convertit(const SMonetaire& stValeur, CNumerique& cible);
inline int32_t Convertit(const CNumerique& valeur, CNumerique& cible) {
  cible = valeur;
  return CR_OK;
}
inline int32_t Convertit(const char* pszTexte, CNumerique& cible) {
  return nSelonStatut(cible.nSetTexteA(pszTexte));
}

// Handles

inline int32_t Convertit(Entier auto nValeur, SHandle& cible) {
  // A wider integer is cut to 32 bits without a warning.
  cible.nValeur = static_cast<int32_t>(nValeur);
  return CR_OK;
}

// Sources that all of these read alike

/// A digit as its value, any other character as 0.
template <class C>
requires Nombre<C> || std::same_as<C, CNumerique> int32_t Convertit(char cCaractere, C& cible) {
  return Convertit(int32_t{platform::is_digit(cCaractere) ? cCaractere - '0' : 0}, cible);
}

template <Nombre C>
int32_t Convertit(SDuree duree, C& cible) {
  return Convertit(duree.nValeur, cible);
}

/// The bytes as the target has them.
template <Nombre C>
int32_t Convertit(std::string_view octets, C& cible) {
  // Too few bytes are refused and leave the target as it was. Extra ones are ignored: an int32_t
  // takes the first 4 of 8 bytes.
  if (octets.size() < sizeof cible) return CR_OPERATION_REFUSEE;
  cible = LitDonnee<C>(octets.data());
  return CR_OK;
}
