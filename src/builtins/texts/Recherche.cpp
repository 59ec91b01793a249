// Functions that find, count, replace and compare parts of texts.

#include "builtins/texts/Enumerations.h"
#include "builtins/texts/Textes.h"
#include "foundation/strings/locale/Comparaison.h"
#include "foundation/strings/locale/Pliage.h"
#include "platform/collation.h"

namespace {

// Single bits, so one nOptions can carry several at once. Extrait reads kDepuisFin from its nSens
// as well.
enum OptionRecherche : uint32_t { kDepuisFin = 1, kMotComplet = 2, kSansCasse = 4 };
// The four lowest int32_t values steer an enumeration. A rank above kDernier is therefore a plain
// number, and the functions below test for just that.
enum Rang : int32_t { kPremier = INT32_MIN, kSuivant, kPrecedent, kDernier };
// As a start for a backward search, the same value means the end of the text, since it is the
// largest size_t.
constexpr size_t kAbsent = std::string::npos;

/// The source of an enumeration: its identity stays the same from call to call.
struct STexteSource : STexteType {
  const void* pSource;
};

bool bSepare(char c) {
  // Without the cast, a char above 127 could become a negative index where char is signed.
  return LocaleDefaut().pClasses[static_cast<uint8_t>(c)] & CC_SYMBOLE;
}
bool bSepare(char16_t c) {
  char16_t tabPlie[4];
  // The character is mapped alone with symbols dropped: a length of 0 means that nothing of it was
  // left, so it separates words.
  return platform::map(platform::kLocaleUser, platform::kMapDropSymbols, &c, 1, tabPlie, 4) == 0;
}

// Characters that differ only in case or accents become the same.
char cPlie(char c) {
  return pPliageTextes()[static_cast<uint8_t>(c)];
}
char16_t cPlie(char16_t c) {
  char16_t tabPlie[4];
  constexpr uint32_t kPliage = platform::kMapDropAccents | platform::kMapUpper;
  // Takes the mapping only if it gives exactly one unit, and otherwise keeps the character. Folded
  // texts thus keep their length, and places found in them hold for the original.
  return platform::map(platform::kLocaleUser, kPliage, &c, 1, tabPlie, 4) == 1 ? tabPlie[0] : c;
}
template <class C>
std::basic_string<C> Plie(Vue<C> texte) {
  std::basic_string<C> resultat(texte);
  for (C& c : resultat) c = cPlie(c);
  return resultat;
}

/// Finds a text in another.
template <class C>
class CRecherche {
 public:
  CRecherche(Vue<C> texte, Vue<C> cherche, uint32_t nOptions)
      : m_texte(texte), m_cherche(cherche), m_nOptions(nOptions) {
    // From here on m_cherche views the object's own m_cherchePlie, so that string must not change
    // or move.
    if (nOptions & kSansCasse) m_cherche = m_cherchePlie = Plie(cherche);
  }
  // A copied m_cherche would still view the folded string of the object it was copied from.
  CRecherche(const CRecherche&) = delete;
  CRecherche& operator=(const CRecherche&) = delete;

  bool bArriere() const { return m_nOptions & kDepuisFin; }

  /// The first place from there on, or with kDepuisFin back from there.
  size_t nTrouve(size_t nDebut) const {
    // An empty text is found nowhere. Remplace relies on this: a match of length 0 would never
    // move its nCopies forward.
    if (m_cherche.empty()) return kAbsent;
    for (;;) {
      const size_t n = m_nOptions & kSansCasse ? nTrouvePlie(nDebut)
                       : bArriere()            ? m_texte.rfind(m_cherche, nDebut)
                                               : m_texte.find(m_cherche, nDebut);
      // An occurrence inside a word is passed over and the search resumes one character further
      // on. If the space separates, "cat" in "concat cat" is refused at 3, then found from 4 on at
      // 7.
      if (n == kAbsent || !(m_nOptions & kMotComplet) || bMot(n)) return n;
      // At 0, n - 1 would wrap round to kAbsent, and the search would start again from the end
      // without ever stopping.
      if (bArriere() && n == 0) return kAbsent;
      nDebut = bArriere() ? n - 1 : n + 1;
    }
  }
  /// The same after an occurrence, which may overlap.
  size_t nTrouveApres(size_t n) const {
    if (n == kAbsent || (bArriere() && n == 0)) return kAbsent;
    // Moves by one character, not by the length sought: "aa" in "aaa" is found at 0 and then at 1.
    return nTrouve(bArriere() ? n - 1 : n + 1);
  }

