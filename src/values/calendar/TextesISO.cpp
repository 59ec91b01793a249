/*
 * Converts dates, times and durations between their ISO 8601 texts and the digit texts, records
 * and millisecond counts used elsewhere. Dates and times are moved field by field between fixed
 * positions, and the separators in the input are mostly not looked at. Durations go through
 * SPartiesDuree and are parsed strictly, unit by unit. Both directions share the helpers for
 * fractions of a second.
 */
#include "values/calendar/TextesISO.h"

#include <charconv>

#include "platform/formats.h"
#include "values/calendar/Duree.h"
#include "values/calendar/TextesDateHeure.h"

namespace {

/// Ends a text with a point and the milliseconds, without zeros at the end; with nothing for 0.
char* pAjouteFraction(char* p, uint32_t nMillisecondes) {
  if (nMillisecondes) {
    *p = '.';
    // 50 becomes ".050" and then ".05". The answer points at the NUL, so a caller can go on
    // writing there.
    FormateNombre(3, nMillisecondes, 1, p, 4);
    p += 4;
    while (p[-1] == '0') --p;
  }
  *p = 0;
  return p;
}

/// Up to three digits as milliseconds; the others are passed over.
uint32_t nLitFraction(const char*& p) {
  uint32_t n = 0;
  // The weight falls from 100 to 0 after three digits, so "5" is 500 and "1234" is 123, without
  // rounding. p ends behind the last digit, where the caller looks on.
  for (uint32_t nRang = 100; platform::is_digit(*p); ++p, nRang /= 10) n += (*p - '0') * nRang;
  return n;
}

}  // namespace

void FormateDateISO(char* pszISO, const char* pszDate) {
  // Any length but 8 gives "0000-00-00", also a text that holds a date and a time.
  if (strnlen(pszDate, 9) != 8) pszDate = "00000000";
  memcpy(pszISO, pszDate, 4);
  pszISO[4] = '-';
  memcpy(pszISO + 5, pszDate + 4, 2);
  pszISO[7] = '-';
  memcpy(pszISO + 8, pszDate + 6, 2);
  pszISO[10] = 0;
}

void FormateHeureISO(char* pszISO, const char* pszHeure) {
  const size_t nLongueur = strnlen(pszHeure, 9);
  for (size_t i = 0; i < 6; i += 2) {
    memcpy(pszISO, nLongueur >= i + 2 ? pszHeure + i : "00", 2);
    pszISO[2] = ':';
    pszISO += 3;
  }
  // Steps back onto the colon behind the seconds, which the point or the NUL replaces. "2359"
  // gives "23:59:00".
  pAjouteFraction(pszISO - 1, nExtraitNombre(3, pszHeure, 6, true));
}

void LitHeureISO(const char* pszISO, char* pszHeure, int32_t nLongueur) {
  char szHeure[10];
  for (int32_t i = 0; i < 3; ++i) FormateNombre(2, nExtraitNombre(2, pszISO, 3 * i), 2 * i, szHeure, 9);
  // The length is tested first, so that position 9 is at worst the NUL.
  const char* pFraction = strnlen(pszISO, 9) == 9 && pszISO[8] == '.' ? pszISO + 9 : "";
  FormateNombre(3, nLitFraction(pFraction), 6, szHeure, 9);
  CopieHeureTexte(pszHeure, szHeure, nLongueur);
}

void FormateDateHeureISO(char* pszISO, const SDateHeure& stDateHeure) {
  char szTexte[18];
  stDateHeure.FormateDateTexte(szTexte);
  FormateDateISO(pszISO, szTexte);
  pszISO[10] = 'T';
  stDateHeure.FormateHeureTexte(szTexte);
  FormateHeureISO(pszISO + 11, szTexte);
}

void LitDateHeureISO(const char* pszISO, SDateHeure& stDateHeure) {
  char szTexte[18];
  FormateNombre(4, nExtraitNombre(4, pszISO, 0), 0, szTexte, 8);
  FormateNombre(2, nExtraitNombre(2, pszISO, 5), 4, szTexte, 8);
  FormateNombre(2, nExtraitNombre(2, pszISO, 8), 6, szTexte, 8);
  // A text without a time gives zeros. The nine digits begin on the NUL of the date.
  LitHeureISO(strnlen(pszISO, 11) == 11 ? pszISO + 11 : "", szTexte + 8);
  stDateHeure.nSetTexte(szTexte);
}

void FormateDureeISO(char* pszISO, int64_t nDuree) {
  const SPartiesDuree st(nDuree);
  char* p = pszISO;
  const auto Ecrit = [&p, pszISO](uint64_t n, char cUnite) {
    if (n == 0) return;
    p = std::to_chars(p, pszISO + kTailleTexteISO, n).ptr;
    *p++ = cUnite;
  };
  if (st.bNegative) *p++ = '-';
  *p++ = 'P';
  Ecrit(st.nJours, 'D');
  *p++ = 'T';
  Ecrit(st.nHeures, 'H');
  Ecrit(st.nMinutes, 'M');
  // With a fraction the seconds are written even when they are 0: 500 ms is "PT0.5S".
  if (st.nMillisecondes) {
    p = std::to_chars(p, pszISO + kTailleTexteISO, st.nSecondes).ptr;
    p = pAjouteFraction(p, st.nMillisecondes);
    *p++ = 'S';
  } else {
    Ecrit(st.nSecondes, 'S');
  }
  *p = 0;
}

bool bLitDureeISO(const char* pszISO, int64_t& nDuree) {
  SPartiesDuree st;
  const char* p = pszISO;
  st.bNegative = *p == '-';
  if (st.bNegative) ++p;
  if (*p++ != 'P') return false;
  uint64_t nAnnees = 0;
  uint64_t nMois = 0;
  bool bHeure = false;
  while (*p) {
    if (*p == 'T' && !bHeure) {
      bHeure = true;
      ++p;
      continue;
    }
    uint64_t n = 0;
    const auto [pFin, erreur] = std::from_chars(p, p + strlen(p), n);
    if (erreur == std::errc::result_out_of_range) return false;
    uint64_t* pnPartie = nullptr;
    switch (*pFin) {
      case 'Y':
        pnPartie = bHeure ? nullptr : &nAnnees;
        break;
      case 'M':
        pnPartie = bHeure ? &st.nMinutes : &nMois;
        break;
      case 'D':
        pnPartie = bHeure ? nullptr : &st.nJours;
        break;
      case 'H':
        pnPartie = bHeure ? &st.nHeures : nullptr;
        break;
      case '.':
      case 'S':
        pnPartie = bHeure ? &st.nSecondes : nullptr;
        break;
    }
    // Refuses an unknown unit, one on the wrong side of the T, and a part that already holds a
    // value. M is months before the T and minutes after it.
    if (!pnPartie || *pnPartie) return false;
    *pnPartie = n;
    p = pFin + 1;
    if (*pFin == '.') {
      if (st.nMillisecondes) return false;
      st.nMillisecondes = nLitFraction(p);
      if (*p++ != 'S') return false;
    }
  }
  // Years and months have no fixed length in milliseconds, so they pass only as zero: "P0Y1D" is
  // one day, "P1Y" is refused.
  return nAnnees == 0 && nMois == 0 && st.bVersDuree(nDuree);
}
