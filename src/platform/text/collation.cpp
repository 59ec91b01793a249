/*
 * Compares texts and maps their case, accents and symbols for a locale. The locale picks the code
 * page of byte texts; for UTF-16 it is merely checked. Bytes of 1252 use a letter table of their
 * own, while those of other pages are widened to UTF-16 first and share the table of units.
 * order() weighs two texts in one walk, and map() sends each character through mapped() into a
 * Bounded room.
 */
#include "platform/collation.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <iterator>
#include <new>
#include <string>

#include "platform/codepages.h"
#include "platform/errors.h"
#include "platform/text/bounded.h"
#include "platform/text/letters.h"

namespace platform {

namespace {

constexpr uint32_t kLanguages = 0x93;

// The code pages of the languages that do not write with 1252.
constexpr std::array<uint16_t, kLanguages> kLanguagePages = [] {
  std::array<uint16_t, kLanguages> pages{};
  for (const int language : {0x05, 0x0E, 0x15, 0x18, 0x1A, 0x1B, 0x1C, 0x24}) pages[language] = 1250;
  for (const int language : {0x02, 0x19, 0x22, 0x23, 0x2F}) pages[language] = 1251;
  for (const int language : {0x01, 0x20, 0x29}) pages[language] = 1256;
  for (const int language : {0x25, 0x26, 0x27}) pages[language] = 1257;
  pages[0x08] = 1253;
  pages[0x1F] = 1254;
  pages[0x0D] = 1255;
  pages[0x2A] = 1258;
  pages[0x1E] = 874;
  pages[0x11] = 932;
  pages[0x04] = 936;
  pages[0x12] = 949;
  return pages;
}();

/// The code page of the texts of a locale; 0: unknown.
uint32_t page_of(uint32_t locale) {
  constexpr uint32_t kTaiwan = 0x404, kSerbianCyrillic = 0xC1A;
  // The low ten bits are the language: 0x40C gives 0x0C and so 1252. The two locales below must
  // come before the table, which would answer 936 and 1250 for their languages.
  const uint32_t language = locale & 0x3FF;
  if (locale > 0xFFFF || language >= kLanguages) return 0;
  if (locale == kTaiwan) return 950;
  if (locale == kSerbianCyrillic) return 1251;
  return kLanguagePages[language] != 0 ? kLanguagePages[language] : 1252;
}

// Without the cast, bytes from 0x80 on would be negative where char is signed, and sort below
// ASCII.
int code(char byte) {
  return static_cast<uint8_t>(byte);
}
int code(char16_t unit) {
  return unit;
}

/// A character as a mapping leaves it.
template <class Char>
Char mapped(const Letter* letters, Char character, uint32_t flags) {
  // Accents go first, so that the case form is that of the plain letter. With both case flags set,
  // upper wins.
  if (flags & kMapDropAccents) character = static_cast<Char>(letter_of(letters, character).plain);
  if (flags & kMapUpper) return static_cast<Char>(letter_of(letters, character).upper);
  if (flags & kMapLower) return static_cast<Char>(letter_of(letters, character).lower);
  return character;
}

int sign(int difference) {
  return (difference > 0) - (difference < 0);
}

/// Light characters: the earlier place first, then their order.
template <class Char>
int compare_light(const Letter* letters, const Char* a, size_t na, const Char* b, size_t nb) {
  for (size_t i = 0, j = 0;; ++i, ++j) {
    while (i < na && !letter_of(letters, a[i]).light) ++i;
    while (j < nb && !letter_of(letters, b[j]).light) ++j;
    if (i == na || j == nb) return (i < na) - (j < nb);
    // Unequal indices mean that one text has its light character earlier. If the hyphen is light,
    // a-bc comes before ab-c.
    if (i != j) return i < j ? -1 : 1;
    const Letter x = letter_of(letters, a[i]), y = letter_of(letters, b[j]);
    if (x.rank != y.rank) return x.rank < y.rank ? -1 : 1;
  }
}

/// Letters decide first, then accents, then case, then what else tells two characters apart, last the light
/// ones. -1, 0 or 1.
template <class Char>
int order(const Letter* letters, uint32_t flags, const Char* a, size_t na, const Char* b, size_t nb) {
  const size_t same = std::mismatch(a, a + std::min(na, nb), b).first - a;
  a += same, na -= same;
  b += same, nb -= same;

  // Folds away what the flags ignore, or it would come back through `other`: with case ignored, a
  // and A both count as A there.
  const uint32_t folding =
      (flags & kCompareIgnoreCase ? kMapUpper : 0) | (flags & kCompareIgnoreAccents ? kMapDropAccents : 0);
  // Each keeps the first difference of its kind and waits, as a later letter may still decide.
  int accent = 0, variant = 0, other = 0;
  for (size_t i = 0, j = 0;; ++i, ++j) {
    while (i < na && letter_of(letters, a[i]).light) ++i;
    while (j < nb && letter_of(letters, b[j]).light) ++j;
    if (i == na || j == nb) {
      // The text that runs out first is less, whatever accents were noted: if é and e share a
      // rank, é comes before ea.
      if (i < na || j < nb) return i < na ? 1 : -1;
      break;
    }
    if (a[i] == b[j]) continue;
    const Letter x = letter_of(letters, a[i]), y = letter_of(letters, b[j]);
    if (x.rank != y.rank) return x.rank < y.rank ? -1 : 1;
    if (accent == 0) accent = x.accent - y.accent;
    if (variant == 0) variant = x.variant - y.variant;
    if (other == 0) other = code(mapped(letters, a[i], folding)) - code(mapped(letters, b[j], folding));
  }
  if (accent != 0 && !(flags & kCompareIgnoreAccents)) return sign(accent);
  if (variant != 0 && !(flags & kCompareIgnoreCase)) return sign(variant);
  // No flag switches off the light characters, so texts that differ only in these are still
  // unequal.
  return other != 0 ? sign(other) : compare_light(letters, a, na, b, nb);
}

size_t length_of(const char* text, int length) {
  return length < 0 ? strlen(text) : static_cast<size_t>(length);
}

size_t length_of(const char16_t* text, int length) {
  return length < 0 ? std::char_traits<char16_t>::length(text) : static_cast<size_t>(length);
}

std::u16string widened(uint32_t page, const char* text, size_t length) {
  // No byte gives more than one unit, so this is room enough; pairs give fewer, and the text
  // shrinks to them. An empty text must not reach to_wide(), which takes length 0 for an error.
  std::u16string units(length, u'\0');
  if (length > 0)
    units.resize(to_wide(page, text, static_cast<int>(length), units.data(), static_cast<int>(length)));
  return units;
}

/// The length of a mapped text as the answer.
template <class Char>
int answer(const Bounded<Char>& out, int capacity) {
  if (capacity > 0 && out.cut()) return fail(kBufferTooSmall);
  // An empty result clears the last error, so that an older failure is not taken for its own.
  if (out.length() == 0) set_last_error(0);
  return static_cast<int>(out.length());
}

}  // namespace

// Answers 1, 2 or 3 for less, equal and greater. A negative length runs up to the NUL, which is
// not counted, unlike in to_wide(). Memory is needed only for widening.
int compare(uint32_t locale, uint32_t flags, const char* a, int na, const char* b, int nb) try {
  const uint32_t page = page_of(locale);
  if (page == 0) return fail(kBadArgument);
  const size_t a_length = length_of(a, na), b_length = length_of(b, nb);
  if (page == 1252) return 2 + order(byte_letters(), flags, a, a_length, b, b_length);
  const std::u16string x = widened(page, a, a_length), y = widened(page, b, b_length);
  return 2 + order(unit_letters(), flags, x.data(), x.size(), y.data(), y.size());
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

int compare(uint32_t locale, uint32_t flags, const char16_t* a, int na, const char16_t* b, int nb) {
  if (page_of(locale) == 0) return fail(kBadArgument);
  return 2 + order(unit_letters(), flags, a, length_of(a, na), b, length_of(b, nb));
}

int map(uint32_t locale, uint32_t flags, const char* text, int length, char* out, int capacity) try {
  const uint32_t page = page_of(locale);
  if (page == 0) return fail(kBadArgument);
  Bounded<char> result(out, std::max(capacity, 0));
  const size_t bytes = length_of(text, length);
  if (page == 1252) {
    const Letter* letters = byte_letters();
    for (const char* end = text + bytes; text < end; ++text)
      if (!(flags & kMapDropSymbols) || !letter_of(letters, *text).symbol)
        result.put(mapped(letters, *text, flags));
    return answer(result, capacity);
  }
  for (const char16_t unit : widened(page, text, bytes)) {
    if ((flags & kMapDropSymbols) && is_symbol(unit)) continue;
    const char16_t form = mapped(unit_letters(), unit, flags);
    // A form that the page lacks leaves the character as it is.
    char character[2];
    bool missing;
    int count = from_wide(page, &form, 1, character, 2, nullptr, &missing);
    if (missing) count = from_wide(page, &unit, 1, character, 2);
    // Both bytes of a pair count even if just one fits, so answer() then reports the room as too
    // small.
    result.append(character, count);
  }
  return answer(result, capacity);
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

// Each unit is read before its place or an earlier one is written, so `out` may be `text` itself.
int map(uint32_t locale, uint32_t flags, const char16_t* text, int length, char16_t* out, int capacity) {
  if (page_of(locale) == 0) return fail(kBadArgument);
  Bounded<char16_t> result(out, std::max(capacity, 0));
  const Letter* letters = unit_letters();
  for (const char16_t* end = text + length_of(text, length); text < end; ++text)
    if (!(flags & kMapDropSymbols) || !is_symbol(*text)) result.put(mapped(letters, *text, flags));
  return answer(result, capacity);
}

}  // namespace platform
