/*
 * Puts threads to sleep on words of memory through the Linux futex calls, and wakes them.
 * sleep_on() watches several words with futex_waitv where it can; otherwise it sleeps on the last
 * word alone in short slices, so callers must look at all their words again after it returns.
 */
#include "platform/threads/futex.h"

#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>

#include "platform/settings.h"

namespace platform {

namespace {

using std::chrono::nanoseconds;
using std::chrono::steady_clock;

// The system calls know these layouts, whatever the C library's own are.
struct KernelTime {
  int64_t seconds, nanoseconds;
};
struct ShortKernelTime {
  int32_t seconds, nanoseconds;
};

constexpr nanoseconds kSlice = std::chrono::milliseconds(1);
// Keeps the seconds, 86,400 at most, well within the 32 bits of ShortKernelTime.
constexpr nanoseconds kLongestSleep = std::chrono::hours(24);

std::atomic<bool> g_one_word_only = false;  // the system cannot watch several, or forbids it

void sleep_on_one(const futex_waitv& word, nanoseconds time) {
  const ShortKernelTime limit{static_cast<int32_t>(time.count() / 1'000'000'000),
                              static_cast<int32_t>(time.count() % 1'000'000'000)};
  syscall(SYS_futex, static_cast<uintptr_t>(word.uaddr), FUTEX_WAIT_PRIVATE, static_cast<uint32_t>(word.val),
          &limit, nullptr, 0);
}

}  // namespace

void sleep_on(std::span<futex_waitv> words, SteadyTime until) {
  if (words.size() > 1 && !g_one_word_only.load(std::memory_order_relaxed) && !settings().sliced_waits) {
    // futex_waitv wants a point in time on CLOCK_MONOTONIC, which steady_clock counts by; the
    // one-word call below wants a span.
    const int64_t time = until.time_since_epoch().count();
    const KernelTime limit{time / 1'000'000'000, time % 1'000'000'000};
    if (syscall(SYS_futex_waitv, words.data(), words.size(), 0, until == SteadyTime::max() ? nullptr : &limit,
                CLOCK_MONOTONIC) >= 0 ||
        errno == EAGAIN || errno == ETIMEDOUT || errno == EINTR)
      return;
    // Remembered for the whole process. After other errors this call takes the short sleep, and
    // the next one tries again.
    if (errno == ENOSYS || errno == EPERM) g_one_word_only = true;
  }
  const nanoseconds longest = words.size() > 1 ? kSlice : kLongestSleep;
  const nanoseconds left = until == SteadyTime::max() ? longest : until - steady_clock::now();
  if (left.count() > 0) sleep_on_one(words.back(), std::min(left, longest));
}

void wake(const std::atomic<uint32_t>& word, bool between_processes) {
  // Privacy must match what watched() was told, or the sleepers are not found.
  syscall(SYS_futex, &word, between_processes ? FUTEX_WAKE : FUTEX_WAKE_PRIVATE, INT_MAX, nullptr, nullptr,
          0);
}

}  // namespace platform
