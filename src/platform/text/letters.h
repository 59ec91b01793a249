#pragma once

#include <cstdint>

// Inside the layer only: what the text order, the mappings and the engine's tables rest on.

namespace platform {

/// One character: its place in the text order, level by level, and its forms.
struct Letter {
  uint32_t rank;    // of the letter, whatever its accent and case; below 256 in page 1252
  uint16_t accent;  // 0: none
  uint8_t variant;  // 0 lower case, 1 upper case, 2 raised
  bool light;       // controls, hyphens and apostrophes count last
  bool symbol;      // neither letter nor digit
  char16_t upper, lower, plain;
};

/// The 256 bytes of page 1252; their forms are bytes too.
const Letter* byte_letters();

/// The 16-bit units below kLetterUnits. Later ones have no forms and come by their code.
constexpr int kLetterUnits = 0x2140;
const Letter* unit_letters();

bool is_symbol(char16_t unit);  // neither letter nor digit

inline Letter unformed_letter(char16_t unit) {
  return {uint32_t{0x100} + unit, 0, 0, false, false, unit, unit, unit};
}
inline Letter letter_of(const Letter* bytes, char byte) {
  return bytes[static_cast<uint8_t>(byte)];
}
inline Letter letter_of(const Letter* units, char16_t unit) {
  return unit < kLetterUnits ? units[unit] : unformed_letter(unit);
}

}  // namespace platform
