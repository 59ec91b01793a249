#pragma once

#include <cstdint>
#include <string_view>

#include "foundation/strings/locale/Locale.h"

/// How characters are folded; kLocaleCourante may be added.
enum OptionPliage : uint32_t {
  PL_CASSE = 1,
  PL_ACCENTS = 2,
  PL_SYMBOLES = 4,  // drops what is neither letter nor digit
};

/// Comparison options of the language.
enum OptionComparaison : uint32_t {
  OC_BLANCS = 0x01,  // not those at both ends
  OC_SYMBOLES = 0x02,
  OC_ACCENTS = 0x04,
  OC_LOCALE = 0x08,  // in the order of the current locale
  OC_CASSE = 0x10,
  OC_MAJUSCULES = 0x20,
  OC_MINUSCULES = 0x40,  // before the two others
  OC_NATUREL = 0x80,     // numbers by value
};

/// False when the character is dropped.
bool bPlieCaractere(char cCaractere, uint32_t nPliage, bool bMajuscules, char& cPlie);

/// Folds a C text into nTaille bytes, NUL included, reading at most nMaximum characters (-1: all). Answers
/// the length written.
int32_t nNormaliseSz(int32_t nMaximum, uint32_t nPliage, char* pszDestination, int32_t nTaille,
                     const char* pszSource, bool bMajuscules);

/// Prepare a text for a comparison with the language's options. The destination has room for the whole text
/// and may be the text itself; no NUL is written. Answer the length.
uint32_t nSupprimeEspacesA(std::string_view source, uint32_t nOptions, char* pDestination);
uint32_t nPrepareComparaisonW(std::u16string_view source, uint32_t nOptions, char16_t* pDestination);

// In place.
void SzMajuscules(char* pszTexte);
void SupprimeBlancsFin(char* pszTexte);
void SupprimeBlancsDebut(char* pszTexte);
