#include "foundation/strings/locale/Comparaison.h"

#include "foundation/strings/locale/Pliage.h"
#include "platform/collation.h"
#include "platform/formats.h"

namespace {

int nSigne(int n) {
  return (n > 0) - (n < 0);
}

uint32_t nPrepare(std::string_view source, uint32_t nOptions, char* pDestination) {
  return nSupprimeEspacesA(source, nOptions, pDestination);
}
uint32_t nPrepare(std::u16string_view source, uint32_t nOptions, char16_t* pDestination) {
  return nPrepareComparaisonW(source, nOptions, pDestination);
}

/// A text as the options want it compared: the text itself when they change nothing, else a copy, on the heap
/// when it is long.
template <class C>
class TextePrepare {
 public:
  TextePrepare(std::basic_string_view<C> source, uint32_t nOptions) : m_vue(source) {
    if (!(nOptions & (OC_BLANCS | OC_SYMBOLES | OC_ACCENTS | OC_CASSE | OC_MAJUSCULES | OC_MINUSCULES)))
      return;
    C* pTampon = m_tabPlace;
    if (source.size() > std::size(m_tabPlace)) {
      m_pTas.reset(new C[source.size()]);
      pTampon = m_pTas.get();
    }
    m_vue = {pTampon, nPrepare(source, nOptions, pTampon)};
  }

  std::basic_string_view<C> Vue() const { return m_vue; }

 private:
  std::basic_string_view<C> m_vue;
  C m_tabPlace[1024];
  std::unique_ptr<C[]> m_pTas;
};

/// The system's order; that of the user's locale when it does not know the one asked for.
template <class C>
int nCompareSysteme(uint32_t nLCID, uint32_t nOptions, std::basic_string_view<C> a,
                    std::basic_string_view<C> b) {
  const auto nCompare = [&](uint32_t n) {
    return platform::compare(n, nOptions, a.data(), static_cast<int>(a.size()), b.data(),
                             static_cast<int>(b.size()));
  };
  const int n = nCompare(nLCID);
  return (n ? n : nCompare(platform::kLocaleUser)) - 2;
}

/// By bytes or, with kParLocale, in the order of the locale; a text comes after its own beginning.
int nCompareEntier(std::string_view a, std::string_view b, uint32_t nOptions) {
  if (!(nOptions & kParLocale)) return nSigne(a.compare(b));
  const uint16_t* pPoids = Locale(nOptions).pPoids;
  const auto nPoids = [pPoids](char c) { return pPoids[static_cast<uint8_t>(c)]; };
  const auto [pA, pB] = std::ranges::mismatch(a, b, {}, nPoids, nPoids);
  if (pA == a.end() || pB == b.end()) return (pA != a.end()) - (pB != b.end());
  return nPoids(*pA) < nPoids(*pB) ? -1 : 1;
}
int nCompareEntier(std::u16string_view a, std::u16string_view b, uint32_t nOptions) {
  if (nOptions & kParLocale) return nCompareSysteme(Locale(nOptions).nLCID, 0, a, b);
  const auto Octets = [](std::u16string_view texte) {
    return std::string_view(reinterpret_cast<const char*>(texte.data()), texte.size() * sizeof(char16_t));
  };
  return nSigne(Octets(a).compare(Octets(b)));
}

int nCompareNaturel(std::string_view a, std::string_view b, uint32_t nOptions) {
  return nCompareSzOptions(a, b, nOptions);
}
int nCompareNaturel(std::u16string_view a, std::u16string_view b, uint32_t nOptions) {
  return nCompareSzOptionsW(a, b, nOptions);
}

template <class C>
int nCompareChaineOptions(uint32_t nOptions, std::basic_string_view<C> a, std::basic_string_view<C> b) {
  const TextePrepare<C> prepareA(a, nOptions), prepareB(b, nOptions);
  const uint32_t nOrdre = nOptions & OC_LOCALE ? kLocaleCourante | kParLocale : 0;
  return nOptions & OC_NATUREL ? nCompareNaturel(prepareA.Vue(), prepareB.Vue(), nOrdre)
                               : nCompareEntier(prepareA.Vue(), prepareB.Vue(), nOrdre);
}

template <class C>
std::basic_string_view<C> DebutChiffres(std::basic_string_view<C> texte) {
  size_t n = 0;
  while (n < texte.size() && texte[n] >= '0' && texte[n] <= '9') ++n;
  return texte.substr(0, n);
}

/// Compares two runs of digits by value. Zeros before a number only count when nothing else differs: the
/// first ones seen set nEgalite.
template <class C>
int nCompareChiffres(std::basic_string_view<C> a, std::basic_string_view<C> b, int& nEgalite) {
  while (a.size() != b.size()) {
    const int nPlusLong = a.size() > b.size() ? 1 : -1;
    auto& plusLong = nPlusLong > 0 ? a : b;
    if (plusLong.front() != '0') return nPlusLong;
    if (!nEgalite) nEgalite = -nPlusLong;
    plusLong.remove_prefix(1);
  }
  return nSigne(a.compare(b));
}

/// The answer once one of the texts is used up.
template <class C>
int nCompareFins(std::basic_string_view<C> a, std::basic_string_view<C> b, int nEgalite) {
  return a.empty() && b.empty() ? nEgalite : a.empty() ? -1 : 1;
}

int nComparePlies(const uint8_t* pPliage, const char* a, const char* b, uint32_t nCaracteres = UINT32_MAX) {
  for (; nCaracteres > 0; --nCaracteres, ++a, ++b) {
    const uint8_t cA = pPliage[static_cast<uint8_t>(*a)];
    const uint8_t cB = pPliage[static_cast<uint8_t>(*b)];
    if (cA != cB) return cA < cB ? 1 : -1;
    if (!cA) break;
  }
  return 0;
}

std::string_view SansEspacesFin(std::string_view texte) {
  return texte.substr(0, texte.find_last_not_of(' ') + 1);
}

std::string_view SansEspacesDebut(std::string_view texte) {
  return texte.substr(std::min(texte.find_first_not_of(' '), texte.size()));
}

}  // namespace

