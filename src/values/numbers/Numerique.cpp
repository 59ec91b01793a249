/*
 * Implements the arithmetic, storage forms and sort keys of decimal numbers kept as a 128-bit
 * signed mantissa and a scale. Sums and comparisons first bring both operands to one scale, while
 * products and quotients are formed in 256 bits from magnitudes and cut down by nReduitProduit.
 * When digits find no room, the scale is lowered and the loss is reported in status bits that are
 * ORed along the way. The binary operations finish reading both operands before they write, which
 * is what lets the result be one of them.
 */
#include "values/numbers/Numerique.h"

#include "foundation/strings/codecs/TexteNumerique.h"
#include "values/numbers/Mantisse.h"

namespace {

constexpr int32_t kEchelleMax = CNumerique::kPrecisionMax;

int32_t nTailleMantisse(int32_t nPrecision) {
  // The cap is the size of m_nMantisse, which the copies using this length must not exceed.
  return std::min(nTailleMantisseNumerique(nPrecision), 16);
}

/// Brings a product or quotient of magnitudes down to 128 bits; answers the status.
int32_t nReduitProduit(Entier256& produit, int32_t& nEchelle, int32_t nChiffresMin) {
  // Digits to drop, by the bytes above the low 128 bits.
  constexpr uint8_t tabChiffres[17] = {0, 3, 6, 8, 11, 13, 15, 18, 20, 23, 25, 28, 30, 32, 35, 37, 40};
  const int32_t nBits = produit.nBitsUtiles();
  // The aim is below 128 bits, as the top bit is the sign. At 129 bits the index is 1 and three
  // digits go; at exactly 128 bits one is enough. Factors of at most 2^127 give at most 255 bits,
  // so the index ends at 16.
  int32_t nChiffres = nBits > 128 ? tabChiffres[(nBits - 128) / 8 + 1] : nBits == 128 ? 1 : nChiffresMin;
  // Drops at least what brings the scale down to 38, but no more than the scale, which cannot go
  // below 0. A value still too wide is then an overflow.
  nChiffres = std::min(std::max(nChiffres, nEchelle - kEchelleMax), nEchelle);
  nEchelle -= nChiffres;
  const int32_t nStatut = bRetireChiffres(produit, nChiffres) ? SN_ARRONDI : 0;
  return produit.nBitsUtiles() < 128 ? nStatut : nStatut | SN_DEPASSEMENT;
}

/// A signed value in twice the width.
Entier256 Etend(const Entier128& n) {
  Entier256 large(n);
  // Fills the upper half with the sign, so that 256-bit sums and comparisons see the same value.
  if (n.bNegatif()) std::fill_n(large.tabMots + 4, 4, 0xFFFFFFFF);
  return large;
}

/// Gives two mantissas one scale: the larger one, unless the other value has no room for its digits. Then the
/// larger one drops some.
int32_t nAligne(Entier128& grande, int32_t& nGrandeEchelle, Entier128& petite, int32_t nPetiteEchelle) {
  const Entier128 depart = petite;
  if (nAgrandit(petite, nGrandeEchelle - nPetiteEchelle) == 0) return 0;
  petite = depart;
  // The smaller-scale value may grow by 37 - nChiffresSurs digits. With scales 10 and 0 and
  // nChiffresSurs 30, it grows by 7 and the other value drops 3.
  const int32_t nVoulue = nPetiteEchelle - nChiffresSurs(petite) + 37;
  const int32_t nEchelle = std::min(std::max(nVoulue, nPetiteEchelle), nGrandeEchelle - 1);
  nAgrandit(petite, nEchelle - nPetiteEchelle);
  const int32_t nEnTrop = nGrandeEchelle - nEchelle;
  nGrandeEchelle = nEchelle;
  return nReduit(grande, nEnTrop);
}

}  // namespace

