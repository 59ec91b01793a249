#pragma once

#include <cstdint>

// Readers of the launch options "/KEYWORD" and "/KEYWORD=value". Each looks at the option at the cursor and
// passes it; false, with the cursor where it was, when another option stands there.

bool bLitOptionDrapeau(const char* pszMotCle, const char*& pszCurseur, int32_t& bDrapeau);

/// A value in quotes may hold blanks. One too long for the buffer is cut. Without "=" or closing quote the
/// answer is false and nothing is left to read.
bool bLitOptionTexte(const char* pszMotCle, const char*& pszCurseur, char* pszValeur, int32_t nTaille);
bool bLitOptionEntier(const char* pszMotCle, const char*& pszCurseur, int32_t& nValeur);
