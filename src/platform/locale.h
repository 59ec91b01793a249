#pragma once

#include <cstdint>

namespace platform {

uint16_t user_language();
void list_separator(char out[4]);  // at most 3 characters; empty when longer

struct NumberFormat {
  uint32_t digits = 2;
  bool leading_zero = true;
  uint32_t grouping = 3;  // 3: 1,234,567; 32: 12,34,567; 0: none
  const char* decimal = ".";
  const char* thousands = ",";
  uint32_t negative_order = 1;  // (1) -1 "- 1" 1- "1 -"
};

struct CurrencyFormat : NumberFormat {
  const char* symbol = "";
  uint32_t positive_order = 0;
};

/// `value` is "-", digits and "."; rounds half away from zero. Answers the length with NUL, 0 when it does
/// not fit (122) or the value is no number (87). Capacity 0 answers the size needed.
int format_number(uint32_t locale, const char* value, const NumberFormat&, char* out, int capacity);
int format_currency(uint32_t locale, const char* value, const CurrencyFormat&, char* out, int capacity);

/// a * b / c over a 64-bit product, to the nearest, halves away from zero; -1 for divisor 0 or overflow.
int32_t multiply_divide(int32_t a, int32_t b, int32_t c);

}  // namespace platform
