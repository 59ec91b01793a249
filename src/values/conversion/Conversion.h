#pragma once

#include <cstdint>

#include "kovalin/codes.h"

/// Turns the data of one type into that of another. Data may lie at any address; codes come without the null
/// bit. The target counts as empty, and after a result below 100 it may own memory: FinConversion releases
/// it. A refused numeric target holds a numeric all the same.
///
/// Option 1: an unshared string block may be taken out of the source.
extern "C" int32_t nConversionDepassementEx(void* pSource, uint16_t wSource, void* pCible, uint16_t wCible,
                                            uint32_t nOptions);

void FinConversion(void* pCible, uint16_t wCible);

/// The same into the plain C form of the target: one-byte booleans and characters, texts (18, 110) and
/// counted bytes (28) in a buffer of nTaille bytes, numerics with the scale and precision that nTaille holds.
/// Flags: 8 a 16-bit text; 16 and 32 with bValide, whether the text is a date or a time. Nothing is to be
/// released.
int32_t nConversionTypeC(const void* pSource, uint16_t wSource, void* pCible, uint16_t wCible,
                         uint32_t nDrapeaux, uint32_t nTaille, bool bValide);
