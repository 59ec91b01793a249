#pragma once

#include <string>

/// The data of a value at an odd address. It is made from a text and shown as one without the conversions
/// under test: numbers in digits, durations in milliseconds, memos as their own text.
class Data {
 public:
  explicit Data(uint16_t type) : m_type(type) {}
  Data(uint16_t type, std::string_view text) : m_type(type) { read(text); }
  ~Data();
  Data(const Data&) = delete;
  Data& operator=(const Data&) = delete;

  operator void*() { return m_bytes + 1; }
  std::string text() const;

  template <class T>
  T get() const {
    T value;
    memcpy(&value, m_bytes + 1, sizeof value);
    return value;
  }
  template <class T>
  void set(const T& value) {
    memcpy(m_bytes + 1, &value, sizeof value);
  }

 private:
  void read(std::string_view text);

  uint16_t m_type;
  alignas(8) char m_bytes[24] = {};
};
