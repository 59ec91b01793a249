#pragma once

#include <cstdint>

/// Every fourth year before 1583, then by the Gregorian rule.
bool bAnneeBissextile(int32_t nAnnee);

/// A date of eight digits, year first. The ten days dropped in October 1582 are none.
[[nodiscard]] bool bAnalyseDateAAAAMMJJ(const char* pszTexte, int32_t& nAnnee, int32_t& nMois,
                                        int32_t& nJour);
