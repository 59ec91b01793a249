/*
 * Does the arithmetic, comparison and conversion of amounts held as an 80-bit two's complement
 * count of millionths. Addition and subtraction work on the two words and end in bPoseMots; the
 * other calculations take 128-bit magnitudes, track the sign apart and end in bPose. Both store
 * only after the range check, so a failed operation leaves its operand untouched. Both also refuse
 * -2^79, so Oppose can negate whatever they store.
 */
#include "values/numbers/Monetaire.h"

#include <charconv>
#include <cmath>

#include "platform/formats.h"

namespace {

constexpr int32_t kDecimales = 6;

// Widening the high word to 64 bits spreads its sign over words 2 and 3: {UINT64_MAX, -1} becomes
// 128 one bits, whose magnitude is 1.
Entier128 Magnitude(const SMonetaire& st) {
  const uint64_t nHaut = static_cast<int64_t>(st.nHaut);
  Entier128 n = uint64_t{st.nBas};
  n.tabMots[2] = static_cast<uint32_t>(nHaut);
  n.tabMots[3] = static_cast<uint32_t>(nHaut >> 32);
  return n.Magnitude();
}

/// False when the magnitude reaches 2^79.
template <int kMots>
bool bPose(SMonetaire& st, const EntierLarge<kMots>& magnitude, bool bNegatif) {
  if (magnitude.nMotsUtiles() > 3 || magnitude.tabMots[2] >> 15) return false;
  st.nBas = magnitude.nBas64();
  st.nHaut = static_cast<int16_t>(magnitude.tabMots[2]);
  if (bNegatif) st.Oppose();
  return true;
}

/// The divisor is not 0.
Entier128 DiviseArrondi(Entier128 dividende, const Entier128& diviseur) {
  // Divise leaves the quotient in dividende and returns the remainder. Ties go up: 5 / 2 gives 2
  // with remainder 1, and 1 + 1 >= 2 makes it 3.
  const Entier128 reste = dividende.Divise(diviseur);
  return reste + reste >= diviseur ? dividende + 1 : dividende;
}

template <class C>
bool bDepuisTexte(SMonetaire& st, const C* p) {
  st = {};
  while (*p == ' ') ++p;
  const bool bMoins = *p == '-';
  if (bMoins || *p == '+') ++p;
  Entier128 magnitude;
  // Decimals still missing from six. At 0 the loop ends, which drops further decimals; what
  // remains scales the digits afterwards: "12.5" gives 125 with 5 missing, hence 12500000.
  int32_t nReste = kDecimales;
  bool bDecimales = false;
  for (;; ++p) {
    if (*p == '.' && !bDecimales) {
      bDecimales = true;
    } else if (*p < '0' || *p > '9' || nReste == 0) {
      break;
    } else {
      magnitude.MultiplieAjoute(10, *p - '0');
      // Stopping at 2^96 keeps the next step, and the final factor of up to 10^6, within 128 bits.
      if (magnitude.tabMots[3]) return false;
      nReste -= bDecimales;
    }
  }
  magnitude.MultiplieAjoute(gtabPuissances10[nReste].tabMots[0]);
  return bPose(st, magnitude, bMoins);
}

}  // namespace

bool SMonetaire::bPoseMots(uint64_t nBasNouveau, int32_t nHautNouveau) {
  if (nHautNouveau > INT16_MAX || nHautNouveau < INT16_MIN) return false;
  if (nHautNouveau == INT16_MIN && nBasNouveau == 0) return false;
  nBas = nBasNouveau;
  nHaut = static_cast<int16_t>(nHautNouveau);
  return true;
}

bool SMonetaire::bAjoute(const SMonetaire& autre) {
  const uint64_t nSomme = nBas + autre.nBas;
  // The low sum is smaller than an operand exactly when it wrapped, which is the carry.
  return bPoseMots(nSomme, nHaut + autre.nHaut + (nSomme < nBas));
}

bool SMonetaire::bSoustrait(const SMonetaire& autre) {
  return bPoseMots(nBas - autre.nBas, nHaut - autre.nHaut - (nBas < autre.nBas));
}

bool SMonetaire::bMultiplie(const SMonetaire& autre) {
  // The product counts millionths of millionths, so one kUnite is divided out; half of it added
  // first rounds: 1500000 x 1 gives 2.
  Entier256 produit = Produit(Magnitude(*this), Magnitude(autre)) + kUnite / 2;
  produit.Divise(kUnite);
  return bPose(*this, produit, bNegatif() != autre.bNegatif());
}

bool SMonetaire::bDivise(const SMonetaire& autre) {
  const Entier128 diviseur = Magnitude(autre);
  if (diviseur.bNul()) return false;
  Entier128 dividende = Magnitude(*this);
  dividende.MultiplieAjoute(kUnite);
  return bPose(*this, DiviseArrondi(dividende, diviseur), bNegatif() != autre.bNegatif());
}

