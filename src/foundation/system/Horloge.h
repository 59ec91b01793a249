#pragma once

#include <cstdint>

/// The clock of the engine: mode 2 counts in units of the performance counter, mode 1 in ticks of a
/// millisecond, where the machine has no counter.
extern int32_t gnModeHorloge;
extern uint64_t gnFrequenceHorloge;  // units per second

void InitHorloge();  // at library start

/// In mode 1 a stamp has 32 bits; the high half is left as it was.
void GetTimeStamp(uint64_t& nMarque);
/// Units since a stamp.
uint64_t nGetElapsedTime(uint64_t nMarque);
