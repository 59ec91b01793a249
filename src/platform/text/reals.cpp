/*
 * Turns reals into decimal text, and text into reals or integers. On the way out, to_digits() lets
 * std::to_chars make the digits and strips point and exponent, rounded() corrects values that lie
 * exactly halfway, and put_plain() or put_scientific() lays the digits out again; put_real()
 * chooses between the two. On the way in, std::from_chars converts, while the code around it deals
 * with blanks, signs and numbers out of range.
 */
#include "platform/text/reals.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <limits>

#include "platform/formats.h"

namespace platform {

namespace {

constexpr int kMaxDecimals = 1100;

struct Digits {
  // The largest double has 309 digits before the point; the rest is for the point and the
  // decimals.
  char text[320 + kMaxDecimals];
  int count;
  int point;  // digits before the point; up to 0: zeros follow it
};

// 0.00125 arrives as "1.25e-03" and leaves as text 125 with count 3 and point 1 - 3 = -2.
Digits to_digits(double magnitude, std::chars_format form, int precision) {
  Digits digits;
  char* const end = std::to_chars(digits.text, std::end(digits.text), magnitude, form, precision).ptr;
  char* const mantissa = std::find(digits.text, end, 'e');
  int exponent = 0;
  // from_chars accepts a minus but no plus, so a plus is stepped over.
  if (mantissa != end) std::from_chars(mantissa + (mantissa[1] == '+' ? 2 : 1), end, exponent);
  char* const point = std::find(digits.text, mantissa, '.');
  digits.point = static_cast<int>(point - digits.text) + exponent;
  digits.count =
      static_cast<int>((point == mantissa ? point : std::copy(point + 1, mantissa, point)) - digits.text);
  return digits;
}

/// Does the value lie exactly between two numbers of so many decimals (below 0: tens, hundreds, ...)?
bool is_halfway(double magnitude, int decimals) {
  int exponent;
  auto mantissa = static_cast<uint64_t>(std::ldexp(std::frexp(magnitude, &exponent), 53));
  if (mantissa == 0) return false;
  const int zeros = std::countr_zero(mantissa);
  // Without its trailing zero bits the value is an odd number times a power of two. Halfway at d
  // decimals, that power must be -d - 1: 0.125 is 1 * 2^-3, so it is halfway at 2 decimals.
  if (exponent - 53 + zeros != -decimals - 1) return false;
  // Tens and hundreds need factors of 5 too: 250 is 125 * 2^1, and 125 divides by 5 twice, so it
  // lies halfway between 200 and 300.
  for (mantissa >>= zeros; decimals < 0; ++decimals, mantissa /= 5)
    if (mantissa % 5 != 0) return false;
  return true;
}

/// As to_digits, which takes the even neighbour of a value halfway; this one takes the upper.
Digits rounded(double magnitude, std::chars_format form, int precision) {
  const Digits digits = to_digits(magnitude, form, precision);
  if (!is_halfway(magnitude, digits.count - digits.point)) return digits;
  Digits exact = to_digits(magnitude, form, precision + 1);
  // With one more digit the value is exact and ends in 5; this is the digit before it. If odd,
  // to_chars has already gone up. If even, it went down, and adding one cannot carry: 0.125 gave
  // 0.12 and becomes 0.13.
  char& last = exact.text[exact.count - 2];
  if ((last - '0') % 2 != 0) return digits;
  ++last;
  --exact.count;
  return exact;
}

void put_plain(Bounded<char>& out, const Digits& digits, int point, bool always_point) {
  const int whole = std::clamp(point, 0, digits.count);
  out.append(digits.text, whole);
  // Fills places that the digits do not reach: digit 5 with point 3 gives 500. A point up to 0
  // gives the single 0 of 0.05.
  out.fill('0', point > 0 ? point - whole : 1);
  if (digits.count <= point && !always_point) return;
  out.put('.');
  out.fill('0', std::max(-point, 0));
  out.append(digits.text + whole, digits.count - whole);
}

void put_scientific(Bounded<char>& out, const Digits& digits, bool always_point) {
  put_plain(out, digits, 1, always_point);
  const int exponent = digits.point - 1;
  char text[8];
  const char* end = std::to_chars(text, std::end(text), std::abs(exponent)).ptr;
  out.put('e');
  out.put(exponent < 0 ? '-' : '+');
  // Pads the exponent to three digits: 5 becomes e+005.
  out.fill('0', std::max<int>(3 - (end - text), 0));
  out.append(text, end - text);
}

/// Moves past leading blanks and one sign; answers whether that was "-".
bool skip_sign(const char*& text) {
  while (is_blank(*text)) ++text;
  if (*text != '-' && *text != '+') return false;
  return *text++ == '-';
}

/// Is a number outside the range of reals above it, not below? The place of its first digit tells.
bool is_large(const char* text, const char* end) {
  const char* const exponent = std::find_if(text, end, [](char c) { return c == 'e' || c == 'E'; });
  const char* const point = std::find(text, exponent, '.');
  const char* const first = std::find_if(text, exponent, [](char c) { return c >= '1' && c <= '9'; });
  const int64_t power = exponent == end ? 0 : text_to_integer(exponent + 1);
  // The first nonzero digit weighs about 10^(point - first), so this asks whether the value is
  // above or below 1: for 1e400, 400 > -1 holds; for 1e-400 it does not.
  return power > first - point;
}

}  // namespace

void put_real(Bounded<char>& out, double magnitude, char form, int precision, bool alternate, int lowest) {
  precision = std::min(precision, kMaxDecimals);
  if (form == 'f') {
    const Digits digits = rounded(magnitude, std::chars_format::fixed, precision);
    put_plain(out, digits, digits.point, alternate);
  } else if (form == 'e') {
    put_scientific(out, rounded(magnitude, std::chars_format::scientific, precision), alternate);
  } else {
    precision = std::max(precision, 1);
    Digits digits = rounded(magnitude, std::chars_format::scientific, precision - 1);
    while (!alternate && digits.count > 1 && digits.text[digits.count - 1] == '0') --digits.count;
    // The exponent is point - 1, taken after rounding: 999999.5 at 6 digits has point 7 and
    // becomes 1e+006.
    if (digits.point > lowest && digits.point <= precision)
      put_plain(out, digits, digits.point, alternate);
    else
      put_scientific(out, digits, alternate);
  }
}

// The room at `out` must be digits + 12 characters, enough for sign, point, exponent and
// terminator. With -1 as lowest exponent 0.5 stays plain, but 0.05 becomes 5e-002.
void real_to_text(double value, int digits, char* out) {
  Bounded<char> text(out, digits + 12);
  if (std::signbit(value)) text.put('-');
  if (std::isfinite(value))
    put_real(text, std::abs(value), 'g', digits, false, -1);
  else
    text.append(std::isnan(value) ? "nan" : "inf", 3);
  text.put('\0');
}

// The digits keep the zero before the point: 0.05 at 2 decimals gives 005 and point 1. Infinity
// and NaN give an empty string.
std::string real_digits(double value, int decimals, int& point, bool& negative) {
  negative = std::signbit(value);
  point = 0;
  if (!std::isfinite(value)) return {};
  const Digits digits = rounded(std::abs(value), std::chars_format::fixed, std::min(decimals, kMaxDecimals));
  point = digits.point;
  return std::string(digits.text, digits.count);
}

double text_to_real(const char* text, const char** end) {
  const char* start = text;
  const bool negative = skip_sign(start);
  if (end) *end = text;
  // from_chars would also take "inf", "nan" or a second minus, so the start is checked here. On
  // refusal *end stays at the beginning of the text.
  if (!is_digit(*start) && !(*start == '.' && is_digit(start[1]))) return 0;

  const char* stop = start;
  while (is_digit(*stop) || *stop == '.' || *stop == 'e' || *stop == 'E' || *stop == '+' || *stop == '-')
    ++stop;
  double value = 0;
  const auto parsed = std::from_chars(start, stop, value);
  // Out of range, from_chars leaves the value untouched, so a number too small stays 0.
  if (parsed.ec == std::errc::result_out_of_range && is_large(start, parsed.ptr))
    value = std::numeric_limits<double>::infinity();
  if (end) *end = parsed.ptr;
  return negative ? -value : value;
}

int64_t text_to_integer(const char* text, const char** end) {
  const char* start = text;
  const bool negative = skip_sign(start);
  const char* stop = start;
  uint32_t few = 0;  // most numbers are short, and 64 bits are slow here
  // Nine digits stay below 2^31, so neither the sum nor its negation overflows.
  for (; is_digit(*stop) && stop - start < 9; ++stop) few = few * 10 + (*stop - '0');
  if (!is_digit(*stop)) {
    if (end) *end = stop == start ? text : stop;
    return negative ? -static_cast<int32_t>(few) : static_cast<int32_t>(few);
  }
  while (is_digit(*stop)) ++stop;
  if (end) *end = stop;

  uint64_t value = 0;
  // Numbers beyond the range are clamped; a negative one may reach 2^63, one more than a positive
  // one.
  const uint64_t limit = static_cast<uint64_t>(std::numeric_limits<int64_t>::max()) + negative;
  if (std::from_chars(start, stop, value).ec == std::errc::result_out_of_range || value > limit)
    value = limit;
  // Negated while unsigned, since int64_t has no positive 2^63.
  return static_cast<int64_t>(negative ? 0 - value : value);
}

}  // namespace platform
