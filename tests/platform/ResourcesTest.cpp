/*
 * Checks resources that lie in a `.res` store beside a module file, for a file opened as data and
 * for a loaded module. The store lists type, name and size line by line up to an empty line, and
 * then holds the contents one after the other. `text` turns a lookup into a string, or "missing".
 */
#include "platform/resources.h"

#include <filesystem>
#include <fstream>

#include "support/Sandbox.h"

namespace {

using namespace platform;
namespace fs = std::filesystem;

std::string text(const Resource& found) {
  return found ? std::string(static_cast<const char*>(found.data), found.size) : "missing";
}

void write(const char* name, const std::string& content) {
  std::ofstream(support::drive_folder() + "/" + name) << content;
}

TEST(Resources, OfAModuleFile) {
  write("m.dll", "");
  // Places follow from the sizes: `abc` at 0, `12` at 3, `16.0` at 5. `cut` asks for 9 bytes at 9
  // where 5 are left, and `after` would start at 18, behind the end, so both are missing.
  write("m.dll.res",
        "RT_KVL\tÉlément\t3\n10\t547\t2\nVERSION\t040C04E4\\Version\t4\nRT_KVL\tcut\t9\nRT_"
        "KVL\tafter\t1\n\nabc1216.0short");
  const auto file = open_data("T:\\M.DLL");
  ASSERT_TRUE(file);
  EXPECT_EQ(text(file->find("rt_kvl", "éLÉMENT")), "abc");
  // Numeric names travel as pointer values and match their decimal text in the store.
  EXPECT_EQ(text(file->find(reinterpret_cast<const char*>(10), reinterpret_cast<const char*>(547))), "12");
  EXPECT_EQ(text(file->find("RT_KVL", "absent")), "missing");
  EXPECT_EQ(text(file->find("RT_KVL", "cut")), "missing");
  EXPECT_EQ(text(file->find("RT_KVL", "after")), "missing");

  std::string version;
  EXPECT_EQ(version_languages("T:\\m.dll"), "040C04E4");
  EXPECT_TRUE(version_text("T:\\m.dll", "040C04E4", "Version", version));
  EXPECT_EQ(version, "16.0");
  EXPECT_FALSE(version_text("T:\\m.dll", "040904E4", "Version", version));

  write("plain.dll", "");
  // A module without a store opens and offers nothing, whereas a missing module fails.
  ASSERT_TRUE(open_data("T:\\plain.dll"));
  EXPECT_EQ(version_languages("T:\\plain.dll"), "");
  EXPECT_FALSE(open_data("T:\\absent.dll"));
}

TEST(Resources, OfALoadedModule) {
  const char* folder = getenv("KOVALIN_TEST_PROGRAMS");
  const fs::path programs = folder ? folder : fs::read_symlink("/proc/self/exe").parent_path();
  fs::copy_file(programs / "platform_counting.dll", support::drive_folder() + "/loaded.dll");
  const Module module = load("T:\\LOADED.dll");
  ASSERT_TRUE(module);
  // This early miss must not be remembered: the store written next has to be found.
  EXPECT_EQ(text(find(module, "TEXT", "a")), "missing");
  write("loaded.dll.res", "TEXT\ta\t5\n\nfirst");
  const Resource first = find(module, "text", "A");
  EXPECT_EQ(text(first), "first");
  write("loaded.dll.res", "TEXT\ta\t3\n\nnew");
  EXPECT_EQ(text(first), "first") << "a rewritten store leaves what callers hold";
  unload(module);
  EXPECT_EQ(text(find(module, "TEXT", "a")), "missing");
}

}  // namespace
