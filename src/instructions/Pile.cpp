// Cells of the stack by themselves.

#include "foundation/errors/Error.h"
#include "instructions/Instruction.h"
#include "values/conversion/ConversionObjet.h"

namespace {

void Convertit(CVM& vm, uint32_t nRang) {
  const auto wType = static_cast<uint16_t>(vm.Operande<uint16_t>() & kMasqueType);
  const uint8_t nType = wType & 0xFF;
  if (nType == zqVariant || nType == kToutType) return;
  if (!pConvertitValeur(vm.Cellule(nRang), wType, &vm, &vm.m_clErreur)) static_cast<void>(vm.bEchec());
}

}  // namespace

void InstrDepile(CVM& vm) {
  vm.Depile();
}

// The result of a call that nobody uses: the audit may want to know.
void InstrDepileEspion(CVM& vm) {
  vm.Depile();
  if (!vm.bEnregistreNiveau1()) return;
  CXError erreur(6001);
  vm.SignaleErreurModule(&erreur);
}

void InstrDupliqueCellule(CVM& vm) {
  const auto nRang = vm.Operande<uint8_t>() + 1;
  if (nRang > vm.pSommet() - vm.m_pBase) return RefuseCode(vm);
  SValeurVM::Copie(vm.Cellule(nRang), *vm.pSommet());
  vm.Empile();
}

void InstrConvertitSommet(CVM& vm) {
  Convertit(vm, 1);
}
void InstrConvertitSousSommet(CVM& vm) {
  Convertit(vm, 2);
}
