#include "foundation/containers/TableHachage.h"

#include "foundation/strings/Sz.h"
#include "foundation/strings/locale/Comparaison.h"
#include "foundation/strings/locale/Locale.h"

uint32_t nHacheTexteReplie(const char* pszTexte) {
  if (!pszTexte) return 0;
  const uint8_t* pPliage = pPliageTextes();
  uint32_t nHachage = 0;
  for (; *pszTexte; ++pszTexte) nHachage = (nHachage ^ pPliage[static_cast<uint8_t>(*pszTexte)]) * 16777619;
  return nHachage;
}

uint32_t ClesTexte::nHache(const CXSz& szCle) {
  return nHache(szCle.psz());
}
bool ClesTexte::bEgales(const char* a, const char* b) {
  return nCompareSzSansCasse(a, b) == 0;
}
bool ClesTexte::bEgales(const CXSz& a, const char* b) {
  return bEgales(a.psz(), b);
}
bool ClesTexte::bEgales(const CXSz& a, const CXSz& b) {
  return bEgales(a.psz(), b.psz());
}
