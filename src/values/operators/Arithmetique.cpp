/*
 * Computes sums, differences, products, quotients, remainders and opposites of values whose types
 * are known only at run time. Each public operator wraps its raw pointers and type codes into two
 * operands and a result. nCalcule then hands the operands to nOpere with the operator's matrix and
 * a callback, and the pair of types the callback receives selects the typed arithmetic in a
 * switch. Pairs that a sum, difference or product does not treat itself fall through to one shared
 * template for plain numbers. The value and its type code go to the caller's places, while the
 * return value carries only a status.
 */
#include "values/calendar/Duree.h"
#include "values/calendar/TextesDateHeure.h"
#include "values/conversion/Nombres.h"
#include "values/numbers/AllocateurNumerique.h"
#include "values/operators/Operandes.h"
#include "values/operators/Reels.h"

namespace {

/// Where a result goes. Nothing is written after an error.
class CResultat {
 public:
  CResultat(void* pPlace, uint16_t* pwCode, uint32_t* pnMarques)
      : m_pPlace(pPlace), m_pwCode(pwCode), m_pnMarques(pnMarques) {}

  // Returns CR_OK so that a case can end in a single return. The compiler does not tie wCode to T,
  // so each call must pass the code whose stored form T is.
  template <class T>
  int32_t nPose(uint16_t wCode, const T& valeur) {
    EcritDonnee(m_pPlace, valeur);
    *m_pwCode = wCode;
    return CR_OK;
  }
  /// In 4 bytes when it fits.
  int32_t nPoseEntier(int64_t nValeur) {
    // The cast keeps the low 32 bits and the comparison widens them again, so a difference means
    // that something was lost. 2147483647 survives and takes 4 bytes; 2147483648 turns into
    // -2147483648, differs, and takes 8.
    const auto nCourte = static_cast<int32_t>(nValeur);
    return nCourte == nValeur ? nPose(zqEntier_4, nCourte) : nPose(zqEntier_8, nValeur);
  }
  int32_t nPoseDuree(int64_t nMillisecondes) { return nPose(zqDurée, nMillisecondes); }
  int32_t nPoseMonetaire(const SMonetaire& stValeur, bool bTient) {
    // The amount is written before bTient is looked at, so a caller who gets CR_DEPASSEMENT also
    // finds the value as SMonetaire left it, with its type code.
    nPose(zqMonétaire, stValeur);
    if (bTient) return CR_OK;
    if (m_pnMarques) *m_pnMarques |= MO_MONETAIRE;
    return CR_DEPASSEMENT;
  }

  // nCalcule passes this to nOpere, so what is marked there and what nPoseMonetaire marks gather
  // in one word; that is why the latter uses |= and does not assign.
  uint32_t* pnMarques() const { return m_pnMarques; }

