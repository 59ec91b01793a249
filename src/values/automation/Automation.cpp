/*
 * Calls methods and properties of foreign objects with arguments that lie on the evaluation stack.
 * The object is first taken out of its cell together with a reference; the call then runs with a
 * record of the machine, its error object and the module, and bTermine translates the error, pops
 * the cells and gives the reference back. Cellule counts from 1 at the top here, whereas pSommet
 * is the position just above the top value. Values also go the other way, into variants and into
 * elements that stand in for an argument.
 */
#include "values/automation/Automation.h"

#include "elements/references/ElementAutomation.h"
#include "host/modules/GestionnaireModules.h"
#include "instructions/Instruction.h"

namespace {

constexpr uint32_t kModuleAutomation = 13;

/// What the program can do about errors of the module, it knows by the engine's own numbers.
void TraduitErreurAutomation(CXError& erreur) {
  static constexpr struct {
    uint32_t nModule, nMoteur;
  } kErreurs[] = {{130001, 2205}, {130002, 2204}, {130003, 2209}, {130004, 2208}};
  // Stops at the first match, for example 130001, which becomes 2205. Errors that are not in the
  // table keep their number and are not stamped.
  for (const auto& st : kErreurs) {
    if (erreur.m_nErreur != st.nModule) continue;
    erreur.m_nErreur = st.nMoteur;
    erreur.EstampilleModule(true);
    return;
  }
}

STAppelAutomation stAppel(CVM& vm) {
  return {.piServices = &vm, .pclErreur = &vm.m_clErreur, .piComposant = gpiComposantAutomation};
}

/// After a call into an object: gives the object and its cells back.
bool bTermine(CVM& vm, IObjetAutomation* piObjet, bool bFait, uint32_t nCellules) {
  // piObjet holds a reference of its own, so popping the cells first cannot take the object away
  // before LibereAutomation.
  if (!bFait) TraduitErreurAutomation(vm.m_clErreur);
  vm.Depile(nCellules);
  LibereAutomation(piObjet);
  return bFait;
}

/// Damaged code may name more cells than there are.
void VerifieCellules(CVM& vm, uint32_t nArguments, uint32_t nAutres) {
  // The bound of 255 is tested first, so that a huge count cannot wrap round in the sum and pass
  // the comparison with the base.
  if (nArguments > 255 || &vm.Cellule(nArguments + nAutres) < vm.m_pBase) LeveCodeRefuse();
}

/// Takes the object and the number of arguments off the stack, which then holds these and the cells below.
IObjetAutomation* piPrendObjet(CVM& vm, const char* pszNom, uint32_t nDessous, uint32_t& nArguments) {
  // Two checks are needed: the first makes sure that the cell with the count exists, the second
  // uses that count to cover the arguments and the nDessous cells below them.
  VerifieCellules(vm, 0, 2);
  nArguments = vm.Cellule(2).Contenu<uint32_t>();
  VerifieCellules(vm, nArguments, 2 + nDessous);
  IObjetAutomation* const piObjet = piGetAutomationValeur(vm.Cellule());
  if (piObjet) {
    // Removes the object's cell, already emptied, and the count. Without an object nothing is
    // popped.
    vm.Depile(2);
  } else {
    vm.m_clErreur.SetErreur(2206, pszNom);
  }
  return piObjet;
}

}  // namespace

bool __bChargeAutomation(CXError* pclErreur) {
  if (gpiComposantAutomation) return true;
  // Without a module manager there is nothing to load from, which is error 3005. The caller may
  // pass no error object.
  if (!gpclGestionnaireModules) {
    if (pclErreur) pclErreur->SetErreur(3005, kModuleAutomation);
    return false;
  }
  gpiComposantAutomation = static_cast<IComposantAutomation*>(
      gpclGestionnaireModules->piGetInterfaceModule(111, kModuleAutomation, 3, 1, "Autom", pclErreur));
  return gpiComposantAutomation != nullptr;
}

void LibereAutomation(IObjetAutomation* piObjet) {
  try {
    if (piObjet) piObjet->Release();
  } catch (...) {
  }
}

IObjetAutomation* piGetAutomationValeur(SValeurVM& valeur) {
  if (!valeur.pContenu()) return nullptr;
  IObjetAutomation* piObjet = nullptr;
  switch (valeur.stType.wCodeNu()) {
    case zqAutomation:
      piObjet = valeur.Contenu<IObjetAutomation*>();
      // The caller's reference is added before Libere below gives up that of the cell, which may
      // be the last one.
      piObjet->AddRef();
      break;
    case zqReferenceElement:
      // No reference is added here, so the one that the caller later releases has to come from
      // pclGetAutomation. A value without an object keeps its cell untouched.
      piObjet = static_cast<IObjetAutomation*>(valeur.Contenu<CElement*>()->pclGetAutomation());
      break;
  }
  if (piObjet) valeur.Libere(nullptr);
  return piObjet;
}

