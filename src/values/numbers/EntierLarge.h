#pragma once

#include <compare>
#include <cstdint>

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

  constexpr EntierLarge& operator+=(const EntierLarge& autre) {
    uint64_t n = 0;
    for (int i = 0; i < kMots; ++i) {
      n += uint64_t{tabMots[i]} + autre.tabMots[i];
      tabMots[i] = static_cast<uint32_t>(n);
      n >>= 32;
    }
    return *this;
  }
  constexpr EntierLarge operator+(const EntierLarge& autre) const { return EntierLarge(*this) += autre; }
  constexpr EntierLarge operator-() const {
    EntierLarge oppose;
    uint64_t n = 1;
    for (int i = 0; i < kMots; ++i) {
      n += static_cast<uint32_t>(~tabMots[i]);
      oppose.tabMots[i] = static_cast<uint32_t>(n);
      n >>= 32;
    }
    return oppose;
  }
  constexpr EntierLarge operator-(const EntierLarge& autre) const { return *this + -autre; }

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
