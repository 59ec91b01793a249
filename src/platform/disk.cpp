/*
 * Replaces a file's content by way of a temporary neighbour. The constructor resolves the target
 * and has create_fresh make an empty file beside it, the caller fills that through the descriptor,
 * and finish renames it over the target. While m_file is open the work counts as unfinished, and
 * the destructor deletes the temporary file.
 */
#include "platform/disk.h"

#include <fcntl.h>
#include <sys/random.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <memory>

namespace platform {

Descriptor create_fresh(const std::string& start, const char* end, mode_t mode, std::string& path) {
  for (int tries = 0; tries < 1000; ++tries) {
    uint32_t random = 0;
    getrandom(&random, sizeof random, 0);
    char digits[6];
    snprintf(digits, sizeof digits, "%05X", random >> 12);
    path = start + digits + end;
    const int fd = ::open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    if (fd >= 0 || errno != EEXIST) return Descriptor(fd);
  }
  return Descriptor();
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
  m_file = create_fresh(m_path.substr(0, m_path.rfind('/') + 1) + '~', "", mode, m_fresh);
  if (!m_file) {
    adopt_errno();
  } else if (exists) {
    // Only the administrator can keep a foreign owner; for others it is their own file anyway.
    if (fchown(m_file.get(), former.st_uid, former.st_gid) != 0) errno = 0;
    // Comes after fchown, which can clear the set-user and set-group bits that 07777 keeps.
    fchmod(m_file.get(), former.st_mode & 07777);
  }
}

Replacement::~Replacement() {
  if (m_file) unlink(m_fresh.c_str());
}

bool Replacement::finish() {
  if (rename(m_fresh.c_str(), m_path.c_str()) != 0) return fail_errno();
  // Emptying m_file closes the file and stops the destructor from unlinking; after a failed rename
  // it stays open.
  m_file = Descriptor();
  return true;
}

}  // namespace platform
