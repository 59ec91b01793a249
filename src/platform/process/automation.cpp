#include "platform/automation.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <cstring>

#include "platform/errors.h"

namespace platform {

namespace {

void* allocate(uint64_t bytes) {
  void* const block = bytes <= PTRDIFF_MAX ? malloc(bytes) : nullptr;
  if (!block) fail(kNoMemory);
  return block;
}

char16_t* make_text_of_bytes(const void* text, uint32_t bytes) {
  constexpr size_t kLength = sizeof bytes;
  auto* const block = static_cast<char*>(allocate(kLength + uint64_t{bytes} + sizeof(char16_t)));
  if (!block) return nullptr;
  memcpy(block, &bytes, kLength);
  if (bytes) memcpy(block + kLength, text, bytes);
  memset(block + kLength + bytes, 0, sizeof(char16_t));
  return reinterpret_cast<char16_t*>(block + kLength);
}

// A cell is the content of a value or one element of an array: a number, a pointer or a whole value.

/// Gives a cell that was copied bit by bit a content of its own.
bool own_cell(uint16_t kind, void* cell) {
  if (kind == kText) {
    auto& text = *static_cast<char16_t**>(cell);
    return !text || (text = make_text_of_bytes(text, text_bytes(text)));
  }
  if (kind == kDispatch || kind == kObject) {
    if (auto* const object = *static_cast<AutomationObject**>(cell)) object->add_reference();
  } else if (kind == kVariant) {
    Variant own;
    init(own);
    if (copy(own, *static_cast<Variant*>(cell)) != kVariantDone) return false;
    *static_cast<Variant*>(cell) = own;
  }
  return true;
}

void drop_cell(uint16_t kind, void* cell) {
  if (kind == kText) {
    free_text(*static_cast<char16_t**>(cell));
  } else if (kind == kDispatch || kind == kObject) {
    if (auto* const object = *static_cast<AutomationObject**>(cell)) object->release();
  } else if (kind == kVariant) {
    clear(*static_cast<Variant*>(cell));
  }
}

uint32_t element_count(const SafeArray& array) {
  uint64_t count = array.dimensions > 0;
  for (int i = 0; i < array.dimensions; ++i) {
    count = std::min<uint64_t>(count * array.bounds[i].count, UINT32_MAX);
  }
  return count;
}

void free_array(uint16_t kind, SafeArray* array, uint32_t count) {
  for (uint32_t i = 0; i < count; ++i) {
    drop_cell(kind, static_cast<char*>(array->data) + size_t{i} * array->element_bytes);
  }
  free(array->data);
  free(array);
}

SafeArray* copy_array(uint16_t kind, const SafeArray& source) {
  const size_t head = offsetof(SafeArray, bounds) + source.dimensions * sizeof(SafeArray::Bound);
  const uint32_t count = element_count(source);
  const uint64_t bytes = uint64_t{count} * source.element_bytes;
  auto* const array = static_cast<SafeArray*>(allocate(head));
  if (!array) return nullptr;
  memcpy(array, &source, head);
  array->locks = 0;
  array->data = allocate(bytes);
  if (!array->data) {
    free(array);
    return nullptr;
  }
  if (bytes) memcpy(array->data, source.data, bytes);
  for (uint32_t i = 0; i < count; ++i) {
    if (own_cell(kind, static_cast<char*>(array->data) + size_t{i} * array->element_bytes)) continue;
    free_array(kind, array, i);
    return nullptr;
  }
  return array;
}

uint16_t element_kind(const Variant& value) {
  return value.kind & ~(kArray | kByReference);
}

bool is_valid(const Variant& value) {
  return element_kind(value) <= kU4 && value.kind != kVariant;
}

}  // namespace

void init(Variant& value) {
  value.kind = kEmpty;
}

int32_t clear(Variant& value) {
  if (!is_valid(value)) return kVariantBadKind;
  Variant old = value;
  const bool owned = !(old.kind & kByReference), is_array = old.kind & kArray;
  if (owned && is_array && old.array && old.array->locks) return kVariantLocked;
  init(value);
  if (!owned) return kVariantDone;
  if (!is_array) {
    drop_cell(old.kind, &old.pointer);
  } else if (old.array) {
    free_array(element_kind(old), old.array, element_count(*old.array));
  }
  return kVariantDone;
}

int32_t copy(Variant& target, const Variant& source) {
  if (&target == &source) return kVariantDone;
  if (!is_valid(source)) return kVariantBadKind;
  Variant fresh = source;
  if (!(source.kind & kByReference)) {
    if (!(source.kind & kArray)) {
      if (!own_cell(source.kind, &fresh.pointer)) return kVariantNoMemory;
    } else if (source.array) {
      fresh.array = copy_array(element_kind(source), *source.array);
      if (!fresh.array) return kVariantNoMemory;
    }
  }
  const int32_t cleared = clear(target);
  if (cleared != kVariantDone) {
    clear(fresh);
    return cleared;
  }
  target = fresh;
  return kVariantDone;
}

char16_t* make_text(const char16_t* text, uint32_t units) {
  if (units <= PTRDIFF_MAX / sizeof *text) return make_text_of_bytes(text, units * sizeof *text);
  fail(kNoMemory);
  return nullptr;
}

void free_text(char16_t* text) {
  if (text) free(reinterpret_cast<uint32_t*>(text) - 1);
}

uint32_t text_bytes(const char16_t* text) {
  return text ? reinterpret_cast<const uint32_t*>(text)[-1] : 0;
}

bool date_to_time(double date, Time& time) {
  using namespace std::chrono;
  constexpr sys_days kDayZero = 1899y / December / 30, kFirst = 100y / January / 1,
                     kEnd = 10000y / January / 1;
  // Not a number fails here too.
  if (!(date > (kFirst - kDayZero).count() - 1 && date < (kEnd - kDayZero).count()))
    return fail(kBadArgument);
  const double whole = std::trunc(date);
  const sys_seconds moment = kDayZero + days(static_cast<int>(whole)) +
                             std::chrono::seconds(std::lround(std::abs(date - whole) * 86400));
  const sys_days day = floor<days>(moment);
  if (day < kFirst || day >= kEnd) return fail(kBadArgument);
  const year_month_day fields(day);
  const hh_mm_ss clock(moment - day);
  const auto word = [](auto value) { return static_cast<uint16_t>(value); };
  time = {word(static_cast<int>(fields.year())), word(static_cast<unsigned>(fields.month())),
          word(weekday(day).c_encoding()),       word(static_cast<unsigned>(fields.day())),
          word(clock.hours().count()),           word(clock.minutes().count()),
          word(clock.seconds().count()),         0};
  return true;
}

}  // namespace platform
