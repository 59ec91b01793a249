#include "platform/files.h"

#include <fcntl.h>
#include <sched.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <limits>
#include <new>
#include <vector>

#include "platform/files/disk.h"
#include "platform/paths.h"

namespace platform {

namespace {

/// Share modes are read-locks on four bytes that no file reaches: reads, writes, forbids reading, forbids
/// writing. Like the range locks they belong to the handle and vanish with it, whatever ends the process.
constexpr uint64_t kMarks = 0x7FFFFFFFFFFFFF00;

struct Range {
  uint64_t start = 0, end = 0;
  bool exclusive = false;
};

struct flock region(short type, uint64_t start, uint64_t end) {
  struct flock region = {};
  region.l_type = type;
  region.l_whence = SEEK_SET;
  region.l_start = start;
  region.l_len = end - start;
  return region;
}

bool try_lock(int fd, short type, uint64_t start, uint64_t end) {
  struct flock wish = region(type, start, end);
  return fcntl(fd, F_OFD_SETLK, &wish) == 0;
}

struct OpenFile final : File {
  ~OpenFile() override { drop_locks(); }
  /// A program that starts meanwhile has copies of the descriptors for a moment, and the locks with them.
  void drop_locks() {
    for (const Descriptor* held : {&descriptor, &locker})
      if (*held) try_lock(held->get(), F_UNLCK, 0, 0);
  }

  Descriptor descriptor;
  Descriptor locker;  // takes the range locks of a handle that cannot write
  bool writable = false;
  uint32_t access = 0;
  std::string path;  // the machine's
  std::vector<Range> locked;
};

OpenFile& of(File& file) {
  return static_cast<OpenFile&>(file);
}
const OpenFile& of(const File& file) {
  return static_cast<const OpenFile&>(file);
}

/// The descriptor, when the file is open for this access.
int usable(const OpenFile& file, uint32_t access) {
  if (!file.descriptor)
    set_last_error(kBadObject);
  else if (access & ~file.access)
    set_last_error(kRefused);
  else
    return file.descriptor.get();
  return -1;
}

bool is_taken() {
  return errno == EAGAIN || errno == EACCES;
}

/// Between tries for what others hold for a moment only.
constexpr int kTries = 1000;
void give_way(int tries) {
  tries < 100 ? sched_yield() : usleep(100);
}

/// Lets one opener at a time set its marks and look for those of others, so that of two that exclude each
/// other one gets the file. That never both get it does not depend on this: a file system may not know such
/// locks, another program may keep the whole file locked, and those who only read share their turns.
class Turn {
 public:
  Turn(int fd, bool writable) : m_fd(fd) {
    for (int tries = 0;
         tries < kTries && !try_lock(fd, writable ? F_WRLCK : F_RDLCK, kTurn, kTurn + 1) && is_taken();
         ++tries)
      give_way(tries);
  }
  ~Turn() { try_lock(m_fd, F_UNLCK, kTurn, kTurn + 1); }
  bool is_shared() const {
    struct flock other = region(F_WRLCK, kTurn, kTurn + 1);
    return fcntl(m_fd, F_OFD_GETLK, &other) == 0 && other.l_type == F_RDLCK;
  }

