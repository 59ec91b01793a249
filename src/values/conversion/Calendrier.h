#pragma once

#include <algorithm>

#include "values/calendar/TextesDateHeure.h"
#include "values/conversion/Nombres.h"

// Conversions to dates, times, date-times and durations, and from them to integers, where a date is its day
// number and a time a count of hundredths. Texts are not null. Digits are copied without a look at them.

template <Entier C>
int32_t Convertit(const SDateTexte& date, C& cible) {
  int32_t nNumero;
  const int32_t nResultat = nNumeroJourTexte(date.szTexte, nNumero);
  return std::max(nResultat, Coupe(nNumero, cible));
}
template <Entier C>
int32_t Convertit(const SHeureTexte& heure, C& cible) {
  return Coupe(nHeureTexteEnCentiemes(heure.szTexte), cible);
}

int32_t Convertit(int32_t nNumeroJour, SDateTexte& cible);
int32_t Convertit(const char* pszTexte, SDateTexte& cible);
int32_t Convertit(std::string_view octets, SDateTexte& cible);
int32_t Convertit(const SDateHeure& stSource, SDateTexte& cible);

int32_t Convertit(int32_t nCentiemes, SHeureTexte& cible);
int32_t Convertit(const char* pszTexte, SHeureTexte& cible);
int32_t Convertit(std::string_view octets, SHeureTexte& cible);
int32_t Convertit(const SDateHeure& stSource, SHeureTexte& cible);

int32_t Convertit(int32_t nZero, SDateHeure& cible);
int32_t Convertit(const char* pszTexte, SDateHeure& cible);
int32_t Convertit(std::string_view octets, SDateHeure& cible);
int32_t Convertit(const SDateTexte& date, SDateHeure& cible);
int32_t Convertit(const SHeureTexte& heure, SDateHeure& cible);

inline int32_t Convertit(Entier auto nMillisecondes, SDuree& cible) {
  cible.nValeur = static_cast<int64_t>(nMillisecondes);
  return CR_OK;
}
inline int32_t Convertit(double fMillisecondes, SDuree& cible) {
  return Convertit(fMillisecondes, cible.nValeur);
}
int32_t Convertit(const char* pszTexte, SDuree& cible);
int32_t Convertit(std::string_view octets, SDuree& cible);
