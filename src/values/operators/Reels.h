#pragma once

#include <bit>
#include <cmath>
#include <cstdint>

// What is the same wherever the language computes with reals.

/// Reals that differ by less than a millionth are equal.
inline bool bProches(double a, double b) {
  constexpr double kTolerance = 1e-6;
  return a - b > -kTolerance && a - b < kTolerance;
}

/// Quotients that count as a division by zero: infinite ones, and what the processor makes of 0 / 0.
inline bool bQuotientRefuse(double rQuotient) {
  constexpr uint64_t kIndefini = 0xFFF8000000000000;
  return std::isinf(rQuotient) || std::bit_cast<uint64_t>(rQuotient) == kIndefini;
}
