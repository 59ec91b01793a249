/*
 * Sets, shifts, compares and subtracts dates with a time in milliseconds of the day. Arithmetic on
 * days goes through a continuous day number in which 1 is 1 January 1800: bNumeroJour makes it
 * from the parts and bSetNumeroJour turns it back. Both use the Julian calendar up to 4 October
 * 1582 and the Gregorian one from 15 October, which is the very next number. The setters fit the
 * day to the month, so the order in which parts are set matters.
 */
#include "values/calendar/DateHeure.h"

#include "foundation/strings/codecs/DateTexte.h"
#include "kovalin/codes.h"
#include "platform/clock.h"

namespace {

constexpr int32_t kAnneeMax = 9999;
constexpr int32_t kDernierNumero = 2994988;
// One more than the number of 4 October 1582, -79336, which the Julian formula gives.
constexpr int32_t kPremierGregorien = -79335;  // 15 October 1582

/// Days before each month of a common year.
constexpr int16_t tabJoursAvant[13] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334, 365};

// The leap day counts only from March on. The month must lie between 1 and 12.
int32_t nJoursAvantMois(int32_t nAnnee, int32_t nMois) {
  return tabJoursAvant[nMois - 1] + (nMois > 2 && bAnneeBissextile(nAnnee));
}

/// Day number of the day before 1 January.
int32_t nVeilleAnnee(int32_t nAnnee, bool bGregorien) {
  const int32_t n = nAnnee - 1;
  // The two constants differ so that both calendars meet in 1582 without a gap. For 1800 the
  // Gregorian sum is 656635 + 449 + 4 - 17 - 657071 = 0, so 1 January is day 1.
  return 365 * n + n / 4 + (bGregorien ? n / 400 - n / 100 - 657071 : -657073);
}

/// The ten days that the calendar left out.
bool bSupprime(int32_t nAnnee, int32_t nMois, int32_t nJour) {
  return nAnnee == 1582 && nMois == 10 && nJour > 4 && nJour < 15;
}

/// The day, or the last one before it that the month has. Parts that are 0 or no month limit nothing.
uint8_t nJourExistant(int32_t nAnnee, int32_t nMois, int32_t nJour) {
  // With the year and month known, 31 becomes 30 in April; 5 to 14 October 1582 become 4.
  if (nAnnee && nMois >= 1 && nMois <= 12) nJour = std::min(nJour, nJoursDansMois(nAnnee, nMois));
  return static_cast<uint8_t>(bSupprime(nAnnee, nMois, nJour) ? 4 : nJour);
}

}  // namespace

int32_t nJoursDansMois(int32_t nAnnee, int32_t nMois) {
  if (nMois < 1 || nMois > 12) return 0;
  return tabJoursAvant[nMois] - tabJoursAvant[nMois - 1] + (nMois == 2 && bAnneeBissextile(nAnnee));
}

bool SDateHeure::bDateValide() const {
  // A bad month needs no test of its own: nJoursDansMois gives 0 for it, and no day from 1 up
  // passes.
  return nAnnee >= 1 && nAnnee <= kAnneeMax && nJour >= 1 && nJour <= nJoursDansMois(nAnnee, nMois) &&
         !bSupprime(nAnnee, nMois, nJour);
}

bool SDateHeure::bSetAnnee(int32_t nValeur) {
  if (nValeur < 1 || nValeur > kAnneeMax) return false;
  nAnnee = static_cast<uint16_t>(nValeur);
  // 29 February 2024 becomes 28 February when the year is set to 2023. Going back to 2024 does not
  // restore the 29th.
  nJour = nJourExistant(nAnnee, nMois, nJour);
  return true;
}

bool SDateHeure::bSetMois(int32_t nValeur) {
  if (nValeur < 1 || nValeur > 12) return false;
  nMois = static_cast<uint8_t>(nValeur);
  nJour = nJourExistant(nAnnee, nMois, nJour);
  return true;
}

