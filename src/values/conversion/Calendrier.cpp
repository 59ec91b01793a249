/*
 * Makes dates, times, date-times and durations out of numbers, C texts, raw bytes and each other,
 * and answers a result code. A buffer has no end marker, so its first bytes go through a
 * terminated copy and then take the path of a C text. A date or time put into a date-time sets one
 * half of it, so the target must hold a value beforehand.
 */
#include "values/conversion/Calendrier.h"

#include "values/calendar/Duree.h"

namespace {

/// The first bytes of a buffer as a C text.
template <size_t nMaximum>
struct STexteBuffer {
  explicit STexteBuffer(std::string_view octets) { octets.copy(szTexte, nMaximum); }

  char szTexte[nMaximum + 1] = {};
};

// The terminator is left out of the size, so a date takes at most 8 bytes and a time 9; an empty
// buffer is refused before the target is touched.
template <class C>
int32_t ConvertitBuffer(std::string_view octets, C& cible) {
  if (octets.empty()) return CR_OPERATION_REFUSEE;
  return Convertit(STexteBuffer<sizeof cible - 1>(octets).szTexte, cible);
}

}  // namespace

int32_t Convertit(int32_t nNumeroJour, SDateTexte& cible) {
  return nNumeroJourVersDateTexte(nNumeroJour, cible.szTexte);
}
int32_t Convertit(const char* pszTexte, SDateTexte& cible) {
  CopieDateTexte(cible.szTexte, pszTexte);
  return CR_OK;
}
int32_t Convertit(std::string_view octets, SDateTexte& cible) {
  return ConvertitBuffer(octets, cible);
}
int32_t Convertit(const SDateHeure& stSource, SDateTexte& cible) {
  stSource.FormateDateTexte(cible.szTexte);
  return CR_OK;
}

int32_t Convertit(int32_t nCentiemes, SHeureTexte& cible) {
  return nCentiemesVersHeureTexte(nCentiemes, cible.szTexte);
}
int32_t Convertit(const char* pszTexte, SHeureTexte& cible) {
  CopieHeureTexte(cible.szTexte, pszTexte);
  return CR_OK;
}
int32_t Convertit(std::string_view octets, SHeureTexte& cible) {
  return ConvertitBuffer(octets, cible);
}
int32_t Convertit(const SDateHeure& stSource, SHeureTexte& cible) {
  stSource.FormateHeureTexte(cible.szTexte);
  return CR_OK;
}

// Zero gives the empty date-time; other numbers are refused and leave the target as it was.
int32_t Convertit(int32_t nZero, SDateHeure& cible) {
  return nZero == 0 ? cible.nSetTexte("") : CR_TYPES_REFUSES;
}
int32_t Convertit(const char* pszTexte, SDateHeure& cible) {
  return cible.nSetTexte(pszTexte);
}
// 17 bytes are the 8 digits of a date and the 9 of a time.
int32_t Convertit(std::string_view octets, SDateHeure& cible) {
  return cible.nSetTexte(STexteBuffer<17>(octets).szTexte);
}
int32_t Convertit(const SDateTexte& date, SDateHeure& cible) {
  // Kept aside and put back after nSetTexte, so the target's time outlives a new date, also when
  // the text is refused.
  const uint32_t nTemps = cible.nTemps;
  const int32_t nResultat = cible.nSetTexte(date.szTexte);
  cible.nTemps = nTemps;
  return nResultat;
}
int32_t Convertit(const SHeureTexte& heure, SDateHeure& cible) {
  cible.bSetHeureTexte(heure.szTexte);
  return CR_OK;
}

int32_t Convertit(const char* pszTexte, SDuree& cible) {
  return nLitDureeTexte(pszTexte, cible.nValeur);
}
int32_t Convertit(std::string_view octets, SDuree& cible) {
  return Convertit(STexteBuffer<kTailleDureeTexte>(octets).szTexte, cible);
}
