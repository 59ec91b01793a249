#include "platform/text/letters.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <numeric>
#include <string_view>
#include <utility>

#include "platform/codepages.h"
#include "platform/collation.h"

namespace platform {

namespace {

using Bytes = std::array<uint8_t, 256>;

// The characters of page 1252 in the engine's order.
constexpr uint8_t kOrder[256] = {
    0x00, 0x01, 0x02, 0x03, 0x04, 0x05, 0x06, 0x07, 0x08, 0x0E, 0x0F, 0x10, 0x11, 0x12, 0x13, 0x14,
    0x15, 0x16, 0x17, 0x18, 0x19, 0x1A, 0x1B, 0x1C, 0x1D, 0x1E, 0x1F, 0x7F, 0x81, 0x8D, 0x8F, 0x90,
    0x9D, 0x27, 0x2D, 0xAD, 0x96, 0x97, 0x20, 0xA0, 0x09, 0x0A, 0x0B, 0x0C, 0x0D, 0x21, 0x22, 0x23,
    0x24, 0x25, 0x26, 0x28, 0x29, 0x2A, 0x2C, 0x2E, 0x2F, 0x3A, 0x3B, 0x3F, 0x40, 0x5B, 0x5C, 0x5D,
    0x5E, 0x88, 0x5F, 0x60, 0x7B, 0x7C, 0x7D, 0x7E, 0xA1, 0xA6, 0xA8, 0xAF, 0xB4, 0xB8, 0xBF, 0x98,
    0x91, 0x92, 0x82, 0x93, 0x94, 0x84, 0x8B, 0x9B, 0x2B, 0x3C, 0x3D, 0x3E, 0xB1, 0xAB, 0xBB, 0xD7,
    0xF7, 0xA2, 0xA3, 0xA4, 0xA5, 0xA7, 0xA9, 0xAC, 0xAE, 0xB0, 0xB5, 0xB6, 0xB7, 0x86, 0x87, 0x95,
    0x85, 0x89, 0x80, 0x30, 0xBC, 0xBD, 0xBE, 0x31, 0xB9, 0x32, 0xB2, 0x33, 0xB3, 0x34, 0x35, 0x36,
    0x37, 0x38, 0x39, 0x61, 0x41, 0xAA, 0xE1, 0xC1, 0xE0, 0xC0, 0xE2, 0xC2, 0xE4, 0xC4, 0xE3, 0xC3,
    0xE5, 0xC5, 0xE6, 0xC6, 0x62, 0x42, 0x63, 0x43, 0xE7, 0xC7, 0x64, 0x44, 0xF0, 0xD0, 0x65, 0x45,
    0xE9, 0xC9, 0xE8, 0xC8, 0xEA, 0xCA, 0xEB, 0xCB, 0x66, 0x46, 0x83, 0x67, 0x47, 0x68, 0x48, 0x69,
    0x49, 0xED, 0xCD, 0xEC, 0xCC, 0xEE, 0xCE, 0xEF, 0xCF, 0x6A, 0x4A, 0x6B, 0x4B, 0x6C, 0x4C, 0x6D,
    0x4D, 0x6E, 0x4E, 0xF1, 0xD1, 0x6F, 0x4F, 0xBA, 0xF3, 0xD3, 0xF2, 0xD2, 0xF4, 0xD4, 0xF6, 0xD6,
    0xF5, 0xD5, 0xF8, 0xD8, 0x9C, 0x8C, 0x70, 0x50, 0x71, 0x51, 0x72, 0x52, 0x73, 0x53, 0x9A, 0x8A,
    0xDF, 0x74, 0x54, 0xFE, 0xDE, 0x99, 0x75, 0x55, 0xFA, 0xDA, 0xF9, 0xD9, 0xFB, 0xDB, 0xFC, 0xDC,
    0x76, 0x56, 0x77, 0x57, 0x78, 0x58, 0x79, 0x59, 0xFD, 0xDD, 0x9F, 0x7A, 0x5A, 0x9E, 0x8E, 0xFF,
};

constexpr std::string_view kByteAccents[] = {
    "SŠ",    "sš",    "ZŽ",    "zž",    "YŸÝ", "yýÿ", "AÀÁÂÃÄÅ", "aàáâãäå", "CÇ",    "cç",
    "EÈÉÊË", "eèéêë", "IÌÍÎÏ", "iìíîï", "NÑ",  "nñ",  "OÒÓÔÕÖØ", "oòóôõöø", "UÙÚÛÜ", "uùúûü"};

constexpr Bytes identity() {
  Bytes table{};
  std::iota(table.begin(), table.end(), uint8_t{0});
  return table;
}

constexpr std::array<uint16_t, 256> kWeights = [] {
  std::array<uint16_t, 256> table{};
  for (int place = 0; place < 256; ++place) table[kOrder[place]] = static_cast<uint16_t>(place);
  return table;
}();

constexpr Bytes kUpper = [] {
  Bytes table = identity();
  for (int lower = 'a'; lower <= 'z'; ++lower) table[lower] = static_cast<uint8_t>(lower - 32);
  for (int lower = 0xE0; lower < 0xFF; ++lower)
    if (lower != 0xF7) table[lower] = static_cast<uint8_t>(lower - 32);
  for (const int lower : {0x9A, 0x9C, 0x9E}) table[lower] = static_cast<uint8_t>(lower - 16);
  table[0xFF] = 0x9F;
  return table;
}();

constexpr Bytes kLower = [] {
  Bytes table = identity();
  for (int lower = 0; lower < 256; ++lower)
    if (kUpper[lower] != lower) table[kUpper[lower]] = static_cast<uint8_t>(lower);
  return table;
}();

constexpr Bytes kPlain = [] {
  Bytes table = identity();
  for (const std::string_view group : kByteAccents)
    for (const char letter : group) table[static_cast<uint8_t>(letter)] = static_cast<uint8_t>(group[0]);
  return table;
}();

/// The place of a letter of either case.
constexpr uint16_t rank(uint8_t upper) {
  return std::min(kWeights[upper], kWeights[kLower[upper]]);
}

constexpr std::array<Letter, 256> kByteLetters = [] {
  std::array<Letter, 256> table{};
  for (int byte = 0; byte < 256; ++byte) {
    const uint8_t upper = kUpper[byte], plain = kPlain[byte], base = kUpper[plain];
    const bool capital = kUpper[plain] == plain && kLower[plain] != plain;
    table[byte] = {.rank = rank(base),
                   .accent = upper == base ? uint16_t{0} : rank(upper),
                   .variant = capital,
                   .light = kWeights[byte] < kWeights[' '],
                   .symbol = byte != 0 && kWeights[byte] < kWeights['0'],
                   .upper = upper,
                   .lower = kLower[byte],
                   .plain = plain};
  }
  for (const auto& [raised, letter] : {std::pair{0xAA, 'A'}, std::pair{0xBA, 'O'}}) {
    table[raised].rank = rank(letter);
    table[raised].variant = 2;
  }
  return table;
}();

#include "platform/text/letters.inc"

/// Page 1252 as above; the rest follows its base letter there, or else comes last by its code.
struct Units {
  Letter letters[kLetterUnits];

