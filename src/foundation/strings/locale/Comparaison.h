#pragma once

#include <cstdint>
#include <string_view>

#include "foundation/strings/locale/Locale.h"

// Answers are -1, 0 or 1. Except where told, 1 means that the first text comes after the second.

/// With the language's comparison options (OptionComparaison).
int nCompareChaineOptionsA(uint32_t nOptions, std::string_view a, std::string_view b);
int nCompareChaineOptionsW(uint32_t nOptions, std::u16string_view a, std::u16string_view b);

/// Natural order: runs of digits by value, the rest by bytes, or in the order of the locale with kParLocale.
constexpr uint32_t kParLocale = 0x20000000;
int nCompareSzOptions(std::string_view a, std::string_view b, uint32_t nOptions);
int nCompareSzOptionsW(std::u16string_view a, std::u16string_view b, uint32_t nOptions);

/// Case, accents and blanks at both ends apart. With bCommencePar: 0 when a starts with b. Texts and buffers.
int nCompareChaineSouple(std::string_view a, std::string_view b, bool bCommencePar);

/// Letters and digits only, case and accents apart.
int nCompareChaineTresSouple(std::string_view a, std::string_view b, bool bCommencePar);
int nCompareOctetsTresSouple(std::string_view a, std::string_view b, bool bCommencePar);  // for buffers

/// Names, case and accents apart. 1 when a comes BEFORE b: binary searches rely on it.
int nCompareSzSansCasse(const char* a, const char* b);
int nCompareSzCollation(const char* a, const char* b);  // names of the identifier catalogue
int nCompareSzCollationN(const char* a, const char* b, uint32_t nCaracteres);
inline bool bEgalSzCollation(const char* a, const char* b) {
  return nCompareSzCollation(a, b) == 0;
}
inline bool bEgalSzCollationN(const char* a, const char* b, uint32_t nCaracteres) {
  return nCompareSzCollationN(a, b, nCaracteres) == 0;
}

/// The order of the system. Options: 1 ignores case, 2 accents; kLocaleCourante.
int nCompareSzLocale(uint32_t nOptions, const char* a, const char* b);
int nCompareSzLocaleN(uint32_t nOptions, const char* a, const char* b, uint32_t nCaracteres);

/// First place of the text sought, whatever the case; null when there is none.
const char* pszChercheSansCasse(const char* pszTexte, const char* pszCherche);