int32_t CNumerique::nGetTailleMantisse() const {
  return m_nPrecision ? nTailleMantisse(m_nPrecision) : 0;
}

void CNumerique::SetMantisse(int32_t nPrecision, int32_t nEchelle, const void* pOctets) {
  if (nPrecision == 0) return LitCompact(pOctets);
  SetFormat(nPrecision, nEchelle);
  m_nMantisse = {};
  if (nPrecision < 0) return;
  const int32_t nTaille = nTailleMantisse(nPrecision);
  // Sets all bits first when the stored top byte is negative; the copy then replaces the low
  // bytes, which leaves the sign extended above them. The order matters.
  if (static_cast<const uint8_t*>(pOctets)[nTaille - 1] >> 7) m_nMantisse = m_nMantisse - 1;
  memcpy(m_nMantisse.tabMots, pOctets, nTaille);
}

void CNumerique::CopieMantisseUtile(void* pOctets) const {
  memcpy(pOctets, &m_nMantisse, nGetTailleMantisse());
}

void CNumerique::CopieMantisse(void* pOctets) const {
  memcpy(pOctets, &m_nMantisse, sizeof m_nMantisse);
}

void CNumerique::EcritCompact(void* pOctets) const {
  auto* const p = static_cast<uint8_t*>(pOctets);
  p[0] = static_cast<uint8_t>(m_nPrecision);
  p[1] = static_cast<uint8_t>(m_nEchelle);
  CopieMantisse(p + 2);
}

void CNumerique::LitCompact(const void* pOctets) {
  const auto* const p = static_cast<const uint8_t*>(pOctets);
  // SetFormat clamps both bytes, so the scale stays a valid index into the powers of ten.
  SetFormat(p[0], p[1]);
  memcpy(&m_nMantisse, p + 2, sizeof m_nMantisse);
}

int32_t CNumerique::nEcritCleTri(void* pOctets) const {
  // Every key is at scale 38, so equal values give equal keys: 1.5 and 1.50 both become 15 x
  // 10^37. Flipping the sign bit puts negative values first, and reversing the bytes puts the most
  // significant one in front, for a bytewise comparison.
  Entier256 cle = Produit(m_nMantisse.Magnitude(), gtabPuissances10[kEchelleMax - m_nEchelle]);
  if (m_nMantisse.bNegatif()) cle = -cle;
  cle.tabMots[7] ^= 0x80000000;
  const auto* const pCle = reinterpret_cast<const uint8_t*>(&cle);
  std::reverse_copy(pCle, pCle + sizeof cle, static_cast<uint8_t*>(pOctets));
  return 0;
}

int32_t CNumerique::nLitCleTri(const void* pOctets) {
  const auto* const p = static_cast<const uint8_t*>(pOctets);
  Entier256 cle;
  std::reverse_copy(p, p + sizeof cle, reinterpret_cast<uint8_t*>(&cle));
  cle.tabMots[7] ^= 0x80000000;
  // The key does not hold the original scale, so the caller must have set the wanted one on this
  // numeric beforehand.
  const int32_t nStatut = nReduit(cle, kEchelleMax - m_nEchelle);
  m_nMantisse = Entier128(cle);
  // Widening the narrowed mantissa again gives back the same number only if no significant bits
  // were cut.
  return cle == Etend(m_nMantisse) ? nStatut : nStatut | SN_DEPASSEMENT;
}

// Converts this numeric itself before copying, so it keeps the exported precision and scale
// afterwards. On overflow neither it nor the buffer changes.
int32_t CNumerique::nExporte(void* pOctets, int32_t nPrecision, int32_t nEchelle) {
  if (nPrecision == 0) return EcritCompact(pOctets), 0;
  const int32_t nStatut = nSetPrecisionEchelle(nPrecision, nEchelle);
  if (!(nStatut & SN_DEPASSEMENT)) memcpy(pOctets, &m_nMantisse, nTailleMantisse(nPrecision));
  return nStatut;
}

