// Reading and writing of numerics.

#include "platform/formats.h"
#include "values/numbers/Mantisse.h"

namespace {

/// Writes a text from its end into a buffer that may be too short.
class TexteArriere {
 public:
  // Needs nTaille of at least 1, because the last byte takes the NUL.
  TexteArriere(char* pszTampon, int32_t nTaille)
      : m_pDebut(pszTampon), m_pFin(pszTampon + nTaille - 1), m_pTexte(m_pFin) {
    *m_pFin = 0;
  }

  // Once the buffer is full, further characters are dropped and only noted. As writing runs
  // backwards, the end of the text is what remains.
  void Ecrit(char c) {
    if (m_pTexte == m_pDebut) {
      m_bTropLong = true;
    } else {
      *--m_pTexte = c;
    }
  }
  // Pads on the left up to a total length. The test of m_bTropLong ends the loop in a full buffer,
  // where the length no longer grows.
  void Complete(int32_t nLongueur, char c) {
    while (this->nLongueur() < nLongueur && !m_bTropLong) Ecrit(c);
  }
  int32_t nLongueur() const { return m_pFin - m_pTexte; }

  /// Moves the text to the start of the buffer, with spaces up to a width; true when it has room.
  bool bTermine(int32_t nLargeur) {
    const int32_t nTexte = nLongueur();
    const int32_t nPlace = m_pFin - m_pDebut;
    // Source and target may overlap.
    memmove(m_pDebut, m_pTexte, nTexte);
    const int32_t nTotal = std::clamp(nLargeur, nTexte, nPlace);
    memset(m_pDebut + nTexte, ' ', nTotal - nTexte);
    m_pDebut[nTotal] = 0;
    return !m_bTropLong && nLargeur <= nPlace;
  }

 private:
  char* const m_pDebut;
  char* const m_pFin;
  // First character written so far; the text runs from here to m_pFin.
  char* m_pTexte;
  bool m_bTropLong = false;
};

/// The decimal digits of a magnitude, at least one.
std::string_view Chiffres(Entier128 magnitude, char (&tabTampon)[40]) {
  // 39 digits are the most a 128-bit number has. The returned view points into the caller's array,
  // which must outlive it.
  char* const pFin = std::end(tabTampon);
  char* p = pFin;
  do {
    uint32_t nBloc = magnitude.Divise(1000000000);
    // Blocks below the highest one are written with all nine digits, zeros included: 1000000005
    // gives "000000005", then "1".
    const bool bDernier = magnitude.bNul();
    for (int i = 0; i < 9 && (nBloc || !bDernier); ++i, nBloc /= 10)
      *--p = static_cast<char>('0' + nBloc % 10);
  } while (!magnitude.bNul());
  if (p == pFin) *--p = '0';
  return {p, pFin};
}

/// A signed integer in base 8 or 16: a negative one has the digits of its two's complement.
void EcritBase(TexteArriere& texte, const Entier128& n, uint32_t nBase, bool bMajuscules) {
  const char* const pszChiffres = bMajuscules ? "0123456789ABCDEF" : "0123456789abcdef";
  const bool bNegatif = n.bNegatif();
  // For a negative n this is its bitwise complement, which is not negative, so each digit can be
  // turned back as nBase - 1 - digit. The loop goes on until the leading digit shows the sign:
  // -200 leaves 199, giving 8, then 3, then f, hence "f38".
  Entier128 reste = bNegatif ? -n - 1 : n;
  uint32_t nChiffre;
  do {
    nChiffre = reste.Divise(nBase);
    if (bNegatif) nChiffre = nBase - 1 - nChiffre;
    texte.Ecrit(pszChiffres[nChiffre]);
  } while (!reste.bNul() || (bNegatif && nChiffre < nBase / 2));
}

void EcritExposant(TexteArriere& texte, std::string_view chiffres, int32_t nEchelle, int32_t nZeros,
                   char cLettre) {
  // 1234 at scale 2 has exponent 4 - 1 - 2 = 1 and reads 1.234e+01. With at most 39 digits and
  // scale 38, two exponent digits suffice.
  const int32_t nExposant = chiffres == "0" ? 0 : static_cast<int32_t>(chiffres.size()) - 1 - nEchelle;
  const uint32_t n = std::abs(nExposant);
  texte.Ecrit(static_cast<char>('0' + n % 10));
  texte.Ecrit(static_cast<char>('0' + n / 10));
  texte.Ecrit(nExposant < 0 ? '-' : '+');
  texte.Ecrit(cLettre);
  // Complete takes a total length, hence the current one is added.
  texte.Complete(texte.nLongueur() + nZeros, '0');
  for (size_t i = chiffres.size(); i-- > 1;) texte.Ecrit(chiffres[i]);
  if (chiffres.size() > 1 || nZeros) texte.Ecrit('.');
  texte.Ecrit(chiffres[0]);
}

void EcritDecimal(TexteArriere& texte, std::string_view chiffres, int32_t nEchelle, int32_t nZeros,
                  bool bGroupes) {
  // Runs on an empty text, so the total length is the number of zeros. Everything here is written
  // from right to left, beginning with the last decimal.
  texte.Complete(nZeros, '0');
  for (int32_t i = 0; i < nEchelle; ++i) {
    // Zeros stand in once the digits run out: 5 at scale 3 gives "0.005".
    texte.Ecrit(chiffres.empty() ? '0' : chiffres.back());
    if (!chiffres.empty()) chiffres.remove_suffix(1);
  }
  if (nEchelle || nZeros) texte.Ecrit('.');
  if (chiffres.empty()) texte.Ecrit('0');
  for (int32_t i = 0; !chiffres.empty(); ++i, chiffres.remove_suffix(1)) {
    if (bGroupes && i && i % 3 == 0) texte.Ecrit(' ');
    texte.Ecrit(chiffres.back());
  }
}

}  // namespace

