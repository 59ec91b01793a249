// How the variables of a call get their first values.

#include <cstring>

#include "elements/TableVariables.h"
#include "elements/VariableNative.h"
#include "interpreter/VM.h"
#include "project/code/ModuleCode.h"
#include "values/storage/Stockage.h"
#include "values/storage/VieStockage.h"

namespace {

/// Scalars that lie in a storage of 4 or 8 bytes as they lie in a cell.
constexpr uint32_t kDirects = 1 << zqBooléen | 1 << zqEntierSansSigne_4 | 1 << zqEntier_4 | 1 << zqEntier_8 |
                              1 << zqRéel_8 | 1 << zqEntierSystème;

bool bDirect(uint16_t wType) {
  return wType < 32 && kDirects >> wType & 1;
}

/// Values that are zeros at first and need no owner.
bool bSimple(const STDescripteurVariable& st) {
  return st.wType < zqVariant && !(st.nDrapeaux & DD_A_INITIALISER);
}

}  // namespace

bool CTableVariables::bLieVariable(const STDescripteurVariable& st, uint32_t nPlace, SValeurVM* pclArgument,
                                   CVM& vm, uint32_t nModeLiaison) {
  SPlace& stPlace = m_tabPlaces[nPlace];
  const bool bPlacee = !(st.nDrapeaux & (DD_SANS_PLACE | DD_PAR_REFERENCE));
  if (pclArgument && pclArgument->stType.wCodeNu() == zqReferenceElement) {
    if (st.nDrapeaux & DD_PAR_REFERENCE && nModeLiaison) {
      auto* const pclElement = static_cast<CElement*>(pclArgument->pContenu());
      pclArgument->SetScalaire(zqInconnu, 0);
      stPlace.pclElement = pclElement;
      stPlace.pStockage = pclElement->pGetStockage();
      return true;
    }
    if (!pclArgument->bLitElement(&vm, &vm.m_clErreur)) return false;
  }
  stPlace.pStockage = bPlacee ? pDonnees() + st.nPlace : pAlloueDonnees(st.nTaille);
  if (bDirect(st.wType)) {
    stPlace.nTypeDirect = st.wType;
    stPlace.bPrete = true;
    if (!pclArgument) return true;
    if (pclArgument->stType.wCode == st.wType) {
      if (st.nTaille == 8) {
        *static_cast<uint64_t*>(stPlace.pStockage) = pclArgument->Contenu<uint64_t>();
      } else {
        *static_cast<uint32_t*>(stPlace.pStockage) = pclArgument->Contenu<uint32_t>();
      }
      return true;
    }
  } else if (bSimple(st)) {
    stPlace.bPrete = true;
    stPlace.bContenu = st.nDrapeaux & DD_CONTENU;
    if (!pclArgument) return true;
  } else {
    vm.m_clErreur.SetErreur(1001);
    vm.m_clErreur.AjouteInfoDev("CTableVariables::bLieVariable, type %1!d!", st.wType);
    return false;
  }
  return EcritStockage(stPlace.pStockage, st.stType, *pclArgument, &vm, &vm.m_clErreur) < CR_MEMOIRE;
}

CElement* CTableVariables::pclFaitVariable(uint32_t nPlace) const {
  SPlace& stPlace = m_tabPlaces[nPlace];
  const STDescripteurVariable& st = m_pstListe->ptab[nPlace];
  CVariable* const pclVariable =
      st.nDrapeaux & DD_CONTENU
          ? new (std::nothrow) CVariable(stPlace.pStockage, st.stType, nullptr, st.pclAttributs.get())
          : new (std::nothrow) CVariableNative(stPlace.pStockage, st.stType, nullptr, st.pclAttributs.get());
  if (!pclVariable) return nullptr;
  pclVariable->m_pszNom = st.pszNom;
  pclVariable->m_pstDescripteur = &st;
  pclVariable->m_nDrapeaux = DV_INITIALISEE;
  stPlace.bPropre = true;
  return stPlace.pclElement = pclVariable;
}