 private:
  /// Folds no more than it passes: programs go through long texts from one occurrence to the next.
  size_t nTrouvePlie(size_t nDebut) const {
    // Applied to the text alone, because the constructor has already folded m_cherche.
    const auto Plie = [](C c) { return cPlie(c); };
    // Must come before the subtraction, which would wrap round if the text were the shorter one.
    if (m_cherche.size() > m_texte.size()) return kAbsent;
    const size_t nDernier = m_texte.size() - m_cherche.size();
    if (bArriere()) {
      // Cuts the text so that no occurrence can start after nDebut. With 10 characters, 3 sought
      // and nDebut 4, 7 remain, and the last possible start is 4. The minimum also takes in
      // kAbsent.
      const Vue<C> reste = m_texte.substr(0, std::min(nDebut, nDernier) + m_cherche.size());
      const auto trouve =
          std::ranges::search(reste.rbegin(), reste.rend(), m_cherche.rbegin(), m_cherche.rend(), {}, Plie);
      // Both sides are read backwards, so the first hit is the last occurrence. What lies between
      // its reversed end and rend() is the number of characters before it, which is its place.
      return trouve.empty() ? kAbsent : reste.rend() - trouve.end();
    }
    // Also keeps nDebut within the text, as substr would throw beyond its end.
    if (nDebut > nDernier) return kAbsent;
    const auto trouve = std::ranges::search(m_texte.substr(nDebut), m_cherche, {}, Plie);
    return trouve.empty() ? kAbsent : trouve.begin() - m_texte.begin();
  }
  bool bMot(size_t n) const {
    const size_t nFin = n + m_cherche.size();
    // The borders of the text count as separators, and testing them first keeps both indexes in
    // range.
    return (n == 0 || bSepare(m_texte[n - 1])) && (nFin == m_texte.size() || bSepare(m_texte[nFin]));
  }