bool SDateHeure::bSetJour(int32_t nValeur) {
  if (nValeur < 1 || nValeur > 31) return false;
  // A day that the month lacks is lowered and still counts as success; only values outside 1 to 31
  // are refused.
  nJour = nJourExistant(nAnnee, nMois, nValeur);
  return true;
}

/// Replaces the part of the time that counts nUnite milliseconds and has nNombre values.
bool SDateHeure::bSetPartie(int32_t nValeur, uint32_t nUnite, uint32_t nNombre) {
  if (nValeur < 0 || static_cast<uint32_t>(nValeur) >= nNombre) return false;
  nTemps %= kMillisecondesJour;
  const uint32_t nAncienne = nTemps / nUnite % nNombre;
  // The subtraction may wrap, but unsigned arithmetic still ends on the right sum. Setting minute
  // 5 in 10:30, which is 37800000, adds (5 - 30) * 60000 and gives 36300000, or 10:05.
  nTemps += (nValeur - nAncienne) * nUnite;
  return true;
}

bool SDateHeure::bSetHeure(int32_t nValeur) {
  return bSetPartie(nValeur, 3600000, 24);
}

bool SDateHeure::bSetMinute(int32_t nValeur) {
  return bSetPartie(nValeur, 60000, 60);
}

bool SDateHeure::bSetSeconde(int32_t nValeur) {
  return bSetPartie(nValeur, 1000, 60);
}

bool SDateHeure::bSetMilliseconde(int32_t nValeur) {
  return bSetPartie(nValeur, 1, 1000);
}

bool SDateHeure::bSetSystemTime(const platform::Time& stTemps) {
  // Year and month go before the day, which is fitted to them: setting 31 March over a date in
  // February would otherwise lose days. The &= operators do not short-circuit, so a refused part
  // does not keep the later ones from being set.
  bool bTout = bSetAnnee(stTemps.year);
  bTout &= bSetMois(stTemps.month);
  bTout &= bSetJour(stTemps.day);
  bTout &= bSetHeure(stTemps.hour);
  bTout &= bSetMinute(stTemps.minute);
  bTout &= bSetSeconde(stTemps.second);
  return bSetMilliseconde(stTemps.millisecond) && bTout;
}

void SDateHeure::SetMaintenant() {
  bSetSystemTime(platform::local_time());
}

void SDateHeure::SetMaintenantUTC() {
  bSetSystemTime(platform::universal_time());
}

bool SDateHeure::bAjouteAnnees(int32_t nNombre) {
  const int64_t nNouvelle = int64_t{nAnnee} + nNombre;
  if (nAnnee < 1 || nAnnee > kAnneeMax || nMois > 12 || nNouvelle < 1 || nNouvelle > kAnneeMax) return false;
  return bSetAnnee(static_cast<int32_t>(nNouvelle));
}

bool SDateHeure::bAjouteMois(int32_t nNombre) {
  if (nMois < 1 || nMois > 12 || nAnnee < 1 || nAnnee > kAnneeMax) return false;
  const int64_t nTotal = int64_t{nAnnee} * 12 + nMois - 1 + nNombre;  // months since the year 0
  // 12 stands for January of year 1, and 120000 would be January of year 10000.
  if (nTotal < 12 || nTotal >= (kAnneeMax + 1) * 12) return false;
  // The year is stored directly so that the day is fitted once, to the final month. 29 February
  // 2024 plus 13 months gives 29 March 2025; bSetAnnee would have cut the day to 28 on the way.
  nAnnee = static_cast<uint16_t>(nTotal / 12);
  return bSetMois(static_cast<int32_t>(nTotal % 12) + 1);
}

bool SDateHeure::bAjouteJours(int64_t nNombre) {
  // An empty date stays empty and counts as success, so a time alone can pass midnight.
  if (bDateVide()) return true;
  int32_t nNumero;
  return nNombre == static_cast<int32_t>(nNombre) && bNumeroJour(nNumero) &&
         bSetNumeroJour(nNumero + nNombre);
}

