#pragma once

#include <algorithm>
#include <bit>

#include "values/numbers/EntierLarge.h"
#include "values/numbers/Numerique.h"

// Decimal digits of mantissas. Inside the numerics only.

/// Bytes that a signed value needs; 0 for 0.
inline int32_t nOctetsUtiles(const Entier128& n) {
  if (n.bNul()) return 0;
  return (n.bNegatif() ? -n - 1 : n).nBitsUtiles() / 8 + 1;
}

/// Digits that always fit in the bytes of this value.
inline int32_t nChiffresSurs(const Entier128& n) {
  constexpr uint8_t tabChiffres[17] = {0, 2, 4, 6, 9, 11, 14, 16, 18, 21, 23, 26, 28, 31, 33, 35, 38};
  return tabChiffres[nOctetsUtiles(n)];
}

/// Drops digits of a magnitude, nine at a time; true when one of them was not 0.
template <int kMots>
bool bRetireChiffres(EntierLarge<kMots>& magnitude, int32_t nChiffres) {
  uint32_t nPerte = 0;
  for (; nChiffres > 0; nChiffres -= 9)
    nPerte |= magnitude.Divise(gtabPuissances10[std::min(nChiffres, 9)].tabMots[0]);
  return nPerte != 0;
}

/// Adds zeros to a magnitude; false when it does not fit any more.
inline bool bAjouteZeros(Entier128& magnitude, int32_t nZeros) {
  uint32_t nReport = 0;
  for (; nZeros > 0; nZeros -= 9)
    nReport |= magnitude.MultiplieAjoute(gtabPuissances10[std::min(nZeros, 9)].tabMots[0]);
  return nReport == 0 && !magnitude.bNegatif();
}

/// Drops digits of a signed value, toward minus infinity; answers the status.
template <int kMots>
int32_t nReduit(EntierLarge<kMots>& n, int32_t nChiffres) {
  const bool bNegatif = n.bRendPositif();
  const bool bPerte = bRetireChiffres(n, nChiffres);
  if (bNegatif) n = -n - EntierLarge<kMots>(bPerte);
  return bPerte ? SN_ARRONDI : 0;
}

/// Adds zeros to a signed value; answers the status.
inline int32_t nAgrandit(Entier128& n, int32_t nZeros) {
  if (nZeros == 0) return 0;
  const bool bNegatif = n.bRendPositif();
  const bool bTient = bAjouteZeros(n, nZeros);
  if (bNegatif) n = -n;
  return bTient ? 0 : SN_DEPASSEMENT;
}
