#pragma once

#include <cstddef>
#include <cstdint>

namespace platform {

constexpr uint32_t kPageDefault = 0;  // the same as 1252
constexpr uint32_t kPageUtf8 = 65001;

/// Text of a code page to 16-bit units and back. Length -1: up to and with the NUL. Capacity 0 answers
/// the size needed. 0 is always a failure: 87 unknown page or empty input, 122 too small.
int to_wide(uint32_t page, const char* text, int length, char16_t* out, int capacity);

/// Characters without equivalent become `substitute`, else "?"; with UTF-8 both last arguments are null.
int from_wide(uint32_t page, const char16_t* text, int length, char* out, int capacity,
              const char* substitute = nullptr, bool* substituted = nullptr);

/// Between page 1252 and page 850, in place.
void to_oem(char* text, size_t bytes);
void from_oem(char* text, size_t bytes);

}  // namespace platform
