/*
 * Runs the language's operators on SValeurVM cells and reports failures. Each entry point wraps
 * its computation in a lambda and gives it to nOpere, which runs it once and, if an object among
 * the operands was not accepted, replaces the objects by their values and runs it again. The
 * status then goes to bConclut or its unary counterpart, which turns it into true, false or a
 * message. Operands are changed in place on the way, so whatever is read from them after nOpere
 * describes the replaced values.
 */
#include "values/operators/Operateurs.h"

#include <tuple>

#include "elements/ObjetNatif.h"
#include "foundation/errors/Error.h"
#include "kovalin/conversion.h"
#include "kovalin/operators.h"
#include "values/ActionsTypes.h"
#include "values/Valeur.h"
#include "values/conversion/ErreurConversion.h"
#include "values/operators/Objets.h"

namespace {

constexpr int32_t kEchec = -1;                            // an object failed: the error is set
// Compared with the whole code in nCompareReferences, so a null of another type doesn't match it.
constexpr uint16_t kEntierNull = zqEntier_4 | kTypeNull;  // the null of the language

bool bObjet(const SValeurVM& valeur) {
  return valeur.stType.wCodeNu() == zqTypeAvancé;
}

/// An object becomes what it stands for.
bool bRemplaceObjet(SValeurVM& valeur, CVM* pclVM, CXError* pclErreur) {
  // An object without contents has nothing to stand for and fails with no error set; nOpere makes
  // a refusal of that.
  return !bObjet(valeur) || (valeur.pContenu() && valeur.bDereference(pclVM, pclErreur));
}

/// Runs an operator and, where it does not take the objects among its operands, once more with their values.
template <class Operateur, class... Valeurs>
int32_t nOpere(CVM* pclVM, CXError* pclErreur, Operateur operateur, Valeurs&... operandes) {
  // Without objects the operator runs once, and an error already in pclErreur is left alone.
  if (!(bObjet(operandes) || ...)) return operateur();
  // Emptied so that an error found at the end is known to come from this run.
  if (pclErreur) pclErreur->Vide();
  int32_t nStatut = operateur();
  if (nStatut > CR_OK) {
    // Operands are replaced in the order given, which is right before left for the binary
    // operators. The first failure stops the rest and the second run.
    nStatut = (bRemplaceObjet(operandes, pclVM, pclErreur) && ...) ? operateur() : kEchec;
  }
  const bool bReportee = pclErreur && pclErreur->bErreur();
  // bConclut stays silent on kEchec because it expects the error to be set. Where none is, the
  // status becomes a refusal, so that the failure still gets a message.
  return nStatut == kEchec && !bReportee ? int32_t{CR_OPERATION_REFUSEE} : nStatut;
}

/// Reports what the operator answered. Operators have their text or the number of a message.
template <class Nom>
bool bConclut(int32_t nStatut, Nom nom, const SValeurVM& gauche, const SValeurVM& droite,
              CXError* pclErreur) {
  // kEchec leaves here as false, without a second message over the object's own.
  if (nStatut <= CR_OK) return nStatut == CR_OK;
  const SOperande a{gauche.stType, gauche.tabContenu}, b{droite.stType, droite.tabContenu};
  if constexpr (std::is_enum_v<Nom>) {
    return bSignaleResultatBinaire(nom, nStatut, pclErreur, a, b);
  } else {
    return __bSignaleResultatBinaire(nom, nStatut, pclErreur, a, b);
  }
}

// Comparisons

template <OperationComparaison* pfnOperation>
int32_t nCompare(const SValeurVM& gauche, const SValeurVM& droite, int32_t& nResultat) {
  return pfnOperation(gauche.tabContenu, gauche.stType.wCodeNu(), droite.tabContenu, droite.stType.wCodeNu(),
                      &nResultat, nullptr);
}

template <OperationComparaison* pfnOperation>
bool bOpCompare(SValeurVM& gauche, SValeurVM& droite, const char* pszOperateur, int32_t& nResultat,
                CVM* pclVM, CXError* pclErreur) {
  // COMPARAISON reads the result even after a failure and doesn't initialize it, so it must have a
  // value before the operator runs.
  nResultat = 0;
  const int32_t nStatut = nOpere(
      pclVM, pclErreur, [&] { return nCompare<pfnOperation>(gauche, droite, nResultat); }, droite, gauche);
  return bConclut(nStatut, pszOperateur, gauche, droite, pclErreur);
}

bool bUnNul(const SValeurVM& gauche, const SValeurVM& droite) {
  return gauche.stType.bNul() || droite.stType.bNul();
}

bool bStructure(const SValeurVM& valeur) {
  return (valeur.stType.wCode & 0xFF) == zqStructure;
}
void* pStructure(const SValeurVM& valeur) {
  // Where the type has pfnDonnees, identity is judged on the data it finds rather than on the
  // contents of the cells. Null contents are not passed to it and stay null, so two empty
  // structures are equal.
  const auto pfnDonnees = ActionsType(valeur.stType.wCode).pfnDonnees;
  return valeur.pContenu() && pfnDonnees ? pfnDonnees(valeur.pContenu()) : valeur.pContenu();
}

/// An object of the .NET bridge with another one, or with an integer.
int32_t nCompareDotNet(int32_t nStatut, const SValeurVM& objet, const SValeurVM& autre, int32_t& bResultat,
                       CVM* pclVM, CXError* pclErreur) {
  const uint16_t wAutre = autre.stType.wCodeNu();
  // For any other type the status comes back unchanged, and the caller reports the refusal it
  // already had.
  if (wAutre != zqObjetDotNet && wAutre != zqEntier_4) return nStatut;
  if (!bInitDotNet(pclErreur)) return kEchec;
  if (wAutre == zqObjetDotNet) {
    bResultat = gstObjetsDotNet.pfnEgaux(objet.pContenu(), autre.pContenu());
    return CR_OK;
  }
  int32_t nEntier;
  // A failed conversion also keeps the old status, while a missing bridge is kEchec with its own
  // error.
  if (gstObjetsDotNet.pfnVersEntier(objet.pContenu(), nEntier, pclVM, pclErreur) >= CR_MEMOIRE)
    return nStatut;
  bResultat = nEntier == autre.Contenu<int32_t>();
  return CR_OK;
}

/// What equality means for values whose contents no operator compares. The status stays where it has no
/// meaning.
int32_t nCompareReferences(int32_t nStatut, const SValeurVM& gauche, const SValeurVM& droite,
                           int32_t& bResultat, bool& bNul, CVM* pclVM, CXError* pclErreur) {
  const uint16_t wGauche = gauche.stType.wCodeNu(), wDroite = droite.stType.wCodeNu();
  if (wGauche == zqInstance && wDroite == zqInstance) {
    bResultat = gauche.pContenu() == droite.pContenu();
    return CR_OK;
  }
  // An instance equals the language's null exactly when it refers to nothing. bNul is cleared
  // because this is a real answer, not a comparison spoilt by a null.
  if ((wGauche == zqInstance && droite.stType.wCode == kEntierNull) ||
      (wDroite == zqInstance && gauche.stType.wCode == kEntierNull)) {
    bResultat = !(wGauche == zqInstance ? gauche : droite).pContenu();
    bNul = false;
    return CR_OK;
  }
  if (bStructure(gauche) && bStructure(droite)) {
    bResultat = pStructure(gauche) == pStructure(droite);
    return CR_OK;
  }
  // The object always goes first, so a swapped pair needs no code of its own; equality doesn't
  // depend on the order.
  if (wGauche == zqObjetDotNet) return nCompareDotNet(nStatut, gauche, droite, bResultat, pclVM, pclErreur);
  if (wDroite == zqObjetDotNet) return nCompareDotNet(nStatut, droite, gauche, bResultat, pclVM, pclErreur);
  // The right operand is asked first, then the left, and std::tie passes references, not copies.
  // If the left is an object of a version below 7 and the right is a string, the right is skipped,
  // the left can't answer, and the status stays. nOpere then replaces the object by its value.
  for (const auto& [objet, autre] : {std::tie(droite, gauche), std::tie(gauche, droite)}) {
    if (!bObjet(objet)) continue;
    const int32_t nReponse = nOperationObjetsNatifs(objet, autre, bResultat, pclVM, pclErreur);
    if (nReponse == IObjetNatif::kFait) return CR_OK;
    if (nReponse == IObjetNatif::kEchec) return kEchec;
  }
  return nStatut;
}

// Logic

int32_t nVersBooleen(const SValeurVM& valeur, int32_t& bResultat) {
  SValeurVM copie = valeur;
  return nConversion(copie.tabContenu, valeur.stType.wCodeNu(), &bResultat, zqBooléen);
}

template <OperationComparaison* pfnOperation>
bool bOpLogique(SValeurVM& gauche, SValeurVM& droite, NomOperateur eNom, bool& bResultat, CVM* pclVM,
                CXError* pclErreur) {
  int32_t nResultat = 0;
  // A single null has no say: null with 5 gives true and null with 0 gives false, for ET and OU
  // alike. Two nulls give true for both operators. Only two values that aren't null reach the
  // operator itself.
  const auto Combine = [&] {
    if (gauche.stType.bNul() && droite.stType.bNul()) {
      nResultat = 1;
      return int32_t{CR_OK};
    }
    if (gauche.stType.bNul()) return nVersBooleen(droite, nResultat);
    if (droite.stType.bNul()) return nVersBooleen(gauche, nResultat);
    return nCompare<pfnOperation>(gauche, droite, nResultat);
  };
  const int32_t nStatut = nOpere(pclVM, pclErreur, Combine, droite, gauche);
  bResultat = nResultat != 0;
  return bConclut(nStatut, eNom, gauche, droite, pclErreur);
}

// Arithmetic. The result cell is empty until the operator has succeeded.

template <class Operation>
int32_t nCalcule(SValeurVM& resultat, Operation operation) {
  // Emptied before the operands are read, so the result must be a different cell from either of
  // them. It also clears what a first run left when nOpere runs the operator again.
  resultat = {};
  uint16_t wCode = 0;
  const int32_t nStatut = operation(resultat.tabContenu, &wCode);
  resultat.stType.wCode = wCode;
  // Taken from the type that the operator reported, so that the cell carries the right mark for
  // its release. A code left at 0 goes the same way.
  resultat.nLiberation = ProprietesType(wCode).bLiberation;
  return nStatut;
}

template <OperationArithmetique* pfnOperation, class Nom>
bool bOpCalcule(SValeurVM& gauche, SValeurVM& droite, Nom nom, SValeurVM& resultat, CVM* pclVM,
                CXError* pclErreur) {
  const auto Calcule = [&] {
    return nCalcule(resultat, [&](void* pResultat, uint16_t* pwCode) {
      return pfnOperation(gauche.tabContenu, gauche.stType.wCodeNu(), droite.tabContenu,
                          droite.stType.wCodeNu(), pResultat, pwCode, nullptr);
    });
  };
  return bConclut(nOpere(pclVM, pclErreur, Calcule, droite, gauche), nom, gauche, droite, pclErreur);
}

/// The left value is used up where that saves a copy.
int32_t nAjoute(const void* pGauche, uint16_t wGauche, const void* pDroite, uint16_t wDroite, void* pResultat,
                uint16_t* pwResultat, uint32_t* pnMarques) {
  // The const is there only to match OperationArithmetique. bOpCalcule passes the cell of a value
  // that isn't const, so it may be cast away. After an addition the caller must not count on the
  // left operand's old contents.
  return nAdditionEx(const_cast<void*>(pGauche), wGauche, pDroite, wDroite, pResultat, pwResultat, 1,
                     pnMarques);
}

}  // namespace

