// The extended instruction: what one-byte opcodes are too few for.

#include "host/VersionCode.h"
#include "instructions/Instruction.h"
#include "interpreter/errors/Traitement.h"

namespace {

enum SousInstruction : uint8_t {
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

}  // namespace

void InstrEtendue(CVM& vm) {
  const auto nSousInstruction = vm.Operande<uint8_t>();
  switch (nSousInstruction) {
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
