#include "foundation/serialisation/Brouilleur.h"

#include <algorithm>
#include <cstring>
#include <numeric>
#include <string>

namespace {

// Fixed for good: stored files depend on them.
constexpr uint8_t kEtatInitial[CXBrouilleur::kTailleEtat] = {0x3D, 0xA6, 0x51, 0xC8, 0x17, 0xF2, 0x6B, 0x94,
                                                             0x0E, 0xB9, 0x78, 0x25, 0xE3, 0x4C, 0x9A, 0xD7};
constexpr uint8_t kCleAuxiliaire[CXBrouilleur::kTailleEtat] = {
    0x92, 0x1F, 0xE4, 0x6D, 0xB3, 0x08, 0x5A, 0xC7, 0x71, 0x2C, 0xDE, 0x85, 0x46, 0xFB, 0x39, 0xA0};
constexpr int kModule = 23;
constexpr uint8_t kAjoutMilieu = 0x5B;
constexpr uint8_t kDecalageSeul = 0x35;

uint8_t nSomme(const uint8_t* pEtat) {
  uint32_t mots[4];
  memcpy(mots, pEtat, sizeof mots);
  const uint32_t nSomme = std::accumulate(mots, mots + 4, 0u);
  return nSomme + (nSomme >> 16);
}

}  // namespace

int32_t CXBrouilleur::Release() {
  const int32_t nReferences = --m_nReferences;
  if (nReferences == 0) Detruit(1);
  return nReferences;
}

int32_t CXBrouilleur::SetEtat(const uint8_t* pEtat) {
  return SetEtatOctets(pEtat, kTailleEtat);
}

int32_t CXBrouilleur::SetEtatOctets(const void* pOctets, uint32_t nOctets) {
  uint8_t etat[kTailleEtat] = {};
  if (nOctets) memcpy(etat, pOctets, std::min(nOctets, kTailleEtat));
  memcpy(m_tabEtat, etat, sizeof etat);
  return 1;
}

void CXBrouilleur::DeriveEtat(uint8_t* pEtat, const char* pszCle) {
  __DeriveEtat(pEtat, pszCle);
}

int32_t CXBrouilleur::DeriveEtatPropre(const char* pszCle) {
  DeriveEtat(m_tabEtat, pszCle);
  return 1;
}

// Each byte depends on the bytes before it and on its mirror. In the middle of an odd run the two meet.
void CXBrouilleur::Brouille(void* pOctets, uint32_t nOctets, const uint8_t* pEtat) {
  if (!nOctets) return;
  const uint8_t* k = pEtat ? pEtat : m_tabEtat;
  uint8_t* b = static_cast<uint8_t*>(pOctets);
  if (nOctets == 1) {
    b[0] = (b[0] - kDecalageSeul) ^ nSomme(k);
    return;
  }
  b[0] = (b[nOctets - 1] + b[0]) ^ k[15];
  for (uint32_t i = 1; i < nOctets; ++i) {
    const uint32_t j = nOctets - 1 - i, x = (i - 1) % 16;
    if (j != i) {
      b[i] = (b[i - 1] + b[j] + b[i]) ^ k[15 - x];
      b[j] = (b[j] + b[i]) ^ k[x];
    } else {
      b[i] = (b[i - 1] + b[i]) ^ k[15 - x];
      b[i] = (b[i] + kAjoutMilieu) ^ k[x];
    }
  }
}

void CXBrouilleur::Debrouille(void* pOctets, uint32_t nOctets, const uint8_t* pEtat) {
  if (!nOctets) return;
  const uint8_t* k = pEtat ? pEtat : m_tabEtat;
  uint8_t* b = static_cast<uint8_t*>(pOctets);
  if (nOctets == 1) {
    b[0] = (b[0] ^ nSomme(k)) + kDecalageSeul;
    return;
  }
  for (uint32_t i = nOctets - 1; i > 0; --i) {
    const uint32_t j = nOctets - 1 - i, x = (i - 1) % 16;
    if (j != i) {
      b[j] = (b[j] ^ k[x]) - b[i];
      b[i] = (b[i] ^ k[15 - x]) - b[i - 1] - b[j];
    } else {
      b[i] = (b[i] ^ k[x]) - kAjoutMilieu;
      b[i] = (b[i] ^ k[15 - x]) - b[i - 1];
    }
  }
  b[0] = (b[0] ^ k[15]) - b[nOctets - 1];
}

void CXBrouilleur::__DeriveEtat(uint8_t* pEtat, const char* pszCle) {
  std::string cle = pszCle ? pszCle : "";
  memcpy(pEtat, kEtatInitial, kTailleEtat);
  if (cle.empty()) return;
  cle[0] = static_cast<signed char>(cle[0]) % kModule;
  for (size_t i = 1; i < cle.size(); ++i) cle[i] ^= cle[i - 1];
  Brouille(cle.data(), cle.size(), kCleAuxiliaire);
  const uint32_t nTours = std::max<uint32_t>(cle.size(), kTailleEtat);
  for (uint32_t i = 0; i < nTours; ++i) {
    pEtat[i % 16] = (cle[i % cle.size()] + pEtat[(i + 1) % 16]) ^ (nTours * i);
  }
}
