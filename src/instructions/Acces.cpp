#include "instructions/Acces.h"

#include <utility>

#include "elements/Variable.h"
#include "host/VersionCode.h"
#include "instructions/Instruction.h"

namespace {

void SetErreurCode(CXError& erreur) {
  erreur.SetErreur(1004);
  erreur.AjouteInfoDevTexte("L'instruction n'a pas le bon format");
}

/// Elements of other kinds have their values elsewhere.
bool bInitialise(CVM& vm, CElement& element, bool bRAZ) {
  return element.eGetGenreElement() != GE_VARIABLE ||
         bInitialiseVariable(static_cast<CVariable&>(element), vm, false, bRAZ);
}

}  // namespace

void RefuseCode(CVM& vm) {
  SetErreurCode(vm.m_clErreur);
  static_cast<void>(vm.bEchec());
}
void RefuseNouveaute(CVM& vm, int32_t nLieu) {
  SignaleCodeTropRecent(&vm.m_clErreur, kNouvelleFonction, vm.m_stEtat.nVersionCode, nLieu);
  static_cast<void>(vm.bEchec());
}
void LeveCodeRefuse() {
  CXError erreur;
  SetErreurCode(erreur);
  throw erreur;
}

const uint8_t* pOperandes(CVM& vm, uint32_t nOctets) {
  const Position p = vm.pPosition();
  if (nOctets > INT32_MAX || !bSautPermis(vm, p, nOctets)) LeveCodeRefuse();
  vm.SetPosition(p + nOctets);
  return p;
}

CElement* pclElementTable(CVM& vm, const CTableVariables* pclTable, uint32_t nPlace) {
  CElement* const pclElement =
      pclTable && nPlace < pclTable->nNombre() ? pclTable->pclLocale(nPlace) : nullptr;
  if (!pclElement) SetErreurCode(vm.m_clErreur);
  return pclElement;
}

CElement* pclLocale(CVM& vm, uint32_t nLocale) {
  return pclElementTable(vm, &vm.Contexte(), nLocale);
}

CElement* pclGetLocaleInitialisee(CVM& vm, uint32_t nLocale, bool bRAZ) {
  CElement* const pclLocale = ::pclLocale(vm, nLocale);
  return pclLocale && bInitialise(vm, *pclLocale, bRAZ) ? pclLocale : nullptr;
}

CElement* pclGetVariableGlobale(CVM& vm, uint32_t nGlobale, bool bRAZ) {
  CElement* const pclGlobale = pclElementTable(vm, vm.Contexte().pclTableGlobales(), nGlobale);
  return pclGlobale && bInitialise(vm, *pclGlobale, bRAZ) ? pclGlobale : nullptr;
}

ElementPris PrendElement(CVM& vm, SValeurVM& cellule) {
  auto* const pclElement = static_cast<CElement*>(cellule.pContenu());
  if (cellule.stType.wCode != zqReferenceElement || !pclElement) {
    SetErreurCode(vm.m_clErreur);
    return nullptr;
  }
  CVM::SetTypeScalaire(cellule, zqInconnu);
  return ElementPris(pclElement);
}

void SetObjetEnAttente(CVM& vm, const STReferenceObjet& stObjet) {
  STReferenceObjet stAncien = std::exchange(vm.m_stObjetEnAttente, stObjet);
  if (stAncien.nGenre) nLibereReference(stAncien);
}
