#pragma once

// Inside the layer only: sleeping until a word of memory changes.

#include <linux/futex.h>

#include <atomic>
#include <chrono>
#include <cstdint>
#include <span>

namespace platform {

using SteadyTime = std::chrono::steady_clock::time_point;

/// A word, and the value for which its reader has nothing to do.
inline futex_waitv watched(const std::atomic<uint32_t>& word, uint32_t value, bool between_processes) {
  return {value, reinterpret_cast<uintptr_t>(&word),
          FUTEX_32 | (between_processes ? 0u : uint32_t{FUTEX_PRIVATE_FLAG}), 0};
}

/// Returns when one of the words is changed and woken, at the given time (max(): never), or for no reason.
/// The last word must belong to this process alone.
void sleep_on(std::span<futex_waitv> words, SteadyTime until);

/// Wakes everyone who sleeps on the word.
void wake(const std::atomic<uint32_t>& word, bool between_processes);

}  // namespace platform
