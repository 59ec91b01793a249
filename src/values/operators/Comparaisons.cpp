/*
 * Answers questions about two values: equal, greater, less, loosely equal, begins with, and the
 * logical and, or and not. Exact questions go through nOrdonne, where nCompare gives a sign that a
 * small function per operator turns into the answer. Loose questions go through nCompareSouple,
 * which picks one of three text functions by the pair of types, and logical ones through nCombine,
 * which converts both sides to booleans. The answer goes to *pnResultat and the return value is a
 * status; the callbacks leave *pnResultat alone when they return an error.
 */
#include <limits>
#include <memory>
#include <new>
#include <optional>

#include "elements/ObjetNatif.h"
#include "foundation/strings/locale/Comparaison.h"
#include "foundation/strings/locale/Pliage.h"
#include "values/Types.h"
#include "values/calendar/Duree.h"
#include "values/calendar/TextesDateHeure.h"
#include "values/operators/Operandes.h"
#include "values/operators/Reels.h"

namespace {

/// Of two reals that are equal one may still be greater.
enum class Question { Egalite, Ordre, Comparaison };

// Each comparison is 0 or 1, so the difference is 1, 0 or -1; callers negate it when they have
// swapped the operands.
constexpr int32_t nSigne(std::strong_ordering ordre) {
  return (ordre > 0) - (ordre < 0);
}

// Take a slightly above b, close enough for bProches: Egalite and Comparaison give 0, but Ordre
// skips the tolerance and gives 1. With a NaN, Ordre gives 0, so neither greater nor less holds.
int32_t nCompareReels(Question eQuestion, double a, double b) {
  if (eQuestion != Question::Ordre && bProches(a, b)) return 0;
  // For Egalite the 1 means only "different" and says nothing about which side is greater.
  return eQuestion == Question::Egalite ? 1 : (a > b) - (a < b);
}

/// Reals of two sizes are equal as the smaller ones.
int32_t nCompareReels(Question eQuestion, float a, double b) {
  // The float nearest to 0.1 is a little above the double 0.1, so b is rounded to a float first
  // and the two are then equal. The range test comes before the cast because converting a double
  // beyond the range of float is undefined. The other questions keep b in full.
  constexpr double kMaximum = std::numeric_limits<float>::max();
  if (eQuestion == Question::Egalite && b >= -kMaximum && b <= kMaximum) b = static_cast<float>(b);
  return nCompareReels(eQuestion, double{a}, b);
}

// A text equals a date-time that it begins.
int32_t nCompareDateHeure(const SDateHeure& a, const char* pszB) {
  // A null text counts as an empty one.
  return nCompareDateHeureTexte(a, pszB ? pszB : "");
}
int32_t nCompareDateHeure(const SDateHeure& a, const SDateTexte& b) {
  SDateTexte date;
  // The date-time is reduced to its date and compared as text, so any hour of a day equals that
  // day. The overload for times does the same with the time and ignores the day.
  a.FormateDateTexte(date.szTexte);
  return nCompareTexte(date.szTexte, b.szTexte);
}
int32_t nCompareDateHeure(const SDateHeure& a, const SHeureTexte& b) {
  SHeureTexte heure;
  a.FormateHeureTexte(heure.szTexte);
  return nCompareTexte(heure.szTexte, b.szTexte);
}

/// Below, equal to or above 0; nothing when the objects have no order.
std::optional<int32_t> nCompare(Question eQuestion, uint16_t wPaire, const COperande& a, const COperande& b) {
  switch (wPaire) {
    case Paire(zqBooléen, zqBooléen):
    case Paire(zqEntier_4, zqEntier_4):
      // Booleans are read as 4-byte integers too, so their stored values are compared.
      return nSigne(a.Lit<zqEntier_4>() <=> b.Lit<zqEntier_4>());
    case Paire(zqEntier_8, zqEntier_8):
      return nSigne(a.Lit<zqEntier_8>() <=> b.Lit<zqEntier_8>());
    case Paire(zqRéel_4, zqRéel_4):
      // Both sides are widened by hand to reach the overload for two doubles; two bare floats
      // would pick the one for a float and a double, which rounds its second argument.
      return nCompareReels(eQuestion, double{a.Lit<zqRéel_4>()}, double{b.Lit<zqRéel_4>()});
    case Paire(zqRéel_8, zqRéel_8):
      return nCompareReels(eQuestion, a.Lit<zqRéel_8>(), b.Lit<zqRéel_8>());
    case Paire(zqRéel_4, zqRéel_8):
      return nCompareReels(eQuestion, a.Lit<zqRéel_4>(), b.Lit<zqRéel_8>());
    case Paire(zqRéel_8, zqRéel_4):
      // The operands are swapped to use the one mixed overload, and the sign is turned back. For
      // Egalite a 1 becomes -1, which still means different. The swapped date-time pairs below
      // work the same way.
      return -nCompareReels(eQuestion, b.Lit<zqRéel_4>(), a.Lit<zqRéel_8>());
    case Paire(zqMonétaire, zqMonétaire):
      return SMonetaire::nCompare(a.Lit<zqMonétaire>(), b.Lit<zqMonétaire>());
    case Paire(zqNumérique, zqNumérique):
      return CNumerique::nCompare(a.Lit<zqNumérique>(), b.Lit<zqNumérique>());
    case Paire(zqChaîne, zqChaîne):
    case Paire(zqChaîneUnicode, zqChaîneUnicode):
    case Paire(zqBuffer, zqBuffer):
      // Compares the stored bytes, so case and accents count, and a text comes before a longer one
      // that it begins. Equality needs no order: views of different lengths are already unequal.
      return eQuestion == Question::Egalite ? a.Vue() != b.Vue() : nSigne(a.Vue() <=> b.Vue());
    case Paire(zqDateHeure, zqDateHeure):
      return SDateHeure::nCompare(a.Lit<zqDateHeure>(), b.Lit<zqDateHeure>());
    case Paire(zqDateHeure, zqChaîne):
      return nCompareDateHeure(a.Lit<zqDateHeure>(), b.Lit<zqChaîne>());
    case Paire(zqChaîne, zqDateHeure):
      return -nCompareDateHeure(b.Lit<zqDateHeure>(), a.Lit<zqChaîne>());
    case Paire(zqDateHeure, zqDate):
      return nCompareDateHeure(a.Lit<zqDateHeure>(), b.Lit<zqDate>());
    case Paire(zqDate, zqDateHeure):
      return -nCompareDateHeure(b.Lit<zqDateHeure>(), a.Lit<zqDate>());
    case Paire(zqDateHeure, zqHeure):
      return nCompareDateHeure(a.Lit<zqDateHeure>(), b.Lit<zqHeure>());
    case Paire(zqHeure, zqDateHeure):
      return -nCompareDateHeure(b.Lit<zqDateHeure>(), a.Lit<zqHeure>());
    case Paire(zqDurée, zqDurée):
      return nCompareDuree(a.Lit<zqDurée>().nValeur, b.Lit<zqDurée>().nValeur);
  }
  // Only objects are left at this point. They can be the same or not, but neither comes first, so
  // any question other than equality gets no value, which nOrdonne reports as CR_INCOMPARABLES.
  if (eQuestion != Question::Egalite) return {};
  if (wPaire == Paire(kInterface, kInterface)) {
    auto* const piObjet = a.pObjet<IObjetDynamique>();
    // The left object answers whether the right one is the same. A null on the left gives
    // "different" without looking at the right.
    return piObjet && piObjet->bEstMemeObjet(b.pObjet<IObjetDynamique>()) ? 0 : 1;
  }
  auto* const piObjet = a.pObjet<IObjetNatif>();
  // Every pair without a case ends here and is read as two IObjetNatif, so gstComparaison must
  // lead to no others. bEstMemeObjet is called only on objects of version 4 or later; older ones
  // count as different.
  return piObjet && piObjet->nGetVersion() >= 4 && piObjet->bEstMemeObjet(b.pObjet<IObjetNatif>()) ? 0 : 1;
}

/// Answers with what the order of the two values gives.
template <class Resultat>
int32_t nOrdonne(COperande&& gauche, COperande&& droite, int32_t* pnResultat, uint32_t* pnMarques,
                 Question eQuestion, Resultat resultat) {
  // The callback reads gauche and droite by reference, after nOpere has had them, and the pair
  // tells it how.
  return nOpere(gstComparaison, gauche, droite, pnMarques, [&](uint16_t wPaire) -> int32_t {
    const std::optional<int32_t> nOrdre = nCompare(eQuestion, wPaire, gauche, droite);
    if (!nOrdre) return CR_INCOMPARABLES;
    *pnResultat = resultat(*nOrdre);
    return CR_OK;
  });
}

// How texts and buffers are compared whatever their details: 1 or 0, or an error.

template <auto* pfnCompare, bool bCommencePar>
int32_t bEgaux(std::string_view a, std::string_view b) {
  // pfnCompare gives 0 for a match, which becomes the answer 1. With bCommencePar true it has to
  // match only the beginning of a.
  return pfnCompare(a, b, bCommencePar) == 0;
}

// Compares bytes as they are. An empty b begins everything. 16-bit texts can use it too, as a
// common beginning in bytes is one in units when both sizes are even.
int32_t bCommence(std::string_view a, std::string_view b) {
  return a.starts_with(b);
}

/// For texts of 16 bits, as the comparison options see them.
template <uint32_t nOptions>
int32_t bCommenceUnicode(std::string_view a, std::string_view b) {
  // One block holds both prepared texts, b right behind the room for a. Sizes are in bytes: 10 and
  // 6 bytes need 5 + 3 units, and b starts at index 5. nPrepareComparaisonW must therefore write
  // no more units than it reads.
  const size_t nUnites = a.size() / 2;
  // nothrow turns a lack of memory into CR_MEMOIRE, which travels in the same integer as the
  // answers 1 and 0.
  const std::unique_ptr<char16_t[]> pPlaces(new (std::nothrow) char16_t[nUnites + b.size() / 2]);
  if (!pPlaces) return CR_MEMOIRE;
  const auto Prepare = [](std::string_view texte, char16_t* pPlace) -> std::u16string_view {
    const auto* const pwszTexte = reinterpret_cast<const char16_t*>(texte.data());
    return {pPlace, nPrepareComparaisonW({pwszTexte, texte.size() / 2}, nOptions, pPlace)};
  };
  // Both texts are prepared with the same options, so a plain test of units is enough. The views
  // point into pPlaces, which lives until the answer is known.
  return Prepare(a, pPlaces.get()).starts_with(Prepare(b, pPlaces.get() + nUnites));
}

struct SComparaisonSouple {
  // Each function gives 1, 0 or a status from CR_MEMOIRE on. The three serve pairs of zqChaîne,
  // zqChaîneUnicode and zqBuffer.
  int32_t (*pfnTextes)(std::string_view a, std::string_view b);
  int32_t (*pfnUnicode)(std::string_view a, std::string_view b);  // null: refused
  int32_t (*pfnBuffers)(std::string_view a, std::string_view b);
};

int32_t nCompareSouple(COperande&& gauche, COperande&& droite, int32_t* pnResultat, uint32_t* pnMarques,
                       const SComparaisonSouple& stComparaison) {
  return nOpere(gstComparaison, gauche, droite, pnMarques, [&](uint16_t wPaire) -> int32_t {
    // Both sides must be of the same kind. Numbers, dates, mixed pairs and a kind whose function
    // is null all end as nullptr and are refused.
    const auto pfnCompare = wPaire == Paire(zqChaîne, zqChaîne)                 ? stComparaison.pfnTextes
                            : wPaire == Paire(zqChaîneUnicode, zqChaîneUnicode) ? stComparaison.pfnUnicode
                            : wPaire == Paire(zqBuffer, zqBuffer)               ? stComparaison.pfnBuffers
                                                                                : nullptr;
    if (!pfnCompare) return CR_OPERATION_REFUSEE;
    const int32_t nReponse = pfnCompare(gauche.Vue(), droite.Vue());
    // Tells errors from answers: 0 and 1 lie below CR_MEMOIRE, so they alone reach *pnResultat.
    if (nReponse >= CR_MEMOIRE) return nReponse;
    *pnResultat = nReponse;
    return CR_OK;
  });
}

/// Both operands count, whatever the first one says.
template <class Combine>
int32_t nCombine(COperande&& gauche, COperande&& droite, int32_t* pnResultat, uint32_t* pnMarques,
                 Combine combine) {
  // Converted before any combining, so "true or X" still fails when X has no boolean value. If
  // both sides fail, the left one's status is returned.
  const int32_t nGauche = gauche.nConvertit(zqBooléen, pnMarques, MO_GAUCHE);
  if (nGauche >= CR_MEMOIRE) return nGauche;
  const int32_t nDroite = droite.nConvertit(zqBooléen, pnMarques, MO_DROITE);
  if (nDroite >= CR_MEMOIRE) return nDroite;
  *pnResultat = combine(gauche.Lit<zqBooléen>() != 0, droite.Lit<zqBooléen>() != 0);
  // Statuses below CR_MEMOIRE do not stop the answer; the larger of the two is passed on.
  return std::max(nGauche, nDroite);
}

}  // namespace

