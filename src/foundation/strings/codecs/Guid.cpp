#include "foundation/strings/codecs/Guid.h"

#include "platform/formats.h"

namespace {

constexpr int kChiffres = 32;

int nChiffre(char c) {
  if (platform::is_digit(c)) return c - '0';
  const char cMajuscule = platform::to_upper(c);
  return cMajuscule >= 'A' && cMajuscule <= 'F' ? cMajuscule - 'A' + 10 : -1;
}

/// Takes digits for the whole width of the number.
template <class T>
void Lit(const char*& pszTexte, T& nNombre) {
  uint32_t nLu = 0;
  for (size_t i = 0; i < 2 * sizeof(T); ++i) nLu = nLu << 4 | nChiffre(*pszTexte++);
  nNombre = static_cast<T>(nLu);
}

}  // namespace

int32_t GuidVersTexte(const SGuid& guid, char* pszTexte) {
  const uint8_t* p = guid.tabData4;
  return platform::print_ended(pszTexte, kChiffres + 1, "%08X%04X%04X%02X%02X%02X%02X%02X%02X%02X%02X",
                               guid.nData1, guid.nData2, guid.nData3, p[0], p[1], p[2], p[3], p[4], p[5],
                               p[6], p[7]);
}

bool bEstTexteGuid(const char* pszTexte) {
  if (!pszTexte) return false;
  for (int i = 0; i < kChiffres; ++i) {
    if (nChiffre(pszTexte[i]) < 0) return false;
  }
  return true;
}

bool bTexteVersGuid(const char* pszTexte, SGuid& guid) {
  if (!bEstTexteGuid(pszTexte)) return false;
  Lit(pszTexte, guid.nData1);
  Lit(pszTexte, guid.nData2);
  Lit(pszTexte, guid.nData3);
  for (uint8_t& nOctet : guid.tabData4) Lit(pszTexte, nOctet);
  return true;
}
