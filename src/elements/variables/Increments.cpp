/*
 * Adds to dates, times and durations in place. Operand and factor become a count of the given unit
 * or, without a unit, an amount that the operand's type decides; units of fixed length are scaled
 * to milliseconds, while years and months go through calendar helpers. Subtraction is the same
 * call with a negative factor. The four functions only answer a ResultatIncrement, which
 * bSignaleErreurIncrement then turns into an error and a boolean.
 */
#include "elements/variables/Increments.h"

#include "foundation/errors/Error.h"
#include "kovalin/conversion.h"
#include "values/Valeur.h"
#include "values/calendar/Duree.h"
#include "values/calendar/TextesDateHeure.h"
#include "values/conversion/ErreurConversion.h"

namespace {

// The order matters: units from kJour to kMilliseconde, less kJour, index kMillisecondes, and so
// do the kEn units less kEnJours. kHeure - kJour is 1 and finds 3600000.
enum Unite : int32_t {
  kSansUnite = -1,
  kAnnee,
  kMois,
  kJour,
  kHeure,
  kMinute,
  kSeconde,
  kMilliseconde,
  kEnJours = 28,
  kEnHeures,
  kEnMinutes,
  kEnSecondes,
  kEnMillisecondes
};

/// Milliseconds of the units from day to millisecond.
constexpr int64_t kMillisecondes[] = {kMillisecondesJour, 3600000, 60000, 1000, 1};

bool bDuree(const SValeurVM* pclOperande) {
  return pclOperande && pclOperande->stType.wCodeNu() == zqDurée;
}

/// Products wrap like sums of durations.
int64_t nProduit(int64_t a, int64_t b) {
  // Unsigned arithmetic makes the wrapping defined, which a signed product would not.
  return static_cast<int64_t>(static_cast<uint64_t>(a) * b);
}

bool bConvertit(const SValeurVM& operande, void* pCible, uint16_t wCible) {
  SValeurVM copie = operande;  // the engine leaves it alone without option 1
  return nConversionDepassementEx(copie.tabContenu, operande.stType.wCodeNu(), pCible, wCible, 0) <
         CR_MEMOIRE;
}

/// How many units to add.
bool bCompte(const SValeurVM* pclOperande, int64_t nFacteur, int64_t& nCompte) {
  int32_t nOperande = 1;
  if (pclOperande && !bConvertit(*pclOperande, &nOperande, zqEntier_4)) return false;
  nCompte = nProduit(nFacteur, nOperande);
  return true;
}

ResultatIncrement nSelon(bool bTient, ResultatIncrement nEchec) {
  return bTient ? RI_FAIT : nEchec;
}

}  // namespace

ResultatIncrement nIncrementeHeure(const SValeurVM* pclOperande, int32_t nUnite, char* pszHeure,
                                   int32_t nLongueur, int64_t nFacteur) {
  int64_t nCompte;
  if (nUnite == kSansUnite) {
    if (!bDuree(pclOperande)) return RI_INAPPLICABLE;
    nCompte = nProduit(pclOperande->Contenu<int64_t>(), nFacteur);
    nUnite = kMilliseconde;
  } else if (nUnite < kHeure || nUnite > kMilliseconde || !bCompte(pclOperande, nFacteur, nCompte)) {
    return RI_INAPPLICABLE;
  }
  // Each part takes two characters behind those before it, so seconds need more than 2 * (5 - 3) =
  // 4. Adding seconds to a text of 4 characters succeeds and changes nothing.
  if (nLongueur <= 2 * (nUnite - kHeure)) return RI_FAIT;  // the text has no such part
  return nSelon(
      nAjouteMillisecondesHeureTexte(pszHeure, nProduit(nCompte, kMillisecondes[nUnite - kJour]), nLongueur),
      RI_HEURE);
}

ResultatIncrement nIncrementeDate(const SValeurVM* pclOperande, int32_t nUnite, char* pszDate,
                                  int32_t nFacteur) {
  int64_t nCompte;
  if (nUnite == kSansUnite && bDuree(pclOperande)) {
    // Only whole days count, cut toward zero before the factor applies: 36 hours give 1 day, or
    // one day back with the factor -1.
    nCompte = nProduit(pclOperande->Contenu<int64_t>() / kMillisecondesJour, nFacteur);
  } else if (!bCompte(pclOperande, nFacteur, nCompte)) {
    return RI_INAPPLICABLE;
  }
  switch (nUnite) {
    case kAnnee:
      return nSelon(bAjouteAnneesDateTexte(pszDate, nCompte), RI_DATE);
    case kMois:
      return nSelon(bAjouteMoisDateTexte(pszDate, nCompte), RI_DATE);
    case kJour:
    // A plain number without a unit counts days here, whereas times, date-times and durations then
    // accept only a duration.
    case kSansUnite:
      return nSelon(bAjouteJoursDateTexte(pszDate, nCompte), RI_DATE);
    default:
      return RI_INAPPLICABLE;
  }
}