  const Vue<C> m_texte;
  Vue<C> m_cherche;
  std::basic_string<C> m_cherchePlie;
  const uint32_t m_nOptions;
};

int32_t nPosition(size_t n) {
  // Programs count from 1, so 0 is free to mean not found; the first place, 0, becomes 1.
  return n == kAbsent ? 0 : n + 1;
}

int32_t ChercheTexte(SAppelMoteur&, const STexteType& texte, const STexteType& cherche, int32_t nDebut,
                     uint32_t nOptions) {
  return AvecCaracteres(
      [&]<class C>(uint16_t, Vue<C> a, Vue<C> b) {
        const CRecherche<C> recherche(a, b, nOptions);
        const size_t nDefaut = recherche.bArriere() ? kAbsent : 0;
        // A start of 0 or less means the whole text, entered at the end from which the options
        // search. Other starts count from 1 and are shifted to 0.
        return nPosition(recherche.nTrouve(nDebut <= 0 ? nDefaut : nDebut - 1));
      },
      texte, cherche);
}

/// The walk that a rank begins or goes on with. Null: none is under way.
CEnumerations::SParcours* pstParcours(SAppelMoteur& appel, const void* pSource, int32_t nRang,
                                      size_t nLongueur) {
  CEnumerations& enumerations = appel.composant.m_clEnumerations;
  // A first or last rank begins a walk under pSource, at place 0 or at the end of the text. The
  // other two ranks only go on with one, and set an error if there is none.
  if (nRang == kPremier) return &enumerations.Commence(pSource, false, 0);
  if (nRang == kDernier) return &enumerations.Commence(pSource, true, nLongueur);
  const bool bArriere = nRang == kPrecedent;
  CEnumerations::SParcours* const pst = enumerations.pstSuivant(pSource, bArriere);
  if (!pst) appel.erreur.SetErreur(bArriere ? 1115 : 1113);
  return pst;
}

int32_t PositionOccurrence(SAppelMoteur& appel, const STexteSource& texte, const STexteType& cherche,
                           int32_t nRang, uint32_t nOptions) {
  return AvecCaracteres(
      [&]<class C>(uint16_t, Vue<C> a, Vue<C> b) {
        if (nRang > kDernier) {
          const CRecherche<C> recherche(a, b, nOptions);
          // Ranks of 0 and below find nothing. Rank 3 takes one nTrouve and two nTrouveApres, so
          // overlapping occurrences count separately.
          size_t n = nRang > 0 ? recherche.nTrouve(recherche.bArriere() ? kAbsent : 0) : kAbsent;
          for (int32_t i = 1; i < nRang && n != kAbsent; ++i) n = recherche.nTrouveApres(n);
          return nPosition(n);
        }
        CEnumerations::SParcours* const pst = pstParcours(appel, texte.pSource, nRang, a.size());
        if (!pst) return 0;
        // The previous call had reached the end: this one answers 0 and closes the walk.
        if (pst->bFin) {
          appel.composant.m_clEnumerations.Termine(texte.pSource);
          return 0;
        }
        // The walk's direction replaces the one in the options, so that each step agrees with the
        // rank that began it.
        const CRecherche<C> recherche(a, b, pst->bArriere ? nOptions | kDepuisFin : nOptions & ~kDepuisFin);
        const size_t n = recherche.nTrouve(pst->nPosition);
        pst->bFin = n == kAbsent || (pst->bArriere && n == 0);
        // May wrap round when n is 0 or kAbsent. bFin is then set, and the next step returns
        // before it reads the place.
        pst->nPosition = pst->bArriere ? n - 1 : n + 1;
        return nPosition(n);
      },
      texte, cherche);
}

int32_t Occurrences(SAppelMoteur&, const STexteType& texte, const STexteType& cherche, uint32_t nOptions) {
  return AvecCaracteres(
      [&]<class C>(uint16_t, Vue<C> a, Vue<C> b) {
        // The number is the same from either end, so the direction is dropped.
        const CRecherche<C> recherche(a, b, nOptions & ~kDepuisFin);
        int32_t nNombre = 0;
        for (size_t n = recherche.nTrouve(0); n != kAbsent; n = recherche.nTrouveApres(n)) ++nNombre;
        return nNombre;
      },
      texte, cherche);
}

STexteType Remplace(SAppelMoteur&, const STexteType& texte, const STexteType& cherche,
                    const STexteType& nouveau, uint32_t nOptions) {
  return AvecCaracteres(
      [&]<class C>(uint16_t wType, Vue<C> a, Vue<C> b, Vue<C> c) {
        // The copying below goes from left to right and needs the occurrences in that order.
        const CRecherche<C> recherche(a, b, nOptions & ~kDepuisFin);
        size_t n = recherche.nTrouve(0), nCopies = 0;
        // Answers the text as it came, in its own type; after a replacement the result has the
        // common type of the three texts.
        if (n == kAbsent) return texte;
        std::basic_string<C> resultat;
        // Resumes after the whole occurrence, unlike Occurrences, and searches only the source,
        // never what was put in. "aa" replaced by "b" in "aaa" gives "ba".
        for (; n != kAbsent; n = recherche.nTrouve(nCopies)) {
          resultat.append(a, nCopies, n - nCopies).append(c);
          nCopies = n + b.size();
        }
        return Texte(resultat.append(a, nCopies), wType);
      },
      texte, cherche, nouveau);
}

// Fields between separators

template <class C>
bool bChamp(Vue<C> texte, Vue<C> separateur, int32_t nRang, Vue<C>& champ) {
  size_t nDebut = 0;
  for (;;) {
    // An empty separator leaves the whole text as one field; searching for it would never advance.
    const size_t nFin = separateur.empty() ? kAbsent : texte.find(separateur, nDebut);
    // Counts down, so nRang must be at least 1. In "a;b;" rank 3 is the empty field after the last
    // separator and succeeds, while rank 4 returns false.
    if (--nRang == 0) {
      champ = texte.substr(nDebut, nFin == kAbsent ? kAbsent : nFin - nDebut);
      return true;
    }
    if (nFin == kAbsent) return false;
    nDebut = nFin + separateur.size();
  }
}
template <class C>
int32_t nChamps(Vue<C> texte, Vue<C> separateur) {
  // One more than the separators, so even an empty text has one field, in agreement with bChamp.
  int32_t nNombre = 1;
  if (separateur.empty()) return nNombre;
  for (size_t n = texte.find(separateur); n != kAbsent; n = texte.find(separateur, n + separateur.size()))
    ++nNombre;
  return nNombre;
}

template <class C>
Vue<C> ChampSuivant(CEnumerations::SParcours& st, Vue<C> texte, Vue<C> separateur) {
  // The program may have changed the text in the meantime.
  const size_t nPosition = std::min(st.nPosition, texte.size());
  // Going back, nPosition is the end of what is left. "a;b;c" starts at 5, gives "c" and keeps 3,
  // gives "b" and keeps 1, then gives "a" and sets bFin.
  if (st.bArriere) {
    const Vue<C> reste = texte.substr(0, nPosition);
    const size_t n = separateur.empty() ? kAbsent : reste.rfind(separateur);
    st.bFin = n == kAbsent;
    st.nPosition = n;
    return st.bFin ? reste : reste.substr(n + separateur.size());
  }
  const size_t n = separateur.empty() ? kAbsent : texte.find(separateur, nPosition);
  st.bFin = n == kAbsent;
  // Start of the next field. Without a separator the sum is meaningless, but bFin keeps it from
  // being read.
  st.nPosition = n + separateur.size();
  return texte.substr(nPosition, st.bFin ? kAbsent : n - nPosition);
}

STexteType Extrait(SAppelMoteur& appel, const STexteSource& texte, int32_t nRang,
                   const STexteType& separateur, uint32_t nSens) {
  return AvecCaracteres(
      [&]<class C>(uint16_t wType, Vue<C> a, Vue<C> b) {
        Vue<C> champ;
        if (nRang > kDernier) {
          // Turns a rank from the end into one from the start: of 3 fields, rank 1 becomes 3, and
          // rank 4 becomes 0, which the next line refuses.
          const int32_t n = nSens & kDepuisFin && nRang > 0 ? nChamps(a, b) + 1 - nRang : nRang;
          return n > 0 && bChamp(a, b, n, champ) ? Texte(champ, wType) : TexteEOT(wType);
        }
        CEnumerations::SParcours* const pst = pstParcours(appel, texte.pSource, nRang, a.size());
        if (!pst) return TexteEOT(wType);
        // An empty field comes back as an empty text, whereas TexteEOT says that there are no
        // more. A loop in the program can tell them apart.
        if (!pst->bFin) return Texte(ChampSuivant(*pst, a, b), wType);
        appel.composant.m_clEnumerations.Termine(texte.pSource);
        return TexteEOT(wType);
      },
      texte, separateur);
}
STexteType ExtraitTabulation(SAppelMoteur& appel, const STexteSource& texte, int32_t nRang) {
  // The tab is given as an ANSI text; AvecCaracteres brings it to the kind of the other text.
  return Extrait(appel, texte, nRang, {CXChaine("\t"), zqChaîne}, 0);
}

// Comparisons

int nCompare(uint32_t nOptions, Vue<char> a, Vue<char> b) {
  return nCompareChaineOptionsA(nOptions, a, b);
}
int nCompare(uint32_t nOptions, Vue<char16_t> a, Vue<char16_t> b) {
  return nCompareChaineOptionsW(nOptions, a, b);
}
size_t nPrepare(uint32_t nOptions, Vue<char> texte) {
  // Scratch space: only the number of characters that remain is of use to the caller.
  std::string prepare(texte.size(), 0);
  return nSupprimeEspacesA(texte, nOptions, prepare.data());
}
size_t nPrepare(uint32_t nOptions, Vue<char16_t> texte) {
  std::u16string prepare(texte.size(), 0);
  return nPrepareComparaisonW(texte, nOptions, prepare.data());
}

int32_t Compare(SAppelMoteur&, const STexteType& texte1, const STexteType& texte2, uint32_t nOptions) {
  return AvecCaracteres([&]<class C>(uint16_t, Vue<C> a, Vue<C> b) { return nCompare(nOptions, a, b); },
                        texte1, texte2);
}

/// How much of the start or end of the first text is equal to the second one. What the options leave out may
/// make that part longer.
template <bool bFin>
int32_t LongueurPartie(SAppelMoteur&, const STexteType& texte, const STexteType& partie, uint32_t nOptions) {
  return AvecCaracteres(
      [&]<class C>(uint16_t, Vue<C> a, Vue<C> b) {
        if (b.size() > a.size()) return 0;
        const auto Bout = [=](size_t n) { return bFin ? a.substr(a.size() - n) : a.substr(0, n); };
        size_t nLongueur = b.size();
        // Without these options no character is left out, so the part must be exactly as long as
        // the second text.
        if (nOptions & (OC_BLANCS | OC_SYMBOLES)) {
          // The shortest part that keeps as many characters: first a bound, then halves.
          const size_t nVoulus = nPrepare(nOptions, b);
          const auto bSuffit = [&](size_t n) { return nPrepare(nOptions, Bout(n)) >= nVoulus; };
          size_t nTrop = nLongueur;
          // nLongueur is the shortest length not yet ruled out, nTrop one to try, which roughly
          // doubles until it suffices or takes in the whole text.
          while (nTrop < a.size() && !bSuffit(nTrop)) {
            nLongueur = nTrop + 1;
            nTrop = std::min(2 * nTrop + 1, a.size());
          }
          // Halving works because a longer part keeps at least as many characters. With spaces
          // left out, "abc" against "a b c" tries 3, then 5, then 4, and settles on 5.
          while (nLongueur < nTrop) {
            const size_t nMilieu = (nLongueur + nTrop) / 2;
            bSuffit(nMilieu) ? nTrop = nMilieu : nLongueur = nMilieu + 1;
          }
        }
        // So far only numbers of characters were matched; this comparison decides whether the part
        // is equal.
        return nCompare(nOptions, Bout(nLongueur), b) == 0 ? static_cast<int32_t>(nLongueur) : 0;
      },
      texte, partie);
}

int32_t TailleCommune(SAppelMoteur&, const STexteType& texte1, const STexteType& texte2, uint32_t nOptions) {
  // With a buffer, bytes are compared as they are: only the direction survives, not case folding
  // or whole words.
  if (texte1.wType == zqBuffer || texte2.wType == zqBuffer) nOptions &= kDepuisFin;
  return AvecCaracteres(
      [&]<class C>(uint16_t, Vue<C> a, Vue<C> b) {
        const bool bFin = nOptions & kDepuisFin;
        const auto Commune = [=](Vue<C> x, Vue<C> y) -> size_t {
          return bFin ? std::ranges::mismatch(x.rbegin(), x.rend(), y.rbegin(), y.rend()).in1 - x.rbegin()
                      : std::ranges::mismatch(x, y).in1 - x.begin();
        };
        // The folded texts are temporaries that live until this statement ends, so Commune returns
        // a count and no iterator. The count fits the originals, as folding keeps lengths.
        size_t n = nOptions & kSansCasse ? Commune(Plie(a), Plie(b)) : Commune(a, b);
        if (nOptions & kMotComplet) {
          while (n > 0 && n < a.size() && !bSepare(a[bFin ? a.size() - n - 1 : n])) --n;
        }
        return static_cast<int32_t>(n);
      },
      texte1, texte2);
}

}  // namespace

