#pragma once

#include "foundation/strings/Chaine.h"

// Texts between code pages, UTF-8 (page 65001) and UTF-16; CXChaine has the conversions of whole strings.
// A length of -1 stands for a text that ends with a NUL. Characters that a page does not have become the
// default one, else "?", and set the indicator; neither is given with UTF-8.

/// Into a string, which may hold the source. It is empty after a failure: 100, 105 (unknown page) or 108.
[[nodiscard]] int nMultiByteVersChaineUnicode(CXChaine& destination, const char* pszTexte, int32_t nOctets,
                                              uint32_t nPage);
[[nodiscard]] int nUnicodeVersChaineAnsi(CXChaine& destination, const char16_t* pwszTexte, int32_t nUnites,
                                         uint32_t nPage, const char* pszDefaut = nullptr,
                                         bool* pbDefautUtilise = nullptr);
[[nodiscard]] int nUnicodeVersOctets(CXChaine& destination, const char16_t* pwszTexte, int32_t nUnites,
                                     uint32_t nPage, const char* pszDefaut = nullptr,
                                     bool* pbDefautUtilise = nullptr);

/// Into a new C text that the caller frees; null after a failure. A source length of -1 counts the NUL too.
bool bAnsiVersUnicodeAlloue(uint32_t nPage, const char* pszTexte, int32_t nOctets, char16_t*& pwszResultat,
                            int32_t& nUnites);
bool bUnicodeVersAnsiAlloue(uint32_t nPage, const char16_t* pwszTexte, int32_t nUnites, char*& pszResultat,
                            int32_t& nOctets);

/// The same with the code page of the current character set. A null text gives null and true.
bool bAnsiVersUnicodeCourant(const char* pszTexte, char16_t*& pwszResultat, int32_t& nUnites);
bool bUnicodeVersAnsiCourant(const char16_t* pwszTexte, int32_t nUnites, char*& pszResultat,
                             int32_t& nOctets);
uint32_t nPageCodeCourante();

/// The 8-bit text of a UTF-8 text, in the system's code page.
char* pszUTF8VersAnsi(const char* pszTexte);
