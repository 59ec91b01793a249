/*
 * Makes items of a data file usable as links of a transfer. CFabriqueLiens wraps an item as a
 * single value or, if it has several elements, as an indexed collection. A target pulls: its
 * nPrend calls nLit or nDonneElements on the source. These use the item unchecked, so a link must
 * be bound, which bActualise confirms or restores.
 */
#include "values/transfers/Rubriques.h"

#include <algorithm>

#include "elements/Element.h"
#include "elements/RubriqueQD.h"
#include "foundation/errors/Error.h"
#include "host/ContexteDonnees.h"
#include "interpreter/Indices.h"
#include "values/Valeur.h"

namespace {

/// Types whose values stand for themselves.
constexpr bool bTypeSimple(uint8_t nType) {
  // Relies on the order of the type codes; the strict comparison keeps zqSourceDeDonnées out.
  return (nType >= zqBooléen && nType <= zqNumérique) || (nType >= zqChaîneUnicode && nType <= zqChaîne) ||
         (nType > zqSourceDeDonnées && nType <= zqVariant) || nType == zqTexteUnicode;
}

uint32_t nGetTaille(CElement& rubrique) {
  auto* const piRubrique = static_cast<IRubriqueQD*>(rubrique.pGetStockageAux());
  // An item without the auxiliary interface, or with a size below 1, counts as one element.
  return piRubrique ? std::max(piRubrique->nGetTaille(), 1) : 1;
}

}  // namespace

CLienRubrique::~CLienRubrique() {
  if (m_pclRubrique) m_pclRubrique->Release();
}

bool CLienRubrique::bActualise(const STTransfert& st) {
  // A lost item is looked up again even in the same context.
  if (st.pclDonnees == m_pclDonnees && m_pclRubrique) return true;
  if (m_pclRubrique) m_pclRubrique->Release();
  m_pclDonnees = st.pclDonnees;
  m_pclRubrique = m_pclDonnees->pclCreeVariableRubrique(m_szFichier.psz(), m_szNom.psz(), st.pclVM);
  if (!m_pclRubrique && st.pclErreur) st.pclErreur->SetErreur(1022, m_szFichier.psz(), m_szNom.psz());
  return m_pclRubrique != nullptr;
}

int32_t CLienRubrique::nLit(const STTransfert& st, SValeurVM& valeur) {
  return m_pclRubrique->bGetValeur(&valeur, st.pclVM, st.pclErreur) ? kTransfere : kTransfertEchoue;
}

int32_t CLienRubrique::nPrend(const STTransfert& st, CLien& source) {
  SValeurVM valeur;
  int32_t nReponse = source.nLit(st, valeur);
  // Any other answer of the source is passed on unchanged, and the value is released either way.
  if (nReponse == kTransfere && !m_pclRubrique->bSetValeur(&valeur, st.pclVM, st.pclErreur, 0))
    nReponse = kTransfertEchoue;
  valeur.Libere(st.pclVM);
  return nReponse;
}

int32_t CLienRubriqueComposite::nDonneElements(const STTransfert&, CAccesIndexe& acces) {
  acces.m_piElements = this;
  return kTransfere;
}

int32_t CLienRubriqueComposite::nPrend(const STTransfert& st, CLien& source) {
  CAccesIndexe acces(st.pclVM, st.pclErreur);
  if (source.nDonneElements(st, acces) != kTransfere) return kTransfertEchoue;
  // A source can answer kTransfere and still have no elements; that is kSansObjet, not a failure.
  return acces.m_piElements ? bCopieConteneurs(*this, *acces.m_piElements, st) : kSansObjet;
}

uint32_t CLienRubriqueComposite::nGetNombre() {
  return nGetTaille(*m_pclRubrique);
}

CElement* CLienRubriqueComposite::pclGetElement(uint32_t nPosition, CVM* pclVM, CXError* pclErreur) {
  stIndicesTableau stIndices{.nNombre = 1};
  // Positions count from 0, item indices from 1: for 3 elements, 0 to 2 become 1 to 3.
  stIndices.tabIndices[0] = nPosition + 1;
  return m_pclRubrique->pclGetSousElementIndice(&stIndices, pclVM, pclErreur);
}

platform::Ref<CLien> CFabriqueLiens::pclCreeLien(const char* pszNom) {
  CElement* const pclRubrique = m_donnees.pclCreeVariableRubrique(m_szFichier.psz(), pszNom, m_pclVM);
  if (!pclRubrique) return nullptr;
  if (!bTypeSimple(pclRubrique->wGetTypeValeur())) {
    // A refused item is released here; an accepted one passes its reference to the link, whose
    // destructor releases it.
    pclRubrique->Release();
    return nullptr;
  }
  if (nGetTaille(*pclRubrique) > 1)
    return platform::Ref<CLien>(new CLienRubriqueComposite(m_szFichier, pszNom, pclRubrique, &m_donnees));
  return platform::Ref<CLien>(new CLienRubrique(m_szFichier, pszNom, pclRubrique, &m_donnees));
}