 private:
  void* m_pPlace;
  uint16_t* m_pwCode;
  // May be null: nPoseMonetaire tests it before adding its mark. The two places above are written
  // without a test and must exist.
  uint32_t* m_pnMarques;
};

// The operators on numbers. Integers of 8 bytes wrap.

struct Plus {
  // Unsigned because overflow of signed integers is undefined in C++, while unsigned sums wrap
  // modulo 2^64. The largest int64_t plus 1 thus comes back as the smallest one once the result is
  // read as signed.
  static uint64_t nEntiers(uint64_t a, uint64_t b) { return a + b; }
  static double rReels(double a, double b) { return a + b; }
  // A member that changes its own object and returns whether the amount held; nCalculeNombres
  // therefore calls it on a copy of the left operand.
  static constexpr auto pfnMonetaires = &SMonetaire::bAjoute;
  static constexpr auto pfnNumeriques = &CNumerique::nAjoute;
};
struct Moins {
  static uint64_t nEntiers(uint64_t a, uint64_t b) { return a - b; }
  static double rReels(double a, double b) { return a - b; }
  static constexpr auto pfnMonetaires = &SMonetaire::bSoustrait;
  static constexpr auto pfnNumeriques = &CNumerique::nRetranche;
};
struct Fois {
  // The low 64 bits of a product are the same for signed and unsigned factors: -2 arrives as 2^64
  // - 2, and times 3 it gives 2^64 - 6, which reads as -6.
  static uint64_t nEntiers(uint64_t a, uint64_t b) { return a * b; }
  static double rReels(double a, double b) { return a * b; }
  static constexpr auto pfnMonetaires = &SMonetaire::bMultiplie;
  static constexpr auto pfnNumeriques = &CNumerique::nMultiplie;
};

using OperationNumerique = int32_t(const CNumerique& a, const CNumerique& b, CNumerique& resultat);

// The result is a number in a block of gclAllocateurNumerique, and the caller's place receives the
// pointer to it. From then on the block belongs to whoever holds the result; until then each way
// out has to give it back.
int32_t nCalculeNumeriques(OperationNumerique* pfnOperation, const COperande& a, const COperande& b,
                           CResultat& resultat) {
  CNumerique* const pclResultat = gclAllocateurNumerique.pclAlloue();
  if (!pclResultat) return CR_MEMOIRE;
  const int32_t nStatut = pfnOperation(a.Lit<zqNumérique>(), b.Lit<zqNumérique>(), *pclResultat);
  // SN_REFUS means that there is no result, whatever the operation, so the block is freed and
  // nothing is written. Other flags leave a usable number, and nSelonStatut turns them into the
  // status.
  if (nStatut & SN_REFUS) {
    gclAllocateurNumerique.Libere(pclResultat);
    return CR_DIVISION_PAR_ZERO;
  }
  resultat.nPose(zqNumérique, pclResultat);
  return nSelonStatut(nStatut);
}

// Only pairs of equal types have a case. An integer and a real, or two small integers, must have
// been brought to one of these pairs before, or they end in CR_OPERATION_REFUSEE.
template <class Operateur>
int32_t nCalculeNombres(uint16_t wPaire, const COperande& a, const COperande& b, CResultat& resultat) {
  switch (wPaire) {
    case Paire(zqEntier_8, zqEntier_8):
      // The sum is made in 8 bytes and then shrunk, so the type of the result depends on its value
      // and not on the operands: 4 + 5 is stored as a 4-byte 9.
      return resultat.nPoseEntier(Operateur::nEntiers(a.Lit<zqEntier_8>(), b.Lit<zqEntier_8>()));
    case Paire(zqRéel_8, zqRéel_8):
      return resultat.nPose(zqRéel_8, Operateur::rReels(a.Lit<zqRéel_8>(), b.Lit<zqRéel_8>()));
    case Paire(zqMonétaire, zqMonétaire): {
      // A copy, since the operation overwrites its left side and the operand must stay as it was.
      SMonetaire stResultat = a.Lit<zqMonétaire>();
      const bool bTient = (stResultat.*Operateur::pfnMonetaires)(b.Lit<zqMonétaire>());
      return resultat.nPoseMonetaire(stResultat, bTient);
    }
    case Paire(zqNumérique, zqNumérique):
      return nCalculeNumeriques(Operateur::pfnNumeriques, a, b, resultat);
    default:
      return CR_OPERATION_REFUSEE;
  }
}

// Dates, times and durations. What a date or a time refuses is an error.

int32_t nDecale(SDateTexte date, int64_t nJours, CResultat& resultat) {
  // The nDecale overloads take their value by copy and shift the copy, so the operand is unchanged
  // and a refused shift leaves the result unwritten.
  if (!bAjouteJoursDateTexte(date.szTexte, nJours)) return CR_DATE_INVALIDE;
  return resultat.nPose(zqDate, date);
}
int32_t nDecale(SHeureTexte heure, int64_t nMillisecondes, CResultat& resultat) {
  CopieHeureTexte(heure.szTexte, heure.szTexte);
  // Here 0 is the refusal, whereas in nConcatene a value other than 0 is the error.
  if (!nAjouteMillisecondesHeureTexte(heure.szTexte, nMillisecondes)) return CR_CENTIEMES_NEGATIFS;
  return resultat.nPose(zqHeure, heure);
}
int32_t nDecale(SDateHeure stValeur, int64_t nMillisecondes, CResultat& resultat) {
  if (!stValeur.bAjouteMillisecondes(nMillisecondes)) return CR_DATE_INVALIDE;
  return resultat.nPose(zqDateHeure, stValeur);
}

// Goes through the time half of an SDateHeure, which turns the text into a number that nSoustrait
// can subtract.
int64_t nMillisecondes(const SHeureTexte& heure) {
  SDateHeure st;
  st.bSetHeureTexte(heure.szTexte);
  return st.nTemps;
}

/// Texts or buffers.
template <auto* pfnConcatene>
int32_t nConcatene(uint16_t wCode, const COperande& a, const COperande& b, CResultat& resultat) {
  CXChaine chaine;
  const int32_t nErreur = pfnConcatene(a.Chaine(), b.Chaine(), chaine, a.bCede());
  if (nErreur) return nErreur;
  // The result takes over the block itself, not a copy. Init must follow, so that the destructor
  // of chaine no longer touches a block that the result now holds.
  resultat.nPose(wCode, chaine.pBloc());
  chaine.Init();
  return CR_OK;
}

int32_t nAjoute(uint16_t wPaire, const COperande& a, const COperande& b, CResultat& resultat) {
  switch (wPaire) {
    case Paire(zqChaîne, zqChaîne):
      return nConcatene<CXChaine::nConcateneDans>(zqChaîne, a, b, resultat);
    case Paire(zqChaîneUnicode, zqChaîneUnicode):
      return nConcatene<CXChaine::nConcateneDans>(zqChaîneUnicode, a, b, resultat);
    case Paire(zqBuffer, zqBuffer):
      return nConcatene<CXChaine::nConcateneOctetsDans>(zqBuffer, a, b, resultat);
    case Paire(zqDate, zqDurée):
      // A date moves by whole days only, and the division drops the rest toward zero: 36 hours add
      // one day, and -36 hours take one away.
      return nDecale(a.Lit<zqDate>(), b.Lit<zqDurée>().nValeur / kMillisecondesJour, resultat);
    case Paire(zqHeure, zqDurée):
      return nDecale(a.Lit<zqHeure>(), b.Lit<zqDurée>().nValeur, resultat);
    case Paire(zqDateHeure, zqDurée):
      return nDecale(a.Lit<zqDateHeure>(), b.Lit<zqDurée>().nValeur, resultat);
    case Paire(zqDurée, zqDate):
    case Paire(zqDurée, zqHeure):
    case Paire(zqDurée, zqDateHeure):
      // The shift takes the right-hand code out of the pair. Duration + date becomes date +
      // duration with the operands swapped to match, so the second call ends in one of the three
      // cases above.
      return nAjoute(Paire(wPaire >> 8, zqDurée), b, a, resultat);
    case Paire(zqDurée, zqDurée):
      return resultat.nPoseDuree(Plus::nEntiers(a.Lit<zqDurée>().nValeur, b.Lit<zqDurée>().nValeur));
    default:
      return nCalculeNombres<Plus>(wPaire, a, b, resultat);
  }
}

int32_t nSoustrait(uint16_t wPaire, const COperande& a, const COperande& b, CResultat& resultat) {
  switch (wPaire) {
    case Paire(zqDate, zqDurée):
      // Divided first and negated afterwards: the quotient is far from the limits of int64_t, so
      // the minus cannot overflow even for the smallest duration.
      return nDecale(a.Lit<zqDate>(), -(b.Lit<zqDurée>().nValeur / kMillisecondesJour), resultat);
    case Paire(zqHeure, zqDurée):
      // The remainder keeps the shift below one day before it is negated: taking 25 hours away
      // moves the time back by one hour.
      return nDecale(a.Lit<zqHeure>(), -(b.Lit<zqDurée>().nValeur % kMillisecondesJour), resultat);
    case Paire(zqDateHeure, zqDurée):
      // A plain minus would be undefined for the smallest int64_t. The unsigned subtraction from 0
      // wraps and gives that same value back.
      return nDecale(a.Lit<zqDateHeure>(), Moins::nEntiers(0, b.Lit<zqDurée>().nValeur), resultat);
    case Paire(zqHeure, zqHeure):
      // The sign is kept and nothing wraps around midnight: 08:00 less 09:30 is a duration of
      // minus 90 minutes.
      return resultat.nPoseDuree(nMillisecondes(a.Lit<zqHeure>()) - nMillisecondes(b.Lit<zqHeure>()));
    case Paire(zqDateHeure, zqDateHeure): {
      int64_t nDuree;
      // nDuree is read only when nDifference returns 0.
      const int32_t nErreur = SDateHeure::nDifference(a.Lit<zqDateHeure>(), b.Lit<zqDateHeure>(), nDuree);
      return nErreur ? nErreur : resultat.nPoseDuree(nDuree);
    }
    case Paire(zqDurée, zqDurée):
      return resultat.nPoseDuree(Moins::nEntiers(a.Lit<zqDurée>().nValeur, b.Lit<zqDurée>().nValeur));
    default:
      return nCalculeNombres<Moins>(wPaire, a, b, resultat);
  }
}

int32_t nMultiplie(uint16_t wPaire, const COperande& a, const COperande& b, CResultat& resultat) {
  switch (wPaire) {
    case Paire(zqRéel_8, zqDurée):
      // The factors commute, so the operands are swapped together with the pair and one case does
      // the work for both orders.
      return nMultiplie(Paire(zqDurée, zqRéel_8), b, a, resultat);
    case Paire(zqDurée, zqRéel_8):
      // The duration becomes a double for the product, which is exact up to 2^53 milliseconds;
      // nTronque brings it back to an integer.
      return resultat.nPoseDuree(nTronque(a.Lit<zqDurée>().nValeur * b.Lit<zqRéel_8>()));
    default:
      return nCalculeNombres<Fois>(wPaire, a, b, resultat);
  }
}

// Integers have no case here, so 7 divided by 2 has to arrive as two reals; a pair of 8-byte
// integers is refused by the default.
int32_t nDivise(uint16_t wPaire, const COperande& a, const COperande& b, CResultat& resultat) {
  switch (wPaire) {
    case Paire(zqRéel_8, zqRéel_8): {
      // The division runs before the check because a zero divisor does not trap for reals: it
      // gives an infinity or a NaN, which bQuotientRefuse can judge afterwards.
      const double rQuotient = a.Lit<zqRéel_8>() / b.Lit<zqRéel_8>();
      return bQuotientRefuse(rQuotient) ? CR_DIVISION_PAR_ZERO : resultat.nPose(zqRéel_8, rQuotient);
    }
    case Paire(zqMonétaire, zqMonétaire): {
      SMonetaire stQuotient = a.Lit<zqMonétaire>();
      return stQuotient.bDivise(b.Lit<zqMonétaire>()) ? resultat.nPose(zqMonétaire, stQuotient)
                                                      : CR_DIVISION_PAR_ZERO;
    }
    case Paire(zqNumérique, zqNumérique):
      return nCalculeNumeriques(CNumerique::nDivise, a, b, resultat);
    case Paire(zqDurée, zqDurée): {
      const int64_t nDiviseur = b.Lit<zqDurée>().nValeur;
      // Tested as an integer, before the division turns it into a double and would yield an
      // infinity. The ratio of two durations is a plain real: 90 minutes by 60 minutes gives 1.5.
      if (nDiviseur == 0) return CR_DIVISION_PAR_ZERO;
      return resultat.nPose(zqRéel_8, static_cast<double>(a.Lit<zqDurée>().nValeur) / nDiviseur);
    }
    case Paire(zqDurée, zqRéel_8): {
      const double rDiviseur = b.Lit<zqRéel_8>();
      if (rDiviseur == 0) return CR_DIVISION_PAR_ZERO;
      return resultat.nPoseDuree(nTronque(a.Lit<zqDurée>().nValeur / rDiviseur));
    }
    default:
      return CR_OPERATION_REFUSEE;
  }
}

int32_t nReste(uint16_t wPaire, const COperande& a, const COperande& b, CResultat& resultat) {
  if (wPaire == Paire(zqNumérique, zqNumérique))
    return nCalculeNumeriques(CNumerique::nReste, a, b, resultat);
  // Whatever is not a pair of zqNumérique is read as two 8-byte integers without looking at
  // wPaire, so gstModulo must lead to no other pair.
  const int64_t nDiviseur = b.Lit<zqEntier_8>();
  if (nDiviseur == 0) return CR_DIVISION_PAR_ZERO;
  // The smallest int64_t % -1 is undefined, as its quotient does not fit, and any remainder by -1
  // is 0 anyway. Otherwise the sign follows the dividend: -7 % 3 gives -1.
  return resultat.nPoseEntier(nDiviseur == -1 ? 0 : a.Lit<zqEntier_8>() % nDiviseur);
}

/// The type that the opposite of a number is computed in; 0 for other types.
uint16_t wTypeOppose(uint16_t wCode) {
  // The mask drops the high byte, so a code that carries flags there is treated like the bare
  // type.
  switch (wCode & 0xFF) {
    case zqEntierSansSigne_1:
    case zqEntierSansSigne_2:
    case zqEntier_1:
    case zqEntier_2:
    case zqEntier_4:
      return zqEntier_4;
    case zqEntierSansSigne_4:
    case zqEntierSansSigne_8:
    case zqEntier_8:
    case zqEntierSystème:
      // Unsigned 4-byte values need the wider type: the opposite of 4000000000 does not fit in a
      // signed 4-byte integer.
      return zqEntier_8;
    case zqRéel_4:
    case zqRéel_8:
      return zqRéel_8;
    case zqMonétaire:
    case zqNumérique:
      return wCode & 0xFF;
    default:
      return 0;
  }
}

// wType must come from wTypeOppose and operande must already be converted to it, because the
// default takes anything else for a zqNumérique. Integers keep their width here; they are not
// shrunk as in nPoseEntier.
int32_t nOppose(uint16_t wType, const COperande& operande, CResultat& resultat) {
  switch (wType) {
    case zqEntier_4:
      // The minus is applied to the unsigned value, so -2147483648 wraps to itself and is not
      // undefined. The bits stored are those of the signed result.
      return resultat.nPose(zqEntier_4, -static_cast<uint32_t>(operande.Lit<zqEntier_4>()));
    case zqEntier_8:
      return resultat.nPose(zqEntier_8, -static_cast<uint64_t>(operande.Lit<zqEntier_8>()));
    case zqRéel_8:
      return resultat.nPose(zqRéel_8, -operande.Lit<zqRéel_8>());
    case zqMonétaire: {
      SMonetaire stOppose = operande.Lit<zqMonétaire>();
      stOppose.Oppose();
      return resultat.nPose(zqMonétaire, stOppose);
    }
    default: {
      // Allocated as a copy of the operand and then negated in place, so the operand's own block
      // is not changed.
      CNumerique* const pclOppose = gclAllocateurNumerique.pclAlloue(&operande.Lit<zqNumérique>());
      if (!pclOppose) return CR_MEMOIRE;
      pclOppose->nOppose();
      return resultat.nPose(zqNumérique, pclOppose);
    }
  }
}

using Calcul = int32_t(uint16_t wPaire, const COperande& a, const COperande& b, CResultat& resultat);

// The callback captures the operands by reference, so pfnCalcul reads the very objects that nOpere
// worked on. They are temporaries of the public operator and last until this call returns.
template <Calcul* pfnCalcul>
int32_t nCalcule(const SMatrice& matrice, COperande&& gauche, COperande&& droite, CResultat&& resultat) {
  return nOpere(matrice, gauche, droite, resultat.pnMarques(),
                [&](uint16_t wPaire) { return pfnCalcul(wPaire, gauche, droite, resultat); });
}

}  // namespace