// The variable part takes whatever Commun wants after the marks. It has to be variadic, since the
// commas in braces and lambdas would otherwise split it into several macro arguments.
#define OPERATEUR(Nom, Commun, ...)                                                            \
  int32_t Nom(const void* pGauche, uint16_t wGauche, const void* pDroite, uint16_t wDroite,    \
              int32_t* pnResultat, uint32_t* pnMarques) {                                      \
    return Commun({pGauche, wGauche}, {pDroite, wDroite}, pnResultat, pnMarques, __VA_ARGS__); \
  }

OPERATEUR(nEgalite, nOrdonne, Question::Egalite, [](int32_t nOrdre) { return nOrdre == 0; })
OPERATEUR(nSuperieur, nOrdonne, Question::Ordre, [](int32_t nOrdre) { return nOrdre > 0; })
OPERATEUR(nInferieur, nOrdonne, Question::Ordre, [](int32_t nOrdre) { return nOrdre < 0; })
OPERATEUR(nComparaison, nOrdonne, Question::Comparaison, [](int32_t nOrdre) { return nOrdre; })

OPERATEUR(nPresqueEgal, nCompareSouple,
          {bEgaux<nCompareChaineSouple, false>, nullptr, bEgaux<nCompareChaineSouple, false>})
OPERATEUR(nSoupleEgal, nCompareSouple,
          {bEgaux<nCompareChaineTresSouple, false>, nullptr, bEgaux<nCompareOctetsTresSouple, false>})
