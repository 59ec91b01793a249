#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Inside the layer only: between file names as the engine has them (code page 1252) and as the disk has them.

namespace platform {

std::string to_utf8(std::string_view text);
/// False: some characters have no equivalent and became "?".
bool from_utf8(std::string_view utf8, std::string& text);

/// The name that the engine shows for one on disk. False: it has a "?", so only its short name opens it.
bool shown_name(std::string_view disk, std::string& name);
std::string short_name(std::string_view disk);

std::string upper(std::string text);
bool same(std::string_view a, std::string_view b);  // in any case
/// Whether a name on disk is meant by an upper-case engine name, short names included.
bool is_named(const char* disk, std::string_view upper_name);

constexpr uint32_t hash(std::string_view bytes) {
  uint32_t value = 2166136261u;
  for (char c : bytes) value = (value ^ static_cast<uint8_t>(c)) * 16777619u;
  return value;
}

}  // namespace platform
