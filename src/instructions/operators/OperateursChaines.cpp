// Operators on operands that the compiler knows to be strings. Whatever else the cells hold goes to the
// general operators.

#include "foundation/strings/Chaine.h"
#include "foundation/strings/locale/Comparaison.h"
#include "instructions/Instruction.h"

namespace {

// Compares two strings, or appends one to the other, directly in the cells. bChaines looks at both
// top cells first; when one is not a string, the general instruction takes over with the stack and
// the operands untouched. The macro ties each test to its plain and jumping general forms, so the
// names must match theirs.
bool bChaines(const CVM& vm) {
  return vm.Cellule(1).stType.wCodeNu() == zqChaîne && vm.Cellule(2).stType.wCodeNu() == zqChaîne;
}

using Comparaison = bool(std::string_view gauche, std::string_view droite);

bool bDifferent(std::string_view a, std::string_view b) {
  return a != b;
}
// By bytes, without a locale: "Z" comes before "a" (90 < 97), and "ab" before "abc".
bool bInferieur(std::string_view a, std::string_view b) {
  return a < b;
}
bool bInferieurEgal(std::string_view a, std::string_view b) {
  return a <= b;
}
bool bEgal(std::string_view a, std::string_view b) {
  return a == b;
}
bool bSuperieurEgal(std::string_view a, std::string_view b) {
  return a >= b;
}
bool bSuperieur(std::string_view a, std::string_view b) {
  return a > b;
}
bool bPresqueEgal(std::string_view a, std::string_view b) {
  return nCompareChaineSouple(a, b, false) == 0;
}
bool bSoupleEgal(std::string_view a, std::string_view b) {
  return nCompareChaineTresSouple(a, b, false) == 0;
}
// An empty right string is the start of any string.
bool bCommence(std::string_view a, std::string_view b) {
  return a.starts_with(b);
}

template <Comparaison* pfn>
bool bCompare(CVM& vm) {
  // Done before Depile, since the views look into the strings of the cells.
  const bool bResultat = pfn(vm.Cellule(2).Chaine().Vue(), vm.Cellule(1).Chaine().Vue());
  vm.Depile(2);
  return bResultat;
}

template <Comparaison* pfn, FormeSimple* pfnGenerale>
void Compare(CVM& vm) {
  if (!bChaines(vm)) return pfnGenerale(vm);
  const bool bResultat = bCompare<pfn>(vm);
  vm.EmpileScalaire(zqBooléen, int32_t{bResultat});
}

template <Comparaison* pfn, FormeSimple* pfnGenerale>
void CompareEtSaute(CVM& vm) {
  // Tested before the displacement is read, because the general form reads it itself.
  if (!bChaines(vm)) return pfnGenerale(vm);
  const auto nDeplacement = vm.Operande<int32_t>();
  if (!bCompare<pfn>(vm)) Saute(vm, nDeplacement);
}

void Concatene(CVM& vm) {
  // The left cell grows in place and, once the right one is popped, is the result; it stays there
  // after a failure too.
  const bool bFait = vm.Cellule(2).Chaine().nConcatene(vm.Cellule(1).Chaine()) < CR_MEMOIRE;
  vm.Depile();
  if (!bFait) static_cast<void>(vm.bEchec(1063));
}

}  // namespace

#define COMPARE(Nom)                              \
  void Instr##Nom##Chaine(CVM& vm) {              \
    Compare<b##Nom, Instr##Nom>(vm);              \
  }                                               \
  void Instr##Nom##ChaineSaut(CVM& vm) {          \
    CompareEtSaute<b##Nom, Instr##Nom##Saut>(vm); \
  }
COMPARE(Different)
COMPARE(Inferieur)
COMPARE(InferieurEgal)
COMPARE(Egal)
COMPARE(SuperieurEgal)
COMPARE(Superieur)
COMPARE(PresqueEgal)
COMPARE(SoupleEgal)
COMPARE(Commence)

Position InstrConcateneChaine(CVM& vm, Position p) {
  if (!bChaines(vm)) return InstrAddition(vm, p);
  return Passe<Concatene>(vm, p);
}
