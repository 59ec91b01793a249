// Jumps, constants and the end of a procedure.

#include "instructions/Instruction.h"

void InstrRenvoyer(CVM& vm) {
  vm.RangeValeurRetour();
}

void InstrErreur(CVM& vm) {
  vm.m_clErreur.SetErreur(1001);
  static_cast<void>(vm.__bTraiteErreur(vm.m_clErreur));
}

Position InstrRien(CVM& vm, Position p) {
  return Suite(vm, p);
}

Position InstrSaut(CVM& vm, Position p) {
  return SauteOuSuite(vm, p, true);
}
Position InstrSautSiBooleenFaux(CVM& vm, Position p) {
  return SauteOuSuite(vm, p, vm.Retire().Contenu<uint32_t>() == 0);
}
Position InstrSautSiBooleenVrai(CVM& vm, Position p) {
  return SauteOuSuite(vm, p, vm.Retire().Contenu<uint32_t>() != 0);
}
// A parameter that was passed does without the code of its default value.
Position InstrSautSiPasse(CVM& vm, Position p) {
  CContexteExecution& contexte = vm.Contexte();
  return SauteOuSuite(vm, p, !contexte.m_tabNonPasses[contexte.m_nNonPasseLu++]);
}

Position InstrEmpileVide(CVM& vm, Position p) {
  CVM::SetTypeScalaire(*vm.pSommet(), 0);
  return EmpileEtSuite(vm, p);
}
Position InstrEmpileEntier(CVM& vm, Position p) {
  CVM::EcritScalaire(*vm.pSommet(), zqEntier_4, Lit<int32_t>(p));
  return EmpileEtSuite(vm, p);
}
