#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

namespace platform {

/// Writes into the room there is and counts all: an exhausted room shows as a length above its size.
template <class Char>
class Bounded {
 public:
  Bounded(Char* out, size_t room) : m_out(out), m_room(room) {}

  void put(Char character) {
    if (m_length < m_room) m_out[m_length] = character;
    ++m_length;
  }
  void fill(Char character, uint64_t count) {
    std::fill_n(m_out + used(), std::min(count, left()), character);
    m_length += count;
  }
  template <class Source>
  void append(const Source* text, size_t count) {
    std::copy_n(text, std::min<uint64_t>(count, left()), m_out + used());
    m_length += count;
  }

  uint64_t length() const { return m_length; }
  bool cut() const { return m_length > m_room; }

 private:
  size_t used() const { return static_cast<size_t>(std::min<uint64_t>(m_length, m_room)); }
  uint64_t left() const { return m_room - used(); }

  Char* m_out;
  size_t m_room;
  uint64_t m_length = 0;
};

}  // namespace platform
