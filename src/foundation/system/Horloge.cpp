/*
 * Measures elapsed time with the performance counter, or with millisecond ticks when its frequency
 * is 0. Stamps hold raw units, so a stamp and its reading must use the same mode.
 */
#include "foundation/system/Horloge.h"

#include "platform/clock.h"

namespace {

constexpr int32_t kModeTicks = 1;
constexpr int32_t kModeCompteur = 2;

}  // namespace

int32_t gnModeHorloge = kModeTicks;
uint64_t gnFrequenceHorloge = 1000;

void InitHorloge() {
  const uint64_t nFrequence = platform::frequency();
  gnModeHorloge = nFrequence ? kModeCompteur : kModeTicks;
  gnFrequenceHorloge = nFrequence ? nFrequence : 1000;
}

void GetTimeStamp(uint64_t& nMarque) {
  if (gnModeHorloge == kModeCompteur) {
    nMarque = platform::counter();
  } else {
    nMarque = (nMarque & ~uint64_t{UINT32_MAX}) | platform::ticks();
  }
}

uint64_t nGetElapsedTime(uint64_t nMarque) {
  // The cast drops the high half, which the stamp never set in this mode.
  if (gnModeHorloge != kModeCompteur) return platform::ticks() - static_cast<uint32_t>(nMarque);
  const uint64_t nMaintenant = platform::counter();
  // A counter behind the stamp gives 0, not a huge unsigned difference.
  return nMaintenant > nMarque ? nMaintenant - nMarque : 0;
}
