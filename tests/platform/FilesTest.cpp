/*
 * Exercises opening, sharing, locking, reading and writing of files against a real folder that
 * stands behind T:, while C: leads to the root of the system's own tree. Most tests prepare a file
 * with make, act through one or more handles, and then check the last error and, through content,
 * what is left on the disk. Rules that must also hold between processes are tried against a
 * Holder, a child process that is killed to see whether its locks vanish. Handles are released by
 * scope, so the braces and temporaries in the tests decide when a file is free again.
 */
#include "platform/files.h"

#include <fcntl.h>
#include <sys/fsuid.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <filesystem>
#include <optional>
#include <thread>

#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/processes.h"
#include "support/Sandbox.h"

namespace {

using namespace platform;
namespace fs = std::filesystem;

constexpr uint32_t kBoth = kRead | kWrite, kShareAll = kShareRead | kShareWrite;

// Empties a file that already exists, since it opens with kCreateAlways. The handle comes back
// positioned behind the written content, so a read that follows needs a seek first.
Ref<File> make(const char* path, const std::string& content = "") {
  Ref<File> file = open(path, kBoth, kShareAll, kCreateAlways);
  EXPECT_TRUE(file && write(*file, content.data(), content.size()));
  return file;
}

// Gives at most 100 bytes, enough for these tests. A failure becomes text as well, such as "error
// 2" for a missing file, so that one comparison covers both outcomes.
std::string content(const char* path) {
  Ref<File> file = open(path, kRead, kShareAll, kOpenExisting);
  char text[100];
  uint32_t done = 0;
  if (!file || !read(*file, text, sizeof text, done)) return "error " + std::to_string(last_error());
  return std::string(text, done);
}

/// Another process that holds a file open, and perhaps a range of it locked, until it is killed.
class Holder {
 public:
  Holder(const std::string& path, uint32_t access, uint32_t share, int offset = 0, int length = 0) {
    const char* folder = getenv("KOVALIN_TEST_PROGRAMS");
    const std::string program =
        (folder ? folder : fs::read_symlink("/proc/self/exe").parent_path().string()) + "/platform_holder '" +
        path + "' " + std::to_string(access) + ' ' + std::to_string(share) + ' ' + std::to_string(offset) +
        ' ' + std::to_string(length);
    // With exec the shell gives way to the program, so no shell is left between this process and
    // the holder. The single quotes around the path keep its backslashes from the shell.
    m_output = popen(("exec " + program).c_str(), "r");
    // Blocks until the holder prints its process number, so the constructor does not return before
    // the child runs.
    EXPECT_EQ(fscanf(m_output, "%d", &m_process), 1);
  }
  ~Holder() {
    // The kill must come before pclose, which waits for the child to end. If no number was read,
    // m_process is still 0, and kill(0) would strike the whole process group of the test.
    if (m_process > 0) kill(m_process, SIGKILL);
    pclose(m_output);
  }

