#include "values/numbers/EntierLarge.h"

namespace {

/// The compiler would call a library routine for 64 bits by 32. The high word is below the divisor.
uint32_t nQuotient(uint32_t nHaut, uint32_t nBas, uint32_t nDiviseur, uint32_t& nReste) {
  uint32_t n;
  asm("divl %4" : "=a"(n), "=d"(nReste) : "0"(nBas), "1"(nHaut), "rm"(nDiviseur) : "cc");
  return n;
}

/// The high word of both, shifted left by less than 32 bits.
uint32_t nDecale(uint32_t nHaut, uint32_t nBas, int nBits) {
  return nHaut << nBits | nBas >> 1 >> (31 - nBits);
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
  const int nUtiles = diviseur.nMotsUtiles();
  while (nMots > 0 && pDividende[nMots - 1] == 0) --nMots;

  // Both are shifted until the divisor fills its four words: a digit guessed from the top words is then at
  // most 2 too high. Each digit works on five words of the remainder, and takes its multiple of the divisor
  // off by adding as much of the divisor's opposite.
  const int nVides = 4 - nUtiles;
  const int nBits = std::countl_zero(diviseur.tabMots[nUtiles - 1]);
  Entier128 decale;
  uint32_t tabReste[11] = {};
  uint32_t nDessous = 0;
  for (int i = 0; i < nUtiles; ++i) {
    decale.tabMots[nVides + i] = nDecale(diviseur.tabMots[i], nDessous, nBits);
    nDessous = diviseur.tabMots[i];
  }
  const Entier128 oppose = -decale;
  nDessous = 0;
  for (int i = 0; i < nMots; ++i) {
    tabReste[nVides + i] = nDecale(pDividende[i], nDessous, nBits);
    nDessous = pDividende[i];
    pDividende[i] = 0;
  }
  tabReste[nVides + nMots] = nDecale(0, nDessous, nBits);

  for (int i = nMots - nUtiles; i >= 0; --i) {
    uint32_t* const pReste = tabReste + i;
    uint32_t nChiffre = 0xFFFFFFFF;
    if (pReste[4] < decale.tabMots[3]) {
      uint32_t nReste;
      nChiffre = nQuotient(pReste[4], pReste[3], decale.tabMots[3], nReste);
      while (uint64_t{nChiffre} * decale.tabMots[2] > (uint64_t{nReste} << 32 | pReste[2])) {
        --nChiffre;
        nReste += decale.tabMots[3];
        if (nReste < decale.tabMots[3]) break;
      }
    }
    if (nChiffre == 0) continue;
    pReste[4] += nAjouteProduit(pReste, oppose, nChiffre) - nChiffre;
    while (pReste[4] != 0) {  // negative: the digit was too high
      --nChiffre;
      pReste[4] += nAjouteProduit(pReste, decale, 1);
    }
    pDividende[i] = nChiffre;
  }

  Entier128 reste;
  for (int i = 0; i < nUtiles; ++i) {
    const uint32_t* const pMot = tabReste + nVides + i;
    reste.tabMots[i] = pMot[0] >> nBits | pMot[1] << 1 << (31 - nBits);
  }
  return reste;
}
