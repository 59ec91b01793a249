// Procedures that the engine calls on behalf of the program: comparisons in sorts, and timers.

#include "elements/Element.h"
#include "foundation/records/ObjetEnregistre.h"
#include "host/Timers.h"
#include "interpreter/VM.h"
#include "interpreter/calls/RechercheProcedure.h"
#include "project/code/CacheCode.h"
#include "values/storage/Stockage.h"

namespace {

/// Calls the procedure with the two arguments that have been pushed above the result cell.
bool bAppelleComparaison(CVM& vm, const CXObjetEnregistre& procedure, int32_t& nResultat) {
  // The count completes a frame of four cells: result, two arguments, count. That is what has to
  // be popped when the instance cannot be referenced and no call takes place.
  vm.EmpileScalaire(zqEntier_4, 2);
  STReferenceObjet stObjet;
  if (procedure.m_pclInstance && !vm.__bReferenceInstance(procedure.m_pclInstance, stObjet)) {
    vm.Depile(4);
    return false;
  }
  const int32_t nReponse = vm.nAppelleProcedure(&stObjet, procedure.m_pstBloc, 2, true, 0);
  // Released before the answer is examined, so that both the error path and the normal one have
  // given the reference back.
  if (procedure.m_pclInstance) nLibereReference(stObjet);
  const char* const pszNom = procedure.m_pstBloc->szNomElement.psz();
  if (nReponse == kAppelErreur) {
    if (vm.m_clErreur.m_nErreur == 1005) vm.m_clErreur.AjouteErreur(2319, pszNom);
    return false;
  }
  // nResultat is written before the type is known to be right, so it means something only when the
  // answer is true.
  const bool bEntier = vm.Cellule().stType.wCode == zqEntier_4;
  nResultat = vm.Cellule().Contenu<int32_t>();
  vm.Depile();
  if (!bEntier) vm.m_clErreur.SetErreur(2319, pszNom);
  return bEntier;
}

}  // namespace

bool CVM::bCompareParProcedure(const CXObjetEnregistre& procedure, CElement& premier, CElement& second,
                               int32_t& nResultat) {
  EmpileScalaire(zqInconnu, 0);
  for (CElement* const pclElement : {&premier, &second}) {
    // One more reference for the cell that is about to hold the element.
    pclElement->AddRef();
    EmpileReference(pclElement);
  }
  return bAppelleComparaison(*this, procedure, nResultat);
}

int32_t CVM::nCompareValeursParProcedure(const CXObjetEnregistre& procedure, const STypeVM& stType,
                                         const void* pPremier, const void* pSecond) {
  EmpileScalaire(zqInconnu, 0);
  uint32_t nEmpilees = 1;
  for (const void* const pValeur : {pPremier, pSecond}) {
    *pSommet() = {};
    if (!LitStockage(pValeur, stType, *pSommet(), &m_clErreur)) {
      // The cell being filled is not counted until Empile: a failure on the second value pops two,
      // the result and the first value.
      Depile(nEmpilees);
      // The return value is the comparison itself, so an error can only leave as an exception.
      throw CXError(m_clErreur);
    }
    Empile();
    ++nEmpilees;
  }
  int32_t nResultat;
  if (!bAppelleComparaison(*this, procedure, nResultat)) throw CXError(m_clErreur);
  return nResultat;
}

uint32_t nLanceTimer(CVM& vm, const char* pszProcedure, CXError* pclErreur, uint32_t nPeriode,
                     int32_t nNumero, uint32_t nDrapeaux) {
  CXObjetEnregistre* const pstProcedure = vm.pclGetProcedureValeur({.pszNom = pszProcedure}, true, pclErreur);
  // A procedure that is not found starts no timer and gives 0.
  return pstProcedure ? nCreeTimer(vm, pstProcedure, nPeriode, nNumero, nDrapeaux) : 0;
}
