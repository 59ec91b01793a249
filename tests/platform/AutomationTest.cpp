#include "platform/automation.h"

#include <cmath>

namespace {

using namespace platform;

struct Object final : AutomationObject {
  int32_t query(const void*, void**) override { return -1; }
  uint32_t add_reference() override { return ++references; }
  uint32_t release() override { return --references; }
  uint32_t references = 1;
};

Variant text_value(const char16_t* text) {
  Variant value{.kind = kText, .reserved = {}, .text = nullptr};
  value.text = make_text(text, std::char_traits<char16_t>::length(text));
  return value;
}

/// Two rows of three values, all equal to the given one.
Variant array_of(const Variant& element) {
  auto* const array = static_cast<SafeArray*>(malloc(sizeof(SafeArray) + sizeof(SafeArray::Bound)));
  *array = {2, 0, sizeof(Variant), 0, calloc(6, sizeof(Variant)), {{3, 0}}};
  array->bounds[1] = {2, 1};
  for (int i = 0; i < 6; ++i) EXPECT_EQ(copy(static_cast<Variant*>(array->data)[i], element), kVariantDone);
  return {.kind = kArray | kVariant, .reserved = {}, .array = array};
}

TEST(Automation, CopiesOwnTheirTexts) {
  Variant source = text_value(u"été"), target = text_value(u"former");
  EXPECT_EQ(text_bytes(source.text), 6u);
  ASSERT_EQ(copy(target, source), kVariantDone);
  EXPECT_NE(target.text, source.text);
  EXPECT_EQ(clear(source), kVariantDone);
  EXPECT_EQ(source.kind, kEmpty);
  EXPECT_EQ(copy(target, target), kVariantDone);
  EXPECT_EQ(std::u16string(target.text), u"été");

  Variant reference{.kind = kByReference | kText, .reserved = {}, .pointer = &target.text}, second{};
  EXPECT_EQ(copy(second, reference), kVariantDone);
  EXPECT_EQ(clear(reference), kVariantDone);
  EXPECT_EQ(clear(second), kVariantDone);
  EXPECT_EQ(std::u16string(target.text), u"été");
  clear(target);
}

TEST(Automation, CopiesCountObjectsAlsoInArrays) {
  Object object;
  Variant value{.kind = kDispatch, .reserved = {}, .object = &object}, array = array_of(value), copied{};
  EXPECT_EQ(object.references, 7u);
  ASSERT_EQ(copy(copied, array), kVariantDone);
  EXPECT_EQ(object.references, 13u);
  EXPECT_EQ(copied.array->bounds[1].count, 2u);

  array.array->locks = 1;
  EXPECT_EQ(clear(array), kVariantLocked);
  EXPECT_EQ(copy(array, value), kVariantLocked);
  EXPECT_EQ(object.references, 13u);
  array.array->locks = 0;
  EXPECT_EQ(copy(array, value), kVariantDone);
  EXPECT_EQ(clear(copied), kVariantDone);
  EXPECT_EQ(object.references, 2u);
  clear(array);
}

TEST(Automation, AFailedCopyChangesNothing) {
  Variant target = text_value(u"kept");
  Variant bad{.kind = 20, .reserved = {}, .i4 = 1};
  EXPECT_LT(copy(target, bad), 0);
  EXPECT_LT(clear(bad), 0);
  Variant huge = array_of(target);
  huge.array->bounds[0].count = huge.array->bounds[1].count = 0xFFFFFFFF;
  EXPECT_EQ(copy(target, huge), kVariantNoMemory);
  EXPECT_EQ(std::u16string(target.text), u"kept");
  huge.array->bounds[0].count = 3;
  huge.array->bounds[1].count = 2;
  clear(huge);
  clear(target);
}

TEST(Automation, DatesBecomeFields) {
  const struct {
    double date;
    Time time;
  } cases[] = {{0, {1899, 12, 6, 30, 0, 0, 0, 0}},          {2.5, {1900, 1, 1, 1, 12, 0, 0, 0}},
               {-1.25, {1899, 12, 5, 29, 6, 0, 0, 0}},      {45351.999994, {2024, 2, 4, 29, 23, 59, 59, 0}},
               {45351.999999, {2024, 3, 5, 1, 0, 0, 0, 0}}, {-657434, {100, 1, 5, 1, 0, 0, 0, 0}},
               {2958465.75, {9999, 12, 5, 31, 18, 0, 0, 0}}};
  for (const auto& c : cases) {
    Time time;
    EXPECT_TRUE(date_to_time(c.date, time)) << c.date;
    EXPECT_EQ(time, c.time) << c.date;
  }
  Time untouched;
  for (double date : {-657435.0, 2958466.0, 1e300, -1e300, std::nan("")}) {
    EXPECT_FALSE(date_to_time(date, untouched)) << date;
  }
  EXPECT_EQ(untouched, Time{});
}

}  // namespace
