/*
 * Splits millisecond durations into a sign and parts, joins them again, and writes and reads them
 * as digit texts. SPartiesDuree is the middle step: writing runs from the number through its
 * constructor to digits, while both readers fill its fields and leave the range check to
 * bVersDuree. So a caller's duration is written only after the whole text has been read. Only the
 * milliseconds to hours have fixed widths, so positions are counted from the end of the text.
 */
#include "values/calendar/Duree.h"

#include <charconv>

#include "foundation/errors/Messages.h"
#include "kovalin/codes.h"
#include "platform/formats.h"
#include "values/calendar/TextesDateHeure.h"

namespace {

/// The letter that stands for a part in display masks.
char cLettreMasque(uint32_t nMessage, char cDefaut) {
  char szLettre[5];
  return nCopieMessage(nMessage, szLettre, sizeof szLettre) ? szLettre[0] : cDefaut;
}

}  // namespace

SPartiesDuree::SPartiesDuree(int64_t nDuree) : bNegative(nDuree < 0) {
  // Negated as unsigned, because the lowest int64_t has no positive counterpart there; its
  // magnitude, 2^63, fits here.
  uint64_t n = bNegative ? -static_cast<uint64_t>(nDuree) : nDuree;
  // Each call leaves the quotient for the next larger unit, so the calls must run from
  // milliseconds to hours. 93784005 gives 5 ms, 4 s, 3 min and 2 h and leaves 1 day.
  const auto nPartie = [&n](uint32_t nNombre) {
    const uint64_t nReste = n % nNombre;
    n /= nNombre;
    return nReste;
  };
  nMillisecondes = nPartie(1000);
  nSecondes = nPartie(60);
  nMinutes = nPartie(60);
  nHeures = nPartie(24);
  nJours = n;
}

bool SPartiesDuree::bVersDuree(int64_t& nDuree) const {
  uint64_t n = nJours;
  const auto bAjoute = [&n](uint32_t nFacteur, uint64_t nPartie) {
    return !__builtin_mul_overflow(n, nFacteur, &n) && !__builtin_add_overflow(n, nPartie, &n);
  };
  // Multiplies up from days to milliseconds and stops at an overflow. A negative magnitude may
  // exceed INT64_MAX by one, which the lowest value needs.
  if (!bAjoute(24, nHeures) || !bAjoute(60, nMinutes) || !bAjoute(60, nSecondes) ||
      !bAjoute(1000, nMillisecondes) || n > uint64_t{INT64_MAX} + bNegative) {
    return false;
  }
  nDuree = static_cast<int64_t>(bNegative ? -n : n);
  return true;
}

void FormateDureeTexte(int64_t nDuree, char* pszTexte) {
  const SPartiesDuree st(nDuree);
  if (st.bNegative) *pszTexte++ = '-';
  // to_chars writes no NUL; the calls below end the text nine characters further on. The days have
  // at most 12 digits, so sign, days, nine digits and NUL take 23 of the 24 bytes.
  pszTexte = std::to_chars(pszTexte, pszTexte + kTailleDureeTexte, st.nJours).ptr;
  FormateNombre(2, st.nHeures, 0, pszTexte, 9);
  FormateNombre(2, st.nMinutes, 2, pszTexte, 9);
  FormateNombre(2, st.nSecondes, 4, pszTexte, 9);
  FormateNombre(3, st.nMillisecondes, 6, pszTexte, 9);
}

int32_t nLitDureeTexte(const char* pszTexte, int64_t& nDuree) {
  SPartiesDuree st;
  st.bNegative = *pszTexte == '-';
  if (*pszTexte == '-' || *pszTexte == '+') ++pszTexte;
  const int32_t nJours = static_cast<int32_t>(strlen(pszTexte)) - 9;  // digits of the days
  if (nJours < 1) return CR_DUREE_TROP_COURTE;
  if (std::from_chars(pszTexte, pszTexte + nJours, st.nJours).ec == std::errc::result_out_of_range) {
    return CR_DUREE_TROP_COURTE;
  }
  st.nHeures = nExtraitNombre(2, pszTexte, nJours);
  st.nMinutes = nExtraitNombre(2, pszTexte, nJours + 2);
  st.nSecondes = nExtraitNombre(2, pszTexte, nJours + 4);
  st.nMillisecondes = nExtraitNombre(3, pszTexte, nJours + 6);
  return st.bVersDuree(nDuree) ? CR_OK : CR_DUREE_TROP_COURTE;
}

int32_t nLitDureeMasque(int64_t& nDuree, const char* pszTexte, const char* pszMasque) {
  const char cJours = cLettreMasque(28577, 'J');
  const char cHeures = cLettreMasque(28578, 'H');
  const char cMinutes = cLettreMasque(28579, 'M');
  const char cSecondes = cLettreMasque(28580, 'S');
  const char cMillisecondes = cLettreMasque(28581, 'L');

  // Both are read from their ends; these are the characters left.
  size_t nMasque = strlen(pszMasque);
  size_t nTexte = strlen(pszTexte);
  const auto bLit = [&](char cLettre, size_t nChiffres, uint32_t nFacteur, uint64_t& nPartie) {
    if (nMasque < nChiffres || nTexte < nChiffres) return false;
    const char* const pMotif = pszMasque + nMasque - nChiffres;
    if (std::count(pMotif, pMotif + nChiffres, cLettre) != static_cast<ptrdiff_t>(nChiffres)) return false;
    nMasque -= nChiffres;
    nTexte -= nChiffres;
    nPartie = nExtraitNombre(nChiffres, pszTexte, nTexte) * nFacteur;
    return true;
  };

  SPartiesDuree st;
  while (nMasque > 0) {
    // The longest run is tried first, or LLL would be read as three single digits. A lone L counts
    // tenths: 5 becomes 500 ms. |= makes every call, so one round can take a whole "HHMMSSLLL".
    bool bLu = bLit(cMillisecondes, 3, 1, st.nMillisecondes);
    bLu |= bLit(cMillisecondes, 2, 10, st.nMillisecondes);
    bLu |= bLit(cMillisecondes, 1, 100, st.nMillisecondes);
    bLu |= bLit(cSecondes, 2, 1, st.nSecondes);
    bLu |= bLit(cMinutes, 2, 1, st.nMinutes);
    bLu |= bLit(cHeures, 2, 1, st.nHeures);
    const char c = nMasque > 0 ? pszMasque[nMasque - 1] : 0;
    if (c == cJours) {
      const char* const pFin = pszTexte + nTexte;
      while (nTexte > 0 && platform::is_digit(pszTexte[nTexte - 1])) --nTexte;
      st.nJours = 0;
      // 19 digits always fit in 64 unsigned bits; bVersDuree then refuses a count that is too
      // large.
      std::from_chars(pszTexte + nTexte, std::min(pFin, pszTexte + nTexte + 19), st.nJours);
      --nMasque;
    } else if (c == '+') {
      --nMasque;
      if (nTexte > 0 && pszTexte[nTexte - 1] == '-') {
        st.bNegative = true;
        --nTexte;
      }
    } else if (!bLu) {
      // A separator, or a letter that could not be read, drops one character on both sides. This
      // keeps mask and text aligned and makes the loop end.
      --nMasque;
      if (nTexte > 0) --nTexte;
    }
  }
  return st.bVersDuree(nDuree) ? CR_OK : CR_DUREE_TROP_COURTE;
}
