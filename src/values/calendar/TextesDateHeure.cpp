/*
 * Turns dates and times between digit texts, SDateHeure records and plain numbers. Nearly
 * everything rests on nExtraitNombre and FormateNombre, which read and write one fixed-width field
 * at a given position. Functions that change a text read it into a record, let the record do the
 * calendar work and write the digits back only on success. Reading checks no range, so refusals
 * come from the record's operations or from an explicit test.
 */
#include "values/calendar/TextesDateHeure.h"

#include "kovalin/codes.h"
#include "platform/clock.h"
#include "platform/formats.h"

namespace {

constexpr int32_t kLongueurDate = 8;
constexpr int32_t kLongueurHeure = 9;

/// Runs an operation of the record on a date text.
template <class Operation>
bool bModifieDateTexte(char* pszDate, Operation operation) {
  SDateHeure st;
  st.nSetTexte(pszDate);
  if (!operation(st)) return false;
  // An empty date is not written back, so an empty text stays empty instead of becoming
  // "00000000".
  if (!st.bDateVide()) st.FormateDateTexte(pszDate);
  return true;
}

}  // namespace

int32_t nExtraitNombre(int32_t nChiffres, const char* pszTexte, int32_t nPosition, bool bCoupe) {
  // strnlen stops at the NUL, so a position beyond the end gives zero or less here and the answer
  // is 0 without touching the characters there.
  const int32_t nPresents = static_cast<int32_t>(strnlen(pszTexte, nPosition + nChiffres)) - nPosition;
  if (nPresents <= 0 || (nPresents < nChiffres && !bCoupe)) return 0;
  const char* p = pszTexte + nPosition;
  const char* const pFin = p + nPresents;
  while (p < pFin && platform::is_blank(*p)) ++p;
  int32_t n = 0;
  for (; p < pFin && platform::is_digit(*p); ++p) n = n * 10 + (*p - '0');
  // Runs only for a field cut short with bCoupe: "5" read as three digits becomes 500.
  for (int32_t i = nPresents; i < nChiffres; ++i) n *= 10;
  return n;
}

void FormateNombre(int32_t nChiffres, uint32_t nValeur, int32_t nPosition, char* pszTexte,
                   int32_t nLongueur) {
  // The NUL goes to the end of the whole text, not of this field, so parts can be written one
  // after the other in the same buffer.
  pszTexte[nLongueur] = 0;
  if (nPosition + nChiffres > nLongueur) {
    std::fill(pszTexte + std::min(nPosition, nLongueur), pszTexte + nLongueur, '0');
    return;
  }
  // Filled from the right: short numbers get leading zeros, and digits beyond the width are lost,
  // so 123 in two places becomes "23".
  for (int32_t i = nPosition + nChiffres; i-- > nPosition; nValeur /= 10) {
    pszTexte[i] = static_cast<char>('0' + nValeur % 10);
  }
}

void SDateHeure::FormateDateTexte(char* pszTexte) const {
  FormateNombre(4, nAnnee, 0, pszTexte, kLongueurDate);
  FormateNombre(2, nMois, 4, pszTexte, kLongueurDate);
  FormateNombre(2, nJour, 6, pszTexte, kLongueurDate);
}

void SDateHeure::FormateHeureTexte(char* pszTexte) const {
  FormateNombre(2, nTemps / 3600000, 0, pszTexte, kLongueurHeure);
  FormateNombre(2, nTemps / 60000 % 60, 2, pszTexte, kLongueurHeure);
  FormateNombre(2, nTemps / 1000 % 60, 4, pszTexte, kLongueurHeure);
  FormateNombre(3, nTemps % 1000, 6, pszTexte, kLongueurHeure);
}

void SDateHeure::FormateTexte(char* pszTexte) const {
  FormateDateTexte(pszTexte);
  // The first digit of the time replaces the NUL that ended the date, so the date has to be
  // written first.
  FormateHeureTexte(pszTexte + kLongueurDate);
}

int32_t SDateHeure::nSetTexte(const char* pszTexte) {
  nJour = static_cast<uint8_t>(nExtraitNombre(2, pszTexte, 6));
  nMois = static_cast<uint8_t>(nExtraitNombre(2, pszTexte, 4));
  nAnnee = static_cast<uint16_t>(nExtraitNombre(4, pszTexte, 0));
  nTemps = 0;
  if (strnlen(pszTexte, kLongueurDate + 1) > kLongueurDate) bSetHeureTexte(pszTexte + kLongueurDate);
  return CR_OK;
}

bool SDateHeure::bSetHeureTexte(const char* pszTexte) {
  // Hours, minutes and seconds count only with both characters present, while milliseconds may be
  // cut short: "2359595" is 23:59:59.500. Even 99 in each field stays within 32 bits.
  const int32_t nSecondes = (nExtraitNombre(2, pszTexte, 0) * 60 + nExtraitNombre(2, pszTexte, 2)) * 60 +
                            nExtraitNombre(2, pszTexte, 4);
  nTemps = nSecondes * 1000 + nExtraitNombre(3, pszTexte, 6, true);
  return true;
}

bool bSetAnneeDateTexte(int32_t nValeur, char* pszDate) {
  return bModifieDateTexte(pszDate, [=](SDateHeure& st) { return st.bSetAnnee(nValeur); });
}

bool bSetMoisDateTexte(int32_t nValeur, char* pszDate) {
  return bModifieDateTexte(pszDate, [=](SDateHeure& st) { return st.bSetMois(nValeur); });
}

