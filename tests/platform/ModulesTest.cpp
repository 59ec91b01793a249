#include "platform/modules.h"

#include <fstream>

#include "platform/errors.h"
#include "platform/paths.h"
#include "support/Sandbox.h"

namespace {

using namespace platform;

template <class T>
T* entry(Module module, const char* name) {
  return reinterpret_cast<T*>(find(module, name));
}

std::string path_of(Module module) {
  char path[kMaxPath + 1] = "";
  const int length = file_of(module, path, sizeof path);
  EXPECT_EQ(length, static_cast<int>(strlen(path)));
  return path;
}

/// Nothing works with it, and nothing crashes.
void expect_no_module(Module module) {
  char path[kMaxPath];
  set_last_error(0);
  EXPECT_EQ(find(module, "name"), nullptr);
  EXPECT_EQ(last_error(), kModuleMissing);
  EXPECT_EQ(find(module, 300), nullptr);
  EXPECT_EQ(file_of(module, path, sizeof path), 0);
  set_last_error(0);
  EXPECT_FALSE(unload(module));
  EXPECT_EQ(last_error(), kModuleMissing);
}

TEST(Modules, AModuleIsCountedStartedOnceAndEndedOnce) {
  set_last_error(77);
  const Module module = load("Platform_COUNTING");
  ASSERT_NE(module, nullptr);
  const std::string path = path_of(module);
  EXPECT_THAT(path, testing::EndsWith("\\platform_counting.dll"));
  EXPECT_EQ(load(path.c_str()), module);
  EXPECT_EQ(load("platform_counting.dll"), module);
  EXPECT_EQ(loaded("PLATFORM_COUNTING.DLL"), module);
  EXPECT_EQ(loaded(path.c_str()), module);
  EXPECT_EQ(last_error(), 77u);
  EXPECT_EQ(entry<int()>(module, "start_count")(), 1);

  int ends = 0;
  entry<void(int*)>(module, "tell_end")(&ends);
  EXPECT_TRUE(unload(module));
  EXPECT_TRUE(unload(module));
  EXPECT_EQ(ends, 0);
  EXPECT_TRUE(unload(module));
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(loaded("platform_counting"), nullptr);
  expect_no_module(module);
}

TEST(Modules, EntriesAreThoseOfTheModuleItself) {
  const Module counting = load("platform_counting"), refusing = load("platform_refusing");
  EXPECT_STREQ(entry<const char*()>(counting, "name")(), "counting");
  EXPECT_STREQ(entry<const char*()>(refusing, "name")(), "refusing");
  EXPECT_EQ(reinterpret_cast<int (*)()>(find(counting, 300))(), 300);
  for (const char* missing : {"ordinal_301", "malloc", ""}) {
    set_last_error(0);
    EXPECT_EQ(find(counting, missing), nullptr) << missing;
    EXPECT_EQ(last_error(), kEntryMissing);
  }
  EXPECT_EQ(find(refusing, 300), nullptr);
  EXPECT_TRUE(unload(counting));
  EXPECT_TRUE(unload(refusing));
}

TEST(Modules, WhatCannotBeLoadedSaysWhy) {
  const std::string drive = support::drive_folder();
  std::ofstream(drive + "/text.dll") << "no module";
  std::ofstream(drive + "/Empty.DLL");
  std::ifstream program("/proc/self/exe", std::ios::binary);
  std::string wide(4096, '\0');
  program.read(wide.data(), wide.size());
  wide[4] = 2;  // 64 bits
  std::ofstream(drive + "/wide.dll", std::ios::binary) << wide;

  setenv("REFUSE_MODULE", "1", 1);
  const struct {
    const char* name;
    uint32_t error;
    bool would_load;
  } cases[] = {{"T:\\text", kBadModule, false},
               {"T:\\empty", kBadModule, false},
               {"T:\\wide.dll", kBadModule, false},
               {"T:\\missing", kModuleMissing, false},
               {"T:\\no\\folder", kModuleMissing, false},
               {"KERNEL32", kModuleMissing, false},
               {"platform_refusing", kModuleRefused, true}};
  for (const auto& c : cases) {
    set_last_error(0);
    EXPECT_EQ(load(c.name), nullptr) << c.name;
    EXPECT_EQ(last_error(), c.error) << c.name;
    EXPECT_EQ(would_load(c.name), c.would_load) << c.name;
  }
  EXPECT_EQ(loaded("platform_refusing"), nullptr);
  unsetenv("REFUSE_MODULE");
  EXPECT_TRUE(unload(load("platform_refusing")));
}

TEST(Modules, AnyValueMayArriveAsAHandle) {
  int local = 0;
  for (void* invented : {static_cast<void*>(nullptr), reinterpret_cast<void*>(1),
                         reinterpret_cast<void*>(0xFFFFFFFF), static_cast<void*>(&local)}) {
    expect_no_module(invented);
  }
  const Module never_opened = loaded("libc.so.6");
  EXPECT_NE(find(never_opened, "malloc"), nullptr);
  EXPECT_FALSE(unload(never_opened));
}

TEST(Modules, TheProgramIsAModule) {
  EXPECT_EQ(loaded(nullptr), this_module());
  EXPECT_THAT(path_of(this_module()), testing::EndsWith("\\test_platform"));
  char small[5] = "same";
  EXPECT_EQ(file_of(this_module(), small, sizeof small), 0);
  EXPECT_EQ(last_error(), kBufferTooSmall);
  EXPECT_STREQ(small, "same");
}

}  // namespace
