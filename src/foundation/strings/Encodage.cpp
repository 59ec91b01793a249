#include "foundation/strings/Encodage.h"

#include <algorithm>

#include "foundation/strings/Conversions.h"
#include "platform/codepages.h"

char* pszUnicodeVersPageCode(const char16_t* pwszTexte, int32_t nUnites, uint32_t nPage) {
  char* pszResultat = nullptr;
  int32_t nOctets = 0;
  bUnicodeVersAnsiAlloue(nPage, pwszTexte, nUnites, pszResultat, nOctets);
  return pszResultat;
}

int32_t nPageCodeVersUTF8(uint32_t nPage, const char* pTexte, int32_t nOctets, char* pDestination,
                          int32_t nCapacite) {
  CXChaine unicode;
  if (nCapacite == 0 || nMultiByteVersChaineUnicode(unicode, pTexte, nOctets, nPage)) return 0;
  return platform::from_wide(platform::kPageUtf8, unicode.pwszTexte(), unicode.nLongueur() / 2, pDestination,
                             nCapacite);
}

uint32_t nTexteVersUTF8(uint32_t nPage, const char* pTexte, uint32_t nOctets, char* pDestination,
                        uint32_t nCapacite) {
  if (nCapacite == 0) return 0;
  const bool bDejaUtf8 = nPage == platform::kPageUtf8;
  CXChaine utf8;
  if (CXChaine::nVersUTF8(utf8, pTexte, nOctets, nPage)) utf8.Libere();
  uint32_t nEcrits = std::min(utf8.nLongueur(), nCapacite - bDejaUtf8);
  const char* const pCoupe = utf8.pszTexte() + nEcrits;
  if (!bDejaUtf8 && nEcrits < utf8.nLongueur() && (pCoupe[-1] & pCoupe[0] & 0x80)) nEcrits = 0;
  memcpy(pDestination, utf8.pszTexte(), nEcrits);
  memset(pDestination + nEcrits, 0, nCapacite - nEcrits);
  return nEcrits;
}

int32_t nDecodeCaractereUTF8(const char* pTexte, int32_t& nOctets) {
  const int32_t nDisponibles = std::exchange(nOctets, 0);
  if (!pTexte || nDisponibles < 1) return -1;
  const uint8_t nPremier = *pTexte;
  if (nPremier < 0x80) {
    nOctets = 1;
    return nPremier;
  }
  // Sequences that start with a continuation byte count as pairs; stored texts may have them.
  const int nTaille = nPremier < 0xE0 ? 2 : nPremier < 0xF0 ? 3 : 4;
  if (nPremier >= 0xF8 || nDisponibles < nTaille) return -1;
  int32_t nCaractere = nPremier & (0xFF >> (nTaille + 1));
  for (int i = 1; i < nTaille; ++i) {
    if ((pTexte[i] & 0xC0) != 0x80) return -1;
    nCaractere = nCaractere << 6 | (pTexte[i] & 0x3F);
  }
  nOctets = nTaille;
  return nCaractere;
}

uint32_t nCopieUnicode(uint32_t nUnites, const char16_t* pwszTexte, uint32_t nCapacite,
                       char16_t* pDestination) {
  if (nUnites == UINT32_MAX) nUnites = std::char_traits<char16_t>::length(pwszTexte) + 1;
  if (nCapacite == 0) return nUnites;
  nUnites = std::min(nUnites, nCapacite);
  memcpy(pDestination, pwszTexte, nUnites * 2);
  return nUnites;
}

uint64_t nLitHexa64(const char* pszTexte, uint32_t& nChiffres) {
  uint64_t nValeur = 0;
  nChiffres = 0;
  for (;; ++nChiffres) {
    const char c = pszTexte[nChiffres];
    const int nChiffre = c >= '0' && c <= '9'                     ? c - '0'
                         : (c | 0x20) >= 'a' && (c | 0x20) <= 'f' ? (c | 0x20) - 'a' + 10
                                                                  : -1;
    if (nChiffre < 0) return nValeur;
    nValeur = nValeur << 4 | nChiffre;
  }
}