 private:
  static constexpr uint64_t kTurn = kMarks + 4;
  int m_fd;
};

/// Sets the marks of an open file; false when they conflict with those of another handle.
bool mark(int fd, uint32_t access, uint32_t share) {
  const uint32_t own = (access & kRead ? 1 : 0) | (access & kWrite ? 2 : 0) | (~share & 3) << 2;
  const uint32_t opposed = (own << 2 | own >> 2) & 15;
  for (int i = 0; i < 4; ++i) {
    // A file system without locks has no share modes.
    if (own >> i & 1 && !try_lock(fd, F_RDLCK, kMarks + i, kMarks + i + 1) && is_taken()) return false;
  }
  for (int i = 0; i < 4; ++i) {
    struct flock other = region(F_WRLCK, kMarks + i, kMarks + i + 1);
    if (opposed >> i & 1 && fcntl(fd, F_OFD_GETLK, &other) == 0 && other.l_type != F_UNLCK) return false;
  }
  return true;
}

/// Two who only read may refuse each other in a shared turn. They try again, until one is the first.
bool admitted(int fd, bool writable, uint32_t access, uint32_t share) {
  for (int tries = 0; tries < kTries; give_way(tries++)) {
    const Turn turn(fd, writable);
    if (mark(fd, access, share)) return true;
    try_lock(fd, F_UNLCK, kMarks, kMarks + 4);
    if (writable || !turn.is_shared()) break;
  }
  return false;
}

Descriptor open_always(const char* path, int flags, bool& created) {
  // Another process may create or remove the file between two steps.
  for (int tries = 0; tries < 10; ++tries) {
    created = false;
    if (const int fd = ::open(path, flags); fd >= 0 || errno != ENOENT) return Descriptor(fd);
    created = true;
    if (const int fd = ::open(path, flags | O_CREAT | O_EXCL, 0666); fd >= 0 || errno != EEXIST)
      return Descriptor(fd);
  }
  return Descriptor();
}

bool open_into(OpenFile& file, const char* path, uint32_t access, uint32_t share, uint32_t how) {
  const bool empties = how == kCreateAlways || how == kTruncate;
  if (how < kCreateNew || how > kTruncate || (how == kTruncate && !(access & kWrite)))
    return fail(kBadArgument);
  if (!machine_path(path, file.path)) return false;
  file.access = access;
  file.writable = empties || access & kWrite;

  const int flags = (file.writable ? O_RDWR : O_RDONLY) | O_CLOEXEC | O_NOCTTY;
  const int creation = how == kCreateNew ? O_CREAT | O_EXCL : how == kCreateAlways ? O_CREAT : 0;
  bool created = false;
  file.descriptor = how == kOpenAlways ? open_always(file.path.c_str(), flags, created)
                                       : Descriptor(::open(file.path.c_str(), flags | creation, 0666));
  const int fd = file.descriptor.get();
  struct stat status;
  if (fd < 0 || fstat(fd, &status) != 0) return errno == EEXIST ? fail(kFileExists) : fail_errno();
  if (S_ISDIR(status.st_mode)) return fail(kRefused);
  if (!admitted(fd, file.writable, access, share)) return fail(kShareConflict);
  if (empties && S_ISREG(status.st_mode) && ftruncate(fd, 0) != 0) return fail_errno();
  if (how == kOpenAlways) set_last_error(created ? 0 : +kAlreadyExists);
  return true;
}

bool to_range(uint64_t offset, uint64_t length, Range& range) {
  if (offset > kMarks || length > std::numeric_limits<uint64_t>::max() - offset) return fail(kBadArgument);
  range.start = offset;
  range.end = std::min(offset + length, kMarks);
  return true;
}

/// All range locks of a handle go through one descriptor, else they would exclude each other. Exclusive ones
/// need one that can write.
int locker(OpenFile& file) {
  if (file.writable) return file.descriptor.get();
  if (!file.locker) {
    char self[32];
    snprintf(self, sizeof self, "/proc/self/fd/%d", file.descriptor.get());
    file.locker = Descriptor(::open(self, O_RDWR | O_CLOEXEC));
    if (!file.locker) file.locker = Descriptor(::open(self, O_RDONLY | O_CLOEXEC));
  }
  return file.locker ? file.locker.get() : file.descriptor.get();
}

}  // namespace

Ref<File> open(const char* path, uint32_t access, uint32_t share, uint32_t how, uint32_t) {
  Ref<OpenFile> file(new (std::nothrow) OpenFile);
  if (!file) set_last_error(kNoMemory);
  return file && open_into(*file, path, access, share, how) ? file : nullptr;
}

bool read(File& file, void* data, uint32_t count, uint32_t& done) {
  done = 0;
  const int fd = usable(of(file), kRead);
  return fd >= 0 && read_all(fd, data, count, done);
}

bool write(File& file, const void* data, uint32_t count) {
  const int fd = usable(of(file), kWrite);
  uint32_t done = 0;
  if (fd < 0) return false;
  if (write_all(fd, data, count, done)) return true;
  lseek(fd, -static_cast<off_t>(done), SEEK_CUR);
  return false;
}

bool seek(File& file, int64_t offset, int origin, uint64_t& position) {
  const int fd = usable(of(file), 0);
  if (fd < 0) return false;
  if (origin < 0 || origin > 2) return fail(kBadArgument);
  const off_t reached = lseek(fd, offset, origin);
  if (reached < 0) return errno == EINVAL && offset < 0 ? fail(kNegativePosition) : fail_errno();
  position = reached;
  return true;
}

bool cut(File& file) {
  const int fd = usable(of(file), kWrite);
  return fd >= 0 && (ftruncate(fd, lseek(fd, 0, SEEK_CUR)) == 0 || fail_errno());
}

bool flush(File& file) {
  const int fd = usable(of(file), kWrite);
  return fd >= 0 && (fdatasync(fd) == 0 || fail_errno());
}

bool close(Ref<File>& file) {
  if (!file || !of(*file).descriptor) return fail(kBadObject);
  OpenFile& closing = of(*file);
  closing.drop_locks();
  closing.locker = Descriptor();
  closing.locked.clear();
  const bool kept = ::close(closing.descriptor.release()) == 0 || fail_errno();
  file = nullptr;
  return kept;
}

bool lock(File& file, uint64_t offset, uint64_t length, bool exclusive, bool wait) try {
  OpenFile& open = of(file);
  Range range{.exclusive = exclusive};
  if (usable(open, 0) < 0 || !to_range(offset, length, range)) return false;
  for (const Range& other : open.locked)
    if (range.start < other.end && other.start < range.end && (exclusive || other.exclusive))
      return fail(kRangeLocked);
  open.locked.push_back(range);
  if (range.start == range.end) return true;

  struct flock set = region(exclusive ? F_WRLCK : F_RDLCK, range.start, range.end);
  const int fd = locker(open);
  int answer;
  do answer = fcntl(fd, wait ? F_OFD_SETLKW : F_OFD_SETLK, &set);
  while (answer != 0 && errno == EINTR);
  if (answer == 0) return true;
  open.locked.pop_back();
  if (is_taken()) return fail(kRangeLocked);
  return errno == EBADF ? fail(kRefused) : fail_errno();
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

bool unlock(File& file, uint64_t offset, uint64_t length) {
  OpenFile& open = of(file);
  Range range;
  if (usable(open, 0) < 0 || !to_range(offset, length, range)) return false;
  const auto found = std::find_if(open.locked.begin(), open.locked.end(), [&](const Range& other) {
    return other.start == range.start && other.end == range.end;
  });
  if (found == open.locked.end()) return fail(kNotLocked);
  open.locked.erase(found);

  // The system joins ranges that meet: free only what no other lock of this handle covers.
  for (uint64_t at = range.start; at < range.end;) {
    uint64_t covered = at, next = range.end;
    for (const Range& other : open.locked) {
      if (other.start <= at)
        covered = std::max(covered, other.end);
      else
        next = std::min(next, other.start);
    }
    if (covered == at) {
      if (!try_lock(locker(open), F_UNLCK, at, next)) return fail_errno();
      covered = next;
    }
    at = covered;
  }
  return true;
}

int descriptor(const File& file) {
  return of(file).descriptor.get();
}

uint32_t number(const Ref<File>& file) {
  return file ? descriptor(*file) : -1;
}

std::string path_of(const File& file) try {
  return engine_path(of(file).path);
} catch (const std::bad_alloc&) {
  set_last_error(kNoMemory);
  return {};
}

bool file_time(const File& file, uint64_t& written) {
  const int fd = usable(of(file), 0);
  struct stat status;
  if (fd < 0) return false;
  if (fstat(fd, &status) != 0) return fail_errno();
  written = file_time(status.st_mtim);
  return true;
}

uint32_t volume_serial(const File& file) {
  return volume_serial(path_of(file).c_str());
}

}  // namespace platform
