// Protected blocks and the code that handles their errors.

#include "host/VersionCode.h"
#include "instructions/Instruction.h"
#include "project/contexts/ContexteVM.h"

namespace {

enum Operation : uint8_t {
  kDebutBloc,
  kCasErreur,
  kCasException,
  kFinBloc,
  kEntreTraitement,
  kQuitteTraitement,
  kPropage,
  kMarqueTraitement,
  kDemarqueTraitement,
  // The same with a report for the handler.
  kDebutBlocRapport,
  kCasErreurRapport,
  kCasExceptionRapport,
};

void DebutBloc(CVM& vm, bool bRapport) {
  const auto nReprise = vm.Operande<uint32_t>();
  if (!vm.Contexte().SauveBlocCourant(nReprise, vm.pSommet() - vm.m_pBase, bRapport)) RefuseCode(vm);
}

/// Handler code follows, which only an error enters.
void NoteCas(CVM& vm, CContexteExecution::RangReprise eRang, bool bRapport) {
  const auto nDeplacement = vm.Operande<int32_t>();
  CContexteExecution& contexte = vm.Contexte();
  contexte.Reprise(eRang) = {vm.pPosition(), bRapport, contexte.nBoucles()};
  if (eRang == CContexteExecution::kCasException) vm.SetContexteRetenu(&contexte);
  Saute(vm, nDeplacement);
}

/// The code that starts a component handles its exceptions while it runs, not after it has ended.
bool bExceptionCommeErreur(const CVM& vm) {
  constexpr uint32_t kInitialisationProjet = 0x30000;
  CContexteVM* const pclContexte = vm.pclContexteProjet();
  return vm.Contexte().nGetIdentifiantCode() == kInitialisationProjet && pclContexte &&
         pclContexte->pclGetContexteComposant();
}

}  // namespace

void InstrBlocTraitement(CVM& vm) {
  const auto nOperation = vm.Operande<uint8_t>();
  switch (nOperation) {
    case kDebutBloc:
    case kDebutBlocRapport:
      return DebutBloc(vm, nOperation == kDebutBlocRapport);
    case kCasErreur:
    case kCasErreurRapport:
      return NoteCas(vm, CContexteExecution::kCasErreur, nOperation == kCasErreurRapport);
    case kCasException:
    case kCasExceptionRapport:
      return NoteCas(
          vm, bExceptionCommeErreur(vm) ? CContexteExecution::kCasErreur : CContexteExecution::kCasException,
          nOperation == kCasExceptionRapport);
    case kFinBloc:
      vm.Contexte().nRestaureBlocCourant();
      return;
    case kEntreTraitement:
      return vm.__EntreTraitement();
    case kQuitteTraitement:
      return vm.__QuitteTraitement();
    case kPropage:
      return vm.__PropageException(nullptr);
    case kMarqueTraitement:
    case kDemarqueTraitement:
      vm.Contexte().m_bDansTraitement = nOperation == kMarqueTraitement;
      return;
  }
  SignaleCodeTropRecent(&vm.m_clErreur, kNouvelleFonction, vm.m_stEtat.nVersionCode, 11);
  static_cast<void>(vm.bEchec());
}

void InstrDebutBlocV7(CVM& vm) {
  DebutBloc(vm, false);
}
void InstrFinBlocV7(CVM& vm) {
  vm.Contexte().nRestaureBlocCourant();
}
