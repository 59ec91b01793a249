#include "platform/formats.h"

#include <bit>
#include <charconv>
#include <climits>
#include <cmath>
#include <cstring>
#include <new>
#include <string_view>
#include <utility>

#include "platform/codepages.h"
#include "platform/errors.h"
#include "platform/text/bounded.h"
#include "platform/text/reals.h"

namespace platform {

namespace {

enum class Kind : uint8_t { kNone, kInteger, kReal, kText, kNothing };

constexpr Kind kind_of(char type) {
  switch (type) {
    case 'd':
    case 'i':
    case 'o':
    case 'u':
    case 'x':
    case 'X':
    case 'p':
      return Kind::kInteger;
    case 'e':
    case 'E':
    case 'f':
    case 'g':
    case 'G':
      return Kind::kReal;
    case 's':
    case 'S':
    case 'c':
    case 'C':
      return Kind::kText;
    case 'n':  // takes its argument, but nothing is written through it
      return Kind::kNothing;
    default:
      return Kind::kNone;
  }
}

enum class Size : uint8_t { kPlain, kShort, kLong, k64 };

/// What stands between "%" and the type letter.
struct Directive {
  bool left = false, plus = false, blank = false, alternate = false, zero = false;
  Size size = Size::kPlain;
  char type = 0;
  int width = 0;
  int precision = -1;
};

template <class Char>
int read_number(const Char*& text) {
  int64_t number = 0;
  for (; *text >= '0' && *text <= '9'; ++text)
    number = std::min<int64_t>(number * 10 + (*text - '0'), INT_MAX);
  return static_cast<int>(number);
}

/// Reads a directive up to its type letter; `star` gives the numbers that are written as "*".
template <class Char, class Star>
Directive read_directive(const Char*& text, Star&& star) {
  Directive d;
  for (;; ++text) {
    if (*text == '-')
      d.left = true;
    else if (*text == '+')
      d.plus = true;
    else if (*text == ' ')
      d.blank = true;
    else if (*text == '#')
      d.alternate = true;
    else if (*text == '0')
      d.zero = true;
    else
      break;
  }
  if (*text == '*') {
    ++text;
    d.width = star();
    if (d.width < 0) {
      d.left = true;
      d.width = d.width == INT_MIN ? INT_MAX : -d.width;
    }
  } else {
    d.width = read_number(text);
  }
  if (*text == '.') {
    ++text;
    if (*text == '*') {
      ++text;
      d.precision = std::max(star(), -1);
    } else {
      d.precision = read_number(text);
    }
  }
  for (;; ++text) {
    if (*text == 'h') {
      d.size = Size::kShort;
    } else if (*text == 'l') {
      d.size = d.size == Size::kLong ? Size::k64 : Size::kLong;
    } else if (*text == 'w') {
      d.size = Size::kLong;
    } else if (*text == 'I') {
      const bool sized = (text[1] == '6' && text[2] == '4') || (text[1] == '3' && text[2] == '2');
      if (sized && text[1] == '6') d.size = Size::k64;
      if (sized) text += 2;
    } else if (*text != 'F' && *text != 'N' && *text != 'L') {
      break;
    }
  }
  d.type = static_cast<uint32_t>(*text) < 0x80 ? static_cast<char>(*text) : '?';
  return d;
}

/// The number of an insert, 1 to 99; 0 for anything else after "%", which then stays unread.
int read_insert(const char*& message) {
  if (!is_digit(*message) || *message == '0') return 0;
  int number = *message++ - '0';
  if (is_digit(*message)) number = number * 10 + (*message++ - '0');
  return number;
}

/// Text of the other width passes through page 1252, where a character is a byte.
template <class Char, class Source>
void put_text(Bounded<Char>& out, const Source* text, size_t length) {
  if constexpr (sizeof(Char) == sizeof(Source)) {
    out.append(text, length);
  } else {
    Char piece[256];
    while (length > 0) {
      const int count = static_cast<int>(std::min(length, std::size(piece)));
      if constexpr (sizeof(Char) == 1)
        from_wide(kPageDefault, text, count, piece, count);
      else
        to_wide(kPageDefault, text, count, piece, count);
      out.append(piece, count);
      text += count;
      length -= count;
    }
  }
}

template <class Char, class Source>
void put_padded(Bounded<Char>& out, const Directive& d, const Source* text, size_t length) {
  const size_t padding = std::max<size_t>(d.width, length) - length;
  if (!d.left) out.fill(d.zero ? '0' : ' ', padding);
  put_text(out, text, length);
  if (d.left) out.fill(' ', padding);
}

template <class Char, class Source>
void put_string(Bounded<Char>& out, const Directive& d, const Source* text) {
  if (!text) return put_padded(out, d, "(null)", d.precision < 0 ? 6 : std::min(d.precision, 6));
  size_t length = 0;
  while (length < static_cast<size_t>(d.precision) && text[length] != 0) ++length;
  put_padded(out, d, text, length);
}

/// `zeros` stand between prefix and body, and as many more as a width filled with zeros needs.
template <class Char>
void put_number(Bounded<Char>& out, const Directive& d, std::string_view prefix, size_t zeros,
                std::string_view body, bool fill_zeros) {
  const size_t written = prefix.size() + zeros + body.size();
  size_t padding = std::max<size_t>(d.width, written) - written;
  if (fill_zeros && d.zero && !d.left) zeros += std::exchange(padding, 0);
  if (!d.left) out.fill(' ', padding);
  out.append(prefix.data(), prefix.size());
  out.fill('0', zeros);
  out.append(body.data(), body.size());
  if (d.left) out.fill(' ', padding);
}

std::string_view sign(const Directive& d, bool negative) {
  return negative ? "-" : d.plus ? "+" : d.blank ? " " : "";
}

template <class Char>
void put_integer(Bounded<Char>& out, const Directive& d, uint64_t value) {
  const bool is_signed = d.type == 'd' || d.type == 'i';
  const int unused = d.size == Size::k64 ? 0 : d.size == Size::kShort ? 48 : 32;
  value <<= unused;
  value = is_signed ? static_cast<uint64_t>(static_cast<int64_t>(value) >> unused) : value >> unused;
  const bool negative = is_signed && static_cast<int64_t>(value) < 0;
  if (negative) value = 0 - value;

  const int base = is_signed || d.type == 'u' ? 10 : d.type == 'o' ? 8 : 16;
  const bool upper = d.type == 'X' || d.type == 'p';
  char digits[24];
  char* end = value <= UINT32_MAX
                  ? std::to_chars(digits, std::end(digits), static_cast<uint32_t>(value), base).ptr
                  : std::to_chars(digits, std::end(digits), value, base).ptr;
  if (upper) std::transform(digits, end, digits, to_upper);
  const int precision = d.type == 'p' ? 8 : d.precision;
  if (precision == 0 && value == 0) end = digits;

  std::string_view prefix = is_signed ? sign(d, negative) : "";
  if (d.alternate && base == 16 && value != 0) prefix = upper ? "0X" : "0x";
  size_t zeros = std::max<int>(precision - (end - digits), 0);
  if (d.alternate && base == 8 && zeros == 0 && (end == digits || *digits != '0')) zeros = 1;
  put_number(out, d, prefix, zeros, {digits, end}, precision < 0);
}

template <class Char>
void put_double(Bounded<Char>& out, const Directive& d, double value) {
  char text[1500];
  Bounded<char> body(text, sizeof text);
  if (std::isfinite(value))
    put_real(body, std::abs(value), to_lower(d.type), d.precision < 0 ? 6 : d.precision, d.alternate);
  else
    body.append(std::isnan(value) ? "nan" : "inf", 3);
  const size_t length = body.length();
  if (d.type < 'a') std::transform(text, text + length, text, to_upper);
  put_number(out, d, sign(d, std::signbit(value)), 0, {text, length}, std::isfinite(value));
}

/// A text or a character. A capital letter means the other width than the format's own, a size says it
/// outright.
template <class Char>
void put_text_argument(Bounded<Char>& out, const Directive& d, uintptr_t word) {
  const bool wide = d.size == Size::kPlain ? (sizeof(Char) == 2) == (d.type >= 'a') : d.size != Size::kShort;
  if (to_lower(d.type) == 's') {
    wide ? put_string(out, d, reinterpret_cast<const char16_t*>(word))
         : put_string(out, d, reinterpret_cast<const char*>(word));
  } else {
    const auto unit = static_cast<char16_t>(word);
    const auto character = static_cast<char>(word);
    wide ? put_padded(out, d, &unit, 1) : put_padded(out, d, &character, 1);
  }
}

template <class Char>
void write(Bounded<Char>& out, const Char* format, va_list arguments) {
  for (;; ++format) {
    const Char* const start = format;
    while (*format != 0 && *format != '%') ++format;
    out.append(start, format - start);
    if (*format == 0) return;
    ++format;
    const Directive d = read_directive(format, [&] { return va_arg(arguments, int); });
    switch (kind_of(d.type)) {
      case Kind::kInteger:
        put_integer(out, d, d.size == Size::k64 ? va_arg(arguments, uint64_t) : va_arg(arguments, uint32_t));
        break;
      case Kind::kReal:
        put_double(out, d, va_arg(arguments, double));
        break;
      case Kind::kText:
        put_text_argument(out, d, va_arg(arguments, uintptr_t));
        break;
      case Kind::kNothing:
        va_arg(arguments, void*);
        break;
      case Kind::kNone:
        if (*format == 0) return;
        out.put(*format);
    }
  }
}

/// The same for message templates; false: a bad one, or an insert beyond `count`.
bool write(Bounded<char>& out, const char* message, const uint32_t* arguments, int count) {
  for (;;) {
    const char* const start = message;
    while (*message != 0 && *message != '%') ++message;
    out.append(start, message - start);
    if (*message == 0) return true;
    ++message;
    if (const int insert = read_insert(message); insert > 0) {
      Directive d;
      d.type = 's';
      if (*message == '!') {
        bool bad = false;
        d = read_directive(++message, [&] {
          bad = true;
          return 0;
        });
        // 8-bit texts only: nobody has checked that an argument is anything else.
        const bool wide = d.size == Size::k64 ||
                          (kind_of(d.type) == Kind::kText && (d.size == Size::kLong || d.type < 'a'));
        if (bad || wide || *message == 0 || message[1] != '!') return false;
        message += 2;
      }
      if (insert > count) return false;
      const uint32_t word = arguments[insert - 1];
      switch (kind_of(d.type)) {
        case Kind::kInteger:
          put_integer(out, d, word);
          continue;
        case Kind::kText:
          put_text_argument(out, d, word);
          continue;
        default:
          return false;
      }
    }
    switch (*message++) {
      case '\0':
        return false;
      case '0':
        return true;
      case 'n':
        out.append("\r\n", 2);
        break;
      case 'r':
        out.put('\r');
        break;
      case 't':
        out.put('\t');
        break;
      case 'b':
        out.put(' ');
        break;
      default:
        out.put(message[-1]);
    }
  }
}

/// A text as long as `write` makes it, into a Bounded twice if it is long. False: `write` failed, or no
/// memory.
template <class Write>
bool build(std::string& text, Write&& write) try {
  char room[512];
  Bounded<char> first(room, sizeof room);
  if (!write(first)) return false;
  std::string whole;
  if (first.cut()) {
    if (first.length() > whole.max_size()) return fail(kNoMemory);
    whole.resize(first.length());
    Bounded<char> second(whole.data(), whole.size());
    write(second);
  } else {
    whole.assign(room, first.length());
  }
  text = std::move(whole);
  return true;
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

template <class Char>
int print_bounded(Char* out, size_t count, const Char* format, va_list arguments) {
  Bounded<Char> text(out, count);
  write(text, format, arguments);
  if (text.cut()) return -1;
  const size_t length = text.length();
  if (length < count) out[length] = 0;
  return static_cast<int>(length);
}

}  // namespace

bool format(const char* message, const uint32_t* arguments, int count, std::string& text) {
  return build(text, [&](Bounded<char>& out) {
    return (write(out, message, arguments, count) && out.length() > 0) || fail(kBadArgument);
  });
}

int vprint(char* out, size_t count, const char* format, va_list arguments) {
  return print_bounded(out, count, format, arguments);
}

int vprint(char16_t* out, size_t count, const char16_t* format, va_list arguments) {
  return print_bounded(out, count, format, arguments);
}

int vprint_ended(char* out, size_t size, const char* format, va_list arguments) {
  if (size == 0) return 0;
  Bounded<char> text(out, size - 1);
  write(text, format, arguments);
  const size_t length = std::min(text.length(), size - 1);
  out[length] = 0;
  return static_cast<int>(length);
}

std::string vprinted(const char* format, va_list arguments) {
  std::string text;
  build(text, [&](Bounded<char>& out) {
    va_list again;
    va_copy(again, arguments);
    write(out, format, again);
    va_end(again);
    return true;
  });
  return text;
}

int print(char* out, size_t count, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const int length = vprint(out, count, format, arguments);
  va_end(arguments);
  return length;
}

int print_ended(char* out, size_t size, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const int length = vprint_ended(out, size, format, arguments);
  va_end(arguments);
  return length;
}

std::string printed(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  std::string text = vprinted(format, arguments);
  va_end(arguments);
  return text;
}

int compare_ascii(const char* a, const char* b) {
  return compare_ascii(a, b, SIZE_MAX);
}

int compare_ascii(const char* a, const char* b, size_t count) {
  for (; count > 0; --count, ++a, ++b) {
    const int difference = static_cast<uint8_t>(to_lower(*a)) - static_cast<uint8_t>(to_lower(*b));
    if (difference != 0 || *a == 0) return difference;
  }
  return 0;
}

}  // namespace platform