// The shorter forms pass 0 for what the program left out: no options, and a search from the first
// character.
ENTREE(Position_1, [](SAppelMoteur& appel, const STexteType& texte, const STexteType& cherche) {
  return ChercheTexte(appel, texte, cherche, 0, 0);
})
ENTREE(Position_2, [](SAppelMoteur& appel, const STexteType& texte, const STexteType& cherche,
                      int32_t nDebut) { return ChercheTexte(appel, texte, cherche, nDebut, 0); })
ENTREE(Position_3, ChercheTexte)
ENTREE(PositionOccurrence_1,
       [](SAppelMoteur& appel, const STexteSource& texte, const STexteType& cherche, int32_t nRang) {
         // Takes an STexteSource, because an enumeration finds its walk again by pSource and not
         // by the characters.
         return PositionOccurrence(appel, texte, cherche, nRang, 0);
       })
ENTREE(PositionOccurrence_2, PositionOccurrence)
ENTREE(ChaîneOccurrence_1, [](SAppelMoteur& appel, const STexteType& texte, const STexteType& cherche) {
  return Occurrences(appel, texte, cherche, 0);
})
ENTREE(ChaîneOccurrence_2, Occurrences)
ENTREE(Remplace_1, [](SAppelMoteur& appel, const STexteType& texte, const STexteType& cherche,
                      const STexteType& nouveau) { return Remplace(appel, texte, cherche, nouveau, 0); })