int nCompareChaineOptionsA(uint32_t nOptions, std::string_view a, std::string_view b) {
  return nCompareChaineOptions(nOptions, a, b);
}

int nCompareChaineOptionsW(uint32_t nOptions, std::u16string_view a, std::u16string_view b) {
  return nCompareChaineOptions(nOptions, a, b);
}

int nCompareSzOptions(std::string_view a, std::string_view b, uint32_t nOptions) {
  const uint16_t* pPoids = nOptions & kParLocale ? Locale(nOptions).pPoids : nullptr;
  const auto nRang = [pPoids](char cSigne) -> int {
    const auto c = static_cast<uint8_t>(cSigne);
    return pPoids ? pPoids[c] : c;
  };
  int nEgalite = 0;
  while (!a.empty() && !b.empty()) {
    size_t nLusA = 1, nLusB = 1;
    if (platform::is_digit(a.front()) && platform::is_digit(b.front())) {
      const std::string_view chiffresA = DebutChiffres(a), chiffresB = DebutChiffres(b);
      if (const int n = nCompareChiffres(chiffresA, chiffresB, nEgalite)) return n;
      nLusA = chiffresA.size();
      nLusB = chiffresB.size();
    } else if (const int n = nRang(a.front()) - nRang(b.front())) {
      return nSigne(n);
    }
    a.remove_prefix(nLusA);
    b.remove_prefix(nLusB);
  }
  return nCompareFins(a, b, nEgalite);
}

int nCompareSzOptionsW(std::u16string_view a, std::u16string_view b, uint32_t nOptions) {
  const auto DebutTexte = [](std::u16string_view texte) {
    return texte.substr(0, texte.find_first_of(u"0123456789"));
  };
  int nEgalite = 0;
  while (!a.empty() && !b.empty()) {
    std::u16string_view partieA = DebutChiffres(a), partieB = DebutChiffres(b);
    const bool bChiffres = !partieA.empty() && !partieB.empty();
    if (!bChiffres) {
      const bool bTextes = partieA.empty() && partieB.empty();
      partieA = bTextes ? DebutTexte(a) : a.substr(0, 1);
      partieB = bTextes ? DebutTexte(b) : b.substr(0, 1);
    }
    const int n =
        bChiffres ? nCompareChiffres(partieA, partieB, nEgalite) : nCompareEntier(partieA, partieB, nOptions);
    if (n) return n;
    a.remove_prefix(partieA.size());
    b.remove_prefix(partieB.size());
  }
  return nCompareFins(a, b, nEgalite);
}

