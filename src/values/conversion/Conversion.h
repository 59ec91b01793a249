#pragma once

#include "kovalin/conversion.h"
#include "platform/modules.h"

/// As conversions to the same codes, but in the forms that C code has them in, and nothing is left to
/// release:
///   1, 17      one byte
///   13         in native storage with the precision and scale of nTaille (second and lowest byte)
///   18, 110    a text in a buffer of nTaille bytes, filled up with NULs; which width OT_UNICODE tells
///   25         hours and minutes
///   28         a 16-bit count and the bytes, in a buffer of nTaille bytes, filled up with zeros
/// Options are those of OptionTexteC; dates and times are only looked at with bVerifie.
[[nodiscard]] int32_t nConversionTypeC(const void* pSource, uint16_t wSource, void* pCible, uint16_t wCible,
                                       uint32_t nOptions, uint32_t nTaille, bool bVerifie);

// Make the engine's conversions and its operators known to a component module that asks for them; 0 when it
// refuses.
int32_t nLieConversionModule(platform::Module hModule, platform::Module hMoteur);
int32_t nLieCalculModule(platform::Module hModule, platform::Module hMoteur);
