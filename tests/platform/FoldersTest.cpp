/*
 * Checks searching, attributes, creating, removing, copying, moving and temporary files in
 * folders. Each test prepares its folder with the standard library, through the path behind T:,
 * and calls the tested functions with drive paths, so that one view checks the other. The helper
 * found packs a whole search into one text, which lets a test compare names, order and final error
 * together.
 */
#include "platform/folders.h"

#include <sys/resource.h>
#include <sys/stat.h>

#include <csignal>
#include <filesystem>
#include <fstream>

#include "platform/errors.h"
#include "platform/files.h"
#include "platform/paths.h"
#include "support/Sandbox.h"

namespace {

using namespace platform;
namespace fs = std::filesystem;

/// An empty folder of the disk behind T:.
fs::path fresh(const char* name) {
  const fs::path folder = support::drive_folder() + "/" + name;
  fs::remove_all(folder);
  fs::create_directory(folder);
  return folder;
}

void write(const fs::path& path, const std::string& text) {
  std::ofstream(path) << text;
}

// Reads through the standard library, so no share mode of the platform's own files plays a part.
std::string content(const fs::path& path) {
  std::ifstream file(path);
  return std::string(std::istreambuf_iterator<char>(file), {});
}

/// The names that a search finds, then the error that ended it.
std::string found(const char* pattern) {
  Search search(pattern);
  std::string names;
  // An entry that has a short name is written as "short", so the tests need not fix its spelling.
  // The number at the end is 18 when a search ran out of names, 2 when nothing matched and 3 when
  // the folder is missing.
  for (FolderEntry entry; search.next(entry);)
    names += (entry.short_name.empty() ? entry.name : "short") + ' ';
  return names + std::to_string(last_error());
}

TEST(Folders, SearchByPattern) {
  const fs::path folder = fresh("search");
  for (const char8_t* name : {u8"b.txt", u8"Été.TXT", u8"a.txt.bak", u8"LISEZ", u8"日本"})
    write(folder / name, "");
  // The pattern *.* also finds names without a dot, and lisez.* finds LISEZ, while *.txt does not
  // find a.txt.bak. Case is ignored for accented letters too, and a slash serves as a separator.
  // The entry shown as "short" is the Japanese name. A folder named without a pattern is found
  // itself, but with a trailing backslash nothing is.
  const std::pair<const char*, const char*> cases[] = {
      {"T:\\search\\*", ". .. short a.txt.bak b.txt LISEZ Été.TXT 18"},
      {"T:\\search\\*.*", ". .. short a.txt.bak b.txt LISEZ Été.TXT 18"},
      {"T:\\search\\*.txt", "b.txt Été.TXT 18"},
      {"T:\\SEARCH/é?É.*", "Été.TXT 18"},
      {"T:\\search\\lisez.*", "LISEZ 18"},
      {"T:\\search\\*t*a*", "a.txt.bak 18"},
      {"T:\\search\\B.TXT", "b.txt 18"},
      {"T:\\search", "search 18"},
      {"T:\\search\\*.doc", "2"},
      {"T:\\search\\c.txt", "2"},
      {"T:\\search\\", "2"},
      {"T:\\absent\\*", "3"},
      {"T:\\absent\\b.txt", "3"},
      {"Q:\\*", "3"},
  };
  for (const auto& [pattern, expected] : cases) EXPECT_EQ(found(pattern), expected) << pattern;
}

TEST(Folders, EntriesAndAttributes) {
  const fs::path folder = fresh("entries");
  write(folder / "file", "12345");
  fs::create_directory(folder / "sub");
  write(folder / "sealed", "");
  chmod((folder / "sealed").c_str(), 0444);

  FolderEntry entry;
  ASSERT_TRUE(Search("T:\\entries\\file").next(entry));
  EXPECT_EQ(entry.size, 5u);
  uint64_t written = 0;
  EXPECT_TRUE(file_time(*open("T:\\entries\\file", kRead, kShareRead, kOpenExisting), written));
  // A search and an open handle must report the same time, or callers that compare the two would
  // see a change where there is none.
  EXPECT_EQ(entry.written, written);

  EXPECT_EQ(attributes("T:\\entries\\file"), kAttributePlain);
  // A trailing backslash does not hinder the lookup.
  EXPECT_EQ(attributes("T:\\entries\\sub\\"), kAttributeFolder);
  EXPECT_EQ(attributes("T:\\entries\\sealed"), kAttributeReadOnly);
  // All bits set stands for failure, so a caller must compare with it before testing single
  // attributes.
  EXPECT_EQ(attributes("T:\\entries\\absent"), 0xFFFFFFFF);
  EXPECT_EQ(last_error(), kFileMissing);
}

TEST(Folders, CreateAndRemove) {
  fresh("made");
  EXPECT_TRUE(create_folder("T:\\made\\One"));
  // The folder One exists, and names that differ only in case are the same.
  EXPECT_FALSE(create_folder("T:\\made\\ONE"));
  EXPECT_EQ(last_error(), kAlreadyExists);
  EXPECT_FALSE(create_folder("T:\\made\\two\\three"));
  EXPECT_EQ(last_error(), kFolderMissing);
  // A folder is refused here rather than removed; once it is gone, the same call reports a missing
  // file.
  EXPECT_FALSE(remove_file("T:\\made\\one"));
  EXPECT_EQ(last_error(), kRefused);
  EXPECT_TRUE(remove_folder("T:\\made\\one"));
  EXPECT_FALSE(remove_file("T:\\made\\one"));
  EXPECT_EQ(last_error(), kFileMissing);
}

TEST(Folders, CopyAndMoveReplaceInOneStep) {
  const fs::path folder = fresh("copies");
  write(folder / "new", "new content");
  write(folder / "old", "old");
  chmod((folder / "old").c_str(), 0640);
  fs::create_symlink("old", folder / "link");
  // Stays open during the copy and shares reading only. The copy succeeds all the same, because
  // the file is replaced and not written into.
  Ref<File> reader = open("T:\\copies\\old", kRead, kShareRead, kOpenExisting);

  // The target is a link, so the file it points to is replaced and the link remains. The result
  // keeps the permissions of the former file, 0640, but takes the time of the source.
  ASSERT_TRUE(copy_file("T:\\copies\\new", "T:\\copies\\link"));
  EXPECT_EQ(content(folder / "old"), "new content");
  EXPECT_TRUE(fs::is_symlink(folder / "link"));
  EXPECT_EQ(fs::status(folder / "old").permissions(), fs::perms(0640));
  EXPECT_EQ(fs::last_write_time(folder / "old"), fs::last_write_time(folder / "new"));
  char text[10];
  uint32_t done = 0;
  EXPECT_TRUE(read(*reader, text, sizeof text, done));
  EXPECT_EQ(std::string(text, done), "old") << "open handles keep the old content";

  // OLD stands for the existing file old, which the move replaces.
  ASSERT_TRUE(move_file("T:\\copies\\new", "T:\\copies\\OLD"));
  EXPECT_FALSE(fs::exists(folder / "new"));
  // Source and target are the same file here, and the move must rename it rather than treat it as
  // its own obstacle.
  ASSERT_TRUE(move_file("T:\\copies\\old", "T:\\copies\\Old"));
  EXPECT_TRUE(fs::exists(folder / "Old")) << "a new case is a new name";

  EXPECT_FALSE(copy_file("T:\\copies\\Old", "C:\\dev\\null"));
  EXPECT_EQ(last_error(), kRefused) << "a device is no file to replace";
  EXPECT_FALSE(copy_file("T:\\copies\\absent", "T:\\copies\\Old"));
  EXPECT_EQ(last_error(), kFileMissing);
}

TEST(Folders, AFailedCopyLeavesTheFormerFile) {
  const fs::path folder = fresh("full");
  write(folder / "large", std::string(5000, 'x'));
  write(folder / "kept", "kept");
  rlimit former;
  getrlimit(RLIMIT_FSIZE, &former);
  // The copy of 5000 bytes fails after 1000, in the middle of writing.
  const rlimit limit{1000, former.rlim_max};
  const auto handler = signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &limit);
  const bool copied = copy_file("T:\\full\\large", "T:\\full\\kept");
  const uint32_t error = last_error();
  setrlimit(RLIMIT_FSIZE, &former);
  signal(SIGXFSZ, handler);
  EXPECT_FALSE(copied);
  EXPECT_EQ(error, kDiskFull);
  EXPECT_EQ(content(folder / "kept"), "kept");
  // The listing shows that no half-written file stays behind under another name.
  EXPECT_EQ(found("T:\\full\\*"), ". .. kept large 18");
}

