// What instructions do with the element whose reference lies on the stack. They give their reference back
// before an error is processed: the handler that takes it may never return here.

#include <algorithm>

#include "elements/variables/VariableComposante.h"
#include "instructions/Acces.h"
#include "instructions/Instruction.h"
#include "values/ActionsTypes.h"
#include "values/conversion/ConversionObjet.h"

namespace {

// Reads, writes, steps, exchanges and frees elements through references on the stack, and replaces
// a reference by that of a property. DepileElement turns the top reference into an ElementPris and
// pops the cell; AppliqueValeur then works with the value below, FaitPas without one. The property
// instructions borrow the element from its cell and give their answer through Remplace, which
// changes the top cell. InstrVariableComposante builds its element itself and may carry out the
// next instruction in the same go.
ElementPris DepileElement(CVM& vm) {
  ElementPris pclElement = PrendElement(vm, vm.Cellule());
  vm.Depile();
  return pclElement;
}

/// An operation with the value that lies below the reference.
template <class Operation>
void AppliqueValeur(CVM& vm, Operation operation) {
  ElementPris pclElement = DepileElement(vm);
  // The reference is gone, so Cellule() is now the value. A null element counts as a failure.
  const bool bFait = pclElement && operation(*pclElement, vm.Cellule());
  pclElement.reset();
  if (!bFait && !vm.__bTraiteErreur(vm.m_clErreur)) return;
  vm.Depile();
}

template <auto pfnPas>
void FaitPas(CVM& vm) {
  ElementPris pclElement = DepileElement(vm);
  const bool bFait = pclElement && (pclElement.get()->*pfnPas)(&vm, &vm.m_clErreur);
  pclElement.reset();
  if (!bFait) static_cast<void>(vm.__bTraiteErreur(vm.m_clErreur));
}

bool bVariable(CElement& element) {
  return element.eGetGenreElement() == GE_VARIABLE;
}

/// The compiler has seen that the variable is a number.
template <uint16_t wType>
void AjouteNombre(CVM& vm) {
  AppliqueValeur(vm, [&](CElement& element, SValeurVM& valeur) -> bool {
    CXError* const pclErreur = &vm.m_clErreur;
    // The value is converted in its own cell, so both ways below add a value of wType.
    if (!pConvertitValeur(valeur, wType, &vm, pclErreur)) return false;
    if (!bVariable(element)) return element.bAjoute(&valeur, &vm, pclErreur);
    return static_cast<CVariable&>(element).bAjouteNombre(valeur, &vm, pclErreur);
  });
}

/// Two variables of one type whose values lie behind a handle can change places as they are.
bool bEchangePoignees(CElement& a, CElement& b) {
  // False means only that this way does not apply: no error is set, and the caller goes on to
  // bEchange.
  if (!bVariable(a) || !bVariable(b)) return false;
  const uint16_t wType = a.wGetTypeValeur();
  const bool bPoignee = wType == zqInstance || wType == kTableauDynamique || wType == zqTableauAssociatif ||
                        wType == zqConteneur;
  const STypeVM& stType = *a.pGetDescriptionType();
  auto* const pA = static_cast<uint8_t*>(a.pGetStockage());
  auto* const pB = static_cast<uint8_t*>(b.pGetStockage());
  if (!bPoignee || !pA || !pB || !STypeVM::bEgal(stType, *b.pGetDescriptionType())) return false;
  // The same storage needs no exchange, and swap_ranges does not allow ranges that overlap. The
  // handles move as bytes, with no value copied or released.
  if (pA != pB) std::swap_ranges(pA, pA + stType.nGetTaille(), pB);
  return true;
}

bool bEchange(CVM& vm, CElement& a, CElement& b) {
  SValeurVM& valeurA = vm.Cellule(2);
  SValeurVM& valeurB = vm.Cellule(1);
  CXError* const pclErreur = &vm.m_clErreur;
  // Both values are read before either is written. With a = 1 and b = 2, the cells of the
  // references become 1 and 2, then b takes 1 and a takes 2.
  if (!a.bGetValeur(&valeurA, &vm, pclErreur) || !b.bGetValeur(&valeurB, &vm, pclErreur) ||
      !b.bSetValeur(&valeurA, &vm, pclErreur, 0)) {
    return false;
  }
  if (a.bSetValeur(&valeurB, &vm, pclErreur, 0)) return true;
  // b has already taken the new value and gets its old one back. The null keeps the error of the
  // write to a from being replaced.
  b.bSetValeur(&valeurB, &vm, nullptr, 0);  // which would be lost
  return false;
}

/// The element that is answered, with its reference, takes the place of the one on top.
void Remplace(CVM& vm, CElement* pclElement) {
  vm.Depile();
  if (pclElement) return vm.EmpileReference(pclElement);
  // A null answer is a failure; when the run goes on, an unknown value keeps one cell in place.
  if (vm.bEchec()) vm.EmpileScalaire(zqInconnu, 0);
}

/// The two properties that only parameters have.
bool bProprieteParametre(int32_t nFamille, uint16_t wPropriete) {
  return nFamille == 2 && (wPropriete == 25 || wPropriete == 27);
}
bool bParametre(const CVM& vm, const CElement& element) {
  const CContexteExecution& contexte = vm.m_pclContexteAlterne ? *vm.m_pclContexteAlterne : vm.Contexte();
  // More arguments may have been passed than are declared, so the larger count is taken, then cut
  // to the locals that exist: 2 declared, 4 passed and 3 locals check ranks 0 to 2.
  const uint32_t nParametres =
      std::max<uint32_t>(contexte.Module().nParametresMaximum(), contexte.m_nArguments);
  for (uint32_t i = 0; i < std::min(nParametres, contexte.nNombre()); ++i) {
    if (contexte.pclLocale(i) == &element) return true;
  }
  return false;
}

}  // namespace