bool bOpEgalite(SValeurVM& gauche, SValeurVM& droite, const char* pszOperateur, bool& bResultat, bool& bNul,
                CVM* pclVM, CXError* pclErreur) {
  int32_t nResultat = 0;
  // Objects skip nEgalite and are asked first, since their own class may know what equality means.
  // If they can't answer, CR_INCOMPARABLES makes nOpere replace them, and the second run compares
  // plain values with nEgalite. bNul is set anew in each run because the replaced values may be
  // null where the objects were not.
  const auto Compare = [&] {
    bNul = bUnNul(gauche, droite);
    const bool bObjets = bObjet(gauche) || bObjet(droite);
    const int32_t nStatut =
        bObjets ? int32_t{CR_INCOMPARABLES} : nCompare<nEgalite>(gauche, droite, nResultat);
    if (nStatut == CR_OK) return nStatut;
    return nCompareReferences(nStatut, gauche, droite, nResultat, bNul, pclVM, pclErreur);
  };
  const int32_t nStatut = nOpere(pclVM, pclErreur, Compare, droite, gauche);
  bResultat = nResultat != 0;
  return bConclut(nStatut, pszOperateur, gauche, droite, pclErreur);
}

// bNul is taken after the comparison and so from the replaced operands. Where bNulCompte is false
// it is false even with a null operand, and the operator's answer stands alone.
#define COMPARAISON(Nom, pfnOperation, bNulCompte)                                                          \
  bool Nom(SValeurVM& gauche, SValeurVM& droite, const char* pszOperateur, bool& bResultat, bool& bNul,     \
           CVM* pclVM, CXError* pclErreur) {                                                                \
    int32_t nResultat;                                                                                      \
    const bool bFait = bOpCompare<pfnOperation>(gauche, droite, pszOperateur, nResultat, pclVM, pclErreur); \
    bResultat = nResultat != 0;                                                                             \
    bNul = bNulCompte && bUnNul(gauche, droite);                                                            \
    return bFait;                                                                                           \
  }