TEST(Folders, TemporaryFiles) {
  char folder[kMaxPath + 1], name[kMaxPath + 1], other[kMaxPath + 1];
  ASSERT_TRUE(temporary_folder(folder, sizeof folder));
  EXPECT_TRUE(std::string(folder).ends_with('\\'));
  EXPECT_EQ(attributes(folder) & kAttributeFolder, kAttributeFolder);

  fresh("temp");
  // Three characters of the prefix are used, counted as letters and not as bytes: "écr", although
  // é takes two bytes.
  ASSERT_TRUE(temporary_file("T:\\temp", "écran", name, sizeof name));
  ASSERT_TRUE(temporary_file("T:\\temp\\", "écran", other, sizeof other));
  EXPECT_STRNE(name, other);
  EXPECT_TRUE(std::string(name).starts_with("T:\\temp\\écr")) << name;
  // The file is already there when the call returns, so the name is taken.
  EXPECT_EQ(attributes(name), kAttributePlain);
  // The folder with its backslash takes 8 bytes, the prefix 1 and the end 1, which leaves no room
  // in 10 for a part that makes the name unique.
  EXPECT_FALSE(temporary_file("T:\\temp", "a", name, 10));
  EXPECT_EQ(last_error(), kBufferTooSmall);
  EXPECT_FALSE(temporary_file("T:\\absent", "a", name, sizeof name));
  EXPECT_EQ(last_error(), kFolderMissing);
  // A prefix with a backslash would lead out of the folder.
  EXPECT_FALSE(temporary_file("T:\\temp", "..\\", name, sizeof name));
}

}  // namespace
