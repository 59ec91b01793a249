#pragma once

#include <cstdint>

#include "kovalin/codes.h"

// Values of one type turned into another.
//
// A value is given by the address of its data, which need not be aligned, and by its type code without the
// null bit:
//   1                 32-bit word, 0 or 1
//   2-9, 14, 15       the integer; 14 and 15 have 4 bytes
//   10, 11, 12        80-bit count of millionths, single, double
//   13                pointer to a numeric of the engine's pool
//   16, 19, 20, 28    handle of a string; null: empty
//   17                one byte and a NUL
//   18, 110           pointer to a C text of 8 or 16 bits from malloc; null: empty
//   24, 25            8 and 9 digits and a NUL
//   26, 27            date-time record, 64-bit count of milliseconds
//   30                pointer to a memo record
//   69, 70            pointer to an object that gives a text

#pragma GCC visibility push(default)
extern "C" {

/// Answers a CodeResultat. The target counts as empty, but a date or a time replaces only its own half of a
/// date-time. FinConversion releases what the target owns; after a failure, from 100 on, that is at most a
/// numeric.
///
/// Option 1: the block of an unshared string may be taken out of the source, which is then empty.
int32_t nConversionDepassementEx(void* pSource, uint16_t wSource, void* pCible, uint16_t wCible,
                                 uint32_t nOptions);

/// Without options. Two names for the same.
int32_t nConversion(const void* pSource, uint16_t wSource, void* pCible, uint16_t wCible);
int32_t nConversionDepassement(const void* pSource, uint16_t wSource, void* pCible, uint16_t wCible);

/// Strings are empty afterwards; the other pointers stay as they are.
void FinConversion(void* pCible, uint16_t wCible);
}
#pragma GCC visibility pop
