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
  void fill(Char character, size_t count) {
    std::fill_n(m_out + used(), std::min(count, left()), character);
    add(count);
  }
  template <class Source>
  void append(const Source* text, size_t count) {
    std::copy_n(text, std::min(count, left()), m_out + used());
    add(count);
  }

  size_t length() const { return m_length; }
  bool cut() const { return m_length > m_room; }

 private:
  size_t used() const { return std::min(m_length, m_room); }
  size_t left() const { return m_room - used(); }
  void add(size_t count) { m_length = count > SIZE_MAX - m_length ? SIZE_MAX : m_length + count; }

  Char* m_out;
  size_t m_room;
  size_t m_length = 0;
};

}  // namespace platform