bool bAppelleMethodeAutomation(CVM& vm, const char* pszNom) {
  uint32_t nArguments;
  IObjetAutomation* const piObjet = piPrendObjet(vm, pszNom, 2, nArguments);
  return piObjet && __bAppelleMethodeAutomation(vm, piObjet, pszNom, nArguments);
}

bool bProprieteAutomation(CVM& vm, const char* pszNom, bool bResultat) {
  uint32_t nArguments;
  IObjetAutomation* const piObjet = piPrendObjet(vm, pszNom, 1, nArguments);
  if (!piObjet) return false;
  // The read pops the arguments only, which leaves the result cell on top, after a failure too. It
  // is popped here when nobody wants it.
  const bool bLue = __bLitProprieteAutomation(vm, piObjet, pszNom, nArguments);
  if (!bResultat) vm.Depile();
  return bLue;
}

bool __bAppelleMethodeAutomation(CVM& vm, IObjetAutomation* piObjet, const char* pszNom,
                                 uint32_t nArguments) {
  const STAppelAutomation st = stAppel(vm);
  const bool bFait = piObjet->bAppelleMethode(pszNom, vm.pSommet(), nArguments, &st);
  // Besides the arguments, the two cells of the call below them go as well.
  return bTermine(vm, piObjet, bFait, nArguments + 2);
}

bool __bLitProprieteAutomation(CVM& vm, IObjetAutomation* piObjet, const char* pszNom, uint32_t nArguments) {
  const STAppelAutomation st = stAppel(vm);
  const bool bLue = piObjet->bLitPropriete(pszNom, vm.pSommet(), nArguments, &st);
  return bTermine(vm, piObjet, bLue, nArguments);
}

bool bEcritProprieteAutomation(CVM& vm, IObjetAutomation* piObjet, const char* pszNom, uint32_t nIndices) {
  // From the top these are the name, the subscripts, the object's cell and the value. With 2
  // subscripts the value is therefore cell 5, and all 5 are popped.
  VerifieCellules(vm, nIndices, 3);
  const STAppelAutomation st = stAppel(vm);
  const bool bEcrite =
      piObjet->bEcritPropriete(pszNom, &vm.Cellule(), nIndices, &vm.Cellule(nIndices + 3), &st);
  return bTermine(vm, piObjet, bEcrite, nIndices + 3);
}

bool bProprieteIndiceeAutomation(CVM& vm, IObjetAutomation* piObjet, const char* pszNom, uint32_t nIndices) {
  VerifieCellules(vm, nIndices, 2);
  const STAppelAutomation st = stAppel(vm);
  const bool bLue = piObjet->bLitProprieteIndicee(pszNom, &vm.Cellule(nIndices + 2), nIndices, &st);
  // The result was written into the object's former cell, at nIndices + 2. With 2 subscripts a
  // success pops 3 cells and leaves that one on top; a failure pops all 4.
  return bTermine(vm, piObjet, bLue, nIndices + (bLue ? 1 : 2));
}

bool bValeurVersVariant(CVM& vm, const SValeurVM& valeur, platform::Variant& stVariant) {
  if (!__bChargeAutomation(&vm.m_clErreur)) return false;
  const STAppelAutomation st = stAppel(vm);
  if (gpiComposantAutomation.load()->bVersVariant(&valeur, &stVariant, &st)) return true;
  TraduitErreurAutomation(vm.m_clErreur);
  return false;
}

bool bCreeElementAutomation(CVM& vm, uint32_t nPosition) {
  auto* const pclElement = new (std::nothrow) CElementAutomation;
  if (!pclElement) {
    vm.m_clErreur.SetErreur(1063);
    return false;
  }
  SValeurVM& argument = vm.Cellule(nPosition + 1);
  // The conversion runs while the argument still holds its value, so a failure leaves the argument
  // as it was and only the new element has to go.
  if (!bValeurVersVariant(vm, argument, pclElement->m_stValeur)) {
    pclElement->Release();
    return false;
  }
  SValeurVM ancien;
  SValeurVM::Deplace(ancien, argument);
  if (ancien.stType.wCodeNu() == zqReferenceElement) {
    pclElement->m_pclCible = ancien.Contenu<CElement*>();
    // The element needs its own reference to the target, because ancien gives up the old one at
    // the end.
    pclElement->m_pclCible->AddRef();
  }
  argument.SetScalaire<CElement*>(zqReferenceElement, pclElement);
  argument.nLiberation = 1;
  ancien.Libere(&vm);
  return true;
}
