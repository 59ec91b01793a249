#include "foundation/strings/codecs/TexteNumerique.h"

#include "platform/formats.h"

namespace {

constexpr char szTropLong[] = "*E*";

void RetireEspacesBords(std::string& s) {
  s.erase(s.find_last_not_of(' ') + 1);
  s.erase(0, s.find_first_not_of(' '));
}

/// Adds one to the last digit before nFin and carries; the number grows by a digit when the carry passes it.
void ArrondiTexteChiffres(std::string& s, size_t nFin) {
  size_t nPremier = nFin;
  for (size_t i = nFin; i-- > 0;) {
    if (!platform::is_digit(s[i])) continue;
    nPremier = i;
    if (s[i] != '9') {
      ++s[i];
      return;
    }
    s[i] = '0';
  }
  s.insert(nPremier, 1, '1');
}

/// Writes the exponent out. False for one beyond any real.
bool bDeplacePoint(std::string& s, const char* pszExposant) {
  constexpr int64_t kExposantMax = 400;
  const int64_t nExposant = platform::text_to_integer(pszExposant);
  if (nExposant < -kExposantMax || nExposant > kExposantMax) return false;
  const int64_t nPremier = s.starts_with('-');
  int64_t nPoint = s.size();
  if (const size_t n = s.find_first_of(".,"); n != s.npos) {
    s.erase(n, 1);
    nPoint = n;
  }
  nPoint += nExposant;
  if (nPoint <= nPremier) {
    s.insert(nPremier, nPremier + 1 - nPoint, '0');
    nPoint = nPremier + 1;
  }
  if (nPoint < static_cast<int64_t>(s.size())) {
    s.insert(nPoint, 1, '.');
  } else {
    s.resize(nPoint, '0');
  }
  return true;
}

void LimiteChiffres(std::string& s, int32_t nChiffres) {
  size_t i = s.find_first_of("123456789");
  for (; i < s.size() && nChiffres > 0; ++i) nChiffres -= platform::is_digit(s[i]);
  const size_t nFin = i;
  const size_t nSuivant = s.find_first_of("0123456789", nFin);
  if (nSuivant >= s.size()) return;
  const bool bArrondi = s[nSuivant] > '4';
  for (i = nSuivant; i < s.size(); ++i) {
    if (platform::is_digit(s[i])) s[i] = '0';
  }
  if (bArrondi) ArrondiTexteChiffres(s, nFin);
}

void RetireZerosFin(std::string& s) {
  s.erase(s.find_last_not_of('0') + 1);
  if (s.ends_with('.') || s.ends_with(',')) s.pop_back();
}

void FixeDecimales(std::string& s, int32_t nDecimales) {
  const size_t nPoint = s.find_first_of(".,");
  if (nDecimales < 0) {
    if (nPoint != s.npos) RetireZerosFin(s);
    return;
  }
  if (nPoint == s.npos) {
    if (nDecimales > 0) s.append(".").append(nDecimales, '0');
    return;
  }
  const size_t nFin = nPoint + 1 + nDecimales;
  const bool bArrondi = nFin < s.size() && s[nFin] > '4';
  s.resize(nFin, '0');
  if (nDecimales == 0) s.pop_back();
  if (bArrondi) ArrondiTexteChiffres(s, s.size());
}

std::string ReelVersTexte(double fValeur, int nChiffresLus) {
  char szTexte[32];
  platform::real_to_text(fValeur, nChiffresLus, szTexte);
  std::string s = szTexte;
  FormateTexteNumerique(s, -1, -1, nChiffresLus - 1, 0, true, true);
  return s;
}

}  // namespace

void FormateTexteNumerique(std::string& sTexte, int32_t nLargeur, int32_t nDecimales, int32_t nChiffres,
                           int32_t nAlignement, bool bDeveloppeExposant, bool bRetireZeros) {
  RetireEspacesBords(sTexte);
  std::string sExposant;
  if (const size_t n = sTexte.find_first_of("eE"); n != sTexte.npos) {
    sExposant = 'e' + sTexte.substr(n + 1);
    sTexte.resize(n);
  }
  if (sTexte.starts_with('+')) sTexte.erase(0, 1);
  if (bDeveloppeExposant && !sExposant.empty()) {
    if (!bDeplacePoint(sTexte, sExposant.c_str() + 1)) {
      sTexte = szTropLong;
      return;
    }
    sExposant.clear();
  }
  if (nChiffres > 0) LimiteChiffres(sTexte, nChiffres);
  FixeDecimales(sTexte, nDecimales);
  if (sTexte.starts_with('-') && sTexte.find_first_not_of("0.,", 1) == sTexte.npos) sTexte.erase(0, 1);
  const bool bExposantReste = !sExposant.empty();
  sTexte += sExposant;
  if (nLargeur >= 0) {
    const size_t nVoulu = nLargeur;
    if (sTexte.size() > nVoulu) {
      sTexte = szTropLong;
    } else if (nAlignement == 1) {
      sTexte.resize(nVoulu, ' ');
    } else if (nAlignement == 0) {
      sTexte.insert(0, nVoulu - sTexte.size(), ' ');
    }
  }
  // The closing zeros of an exponent count.
  if (bRetireZeros && !bExposantReste && sTexte.find('.') != sTexte.npos) RetireZerosFin(sTexte);
}

std::string Reel4VersTexte(float fValeur) {
  return ReelVersTexte(fValeur, 7);
}

std::string Reel8VersTexte(double fValeur) {
  return ReelVersTexte(fValeur, 14);
}

int32_t nTailleMantisseNumerique(int32_t nPrecision) {
  constexpr int8_t tabTailles[] = {18, 1,  1,  2,  2,  3,  3,  4,  4,  4,  5,  5,  6,
                                   6,  6,  7,  7,  8,  8,  9,  9,  9,  10, 10, 11, 11,
                                   11, 12, 12, 13, 13, 13, 14, 14, 15, 15, 16, 16, 16};
  static_assert(std::size(tabTailles) == 39);
  return nPrecision >= 0 && nPrecision < 39 ? tabTailles[nPrecision] : tabTailles[0];
}