 private:
  FILE* m_output;
  int m_process = 0;
};

TEST(Files, OpensNamesInAnyCase) {
  fs::create_directory(support::drive_folder() + "/Dossier");
  const std::string name = support::drive_folder() + reinterpret_cast<const char*>(u8"/Dossier/été.TXT");
  ::close(creat(name.c_str(), 0600));
  // Differs from the name on disk in the case of letters, the accented ones too, and reaches the
  // folder through C: instead of T:.
  std::string path = "C:" + support::drive_folder() + "\\Dossier\\ÉTÉ.txt";
  Ref<File> file = open(path.c_str(), kRead, kShareAll, kOpenExisting);
  ASSERT_TRUE(file);
  // The path comes back as it is spelled on disk, and under T: although the file was opened
  // through C:.
  EXPECT_EQ(path_of(*file), "T:\\Dossier\\été.TXT");
  EXPECT_EQ(volume_serial(*file), volume_serial("T:\\"));
}

TEST(Files, HowToOpen) {
  struct {
    uint32_t how;
    bool exists;
    uint32_t error;  // expected last error; it is 0 before
    const char* left;
  } const cases[] = {
      {kCreateNew, false, 0, ""},
      {kCreateNew, true, kFileExists, "abc"},
      {kCreateAlways, false, 0, ""},
      {kCreateAlways, true, 0, ""},
      {kOpenExisting, true, 0, "abc"},
      {kOpenExisting, false, kFileMissing, "error 2"},
      {kOpenAlways, false, 0, ""},
      {kOpenAlways, true, kAlreadyExists, "abc"},
      {kTruncate, false, kFileMissing, "error 2"},
      {kTruncate, true, 0, ""},
  };
  for (const auto& c : cases) {
    fs::remove(support::drive_folder() + "/how");
    if (c.exists) make("T:\\how", "abc");
    // Comes after make, so that whatever the last error holds below was set by the open under
    // test.
    set_last_error(0);
    // The handle is a temporary that is gone at the end of this statement. Otherwise its share
    // mode of 0 would refuse the open in content.
    const bool opened = bool(open("T:\\how", kBoth, 0, c.how));
    EXPECT_EQ(last_error(), c.error) << c.how << c.exists;
    // kAlreadyExists is the one error here that goes with a successful open: kOpenAlways reports
    // that it found the file rather than made it.
    EXPECT_EQ(opened, c.error == 0 || c.error == kAlreadyExists);
    EXPECT_EQ(content("T:\\how"), c.left) << c.how << c.exists;
  }
}

TEST(Files, ReadsWritesAndMoves) {
  Ref<File> file = make("T:\\data", "0123456789");
  uint64_t position = 0;
  uint32_t done = 0;
  char text[20];
  // The third argument is the origin: 0 for the start, 1 for the current position, 2 for the end.
  // Four back from the end of ten bytes is 6.
  EXPECT_TRUE(seek(*file, -4, 2, position));
  EXPECT_EQ(position, 6u);
  EXPECT_TRUE(read(*file, text, sizeof text, done));
  EXPECT_EQ(std::string(text, done), "6789");
  // Reading at the end succeeds with zero bytes; it is not an error.
  EXPECT_TRUE(read(*file, text, sizeof text, done));
  EXPECT_EQ(done, 0u);

  // 10 - 11 would be -1. The refused move leaves the position at 10, as the next seek shows.
  EXPECT_FALSE(seek(*file, -11, 1, position));
  EXPECT_EQ(last_error(), kNegativePosition);
  EXPECT_TRUE(seek(*file, 0, 1, position));
  EXPECT_EQ(position, 10u);

  // cut ends the file at the current position, here behind "01".
  EXPECT_TRUE(seek(*file, 2, 0, position) && cut(*file));
  EXPECT_EQ(content("T:\\data"), "01");
  // Beyond 32 bits, and cut lengthens a file as well as it shortens one.
  EXPECT_TRUE(seek(*file, 5'000'000'000, 0, position) && cut(*file) && flush(*file));
  EXPECT_TRUE(seek(*file, 0, 2, position));
  EXPECT_EQ(position, 5'000'000'000u);

  // Copies of a Ref share one File, so closing through one leaves the other with a File that has
  // no number and refuses to read.
  Ref<File> second = file;
  EXPECT_NE(number(second), 0xFFFFFFFF);
  EXPECT_TRUE(close(file));
  EXPECT_EQ(number(second), 0xFFFFFFFF);
  EXPECT_FALSE(read(*second, text, 1, done));
  EXPECT_EQ(last_error(), kBadObject);

  file = open("T:\\data", kRead, kShareAll, kOpenExisting);
  EXPECT_FALSE(write(*file, "x", 1));
  EXPECT_EQ(last_error(), kRefused);
}

TEST(Files, ShareModesHoldBetweenHandlesAndProcesses) {
  // An open is granted only if each side's access is within what the other side shares. In the
  // second case the holder shares everything but writes, and the wish shares reading only, so it
  // is refused.
  struct {
    uint32_t access, share;  // of the holder
    uint32_t wish, wish_share;
    bool granted;
  } const cases[] = {
      {kBoth, kShareAll, kBoth, kShareAll, true},
      {kWrite, kShareAll, kRead, kShareRead, false},  // forbids writing while there is a writer
      {kRead, kShareRead, kRead, kShareRead, true},
      {kRead, kShareRead, kWrite, kShareAll, false},
      {kRead, kShareWrite, kRead, kShareAll, false},
      {kRead, kShareWrite, kWrite, kShareAll, true},
      {kRead, 0, kRead, kShareAll, false},
      {kRead, kShareAll, kRead, 0, false},
  };
  for (const auto& c : cases) {
    // A wish to write opens with kTruncate, which shows that a refused open has not emptied the
    // file: "kept" must survive.
    const bool empties = c.wish & kWrite;
    for (bool process : {false, true}) {
      SCOPED_TRACE(std::to_string(&c - cases) + (process ? " process" : " handle"));
      make("T:\\shared", "kept");
      set_last_error(0);
      {
        // Either the child process or the own handle holds the file, and both end with this block,
        // before the content is checked.
        std::optional<Holder> other;
        Ref<File> own;
        if (process)
          other.emplace("T:\\shared", c.access, c.share);
        else
          own = open("T:\\shared", c.access, c.share, kOpenExisting);
        EXPECT_EQ(bool(open("T:\\shared", c.wish, c.wish_share, empties ? kTruncate : kOpenExisting)),
                  c.granted);
        EXPECT_EQ(last_error(), c.granted ? 0 : +kShareConflict);
      }
      EXPECT_EQ(content("T:\\shared"), c.granted && empties ? "" : "kept");
      // Sharing nothing, this open succeeds only if no handle or lock is left from the block
      // above.
      EXPECT_TRUE(open("T:\\shared", kBoth, 0, kOpenExisting)) << "the holder left something locked";
    }
  }
}

TEST(Files, OneOfManyGetsAnExclusiveFile) {
  make("T:\\one");
  std::atomic<int> inside = 0, together = 0, opened = 0, shared = 0;
  std::vector<std::thread> threads;
  for (int i = 0; i < 6; ++i)
    threads.emplace_back([&] {
      for (int n = 0; n < 200; ++n) {
        if (Ref<File> file = open("T:\\one", kBoth, 0, kOpenExisting)) {
          // The count goes up only while the exclusive handle is open and down before the handle
          // closes, so a value above 1 means that two threads had the file at once.
          if (++inside > 1) ++together;
          ++opened;
          --inside;
        }
        // Sharing everything, each of the 6 * 200 = 1200 opens must succeed, even while other
        // threads are in the middle of theirs.
        make("T:\\all") ? ++shared : 0;
      }
    });
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(together, 0);
  EXPECT_GT(opened, 0);
  EXPECT_EQ(shared, 1200);  // those who share never get in each other's way
}

TEST(Files, OfTwoReadersWhoRefuseEachOtherOneGetsTheFile) {
  make("T:\\read");
  std::atomic<int> arrived = 0, opened = 0;
  // Both threads meet before the open and again after it. The second meeting keeps the winner's
  // handle open until the other has tried too, and the handle closes before the next round, so
  // each of the 300 rounds must bring exactly one success.
  const auto reader = [&] {
    int together = 0;
    const auto meet = [&] {  // without sleeping, so that both go on at the same moment
      ++arrived;
      // Each meeting adds two arrivals: the first waits for 2, the second for 4, and so on.
      for (together += 2; arrived < together;) continue;
    };
    for (int n = 0; n < 300; ++n) {
      meet();
      const Ref<File> file = open("T:\\read", kRead, 0, kOpenExisting);
      opened += bool(file);
      meet();
    }
  };
  std::thread other(reader);
  reader();
  other.join();
  EXPECT_EQ(opened, 300);
}

TEST(Files, AProgramThatStartsHoldsNoFile) {
  make("T:\\free");
  std::atomic<bool> ready = false;
  // Programs start while the main thread opens and closes the file without sharing it. If a new
  // process took over the open handle, the file would stay held after the close and a later open
  // would be refused.
  std::thread starter([&] {
    for (int n = 0; n < 10; ++n) EXPECT_TRUE(start_program("true", nullptr, nullptr));
    ready = true;
  });
  int refused = 0;
  while (!ready) refused += !open("T:\\free", kBoth, 0, kOpenExisting);
  starter.join();
  EXPECT_EQ(refused, 0);
}

TEST(Files, AStrangersLockOnTheWholeFileIsAConflict) {
  make("T:\\strange");
  const int fd = ::open((support::drive_folder() + "/strange").c_str(), O_RDWR);
  // A length of 0 reaches from the current position, here the start, to the end of the file,
  // however far it grows.
  ASSERT_EQ(lockf(fd, F_LOCK, 0), 0);
  EXPECT_FALSE(open("T:\\strange", kBoth, kShareAll, kOpenExisting));
  EXPECT_EQ(last_error(), kShareConflict);
  ::close(fd);
  EXPECT_TRUE(open("T:\\strange", kBoth, kShareAll, kOpenExisting));
}

TEST(Files, RangeLocksHoldBetweenHandlesAndProcesses) {
  // Two separate handles to one file, so their locks can conflict although they belong to the same
  // process.
  Ref<File> a = make("T:\\ranges"), b = make("T:\\ranges");
  constexpr uint64_t kFar = 0x7FFFFFFF00000000, kAll = ~0ull;

  EXPECT_TRUE(lock(*a, 100, 10, true, false));
  // The first lock covers bytes 100 to 109, so 109 is its last one, and 110 below is free.
  EXPECT_FALSE(lock(*b, 109, 5, false, false));
  EXPECT_EQ(last_error(), kRangeLocked);
  EXPECT_FALSE(lock(*a, 105, 1, true, true)) << "would wait for itself";
  EXPECT_TRUE(lock(*b, 110, 5, true, false));
  EXPECT_TRUE(write(*b, "never stopped", 13));
  // Only the exact range that was locked can be unlocked, not a part of it.
  EXPECT_FALSE(unlock(*a, 100, 5));
  EXPECT_EQ(last_error(), kNotLocked);
  EXPECT_TRUE(unlock(*a, 100, 10));
  EXPECT_TRUE(close(b));
  EXPECT_TRUE(lock(*a, 0, kAll, true, false)) << "closing released the lock";
  // Even a lock on the whole range is no share conflict, unlike the stranger's lock in the test
  // before.
  EXPECT_TRUE(open("T:\\ranges", kBoth, kShareAll, kOpenExisting)) << "a locked file still opens";
  EXPECT_TRUE(unlock(*a, 0, kAll));

  b = open("T:\\ranges", kRead, kShareAll, kOpenExisting);
  EXPECT_TRUE(lock(*b, kFar, 10, true, false)) << "exclusive for a handle that only reads";
  EXPECT_FALSE(lock(*a, kFar + 9, 1, false, false));
  EXPECT_TRUE(unlock(*b, kFar, 10));

  // Shared locks of one handle may overlap; each keeps its own range.
  EXPECT_TRUE(lock(*a, 0, 10, false, false) && lock(*a, 5, 10, false, false) && lock(*b, 0, 1, false, false));
  EXPECT_TRUE(unlock(*a, 0, 10));
  // The handle a still keeps 5 to 14, even the part that the released range 0 to 9 covered. So 1
  // to 4 are free, 5 is not, and 15 is free again.
  EXPECT_TRUE(lock(*b, 1, 4, true, false));
  EXPECT_FALSE(lock(*b, 5, 1, true, false));
  EXPECT_TRUE(lock(*b, 15, 1, true, false));

  const auto start = std::chrono::steady_clock::now();
  std::thread later([&] {
    usleep(50'000);
    EXPECT_TRUE(unlock(*a, 5, 10));
  });
  EXPECT_TRUE(lock(*b, 5, 10, true, true));
  // The lock waited for the other thread, which sleeps 50 ms; the bound of 40 leaves room for
  // timing.
  EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(40));
  later.join();

  close(b);
  {
    Holder holder("T:\\ranges", kBoth, kShareAll, 50, 10);
    EXPECT_FALSE(lock(*a, 59, 1, true, false));
  }
  EXPECT_TRUE(lock(*a, 59, 1, true, false)) << "a killed process leaves nothing locked";
}

TEST(Files, WhatTheSystemRefuses) {
  EXPECT_FALSE(open("T:\\", kRead, kShareAll, kOpenExisting));
  EXPECT_EQ(last_error(), kRefused) << "a folder";
  EXPECT_FALSE(open("T:\\", kBoth, kShareAll, kOpenAlways));
  EXPECT_EQ(last_error(), kRefused) << "a folder";
  EXPECT_FALSE(open("T:\\absent\\file", kBoth, kShareAll, kOpenAlways));
  EXPECT_EQ(last_error(), kFolderMissing);

  const std::string drive = support::drive_folder();
  // The account taken on below must be able to pass through these folders, or all cases would be
  // refused for the wrong reason.
  for (const std::string& folder : {fs::path(drive).parent_path().string(), drive})
    chmod(folder.c_str(), 0755);
  make("T:\\closed");
  chmod((drive + "/closed").c_str(), 0);
  make("T:\\readable");
  chmod((drive + "/readable").c_str(), 0444);
  fs::create_directory(drive + "/private");
  make("T:\\private\\file");
  chmod((drive + "/private").c_str(), 0);
  setfsuid(65534);  // the administrator may do everything, an ordinary account may not; this thread only
  // In the last case the folder does not exist, but without access to its parent that cannot be
  // known, so the answer is a refusal, not a missing folder.
  const std::pair<const char*, uint32_t> cases[] = {{"T:\\closed", kRead},
                                                    {"T:\\readable", kBoth},
                                                    {"T:\\private\\file", kRead},
                                                    {"T:\\private\\absent\\x", kRead}};
  for (const auto& [path, access] : cases) {
    EXPECT_FALSE(open(path, access, kShareAll, kOpenExisting)) << path;
    EXPECT_EQ(last_error(), kRefused) << path;
  }
  Ref<File> file = open("T:\\readable", kRead, kShareAll, kOpenExisting);
  ASSERT_TRUE(file);
  EXPECT_TRUE(lock(*file, 0, 1, false, false));
  // Here the file itself may not be written by this account. In the range test a handle that only
  // reads got its exclusive lock because the file was writable.
  EXPECT_FALSE(lock(*file, 1, 1, true, false));
  EXPECT_EQ(last_error(), kRefused) << "an exclusive lock needs a file that may be written";
  // Must come before the chmod, which only the folder's owner or the administrator may do.
  setfsuid(getuid());
  chmod((drive + "/private").c_str(), 0700);
}

TEST(Files, AFullDisk) {
  // The system's device that fails each write for lack of space.
  Ref<File> full = open("C:\\dev\\full", kWrite, kShareAll, kOpenExisting);
  ASSERT_TRUE(full);
  EXPECT_FALSE(write(*full, "x", 1));
  EXPECT_EQ(last_error(), kDiskFull);

  Ref<File> file = make("T:\\limited", "12345");
  rlimit former;
  getrlimit(RLIMIT_FSIZE, &former);
  const rlimit limit{8, former.rlim_max};
  // By default this signal ends the process when a write passes the size limit; ignored, the write
  // fails with an error instead.
  const auto handler = signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &limit);
  const bool written = write(*file, "67890", 5);  // three bytes still fit
  // Kept at once, before the calls that restore the limit and the handler.
  const uint32_t error = last_error();
  setrlimit(RLIMIT_FSIZE, &former);
  signal(SIGXFSZ, handler);
  EXPECT_FALSE(written);
  EXPECT_EQ(error, kDiskFull);
  // The position is still 5, so "67" overwrites the bytes that did fit, and cut at 7 drops the
  // leftover "8".
  EXPECT_TRUE(write(*file, "67", 2) && cut(*file));
  EXPECT_EQ(content("T:\\limited"), "1234567") << "the next write starts where the failed one did";
}

}  // namespace