ENTREE(Remplace_2, Remplace)

ENTREE(ExtraitChaîne_1, ExtraitTabulation)
ENTREE(ExtraitChaîne_2,
       [](SAppelMoteur& appel, const STexteSource& texte, int32_t nRang, const STexteType& separateur) {
         // Direction 0 counts plain ranks from the start; enumerating ranks carry their own
         // direction.
         return Extrait(appel, texte, nRang, separateur, 0);
       })
ENTREE(ExtraitChaîne_3, Extrait)

ENTREE(ChaîneCompare_1, [](SAppelMoteur& appel, const STexteType& texte1, const STexteType& texte2) {
  return Compare(appel, texte1, texte2, 0);
})
ENTREE(ChaîneCompare_2, Compare)
ENTREE(ChaîneCommencePar_1, [](SAppelMoteur& appel, const STexteType& texte, const STexteType& debut) {
  return LongueurPartie<false>(appel, texte, debut, 0);
})
ENTREE(ChaîneCommencePar_2, LongueurPartie<false>)
ENTREE(ChaîneFinitPar_1, [](SAppelMoteur& appel, const STexteType& texte, const STexteType& fin) {
  // Answers a length, not just yes or no; without options it is that of the second text, or 0.
  return LongueurPartie<true>(appel, texte, fin, 0);
})
ENTREE(ChaîneFinitPar_2, LongueurPartie<true>)
ENTREE(TailleCommune_1, [](SAppelMoteur& appel, const STexteType& texte1, const STexteType& texte2) {
  return TailleCommune(appel, texte1, texte2, 0);
})
ENTREE(TailleCommune_2, TailleCommune)
