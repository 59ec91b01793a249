// The extended instruction: what one-byte opcodes are too few for.

#include "elements/Variable.h"
#include "host/VersionCode.h"
#include "instructions/Instruction.h"
#include "interpreter/calls/AppelsAutomatiques.h"
#include "interpreter/errors/Traitement.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "interpreter/threads/VerrouThread.h"

namespace {

enum SousInstruction : uint8_t {
  kRepetitions = 6,
  kDerniereRepetition,
  kAttendRepetition,
  kRelanceTimer,
  kRepete,
  kTraitementErreur = 13,
  kTraitementException = 15,
  kTraitementErreurNomLong = 18,
  kTraitementExceptionNomLong = 19,
  kNombre = 70,
};

void DeclareTraitement(CVM& vm, bool bException, bool bNomLong) {
  vm.m_bControlePas = false;
  auto pst = std::make_unique<STDescripteurTraitement>(vm);
  if (!bLitDescripteurTraitement(vm, *pst, bNomLong)) {
    static_cast<void>(vm.bEchec());
    return;
  }
  CContexteExecution& contexte = vm.Contexte();
  if (contexte.Module().nGenre() & 8 && pst->nGenre & kEpDansLeContexte) {
    bException ? vm.SetContexteRetenu(&contexte) : vm.__RetientContexteErreur();
  }
  STDescripteurTraitement*& pstPremier =
      bException ? contexte.m_pstTraitementsException : contexte.m_pstTraitementsErreur;
  pst->pstSuivant = pstPremier;
  pstPremier = pst.release();
}

// Procedures that run several times by their declaration, on timers or on threads of their own. The program
// can end the repetition, which clears the option of the frame.

void AttendRepetition(CVM& vm, uint32_t nCentiemes) {
  const uint32_t nNiveau = nNiveauAppelComposant(vm);
  for (uint32_t i = 0; i < nNiveau; ++i) DeverrouilleAppelComposant(vm);
  vm.m_pclThread->AttenteSimple(nCentiemes);
  for (uint32_t i = 0; i < nNiveau && bVerrouilleAppelComposant(vm); ++i) {
  }
}

void RepeteSurThread(CVM& vm, int32_t nDeplacement) {
  CContexteExecution& contexte = vm.Contexte();
  for (uint32_t i = 0; i < contexte.nNombre(); ++i) {
    CElement* const pclLocale = contexte.pclLocale(i);
    if (!pclLocale || pclLocale->eGetGenreElement() != GE_VARIABLE) continue;
    auto& variable = static_cast<CVariable&>(*pclLocale);
    if (variable.m_nDrapeaux & DV_ARGUMENT || bInitialiseVariable(variable, vm, false, true)) continue;
    if (!vm.bEchec()) return;
    break;
  }
  Saute(vm, nDeplacement);
}

void Repete(CVM& vm, SousInstruction eSousInstruction) {
  CContexteExecution& contexte = vm.Contexte();
  const auto nOperande = vm.Operande<uint32_t>();
  if (eSousInstruction == kRepetitions) {
    if (!contexte.m_nCompte) contexte.m_nCompte = nOperande;
    return;
  }
  if (!contexte.m_bOption) return;
  switch (eSousInstruction) {
    case kDerniereRepetition:
      if (--contexte.m_nCompte == 0) Saute(vm, nOperande);
      break;
    case kAttendRepetition:
      if (vm.m_pclThread) AttendRepetition(vm, nOperande);
      break;
    case kRelanceTimer:
      if (!bRelanceProcedure(vm, nOperande)) static_cast<void>(vm.bEchec());
      break;
    default:
      RepeteSurThread(vm, nOperande);
  }
}

}  // namespace

void InstrEtendue(CVM& vm) {
  const auto nSousInstruction = vm.Operande<uint8_t>();
  switch (nSousInstruction) {
    case kRepetitions ... kRepete:
      return Repete(vm, SousInstruction(nSousInstruction));
    case kTraitementErreur:
    case kTraitementException:
    case kTraitementErreurNomLong:
    case kTraitementExceptionNomLong:
      return DeclareTraitement(
          vm, nSousInstruction == kTraitementException || nSousInstruction == kTraitementExceptionNomLong,
          nSousInstruction >= kTraitementErreurNomLong);
  }
  if (nSousInstruction < kNombre) return vm.SignaleAbsence("InstrEtendue");
  SignaleCodeTropRecent(&vm.m_clErreur, kNouvelleFonction, vm.m_stEtat.nVersionCode, 45);
  static_cast<void>(vm.bEchec());
}