bool SMonetaire::bIncremente() {
  return bAjoute({kUnite, 0});
}

bool SMonetaire::bDecremente() {
  return bSoustrait({kUnite, 0});
}

void SMonetaire::Oppose() {
  // Adding 1 to the complement carries into the high word only when the low word is 0, so this
  // must run before nBas changes.
  nHaut = static_cast<int16_t>(~nHaut + (nBas == 0));
  nBas = -nBas;
}

int32_t SMonetaire::nCompare(const SMonetaire& a, const SMonetaire& b) {
  if (a.nHaut != b.nHaut) return a.nHaut < b.nHaut ? -1 : 1;
  return (a.nBas > b.nBas) - (a.nBas < b.nBas);
}

int32_t SMonetaire::nCompareEntier(const SMonetaire& a, int32_t nEntier) {
  SMonetaire b;
  return b.bDepuisEntier64(nEntier) ? nCompare(a, b) : 0;
}

bool SMonetaire::bDepuisNonSigne64(uint64_t nValeur) {
  Entier128 magnitude = nValeur;
  magnitude.MultiplieAjoute(kUnite);
  if (bPose(*this, magnitude, false)) return true;
  *this = {UINT64_MAX, INT16_MAX};
  return false;
}

bool SMonetaire::bDepuisEntier64(int64_t nValeur) {
  // Negating as unsigned also covers INT64_MIN.
  const bool bTient = bDepuisNonSigne64(nValeur < 0 ? -static_cast<uint64_t>(nValeur) : nValeur);
  if (nValeur < 0) Oppose();
  return bTient;
}

bool SMonetaire::bDepuisReel(double fValeur) {
  *this = {};
  // Written as a negation so that NaN is refused too.
  if (!(std::abs(fValeur) < 0x1p60)) return false;
  // The real is exactly a 53-bit integer times a power of two.
  int nExposant;
  Entier128 magnitude = static_cast<uint64_t>(std::ldexp(std::frexp(std::abs(fValeur), &nExposant), 53));
  magnitude.MultiplieAjoute(kUnite);
  nExposant -= 53;
  // This also keeps the word index below at 2 or less.
  if (nExposant < -75) return true;  // below half a millionth
  Entier128 puissance;
  puissance.tabMots[std::abs(nExposant) / 32] = 1u << std::abs(nExposant) % 32;
  if (nExposant > 0) {
    magnitude.MultiplieAjoute(puissance.tabMots[0]);
  } else {
    magnitude = DiviseArrondi(magnitude, puissance);
  }
  return bPose(*this, magnitude, fValeur < 0);
}

bool SMonetaire::bDepuisTexteA(const char* pszTexte) {
  return bDepuisTexte(*this, pszTexte ? pszTexte : "");
}

bool SMonetaire::bDepuisTexteW(const char16_t* pwszTexte) {
  return bDepuisTexte(*this, pwszTexte ? pwszTexte : u"");
}

int64_t SMonetaire::nVersEntier64() const {
  // 1.999993 becomes 2000000 and gives 2, while 1.999992 gives 1.
  Entier128 magnitude = Magnitude(*this) + 7;
  magnitude.Divise(kUnite);
  const int64_t n = magnitude.nBas64();
  return bNegatif() ? -n : n;
}

int64_t SMonetaire::nVersEntier64Arrondi() const {
  Entier128 magnitude = Magnitude(*this) + kUnite / 2;
  magnitude.Divise(kUnite);
  const int64_t n = magnitude.nBas64();
  return bNegatif() ? -n : n;
}

double SMonetaire::rVersReel() const {
  char szTexte[kTailleTexte];
  return platform::text_to_real(pszVersTexte(szTexte));
}

char* SMonetaire::pszVersTexte(char* pszTampon) const {
  Entier128 magnitude = Magnitude(*this);
  uint32_t nDecimales = magnitude.Divise(kUnite);
  char* p = pszTampon;
  if (bNegatif()) *p++ = '-';
  p = std::to_chars(p, pszTampon + kTailleTexte, magnitude.nBas64()).ptr;
  if (nDecimales) {
    *p = '.';
    int32_t nChiffres = kDecimales;
    for (; nDecimales % 10 == 0; nDecimales /= 10) --nChiffres;
    // Filled from the right, so inner zeros survive: 1.05 has 50000 millionths, cut to 5 with two
    // places, written as "05".
    for (int32_t i = nChiffres; i > 0; --i, nDecimales /= 10) p[i] = static_cast<char>('0' + nDecimales % 10);
    p += nChiffres + 1;
  }
  *p = 0;
  return pszTampon;
}
