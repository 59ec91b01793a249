#pragma once

#include <array>
#include <cstdint>

#include "values/conversion/Ensembles.h"

// What an operator does with two operands depends on their types alone. The rules stand in Matrices.cpp.

/// The two types that a computation takes, as one number: a case for each in every operator.
constexpr uint16_t Paire(uint16_t wGauche, uint16_t wDroite) {
  return static_cast<uint16_t>(wGauche | wDroite << 8);
}

struct SOperation {
  uint8_t nGauche = 0;  // the types that the operands are converted to
  uint8_t nDroite = 0;
  uint8_t nResultat = 0;  // what the queries of result types answer; without meaning for comparisons
  uint8_t nReserve = 0;   // makes a matrix faster to read

  constexpr explicit operator bool() const { return nGauche != 0; }  // false: the types are refused
  constexpr uint16_t wPaire() const { return Paire(nGauche, nDroite); }
};

/// The place of each type in a matrix; 0: no operator takes it. The low byte of the code counts.
extern const std::array<uint8_t, 256> gtabRangs;

struct SMatrice {
  std::array<std::array<SOperation, kRangs>, kRangs> tab;

  SOperation Operation(uint16_t wGauche, uint16_t wDroite) const {
    return tab[gtabRangs[wGauche & 0xFF]][gtabRangs[wDroite & 0xFF]];
  }
};
extern const SMatrice gstAddition, gstSoustraction, gstMultiplication, gstDivision, gstModulo, gstComparaison;
