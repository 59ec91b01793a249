#pragma once

#include <cstdint>

#include "values/calendar/DateHeure.h"

// Dates and times as the language stores them: "20240229" and "235959999", with a NUL. A text that an
// operation changes has room for 8 digits (dates) or the given length (times) and the NUL.

/// The decimal number of nChiffres characters at a position. Where the text ends inside it: 0, or with bCoupe
/// the digits there are, followed by zeros.
int32_t nExtraitNombre(int32_t nChiffres, const char* pszTexte, int32_t nPosition, bool bCoupe = false);
/// Writes the number over nChiffres characters and ends the text at its length. A number without room there
/// becomes zeros.
void FormateNombre(int32_t nChiffres, uint32_t nValeur, int32_t nPosition, char* pszTexte, int32_t nLongueur);

// As the operations of SDateHeure. False: the text is unchanged.
bool bSetAnneeDateTexte(int32_t nValeur, char* pszDate);
bool bSetMoisDateTexte(int32_t nValeur, char* pszDate);
bool bSetJourDateTexte(int32_t nValeur, char* pszDate);
bool bAjouteAnneesDateTexte(char* pszDate, int32_t nNombre);
bool bAjouteMoisDateTexte(char* pszDate, int32_t nNombre);
bool bAjouteJoursDateTexte(char* pszDate, int64_t nNombre);
/// Wraps within the day. A text shorter than 9 keeps its length.
bool nAjouteMillisecondesHeureTexte(char* pszHeure, int64_t nNombre, int32_t nLongueur = 9);

// Integer forms; answers are a CodeResultat.
[[nodiscard]] int32_t nNumeroJourTexte(const char* pszDate, int32_t& nNumero);  // 0 for what is no date
[[nodiscard]] int32_t nNumeroJourVersDateTexte(int32_t nNumero, char* pszDate);
[[nodiscard]] int32_t nCentiemesVersHeureTexte(int32_t nCentiemes, char* pszHeure);

int32_t nHeureTexteEnCentiemes(const char* pszHeure);  // hundredths of a second

void DateDuJourTexte(char* pszDate);
void HeureCouranteTexte(char* pszHeure);
void FormateHeureSystemTime(const platform::Time& stTemps, char* pszHeure);

/// At most nLongueur characters of a text that may end earlier. The date is followed by NULs up to 9 bytes,
/// the time by "0" up to its length, at most 9.
void CopieDateTexte(char* pszDate, const char* pszTexte, int32_t nLongueur = 8);
void CopieHeureTexte(char* pszHeure, const char* pszTexte, int32_t nLongueur = 9);

/// -1, 0, 1. A text equals any longer one that it begins; only the empty text is below all others.
int32_t nCompareTexte(const char* pszA, const char* pszB);
int32_t nCompareDateHeureTexte(const SDateHeure& a, const char* pszB);
