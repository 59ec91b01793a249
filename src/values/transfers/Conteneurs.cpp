/*
 * Copies elements between collections and records what a value offers for a transfer. The value
 * answers through the CCallbackEnregistrement method of its kind, which keeps an array or asks the
 * type's pfnMembres for its members. Both copy functions move one element at a time through bCopie
 * and stop at the first failure, leaving what was copied so far.
 */
#include "values/transfers/Conteneurs.h"

#include <algorithm>

#include "elements/Element.h"
#include "values/ActionsTypes.h"
#include "values/Valeur.h"

int32_t CCallbackEnregistrement::bPrend(uint16_t wCode, void* pObjet, CDescriptionType* pclDescription) {
  const auto pfnMembres = ActionsType(wCode).pfnMembres;
  // A type without pfnMembres gives null members, yet the answer is still 1.
  m_piMembres = pfnMembres ? pfnMembres(pObjet, pclDescription, m_pDonnees) : nullptr;
  return 1;
}
int32_t CCallbackEnregistrement::bTableau(CTableau* pclTableau) {
  m_pclTableau = pclTableau;
  return 1;
}
int32_t CCallbackEnregistrement::bStructure(void* pStockage, CDescriptionType* pclDescription) {
  return bPrend(zqStructure, pStockage, pclDescription);
}
int32_t CCallbackEnregistrement::bInstanceClasse(CInstanceClasse* pclInstance) {
  return bPrend(zqInstance, pclInstance, nullptr);
}
int32_t CCallbackEnregistrement::bObjet(CWrapperObjet* pclObjet) {
  return bPrend(zqTypeAvancé, pclObjet, nullptr);
}
int32_t CCallbackEnregistrement::bStructureDynamique(CInstanceStructure* pclStructure) {
  return bPrend(kStructureDynamique, pclStructure, nullptr);
}

namespace {

/// Takes the elements over; both may be null.
bool bCopie(CElement* pclCible, CElement* pclSource, const STTransfert& st) {
  SValeurVM valeur;
  // A null element ends the chain early, but the value and the other element are still released
  // below.
  const bool bFait = pclCible && pclSource && pclSource->bGetValeur(&valeur, st.pclVM, st.pclErreur) &&
                     pclCible->bSetValeur(&valeur, st.pclVM, st.pclErreur, 0);
  valeur.Libere(st.pclVM);
  for (CElement* pclElement : {pclCible, pclSource}) {
    if (pclElement) pclElement->Release();
  }
  return bFait;
}

}  // namespace

int32_t bCopieConteneurs(IElementsIndexes& cible, IElementsIndexes& source, const STTransfert& st) {
  const uint32_t nCible = cible.nGetNombre(), nSource = source.nGetNombre();
  // Tested before the minimum: with 3 and kInconnu it would be 3 and hide the unknown count.
  if (nCible == IElementsIndexes::kInconnu || nSource == IElementsIndexes::kInconnu) return kTransfertEchoue;
  // With 5 targets and 3 sources, positions 0 to 2 are copied and targets 3 and 4 keep their
  // values.
  for (uint32_t i = 0; i < std::min(nCible, nSource); ++i) {
    if (!bCopie(cible.pclGetElement(i, st.pclVM, st.pclErreur),
                source.pclGetElement(i, st.pclVM, st.pclErreur), st))
      return kTransfertEchoue;
  }
  return kTransfere;
}

int32_t bCopieVersConteneur(ICollectionElements& cible, IElementsIndexes& source, const STTransfert& st) {
  const int32_t nReponse = cible.nVide(st.pclVM, st.pclErreur);
  if (nReponse == ICollectionElements::kNonSupporte) return kSansObjet;
  const uint32_t nNombre = source.nGetNombre();
  if (nReponse != ICollectionElements::kFait || nNombre == IElementsIndexes::kInconnu)
    return kTransfertEchoue;
  for (uint32_t i = 0; i < nNombre; ++i) {
    CElement* const pclSource = source.pclGetElement(i, st.pclVM, st.pclErreur);
    // The target grows only once the source element is there, so a failed fetch adds no empty
    // element.
    if (!bCopie(pclSource ? cible.pclAjoute(st.pclVM, st.pclErreur) : nullptr, pclSource, st))
      return kTransfertEchoue;
  }
  return kTransfere;
}
