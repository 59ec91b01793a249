#pragma once

#include <algorithm>
#include <bit>

#include "values/numbers/EntierLarge.h"
#include "values/numbers/Numerique.h"

// Decimal digits of mantissas. Inside the numerics only.

/// Bytes that a signed value needs; 0 for 0.
inline int32_t nOctetsUtiles(const Entier128& n) {
  if (n.bNul()) return 0;
  const uint32_t nSigne = n.bNegatif() ? 0xFFFFFFFF : 0;
  int i = 3;
  while (i > 0 && n.tabMots[i] == nSigne) --i;
  return (32 * i + std::bit_width(n.tabMots[i] ^ nSigne)) / 8 + 1;
}

/// Digits that always fit in the bytes of this value.
inline int32_t nChiffresSurs(const Entier128& n) {
  constexpr uint8_t tabChiffres[17] = {0, 2, 4, 6, 9, 11, 14, 16, 18, 21, 23, 26, 28, 31, 33, 35, 38};
  return tabChiffres[nOctetsUtiles(n)];
}

template <int kMots>
bool bTientSur128(const EntierLarge<kMots>& magnitude) {
  return magnitude.nMotsUtiles() <= 4 && magnitude.tabMots[3] >> 31 == 0;
}

/// Drops digits of a magnitude; true when one of them was not 0.
template <int kMots>
bool bRetireChiffres(EntierLarge<kMots>& magnitude, int32_t nChiffres) {
  bool bPerte = false;
  for (; nChiffres > 38; nChiffres -= 38) bPerte |= !magnitude.Divise(gtabPuissances10[38]).bNul();
  return (nChiffres && !magnitude.Divise(gtabPuissances10[nChiffres]).bNul()) || bPerte;
}

/// Drops digits of a signed value, toward minus infinity; answers the status.
template <int kMots>
int32_t nReduit(EntierLarge<kMots>& n, int32_t nChiffres) {
  const bool bNegatif = n.bNegatif();
  n = n.Magnitude();
  const bool bPerte = bRetireChiffres(n, nChiffres);
  if (bNegatif) n = -n - EntierLarge<kMots>(bPerte);
  return bPerte ? SN_ARRONDI : 0;
}

/// A signed value times 10^nChiffres; answers the status.
inline int32_t nAgrandit(Entier128& n, int32_t nChiffres) {
  if (nChiffres == 0) return 0;
  const bool bNegatif = n.bNegatif();
  const Entier256 produit = Produit(n.Magnitude(), gtabPuissances10[nChiffres]);
  n = Entier128(produit);
  if (bNegatif) n = -n;
  return bTientSur128(produit) ? 0 : SN_DEPASSEMENT;
}
