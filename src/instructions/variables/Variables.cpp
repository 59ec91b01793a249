// References to variables, and how variables get their first values.

#include "elements/Variable.h"
#include "instructions/Acces.h"
#include "instructions/Instruction.h"
#include "interpreter/Indices.h"
#include "values/access/PileValeurs.h"

namespace {

// Puts one cell on the stack if the program goes on: the reference, or an empty value when there
// is no element. The instructions that follow can then pop as usual.
void EmpileReference(CVM& vm, CElement* pclElement) {
  if (!pclElement) {
    if (vm.bEchec()) vm.EmpileScalaire(zqInconnu, 0);
    return;
  }
  // Counted before the push, so that the cell has a reference of its own.
  pclElement->AddRef();
  vm.EmpileReference(pclElement);
}

/// Runs the constructor of the object that a variable holds, with the arguments on the stack.
void Construit(CVM& vm, CElement* pclElement) {
  // The number of arguments lies above them. It is only read here, not popped, and passed on with
  // the call.
  const auto nArguments = vm.Cellule().Contenu<uint16_t>();
  STReferenceObjet stObjet;
  if (!pclElement || !pclElement->bCreeInstance(&stObjet, &vm, &vm.m_clErreur)) {
    return static_cast<void>(vm.__bTraiteErreur(vm.m_clErreur));
  }
  const int32_t nReponse = vm.nAppelleConstructeur(stObjet, -1, nArguments);
  // The reference from bCreeInstance is given back whatever the constructor answered, and before
  // an error is treated.
  nLibereReference(stObjet);
  if (nReponse == kAppelErreur) static_cast<void>(vm.__bTraiteErreur(vm.m_clErreur));
}

/// A new array with the sizes on the stack.
void Dimensionne(CVM& vm, CElement* pclElement, uint8_t nDimensions) {
  // The table below has kMaximum places, so a larger number from the code must be refused before
  // it is filled.
  if (nDimensions > stIndicesTableau::kMaximum) return RefuseCode(vm);
  int32_t tabTailles[stIndicesTableau::kMaximum] = {};
  // The last size lies on top, so the table is filled from its end: with two dimensions
  // tabTailles[1] is popped first, then tabTailles[0].
  for (uint32_t i = nDimensions; i-- > 0;) {
    if (!bDepileEntier(vm, tabTailles[i]) && !vm.__bTraiteErreur(vm.m_clErreur)) return;
  }
  // Judged only after the sizes are popped, so a missing variable does not leave them on the
  // stack.
  if (!pclElement) return static_cast<void>(vm.__bTraiteErreur(vm.m_clErreur));
  vm.SignaleAbsence("bDimensionneVariable");
}

}  // namespace

void InstrReferenceLocale(CVM& vm) {
  EmpileReference(vm, pclLocale(vm, vm.Operande<uint16_t>()));
}
void InstrReferenceGlobale(CVM& vm) {
  EmpileReference(vm, pclElementTable(vm, vm.Contexte().pclTableGlobales(), vm.Operande<uint16_t>()));
}
void InstrReferenceVariableFenetre(CVM& vm) {
  EmpileReference(vm, pclElementTable(vm, vm.m_pclContexteFenetre, vm.Operande<uint16_t>()));
}

void InstrPrendObjetLocale(CVM& vm) {
  CElement* const pclLocale = ::pclLocale(vm, vm.Operande<uint16_t>());
  STReferenceObjet stObjet;
  if (!pclLocale || !pclLocale->bCreeInstance(&stObjet, &vm, &vm.m_clErreur)) {
    return static_cast<void>(vm.__bTraiteErreur(vm.m_clErreur));
  }
  // The instance is not pushed; it is handed to the machine as the waiting object.
  SetObjetEnAttente(vm, stObjet);
}

