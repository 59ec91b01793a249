/*
 * Pushes native data onto the machine's stack and pops it back as converted values. pSommet is the
 * first free cell, and a pop removes its cell even when reading it failed.
 */
#include "values/access/PileValeurs.h"

#include "interpreter/VM.h"
#include "values/access/Lectures.h"
#include "values/access/Setteurs.h"

bool bEmpileValeurNative(CVM& vm, uint16_t wCode, const void* pDonnees, const STypeVM* pstType,
                         CXError* pclErreur) {
  // The value is written above the stack and counted in afterwards, so a failed set leaves the
  // height unchanged.
  if (!bSetNatif(*vm.pSommet(), wCode, pDonnees, pstType, pclErreur)) return false;
  ++vm.m_stEtat.pSommet;
  // Growing after the push keeps a free cell ready for the next one.
  if (vm.pSommet() < vm.m_pLimite || vm.__nAgranditPile(1) == 0) return true;
  vm.m_clErreur.SetErreur(1058);
  vm.m_clErreur.AjouteInfoDev("%1, %2!d!", "VMstack", 1279);
  return false;
}

void EmpileChaineSz(CVM& vm, const char* pszTexte) {
  SetValeurPsz(*vm.pSommet(), pszTexte);
  ++vm.m_stEtat.pSommet;
}

bool bLitEntierPile(CVM& vm, uint32_t nPosition, int32_t& nEntier) {
  // Position 0 is the topmost value, which is Cellule(1).
  return bValeurVersEntier(vm.Cellule(nPosition + 1), false, nEntier, &vm.m_clErreur);
}

bool bDepileEntier(CVM& vm, int32_t& nEntier) {
  const bool bLu = bLitEntierPile(vm, 0, nEntier);
  vm.Depile();
  return bLu;
}

bool bDepileChaine(CVM& vm, CXChaine& chaine, CXError* pclErreur) {
  const bool bLue = bValeurVersChaine(vm.Cellule(), chaine, pclErreur);
  vm.Depile();
  return bLue;
}

bool bDepileValeurDynamique(CVM& vm, CValeurDynamique& porteur) {
  if (vm.pSommet() == vm.m_pBase) return false;
  const bool bLue = bValeurVersDynamique(vm.Cellule(), porteur, &vm, &vm.m_clErreur);
  vm.Depile();
  return bLue;
}
