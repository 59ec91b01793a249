/*
 * Transfers whole blocks despite short or interrupted system calls, and replaces files in one
 * step. Writers that build on the present content hold the descriptor from take_turn while they
 * create a Replacement, fill it and call finish. A Replacement dropped before that removes its
 * temporary file.
 */
#include "platform/files/disk.h"

#include <fcntl.h>
#include <sys/random.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <limits>
#include <memory>

namespace platform {

namespace {
constexpr uint32_t kLargest = 1u << 30;  // of one system call
}

bool read_all(int fd, void* data, uint32_t count, uint32_t& done) {
  done = 0;
  while (done < count) {
    const ssize_t part = read(fd, static_cast<char*>(data) + done, std::min(count - done, kLargest));
    if (part == 0) break;
    if (part > 0)
      done += part;
    else if (errno != EINTR)
      return fail_errno();
  }
  return true;
}

bool write_all(int fd, const void* data, uint32_t count, uint32_t& done) {
  done = 0;
  while (done < count) {
    const ssize_t part = write(fd, static_cast<const char*>(data) + done, std::min(count - done, kLargest));
    if (part >= 0)
      done += part;
    else if (errno != EINTR)
      return fail_errno();
  }
  return true;
}

bool read_file(const std::string& path, std::string& content) {
  const Descriptor file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
  struct stat status;
  if (!file || fstat(file.get(), &status) != 0) return fail_errno();
  if (status.st_size > std::numeric_limits<int32_t>::max()) return fail(kNoMemory);
  content.resize(status.st_size);
  uint32_t done = 0;
  if (!read_all(file.get(), content.data(), content.size(), done)) return false;
  // The file may have shrunk since fstat; bytes added since then are not fetched.
  content.resize(done);
  return true;
}

Descriptor create_fresh(const std::string& start, const char* end, mode_t mode, std::string& path) {
  for (int tries = 0; tries < 1000; ++tries) {
    uint32_t random = 0;
    getrandom(&random, sizeof random, 0);
    char digits[6];
    // Twenty random bits fill exactly five digits, and the sixth char is the NUL: 0x0A3F1234 >> 12
    // prints as 0A3F1.
    snprintf(digits, sizeof digits, "%05X", random >> 12);
    path = start + digits + end;
    const int fd = ::open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    if (fd >= 0 || errno != EEXIST) return Descriptor(fd);
  }
  return Descriptor();
}

Descriptor take_turn(const std::string& path) {
  // Whoever had the turn before has put another file in this place.
  for (struct stat locked, present;;) {
    Descriptor turn(::open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666));
    // The lock belongs to this one opening of the file, so it also holds off other threads of the
    // process. The last 0 is l_pid, which such locks require.
    struct flock first_byte = {F_WRLCK, SEEK_SET, 0, 1, 0};
    while (turn && fcntl(turn.get(), F_OFD_SETLKW, &first_byte) != 0 && errno == EINTR) continue;
    if (!turn || fstat(turn.get(), &locked) != 0) {
      adopt_errno();
      return Descriptor();
    }
    // Equal inode and device show that the lock is on the file now at this path. Otherwise `turn`
    // closes, which ends its lock, and the loop opens the newer file.
    if (stat(path.c_str(), &present) == 0 && present.st_ino == locked.st_ino &&
        present.st_dev == locked.st_dev)
      return turn;
  }
}

Replacement::Replacement(const std::string& path, mode_t mode) : m_path(path) {
  // A link stays one: what it points to is replaced.
  if (const std::unique_ptr<char, void (*)(void*)> target{realpath(path.c_str(), nullptr), free})
    m_path = target.get();
  struct stat former;
  const bool exists = stat(m_path.c_str(), &former) == 0;
  if (exists && (!S_ISREG(former.st_mode) || faccessat(AT_FDCWD, m_path.c_str(), W_OK, AT_EACCESS) != 0)) {
    set_last_error(kRefused);
    return;
  }
  // For /a/b.txt the name starts with /a/~; without a slash, npos + 1 wraps to 0 and leaves just
  // ~. Sharing the folder lets rename work, as it cannot cross file systems.
  m_file = create_fresh(m_path.substr(0, m_path.rfind('/') + 1) + '~', "", mode, m_fresh);
  if (!m_file) {
    adopt_errno();
  } else if (exists) {
    // Only the administrator can keep a foreign owner; for others it is their own file anyway.
    if (fchown(m_file.get(), former.st_uid, former.st_gid) != 0) errno = 0;
    fchmod(m_file.get(), former.st_mode & 0777);
  }
}

Replacement::~Replacement() {
  if (m_file) unlink(m_fresh.c_str());
}

bool Replacement::finish() {
  // Some file systems tell only when a file is closed that they could not keep it.
  if (::close(m_file.release()) == 0 && rename(m_fresh.c_str(), m_path.c_str()) == 0) return true;
  // Comes before unlink, which may change errno. The destructor no longer removes the file,
  // because release has emptied m_file.
  adopt_errno();
  unlink(m_fresh.c_str());
  return false;
}

}  // namespace platform
