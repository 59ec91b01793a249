/*
 * Checks reading and writing of ini-style settings files through the platform layer. Each test
 * starts from a known state: `rewrite` truncates the sandbox's file from the host side, the layer
 * reaches the same file as `kFile`, and `content` reads the raw bytes back. Lookups go through
 * `value`, which also checks the returned length. The stream that `rewrite` returns is a
 * temporary, so it is flushed and closed at the end of its statement, before the layer reads.
 */
#include "platform/profiles.h"

#include <fstream>

#include "platform/errors.h"
#include "platform/paths.h"
#include "support/Sandbox.h"

namespace {

using namespace platform;

constexpr const char* kFile = "T:\\settings.ini";

std::ofstream rewrite() {
  return std::ofstream(support::drive_folder() + "/settings.ini");
}

std::string content() {
  std::ifstream file(support::drive_folder() + "/settings.ini");
  return std::string(std::istreambuf_iterator<char>(file), {});
}

// A result of "none" means that the lookup fell back to its default, so no test value may be that
// text.
std::string value(const char* section, const char* key, const char* file = kFile) {
  char out[100];
  const int length = read_text(section, key, "none", out, sizeof out, file);
  EXPECT_EQ(length, static_cast<int>(strlen(out)));
  return out;
}

TEST(Profiles, ReadsValues) {
  // Quotes keep the blanks of " two  ", the name in `[a]b]` runs to the last bracket, and `k=v=w`
  // splits at its first equals sign. The section `été` comes twice: `later` is found in the second
  // part, while `clé` keeps the value of the first.
  rewrite()
      << "outside=1\n[Été]\r\n ; Key=comment\r\n  Clé =  \" two  \"  \r\nempty=\r\nno value\r\nn=-12abc\n"
         "[]\nunnamed='x'\n[a]b]\nk=v=w\n[été]\nlater=yes\nclé=second\nbig=4294967295";
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"ÉTÉ", "clé", " two  "}, {"été", "EMPTY", ""},    {"été", "no value", "none"},
      {"été", "; key", "none"}, {"", "unnamed", "x"},    {"", "outside", "none"},
      {"a]b", "k", "v=w"},      {"été", "later", "yes"}, {"absent", "k", "none"},
  };
  for (const auto& [section, key, expected] : cases)
    EXPECT_EQ(value(section, key), expected) << section << key;
  EXPECT_EQ(value("a", "k", "T:\\absent\\x.ini"), "none");

  // Parsing stops at the first character that is no digit, so `-12abc` gives -12, which is
  // 4294967284 as an unsigned number.
  EXPECT_EQ(read_number("été", "n", 7, kFile), static_cast<uint32_t>(-12));
  EXPECT_EQ(read_number("été", "big", 7, kFile), 4294967295u);
  // A key that exists without a value counts as 0; the default 7 is for missing keys.
  EXPECT_EQ(read_number("été", "empty", 7, kFile), 0u);
  EXPECT_EQ(read_number("été", "absent", 0x87654321, kFile), 0x87654321);

  char out[] = "untouched";
  // With a size of 0 not even a terminator may be written. With 4 there is room for three
  // characters and the terminator, and the answer is the shortened length.
  EXPECT_EQ(read_text("été", "clé", "", out, 0, kFile), 0);
  EXPECT_STREQ(out, "untouched");
  EXPECT_EQ(read_text("été", "clé", "", out, 4, kFile), 3);
  EXPECT_STREQ(out, " tw");
}

TEST(Profiles, WritingKeepsAllOtherLines) {
  rewrite() << "; first\n[one]\na=1\n\n[two]\nb = 2 ; kept\nc=3";
  EXPECT_TRUE(write_text("ONE", "new", "x y", kFile));
  EXPECT_TRUE(write_text("two", "C", "4", kFile));
  EXPECT_TRUE(write_text("three", "d", "5", kFile));
  // A null text removes the line of the key. Removing a key that is not there succeeds as well.
  EXPECT_TRUE(write_text("one", "a", nullptr, kFile));
  EXPECT_TRUE(write_text("one", "absent", nullptr, kFile));
  // The new key went in before the blank line that ends its section, `c=3` took the spelling of
  // the writer, and the missing section was added at the end, after the last line got its line
  // end.
  EXPECT_EQ(content(), "; first\n[one]\nnew=x y\n\n[two]\nb = 2 ; kept\nC=4\n[three]\nd=5\n");

  EXPECT_FALSE(write_text("one", "a", "1\n[two]\nb=3", kFile));
  EXPECT_EQ(last_error(), kBadArgument) << "a text must not bring lines of its own";
  EXPECT_FALSE(write_text("one", "a", "1", "T:\\absent\\x.ini"));
  EXPECT_EQ(last_error(), kFolderMissing);
}

TEST(Profiles, FilesWithoutAPathLieInTheSystemFolder) {
  EXPECT_TRUE(write_text("s", "k", "general", nullptr));
  EXPECT_TRUE(write_text("s", "k", "bare", "Bare.ini"));
  char folder[kMaxPath + 1];
  ASSERT_TRUE(system_folder(folder, sizeof folder));
  EXPECT_EQ(value("s", "k", nullptr), "general");
  // The full path in another case must reach the file that was written by its bare name.
  EXPECT_EQ(value("s", "k", (std::string(folder) + "\\BARE.INI").c_str()), "bare");
}

TEST(Profiles, WritersAtTheSameTimeLoseNothing) {
  rewrite();
  std::vector<std::thread> threads;
  for (int t = 0; t < 4; ++t)
    threads.emplace_back([t] {
      // Thread t writes the keys 25t to 25t + 24, so the four together cover 0 to 99 without
      // overlap. A writer that stored a stale copy of the file would drop a key of another.
      for (int i = 0; i < 25; ++i)
        EXPECT_TRUE(write_text("s", ("k" + std::to_string(25 * t + i)).c_str(), "1", kFile));
    });
  for (std::thread& thread : threads) thread.join();
  for (int i = 0; i < 100; ++i) EXPECT_EQ(value("s", ("k" + std::to_string(i)).c_str()), "1") << i;
}

}  // namespace
