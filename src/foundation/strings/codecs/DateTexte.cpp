#include "foundation/strings/codecs/DateTexte.h"

#include "platform/formats.h"

bool bAnneeBissextile(int32_t nAnnee) {
  return nAnnee % 4 == 0 && (nAnnee < 1583 || nAnnee % 100 != 0 || nAnnee % 400 == 0);
}

bool bAnalyseDateAAAAMMJJ(const char* pszTexte, int32_t& nAnnee, int32_t& nMois, int32_t& nJour) {
  if (!pszTexte || strnlen(pszTexte, 9) != 8 || !std::all_of(pszTexte, pszTexte + 8, platform::is_digit)) {
    return false;
  }
  const auto nNombre = [&](int nDebut) { return (pszTexte[nDebut] - '0') * 10 + pszTexte[nDebut + 1] - '0'; };
  nAnnee = nNombre(0) * 100 + nNombre(2);
  nMois = nNombre(4);
  nJour = nNombre(6);
  if (nAnnee < 1 || nMois < 1 || nMois > 12 || nJour < 1) return false;
  if (nAnnee == 1582 && nMois == 10 && nJour >= 5 && nJour <= 14) return false;
  constexpr int tabJours[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
  return nJour <= tabJours[nMois - 1] + (nMois == 2 && bAnneeBissextile(nAnnee));
}
