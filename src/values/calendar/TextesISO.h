#pragma once

#include <cstdint>

#include "values/calendar/DateHeure.h"

// The ISO 8601 texts in which the XML form of values carries dates, times and durations. Digit texts are
// those of TextesDateHeure.h. Reading dates and times checks no range.

constexpr uint32_t kTailleTexteISO = 32;  // room for any of them

void FormateDateISO(char* pszISO, const char* pszDate);    // "2024-02-29"
void FormateHeureISO(char* pszISO, const char* pszHeure);  // "23:59:59.5"
void LitHeureISO(const char* pszISO, char* pszHeure, int32_t nLongueur = 9);
void FormateDateHeureISO(char* pszISO, const SDateHeure& stDateHeure);  // "2024-02-29T23:59:59.5"
void LitDateHeureISO(const char* pszISO, SDateHeure& stDateHeure);
void FormateDureeISO(char* pszISO, int64_t nDuree);  // "P1DT2H3M4.5S"; a negative one begins with "-"
/// False, and the duration unchanged, for anything else and for years and months.
[[nodiscard]] bool bLitDureeISO(const char* pszISO, int64_t& nDuree);