int32_t CNumerique::nImporte(const void* pOctets, int32_t nPrecision, int32_t nEchelle) {
  SetMantisse(nPrecision, nEchelle, pOctets);
  return 0;
}

int32_t CNumerique::nSetPrecisionEchelle(int32_t nPrecision, int32_t nEchelle) {
  CNumerique copie = *this;
  int32_t nStatut = copie.nSetEchelle(nEchelle);
  // The limit is in bytes, not digits: a value with more digits than the precision passes while
  // its bytes suffice.
  if (nOctetsUtiles(copie.m_nMantisse) > nTailleMantisse(nPrecision)) nStatut |= SN_DEPASSEMENT;
  if (nStatut & SN_DEPASSEMENT) return nStatut;
  copie.SetFormat(nPrecision, nEchelle);
  *this = copie;
  return nStatut;
}

int32_t CNumerique::nSetEchelle(int32_t nEchelle) {
  nEchelle = std::clamp(nEchelle, 0, kEchelleMax);
  const int32_t nAjout = nEchelle - m_nEchelle;
  const int32_t nStatut = nAjout < 0 ? nReduit(m_nMantisse, -nAjout) : nAgrandit(m_nMantisse, nAjout);
  // The precision rises with the scale if needed: precision 5 set to scale 8 becomes 8.
  SetFormat(m_nPrecision, nEchelle);
  return nStatut;
}

int32_t CNumerique::nReduitEchelle(int32_t nEchelle, int32_t nMode) {
  nEchelle = std::max(nEchelle, 0);
  if (nEchelle >= m_nEchelle) return 0;
  // Drops all but one of the surplus digits, then the last one separately, so that its value can
  // be recovered. For 1.25 at one decimal, 125 becomes 12 and 125 - 120 = 5 rounds up to 13. For
  // -1.25, -125 becomes -13, the digit is again 5, and the result is -12: halves go toward plus
  // infinity.
  int32_t nStatut = nReduit(m_nMantisse, m_nEchelle - nEchelle - 1);
  const uint32_t nAvant = m_nMantisse.tabMots[0];
  nStatut |= nReduit(m_nMantisse, 1);
  const uint32_t nChiffre = nAvant - 10 * m_nMantisse.tabMots[0];
  if ((nMode == 0 && nChiffre >= 5) || (nMode == 2 && nChiffre != 0)) m_nMantisse = m_nMantisse + 1;
  m_nEchelle = nEchelle;
  return nStatut;
}

int32_t CNumerique::nArrondit(int32_t nDecimales) {
  return nReduitEchelle(nDecimales, 0);
}

int32_t CNumerique::nPartieDecimale() {
  m_nMantisse = m_nMantisse.Magnitude();
  // The remainder is the digits behind the point: 1234 at scale 2 leaves 34, so 12.34 becomes
  // 0.34.
  m_nMantisse = m_nMantisse.Divise(gtabPuissances10[m_nEchelle]);
  m_nPrecision = kPrecisionMax;
  return 0;
}

int32_t CNumerique::nOppose() {
  const bool bNegatif = m_nMantisse.bNegatif();
  m_nMantisse = -m_nMantisse;
  // Only -2^127 stays negative when negated, having no positive counterpart.
  return bNegatif && m_nMantisse.bNegatif() ? SN_DEPASSEMENT : 0;
}

int32_t CNumerique::nValeurAbsolue() {
  return m_nMantisse.bNegatif() ? nOppose() : 0;
}

void CNumerique::SetMaximum() {
  m_nMantisse = {};
  // With precision 0 the size is 0 and the value stays 0. Otherwise the bound is that of the
  // bytes, not of the decimal digits.
  const int32_t nTaille = nGetTailleMantisse();
  if (nTaille == 0) return;
  auto* const pOctets = reinterpret_cast<uint8_t*>(&m_nMantisse);
  memset(pOctets, 0xFF, nTaille);
  pOctets[nTaille - 1] = 0x7F;
}