void InstrLitElement(CVM& vm) {
  SValeurVM& cellule = vm.Cellule();
  ElementPris pclElement = PrendElement(vm, cellule);
  if (pclElement && pclElement->bGetValeur(&cellule, &vm, &vm.m_clErreur)) return;
  // The cell is kept, marked unknown, so that the depth is the same as after a read.
  if (pclElement) cellule.SetTypeScalaire(zqInconnu);
  pclElement.reset();
  static_cast<void>(vm.bEchec());
}

void InstrEcritElement(CVM& vm) {
  AppliqueValeur(vm, [&](CElement& element, SValeurVM& valeur) {
    return element.bSetValeur(&valeur, &vm, &vm.m_clErreur, 0);
  });
}
void InstrAjouteElement(CVM& vm) {
  AppliqueValeur(vm, [&](CElement& element, SValeurVM& valeur) {
    return element.bAjoute(&valeur, &vm, &vm.m_clErreur);
  });
}
void InstrRetrancheElement(CVM& vm) {
  AppliqueValeur(vm, [&](CElement& element, SValeurVM& valeur) {
    return element.bSoustrait(&valeur, &vm, &vm.m_clErreur);
  });
}

void InstrAjouteEntierElement(CVM& vm) {
  AjouteNombre<zqEntier_4>(vm);
}
void InstrAjouteReelElement(CVM& vm) {
  AjouteNombre<zqRéel_8>(vm);
}

void InstrIncrementeElement(CVM& vm) {
  FaitPas<&CElement::bIncremente>(vm);
}
void InstrDecrementeElement(CVM& vm) {
  FaitPas<&CElement::bDecremente>(vm);
}

void InstrAdresse(CVM& vm) {
  ElementPris pclElement = PrendElement(vm, vm.Cellule());
  void* pAdresse = nullptr;
  const bool bFait = pclElement && pclElement->pGetAdresse(&pAdresse, 0);
  // pGetAdresse takes no error object, so 1150 is set here unless an error is already there.
  if (pclElement && !bFait && !vm.m_clErreur.bErreur()) vm.m_clErreur.SetErreur(1150);
  pclElement.reset();
  vm.Depile();
  if (!bFait && !vm.bEchec()) return;
  vm.EmpileScalaire(zqEntier_4, pAdresse);
}

void InstrLibereObjet(CVM& vm) {
  SValeurVM& valeur = vm.Cellule();
  switch (valeur.stType.wCodeNu()) {
    case zqInstance:
      if (valeur.pContenu()) return vm.SignaleAbsence("__nDetruitInstanceClasse");
      return vm.Depile();
    case zqReferenceElement: {
      ElementPris pclElement = DepileElement(vm);
      const bool bFait = pclElement && pclElement->bLibereObjet(&vm);
      pclElement.reset();
      if (!bFait) static_cast<void>(vm.bEchec());
      return;
    }
    default:
      vm.Depile();
      vm.m_clErreur.SetErreur(1041);
      static_cast<void>(vm.__bTraiteErreur(vm.m_clErreur));
  }
}

void InstrEchangeElements(CVM& vm) {
  ElementPris pclB = PrendElement(vm, vm.Cellule(1));
  ElementPris pclA = PrendElement(vm, vm.Cellule(2));
  // bEchange overwrites the two reference cells with values; the elements stay held by pclA and
  // pclB meanwhile.
  const bool bFait = pclA && pclB && (bEchangePoignees(*pclA, *pclB) || bEchange(vm, *pclA, *pclB));
  vm.Depile(2);
  pclA.reset();
  pclB.reset();
  if (!bFait) static_cast<void>(vm.__bTraiteErreur(vm.m_clErreur));
}

