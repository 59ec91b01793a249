#include "values/numbers/Numerique.h"

#include "foundation/strings/codecs/TexteNumerique.h"
#include "values/numbers/Mantisse.h"

namespace {

constexpr int32_t kEchelleMax = CNumerique::kPrecisionMax;

int32_t nTailleMantisse(int32_t nPrecision) {
  return std::min(nTailleMantisseNumerique(nPrecision), 16);
}

/// Brings a product or quotient of magnitudes down to 128 bits; answers the status.
int32_t nReduitProduit(Entier256& produit, int32_t& nEchelle, int32_t nChiffresMin) {
  // Digits to drop, by the bytes above the low 128 bits.
  constexpr uint8_t tabChiffres[17] = {0, 3, 6, 8, 11, 13, 15, 18, 20, 23, 25, 28, 30, 32, 35, 37, 40};
  Entier128 haut;
  std::copy_n(produit.tabMots + 4, 4, haut.tabMots);
  int32_t nChiffres = tabChiffres[nOctetsUtiles(haut)];
  if (nChiffres == 0) nChiffres = std::max<int32_t>(nChiffresMin, produit.tabMots[3] >> 31);
  nChiffres = std::min(std::max(nChiffres, nEchelle - kEchelleMax), nEchelle);
  nEchelle -= nChiffres;
  const int32_t nStatut = bRetireChiffres(produit, nChiffres) ? SN_ARRONDI : 0;
  return bTientSur128(produit) ? nStatut : nStatut | SN_DEPASSEMENT;
}

/// A signed value in twice the width.
Entier256 Etend(const Entier128& n) {
  Entier256 large(n);
  if (n.bNegatif()) std::fill_n(large.tabMots + 4, 4, 0xFFFFFFFF);
  return large;
}

/// Gives two mantissas one scale, which is the larger one unless the other value has no room for its digits.
int32_t nAligne(Entier128& grande, int32_t& nGrandeEchelle, Entier128& petite, int32_t nPetiteEchelle) {
  Entier128 agrandie = petite;
  if (nAgrandit(agrandie, nGrandeEchelle - nPetiteEchelle) == 0) {
    petite = agrandie;
    return 0;
  }
  const int32_t nVoulue = nPetiteEchelle - nChiffresSurs(petite) + 37;
  const int32_t nEchelle = std::min(std::max(nVoulue, nPetiteEchelle), nGrandeEchelle - 1);
  const int32_t nStatut = nAgrandit(petite, nEchelle - nPetiteEchelle);
  const int32_t nEnTrop = nGrandeEchelle - nEchelle;
  nGrandeEchelle = nEchelle;
  return nStatut | nReduit(grande, nEnTrop);
}

}  // namespace

void CNumerique::SetFormat(int32_t nPrecision, int32_t nEchelle) {
  m_nEchelle = std::clamp(nEchelle, 0, kEchelleMax);
  m_nPrecision = std::clamp(nPrecision, m_nEchelle, kPrecisionMax);
}

int32_t CNumerique::nGetTailleMantisse() const {
  return m_nPrecision ? nTailleMantisse(m_nPrecision) : 0;
}

void CNumerique::SetMantisse(int32_t nPrecision, int32_t nEchelle, const void* pOctets) {
  if (nPrecision == 0) return LitCompact(pOctets);
  SetFormat(nPrecision, nEchelle);
  m_nMantisse = {};
  if (nPrecision < 0) return;
  const int32_t nTaille = nTailleMantisse(nPrecision);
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
  SetFormat(p[0], p[1]);
  memcpy(&m_nMantisse, p + 2, sizeof m_nMantisse);
}

int32_t CNumerique::nEcritCleTri(void* pOctets) const {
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
  const int32_t nStatut = nReduit(cle, kEchelleMax - m_nEchelle);
  m_nMantisse = Entier128(cle);
  return cle == Etend(m_nMantisse) ? nStatut : nStatut | SN_DEPASSEMENT;
}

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
  SetFormat(m_nPrecision, nEchelle);
  return nStatut;
}

int32_t CNumerique::nReduitEchelle(int32_t nEchelle, int32_t nMode) {
  nEchelle = std::max(nEchelle, 0);
  if (nEchelle >= m_nEchelle) return 0;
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
  m_nMantisse = m_nMantisse.Divise(gtabPuissances10[m_nEchelle]);
  m_nPrecision = kPrecisionMax;
  return 0;
}

int32_t CNumerique::nOppose() {
  const bool bNegatif = m_nMantisse.bNegatif();
  m_nMantisse = -m_nMantisse;
  return bNegatif && m_nMantisse.bNegatif() ? SN_DEPASSEMENT : 0;
}

int32_t CNumerique::nValeurAbsolue() {
  return m_nMantisse.bNegatif() ? nOppose() : 0;
}

void CNumerique::SetMaximum() {
  m_nMantisse = {};
  const int32_t nTaille = nGetTailleMantisse();
  if (nTaille == 0) return;
  auto* const pOctets = reinterpret_cast<uint8_t*>(&m_nMantisse);
  memset(pOctets, 0xFF, nTaille);
  pOctets[nTaille - 1] = 0x7F;
}

