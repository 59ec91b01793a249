#include "platform/clock.h"

#include <ctime>

#include "platform/settings.h"

namespace platform {

namespace {

constexpr int64_t kSecondsFrom1601To1970 = 11644473600;

timespec now(clockid_t clock) {
  timespec time;
  clock_gettime(clock, &time);
  return time;
}

bool fields(int64_t seconds, uint32_t nanoseconds, bool local, Time& time) {
  const auto& zone = settings().zone;
  if (local && zone) seconds += *zone * 60;
  const time_t moment = seconds;
  tm parts;
  if (!(local && !zone ? localtime_r(&moment, &parts) : gmtime_r(&moment, &parts))) return false;
  const auto word = [](auto value) { return static_cast<uint16_t>(value); };
  time = {.year = word(parts.tm_year + 1900),
          .month = word(parts.tm_mon + 1),
          .weekday = word(parts.tm_wday),
          .day = word(parts.tm_mday),
          .hour = word(parts.tm_hour),
          .minute = word(parts.tm_min),
          .second = word(parts.tm_sec),
          .millisecond = word(nanoseconds / 1000000)};
  return true;
}

Time now(bool local) {
  const timespec moment = now(CLOCK_REALTIME);
  Time time;
  fields(moment.tv_sec, moment.tv_nsec, local, time);
  return time;
}

}  // namespace

Time local_time() {
  return settings().now ? settings().now() : now(true);
}

Time universal_time() {
  return settings().universal_now ? settings().universal_now() : now(false);
}

uint32_t ticks() {
  if (settings().ticks) return settings().ticks();
  const timespec time = now(CLOCK_MONOTONIC);
  return static_cast<uint32_t>(time.tv_sec * 1000 + time.tv_nsec / 1000000);
}

uint64_t counter() {
  if (settings().counter) return settings().counter();
  if (frequency() == 0) return 0;
  const timespec time = now(CLOCK_MONOTONIC);
  return static_cast<uint64_t>(time.tv_sec) * 1000000000 + time.tv_nsec;
}

uint64_t frequency() {
  return settings().frequency.value_or(1000000000);
}

uint64_t seconds() {
  if (!settings().universal_now) return now(CLOCK_REALTIME).tv_sec;
  const Time time = settings().universal_now();
  tm parts{};
  parts.tm_year = time.year - 1900;
  parts.tm_mon = time.month - 1;
  parts.tm_mday = time.day;
  parts.tm_hour = time.hour;
  parts.tm_min = time.minute;
  parts.tm_sec = time.second;
  return timegm(&parts);
}

bool file_time(uint64_t time, Time& local) {
  constexpr uint64_t kStepsPerSecond = 10000000;
  return time <= INT64_MAX && fields(static_cast<int64_t>(time / kStepsPerSecond) - kSecondsFrom1601To1970,
                                     static_cast<uint32_t>(time % kStepsPerSecond) * 100, true, local);
}

}  // namespace platform
