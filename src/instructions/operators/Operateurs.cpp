// The operators on values of any type. The null mark of an operand passes to the result of a computation.

#include "values/operators/Operateurs.h"
#include "instructions/Instruction.h"
#include "values/storage/Stockage.h"

namespace {

// Runs the arithmetic, logical and emptiness instructions on the top cells through the general
// operator functions, then leaves one result or jumps. Addition, subtraction and multiplication
// first try CalculeVite, which falls back to Calcule. The logical and emptiness templates read
// their displacement, call the operator, pop the operands and normally end in Conclut, or in
// ConclutEchec after a failure. Operands leave the stack before an error is processed, so the
// handler does not find them there.
template <OperateurArithmetique* pfn>
void Calcule(CVM& vm) {
  SValeurVM& gauche = vm.Cellule(2);
  SValeurVM& droite = vm.Cellule(1);
  // Kept now, because the right cell is popped and the left one overwritten before the mark is put
  // back.
  const uint16_t wNul = (gauche.stType.wCode | droite.stType.wCode) & kTypeNull;
  SValeurVM resultat;
  if (!pfn(gauche, droite, resultat, &vm, &vm.m_clErreur)) {
    vm.Depile(2);
    if (!vm.__bTraiteErreur(vm.m_clErreur)) return;
    return vm.EmpileScalaire(zqBooléen, 0);
  }
  vm.Depile();
  SValeurVM::Remplace(gauche, resultat, &vm);
  gauche.stType.wCode |= wNul;
}

/// Two integers of 4 bytes need no operator as long as the result fits.
template <OperateurArithmetique* pfn, bool (*pfnDeborde)(int32_t, int32_t, int32_t&)>
Position CalculeVite(CVM& vm, Position p) {
  SValeurVM& gauche = vm.Cellule(2);
  SValeurVM& droite = vm.Cellule(1);
  int32_t nResultat;
  // The whole code is compared, so an integer with the null mark takes the general way, which
  // keeps the mark. 2147483647 + 1 overflows and goes there too, with both cells untouched.
  if (gauche.stType.wCode != zqEntier_4 || droite.stType.wCode != zqEntier_4 ||
      pfnDeborde(gauche.Contenu<int32_t>(), droite.Contenu<int32_t>(), nResultat)) {
    return Passe<Calcule<pfn>>(vm, p);
  }
  gauche.SetContenu(nResultat);
  vm.Retire();
  return Suite(vm, p);
}
bool bDebordePlus(int32_t a, int32_t b, int32_t& nResultat) {
  return __builtin_add_overflow(a, b, &nResultat);
}
bool bDebordeMoins(int32_t a, int32_t b, int32_t& nResultat) {
  return __builtin_sub_overflow(a, b, &nResultat);
}
// 65536 * 65536 is 2^32: the stored value wraps to 0 and the answer is true.
bool bDebordeFois(int32_t a, int32_t b, int32_t& nResultat) {
  return __builtin_mul_overflow(a, b, &nResultat);
}

/// Pushes a truth or jumps when it is false.
template <bool bSaut>
void Conclut(CVM& vm, bool bVrai, int32_t nDeplacement) {
  if (!bSaut) return vm.EmpileScalaire(zqBooléen, int32_t{bVrai});
  if (!bVrai) Saute(vm, nDeplacement);
}

/// After a failure that lets the run go on the result is false, and nothing jumps.
template <bool bSaut>
void ConclutEchec(CVM& vm, bool bContinue) {
  if (bContinue && !bSaut) vm.EmpileScalaire(zqBooléen, 0);
}

// The plain form has no displacement; reading one there would swallow bytes of the next
// instruction.
template <bool bSaut>
int32_t nLitDeplacement(CVM& vm) {
  return bSaut ? vm.Operande<int32_t>() : 0;
}

// Both operands are on the stack already, so the right one has been computed even when the left
// one decides.
template <OperateurLogique* pfn, bool bSaut>
void Joint(CVM& vm) {
  const int32_t nDeplacement = nLitDeplacement<bSaut>(vm);
  bool bResultat = false;
  const bool bFait = pfn(vm.Cellule(2), vm.Cellule(1), bResultat, &vm, &vm.m_clErreur);
  vm.Depile(2);
  if (!bFait) return ConclutEchec<bSaut>(vm, vm.__bTraiteErreur(vm.m_clErreur));
  Conclut<bSaut>(vm, bResultat, nDeplacement);
}

template <bool bSaut>
void Inverse(CVM& vm) {
  const int32_t nDeplacement = nLitDeplacement<bSaut>(vm);
  const bool bNul = vm.Cellule().stType.bNul();
  // The displacement has been read, so the run goes on after it without a jump.
  if (bNul && bSaut) return vm.Depile();
  bool bResultat = false;
  const bool bFait = bOpNONLogique(vm.Cellule(), bResultat, &vm, &vm.m_clErreur);
  vm.Depile();
  if (!bFait) return ConclutEchec<bSaut>(vm, vm.__bTraiteErreur(vm.m_clErreur));
  if (bNul) return vm.EmpileScalaire(zqBooléen | kTypeNull, int32_t{bResultat});
  Conclut<bSaut>(vm, bResultat, nDeplacement);
}

/// Whether the top value is empty, or is not.
template <bool bAttendu, bool bSaut>
void TesteVide(CVM& vm) {
  const int32_t nDeplacement = nLitDeplacement<bSaut>(vm);
  bool bVide = false;
  const bool bFait = bValeurEstVide(vm.Cellule(), bVide, &vm, &vm.m_clErreur);
  vm.Depile();
  if (!bFait) return ConclutEchec<bSaut>(vm, vm.bEchec());
  Conclut<bSaut>(vm, bVide == bAttendu, nDeplacement);
}

}  // namespace