void CNumerique::SetMinimum() {
  SetMaximum();
  m_nMantisse = -m_nMantisse;
}

int32_t CNumerique::nIncremente() {
  const bool bNegatif = m_nMantisse.bNegatif();
  m_nMantisse = m_nMantisse + gtabPuissances10[m_nEchelle];
  if (bNegatif || !m_nMantisse.bNegatif()) return 0;
  if (m_nEchelle == 0) return SN_DEPASSEMENT;
  --m_nEchelle;
  return m_nMantisse.Divise(10) ? SN_ARRONDI : 0;
}

int32_t CNumerique::nDecremente() {
  int32_t nStatut = nOppose();
  nStatut |= nIncremente();
  return nStatut | nOppose();
}

namespace {

/// Sum or difference, at the scale that it can keep.
int32_t nSomme(Entier128 a, int32_t nEchelleA, Entier128 b, int32_t nEchelleB, bool bRetranche,
               Entier128& somme, int32_t& nEchelle) {
  int32_t nStatut = 0;
  if (nEchelleA > nEchelleB) {
    nStatut = nAligne(a, nEchelleA, b, nEchelleB);
    nEchelle = nEchelleA;
  } else {
    if (nEchelleA < nEchelleB) nStatut = nAligne(b, nEchelleB, a, nEchelleA);
    nEchelle = nEchelleB;
  }
  somme = bRetranche ? a - b : a + b;
  const bool bMemeSigne = a.bNegatif() == (b.bNegatif() != bRetranche);
  if (bMemeSigne && somme.bNegatif() != a.bNegatif()) nStatut |= SN_DEPASSEMENT;
  if (!(nStatut & SN_DEPASSEMENT) || nEchelle == 0) return nStatut;
  --nEchelle;
  Entier256 large = bRetranche ? Etend(a) - Etend(b) : Etend(a) + Etend(b);
  nStatut = (nStatut & ~SN_DEPASSEMENT) | nReduit(large, 1);
  somme = Entier128(large);
  return nStatut;
}

}  // namespace

int32_t CNumerique::nAjoute(const CNumerique& a, const CNumerique& b, CNumerique& resultat) {
  resultat.m_nPrecision = kPrecisionMax;
  return nSomme(a.m_nMantisse, a.m_nEchelle, b.m_nMantisse, b.m_nEchelle, false, resultat.m_nMantisse,
                resultat.m_nEchelle);
}

int32_t CNumerique::nRetranche(const CNumerique& a, const CNumerique& b, CNumerique& resultat) {
  resultat.m_nPrecision = kPrecisionMax;
  return nSomme(a.m_nMantisse, a.m_nEchelle, b.m_nMantisse, b.m_nEchelle, true, resultat.m_nMantisse,
                resultat.m_nEchelle);
}

int32_t CNumerique::nMultiplie(const CNumerique& a, const CNumerique& b, CNumerique& resultat) {
  if (a.bEstNul() || b.bEstNul()) {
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
  if (a.bEstNul()) {
    resultat = CNumerique(0);
    return 0;
  }
  if (b.bEstNul()) return SN_REFUS;
  const bool bNegatif = a.m_nMantisse.bNegatif() != b.m_nMantisse.bNegatif();
  Entier256 quotient = Produit(a.m_nMantisse.Magnitude(), gtabPuissances10[kEchelleMax]);
  const bool bReste = !quotient.Divise(b.m_nMantisse.Magnitude()).bNul();
  int32_t nEchelle = a.m_nEchelle - b.m_nEchelle + kEchelleMax;
  int32_t nStatut = nReduitProduit(quotient, nEchelle, 1) | (bReste ? SN_ARRONDI : 0);
  resultat.SetFormat(kPrecisionMax, nEchelle);
  resultat.m_nMantisse = Entier128(quotient);
  if (bNegatif) {
    nStatut |= resultat.nOppose();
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
  if (diviseur.bNul()) return SN_REFUS;
  resultat.SetFormat(kPrecisionMax, 0);
  resultat.m_nMantisse = dividende.Divise(diviseur);
  if (bNegatif) resultat.m_nMantisse = -resultat.m_nMantisse;
  return bPerteA || bPerteB ? SN_ARRONDI : 0;
}

int32_t CNumerique::nCompare(const CNumerique& a, const CNumerique& b) {
  const bool bNegatif = a.m_nMantisse.bNegatif();
  if (bNegatif != b.m_nMantisse.bNegatif()) return bNegatif ? -1 : 1;
  std::strong_ordering ordre = std::strong_ordering::equal;
  if (a.m_nEchelle == b.m_nEchelle) {
    ordre = a.m_nMantisse <=> b.m_nMantisse;
  } else {
    const int32_t nCommune = std::max(a.m_nEchelle, b.m_nEchelle);
    ordre = Produit(a.m_nMantisse.Magnitude(), gtabPuissances10[nCommune - a.m_nEchelle]) <=>
            Produit(b.m_nMantisse.Magnitude(), gtabPuissances10[nCommune - b.m_nEchelle]);
    if (bNegatif) ordre = 0 <=> ordre;
  }
  return (ordre > 0) - (ordre < 0);
}
