// Values, arrays, elements and native objects that component modules make or take apart through the machine.

#include "composites/Tableau.h"
#include "elements/ElementParametre.h"
#include "elements/ObjetNatif.h"
#include "elements/RubriqueQD.h"
#include "elements/WrapperObjet.h"
#include "interpreter/VM.h"
#include "values/dynamic/ValeurDynamique.h"
#include "values/numbers/AllocateurNumerique.h"
#include "values/operators/Objets.h"

SValeurVM* CVM::pclNouvelleValeur() {
  return new (std::nothrow) SValeurVM;
}
void CVM::LibereValeur(SValeurVM* pclValeur) {
  if (!pclValeur) return;
  pclValeur->Libere(this);
  delete pclValeur;
}
int32_t CVM::bConvertitValeur(SValeurVM* pclValeur, uint16_t wType) {
  return pclValeur->bConvertit(wType, *this);
}
void* CVM::pclGetAllocateurNumerique() {
  return &gclAllocateurNumerique;
}

// Arrays

CTableau* CVM::pclNouveauTableau(uint16_t wType, uint32_t nDimensions, const int32_t* pnDimensions) {
  return pclCreeTableauDimensionne(*this, STypeVM{wType}, {pnDimensions, nDimensions});
}
uint32_t CVM::nGetTailleElementTableau(CTableau* pclTableau) {
  return nGetTailleElement(*pclTableau);
}
void* CVM::pGetAdresseElement(CTableau* pclTableau, uint32_t nIndices, const int32_t* pnIndices,
                              uint32_t nBase) {
  return pGetAdresseElementTableau(*pclTableau, {pnIndices, nIndices}, nBase, *this, &m_clErreur);
}

// Elements

int32_t CVM::bEmpileParametreDynamique(CValeurDynamique* pclValeur, int32_t bParReference, int32_t* pbEcrit) {
  if (!bParReference) return bEmpileDynamique(pclValeur, &m_clErreur);
  if (__nReserveCellules(1)) return 0;
  auto* const pclParametre = new (std::nothrow) CElementParametre(*pclValeur, pbEcrit);
  if (!pclParametre) return 0;
  if (pbEcrit) *pbEcrit = 0;
  EmpileReference(pclParametre);
  return 1;
}

int32_t CVM::bEmpileRubrique(IRubriqueQD* piRubrique, uint32_t nIndice) {
  if (__nReserveCellules(1)) return 0;
  CElement* const pclRubrique = pclCreeRubriqueCopie(*piRubrique, nIndice, &m_clErreur);
  if (pclRubrique) EmpileReference(pclRubrique);
  return pclRubrique != nullptr;
}

// Native objects: their identity, when they are of the class that the module expects

int32_t CVM::bObjetNatifDeObjet(void** ppObjet, IObjetNatif* piSource, const void* pclClasse,
                                uint32_t nDrapeaux, CXError* pclErreur) {
  constexpr uint32_t kAccepteNul = 1;
  *ppObjet = nullptr;
  if (!piSource) return nDrapeaux & kAccepteNul;
  CWrapperObjet* const pclWrapper = pclGetWrapperObjet(piSource);
  if (!pclWrapper) return 0;
  const int32_t bFait = pclWrapper->bGetIdentifiantSiClasse(ppObjet, pclClasse, nDrapeaux, pclErreur);
  pclWrapper->Release();
  return bFait;
}

int32_t CVM::bObjetNatifDeElement(void** ppObjet, IObjetDynamique* piSource, const void* pclClasse,
                                  uint32_t nDrapeaux, CXError* pclErreur) {
  IObjetNatif* const piObjet = piSource ? piSource->piGetObjetNatif() : nullptr;
  if (piSource && !piObjet) {
    *ppObjet = nullptr;
    return 0;
  }
  const int32_t bFait = bObjetNatifDeObjet(ppObjet, piObjet, pclClasse, nDrapeaux, pclErreur);
  if (piObjet) piObjet->Release();
  return bFait;
}

int32_t CVM::bObjetNatifDeValeur(void** ppObjet, CValeurDynamique* pclValeur, const void* pclClasse,
                                 uint32_t nDrapeaux, CXError* pclErreur) {
  *ppObjet = nullptr;
  if (pclValeur->nType() != zqTypeAvancé) return 0;
  IObjetNatif* piObjet = nullptr;
  if ((*pclValeur)->m_wCode == zqTypeAvancé) (*pclValeur)->nLitNative(&piObjet);
  return bObjetNatifDeObjet(ppObjet, piObjet, pclClasse, nDrapeaux, pclErreur);
}

int32_t CVM::bObjetNatifDeArgument(void** ppObjet, int32_t k, int32_t n, const void* pclClasse,
                                   uint32_t nDrapeaux, CXError* pclErreur) {
  *ppObjet = nullptr;
  if (k < 1 || k > n) {
    if (pclErreur && pclErreur->bErreur()) pclErreur->Vide();
    return 0;
  }
  const SValeurVM& argument = Cellule(n - k + 1);
  if (argument.stType.wCodeNu() != zqTypeAvancé) return 0;
  IObjetNatif* const piObjet = argument.pContenu() ? gstObjetsNatifs.pfnObjet(argument.pContenu()) : nullptr;
  return bObjetNatifDeObjet(ppObjet, piObjet, pclClasse, nDrapeaux, pclErreur);
}