void InstrPropriete(CVM& vm) {
  const auto wPropriete = vm.Operande<uint16_t>();
  SValeurVM& valeur = vm.Cellule();
  if (valeur.stType.wCodeNu() == zqInstance) return vm.SignaleAbsence("CElementRefVariable");
  if (valeur.stType.wCode != zqReferenceElement) {
    vm.m_clErreur.SetErreur(1056);
    return Remplace(vm, nullptr);
  }
  // Borrowed, not held: the reference must stay in its cell as long as element is used.
  auto& element = *static_cast<CElement*>(valeur.pContenu());
  if (bProprieteParametre(element.nGetFamillePropriete(), wPropriete)) {
    if (bParametre(vm, element)) return vm.SignaleAbsence("pclProprieteParametre");
    vm.m_clErreur.SetErreur(1056);
    return Remplace(vm, nullptr);
  }
  Remplace(vm, element.pclGetElementPropriete(wPropriete, &vm.m_clErreur));
}

void InstrProprieteFamille(CVM& vm) {
  const auto nEntrees = vm.Operande<uint8_t>();
  // Six bytes an entry: two numbers of 2 bytes, read by Lit, and 2 more that the loop skips. 3
  // entries take 18 bytes.
  const uint8_t* p = pOperandes(vm, nEntrees * 6);
  const SValeurVM& valeur = vm.Cellule();
  if (valeur.stType.wCode != zqReferenceElement) return RefuseCode(vm);
  auto& element = *static_cast<CElement*>(valeur.pContenu());
  const int32_t nFamille = element.nGetFamillePropriete();
  for (const uint8_t* const pFin = p + nEntrees * 6; p < pFin; p += 2) {
    const auto wFamille = Lit<uint16_t>(p);
    const auto wPropriete = Lit<uint16_t>(p);
    // An entry of this kind is tested by the element's place among the parameters, not by
    // nFamille. The first entry that fits decides.
    if (bProprieteParametre(wFamille, wPropriete)) {
      if (bParametre(vm, element)) return vm.SignaleAbsence("pclProprieteParametre");
    } else if (wFamille == nFamille) {
      return Remplace(vm, element.pclGetElementPropriete(wPropriete, &vm.m_clErreur));
    }
  }
  vm.m_clErreur.SetErreur(1056);
  Remplace(vm, nullptr);
}

void InstrProprieteDescripteur(CVM& vm) {
  const char* const pszNom = vm.Contexte().Module().pszTexte(vm.Operande<uint32_t>());
  // Read and dropped, to bring the position to the next operand.
  vm.Operande<uint32_t>();
  const auto nFamilles = vm.Operande<uint8_t>();
  int16_t tabNumeros[UINT8_MAX];
  // The array holds the 255 numbers that a uint8_t can count at most, and the copy aligns them for
  // int16_t.
  memcpy(tabNumeros, pOperandes(vm, nFamilles * 2), nFamilles * 2);
  STDesignationPropriete stPropriete{pszNom, nFamilles ? tabNumeros : nullptr, nFamilles};
  Remplace(vm, vm.Cellule().pclGetPropriete(nullptr, &stPropriete, &vm, &vm.m_clErreur));
}

/// With the instruction that follows when it is one of those that use the element: there is no reference then.
void InstrVariableComposante(CVM& vm) {
  enum : uint8_t { kLit = 36, kEcrit, kIncremente, kDecremente };
  const auto nComposant = vm.Operande<uint8_t>();
  const auto nVariable = vm.Operande<uint16_t>();
  const auto wType = vm.Operande<uint16_t>();
  ElementPris pclVariable(new (std::nothrow) CVariableComposante(nComposant, nVariable, wType, -1));
  if (!pclVariable) return static_cast<void>(vm.bEchec());
  // Only looked at: an instruction other than 36 to 39 must still run on its own.
  const uint8_t nSuivante = *vm.pPosition();
  if (nSuivante < kLit || nSuivante > kDecremente) {
    if (!static_cast<CVariableComposante&>(*pclVariable).bResout(&vm, &vm.m_clErreur) && !vm.bEchec()) return;
    return vm.EmpileReference(pclVariable.release());
  }

  // Takes the opcode just looked at, so that the next instruction is not run a second time.
  vm.Operande<uint8_t>();
  // A read needs a cell for its result. For a write the value is already on top, with no reference
  // above it.
  if (nSuivante == kLit) vm.EmpileScalaire(zqInconnu, 0);
  SValeurVM& cellule = vm.Cellule();
  const bool bFait = nSuivante == kLit     ? pclVariable->bGetValeur(&cellule, &vm, &vm.m_clErreur)
                     : nSuivante == kEcrit ? pclVariable->bSetValeur(&cellule, &vm, &vm.m_clErreur, 0)
                     : nSuivante == kIncremente ? pclVariable->bIncremente(&vm, &vm.m_clErreur)
                                                : pclVariable->bDecremente(&vm, &vm.m_clErreur);
  pclVariable.reset();
  if (nSuivante == kLit && wType & kTypeNull) cellule.stType.wCode |= kTypeNull;
  // Popped before bEchec, so a failed write leaves the same depth as a good one.
  if (nSuivante == kEcrit) vm.Depile();
  if (!bFait) static_cast<void>(vm.bEchec());
}
