/*
 * Checks the layer's registry: keys opened by path under a root, typed values, listing of sub keys
 * and writes from several threads. Names are written in one case and looked up in another, because
 * lookups ignore case. Failures are told apart by `last_error`, read right after the call that
 * failed.
 */
#include "platform/registry.h"

#include "platform/errors.h"

namespace {

using namespace platform;

// Gives an empty string both for a missing value and for one of another type.
std::string text_of(const Ref<Key>& key, const char* name) {
  char text[100];
  uint32_t type = 0, size = sizeof text;
  return read_value(key, name, type, text, size) && type == kValueText ? text : "";
}

TEST(Registry, StartsEmpty) {
  EXPECT_FALSE(open_key(nullptr, "SOFTWARE\\Brevant", false));
  EXPECT_EQ(last_error(), kFileMissing);
  std::string name;
  EXPECT_FALSE(key_at(machine_root(), 0, name));
  EXPECT_EQ(last_error(), kNoMoreEntries);
}

TEST(Registry, KeepsValuesOfEveryKind) {
  const Ref<Key> key = open_key(user_root(), "Software\\Été", true);
  ASSERT_TRUE(key);
  const char text[] = "C:\\100 %41\r\n\xE9[x]";
  const uint8_t bytes[] = {0, 10, 255, 37, 9};
  const uint16_t half = 7;
  ASSERT_TRUE(write_value(key, "Te\txt", kValueText, text, sizeof text));
  ASSERT_TRUE(write_value(key, "bytes", kValueBytes, bytes, sizeof bytes));
  ASSERT_TRUE(write_value(key, "half", kValueNumber, &half, sizeof half));
  // Names differ by case alone, so this replaces the value `bytes`.
  ASSERT_TRUE(write_value(key, "BYTES", kValueBytes, bytes, sizeof bytes));

  // A null parent stands for the user's root here, and a trailing backslash in a path is ignored.
  const Ref<Key> again = open_key(open_key(nullptr, "SOFTWARE", false), "éTÉ\\", false);
  ASSERT_TRUE(again);
  EXPECT_EQ(text_of(again, "TE\tXT"), text);
  uint32_t type = 0, size = 0;
  // Without a buffer the call succeeds and tells type and size.
  EXPECT_TRUE(read_value(again, "half", type, nullptr, size));
  EXPECT_EQ(type, kValueNumber);
  EXPECT_EQ(size, 2u);
  uint8_t read[5];
  size = 4;
  // A buffer that is too small fails but sets `size` to the 5 bytes needed, which the next call
  // then uses.
  EXPECT_FALSE(read_value(again, "Bytes", type, read, size));
  EXPECT_EQ(last_error(), kMoreData);
  EXPECT_EQ(size, 5u);
  EXPECT_TRUE(read_value(again, "Bytes", type, read, size));
  EXPECT_EQ(memcmp(read, bytes, sizeof bytes), 0);
  EXPECT_FALSE(read_value(again, "none", type, read, size));
  EXPECT_EQ(last_error(), kFileMissing);
}

TEST(Registry, ListsTheSubKeysOfOneKey) {
  // `listed` shares just the first letters with `list` and must not show up, and `A` exists merely
  // as a step on the way to `deep`.
  for (const char* path : {"list\\b", "list\\A\\deep", "list\\c", "listed"})
    ASSERT_TRUE(open_key(nullptr, path, true));
  const Ref<Key> list = open_key(nullptr, "LIST", false);
  std::string name, names;
  for (uint32_t i = 0; key_at(list, i, name); ++i) names += name + " ";
  EXPECT_EQ(names, "A b c ");
}

TEST(Registry, LosesNothingBetweenWriters) {
  const Ref<Key> key = open_key(machine_root(), "counts", true);
  std::vector<std::thread> writers;
  for (int i = 0; i < 4; ++i) {
    writers.emplace_back([&, i] {
      for (int n = 0; n < 10; ++n) {
        // The size of 1 leaves out the terminator, yet `text_of` needs one, so the layer has to
        // supply it.
        EXPECT_TRUE(write_value(key, std::to_string(i * 10 + n).c_str(), kValueText, "x", 1));
      }
    });
  }
  for (std::thread& writer : writers) writer.join();
  for (int n = 0; n < 40; ++n) EXPECT_EQ(text_of(key, std::to_string(n).c_str()), "x");
}

}  // namespace
