#pragma once

#include <sys/stat.h>
#include <unistd.h>

#include <cstdint>
#include <utility>

#include "platform/errors.h"

// Inside the layer only: what its file operations share.

namespace platform {

inline bool fail_errno() {
  adopt_errno();
  return false;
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

/// Steps of 100 ns since 1601.
inline uint64_t file_time(const timespec& time) {
  return (static_cast<uint64_t>(time.tv_sec) + 11644473600u) * 10000000u + time.tv_nsec / 100;
}

}  // namespace platform
