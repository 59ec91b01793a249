#pragma once

#include <sys/stat.h>
#include <unistd.h>

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

#include "platform/errors.h"

// Inside the layer only: what its file operations share.

namespace platform {

inline bool fail_errno() {
  adopt_errno();
  return false;
}

/// For what may fail without being a failure: puts the last error back.
class KeptError {
 public:
  KeptError() = default;
  KeptError(const KeptError&) = delete;
  KeptError& operator=(const KeptError&) = delete;
  ~KeptError() { set_last_error(m_error); }

 private:
  uint32_t m_error = last_error();
};

/// Hands a text out into a caller's buffer.
inline bool give(std::string_view text, char* out, int capacity) {
  if (capacity <= static_cast<int>(text.size())) return fail(kBufferTooSmall);
  out[text.copy(out, text.size())] = '\0';
  return true;
}

/// Owns a file descriptor.
class Descriptor {
 public:
  explicit Descriptor(int fd = -1) : m_fd(fd) {}
  Descriptor(Descriptor&& other) noexcept : m_fd(other.release()) {}
  Descriptor& operator=(Descriptor&& other) noexcept {
    std::swap(m_fd, other.m_fd);
    return *this;
  }
  ~Descriptor() {
    if (m_fd >= 0) ::close(m_fd);
  }
  int get() const { return m_fd; }
  int release() { return std::exchange(m_fd, -1); }
  explicit operator bool() const { return m_fd >= 0; }

 private:
  int m_fd;
};

/// All of it, or less at the end of the file; `done` tells how far it came.
bool read_all(int fd, void* data, uint32_t count, uint32_t& done);
bool write_all(int fd, const void* data, uint32_t count, uint32_t& done);

/// The whole content of a file by its machine path.
bool read_file(const std::string& path, std::string& content);

/// Creates an empty file of a fresh name, `start`, five hexadecimal digits and `end`, which `path` receives.
Descriptor create_fresh(const std::string& start, const char* end, mode_t mode, std::string& path);

/// Makes the writers of a file that each replace it take turns; the file is made when it is missing. The turn
/// ends with the descriptor.
Descriptor take_turn(const std::string& path);

/// A new content for a file. It takes the file's place in one step when it is complete, so nobody ever sees a
/// part of it, and a failure leaves the old one.
class Replacement {
 public:
  /// A file that does not exist yet gets `mode`, less what the process's mask forbids.
  explicit Replacement(const std::string& path, mode_t mode = 0666);
  ~Replacement();
  Replacement(const Replacement&) = delete;
  Replacement& operator=(const Replacement&) = delete;
  explicit operator bool() const { return static_cast<bool>(m_file); }  // false: refused, with its error
  int descriptor() const { return m_file.get(); }
  bool finish();

 private:
  std::string m_path, m_fresh;
  Descriptor m_file;
};

struct File;
int descriptor(const File&);

/// Steps of 100 ns since 1601.
inline uint64_t file_time(const timespec& time) {
  return (static_cast<uint64_t>(time.tv_sec) + 11644473600u) * 10000000u + time.tv_nsec / 100;
}

}  // namespace platform
