#include "foundation/serialisation/MD5.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace {

// The fractional bits of the sines of 1 to 64.
constexpr uint32_t kSinus[64] = {
    0xD76AA478, 0xE8C7B756, 0x242070DB, 0xC1BDCEEE, 0xF57C0FAF, 0x4787C62A, 0xA8304613, 0xFD469501,
    0x698098D8, 0x8B44F7AF, 0xFFFF5BB1, 0x895CD7BE, 0x6B901122, 0xFD987193, 0xA679438E, 0x49B40821,
    0xF61E2562, 0xC040B340, 0x265E5A51, 0xE9B6C7AA, 0xD62F105D, 0x02441453, 0xD8A1E681, 0xE7D3FBC8,
    0x21E1CDE6, 0xC33707D6, 0xF4D50D87, 0x455A14ED, 0xA9E3E905, 0xFCEFA3F8, 0x676F02D9, 0x8D2A4C8A,
    0xFFFA3942, 0x8771F681, 0x6D9D6122, 0xFDE5380C, 0xA4BEEA44, 0x4BDECFA9, 0xF6BB4B60, 0xBEBFBC70,
    0x289B7EC6, 0xEAA127FA, 0xD4EF3085, 0x04881D05, 0xD9D4D039, 0xE6DB99E5, 0x1FA27CF8, 0xC4AC5665,
    0xF4292244, 0x432AFF97, 0xAB9423A7, 0xFC93A039, 0x655B59C3, 0x8F0CCC92, 0xFFEFF47D, 0x85845DD1,
    0x6FA87E4F, 0xFE2CE6E0, 0xA3014314, 0x4E0811A1, 0xF7537E82, 0xBD3AF235, 0x2AD7D2BB, 0xEB86D391};
constexpr uint8_t kRotations[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

}  // namespace

int32_t CXMD5::Release() {
  const int32_t nReferences = --m_nReferences;
  if (nReferences == 0) DetruitObjet(this, 1);
  return nReferences;
}

void CXMD5::Update(const void* pOctets, uint32_t nOctets) {
  const uint8_t* pSource = static_cast<const uint8_t*>(pOctets);
  while (nOctets) {
    const uint32_t nDebut = m_nOctets % 64;
    const uint32_t nPris = std::min(64 - nDebut, nOctets);
    if (nPris == 64) {
      Comprime(pSource);
    } else {
      memcpy(m_tabBloc + nDebut, pSource, nPris);
      if (nDebut + nPris == 64) Comprime(m_tabBloc);
    }
    m_nOctets += nPris;
    pSource += nPris;
    nOctets -= nPris;
  }
}

void CXMD5::Final(uint8_t* pEmpreinte) {
  static constexpr uint8_t kFin[64] = {0x80};
  const uint64_t nBits = m_nOctets * 8;
  Update(kFin, 1 + (119 - m_nOctets % 64) % 64);
  Update(&nBits, sizeof nBits);
  memcpy(pEmpreinte, m_tabEtat, sizeof m_tabEtat);
  Reset();
}

int32_t CXMD5::Reset() {
  static constexpr uint32_t kInitial[4] = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};
  memcpy(m_tabEtat, kInitial, sizeof kInitial);
  m_nOctets = 0;
  return 0;
}

void CXMD5::Comprime(const uint8_t* pBloc) {
  uint32_t mots[16];
  memcpy(mots, pBloc, sizeof mots);
  auto [a, b, c, d] = m_tabEtat;
  for (int i = 0; i < 64; ++i) {
    uint32_t f;
    int nMot;
    if (i < 16) {
      f = (b & c) | (~b & d), nMot = i;
    } else if (i < 32) {
      f = (d & b) | (~d & c), nMot = 5 * i + 1;
    } else if (i < 48) {
      f = b ^ c ^ d, nMot = 3 * i + 5;
    } else {
      f = c ^ (b | ~d), nMot = 7 * i;
    }
    f += a + kSinus[i] + mots[nMot % 16];
    a = d, d = c, c = b;
    b += std::rotl(f, kRotations[i / 16][i % 4]);
  }
  m_tabEtat[0] += a;
  m_tabEtat[1] += b;
  m_tabEtat[2] += c;
  m_tabEtat[3] += d;
}