COMPARAISON(bOpSuperieur, nSuperieur, true)
COMPARAISON(bOpInferieur, nInferieur, true)
COMPARAISON(bOpPresqueEgal, nPresqueEgal, false)
COMPARAISON(bOpSoupleEgal, nSoupleEgal, false)
COMPARAISON(bOpCommencePar, nCommencePar, false)
COMPARAISON(bOpCommenceParSouple, nCommenceParSouple, false)
COMPARAISON(bOpCommenceParTresSouple, nCommenceParTresSouple, false)

bool bOpComparaison(SValeurVM& gauche, SValeurVM& droite, int32_t& nOrdre, bool& bNul, CVM* pclVM,
                    CXError* pclErreur) {
  // nOrdre is passed on as the operator gave it, not reduced to true or false. The "=" serves only
  // for the message.
  const bool bFait = bOpCompare<nComparaison>(gauche, droite, "=", nOrdre, pclVM, pclErreur);
  bNul = bUnNul(gauche, droite);
  return bFait;
}

// NO_ET is an enum value, which sends bConclut to the messages by number instead of by text.
bool bOpETLogique(SValeurVM& gauche, SValeurVM& droite, bool& bResultat, CVM* pclVM, CXError* pclErreur) {
  return bOpLogique<nETLogique>(gauche, droite, NO_ET, bResultat, pclVM, pclErreur);
}
bool bOpOULogique(SValeurVM& gauche, SValeurVM& droite, bool& bResultat, CVM* pclVM, CXError* pclErreur) {
  return bOpLogique<nOULogique>(gauche, droite, NO_OU, bResultat, pclVM, pclErreur);
}