void CNumerique::SetMinimum() {
  SetMaximum();
  // The negated maximum, hence one above the lowest value the bytes could hold.
  m_nMantisse = -m_nMantisse;
}

int32_t CNumerique::nIncremente() {
  const bool bNegatif = m_nMantisse.bNegatif();
  m_nMantisse = m_nMantisse + gtabPuissances10[m_nEchelle];
  // Only a value that was not negative can run over. The sum then reaches the sign bit but is
  // still right as an unsigned number, so dividing it by 10 and lowering the scale by one restores
  // a valid mantissa.
  if (bNegatif || !m_nMantisse.bNegatif()) return 0;
  if (m_nEchelle == 0) return SN_DEPASSEMENT;
  --m_nEchelle;
  return m_nMantisse.Divise(10) ? SN_ARRONDI : 0;
}

int32_t CNumerique::nDecremente() {
  // Computes -(-x + 1): 3 becomes -3, then -2, then 2.
  int32_t nStatut = nOppose();
  nStatut |= nIncremente();
  return nStatut | nOppose();
}

template <bool bRetranche>
int32_t CNumerique::nSomme(const CNumerique& a, const CNumerique& b, CNumerique& resultat) {
  const auto bDeborde = [](const Entier128& x, const Entier128& y, Entier128& somme) {
    somme = bRetranche ? x - y : x + y;
    // Overflow needs addends of the same sign, with that of y flipped for a subtraction, and a sum
    // of the other sign.
    return x.bNegatif() == (y.bNegatif() != bRetranche) && somme.bNegatif() != x.bNegatif();
  };
  Entier128 somme;
  if (a.m_nEchelle == b.m_nEchelle && !bDeborde(a.m_nMantisse, b.m_nMantisse, somme)) {
    resultat.SetFormat(kPrecisionMax, a.m_nEchelle);
    resultat.m_nMantisse = somme;
    return 0;
  }

  Entier128 x = a.m_nMantisse;
  Entier128 y = b.m_nMantisse;
  int32_t nEchelle = std::max(a.m_nEchelle, b.m_nEchelle);
  int32_t nStatut = a.m_nEchelle > b.m_nEchelle ? nAligne(x, nEchelle, y, b.m_nEchelle)
                                                : nAligne(y, nEchelle, x, a.m_nEchelle);
  if (bDeborde(x, y, somme)) {
    if (nEchelle == 0) {
      nStatut |= SN_DEPASSEMENT;
    } else {
      --nEchelle;
      // The sum is formed again in 256 bits, where it is exact; one digit less then brings it back
      // into 128.
      Entier256 large = bRetranche ? Etend(x) - Etend(y) : Etend(x) + Etend(y);
      nStatut |= nReduit(large, 1);
      somme = Entier128(large);
    }
  }
  resultat.SetFormat(kPrecisionMax, nEchelle);
  resultat.m_nMantisse = somme;
  return nStatut;
}

int32_t CNumerique::nAjoute(const CNumerique& a, const CNumerique& b, CNumerique& resultat) {
  return nSomme<false>(a, b, resultat);
}

int32_t CNumerique::nRetranche(const CNumerique& a, const CNumerique& b, CNumerique& resultat) {
  return nSomme<true>(a, b, resultat);
}

int32_t CNumerique::nMultiplie(const CNumerique& a, const CNumerique& b, CNumerique& resultat) {
  if (a.bEstNul() || b.bEstNul()) {
    // The argument is a precision, not a value; the mantissa is 0 by default.
    resultat = CNumerique(0);
    return 0;
  }
  const bool bNegatif = a.m_nMantisse.bNegatif() != b.m_nMantisse.bNegatif();
  Entier256 produit = Produit(a.m_nMantisse.Magnitude(), b.m_nMantisse.Magnitude());
  int32_t nEchelle = a.m_nEchelle + b.m_nEchelle;
  int32_t nStatut = nReduitProduit(produit, nEchelle, 0);
  resultat.SetFormat(kPrecisionMax, nEchelle);
  resultat.m_nMantisse = Entier128(produit);
  if (bNegatif) nStatut |= resultat.nOppose();
  return nStatut;
}