  Units() {
    for (int unit = 0; unit < kLetterUnits; ++unit)
      letters[unit] = unformed_letter(static_cast<char16_t>(unit));
    add_page();
    add_forms();
    for (Letter& letter : letters)
      if (is_outside(letter)) add_place(letter);
  }

 private:
  static bool is_outside(const Letter& letter) { return letter.rank >= 0x100; }

  void add_page() {
    std::array<char, 256> bytes;
    std::iota(bytes.begin(), bytes.end(), '\0');
    std::array<char16_t, 256> wide;
    to_wide(kPageDefault, bytes.data(), 256, wide.data(), 256);
    for (int byte = 0; byte < 256; ++byte) {
      Letter& letter = letters[wide[byte]] = kByteLetters[byte];
      for (char16_t* form : {&letter.upper, &letter.lower, &letter.plain}) *form = wide[*form];
    }
  }

  void add_forms() {
    for (size_t i = 0; i < kCases.size(); i += 2) {
      const char16_t upper = kCases[i], lower = kCases[i + 1];
      if (is_outside(letters[upper]) && letters[upper].lower == upper) letters[upper].lower = lower;
      if (is_outside(letters[lower]) && letters[lower].upper == lower) letters[lower].upper = upper;
    }
    for (const std::u16string_view group : kAccents)
      for (const char16_t letter : group.substr(1)) letters[letter].plain = group[0];
    for (int unit = 0; unit < kLetterUnits; ++unit) {
      Letter& letter = letters[unit];
      const bool capital = letter.upper == unit && letter.lower != unit;
      if (is_outside(letter) && capital) letter.plain = letters[letters[letter.lower].plain].upper;
    }
  }

  void add_place(Letter& letter) {
    const Letter& plain = letters[letter.plain];
    const char16_t base = plain.upper;
    letter.rank = is_outside(letters[base]) ? 0x100 + uint32_t{base} : letters[base].rank;
    letter.accent = letter.upper == base ? 0 : letter.upper;
    letter.variant = base == letter.plain && plain.lower != base;
  }
};

}  // namespace

const Letter* byte_letters() {
  return kByteLetters.data();
}

const Letter* unit_letters() {
  static const Units units;
  return units.letters;
}

bool is_symbol(char16_t unit) {
  if (unit < kLetterUnits && unit_letters()[unit].rank < 0x100) return unit_letters()[unit].symbol;
  const auto* range = std::ranges::upper_bound(kSymbols, unit, {}, [](const auto& r) { return r[0]; });
  return range != std::begin(kSymbols) && unit <= range[-1][1];
}

const uint16_t* weight_table() {
  return kWeights.data();
}

const uint8_t* upper_table() {
  return kUpper.data();
}

const uint8_t* lower_table() {
  return kLower.data();
}

const uint8_t* accentless_table() {
  return kPlain.data();
}

}  // namespace platform
