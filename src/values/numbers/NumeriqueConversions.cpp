// Numerics from and to integers, reals and currency.

#include "values/numbers/Mantisse.h"
#include "values/numbers/Monetaire.h"

namespace {

constexpr int32_t kDecimalesMonetaire = 6;

uint64_t nMagnitude(int64_t n) {
  // Negated as unsigned, since -INT64_MIN does not fit int64_t.
  return n < 0 ? -static_cast<uint64_t>(n) : n;
}

}  // namespace

int32_t CNumerique::nSetNonSigne64(uint64_t nValeur) {
  m_nMantisse = nValeur;
  // The integer takes on the current scale: 5 at scale 2 is stored as 500.
  return nAgrandit(m_nMantisse, m_nEchelle);
}

int32_t CNumerique::nSetEntier64(int64_t nValeur) {
  const int32_t nStatut = nSetNonSigne64(nMagnitude(nValeur));
  return nValeur < 0 ? nStatut | nOppose() : nStatut;
}

int32_t CNumerique::nDepuisNonSigne64(uint64_t nValeur) {
  m_nMantisse = nValeur;
  SetFormat(1 + nChiffresSurs(m_nMantisse), 0);
  return 0;
}

int32_t CNumerique::nDepuisEntier64(int64_t nValeur) {
  m_nMantisse = nMagnitude(nValeur);
  if (nValeur < 0) m_nMantisse = -m_nMantisse;
  SetFormat(1 + nChiffresSurs(m_nMantisse), 0);
  return 0;
}

int32_t CNumerique::nVersNonSigne64(uint64_t& nValeur) const {
  // A refusal leaves nValeur unwritten, so callers must test for it before they read the value. On
  // overflow the low 64 bits are stored.
  if (m_nMantisse.bNegatif()) return SN_REFUS;
  Entier128 n = m_nMantisse;
  const int32_t nStatut = nReduit(n, m_nEchelle);
  nValeur = n.nBas64();
  return n.nMotsUtiles() > 2 ? nStatut | SN_DEPASSEMENT : nStatut;
}

int32_t CNumerique::nVersNonSigne32(uint32_t& nValeur) const {
  uint64_t n;
  const int32_t nStatut = nVersNonSigne64(n);
  // n has no value after a refusal.
  if (nStatut & SN_REFUS) return nStatut;
  nValeur = static_cast<uint32_t>(n);
  return n == nValeur ? nStatut : nStatut | SN_DEPASSEMENT;
}

int32_t CNumerique::nVersEntier64(int64_t& nValeur) const {
  const bool bNegatif = m_nMantisse.bNegatif();
  // Cutting the magnitude rounds toward zero: -1.9 gives -1, where nReduit on the signed mantissa
  // would give -2.
  Entier128 n = m_nMantisse.Magnitude();
  const int32_t nStatut = bRetireChiffres(n, m_nEchelle) ? SN_ARRONDI : 0;
  // The bound is 2^63 for negative values and 2^63 - 1 for the others.
  const bool bTient = n <= Entier128((uint64_t{1} << 63) - !bNegatif);
  nValeur = static_cast<int64_t>(bNegatif ? -n.nBas64() : n.nBas64());
  return bTient ? nStatut : nStatut | SN_DEPASSEMENT;
}

int32_t CNumerique::nVersEntier32(int32_t& nValeur) const {
  int64_t n;
  const int32_t nStatut = nVersEntier64(n);
  nValeur = static_cast<int32_t>(n);
  return n == nValeur ? nStatut : nStatut | SN_DEPASSEMENT;
}

int32_t CNumerique::nVersReel8(double& fValeur) const {
  constexpr double tabPuissances[9] = {1e0, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8};
  const Entier128 magnitude = m_nMantisse.Magnitude();
  double f = 0;
  // Joins the four words from the highest down, in base 2^32.
  for (int i = 3; i >= 0; --i) f = f * 4294967296.0 + magnitude.tabMots[i];
  int32_t nEchelle = m_nEchelle;
  // Scale 38 takes four steps of 10^-9 and leaves a division by 100.
  for (; nEchelle >= 9; nEchelle -= 9) f *= 1e-9;
  f /= tabPuissances[nEchelle];
  fValeur = m_nMantisse.bNegatif() ? -f : f;
  // Reported even when the real is exact.
  return SN_ARRONDI;
}

int32_t CNumerique::nVersReel4(float& fValeur) const {
  double f;
  const int32_t nStatut = nVersReel8(f);
  fValeur = static_cast<float>(f);
  return nStatut;
}

int32_t CNumerique::nVersDecimal96(uint32_t& nBas, uint32_t& nMilieu, uint32_t& nHaut, int32_t& bNegatif,
                                   uint8_t& nEchelle) const {
  const Entier128 magnitude = m_nMantisse.Magnitude();
  nBas = magnitude.tabMots[0];
  nMilieu = magnitude.tabMots[1];
  nHaut = magnitude.tabMots[2];
  bNegatif = m_nMantisse.bNegatif();
  nEchelle = static_cast<uint8_t>(m_nEchelle);
  // The three words are filled in any case; a fourth one in use means that they are not the whole
  // value.
  return magnitude.tabMots[3] ? SN_DEPASSEMENT : 0;
}

int32_t CNumerique::nVersMonetaire(SMonetaire& stValeur) const {
  CNumerique copie = *this;
  // Works on a copy, as the scale change alters the mantissa. Surplus decimals go toward minus
  // infinity: -1.0000001 becomes -1.000001.
  int32_t nStatut = copie.nSetEchelle(kDecimalesMonetaire);
  stValeur.nBas = copie.m_nMantisse.nBas64();
  stValeur.nHaut = static_cast<int16_t>(copie.m_nMantisse.tabMots[2]);
  // Measuring the magnitude also rules out -2^79, which SMonetaire does not admit. The low 80 bits
  // have been stored by then, even on overflow.
  if (copie.m_nMantisse.Magnitude().nBitsUtiles() > 79) nStatut |= SN_DEPASSEMENT;
  return nStatut;
}