Position InstrAddition(CVM& vm, Position p) {
  return CalculeVite<bOpAddition, bDebordePlus>(vm, p);
}
Position InstrSoustraction(CVM& vm, Position p) {
  return CalculeVite<bOpSoustraction, bDebordeMoins>(vm, p);
}
Position InstrMultiplication(CVM& vm, Position p) {
  return CalculeVite<bOpMultiplication, bDebordeFois>(vm, p);
}
void InstrDivision(CVM& vm) {
  Calcule<bOpDivision>(vm);
}
void InstrModulo(CVM& vm) {
  Calcule<bOpModulo>(vm);
}

// The opposite of a null value is not null.
void InstrOppose(CVM& vm) {
  SValeurVM resultat;
  const bool bFait = bOpNegation(vm.Cellule(), resultat, &vm, &vm.m_clErreur);
  vm.Depile();
  if (!bFait) return ConclutEchec<false>(vm, vm.__bTraiteErreur(vm.m_clErreur));
  resultat.stType.wCode &= kMasqueType;
  // After Depile, pSommet is the freed cell: the result moves into it and Empile then counts it.
  SValeurVM::Deplace(*vm.pSommet(), resultat);
  vm.Empile();
}

void InstrEt(CVM& vm) {
  Joint<bOpETLogique, false>(vm);
}
void InstrOu(CVM& vm) {
  Joint<bOpOULogique, false>(vm);
}
void InstrNon(CVM& vm) {
  Inverse<false>(vm);
}
void InstrEtSaut(CVM& vm) {
  Joint<bOpETLogique, true>(vm);
}
void InstrOuSaut(CVM& vm) {
  Joint<bOpOULogique, true>(vm);
}
void InstrNonSaut(CVM& vm) {
  Inverse<true>(vm);
}

// A jump goes where the opposite of the test is true.
void InstrEstVide(CVM& vm) {
  TesteVide<true, false>(vm);
}
void InstrEstNonVide(CVM& vm) {
  TesteVide<false, false>(vm);
}
// The test is for a value that is not empty: an empty one gives true == false, hence false, and
// Conclut jumps.
void InstrSautSiVide(CVM& vm) {
  TesteVide<false, true>(vm);
}
void InstrSautSiNonVide(CVM& vm) {
  TesteVide<true, true>(vm);
}
