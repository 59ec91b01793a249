#pragma once

#include <array>
#include <compare>
#include <cstdint>

template <int kMots>
struct EntierLarge;

uint32_t DivisePetit(uint32_t* pDividende, int nMots, uint32_t nDiviseur);
EntierLarge<4> DiviseGrand(uint32_t* pDividende, int nMots, const EntierLarge<4>& diviseur);

/// An unsigned integer of kMots 32-bit words, the lowest first. Sums and products wrap. Signed values are
/// kept in two's complement: bNegatif() tells their sign, a minus their opposite.
template <int kMots>
struct EntierLarge {
  uint32_t tabMots[kMots] = {};

  constexpr EntierLarge() = default;
  constexpr EntierLarge(uint64_t n) : tabMots{static_cast<uint32_t>(n), static_cast<uint32_t>(n >> 32)} {}
  /// Cut, or filled up with zeros.
  template <int kAutres>
  constexpr explicit EntierLarge(const EntierLarge<kAutres>& source) {
    for (int i = 0; i < kMots && i < kAutres; ++i) tabMots[i] = source.tabMots[i];
  }

  constexpr bool bNul() const {
    uint32_t n = 0;
    for (const uint32_t nMot : tabMots) n |= nMot;
    return n == 0;
  }
  constexpr bool bNegatif() const { return tabMots[kMots - 1] >> 31; }
  constexpr int nMotsUtiles() const {
    int n = kMots;
    while (n > 0 && tabMots[n - 1] == 0) --n;
    return n;
  }
  constexpr uint64_t nBas64() const { return tabMots[0] | uint64_t{tabMots[1]} << 32; }

  constexpr EntierLarge operator+(const EntierLarge& autre) const {
    EntierLarge somme;
    uint64_t n = 0;
    for (int i = 0; i < kMots; ++i) {
      n += uint64_t{tabMots[i]} + autre.tabMots[i];
      somme.tabMots[i] = static_cast<uint32_t>(n);
      n >>= 32;
    }
    return somme;
  }
  constexpr EntierLarge operator-(const EntierLarge& autre) const {
    EntierLarge difference;
    uint64_t n = 0;
    for (int i = 0; i < kMots; ++i) {
      n = uint64_t{tabMots[i]} - autre.tabMots[i] - (n >> 63);
      difference.tabMots[i] = static_cast<uint32_t>(n);
    }
    return difference;
  }
  constexpr EntierLarge operator-() const { return EntierLarge() - *this; }
  constexpr EntierLarge Magnitude() const { return bNegatif() ? -*this : *this; }

  /// Times a factor plus an addition; answers the word that goes beyond.
  constexpr uint32_t MultiplieAjoute(uint32_t nFacteur, uint32_t nAjout = 0) {
    uint64_t n = nAjout;
    for (uint32_t& nMot : tabMots) {
      n += uint64_t{nMot} * nFacteur;
      nMot = static_cast<uint32_t>(n);
      n >>= 32;
    }
    return static_cast<uint32_t>(n);
  }
  /// Becomes the quotient; answers the remainder. The divisor is not 0.
  uint32_t Divise(uint32_t nDiviseur) { return DivisePetit(tabMots, kMots, nDiviseur); }
  EntierLarge<4> Divise(const EntierLarge<4>& diviseur) { return DiviseGrand(tabMots, kMots, diviseur); }

  constexpr bool operator==(const EntierLarge&) const = default;
  constexpr std::strong_ordering operator<=>(const EntierLarge& autre) const {
    for (int i = kMots - 1; i > 0; --i) {
      if (tabMots[i] != autre.tabMots[i]) return tabMots[i] <=> autre.tabMots[i];
    }
    return tabMots[0] <=> autre.tabMots[0];
  }
};
using Entier128 = EntierLarge<4>;
using Entier256 = EntierLarge<8>;

constexpr Entier256 Produit(const Entier128& a, const Entier128& b) {
  Entier256 produit;
  for (int i = 0; i < 4; ++i) {
    if (a.tabMots[i] == 0) continue;
    uint64_t n = 0;
    for (int j = 0; j < 4; ++j) {
      n += uint64_t{a.tabMots[i]} * b.tabMots[j] + produit.tabMots[i + j];
      produit.tabMots[i + j] = static_cast<uint32_t>(n);
      n >>= 32;
    }
    produit.tabMots[i + 4] = static_cast<uint32_t>(n);
  }
  return produit;
}

/// 10^0 to 10^38.
inline constexpr auto gtabPuissances10 = [] {
  std::array<Entier128, 39> tabPuissances;
  Entier128 n = 1;
  for (Entier128& nPuissance : tabPuissances) {
    nPuissance = n;
    n.MultiplieAjoute(10);
  }
  return tabPuissances;
}();
