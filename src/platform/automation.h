#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/clock.h"

namespace platform {

/// The 16-byte value of automation calls. Kinds 0 (empty) to 19, with 0x2000 array and 0x4000 by reference;
/// 0x400C refers to another value. Blocks come from malloc.
struct Variant {
  uint16_t kind;
  uint16_t reserved[3];
  union {
    int8_t i1;
    uint8_t u1;
    int16_t i2;
    uint16_t u2;
    int32_t i4;
    uint32_t u4;
    int64_t i8;
    float r4;
    double r8;
    int64_t currency;  // in ten-thousandths
    char16_t* text;
    void* pointer;
    struct AutomationObject* object;
    struct SafeArray* array;
    Variant* value;
  };
};
static_assert(sizeof(Variant) == 16);

enum VariantKind : uint16_t {
  kEmpty = 0,
  kNull = 1,
  kI2 = 2,
  kI4 = 3,
  kR4 = 4,
  kR8 = 5,
  kCurrency = 6,
  kDate = 7,
  kText = 8,
  kDispatch = 9,
  kErrorCode = 10,
  kBool = 11,
  kVariant = 12,
  kObject = 13,
  kDecimal = 14,
  kI1 = 16,
  kU1 = 17,
  kU2 = 18,
  kU4 = 19,
  kArray = 0x2000,
  kByReference = 0x4000,
};

/// An array of values, in the layout that automation calls share. Its elements lie in one block, the first
/// dimension running fastest.
struct SafeArray {
  struct Bound {
    uint32_t count;
    int32_t lowest;
  };
  uint16_t dimensions;
  uint16_t features;
  uint32_t element_bytes;
  uint32_t locks;  // a locked array is in use: it cannot be freed
  void* data;
  Bound bounds[1];  // as many as dimensions
};
static_assert(offsetof(SafeArray, bounds) == 16);

/// Objects are only add-reference and release here; the order of the operations is part of the contract.
struct AutomationObject {
  virtual int32_t query(const void* id, void** out) = 0;  // 0
  virtual uint32_t add_reference() = 0;                   // 1
  virtual uint32_t release() = 0;                         // 2

 protected:
  ~AutomationObject() = default;
};

constexpr int32_t kVariantDone = 0, kVariantBadKind = static_cast<int32_t>(0x80020008),
                  kVariantLocked = static_cast<int32_t>(0x8002000D),
                  kVariantNoMemory = static_cast<int32_t>(0x8007000E);

void init(Variant&);
/// Frees texts and arrays and releases objects, which may run outside code; what is referred to stays.
int32_t clear(Variant&);
/// Copies texts and arrays and counts objects, then clears the target's old content. Failed: nothing changed.
int32_t copy(Variant& target, const Variant& source);

char16_t* make_text(const char16_t* text, uint32_t units);  // null: no memory
void free_text(char16_t* text);
uint32_t text_bytes(const char16_t* text);

/// Day 0 is 30 December 1899; the fraction is the time of day, positive also for negative days. To the
/// nearest second; false outside the years 100 to 9999.
bool date_to_time(double date, Time& time);

}  // namespace platform
