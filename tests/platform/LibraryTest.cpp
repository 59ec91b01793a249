/*
 * Loads the built library at run time and checks when it leaves memory: after a close, after use
 * by another thread, and at the end of the process.
 */
#include "kovalin/library.h"

#include <dlfcn.h>

#include <filesystem>

#include "kovalin/launcher.h"

namespace {

/// The finished library, loaded as a host does.
void* load(int mode = 0) {
  const auto program = std::filesystem::read_symlink("/proc/self/exe");
  const auto library = program.parent_path().parent_path() / "src/libkv160vm.so";
  return dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL | mode);
}

TEST(Library, EndsWhenCalledAndGoesWithTheOtherThreadsThatUsedIt) {
  void* library = load();
  ASSERT_NE(library, nullptr) << dlerror();
  const auto end = reinterpret_cast<decltype(&TermLibrary)>(dlsym(library, "TermLibrary"));
  end();
  // Ending twice must do no harm.
  end();
  EXPECT_EQ(dlclose(library), 0);
  // RTLD_NOLOAD finds a library only if it is still loaded.
  EXPECT_EQ(load(RTLD_NOLOAD), nullptr);

  library = load();
  std::thread([&] {
    reinterpret_cast<decltype(&ZQ_SetParam)>(dlsym(library, "ZQ_SetParam"))(1014, nullptr);
    EXPECT_EQ(dlclose(library), 0);
    // The thread's use keeps the library loaded beyond the close; this lookup also takes a new
    // reference, released below.
    EXPECT_NE(library = load(RTLD_NOLOAD), nullptr);
  }).join();
  dlclose(library);  // the first close after the thread's end lets it go
  EXPECT_EQ(load(RTLD_NOLOAD), nullptr);
}

TEST(Library, MayStayLoadedUntilTheProcessEnds) {
  // Runs the statement in a freshly started process.
  testing::GTEST_FLAG(death_test_style) = "threadsafe";
  EXPECT_EXIT(exit(load() ? 0 : 1), testing::ExitedWithCode(0), "^$");
}

}  // namespace