OPERATEUR(nCommencePar, nCompareSouple, {bCommence, bCommence, bCommence})
// Buffers are compared as a whole here.
OPERATEUR(nCommenceParSouple, nCompareSouple,
          {bEgaux<nCompareChaineSouple, true>, bCommenceUnicode<OC_BLANCS | OC_ACCENTS | OC_CASSE>,
           bEgaux<nCompareChaineSouple, false>})
OPERATEUR(nCommenceParTresSouple, nCompareSouple,
          {bEgaux<nCompareChaineTresSouple, true>, bCommenceUnicode<OC_SYMBOLES | OC_ACCENTS | OC_CASSE>,
           bEgaux<nCompareOctetsTresSouple, false>})

OPERATEUR(nETLogique, nCombine, [](bool a, bool b) { return a && b; })
OPERATEUR(nOULogique, nCombine, [](bool a, bool b) { return a || b; })

int32_t nNONLogique(const void* pOperande, uint16_t wOperande, int32_t* pnResultat, uint32_t* pnMarques) {
  COperande operande(pOperande, wOperande);
  const int32_t nStatut = operande.nConvertit(zqBooléen, pnMarques, MO_GAUCHE);
  // The answer is written only when the conversion gave a boolean, but a remark below CR_MEMOIRE
  // is still returned with it.
  if (nStatut < CR_MEMOIRE) *pnResultat = operande.Lit<zqBooléen>() == 0;
  return nStatut;
}
