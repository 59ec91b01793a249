// Locals whose types the compiler knows, and the quick ways of the general instructions for scalars.

#include "elements/Element.h"
#include "instructions/Instruction.h"

namespace {

/// Bytes that a scalar takes in a cell: 4 or 8.
bool bSur8Octets(uint16_t wType) {
  return wType == zqRéel_8 || wType == zqEntier_8;
}

void LitParElement(CVM& vm) {
  CElement* const pclLocale = vm.Contexte().pclLocale(vm.Operande<uint16_t>());
  SValeurVM& cellule = *vm.pSommet();
  CVM::SetTypeScalaire(cellule, 0);
  if (!pclLocale->bGetValeur(&cellule, &vm, &vm.m_clErreur) && !vm.__bTraiteErreur(vm.m_clErreur)) return;
  vm.Empile();
}

void EcritParElement(CVM& vm) {
  CElement* const pclLocale = vm.Contexte().pclLocale(vm.Operande<uint16_t>());
  if (!pclLocale->bSetValeur(&vm.Cellule(), &vm, &vm.m_clErreur, 0) && !vm.__bTraiteErreur(vm.m_clErreur))
    return;
  vm.Depile();
}

template <class T>
Position Ajoute(CVM& vm, Position p, T valeur) {
  T& locale = vm.Contexte().Locale<T>(Lit<uint16_t>(p));
  locale += valeur;
  return Suite(vm, p);
}

}  // namespace

Position InstrEmpileLocaleEntier(CVM& vm, Position p) {
  CVM::EcritScalaire(*vm.pSommet(), zqEntier_4, vm.Contexte().Locale<int32_t>(Lit<uint16_t>(p)));
  return EmpileEtSuite(vm, p);
}
Position InstrEmpileLocaleReel(CVM& vm, Position p) {
  CVM::EcritScalaire(*vm.pSommet(), zqRéel_8, vm.Contexte().Locale<double>(Lit<uint16_t>(p)));
  return EmpileEtSuite(vm, p);
}

Position InstrEmpileLocale(CVM& vm, Position p) {
  const Position pOperande = p;
  const auto nLocale = Lit<uint16_t>(p);
  const uint16_t wType = vm.Contexte().wTypeDirect(nLocale);
  if (!wType) return Passe<LitParElement>(vm, pOperande);
  if (bSur8Octets(wType)) {
    CVM::EcritScalaire(*vm.pSommet(), wType, vm.Contexte().Locale<uint64_t>(nLocale));
  } else {
    CVM::EcritScalaire(*vm.pSommet(), wType, vm.Contexte().Locale<uint32_t>(nLocale));
  }
  return EmpileEtSuite(vm, p);
}

Position InstrEcritLocale(CVM& vm, Position p) {
  const Position pOperande = p;
  const auto nLocale = Lit<uint16_t>(p);
  const SValeurVM& valeur = vm.Cellule();
  const uint16_t wType = valeur.stType.wCode;
  if (!wType || vm.Contexte().wTypeDirect(nLocale) != wType) return Passe<EcritParElement>(vm, pOperande);
  if (bSur8Octets(wType)) {
    vm.Contexte().Locale<uint64_t>(nLocale) = valeur.Contenu<uint64_t>();
  } else {
    vm.Contexte().Locale<uint32_t>(nLocale) = valeur.Contenu<uint32_t>();
  }
  vm.Retire();
  return Suite(vm, p);
}

// Integers wrap.
Position InstrIncrementeLocaleEntier(CVM& vm, Position p) {
  return Ajoute<uint32_t>(vm, p, 1);
}
Position InstrDecrementeLocaleEntier(CVM& vm, Position p) {
  return Ajoute<uint32_t>(vm, p, -1);
}
Position InstrIncrementeLocaleReel(CVM& vm, Position p) {
  return Ajoute(vm, p, 1.0);
}
Position InstrDecrementeLocaleReel(CVM& vm, Position p) {
  return Ajoute(vm, p, -1.0);
}
