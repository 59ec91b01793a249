/*
 * Presents an object's value as an element and, through the nested CObjet, as a dynamic object.
 * CObjet has no count of its own: its references are those of the element, so either view keeps
 * both alive. Two such objects are compared by the handles their elements designate.
 */
#include "elements/references/ElementRefObjet.h"

#include "composites/ReferenceObjet.h"
#include "foundation/Operations.h"
#include "values/ActionsTypes.h"

namespace {

// The reference is given back before the return, so the result serves only for comparing
// addresses.
void* pObjetDesigne(CElement& element) {
  SValeurVM valeur;
  void* const pObjet = element.bGetReferenceObjet(&valeur) ? valeur.pContenu() : nullptr;
  valeur.Libere(nullptr);
  return pObjet;
}

}  // namespace

int32_t CElementRefObjet::bGetValeur(SValeurVM* pclValeur, CVM*, CXError*) {
  SValeurVM::Copie(m_valeur, *pclValeur);
  return 1;
}

int32_t CElementRefObjet::bGetReferenceObjet(SValeurVM* pclValeur) {
  return bGetValeur(pclValeur, nullptr, nullptr);
}

int32_t CElementRefObjet::bCreeInstance(STReferenceObjet* pstObjet, CVM*, CXError*) {
  *pstObjet = {};
  const auto pfnReference = ActionsType(m_valeur.stType.wCode).pfnReference;
  // A null content leaves the description empty, and the call still succeeds.
  if (m_valeur.pContenu() && pfnReference) pfnReference(m_valeur, *pstObjet);
  return 1;
}

CElement* CElementRefObjet::pclClone() {
  AddRef();
  return this;
}

void* CElementRefObjet::piGetInterface(CVM*, CXError*) {
  return m_objet.piGetObjetPrincipal();
}

int32_t CElementRefObjet::CObjet::AddRef() {
  m_element.AddRef();
  return m_element.m_nReferences;
}

IObjetDynamique* CElementRefObjet::CObjet::piGetObjetPrincipal() {
  m_element.AddRef();
  return this;
}

int32_t CElementRefObjet::CObjet::nReserve24() {
  return reinterpret_cast<int32_t>(m_element.pclClone());
}

int32_t CElementRefObjet::CObjet::bEstMemeObjet(IObjetDynamique* piAutre) {
  // nReserve24 hands over a reference, which the Release below gives back.
  auto* const pclAutre = piAutre ? reinterpret_cast<CElement*>(piAutre->nReserve24()) : nullptr;
  if (!pclAutre) return 0;
  const bool bMeme = pObjetDesigne(*pclAutre) == m_element.m_valeur.pContenu();
  pclAutre->Release();
  return bMeme;
}

void CElementRefInstance::Detruit(uint32_t nDrapeaux) {
  DetruitObjet(this, nDrapeaux);
}

CElementRefObjetExterne::CElementRefObjetExterne(void* pPoignee) {
  m_valeur.Set(zqObjetDotNet, pPoignee);
  if (!pPoignee) return;
  if (const auto pfnPartage = ActionsType(zqObjetDotNet).pfnPartage) {
    pfnPartage(m_valeur);
  } else {
    // Without a way to share the handle it is dropped, or the destructor would release a reference
    // never taken.
    m_valeur.SetContenu<void*>(nullptr);
  }
}

void CElementRefObjetExterne::Detruit(uint32_t nDrapeaux) {
  DetruitObjet(this, nDrapeaux);
}
