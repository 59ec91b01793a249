// Jumps, constants and the end of a procedure.

#include "instructions/Instruction.h"
#include "values/conversion/ConversionObjet.h"

namespace {

// Null never jumps.
void SauteSiValeurFausse(CVM& vm) {
  const auto nDeplacement = vm.Operande<int32_t>();
  SValeurVM& valeur = vm.Cellule();
  bool bVrai = valeur.stType.bNul();
  if (!bVrai) {
    if (pConvertitValeur(valeur, zqBooléen, &vm, &vm.m_clErreur)) {
      bVrai = valeur.Contenu<uint32_t>() != 0;
    } else if (!vm.__bTraiteErreur(vm.m_clErreur)) {
      return;
    }
  }
  vm.Depile();
  if (!bVrai) Saute(vm, nDeplacement);
}

}  // namespace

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
Position InstrSautSiFaux(CVM& vm, Position p) {
  const uint16_t wType = vm.Cellule().stType.wCode;
  if (wType != zqBooléen && wType != zqEntier_4) return Passe<SauteSiValeurFausse>(vm, p);
  return SauteOuSuite(vm, p, vm.Retire().Contenu<uint32_t>() == 0);
}
// Other values than booleans go the general way. The null mark does not count.
Position InstrSautSiBooleenFaux(CVM& vm, Position p) {
  if (vm.Cellule().stType.wCodeNu() != zqBooléen) return InstrSautSiFaux(vm, p);
  return SauteOuSuite(vm, p, vm.Retire().Contenu<uint32_t>() == 0);
}
Position InstrSautSiBooleenVrai(CVM& vm, Position p) {
  if (vm.Cellule().stType.wCodeNu() != zqBooléen) return Passe<InstrNonSaut>(vm, p);
  return SauteOuSuite(vm, p, vm.Retire().Contenu<uint32_t>() != 0);
}
// A parameter that was passed does without the code of its default value.
Position InstrSautSiPasse(CVM& vm, Position p) {
  CContexteExecution& contexte = vm.Contexte();
  return SauteOuSuite(vm, p, !contexte.m_tabNonPasses[contexte.m_nNonPasseLu++]);
}

void InstrSautVariante(CVM& vm) {
  const auto nVariante = vm.Operande<uint8_t>();
  if (nVariante >= 1 && nVariante <= 3) {
    const auto nDeplacement = vm.Operande<int32_t>();
    return Saute(vm, nDeplacement);
  }
  RefuseNouveaute(vm, 52);
}

Position InstrEmpileVide(CVM& vm, Position p) {
  vm.pSommet()->SetTypeScalaire(0);
  return EmpileEtSuite(vm, p);
}
Position InstrEmpileEntier(CVM& vm, Position p) {
  const auto nValeur = Lit<int32_t>(p);
  vm.pSommet()->SetScalaire(zqEntier_4, nValeur);
  return EmpileEtSuite(vm, p);
}