int32_t CNumerique::nFormate(char* pszTampon, const SFormatNumerique& stFormat, int32_t nTaille) const {
  if (nTaille < 1) return SN_DEPASSEMENT;
  const char cForme = platform::to_lower(stFormat.cConversion);
  const bool bMajuscules = cForme != stFormat.cConversion;
  const bool bBase = cForme == 'x' || cForme == 'o';
  const bool bGauche = stFormat.wDrapeaux & SFormatNumerique::GAUCHE;
  const bool bNegatif = m_nMantisse.bNegatif();

  CNumerique n = *this;
  int32_t nStatut = 0;
  int32_t nZeros = 0;
  if (bBase || cForme == 'd') {
    // Decimals go toward minus infinity here, so -1.5 is written as -2.
    nStatut = n.nSetEchelle(0);
  } else if (stFormat.nPrecision >= 0) {
    // The precision counts decimals of the value, in the e form too: 1234.5 with precision 0 gives
    // 1.235e+03.
    nStatut = n.nReduitEchelle(stFormat.nPrecision, 0);
    // Decimals asked for beyond the scale: 1.5 with precision 3 needs two zeros. The cap avoids
    // padding far past the buffer.
    nZeros = std::min(stFormat.nPrecision - n.m_nEchelle, nTaille);
  }

  TexteArriere texte(pszTampon, nTaille);
  char cSigne = 0;
  if (bBase) {
    EcritBase(texte, n.m_nMantisse, cForme == 'x' ? 16 : 8, bMajuscules);
    // Widens a negative number with its sign digit, as no minus is written in these bases.
    if (bNegatif) texte.Complete(stFormat.nLargeur, cForme == 'o' ? '7' : bMajuscules ? 'F' : 'f');
  } else {
    char tabTampon[40];
    const std::string_view chiffres = Chiffres(n.m_nMantisse.Magnitude(), tabTampon);
    if (cForme == 'e') {
      EcritExposant(texte, chiffres, n.m_nEchelle, nZeros, stFormat.cConversion);
    } else {
      EcritDecimal(texte, chiffres, n.m_nEchelle, nZeros, stFormat.wDrapeaux & SFormatNumerique::GROUPES);
    }
    cSigne = bNegatif ? '-' : stFormat.wDrapeaux & SFormatNumerique::PLUS ? '+' : 0;
  }
  if (!bGauche && stFormat.wDrapeaux & SFormatNumerique::ZEROS) {
    // Leaves one place for the sign, which goes in front of the zeros: -5 in width 4 gives "-005".
    texte.Complete(stFormat.nLargeur - (cSigne != 0), '0');
  }
  if (cSigne) texte.Ecrit(cSigne);
  if (!bGauche) texte.Complete(stFormat.nLargeur, ' ');
  return texte.bTermine(bGauche ? stFormat.nLargeur : 0) ? nStatut : SN_DEPASSEMENT;
}

