#pragma once

#include <cstdint>

namespace platform {

/// Profile files: sections and keys in any case. `file` null: the general profile; a bare name lies in the
/// system folder. What is missing gives the fallback, never an error.
int read_text(const char* section, const char* key, const char* fallback, char* out, int size,
              const char* file);
uint32_t read_number(const char* section, const char* key, uint32_t fallback, const char* file);
/// Creates the file when needed and keeps all other lines; a null text removes the key. Nothing is written
/// for a name or text that could not be read back.
bool write_text(const char* section, const char* key, const char* text, const char* file);

}  // namespace platform
