#pragma once

#include <array>
#include <bit>
#include <compare>
#include <cstdint>

template <int kMots>
struct EntierLarge;

// The bodies of EntierLarge::Divise, for any number of words up to 8.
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
  constexpr int nBitsUtiles() const {
    const int n = nMotsUtiles();
    return n ? 32 * n - std::countl_zero(tabMots[n - 1]) : 0;
  }
  constexpr uint64_t nBas64() const { return tabMots[0] | uint64_t{tabMots[1]} << 32; }

  constexpr EntierLarge operator+(const EntierLarge& autre) const {
    EntierLarge somme;
    uint64_t n = 0;
#pragma GCC unroll 8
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
#pragma GCC unroll 8
    for (int i = 0; i < kMots; ++i) {
      n = uint64_t{tabMots[i]} - autre.tabMots[i] - (n >> 63);
      difference.tabMots[i] = static_cast<uint32_t>(n);
    }
    return difference;
  }
  constexpr EntierLarge operator-() const {
    return EntierLarge() - *this;
  }
  constexpr EntierLarge Magnitude() const {
    return bNegatif() ? -*this : *this;
  }
  /// Becomes its magnitude; true when it was negative.
  constexpr bool bRendPositif() {
    if (!bNegatif()) return false;
    *this = -*this;
    return true;
  }

  /// Times a factor plus an addition; answers the word that goes beyond.
  constexpr uint32_t MultiplieAjoute(uint32_t nFacteur, uint32_t nAjout = 0) {
    uint64_t n = nAjout;
#pragma GCC unroll 8
    for (uint32_t& nMot : tabMots) {
      n += uint64_t{nMot} * nFacteur;
      nMot = static_cast<uint32_t>(n);
      n >>= 32;
    }
    return static_cast<uint32_t>(n);
  }
  /// Becomes the quotient; answers the remainder. The divisor is not 0.
  uint32_t Divise(uint32_t nDiviseur) {
    return DivisePetit(tabMots, kMots, nDiviseur);
  }
  EntierLarge<4> Divise(const EntierLarge<4>& diviseur) {
    if (diviseur.nMotsUtiles() == 1) return Divise(diviseur.tabMots[0]);
    return DiviseGrand(tabMots, kMots, diviseur);
  }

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

/// Adds a times nFacteur to four words; answers the word that goes beyond. Products and long divisions are
/// made of this row: in assembly they take half the time.
inline uint32_t nAjouteProduit(uint32_t* pMots, const Entier128& a, uint32_t nFacteur) {
  uint32_t nReport = 0;
  // clang-format off
#define MOT(n)                                                                                \
  "movl " #n "(%[a]), %%eax; mull %[facteur]; addl %[report], %%eax; adcl $0, %%edx;"         \
  "addl %%eax, " #n "(%[mots]); adcl $0, %%edx; movl %%edx, %[report];"
  // clang-format on
  asm volatile(MOT(0) MOT(4) MOT(8) MOT(12)
               : [report] "+&r"(nReport)
               : [a] "r"(a.tabMots), [mots] "r"(pMots), [facteur] "rm"(nFacteur)
               : "eax", "edx", "cc", "memory");
#undef MOT
  return nReport;
}

/// Quickest with the smaller factor first.
inline Entier256 Produit(const Entier128& a, const Entier128& b) {
  Entier256 produit;
  const int nMots = a.nMotsUtiles();
  for (int i = 0; i < nMots; ++i) {
    produit.tabMots[i + 4] = nAjouteProduit(produit.tabMots + i, b, a.tabMots[i]);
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
