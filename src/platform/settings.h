#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "platform/clock.h"
#include "platform/processor.h"

namespace platform {

/// Everything that a test may fix inside its process; an empty entry means the machine's own answer.
struct Settings {
  std::function<Time()> now;            // local time
  std::function<Time()> universal_now;  // universal time
  std::optional<int32_t> zone;          // minutes that local time is ahead of universal time
  std::function<uint32_t()> ticks;
  std::function<uint64_t()> counter;
  std::optional<uint64_t> frequency;  // 0: there is no counter
  std::optional<uint16_t> user_language;
  std::optional<std::string> list_separator;
  std::vector<std::pair<std::string, std::string>> drives;  // "T:" or "\\server\share" -> folder (UTF-8)
  std::optional<std::string> current_folder;                // engine path
  std::function<std::optional<std::string>(uint32_t)> special_folder;  // engine path, or none
  bool refuse_commit = false;  // each refuses the next request of its kind, then turns itself off
  bool refuse_reserve = false;
  bool refuse_executable = false;
  bool sliced_waits = false;  // as on a machine that cannot wait for several things at once
  std::function<CpuId(uint32_t)> cpuid;
  std::optional<std::string> program_path, command_line, user_name, computer_name;
  std::function<bool(const std::string& program, const std::string& arguments)> start_program;
};

Settings& settings();

/// Replaces one setting until the end of its block.
template <class T>
class Override {
 public:
  template <class V>
  Override(T& place, V&& value) : m_place(place), m_former(std::exchange(place, std::forward<V>(value))) {}
  ~Override() { m_place = std::move(m_former); }
  Override(const Override&) = delete;
  Override& operator=(const Override&) = delete;

 private:
  T& m_place;
  T m_former;
};
template <class T, class V>
Override(T&, V&&) -> Override<T>;

}  // namespace platform
