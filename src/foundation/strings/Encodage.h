#pragma once

#include <cstdint>

// Characters and texts in memory that is not the engine's.

/// A new text in a code page, which the caller frees. Length -1: up to the NUL.
char* pszUnicodeVersPageCode(const char16_t* pwszTexte, int32_t nUnites, uint32_t nPage);

/// A text of a code page as UTF-8 into the caller's bytes; the number written, 0 when the whole does not fit.
int32_t nPageCodeVersUTF8(uint32_t nPage, const char* pTexte, int32_t nOctets, char* pDestination,
                          int32_t nCapacite);
/// The same for a text that may be cut to the room there is, though not among characters beyond ASCII; zeros
/// fill what is left.
uint32_t nTexteVersUTF8(uint32_t nPage, const char* pTexte, uint32_t nOctets, char* pDestination,
                        uint32_t nCapacite);

/// The character at the start of that many bytes of UTF-8, and how many it takes; -1 and 0 when it is broken.
int32_t nDecodeCaractereUTF8(const char* pTexte, int32_t& nOctets);

/// Copies what fits and answers its length; capacity 0 answers the length needed. All ones as length: the
/// text with its NUL.
uint32_t nCopieUnicode(uint32_t nUnites, const char16_t* pwszTexte, uint32_t nCapacite,
                       char16_t* pDestination);

/// The value of the hexadecimal digits at the start of a text.
uint64_t nLitHexa64(const char* pszTexte, uint32_t& nChiffres);
