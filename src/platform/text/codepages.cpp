/*
 * Converts the bytes of numbered code pages, and UTF-8, to UTF-16 units and back. Both directions
 * look the number up in kPages; UTF-8 has no entry there and is computed. For the others, tables
 * are built at first use: single bytes decode through one, pairs through the rows of their page,
 * and encoding takes one look-up per unit. Apart from single-byte decoding, output goes through
 * Bounded, which counts past the room, so one pass serves for measuring and for writing.
 */
#include "platform/codepages.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cstring>
#include <mutex>
#include <span>
#include <string>
#include <string_view>

#include "platform/errors.h"
#include "platform/text/bounded.h"

namespace platform {

namespace {

constexpr char16_t kMalformed = 0xFFFD;
constexpr int kFirstLead = 0x81;
constexpr int kLeads = 0xFF - kFirstLead;

/// What follows one lead byte of a double-byte page.
struct Row {
  // The trail byte of the first character; the others follow without gaps, with a blank where a
  // trail byte has none.
  uint8_t first = 0;
  std::u16string_view characters;
};

#include "platform/text/codepages.inc"

struct Page {
  uint32_t number;
  // Of the bytes from 0x80. A blank is the byte's own value; in a double-byte page it is nothing.
  std::u16string_view high;
  const Row* rows = nullptr;  // by lead byte
};

// In 1252 the first place is byte 0x80 and gives €; the next is blank, so 0x81 becomes U+0081.
// Where a text has fewer than 128 places, the bytes beyond it count as blank.
constexpr Page kPages[] = {
    {850,
     u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒ"
     u"áíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐"
     u"└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀"
     u"ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00AD±‗¾¶§÷¸°¨·¹³²■\u00A0"},
    {874,
     u"€    …           ‘’“”•–—        "
     u" กขฃคฅฆงจฉชซฌญฎฏฐฑฒณดตถทธนบปผฝพฟ"
     u"ภมยรฤลฦวศษสหฬอฮฯะ\u0E31าำ\u0E34\u0E35\u0E36\u0E37\u0E38\u0E39\u0E3A    ฿"
     u"เแโใไๅๆ\u0E47\u0E48\u0E49\u0E4A\u0E4B\u0E4C\u0E4D\u0E4E๏๐๑๒๓๔๕๖๗๘๙๚๛    "},
    {1250,
     u"€ ‚ „…†‡ ‰Š‹ŚŤŽŹ ‘’“”•–— ™š›śťžź"
     u" ˇ˘Ł Ą    Ş    Ż  ˛ł     ąş Ľ˝ľż"
     u"Ŕ  Ă ĹĆ Č Ę Ě  ĎĐŃŇ  Ő  ŘŮ Ű  Ţ "
     u"ŕ  ă ĺć č ę ě  ďđńň  ő  řů ű  ţ˙"},
    {1251,
     u"ЂЃ‚ѓ„…†‡€‰Љ‹ЊЌЋЏђ‘’“”•–— ™љ›њќћџ"
     u" ЎўЈ Ґ  Ё Є    Ї  Ііґ   ё№є јЅѕї"
     u"АБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ"
     u"абвгдежзийклмнопрстуфхцчшщъыьэюя"},
    {1252,
     u"€ ‚ƒ„…†‡ˆ‰Š‹Œ Ž  ‘’“”•–—˜™š›œ žŸ"
     u"                                "
     u"                                "
     u"                                "},
    {1253,
     u"€ ‚ƒ„…†‡ ‰ ‹     ‘’“”•–— ™ ›    "
     u" ΅Ά            ―    ΄   ΈΉΊ Ό ΎΏ"
     u"ΐΑΒΓΔΕΖΗΘΙΚΛΜΝΞΟΠΡ ΣΤΥΦΧΨΩΪΫάέήί"
     u"ΰαβγδεζηθικλμνξοπρςστυφχψωϊϋόύώ "},
    {1254,
     u"€ ‚ƒ„…†‡ˆ‰Š‹Œ    ‘’“”•–—˜™š›œ  Ÿ"
     u"                                "
     u"                Ğ            İŞ "
     u"                ğ            ış "},
    {1255,
     u"€ ‚ƒ„…†‡ˆ‰ ‹     ‘’“”•–—˜™ ›    "
     u"    ₪     ×               ÷     "
     u"\u05B0\u05B1\u05B2\u05B3\u05B4\u05B5\u05B6\u05B7\u05B8\u05B9 "
     u"\u05BB\u05BC\u05BD־\u05BF׀\u05C1\u05C2׃װױײ׳״       "
     u"אבגדהוזחטיךכלםמןנסעףפץצקרשת  \u200E\u200F "},
    {1256,
     u"€پ‚ƒ„…†‡ˆ‰ٹ‹Œچژڈگ‘’“”•–—ک™ڑ›œ\u200C\u200Dں"
     u" ،        ھ               ؛    ؟"
     u"ہءآأؤإئابةتثجحخدذرزسشصض طظعغـفقك"
     u" ل منهو     ىي  \u064B\u064C\u064D\u064E \u064F\u0650 \u0651 \u0652  \u200E\u200Fے"},
    {1257,
     u"€ ‚ „…†‡ ‰ ‹ ¨ˇ¸ ‘’“”•–— ™ › ¯˛ "
     u"        Ø Ŗ    Æ        ø ŗ    æ"
     u"ĄĮĀĆ  ĘĒČ ŹĖĢĶĪĻŠŃŅ Ō   ŲŁŚŪ ŻŽ "
     u"ąįāć  ęēč źėģķīļšńņ ō   ųłśū żž˙"},
    {1258,
     u"€ ‚ƒ„…†‡ˆ‰ ‹Œ    ‘’“”•–—˜™ ›œ  Ÿ"
     u"                                "
     u"   Ă        \u0300   Đ \u0309  Ơ       Ư\u0303 "
     u"   ă        \u0301   đ \u0323  ơ       ư₫ "},
    {932,
     u"                                "
     u" ｡｢｣､･ｦｧｨｩｪｫｬｭｮｯｰｱｲｳｴｵｶｷｸｹｺｻｼｽｾｿ"
     u"ﾀﾁﾂﾃﾄﾅﾆﾇﾈﾉﾊﾋﾌﾍﾎﾏﾐﾑﾒﾓﾔﾕﾖﾗﾘﾙﾚﾛﾜﾝﾞﾟ",
     k932},
    {936, u"€", k936},
    {949, u"", k949},
    {950, u"", k950},
    {1361, u"", k1361},
};

/// Both ways of one page, built at its first use.
struct Tables {
  std::once_flag built;
  char16_t wide[256];        // of single bytes
  uint16_t narrow[1 << 16];  // 0: none; above 255: lead and trail byte

