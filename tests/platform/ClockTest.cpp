#include "platform/clock.h"

#include "platform/settings.h"

namespace {

using namespace platform;

TEST(Clock, FileTimesInLocalFields) {
  const struct {
    uint64_t time;
    int32_t zone;
    Time local;
  } cases[] = {
      {0, 0, {1601, 1, 1, 1, 0, 0, 0, 0}},
      {133536816001230000, 60, {2024, 2, 4, 29, 13, 0, 0, 123}},
      {1, -60, {1600, 12, 0, 31, 23, 0, 0, 0}},
  };
  for (const auto& c : cases) {
    Override zone{settings().zone, c.zone};
    Time local;
    ASSERT_TRUE(file_time(c.time, local));
    EXPECT_EQ(local, c.local) << c.time;
  }
  Time local;
  EXPECT_FALSE(file_time(UINT64_MAX, local));
}

TEST(Clock, LocalTimeFollowsTheZoneAndItsSummer) {
  setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
  tzset();
  Time winter, summer;
  ASSERT_TRUE(file_time(133500432000000000, winter));
  ASSERT_TRUE(file_time(133650792000000000, summer));
  EXPECT_EQ(winter, (Time{2024, 1, 4, 18, 10, 20, 0, 0}));
  EXPECT_EQ(summer, (Time{2024, 7, 3, 10, 12, 0, 0, 0}));
  unsetenv("TZ");
  tzset();
}

TEST(Clock, RunsOrStandsWhereATestPutsIt) {
  const Time before = universal_time();
  EXPECT_GE(before.year, 2024);
  EXPECT_GT(seconds(), 1700000000u);
  const uint64_t start = counter();
  const uint32_t first = ticks();
  std::this_thread::sleep_for(std::chrono::milliseconds(5));
  EXPECT_GE((counter() - start) * 1000 / frequency(), 5u);
  EXPECT_GE(ticks() - first, 4u);

  Override local{settings().now, [] { return Time{2024, 2, 4, 29, 12, 0, 0, 0}; }};
  Override universal{settings().universal_now, [] { return Time{2024, 2, 4, 29, 11, 0, 0, 0}; }};
  Override none{settings().frequency, 0u};
  Override tick{settings().ticks, [] { return 42u; }};
  EXPECT_EQ(local_time().hour, 12);
  EXPECT_EQ(seconds(), 1709204400u);
  EXPECT_EQ(frequency(), 0u);
  EXPECT_EQ(counter(), 0u);
  EXPECT_EQ(ticks(), 42u);
}

}  // namespace
