/*
 * Folds single bytes to unaccented capitals through one table that both the hash and the
 * comparison use, so equal names share a hash.
 */
#include "elements/TableNoms.h"

#include <algorithm>

namespace {

constexpr std::array<uint8_t, 256> kReplies = [] {
  std::array<uint8_t, 256> table{};
  for (int i = 0; i < 256; ++i) table[i] = i >= 'a' && i <= 'z' ? i - 'a' + 'A' : i;
  constexpr char kLettres[] = "AAAAAAACEEEEIIIIDNOOOOO.OUUUUY..";  // from À and from à; a dot: no letter
  for (int i = 0; i < 32; ++i) {
    // The bytes 0xC9 and 0xE9 both take index 9, an E.
    if (kLettres[i] != '.') table[0xC0 + i] = table[0xE0 + i] = kLettres[i];
  }
  // Index 31 is a dot for both rows.
  table[0xFF] = 'Y';
  return table;
}();

}  // namespace

uint32_t nHacheNom(std::string_view nom) {
  uint32_t nHachage = 0;
  for (const uint8_t c : nom.empty() ? "#unnamed#" : nom) nHachage = nHachage * 63 + kReplies[c];
  return nHachage & 0xFFFF;
}

bool bMemeNom(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [](uint8_t x, uint8_t y) { return kReplies[x] == kReplies[y]; });
}
