// Calls of procedures and methods.

#include "instructions/Instruction.h"
#include "project/code/CacheCode.h"

namespace {

void Appelle(CVM& vm, const STReferenceObjet* pstObjet, STBlocCode* pstBloc, uint32_t nDrapeaux) {
  const auto nArguments = vm.Cellule().Contenu<uint32_t>();
  const bool bResultat = nDrapeaux & kAppelResultat;
  if (vm.nAppelleProcedure(pstObjet, pstBloc, nArguments, bResultat, nDrapeaux) == kAppelErreur) {
    static_cast<void>(vm.bEchec());
  }
}

SCleCode Cle(CVM& vm) {
  const auto nObjet = vm.Operande<uint64_t>();
  return {nObjet, vm.Operande<uint32_t>()};
}

void AppelleCleV7(CVM& vm, uint32_t nDrapeaux) {
  STBlocCode* const pstBloc = vm.pclChercheBlocCodeContexte(Cle(vm));
  if (!pstBloc) return static_cast<void>(vm.bEchec(1052));
  Appelle(vm, nullptr, pstBloc, nDrapeaux);
}

}  // namespace

void InstrAppelProcedureCle(CVM& vm) {
  const SCleCode stCle = Cle(vm);
  const auto nDrapeaux = vm.Operande<uint32_t>();
  STBlocCode* const pstBloc = vm.pclChercheBlocCodeContexte(stCle);
  if (!pstBloc) return static_cast<void>(vm.bEchec(1134));
  Appelle(vm, nullptr, pstBloc, nDrapeaux);
}

void InstrAppelProcedureCleV7(CVM& vm) {
  AppelleCleV7(vm, kAppelResultat);
}
void InstrAppelProcedureCleSansResultatV7(CVM& vm) {
  AppelleCleV7(vm, 0);
}