bool SDateHeure::bAjouteMillisecondes(int64_t nNombre) {
  int64_t nJours = nNombre / kMillisecondesJour;
  int64_t nNouveau = nTemps + nNombre % kMillisecondesJour;
  nJours += nNouveau / kMillisecondesJour;
  nNouveau %= kMillisecondesJour;
  // The remainder keeps the sign of the dividend, so going back may leave it negative. Taking 2000
  // from a time of 1000 gives -1000, which becomes 86399000 on the previous day.
  if (nNouveau < 0) {
    nNouveau += kMillisecondesJour;
    --nJours;
  }
  // The days come first: if they are refused, the time has not changed either.
  if (nJours != 0 && !bAjouteJours(nJours)) return false;
  nTemps = static_cast<uint32_t>(nNouveau);
  return true;
}

bool SDateHeure::bNumeroJour(int32_t& nNumero) const {
  if (!bDateValide()) return false;
  // The dropped days are already excluded as invalid, so a day above 4 in that October is 15 or
  // later.
  const bool bGregorien = nAnnee > 1582 || (nAnnee == 1582 && (nMois > 10 || (nMois == 10 && nJour > 4)));
  nNumero = nVeilleAnnee(nAnnee, bGregorien) + nJoursAvantMois(nAnnee, nMois) + nJour;
  return true;
}

bool SDateHeure::bSetNumeroJour(int64_t nNumero) {
  // The lowest number accepted is -657072, 1 January of year 1. A refused number leaves the date
  // as it was.
  if (nNumero > kDernierNumero || nNumero <= nVeilleAnnee(1, false)) return false;
  const bool bGregorien = nNumero >= kPremierGregorien;
  const int32_t n = static_cast<int32_t>(nNumero);
  // 400 Gregorian years have 146097 days. Day 1 gives 1799 + 2 = 1801, and the loop steps down to
  // 1800, the first year whose eve lies before the day.
  int32_t nNouvelle = (n + 657072) * 400 / 146097 + 2;  // at most two too high
  while (nVeilleAnnee(nNouvelle, bGregorien) >= n) --nNouvelle;
  const int32_t nJourAnnee = n - nVeilleAnnee(nNouvelle, bGregorien);
  // The guess is the right month or the one before it. Day 60 of a common year gives 2; 59 days
  // precede March, so the month becomes 3 and the day 1.
  int32_t nNouveau = nJourAnnee / 32 + 1;
  if (nNouveau < 12 && nJoursAvantMois(nNouvelle, nNouveau + 1) < nJourAnnee) ++nNouveau;
  nAnnee = static_cast<uint16_t>(nNouvelle);
  nMois = static_cast<uint8_t>(nNouveau);
  nJour = static_cast<uint8_t>(nJourAnnee - nJoursAvantMois(nNouvelle, nNouveau));
  return true;
}

int32_t SDateHeure::nCompare(const SDateHeure& a, const SDateHeure& b) {
  // Packs year, month, day and time into one number, the weightiest part highest, so a single
  // comparison decides. Invalid dates can be compared too.
  const auto nCle = [](const SDateHeure& st) {
    return uint64_t{st.nAnnee} << 48 | uint64_t{st.nMois} << 40 | uint64_t{st.nJour} << 32 | st.nTemps;
  };
  const uint64_t nA = nCle(a);
  const uint64_t nB = nCle(b);
  return (nA > nB) - (nA < nB);
}

int32_t SDateHeure::nDifference(const SDateHeure& a, const SDateHeure& b, int64_t& nDuree) {
  int32_t nA, nB;
  if (!a.bNumeroJour(nA) || !b.bNumeroJour(nB)) return CR_DATE_INVALIDE;
  // From 23:00 to 01:00 on the next day this is 86400000 + 3600000 - 82800000 = 7200000, two
  // hours. An invalid date leaves nDuree untouched.
  nDuree = (nA - nB) * kMillisecondesJour + a.nTemps - b.nTemps;
  return CR_OK;
}