bool bOpNONLogique(SValeurVM& operande, bool& bResultat, CVM* pclVM, CXError* pclErreur) {
  int32_t nResultat = 0;
  // Unlike in bOpLogique, a null gets no treatment of its own here: nNONLogique receives its bare
  // code and decides.
  const int32_t nStatut = nOpere(
      pclVM, pclErreur,
      [&] { return nNONLogique(operande.tabContenu, operande.stType.wCodeNu(), &nResultat, nullptr); },
      operande);
  bResultat = nResultat != 0;
  if (nStatut <= CR_OK) return nStatut == CR_OK;
  return bSignaleResultatUnaire(NO_NON, nStatut, pclErreur, {operande.stType, operande.tabContenu});
}

// nom may be a text or an enum value, as bConclut takes both; NO_MODULO is the one of the second
// kind here.
#define CALCUL(Nom, pfnOperation, nom)                                                                  \
  bool Nom(SValeurVM& gauche, SValeurVM& droite, SValeurVM& resultat, CVM* pclVM, CXError* pclErreur) { \
    return bOpCalcule<pfnOperation>(gauche, droite, nom, resultat, pclVM, pclErreur);                   \
  }
CALCUL(bOpAddition, nAjoute, "+")
CALCUL(bOpSoustraction, nSoustraction, "-")
CALCUL(bOpMultiplication, nMultiplication, "*")
CALCUL(bOpDivision, nDivision, "/")
CALCUL(bOpModulo, nModulo, NO_MODULO)

bool bOpNegation(SValeurVM& operande, SValeurVM& resultat, CVM* pclVM, CXError* pclErreur) {
  // The result cell is prepared as for two operands. Only the report differs, because bConclut
  // describes a left and a right value.
  const auto Oppose = [&] {
    return nCalcule(resultat, [&](void* pResultat, uint16_t* pwCode) {
      return nNegation(operande.tabContenu, operande.stType.wCodeNu(), pResultat, pwCode, nullptr);
    });
  };
  const int32_t nStatut = nOpere(pclVM, pclErreur, Oppose, operande);
  if (nStatut <= CR_OK) return nStatut == CR_OK;
  return __bSignaleResultatUnaire("-", nStatut, pclErreur, {operande.stType, operande.tabContenu});
}