bool bSetJourDateTexte(int32_t nValeur, char* pszDate) {
  return bModifieDateTexte(pszDate, [=](SDateHeure& st) { return st.bSetJour(nValeur); });
}

bool bAjouteAnneesDateTexte(char* pszDate, int32_t nNombre) {
  return bModifieDateTexte(pszDate, [=](SDateHeure& st) { return st.bAjouteAnnees(nNombre); });
}

bool bAjouteMoisDateTexte(char* pszDate, int32_t nNombre) {
  return bModifieDateTexte(pszDate, [=](SDateHeure& st) { return st.bAjouteMois(nNombre); });
}

bool bAjouteJoursDateTexte(char* pszDate, int64_t nNombre) {
  return bModifieDateTexte(pszDate, [=](SDateHeure& st) { return st.bAjouteJours(nNombre); });
}

bool nAjouteMillisecondesHeureTexte(char* pszHeure, int64_t nNombre, int32_t nLongueur) {
  nLongueur = std::min(nLongueur, kLongueurHeure);
  char szHeure[kLongueurHeure + 1];
  // The sum is made on a full time in a local buffer, and only the first nLongueur characters go
  // back. With length 4, "1200" plus 30000 ms is therefore still "1200": repeated small additions
  // do not add up.
  CopieHeureTexte(szHeure, pszHeure, nLongueur);
  // Tested here because bSetHeureTexte takes any digits. Three digits of milliseconds cannot be
  // out of range.
  if (nExtraitNombre(2, szHeure, 0) > 23 || nExtraitNombre(2, szHeure, 2) > 59 ||
      nExtraitNombre(2, szHeure, 4) > 59) {
    return false;
  }
  SDateHeure st;
  st.bSetHeureTexte(szHeure);
  st.bAjouteMillisecondes(nNombre);
  st.FormateHeureTexte(szHeure);
  CopieHeureTexte(pszHeure, szHeure, nLongueur);
  return true;
}

int32_t nNumeroJourTexte(const char* pszDate, int32_t& nNumero) {
  SDateHeure st;
  st.nSetTexte(pszDate);
  // Set first, so that the caller finds 0 when the date is refused.
  nNumero = 0;
  return st.bNumeroJour(nNumero) ? CR_OK : CR_DATE_INVALIDE;
}

int32_t nNumeroJourVersDateTexte(int32_t nNumero, char* pszDate) {
  SDateHeure st;
  if (!st.bSetNumeroJour(nNumero)) return CR_DATE_INVALIDE;
  st.FormateDateTexte(pszDate);
  return CR_OK;
}

int32_t nHeureTexteEnCentiemes(const char* pszHeure) {
  SDateHeure st;
  st.bSetHeureTexte(pszHeure);
  return static_cast<int32_t>(st.nTemps / 10);
}

int32_t nCentiemesVersHeureTexte(int32_t nCentiemes, char* pszHeure) {
  if (nCentiemes < 0) return CR_CENTIEMES_NEGATIFS;
  SDateHeure st;
  // Whole days drop out: 8640001 hundredths become 10 ms, "000000010". The constant makes the
  // arithmetic 64-bit.
  st.nTemps = nCentiemes % (kMillisecondesJour / 10) * 10;
  st.FormateHeureTexte(pszHeure);
  return CR_OK;
}

void DateDuJourTexte(char* pszDate) {
  SDateHeure st;
  st.SetMaintenant();
  st.FormateDateTexte(pszDate);
}

void HeureCouranteTexte(char* pszHeure) {
  FormateHeureSystemTime(platform::local_time(), pszHeure);
}

void FormateHeureSystemTime(const platform::Time& stTemps, char* pszHeure) {
  SDateHeure st;
  // The record starts at zero, so a part that is out of range is written as zeros.
  st.bSetSystemTime(stTemps);
  st.FormateHeureTexte(pszHeure);
}

void CopieDateTexte(char* pszDate, const char* pszTexte, int32_t nLongueur) {
  const size_t nTexte = strnlen(pszTexte, std::min(nLongueur, kLongueurDate));
  memmove(pszDate, pszTexte, nTexte);
  // Fills up to nine bytes whatever nLongueur is, so the target needs room for all nine.
  memset(pszDate + nTexte, 0, kLongueurDate + 1 - nTexte);
}

void CopieHeureTexte(char* pszHeure, const char* pszTexte, int32_t nLongueur) {
  nLongueur = std::min(nLongueur, kLongueurHeure);
  const size_t nTexte = strnlen(pszTexte, nLongueur);
  memmove(pszHeure, pszTexte, nTexte);
  memset(pszHeure + nTexte, '0', nLongueur - nTexte);
  pszHeure[nLongueur] = 0;
}

int32_t nCompareTexte(const char* pszA, const char* pszB) {
  if (!*pszA || !*pszB) return (*pszA != 0) - (*pszB != 0);
  // Only the shorter length is compared, so "20240229" equals "20240229120000000". This is no
  // sorting order for mixed lengths: "2024" equals both "20240101" and "20241231", which differ
  // from each other.
  const int n = strncmp(pszA, pszB, std::min(strlen(pszA), strlen(pszB)));
  return (n > 0) - (n < 0);
}

int32_t nCompareDateHeureTexte(const SDateHeure& a, const char* pszB) {
  char szA[18];
  // An empty record gives 17 zeros, not an empty text, and so is above an empty pszB.
  a.FormateTexte(szA);
  return nCompareTexte(szA, pszB);
}
