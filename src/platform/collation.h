#pragma once

#include <cstdint>

namespace platform {

constexpr uint32_t kCompareIgnoreCase = 1;
constexpr uint32_t kCompareIgnoreAccents = 2;

constexpr uint32_t kMapDropAccents = 2;
constexpr uint32_t kMapDropSymbols = 4;  // blanks, punctuation and symbols
constexpr uint32_t kMapLower = 0x100;
constexpr uint32_t kMapUpper = 0x200;
constexpr uint32_t kMapLinguistic = 0x1000000;  // accepted, changes nothing

constexpr uint32_t kLocaleUser = 0x400;
constexpr uint32_t kLocaleSystem = 0x800;

/// 1 less, 2 equal, 3 greater, 0 failed. Length -1: up to the NUL. Two texts are equal exactly when their
/// forms folded by the same flags are, so hash tables may fold and compare.
int compare(uint32_t locale, uint32_t flags, const char* a, int na, const char* b, int nb);
int compare(uint32_t locale, uint32_t flags, const char16_t* a, int na, const char16_t* b, int nb);

/// Writes the mapped text, without a NUL; answers its length, which may be 0 with success (the last error is
/// then 0). Capacity 0 answers the size needed. Length -1: up to the NUL.
int map(uint32_t locale, uint32_t flags, const char* text, int length, char* out, int capacity);
int map(uint32_t locale, uint32_t flags, const char16_t* text, int length, char16_t* out, int capacity);

/// The engine's 256-entry tables for code page 1252, one place for the whole process.
const uint16_t* weight_table();  // rank of each character
const uint8_t* upper_table();
const uint8_t* lower_table();
const uint8_t* accentless_table();  // each letter without its accent

}  // namespace platform
