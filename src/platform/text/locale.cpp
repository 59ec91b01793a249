#include "platform/locale.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <new>
#include <string>
#include <string_view>
#include <utility>

#include "platform/errors.h"
#include "platform/formats.h"
#include "platform/settings.h"

namespace platform {

namespace {

constexpr uint16_t kEnglish = 0x409;

/// The language of the environment ("fr_CA.UTF-8"), by its country where that matters.
uint16_t environment_language() {
  static constexpr struct {
    std::string_view name;
    uint16_t language;
  } kLanguages[] = {
      {"de_AT", 0xC07},  {"de_CH", 0x807}, {"en_AU", 0xC09}, {"en_CA", 0x1009}, {"en_GB", 0x809},
      {"en_IE", 0x1809}, {"fr_BE", 0x80C}, {"fr_CA", 0xC0C}, {"fr_CH", 0x100C}, {"fr_LU", 0x140C},
      {"pt_BR", 0x416},  {"zh_TW", 0x404}, {"af", 0x436},    {"ar", 0x401},     {"be", 0x423},
      {"bg", 0x402},     {"bn", 0x445},    {"ca", 0x403},    {"cs", 0x405},     {"da", 0x406},
      {"de", 0x407},     {"el", 0x408},    {"en", 0x409},    {"es", 0xC0A},     {"et", 0x425},
      {"fi", 0x40B},     {"fr", 0x40C},    {"he", 0x40D},    {"hr", 0x41A},     {"hu", 0x40E},
      {"id", 0x421},     {"is", 0x40F},    {"it", 0x410},    {"ja", 0x411},     {"ko", 0x412},
      {"lt", 0x427},     {"lv", 0x426},    {"mk", 0x42F},    {"nb", 0x414},     {"nl", 0x413},
      {"pl", 0x415},     {"pt", 0x816},    {"ro", 0x418},    {"ru", 0x419},     {"sk", 0x41B},
      {"sl", 0x424},     {"sr", 0x81A},    {"sv", 0x41D},    {"th", 0x41E},     {"tr", 0x41F},
      {"uk", 0x422},     {"vi", 0x42A},    {"zh", 0x804}};
  std::string_view name;
  for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
    if (const char* value = getenv(variable); value && *value && name.empty()) name = value;
  const auto* known =
      std::ranges::find_if(kLanguages, [&](const auto& row) { return name.starts_with(row.name); });
  return known == std::end(kLanguages) ? kEnglish : known->language;
}

/// "1234567" with its separators. The decimal digits of `grouping` are the sizes of the groups from the point
/// on; the last one repeats, 0 ends the grouping.
std::string grouped(std::string whole, uint32_t grouping, const char* separator) {
  const std::string sizes = std::to_string(grouping);
  size_t at = whole.size();
  for (size_t group = 0;; ++group) {
    const size_t size = sizes[std::min(group, sizes.size() - 1)] - '0';
    if (size == 0 || at <= size) return whole;
    at -= size;
    whole.insert(at, separator);
  }
}

/// The digits of a value without its sign, rounded half away from zero. False: no number.
bool digits_of(std::string_view value, const NumberFormat& format, std::string& text, bool& is_zero) {
  const size_t point = std::min(value.find('.'), value.size());
  std::string digits(value.substr(0, point));
  std::string decimals(value.substr(std::min(point + 1, value.size())));
  if (digits.empty() && decimals.empty()) return false;
  if (!std::ranges::all_of(digits, is_digit) || !std::ranges::all_of(decimals, is_digit)) return false;

  const bool up = decimals.size() > format.digits && decimals[format.digits] >= '5';
  decimals.resize(format.digits, '0');
  digits = '0' + digits + decimals;  // the zero takes the last carry
  if (up) {
    auto digit = digits.rbegin();
    for (; *digit == '9'; ++digit) *digit = '0';
    ++*digit;
  }
  is_zero = digits.find_first_not_of('0') == std::string::npos;

  decimals = digits.substr(digits.size() - format.digits);
  digits.resize(digits.size() - format.digits);
  digits.erase(0, digits.find_first_not_of('0'));
  if (digits.empty() && (format.leading_zero || decimals.empty())) digits = "0";
  text = grouped(std::move(digits), format.grouping, format.thousands);
  if (!decimals.empty()) text += format.decimal + decimals;
  return true;
}

/// Fills a pattern: "1" is the number, "$" the symbol.
int fill(const char* pattern, const std::string& number, const char* symbol, char* out, int capacity) {
  std::string text;
  for (; *pattern; ++pattern) {
    if (*pattern == '1')
      text += number;
    else if (*pattern == '$')
      text += symbol;
    else
      text += *pattern;
  }
  const int size = static_cast<int>(text.size()) + 1;
  if (capacity <= 0) return size;
  if (size > capacity) return fail(kBufferTooSmall);
  memcpy(out, text.c_str(), size);
  return size;
}

constexpr const char* kNegativeNumbers[] = {"(1)", "-1", "- 1", "1-", "1 -"};
constexpr const char* kPositiveAmounts[] = {"$1", "1$", "$ 1", "1 $"};
constexpr const char* kNegativeAmounts[] = {"($1)", "-$1",  "$-1",  "$1-",  "(1$)", "-1$",  "1-$",   "1$-",
                                            "-1 $", "-$ 1", "1 $-", "$ 1-", "$ -1", "1- $", "($ 1)", "(1 $)"};

constexpr uint32_t kMostDigits = 100;

/// Both kinds of numbers; the patterns of positive and negative ones.
int format_value(const char* value, const NumberFormat& format, const char* positive, const char* negative,
                 const char* symbol, char* out, int capacity) try {
  const bool is_negative = *value == '-';
  std::string text;
  bool is_zero;
  if (format.digits > kMostDigits || !digits_of(value + is_negative, format, text, is_zero))
    return fail(kBadArgument);
  return fill(is_negative && !is_zero ? negative : positive, text, symbol, out, capacity);
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

}  // namespace

uint16_t user_language() {
  static const uint16_t language = environment_language();
  return settings().user_language.value_or(language);
}

void list_separator(char out[4]) {
  // Where the comma is the decimal sign, lists take the semicolon.
  static constexpr uint16_t kWithPoint[] = {0x04, 0x09, 0x0D, 0x11, 0x12, 0x1E};
  const bool comma = std::ranges::count(kWithPoint, user_language() & 0x3FF) > 0;
  const auto& fixed = settings().list_separator;
  const std::string_view separator = fixed ? std::string_view(*fixed) : comma ? "," : ";";
  const size_t length = separator.size() < 4 ? separator.size() : 0;
  separator.copy(out, length);
  out[length] = 0;
}

int format_number(uint32_t, const char* value, const NumberFormat& format, char* out, int capacity) {
  if (format.negative_order >= std::size(kNegativeNumbers)) return fail(kBadArgument);
  return format_value(value, format, "1", kNegativeNumbers[format.negative_order], "", out, capacity);
}

int format_currency(uint32_t, const char* value, const CurrencyFormat& format, char* out, int capacity) {
  if (format.positive_order >= std::size(kPositiveAmounts) ||
      format.negative_order >= std::size(kNegativeAmounts))
    return fail(kBadArgument);
  return format_value(value, format, kPositiveAmounts[format.positive_order],
                      kNegativeAmounts[format.negative_order], format.symbol, out, capacity);
}

int32_t multiply_divide(int32_t a, int32_t b, int32_t c) {
  if (c == 0) return -1;
  const int64_t product = int64_t{a} * b;
  const int64_t half = std::abs(int64_t{c}) / 2;
  const int64_t quotient = (product < 0 ? product - half : product + half) / c;
  return quotient == static_cast<int32_t>(quotient) ? static_cast<int32_t>(quotient) : -1;
}

}  // namespace platform
