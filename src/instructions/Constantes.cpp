// Constants whose bytes stand in the code. Types that own or point to something are never made of them.

#include "foundation/strings/Chaine.h"
#include "instructions/Instruction.h"
#include "values/access/PileValeurs.h"
#include "values/access/Setteurs.h"
#include "values/numbers/AllocateurNumerique.h"

namespace {

/// The value lies in the cell itself.
bool bEnPlace(uint16_t wType) {
  wType &= kMasqueType;
  return (wType <= zqRéel_8 && wType != zqInconnu) || wType == zqEntierSystème || wType == zqCaractère ||
         (wType >= zqDate && wType <= zqDurée);
}

void EmpileBrute(CVM& vm, const uint8_t* pOctets, size_t nOctets, uint16_t wType) {
  if (!bEnPlace(wType)) return RefuseCode(vm);
  SValeurVM& cellule = *vm.pSommet();
  cellule = {};
  memcpy(cellule.tabContenu, pOctets, nOctets);
  cellule.SetTypeScalaire(wType);
  vm.Empile();
}

void EmpileTexte(CVM& vm, uint64_t nLien) {
  SetValeurPsz(*vm.pSommet(), vm.Contexte().Module().pszTexte(nLien));
  vm.Empile();
}

/// The cell at the top, as an empty string that is about to get its text.
CXChaine& NouvelleChaine(CVM& vm, uint16_t wType) {
  vm.pSommet()->Set<char*>(wType, nullptr);
  return vm.pSommet()->Chaine();
}

void TermineChaine(CVM& vm, int nResultat) {
  if (nResultat >= CR_MEMOIRE && !vm.bEchec(1063)) return;
  vm.Empile();
}

void EmpileNumerique(CVM& vm) {
  constexpr uint32_t kTaille = 18;
  const uint8_t* const pOctets = pOperandes(vm, kTaille);
  CNumerique* const pclNumerique = gclAllocateurNumerique.pclAlloue();
  if (!pclNumerique) return static_cast<void>(vm.bEchec(1063));
  pclNumerique->LitCompact(pOctets);
  vm.pSommet()->Set(zqNumérique, pclNumerique);
  vm.Empile();
}

}  // namespace

void InstrConstanteNative(CVM& vm) {
  const auto wType = vm.Operande<uint16_t>();
  const uint8_t* const pOctets = pOperandes(vm, ProprietesType(wType).nTaille);
  if (!bEnPlace(wType)) return RefuseCode(vm);
  if (bEmpileValeurNative(vm, wType, pOctets, nullptr, &vm.m_clErreur)) return;
  if (vm.m_clErreur.m_nErreur == 1058) {
    vm.m_clErreur.SetErreur(1058);
    vm.m_clErreur.AjouteInfoDev("%1, %2!d!", "Instruction", 2647);
  }
  static_cast<void>(vm.__bTraiteErreur(vm.m_clErreur));
}

void InstrCelluleBrute(CVM& vm) {
  const uint8_t* const pOctets = pOperandes(vm, 20);
  const uint8_t* pType = pOctets + 12;
  EmpileBrute(vm, pOctets, 12, Lit<uint16_t>(pType));
}

void InstrTexte(CVM& vm) {
  EmpileTexte(vm, vm.Operande<uint32_t>());
}
void InstrTexte64(CVM& vm) {
  EmpileTexte(vm, vm.Operande<uint64_t>());
}

void InstrConstanteTypee(CVM& vm) {
  constexpr uint16_t kMarqueur = 51, kOctetNul = 52;
  const auto wType = vm.Operande<uint16_t>();
  const auto wForme = vm.Operande<uint16_t>();
  if (wForme == 1) return EmpileBrute(vm, pOperandes(vm, 10), 10, wType);
  if (wForme == 0) {
    switch (wType) {
      case zqNumérique:
        return EmpileNumerique(vm);
      case zqBuffer: {
        const auto nOctets = vm.Operande<uint32_t>();
        const uint8_t* const pOctets = pOperandes(vm, nOctets);
        return TermineChaine(vm, NouvelleChaine(vm, zqBuffer).nSetOctets(pOctets, nOctets));
      }
      case kMarqueur:
        return TermineChaine(vm, NouvelleChaine(vm, zqChaîne).nAjouteMarqueur());
      case kOctetNul:
        return TermineChaine(vm, NouvelleChaine(vm, zqChaîne).nSetBuffer("", 1));
    }
  }
  RefuseNouveaute(vm, 42);
}
