#pragma once

#include <cstddef>
#include <cstdint>

namespace platform {
struct Time;
}

constexpr int64_t kMillisecondesJour = 86400000;

int32_t nJoursDansMois(int32_t nAnnee, int32_t nMois);  // 0 when there is no such month

/// A date and a time of day; every field is 0 in the empty one. Lies in place in cells and storage, at any
/// address. Records read from texts may hold anything: operations refuse what is no date.
///
/// The calendar is the Julian one up to 4 October 1582; 15 October is the next day. Day numbers count from 1
/// January 1800 = 1. A day that the month does not have becomes the last one before it.
///
/// Operations that answer false changed nothing.
#pragma pack(push, 1)
struct SDateHeure {
  uint8_t nJour = 0;
  uint8_t nMois = 0;
  uint16_t nAnnee = 0;
  uint32_t nTemps = 0;  // milliseconds since midnight

  void Vide() { *this = {}; }
  bool bDateVide() const { return (nJour | nMois | nAnnee) == 0; }
  bool bDateValide() const;

  bool bSetAnnee(int32_t nValeur);  // 1 to 9999
  bool bSetMois(int32_t nValeur);
  bool bSetJour(int32_t nValeur);
  bool bSetHeure(int32_t nValeur);
  bool bSetMinute(int32_t nValeur);
  bool bSetSeconde(int32_t nValeur);
  bool bSetMilliseconde(int32_t nValeur);
  bool bSetSystemTime(const platform::Time& stTemps);  // takes over each part that is in range
  void SetMaintenant();
  void SetMaintenantUTC();

  bool bAjouteAnnees(int32_t nNombre);
  bool bAjouteMois(int32_t nNombre);
  bool bAjouteJours(int64_t nNombre);          // an empty date stays empty
  bool bAjouteMillisecondes(int64_t nNombre);  // carries whole days into the date

  bool bNumeroJour(int32_t& nNumero) const;
  bool bSetNumeroJour(int64_t nNumero);  // leaves the time

  static int32_t nCompare(const SDateHeure& a, const SDateHeure& b);  // -1, 0, 1
  /// a - b in milliseconds; a CodeResultat.
  [[nodiscard]] static int32_t nDifference(const SDateHeure& a, const SDateHeure& b, int64_t& nDuree);

  // Digit texts of 17, 8 and 9 characters and a NUL. Reading checks no range.
  void FormateTexte(char* pszTexte) const;
  void FormateDateTexte(char* pszTexte) const;
  void FormateHeureTexte(char* pszTexte) const;
  int32_t nSetTexte(const char* pszTexte);    // a date, or a date and a time; answers 0
  bool bSetHeureTexte(const char* pszTexte);  // answers true

 private:
  bool bSetPartie(int32_t nValeur, uint32_t nUnite, uint32_t nNombre);
};
#pragma pack(pop)
static_assert(sizeof(SDateHeure) == 8 && offsetof(SDateHeure, nAnnee) == 2 &&
              offsetof(SDateHeure, nTemps) == 4);