int nCompareChaineSouple(std::string_view a, std::string_view b, bool bCommencePar) {
  a = SansEspacesDebut(a);
  b = SansEspacesDebut(b);
  if (bCommencePar) a = a.substr(0, b.size());
  if (a.empty() || b.empty()) return !a.empty() - !b.empty();
  a = SansEspacesFin(a);
  b = SansEspacesFin(b);
  const uint8_t* pPliage = pPliageTextes();
  for (size_t i = 0; i < std::min(a.size(), b.size()); ++i) {
    const int n = pPliage[static_cast<uint8_t>(a[i])] - pPliage[static_cast<uint8_t>(b[i])];
    if (n) return nSigne(n);
  }
  return (a.size() > b.size()) - (a.size() < b.size());
}

int nCompareChaineTresSouple(std::string_view a, std::string_view b, bool bCommencePar) {
  const uint8_t* pClasses = LocaleDefaut().pClasses;
  const uint8_t* pPliage = pPliageTextes();
  // The next letter or digit, folded; -1 at the end.
  const auto nSuivant = [&](std::string_view& texte) -> int {
    while (!texte.empty()) {
      const auto c = static_cast<uint8_t>(texte.front());
      texte.remove_prefix(1);
      if (!(pClasses[c] & CC_SYMBOLE)) return pPliage[c];
    }
    return -1;
  };
  for (;;) {
    const int cA = nSuivant(a);
    const int cB = nSuivant(b);
    if (cB < 0 && (cA < 0 || bCommencePar)) return 0;
    if (cA != cB) return cA < cB ? -1 : 1;
  }
}

int nCompareOctetsTresSouple(std::string_view a, std::string_view b, bool bCommencePar) {
  if (a.empty() || b.empty()) return !a.empty() - !b.empty();
  return nCompareChaineTresSouple(a, b, bCommencePar);
}

int nCompareSzSansCasse(const char* a, const char* b) {
  return nComparePlies(pPliageTextes(), a, b);
}

int nCompareSzCollation(const char* a, const char* b) {
  return nComparePlies(pPliageIdentifiants(), a, b);
}

int nCompareSzCollationN(const char* a, const char* b, uint32_t nCaracteres) {
  return nComparePlies(pPliageIdentifiants(), a, b, nCaracteres);
}

int nCompareSzLocale(uint32_t nOptions, const char* a, const char* b) {
  constexpr uint32_t kFrancais = 1036;
  const uint32_t nLCID = nOptions & kLocaleCourante ? LocaleCourante().nLCID : kFrancais;
  return nCompareSysteme(nLCID, nOptions & ~kLocaleCourante, std::string_view(a), std::string_view(b));
}

int nCompareSzLocaleN(uint32_t nOptions, const char* a, const char* b, uint32_t nCaracteres) {
  return nCompareSysteme(Locale(nOptions).nLCID, nOptions & ~kLocaleCourante,
                         std::string_view(a, strnlen(a, nCaracteres)),
                         std::string_view(b, strnlen(b, nCaracteres)));
}

const char* pszChercheSansCasse(const char* pszTexte, const char* pszCherche) {
  const uint8_t* pMajuscules = LocaleDefaut().pMajuscules;
  const auto nMajuscule = [pMajuscules](char c) { return pMajuscules[static_cast<uint8_t>(c)]; };
  for (;; ++pszTexte) {
    size_t i = 0;
    while (pszCherche[i] && nMajuscule(pszTexte[i]) == nMajuscule(pszCherche[i])) ++i;
    if (!pszCherche[i]) return pszTexte;
    if (!pszTexte[i]) return nullptr;
  }
}
