// Calls of procedures and methods.

#include "foundation/Partage.h"
#include "instructions/Instruction.h"
#include "platform/threads.h"
#include "project/code/CacheCode.h"

namespace {

void Appelle(CVM& vm, const STReferenceObjet* pstObjet, STBlocCode* pstBloc, uint32_t nDrapeaux) {
  const auto nArguments = vm.Cellule().Contenu<uint32_t>();
  const bool bResultat = nDrapeaux & kAppelResultat;
  if (vm.nAppelleProcedure(pstObjet, pstBloc, nArguments, bResultat, nDrapeaux) == kAppelErreur) {
    static_cast<void>(vm.bEchec());
  }
}

/// Instructions that have found their target change for good, unless another thread may read them now.
bool bSeulDansLeCode(CVM& vm) {
  return !gbMultithread || vm.Contexte().Module().m_stVerrou.bPossede(platform::thread_id());
}
void Resout(CVM& vm, Position pOpcode, uint8_t nOpcode, STBlocCode* pstBloc) {
  memcpy(const_cast<uint8_t*>(pOpcode) + 1, &pstBloc, sizeof pstBloc);
  vm.Contexte().Module().SetOpcode(pOpcode - vm.Contexte().m_pDebutCode, nOpcode);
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

void InstrAppelProcedure(CVM& vm) {
  const auto pstBloc = vm.Operande<STBlocCode*>();
  vm.Operande<uint64_t>();
  Appelle(vm, nullptr, pstBloc, vm.Operande<uint32_t>());
}

void InstrAppelProcedureCle(CVM& vm) {
  const Position pOpcode = vm.pPosition() - 1;
  const SCleCode stCle = Cle(vm);
  const auto nDrapeaux = vm.Operande<uint32_t>();
  STBlocCode* const pstBloc = vm.pclChercheBlocCodeContexte(stCle);
  if (!pstBloc) return static_cast<void>(vm.bEchec(1134));
  if (bSeulDansLeCode(vm)) {
    Resout(vm, pOpcode, 230, pstBloc);
  }
  Appelle(vm, nullptr, pstBloc, nDrapeaux);
}

void InstrAppelProcedureCleV7(CVM& vm) {
  AppelleCleV7(vm, kAppelResultat);
}
void InstrAppelProcedureCleSansResultatV7(CVM& vm) {
  AppelleCleV7(vm, 0);
}
