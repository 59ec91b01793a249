/*
 * Converts file names between the engine's code page and the UTF-8 on disk, with UTF-16 in
 * between, and compares them without regard to case through a byte table. A name that the engine
 * cannot show faithfully gets a short name made from its hash, and is_named matches a disk name by
 * whichever of the two applies.
 */
#include "platform/files/names.h"

#include <algorithm>
#include <cstdio>

#include "platform/codepages.h"
#include "platform/collation.h"

namespace platform {

namespace {

bool is_ascii(std::string_view text) {
  return std::all_of(text.begin(), text.end(), [](char c) { return !(c & 0x80); });
}

std::u16string widen(uint32_t page, std::string_view text) {
  std::u16string wide(text.size(), u'\0');  // no character takes more units than bytes
  wide.resize(to_wide(page, text.data(), text.size(), wide.data(), wide.size()));
  return wide;
}

}  // namespace

std::string to_utf8(std::string_view text) {
  if (is_ascii(text)) return std::string(text);
  const std::u16string wide = widen(kPageDefault, text);
  // Three bytes suffice for one UTF-16 unit; a surrogate pair has room for six and needs four.
  std::string utf8(3 * wide.size(), '\0');
  utf8.resize(from_wide(kPageUtf8, wide.data(), wide.size(), utf8.data(), utf8.size()));
  return utf8;
}

bool from_utf8(std::string_view utf8, std::string& text) {
  if (is_ascii(utf8)) {
    text = utf8;
    return true;
  }
  const std::u16string wide = widen(kPageUtf8, utf8);
  bool substituted = false;
  text.resize(wide.size());
  text.resize(from_wide(kPageDefault, wide.data(), wide.size(), text.data(), text.size(), "?", &substituted));
  return !substituted;
}

bool shown_name(std::string_view disk, std::string& name) {
  from_utf8(disk, name);
  // The engine reads a backslash as a separator, so it is treated like a character without
  // equivalent.
  std::replace(name.begin(), name.end(), '\\', '?');
  return name.find('?') == std::string::npos;
}

std::string short_name(std::string_view disk) {
  char name[16];
  // Eight characters: "~" and the low 28 bits of the hash as seven hex digits. The extension
  // follows if it can be shown and has at most four bytes with its dot.
  snprintf(name, sizeof name, "~%07X", hash(disk) & 0xFFFFFFF);
  const size_t dot = disk.rfind('.');
  std::string extension;
  const bool usable = dot != std::string::npos && shown_name(disk.substr(dot), extension);
  return usable && extension.size() <= 4 ? name + extension : name;
}

std::string upper(std::string text) {
  const uint8_t* table = upper_table();
  for (char& c : text) c = static_cast<char>(table[static_cast<uint8_t>(c)]);
  return text;
}

bool same(std::string_view a, std::string_view b) {
  const uint8_t* table = upper_table();
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [table](char x, char y) {
    return table[static_cast<uint8_t>(x)] == table[static_cast<uint8_t>(y)];
  });
}

// `upper_name` must be in upper case already and not empty, as its first character is read.
bool is_named(const char* disk, std::string_view upper_name) {
  const uint8_t* table = upper_table();
  size_t same = 0;
  while (same < upper_name.size() && disk[same] > 0 &&
         table[static_cast<uint8_t>(disk[same])] == static_cast<uint8_t>(upper_name[same]))
    ++same;
  if (same == upper_name.size() && !disk[same]) return true;
  // Folders are long and most names differ in their first letters: only the others are worth converting.
  if (!(disk[same] & 0x80) && upper_name[0] != '~') return false;
  // A name that can be shown does not answer to its short form.
  std::string name;
  return upper(shown_name(disk, name) ? name : short_name(disk)) == upper_name;
}

}  // namespace platform