int32_t CNumerique::nDivise(const CNumerique& a, const CNumerique& b, CNumerique& resultat) {
  // Tested before the divisor, so 0 / 0 gives 0 and is not refused.
  if (a.bEstNul()) {
    resultat = CNumerique(0);
    return 0;
  }
  if (b.bEstNul()) return SN_REFUS;
  const bool bNegatif = a.m_nMantisse.bNegatif() != b.m_nMantisse.bNegatif();
  // The factor 10^38 supplies the decimals and is added to the scale below. For 1 / 3 the quotient
  // has 38 threes at scale 38, of which nReduitProduit drops one.
  Entier256 quotient = Produit(a.m_nMantisse.Magnitude(), gtabPuissances10[kEchelleMax]);
  const bool bReste = !quotient.Divise(b.m_nMantisse.Magnitude()).bNul();
  int32_t nEchelle = a.m_nEchelle - b.m_nEchelle + kEchelleMax;
  int32_t nStatut = nReduitProduit(quotient, nEchelle, 1) | (bReste ? SN_ARRONDI : 0);
  resultat.SetFormat(kPrecisionMax, nEchelle);
  resultat.m_nMantisse = Entier128(quotient);
  if (bNegatif) {
    nStatut |= resultat.nOppose();
    // Toward minus infinity. A division that comes out even is only cut, like a product.
    if (bReste) resultat.m_nMantisse = resultat.m_nMantisse - 1;
  }
  return nStatut;
}

int32_t CNumerique::nReste(const CNumerique& a, const CNumerique& b, CNumerique& resultat) {
  if (a.bEstNul()) {
    resultat = CNumerique(0);
    return 0;
  }
  const bool bNegatif = a.m_nMantisse.bNegatif();
  Entier128 dividende = a.m_nMantisse.Magnitude();
  Entier128 diviseur = b.m_nMantisse.Magnitude();
  const bool bPerteA = bRetireChiffres(dividende, a.m_nEchelle);
  const bool bPerteB = bRetireChiffres(diviseur, b.m_nEchelle);
  // Tested after the decimals are gone, so a divisor such as 0.5 is refused as well. 7.9 and 2.5
  // leave 7 and 2, with remainder 1.
  if (diviseur.bNul()) return SN_REFUS;
  resultat.SetFormat(kPrecisionMax, 0);
  resultat.m_nMantisse = dividende.Divise(diviseur);
  if (bNegatif) resultat.m_nMantisse = -resultat.m_nMantisse;
  return bPerteA || bPerteB ? SN_ARRONDI : 0;
}

int32_t CNumerique::nCompare(const CNumerique& a, const CNumerique& b) {
  const bool bNegatif = a.m_nMantisse.bNegatif();
  if (bNegatif != b.m_nMantisse.bNegatif()) return bNegatif ? -1 : 1;
  Entier128 x = a.m_nMantisse;
  Entier128 y = b.m_nMantisse;
  const int32_t nCommune = std::max(a.m_nEchelle, b.m_nEchelle);
  const int nPlusLoin = bNegatif ? -1 : 1;
  // A mantissa that cannot grow to the common scale lies farther from zero than the other, which
  // fits at that scale. It is the greater one if positive, the smaller one if negative.
  if (nAgrandit(x, nCommune - a.m_nEchelle) != 0) return nPlusLoin;
  if (nAgrandit(y, nCommune - b.m_nEchelle) != 0) return -nPlusLoin;
  const std::strong_ordering ordre = x <=> y;
  return (ordre > 0) - (ordre < 0);
}
