/*
 * Holds the number conversions that take more than a cast. Reals reach a numeric through their
 * decimal text, which infinities and NaN do not have, so these are refused first.
 */
#include "values/conversion/Nombres.h"

#include <charconv>
#include <cmath>

#include "foundation/strings/codecs/TexteNumerique.h"

int64_t nTronque(double fValeur) {
  if (fValeur >= 0x1p63) return INT64_MAX;
  if (fValeur < -0x1p63) return INT64_MIN;
  return std::isnan(fValeur) ? 0 : static_cast<int64_t>(fValeur);
}

uint64_t nLitNonSigne(const char* pszTexte) {
  const int64_t nValeur = platform::text_to_integer(pszTexte);
  // INT64_MAX may mean that the signed reading hit its ceiling, so the digits are read again as
  // unsigned: "9223372036854775808" gives 2^63.
  if (nValeur != INT64_MAX) return nValeur;
  const char* const pChiffres = strpbrk(pszTexte, "0123456789");
  uint64_t nGrande = UINT64_MAX;  // stays when the text is beyond
  std::from_chars(pChiffres, pChiffres + strspn(pChiffres, "0123456789"), nGrande);
  return nGrande;
}

int32_t Convertit(float fValeur, CNumerique& cible) {
  if (!std::isfinite(fValeur)) return CR_DEPASSEMENT;
  return Convertit(Reel4VersTexte(fValeur).c_str(), cible);
}

int32_t Convertit(double fValeur, CNumerique& cible) {
  if (!std::isfinite(fValeur)) return CR_DEPASSEMENT;
  constexpr int kChiffres = 15;
  char szTexte[kChiffres + 12];
  platform::real_to_text(fValeur, kChiffres, szTexte);
  return Convertit(szTexte, cible);
}

int32_t Convertit(const SMonetaire& stValeur, CNumerique& cible) {
  cible.SetMantisse(23, 6, &stValeur);
  return CR_OK;
}
