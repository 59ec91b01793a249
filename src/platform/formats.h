#pragma once

#include <cstdarg>
#include <cstddef>
#include <cstdint>
#include <string>

// The engine's own formats. They differ from the C library's in several places: never hand an engine format
// to printf.

namespace platform {

/// Fills a message template (%1 to %99, %n!form!) from 32-bit words; texts are 8-bit ones. False with an
/// error number for a bad template, an insert beyond `count` or an empty result.
bool format(const char* message, const uint32_t* arguments, int count, std::string& text);

/// The printf family: I64, I32 and ll as sizes, %S the text of the other width (8 or 16 bits), %ls and %hs of
/// the width named, %p as 8 upper-case digits, a null text as "(null)", exponents of at least three digits.
/// The v forms take a list: va_list is a char* here, so overloads would take a text for one.
///
/// Answers -1 when cut; no NUL when it cuts or fills the count exactly.
int print(char* out, size_t count, const char* format, ...);
int vprint(char* out, size_t count, const char* format, va_list arguments);
int vprint(char16_t* out, size_t count, const char16_t* format, va_list arguments);

/// The same, always ending the text with a NUL inside `size` characters; answers the length written.
int print_ended(char* out, size_t size, const char* format, ...);
int vprint_ended(char* out, size_t size, const char* format, va_list arguments);

/// The whole text, however long; empty with error 8 when there is no memory for it.
std::string printed(const char* format, ...);
std::string vprinted(const char* format, va_list arguments);

/// `digits` significant digits: plain for exponents from -1 to digits - 1, else "1.677722e+007", both without
/// zeros at the end; "inf" and "nan". `out` has room for digits + 12 characters.
void real_to_text(double value, int digits, char* out);

/// Digits with `decimals` decimals, without a point: "12345", at least one of them before the point, its
/// position and the sign. Empty for an infinite value and for no number.
std::string real_digits(double value, int decimals, int& point, bool& negative);

/// Leading blanks, one sign, decimal digits, ".", exponent; stops at the first other character. 0 without a
/// number, `end` is then `text`.
double text_to_real(const char* text, const char** end = nullptr);

/// Leading blanks, one sign, digits; saturates.
int64_t text_to_integer(const char* text, const char** end = nullptr);

constexpr bool is_digit(char c) {
  return c >= '0' && c <= '9';
}
constexpr bool is_blank(char c) {
  return c == ' ' || (c >= 9 && c <= 13);
}
constexpr bool is_letter(char c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}
constexpr char to_upper(char c) {
  return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c;
}
constexpr char to_lower(char c) {
  return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
}

/// Without regard to the case of ASCII letters; negative, 0 or positive.
int compare_ascii(const char* a, const char* b);
int compare_ascii(const char* a, const char* b, size_t count);

}  // namespace platform
