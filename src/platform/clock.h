#pragma once

#include <cstdint>

namespace platform {

struct Time {
  uint16_t year = 0, month = 0, weekday = 0, day = 0;  // weekday 0: Sunday
  uint16_t hour = 0, minute = 0, second = 0, millisecond = 0;
  bool operator==(const Time&) const = default;
};
static_assert(sizeof(Time) == 16);

Time local_time();  // follows summer time
Time universal_time();
uint32_t ticks();      // milliseconds, wrapping
uint64_t counter();    // never backwards, also between threads
uint64_t frequency();  // of the counter; 0: there is none, callers use ticks
uint64_t seconds();    // since 1970

/// File times are steps of 100 ns since 1601.
bool file_time(uint64_t time, Time& local);

}  // namespace platform
