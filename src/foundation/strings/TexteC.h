#pragma once

#include <cstdint>

class CXSz;

// Plain C texts: heap copies (null when memory is short) and writing into a caller's buffer.

char* SzDuplique(const char* pszTexte);
char* SzDupliqueN(const char* pszTexte, int32_t nCaracteres);  // exactly that room, filled with NULs
char16_t* WszDuplique(const char16_t* pwszTexte);
char16_t* WszDupliqueN(const char16_t* pwszTexte, int32_t nUnites);

/// Copies what fits with its NUL into nTaille bytes; answers the length written.
int32_t nCopieSzBornee(const char* pszSource, char* pszDestination, int32_t nTaille);
int32_t nCopieSzBorneeN(const char* pszSource, char* pszDestination, int32_t nMaximum, int32_t nTaille);
int32_t nAjouteSzBorne(char* pszDestination, int32_t nTaille, const char* pszSource, int32_t nMaximum = -1);

/// Writes at most nCaracteres and a NUL at that place: the buffer holds one more. -1 when cut.
int32_t nFormateTampon(char* pszTampon, int32_t nCaracteres, const char* pszFormat, ...);
int32_t nFormateTamponW(char16_t* pwszTampon, int32_t nCaracteres, const char16_t* pwszFormat, ...);

/// The text in UTF-8. Folding options other than 0 (see Pliage.h) fold it to upper case first.
void SzAffecteUTF8DepuisAnsi(const char* pszTexte, CXSz& szResultat, uint32_t nPliage);