  void build(const Page& page) {
    // The first code entered for a character stays. Single bytes come before pairs and lower pairs
    // before higher ones, so a character with several codes is written with the lowest, apart from
    // the two numerals below.
    const auto add = [this](char16_t character, int code) {
      if (narrow[character] == 0) narrow[character] = static_cast<uint16_t>(code);
    };
    for (int byte = 0; byte < 256; ++byte) {
      const size_t at = static_cast<size_t>(byte) - 0x80;
      wide[byte] = static_cast<char16_t>(byte);
      if (byte >= 0x80 && at < page.high.size() && page.high[at] != u' ')
        wide[byte] = page.high[at];
      else if (byte >= 0x80 && page.rows)
        wide[byte] = kMalformed;
      if (wide[byte] != kMalformed) add(wide[byte], byte);
    }
    for (int lead = 0; page.rows && lead < kLeads; ++lead) {
      // For lead 0xA2, at index 0x21, a first trail byte of 0x40 would give the code 0xA240; each
      // place after it, blank or not, adds one.
      int code = (kFirstLead + lead) << 8 | page.rows[lead].first;
      for (const char16_t character : page.rows[lead].characters) {
        // 十 and 卅 stand twice in page 950, here among the numerals of merchants.
        const bool numeral = page.number == 950 && (code == 0xA2CC || code == 0xA2CE);
        if (character != u' ' && !numeral) add(character, code);
        ++code;
      }
    }
  }
};

// Null for a number without tables, UTF-8 included, which callers must therefore test for
// themselves.
const Page* find(uint32_t number) {
  if (number == kPageDefault) number = 1252;
  const Page* page = std::ranges::find(kPages, number, &Page::number);
  return page == std::end(kPages) ? nullptr : page;
}

// The page must be an element of kPages itself, not a copy, as its place there picks the tables.
const Tables& tables(const Page& page) {
  // Static storage starts at zero, and build() relies on it: 0 in `narrow` means no code yet.
  static Tables all[std::size(kPages)];
  Tables& own = all[&page - kPages];
  std::call_once(own.built, [&] { own.build(page); });
  return own;
}

/// The character at `text`, which moves on. Bytes that belong to none give U+FFFD.
char32_t decode_utf8(const char*& text, const char* end) {
  const auto lead = static_cast<uint8_t>(*text++);
  if (lead < 0x80) return lead;
  // 0x80 to 0xBF can only continue a character, 0xC0 and 0xC1 could only begin a needlessly long
  // form, and from 0xF5 on the value would pass U+10FFFF.
  if (lead < 0xC2 || lead > 0xF4) return kMalformed;
  int more = lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
  char32_t character = lead & (0x3F >> more);
  uint8_t low = lead == 0xE0 ? 0xA0 : lead == 0xF0 ? 0x90 : 0x80;   // no longer form than needed
  uint8_t high = lead == 0xED ? 0x9F : lead == 0xF4 ? 0x8F : 0xBF;  // no surrogate, nothing above U+10FFFF
  for (; more > 0; --more) {
    // The byte that does not fit is left for the next call: E2 82 41 gives U+FFFD and then A.
    if (text == end || static_cast<uint8_t>(*text) < low || static_cast<uint8_t>(*text) > high)
      return kMalformed;
    character = character << 6 | (*text++ & 0x3F);
    low = 0x80;
    high = 0xBF;
  }
  return character;
}

void decode_utf8(const char* text, const char* end, Bounded<char16_t>& out) {
  while (text < end) {
    const char32_t character = decode_utf8(text, end);
    // 0xD7C0 is 0xD800 less 0x40, which takes off 0x10000 in the same step: U+1F600 gives D83D,
    // then DE00.
    if (character > 0xFFFF) out.put(static_cast<char16_t>(0xD7C0 + (character >> 10)));
    out.put(static_cast<char16_t>(character > 0xFFFF ? 0xDC00 | (character & 0x3FF) : character));
  }
}

void encode_utf8(const char16_t* text, const char16_t* end, Bounded<char>& out) {
  while (text < end) {
    char32_t character = *text++;
    if (character < 0x80) {
      out.put(static_cast<char>(character));
      continue;
    }
    // A high surrogate and a low one make one character: D83D DE00 gives U+1F600. Any other
    // surrogate becomes U+FFFD, and the unit after it is read on its own.
    if ((character & 0xF800) == 0xD800) {
      const bool pair = character < 0xDC00 && text < end && (*text & 0xFC00) == 0xDC00;
      character = pair ? ((character - 0xD7C0) << 10 | (*text++ & 0x3FF)) : kMalformed;
    }
    const int more = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    // The shift leaves C0, E0 or F0 in the low byte and the cast drops the rest. U+20AC has two
    // further bytes and becomes E2 82 AC.
    out.put(static_cast<char>((0xFF00 >> (more + 1)) | character >> (6 * more)));
    for (int i = more - 1; i >= 0; --i) out.put(static_cast<char>(0x80 | (character >> (6 * i) & 0x3F)));
  }
}

void decode_double(const Page& page, const char* text, const char* end, Bounded<char16_t>& out) {
  const Tables& own = tables(page);
  while (text < end) {
    const auto byte = static_cast<uint8_t>(*text++);
    const Row* row = byte >= kFirstLead && byte < 0xFF ? &page.rows[byte - kFirstLead] : nullptr;
    if (!row || row->characters.empty()) {
      out.put(own.wide[byte]);
      continue;
    }
    // A lead byte at the end gets 0 as its trail. Being below 0x80, an unknown 0 does not move
    // `text` past the end.
    const auto trail = text < end ? static_cast<uint8_t>(*text) : 0;
    const size_t at = static_cast<size_t>(trail) - row->first;
    const bool known = at < row->characters.size() && row->characters[at] != u' ';
    out.put(known ? row->characters[at] : kMalformed);
    if (known || trail >= 0x80) ++text;  // a broken pair does not take an ASCII character with it
  }
}

/// A length as the answer of a conversion.
template <class Char>
int answer(const Bounded<Char>& out, int capacity) {
  if (out.length() > static_cast<size_t>(capacity > 0 ? capacity : INT_MAX)) return fail(kBufferTooSmall);
  return static_cast<int>(out.length());
}

}  // namespace

// A negative length means up to the NUL, which is converted and counted too; a length of 0 is an
// error. With a capacity of 0 or less the call only measures and leaves `out` alone.
int to_wide(uint32_t number, const char* text, int length, char16_t* out, int capacity) {
  const Page* page = find(number);
  if (length == 0 || (!page && number != kPageUtf8)) return fail(kBadArgument);
  const size_t bytes = length < 0 ? strlen(text) + 1 : static_cast<size_t>(length);
  Bounded<char16_t> units(out, static_cast<size_t>(std::max(capacity, 0)));
  if (!page) {
    decode_utf8(text, text + bytes, units);
  } else if (page->rows) {
    decode_double(*page, text, text + bytes, units);
  } else {
    if (capacity <= 0) return static_cast<int>(bytes);
    // One byte gives one unit, so a small room is noticed before anything is written; the other
    // two ways have filled it by then.
    if (bytes > static_cast<size_t>(capacity)) return fail(kBufferTooSmall);
    const char16_t* wide = tables(*page).wide;
    for (size_t i = 0; i < bytes; ++i) out[i] = wide[static_cast<uint8_t>(text[i])];
    return static_cast<int>(bytes);
  }
  return answer(units, capacity);
}

// Lengths and capacity work as in to_wide(). `substitute` and `substituted` may be null and matter
// only for pages with tables: in UTF-8 a lone surrogate becomes U+FFFD and `substituted` stays
// false.
int from_wide(uint32_t number, const char16_t* text, int length, char* out, int capacity,
              const char* substitute, bool* substituted) {
  if (substituted) *substituted = false;
  const Page* page = find(number);
  if (length == 0 || (!page && number != kPageUtf8)) return fail(kBadArgument);
  const char16_t* end = text + (length < 0 ? std::char_traits<char16_t>::length(text) + 1 : length);
  Bounded<char> bytes(out, static_cast<size_t>(std::max(capacity, 0)));
  if (!page) {
    encode_utf8(text, end, bytes);
    return answer(bytes, capacity);
  }
  const uint16_t* narrow = tables(*page).narrow;
  for (; text < end; ++text) {
    const uint16_t code = narrow[*text];
    if (code > 0xFF) bytes.put(static_cast<char>(code >> 8));
    // Code 0 means that the page lacks the character, except for NUL, whose code really is 0.
    if (code != 0 || *text == 0) {
      bytes.put(static_cast<char>(code));
    } else {
      bytes.put(substitute ? *substitute : '?');
      if (substituted) *substituted = true;
    }
  }
  return answer(bytes, capacity);
}

namespace {

/// Each byte of one single-byte page as that of another.
std::array<char, 256> between(uint32_t source, uint32_t target) {
  // Goes through UTF-16 byte by byte, so both pages must be single-byte. From 1252 to 850, é
  // changes from 0xE9 to 0x82; what the target lacks becomes a question mark.
  std::array<char, 256> table;
  for (int byte = 0; byte < 256; ++byte) {
    const char character = static_cast<char>(byte);
    char16_t unit;
    to_wide(source, &character, 1, &unit, 1);
    from_wide(target, &unit, 1, &table[byte], 1);
  }
  return table;
}

}  // namespace

// Works in place, NULs included, since the length cannot change. from_oem() does not bring
// everything back: 850 has no €, so byte 0x80 ends as a question mark.
void to_oem(char* text, size_t bytes) {
  static const std::array<char, 256> table = between(1252, 850);
  for (char& character : std::span(text, bytes)) character = table[static_cast<uint8_t>(character)];
}

void from_oem(char* text, size_t bytes) {
  static const std::array<char, 256> table = between(850, 1252);
  for (char& character : std::span(text, bytes)) character = table[static_cast<uint8_t>(character)];
}

}  // namespace platform