// Builds a public operator from a matrix and a calculation. The two must agree: a pair that the
// matrix allows needs a case in pfnCalcul, or it ends in that function's default.
#define OPERATEUR(Nom, matrice, pfnCalcul)                                                                   \
  int32_t Nom(const void* pGauche, uint16_t wGauche, const void* pDroite, uint16_t wDroite, void* pResultat, \
              uint16_t* pwResultat, uint32_t* pnMarques) {                                                   \
    return nCalcule<pfnCalcul>(matrice, {pGauche, wGauche}, {pDroite, wDroite},                              \
                               {pResultat, pwResultat, pnMarques});                                          \
  }
OPERATEUR(nAddition, gstAddition, nAjoute)
OPERATEUR(nSoustraction, gstSoustraction, nSoustrait)
OPERATEUR(nMultiplication, gstMultiplication, nMultiplie)
OPERATEUR(nDivision, gstDivision, nDivise)
OPERATEUR(nModulo, gstModulo, nReste)

int32_t nAdditionEx(void* pGauche, uint16_t wGauche, const void* pDroite, uint16_t wDroite, void* pResultat,
                    uint16_t* pwResultat, uint32_t nOptions, uint32_t* pnMarques) {
  // Bit 0 of nOptions becomes the third argument of the left operand, which nConcatene queries
  // through bCede; the other bits are not read here. Except for that argument this is nAddition.
  return nCalcule<nAjoute>(gstAddition, {pGauche, wGauche, (nOptions & 1) != 0}, {pDroite, wDroite},
                           {pResultat, pwResultat, pnMarques});
}

int32_t nNegation(const void* pOperande, uint16_t wOperande, void* pResultat, uint16_t* pwResultat,
                  uint32_t* pnMarques) {
  // The target type is settled first, so a type without an opposite is refused before anything is
  // converted.
  const uint16_t wType = wTypeOppose(wOperande);
  if (!wType) return CR_OPERATION_REFUSEE;
  COperande operande(pOperande, wOperande);
  CResultat resultat(pResultat, pwResultat, pnMarques);
  const int32_t nConversion = operande.nConvertit(wType, pnMarques, MO_GAUCHE);
  // A status from CR_MEMOIRE on stops here. A lower one lets the calculation run, and the larger
  // of the two statuses is returned, so a remark from the conversion is not lost when nOppose
  // succeeds.
  return nConversion >= CR_MEMOIRE ? nConversion : std::max(nConversion, nOppose(wType, operande, resultat));
}