namespace {

template <class C>
void SauteEspaces(const C*& p) {
  while (*p == ' ') ++p;
}

template <class C>
bool bLitSigne(const C*& p) {  // true for "-"
  SauteEspaces(p);
  const bool bMoins = *p == '-';
  if (bMoins || *p == '+') ++p;
  SauteEspaces(p);
  return bMoins;
}

template <class C>
bool bChiffre(C c) {
  return c >= '0' && c <= '9';
}

/// The exponent behind a number, 0 without one.
template <class C>
int32_t nLitExposant(const C* p) {
  constexpr int32_t kPlusGrand = 100000000;  // far beyond any that leaves digits
  SauteEspaces(p);
  if (*p != 'e' && *p != 'E' && *p != 'd' && *p != 'D') return 0;
  const bool bMoins = bLitSigne(++p);
  int32_t n = 0;
  // The cap also keeps n * 10 + 9 within 32 bits, however many digits follow.
  for (; bChiffre(*p); ++p) n = std::min(n * 10 + (*p - '0'), kPlusGrand);
  return bMoins ? -n : n;
}

}  // namespace

template <class C>
int32_t CNumerique::nSetTexte(const C* p) {
  m_nMantisse = {};
  int32_t nStatut = 0;
  int32_t nChiffres = 0;
  int32_t nDecimales = 0;
  bool bDecimales = false;
  bool bPlein = false;
  const bool bMoins = bLitSigne(p);
  for (;; ++p) {
    if (!bDecimales && (*p == '.' || *p == ',')) {
      bDecimales = true;
      continue;
    }
    if (!bChiffre(*p)) break;
    ++nChiffres;
    const uint32_t nChiffre = *p - '0';
    Entier128 suivante = m_nMantisse;
    // Digits gather as a magnitude, so reaching the sign bit counts as overflow too.
    const bool bDeborde = suivante.MultiplieAjoute(10, nChiffre) || suivante.bNegatif();
    if (bDecimales && (bPlein || bDeborde)) {  // decimals without room are dropped
      // Once one decimal is dropped, the later ones must go as well, even a 0 that would fit, or
      // they would land in the wrong place.
      bPlein = true;
      if (nChiffre) nStatut |= SN_ARRONDI;
      continue;
    }
    if (bDeborde) nStatut |= SN_DEPASSEMENT;
    m_nMantisse = suivante;
    nDecimales += bDecimales;
  }

  // The exponent moves the point: "1.5e3" has mantissa 15 and 1 - 3 = -2 decimals, so it becomes
  // 1500 with four digits.
  nDecimales -= nLitExposant(p);
  if (nDecimales < 0) {
    nChiffres -= nDecimales;
    // The factor stops at 10^38, which would hide a greater exponent; 0 is exempt, as it stays 0.
    if (nDecimales < -kPrecisionMax && !bEstNul()) nStatut |= SN_DEPASSEMENT;
    nStatut |= nAgrandit(m_nMantisse, std::min(-nDecimales, kPrecisionMax));
  } else if (nDecimales > kPrecisionMax) {
    // A mantissa has at most 39 digits.
    if (bRetireChiffres(m_nMantisse, std::min(nDecimales - kPrecisionMax, 39))) nStatut |= SN_ARRONDI;
  }
  // nChiffres counts leading zeros and dropped decimals too; SetFormat limits it to 38.
  SetFormat(nChiffres, nDecimales);
  return bMoins ? nStatut | nOppose() : nStatut;
}

int32_t CNumerique::nSetTexteA(const char* pszTexte) {
  return nSetTexte(pszTexte ? pszTexte : "");
}

int32_t CNumerique::nSetTexteW(const char16_t* pwszTexte) {
  return nSetTexte(pwszTexte ? pwszTexte : u"");
}
