#include "values/numbers/EntierLarge.h"

#include <bit>

namespace {

/// The compiler would call a library routine for 64 bits by 32. The high word is below the divisor.
uint32_t nQuotient(uint32_t nHaut, uint32_t nBas, uint32_t nDiviseur, uint32_t& nReste) {
  uint32_t n;
  asm("divl %4" : "=a"(n), "=d"(nReste) : "0"(nBas), "1"(nHaut), "rm"(nDiviseur) : "cc");
  return n;
}

/// Both words of a number shifted left by less than 32, the high one of the result.
uint32_t nDecale(uint32_t nHaut, uint32_t nBas, int nBits) {
  return static_cast<uint32_t>((uint64_t{nHaut} << 32 | nBas) << nBits >> 32);
}

/// Takes nFacteur times the divisor off the words; true when it was too much.
bool bRetranche(uint32_t* pMots, const uint32_t* pDiviseur, int nMots, uint32_t nFacteur) {
  uint64_t nProduit = 0;
  uint64_t n = 0;
  for (int i = 0; i <= nMots; ++i) {
    if (i < nMots) nProduit += uint64_t{pDiviseur[i]} * nFacteur;
    n = uint64_t{pMots[i]} - static_cast<uint32_t>(nProduit) - (n >> 63);
    pMots[i] = static_cast<uint32_t>(n);
    nProduit >>= 32;
  }
  return n >> 63;
}

void Rajoute(uint32_t* pMots, const uint32_t* pDiviseur, int nMots) {
  uint64_t n = 0;
  for (int i = 0; i < nMots; ++i) {
    n += uint64_t{pMots[i]} + pDiviseur[i];
    pMots[i] = static_cast<uint32_t>(n);
    n >>= 32;
  }
  pMots[nMots] += static_cast<uint32_t>(n);
}

}  // namespace

uint32_t DivisePetit(uint32_t* pDividende, int nMots, uint32_t nDiviseur) {
  uint32_t nReste = 0;
  while (nMots > 0 && pDividende[nMots - 1] == 0) --nMots;
  for (int i = nMots - 1; i >= 0; --i) pDividende[i] = nQuotient(nReste, pDividende[i], nDiviseur, nReste);
  return nReste;
}

/// Long division in base 2^32 (Knuth, algorithm D).
Entier128 DiviseGrand(uint32_t* pDividende, int nMots, const Entier128& diviseur) {
  const int nDiviseur = diviseur.nMotsUtiles();
  if (nDiviseur == 1) return DivisePetit(pDividende, nMots, diviseur.tabMots[0]);
  while (nMots > 0 && pDividende[nMots - 1] == 0) --nMots;

  // With the divisor's top bit set, a quotient digit guessed from the top words is at most 2 too high.
  const int nBits = std::countl_zero(diviseur.tabMots[nDiviseur - 1]);
  uint32_t tabDiviseur[4];
  for (int i = 0; i < nDiviseur; ++i) {
    tabDiviseur[i] = nDecale(diviseur.tabMots[i], i ? diviseur.tabMots[i - 1] : 0, nBits);
  }
  const uint32_t nTete = tabDiviseur[nDiviseur - 1];
  const uint32_t nSuivant = tabDiviseur[nDiviseur - 2];
  uint32_t tabReste[9] = {};
  for (int i = 0; i <= nMots; ++i) {
    tabReste[i] = nDecale(i < nMots ? pDividende[i] : 0, i ? pDividende[i - 1] : 0, nBits);
  }

  for (int i = nMots - 1; i > nMots - nDiviseur && i >= 0; --i) pDividende[i] = 0;
  for (int i = nMots - nDiviseur; i >= 0; --i) {
    uint32_t* const pReste = tabReste + i;
    uint32_t nChiffre = 0xFFFFFFFF;
    if (pReste[nDiviseur] < nTete) {
      uint32_t nReste;
      nChiffre = nQuotient(pReste[nDiviseur], pReste[nDiviseur - 1], nTete, nReste);
      while (uint64_t{nChiffre} * nSuivant > (uint64_t{nReste} << 32 | pReste[nDiviseur - 2])) {
        --nChiffre;
        nReste += nTete;
        if (nReste < nTete) break;
      }
    }
    if (nChiffre && bRetranche(pReste, tabDiviseur, nDiviseur, nChiffre)) {
      do {
        --nChiffre;
        Rajoute(pReste, tabDiviseur, nDiviseur);
      } while (pReste[nDiviseur] >> 31);
    }
    pDividende[i] = nChiffre;
  }

  Entier128 reste;
  for (int i = 0; i < nDiviseur; ++i) {
    reste.tabMots[i] = static_cast<uint32_t>((uint64_t{tabReste[i + 1]} << 32 | tabReste[i]) >> nBits);
  }
  return reste;
}
