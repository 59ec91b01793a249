/*
 * Folds 8-bit and UTF-16 texts before they are compared, and trims or capitalises C texts in
 * place. The 8-bit functions send each character through one small folding object, which holds the
 * locale tables for the whole text; the UTF-16 function translates the same options into flags of
 * the platform's mapping. Folding 8-bit characters can drop some but never adds any, which is what
 * lets a text be folded onto itself.
 */
#include "foundation/strings/locale/Pliage.h"

#include "platform/collation.h"
#include "platform/formats.h"

namespace {

/// A folding with its tables looked up once.
class Plieur {
 public:
  // The locale is declared before the case table and so is initialised first, as the choice of the
  // table needs it. Only a reference is kept: the locale must outlive the object.
  Plieur(uint32_t nPliage, bool bMajuscules)
      : m_locale(Locale(nPliage)),
        m_pCasse(bMajuscules ? m_locale.pMajuscules : m_locale.pMinuscules),
        m_nPliage(nPliage) {}

  bool bPlie(char cCaractere, char& cPlie) const {
    auto c = static_cast<uint8_t>(cCaractere);
    // The class is looked up for the original character, before any folding. A dropped character
    // leaves cPlie untouched.
    if (m_nPliage & PL_SYMBOLES && m_locale.pClasses[c] & CC_SYMBOLE) return false;
    if (m_nPliage & PL_ACCENTS) c = m_locale.pSansAccent[c];
    if (m_nPliage & PL_CASSE) c = m_pCasse[c];
    cPlie = static_cast<char>(c);
    return true;
  }

 private:
  const SEnregistrementLocale& m_locale;
  const uint8_t* m_pCasse;
  uint32_t m_nPliage;
};

// Any of these three asks for case folding; only OC_MINUSCULES makes it lower case.
constexpr uint32_t kCasse = OC_CASSE | OC_MAJUSCULES | OC_MINUSCULES;

uint32_t nSi(uint32_t bCondition, uint32_t nValeur) {
  return bCondition ? nValeur : 0;
}

// Bytes above 127 are never blank here, whether char is signed or not, so a no-break space stays.
template <class C>
bool bBlanc(C c) {
  return c == ' ' || (c >= 9 && c <= 13);
}

template <class C>
std::basic_string_view<C> SansBlancs(std::basic_string_view<C> texte) {
  while (!texte.empty() && bBlanc(texte.back())) texte.remove_suffix(1);
  while (!texte.empty() && bBlanc(texte.front())) texte.remove_prefix(1);
  return texte;
}

}  // namespace

bool bPlieCaractere(char cCaractere, uint32_t nPliage, bool bMajuscules, char& cPlie) {
  return Plieur(nPliage, bMajuscules).bPlie(cCaractere, cPlie);
}

int32_t nNormaliseSz(int32_t nMaximum, uint32_t nPliage, char* pszDestination, int32_t nTaille,
                     const char* pszSource, bool bMajuscules) {
  if (nTaille <= 0) return 0;
  const Plieur plieur(nPliage, bMajuscules);
  int32_t nEcrits = 0;
  // The maximum counts characters read, dropped ones included, while the size limits those
  // written. From -1 the countdown moves away from 0 and so sets no limit.
  for (; *pszSource && nMaximum != 0 && nEcrits < nTaille - 1; ++pszSource, --nMaximum) {
    // A dropped character adds 0, so the next one takes its place.
    nEcrits += plieur.bPlie(*pszSource, pszDestination[nEcrits]);
  }
  pszDestination[nEcrits] = 0;
  return nEcrits;
}

uint32_t nSupprimeEspacesA(std::string_view source, uint32_t nOptions, char* pDestination) {
  if (nOptions & OC_BLANCS) source = SansBlancs(source);
  const uint32_t nPliage = nSi(nOptions & OC_SYMBOLES, PL_SYMBOLES) | nSi(nOptions & OC_ACCENTS, PL_ACCENTS) |
                           nSi(nOptions & kCasse, PL_CASSE);
  const Plieur plieur(nPliage | kLocaleCourante, !(nOptions & OC_MINUSCULES));
  char* pFin = pDestination;
  // The write position never passes the read position, and each character is copied before its
  // place is written.
  for (const char c : source) pFin += plieur.bPlie(c, *pFin);
  return static_cast<uint32_t>(pFin - pDestination);
}

uint32_t nPrepareComparaisonW(std::u16string_view source, uint32_t nOptions, char16_t* pDestination) {
  if (nOptions & OC_BLANCS) source = SansBlancs(source);
  const uint32_t nMappage =
      nSi(nOptions & OC_SYMBOLES, platform::kMapDropSymbols) |
      nSi(nOptions & OC_ACCENTS, platform::kMapDropAccents) |
      nSi(nOptions & kCasse, nOptions & OC_MINUSCULES ? platform::kMapLower : platform::kMapUpper);
  const auto nUnites = static_cast<int>(source.size());
  if (!nUnites) return 0;
  if (!nMappage) {
    // After trimming, the source may start a few units inside the destination, so the areas can
    // overlap.
    memmove(pDestination, source.data(), source.size() * sizeof(char16_t));
    return nUnites;
  }
  return platform::map(platform::kLocaleSystem, nMappage, source.data(), nUnites, pDestination, nUnites);
}

void SzMajuscules(char* pszTexte) {
  constexpr uintptr_t kPremiereAdresse = 0x10000;  // smaller values name resources
  if (reinterpret_cast<uintptr_t>(pszTexte) < kPremiereAdresse) return;
  const uint8_t* pMajuscules = LocaleDefaut().pMajuscules;
  // Without the cast, a byte such as 0xE9 could become a negative index where char is signed.
  for (; *pszTexte; ++pszTexte) *pszTexte = pMajuscules[static_cast<uint8_t>(*pszTexte)];
}

void SupprimeBlancsFin(char* pszTexte) {
  size_t n = strlen(pszTexte);
  while (n > 0 && bBlanc(pszTexte[n - 1])) --n;
  pszTexte[n] = 0;
}

void SupprimeBlancsDebut(char* pszTexte) {
  const char* pszDebut = pszTexte;
  while (bBlanc(*pszDebut)) ++pszDebut;
  // The length includes the NUL: for two blanks and "ab", three bytes move.
  memmove(pszTexte, pszDebut, strlen(pszDebut) + 1);
}