void InstrInitialiseLocaleValeur(CVM& vm) {
  const auto nLocale = vm.Operande<uint16_t>();
  CContexteExecution& contexte = vm.Contexte();
  // An index outside the locals means bad code, not an error of the program, and is refused before
  // the context uses it.
  if (nLocale >= contexte.nNombre()) return RefuseCode(vm);
  // The value stays on the stack if the error stops the program, and is popped in the other cases.
  if (!contexte.bAffecteLocale(nLocale, vm.Cellule(), vm) && !vm.__bTraiteErreur(vm.m_clErreur)) return;
  vm.Depile();
}

// A variable that could not be initialised fails at its next use. Plain values need no element for this.
void InstrInitialiseLocale(CVM& vm) {
  const auto nLocale = vm.Operande<uint16_t>();
  const CContexteExecution& contexte = vm.Contexte();
  if (nLocale >= contexte.nNombre()) return RefuseCode(vm);
  if (!contexte.bPrete(nLocale)) pclGetLocaleInitialisee(vm, nLocale);
}
void InstrInitialiseGlobale(CVM& vm) {
  const auto nGlobale = vm.Operande<uint16_t>();
  const CTableVariables* const pclGlobales = vm.Contexte().pclTableGlobales();
  if (!pclGlobales || nGlobale >= pclGlobales->nNombre()) return RefuseCode(vm);
  pclGetVariableGlobale(vm, nGlobale);
}

void InstrConstruitLocale(CVM& vm) {
  Construit(vm, pclGetLocaleInitialisee(vm, vm.Operande<uint16_t>()));
}
void InstrConstruitGlobale(CVM& vm) {
  Construit(vm, pclGetVariableGlobale(vm, vm.Operande<uint16_t>()));
}

void InstrDimensionneLocale(CVM& vm) {
  const auto nLocale = vm.Operande<uint16_t>();
  // Read in a statement of its own: C++ leaves the order of arguments in a call open, and the
  // index must be read before the dimensions.
  const auto nDimensions = vm.Operande<uint8_t>();
  Dimensionne(vm, pclGetLocaleInitialisee(vm, nLocale), nDimensions);
}
void InstrDimensionneGlobale(CVM& vm) {
  const auto nGlobale = vm.Operande<uint16_t>();
  const auto nDimensions = vm.Operande<uint8_t>();
  Dimensionne(vm, pclGetVariableGlobale(vm, nGlobale), nDimensions);
}

// One instruction for several tasks: its first byte chooses, and the operands of the chosen task
// follow. The array cases can therefore hand over to the separate instructions, which read those
// operands themselves.
void InstrInitialiseVariable(CVM& vm) {
  enum : uint8_t {
    kLocale = 1,
    kGlobale = 2,
    kDimensionneLocale = 3,
    kConstruitGlobale = 129,
    kConstruitLocale = 130,
    kDimensionneGlobale = 131,
  };
  switch (vm.Operande<uint8_t>()) {
    case kLocale:
      // Unlike InstrInitialiseLocale, a variable that cannot be had is reported at once, not at
      // its next use.
      if (!pclGetLocaleInitialisee(vm, vm.Operande<uint16_t>())) static_cast<void>(vm.bEchec());
      return;
    case kGlobale:
      if (!pclGetVariableGlobale(vm, vm.Operande<uint16_t>())) static_cast<void>(vm.bEchec());
      return;
    case kDimensionneLocale:
      return InstrDimensionneLocale(vm);
    case kDimensionneGlobale:
      return InstrDimensionneGlobale(vm);
    case kConstruitLocale:
      // Not handed to InstrConstruitLocale, because the lookup needs a further argument here.
      return Construit(vm, pclGetLocaleInitialisee(vm, vm.Operande<uint16_t>(), true));
    case kConstruitGlobale:
      return Construit(vm, pclGetVariableGlobale(vm, vm.Operande<uint16_t>(), true));
  }
  // Reached only by a first byte that has no case above.
  RefuseNouveaute(vm, 44);
}
