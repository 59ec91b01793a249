#pragma once

#include <cstdint>

#include "values/calendar/DateHeure.h"

// A duration is a signed 64-bit count of milliseconds. Sums wrap.

inline int32_t nCompareDuree(int64_t a, int64_t b) {
  return (a > b) - (a < b);
}
inline void AjouteDuree(int64_t& nDuree, int64_t nMillisecondes) {
  nDuree = static_cast<int64_t>(static_cast<uint64_t>(nDuree) + nMillisecondes);
}
inline void AjouteJoursDuree(int64_t& nDuree, int32_t n) {
  AjouteDuree(nDuree, n * kMillisecondesJour);
}
inline void AjouteHeuresDuree(int64_t& nDuree, int32_t n) {
  AjouteDuree(nDuree, n * int64_t{3600000});
}
inline void AjouteMinutesDuree(int64_t& nDuree, int32_t n) {
  AjouteDuree(nDuree, n * int64_t{60000});
}
inline void AjouteSecondesDuree(int64_t& nDuree, int32_t n) {
  AjouteDuree(nDuree, n * int64_t{1000});
}

constexpr uint32_t kTailleDureeTexte = 24;

/// Days, then hours, minutes and seconds of two digits and milliseconds of three: "-1020304005".
void FormateDureeTexte(int64_t nDuree, char* pszTexte);
/// 0, or CR_DUREE_TROP_COURTE with the duration unchanged.
[[nodiscard]] int32_t nLitDureeTexte(const char* pszTexte, int64_t& nDuree);
/// Reads a duration written under a display mask such as "JHHMMSSLLL", in the letters of the runtime
/// language.
int32_t nLitDureeMasque(int64_t& nDuree, const char* pszTexte, const char* pszMasque);
