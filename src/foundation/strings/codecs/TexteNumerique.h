#pragma once

#include <cstdint>
#include <string>

/// Rewrites the text of a number as the language shows it.
/// - nLargeur: -1 none; "*E*" when the number does not fit
/// - nDecimales: -1 as many as there are, without closing zeros
/// - nChiffres: significant digits, 0 without limit
/// - nAlignement: 0 fills on the left, 1 on the right
void FormateTexteNumerique(std::string& sTexte, int32_t nLargeur, int32_t nDecimales, int32_t nChiffres,
                           int32_t nAlignement, bool bDeveloppeExposant, bool bRetireZeros);

/// The language's text of a real: 6 and 13 significant digits, never an exponent.
std::string Reel4VersTexte(float fValeur);
std::string Reel8VersTexte(double fValeur);

/// Bytes that store the digits of a decimal number of that precision; 18 for precision 0.
int32_t nTailleMantisseNumerique(int32_t nPrecision);
