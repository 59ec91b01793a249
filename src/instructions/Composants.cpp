// Code that goes on in a component of its project.

#include "project/contexts/components/Composants.h"
#include "instructions/Instruction.h"

namespace {

/// Procedures are sought in the component until the next call.
void ChoisitContexteComposant(CVM& vm, const char* pszComposant) {
  CContexteVM* const pclProjet = vm.pclContexteProjet();
  CContexteVM* const pclContexte =
      pclProjet ? pclTrouveComposant(vm, pszComposant, *pclProjet, &vm.m_clErreur) : nullptr;
  vm.m_stEtat.pclContexteRecherche = pclContexte == pclProjet ? nullptr : pclContexte;
  if (!pclContexte) static_cast<void>(vm.bEchec());
}

}  // namespace

void InstrContexteComposant(CVM& vm) {
  ChoisitContexteComposant(vm, vm.Contexte().Module().pszTexte(vm.Operande<uint32_t>()));
}
void InstrContexteComposant64(CVM& vm) {
  ChoisitContexteComposant(vm, vm.Contexte().Module().pszTexte(vm.Operande<uint64_t>()));
}
