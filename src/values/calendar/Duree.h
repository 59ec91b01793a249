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

/// What a duration is written as: a sign and magnitudes. Larger parts than a day has count, too.
struct SPartiesDuree {
  bool bNegative = false;
  uint64_t nJours = 0, nHeures = 0, nMinutes = 0, nSecondes = 0, nMillisecondes = 0;

  SPartiesDuree() = default;
  explicit SPartiesDuree(int64_t nDuree);
  [[nodiscard]] bool bVersDuree(int64_t& nDuree) const;  // false, and nothing written: beyond 64 bits
};

constexpr uint32_t kTailleDureeTexte = 24;

/// Days, then hours, minutes and seconds of two digits and milliseconds of three: "-1020304005".
void FormateDureeTexte(int64_t nDuree, char* pszTexte);
/// CR_DUREE_TROP_COURTE, and the duration unchanged, for a text of less than ten digits and for one beyond 64
/// bits.
[[nodiscard]] int32_t nLitDureeTexte(const char* pszTexte, int64_t& nDuree);
/// Reads a duration written under a display mask such as "JHHMMSSLLL", in the letters of the runtime
/// language. Answers as nLitDureeTexte.
[[nodiscard]] int32_t nLitDureeMasque(int64_t& nDuree, const char* pszTexte, const char* pszMasque);
