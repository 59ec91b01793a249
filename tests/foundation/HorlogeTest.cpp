/*
 * Checks which time source InitHorloge picks and how elapsed time is counted. The frequency has to
 * be replaced before InitHorloge, as it decides the mode: the counter if it is not zero, otherwise
 * ticks at 1000 per second.
 */
#include "foundation/system/Horloge.h"

#include "platform/settings.h"

using platform::Override;
using platform::settings;

TEST(Horloge, CountsWithThePerformanceCounter) {
  uint64_t now = 5000;
  const Override counter(settings().counter, [&] { return now; });
  const Override frequency(settings().frequency, 10000000);
  InitHorloge();
  EXPECT_EQ(gnModeHorloge, 2);
  EXPECT_EQ(gnFrequenceHorloge, 10000000u);
  uint64_t stamp = 0;
  GetTimeStamp(stamp);
  EXPECT_EQ(stamp, 5000u);
  now += 25;
  EXPECT_EQ(nGetElapsedTime(stamp), 25u);
  // A stamp from the future gives 0 instead of wrapping.
  EXPECT_EQ(nGetElapsedTime(now + 1), 0u);
}

TEST(Horloge, CountsTicksWithoutOne) {
  uint32_t now = UINT32_MAX;
  const Override ticks(settings().ticks, [&] { return now; });
  const Override frequency(settings().frequency, 0);
  InitHorloge();
  EXPECT_EQ(gnModeHorloge, 1);
  EXPECT_EQ(gnFrequenceHorloge, 1000u);
  uint64_t stamp = 0x700000000;
  GetTimeStamp(stamp);
  EXPECT_EQ(stamp, 0x7FFFFFFFFu);  // the high half is the caller's
  now += 8;                        // past the wrap
  // The ticks wrapped to 7, and 7 - 0xFFFFFFFF in 32 bits is 8.
  EXPECT_EQ(nGetElapsedTime(stamp), 8u);
}
