#include "foundation/strings/TexteC.h"

#include <cstdarg>
#include <cstdlib>

#include "foundation/strings/Chaine.h"
#include "foundation/strings/Sz.h"
#include "foundation/strings/locale/Pliage.h"
#include "platform/codepages.h"
#include "platform/formats.h"

namespace {

/// A copy of the first nCaracteres, cut at the NUL and filled up with NULs.
template <class C>
C* pszCopieHeap(const C* pszTexte, size_t nCaracteres) {
  C* pszCopie = static_cast<C*>(calloc(nCaracteres + 1, sizeof(C)));
  if (pszCopie) std::copy(pszTexte, std::find(pszTexte, pszTexte + nCaracteres, C()), pszCopie);
  return pszCopie;
}

template <class C>
int32_t nFormate(C* pszTampon, int32_t nCaracteres, const C* pszFormat, va_list pArguments) {
  const int32_t nEcrits = platform::vprint(pszTampon, nCaracteres, pszFormat, pArguments);
  pszTampon[nCaracteres] = 0;
  return nEcrits;
}

}  // namespace

char* SzDuplique(const char* pszTexte) {
  return pszCopieHeap(pszTexte, strlen(pszTexte));
}

char* SzDupliqueN(const char* pszTexte, int32_t nCaracteres) {
  return pszCopieHeap(pszTexte, std::max(nCaracteres, 0));
}

char16_t* WszDuplique(const char16_t* pwszTexte) {
  return pszCopieHeap(pwszTexte, std::char_traits<char16_t>::length(pwszTexte));
}

char16_t* WszDupliqueN(const char16_t* pwszTexte, int32_t nUnites) {
  return pszCopieHeap(pwszTexte, std::max(nUnites, 0));
}

int32_t nCopieSzBornee(const char* pszSource, char* pszDestination, int32_t nTaille) {
  return nCopieSzBorneeN(pszSource, pszDestination, -1, nTaille);
}

int32_t nCopieSzBorneeN(const char* pszSource, char* pszDestination, int32_t nMaximum, int32_t nTaille) {
  if (nTaille <= 0) return 0;
  const size_t nPlace = std::min<size_t>(nTaille - 1, nMaximum < 0 ? SIZE_MAX : nMaximum);
  const size_t nCopie = strnlen(pszSource, nPlace);
  memmove(pszDestination, pszSource, nCopie);
  pszDestination[nCopie] = 0;
  return static_cast<int32_t>(nCopie);
}

int32_t nAjouteSzBorne(char* pszDestination, int32_t nTaille, const char* pszSource, int32_t nMaximum) {
  if (nTaille <= 0) return 0;
  const auto nDeja = static_cast<int32_t>(strnlen(pszDestination, nTaille));
  return nCopieSzBorneeN(pszSource, pszDestination + nDeja, nMaximum, nTaille - nDeja);
}

int32_t nFormateTampon(char* pszTampon, int32_t nCaracteres, const char* pszFormat, ...) {
  va_list pArguments;
  va_start(pArguments, pszFormat);
  const int32_t nEcrits = nFormate(pszTampon, nCaracteres, pszFormat, pArguments);
  va_end(pArguments);
  return nEcrits;
}

int32_t nFormateTamponW(char16_t* pwszTampon, int32_t nCaracteres, const char16_t* pwszFormat, ...) {
  va_list pArguments;
  va_start(pArguments, pwszFormat);
  const int32_t nEcrits = nFormate(pwszTampon, nCaracteres, pwszFormat, pArguments);
  va_end(pArguments);
  return nEcrits;
}

void SzAffecteUTF8DepuisAnsi(const char* pszTexte, CXSz& szResultat, uint32_t nPliage) {
  if (!pszTexte) return szResultat.Libere();
  std::string sPlie;
  if (nPliage) {
    sPlie.resize(strlen(pszTexte));
    nNormaliseSz(-1, nPliage, sPlie.data(), static_cast<int32_t>(sPlie.size()) + 1, pszTexte, true);
    pszTexte = sPlie.c_str();
  }
  CXChaine utf8;
  if (CXChaine::nVersUTF8(utf8, pszTexte, -1, platform::kPageDefault) == CR_OK) {
    szResultat.Affecte(utf8.pszTexte());
  }
}
