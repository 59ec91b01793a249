#pragma once

#include <cstdint>

#include "kovalin/codes.h"

// The operators of the language on values of any types.
//
// An operand is given as in conversion.h, by the address of its data and its type code without the null bit.
// Answers are a CodeResultat: from 100 on nothing is written, and the operands are as they were unless told.
// The word of marks may be missing; marks are added to it.

enum MarqueOperation : uint32_t {
  MO_GAUCHE = 1,  // the conversion of the left or only operand gave a warning or failed
  MO_DROITE = 2,
  MO_MONETAIRE = 0x100,  // an amount of money did not fit: a warning, the result is the left operand
};

using OperationComparaison = int32_t(const void* pGauche, uint16_t wGauche, const void* pDroite,
                                     uint16_t wDroite, int32_t* pnResultat, uint32_t* pnMarques);
/// The result belongs to the caller: FinConversion releases it. Its place holds 12 bytes and counts as empty.
using OperationArithmetique = int32_t(const void* pGauche, uint16_t wGauche, const void* pDroite,
                                      uint16_t wDroite, void* pResultat, uint16_t* pwResultat,
                                      uint32_t* pnMarques);

#pragma GCC visibility push(default)
extern "C" {

/// 1 or 0; nComparaison less than, equal to or greater than 0. Reals that differ by less than a millionth are
/// equal, but one of them may be greater.
OperationComparaison nEgalite, nSuperieur, nInferieur, nComparaison;
/// Texts and buffers, whatever the case, the accents and the blanks at both ends; "Tres": the letters and
/// digits alone.
OperationComparaison nPresqueEgal, nSoupleEgal, nCommencePar, nCommenceParSouple, nCommenceParTresSouple;

OperationComparaison nETLogique, nOULogique;
int32_t nNONLogique(const void* pOperande, uint16_t wOperande, int32_t* pnResultat, uint32_t* pnMarques);

OperationArithmetique nAddition, nSoustraction, nMultiplication, nDivision, nModulo;
/// Option 1: the left operand may be used up, as far as it is a string.
int32_t nAdditionEx(void* pGauche, uint16_t wGauche, const void* pDroite, uint16_t wDroite, void* pResultat,
                    uint16_t* pwResultat, uint32_t nOptions, uint32_t* pnMarques);
int32_t nNegation(const void* pOperande, uint16_t wOperande, void* pResultat, uint16_t* pwResultat,
                  uint32_t* pnMarques);

// What the types alone tell. The first three draw their lines by the numbers of the codes.
int32_t bIsBoolean(uint16_t wCode);  // 1 to 15
int32_t bNegatif(uint16_t wCode);    // 2 to 14
int32_t bIsString(uint16_t wCode);   // 17 to 25
int32_t bCanCompare(uint16_t wGauche, uint16_t wDroite);
/// The type of a result: 0 when the operation is refused, 50 when a buffer and a text are joined.
uint16_t wAjoute(uint16_t wGauche, uint16_t wDroite);
uint16_t wSoustrait(uint16_t wGauche, uint16_t wDroite);
uint16_t wMultiplie(uint16_t wGauche, uint16_t wDroite);
uint16_t wDivise(uint16_t wGauche, uint16_t wDroite);
uint16_t wModulo(uint16_t wGauche, uint16_t wDroite);
}
#pragma GCC visibility pop
