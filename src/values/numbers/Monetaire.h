#pragma once

#include <cstddef>
#include <cstdint>

#include "values/numbers/EntierLarge.h"

/// An amount of money: a signed count of millionths, below 2^79 on either side. Lies in place in cells and
/// storage, at any address. Products and quotients are rounded half away from zero.
///
/// Operations answer false when the result does not fit, and leave the amount as it was. The makers then leave
/// 0, those from integers the nearest amount: it compares like the integer.
#pragma pack(push, 1)
struct SMonetaire {
  uint64_t nBas = 0;
  int16_t nHaut = 0;

  static constexpr uint32_t kUnite = 1000000;
  static constexpr uint32_t kTailleTexte = 27;  // with its NUL

  [[nodiscard]] bool bAjoute(const SMonetaire& autre);
  [[nodiscard]] bool bSoustrait(const SMonetaire& autre);
  [[nodiscard]] bool bMultiplie(const SMonetaire& autre);
  [[nodiscard]] bool bDivise(const SMonetaire& autre);  // also false for a divisor of 0
  [[nodiscard]] bool bIncremente();                     // by one whole unit
  [[nodiscard]] bool bDecremente();
  void Oppose();
  bool bNegatif() const { return nHaut < 0; }
  static int32_t nCompare(const SMonetaire& a, const SMonetaire& b);  // -1, 0, 1
  static int32_t nCompareEntier(const SMonetaire& a, int32_t nEntier);

  [[nodiscard]] bool bDepuisEntier64(int64_t nValeur);
  [[nodiscard]] bool bDepuisNonSigne64(uint64_t nValeur);
  [[nodiscard]] bool bDepuisReel(double fValeur);          // rounded to six decimals
  [[nodiscard]] bool bDepuisTexteA(const char* pszTexte);  // further decimals are dropped
  [[nodiscard]] bool bDepuisTexteW(const char16_t* pwszTexte);

  /// The integer part always fits 64 bits. Toward zero, but up to 7 millionths below an integer count as that
  /// integer; and rounded half away from zero.
  int64_t nVersEntier64() const;
  int64_t nVersEntier64Arrondi() const;
  double rVersReel() const;
  char* pszVersTexte(char* pszTampon) const;  // answers the buffer

 private:
  bool bPoseMots(uint64_t nBasNouveau, int32_t nHautNouveau);
};
#pragma pack(pop)
static_assert(sizeof(SMonetaire) == 10 && offsetof(SMonetaire, nHaut) == 8);