ResultatIncrement nIncrementeDateHeure(const SValeurVM* pclOperande, int32_t nUnite, SDateHeure& stDateHeure,
                                       int32_t nFacteur) {
  if (nUnite == kSansUnite) {
    if (!bDuree(pclOperande)) return RI_INAPPLICABLE;
    const int64_t nDuree = nProduit(pclOperande->Contenu<int64_t>(), nFacteur);
    return nSelon(stDateHeure.bAjouteMillisecondes(nDuree), RI_DATE);
  }
  int64_t nCompte;
  if (nUnite < kAnnee || nUnite > kMilliseconde || !bCompte(pclOperande, nFacteur, nCompte))
    return RI_INAPPLICABLE;
  switch (nUnite) {
    case kAnnee:
      return nSelon(stDateHeure.bAjouteAnnees(nCompte), RI_DATE);
    case kMois:
      return nSelon(stDateHeure.bAjouteMois(nCompte), RI_DATE);
    case kJour:
      return nSelon(stDateHeure.bAjouteJours(nCompte), RI_DATE);
    default:
      // Days were handled above, so this serves hours and smaller: 2 hours give 2 * 3600000 =
      // 7200000.
      return nSelon(stDateHeure.bAjouteMillisecondes(nProduit(nCompte, kMillisecondes[nUnite - kJour])),
                    RI_HEURE);
  }
}

ResultatIncrement nIncrementeDuree(const SValeurVM* pclOperande, int32_t nUnite, int64_t& nDuree,
                                   int32_t nFacteur) {
  int64_t nAjout;
  if (nUnite == kSansUnite) {
    if (!bDuree(pclOperande)) return RI_INAPPLICABLE;
    nAjout = nProduit(pclOperande->Contenu<int64_t>(), nFacteur);
  } else if (nUnite >= kEnJours && nUnite <= kEnSecondes) {
    // These units accept fractions: 1.5 with kEnHeures and the factor 1 gives 1.5 * 3600000 =
    // 5400000 milliseconds.
    double rOperande = 1;
    if (pclOperande && !bConvertit(*pclOperande, &rOperande, zqRéel_8)) return RI_INAPPLICABLE;
    const double rAjout = rOperande * nFacteur * kMillisecondes[nUnite - kEnJours];
    // The negated test refuses NaN as well. Beyond this range the cast to int64_t would be
    // undefined.
    if (!(std::abs(rAjout) < 0x1p63)) return RI_INAPPLICABLE;
    nAjout = static_cast<int64_t>(rAjout);
  } else {
    // kEnMillisecondes is counted in integers like kMilliseconde. Years and months lie below kJour
    // and are refused, as a duration has no calendar to measure them by.
    const int32_t nPartie = nUnite == kEnMillisecondes ? int32_t{kMilliseconde} : nUnite;
    if (nPartie < kJour || nPartie > kMilliseconde || !bCompte(pclOperande, nFacteur, nAjout))
      return RI_INAPPLICABLE;
    nAjout = nProduit(nAjout, kMillisecondes[nPartie - kJour]);
  }
  AjouteDuree(nDuree, nAjout);
  return RI_FAIT;
}

bool bSignaleErreurIncrement(ResultatIncrement nResultat, uint32_t nErreur, const STypeVM& stOperande,
                             uint16_t wCible, CXError* pclErreur) {
  // Range failures replace the caller's error with their own number; only RI_INAPPLICABLE reports
  // nErreur.
  switch (nResultat) {
    case RI_FAIT:
      return true;
    case RI_CONVERSION:
      SErreurConversion::InitTypeEtCode(stOperande, wCible).Signale(pclErreur);
      return false;
    case RI_HEURE:
      nErreur = 1103;
      break;
    case RI_DATE:
      nErreur = 1104;
      break;
    case RI_INAPPLICABLE:
      break;
  }
  if (pclErreur) pclErreur->SetErreur(nErreur);
  return false;
}
