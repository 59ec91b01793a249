#pragma once

#include <span>

#include "foundation/strings/Chaine.h"

class CXTableauChaines;

/// A string and its type: 16 Unicode, 19 ANSI, 28 buffer.
struct SChaineTypee {
  CXChaine* pclChaine;
  uint16_t wType;
};

/// Up to three strings brought to one kind: the given ones, or converted copies that live here.
struct SChainesAccordees {
  CXChaine* pclTextes[3] = {};  // null: there was none
  CXChaine converties[3];
  uint16_t wType = 0;
};

/// Adds a type to a common one, 0 at first: a buffer makes all buffers, else Unicode makes all Unicode. True
/// when strings need a conversion.
bool nAccumuleTypeChaine(uint16_t& wCommun, uint16_t wType);

/// The destination may be the source. Source type 0: the one that its block tells.
[[nodiscard]] int nConvertitChaineVersType(const CXChaine& source, uint16_t wCible, CXChaine& destination,
                                           uint16_t wSource, uint32_t nPage);

/// Brings the operands, and every string of the arrays in place, to their common kind.
[[nodiscard]] int nConcateneChainesConverties(std::span<const SChaineTypee> operandes,
                                              SChainesAccordees& resultat,
                                              std::span<CXTableauChaines* const> tableaux = {});

/// The same for one string or two.
[[nodiscard]] int nAccordeChaines(const SChaineTypee& premiere, const SChaineTypee* pSeconde,
                                  SChainesAccordees& resultat);
