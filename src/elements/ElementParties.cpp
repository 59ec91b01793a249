/*
 * Answers requests about parts of an element, such as items, members, properties and interfaces,
 * by reading its value and passing the request to that. Requests with subscripts first obtain an
 * element for the part, act on it and release it. Since the lookups are virtual, a class that
 * overrides pclGetSousElementIndice alone also changes how its items are read, written and
 * created. Display text takes the same way through the value, and edited text is parsed, stored
 * and then shown again.
 */
#include "elements/CelluleLocale.h"
#include "elements/Element.h"
#include "elements/Refus.h"
#include "foundation/strings/Chaine.h"
#include "interpreter/Indices.h"
#include "values/ActionsTypes.h"
#include "values/access/Acces.h"
#include "values/access/Affichage.h"
#include "values/access/CallbackConteneur.h"
#include "values/access/Lectures.h"
#include "values/dynamic/Objets.h"

// How elements without a better way answer for their parts: through their value.

namespace {

/// What the operation answers on the value; nothing when the element can't be read.
template <class Operation>
auto AvecValeur(CElement& element, CVM* pclVM, CXError* pclErreur, Operation operation)
    -> decltype(operation(std::declval<SValeurVM&>())) {
  CCelluleLocale valeur(pclVM);
  // The empty braces give a null pointer or 0, depending on what the operation returns. The local
  // value is released on return, so the answer must not point into it.
  if (!element.bGetValeur(&valeur, pclVM, pclErreur)) return {};
  return operation(valeur);
}

/// The same on the element at some subscripts.
template <class Operation>
int32_t bAvecPartie(CElement& element, stIndicesTableau* pstIndices, CVM* pclVM, CXError* pclErreur,
                    Operation operation) {
  CElement* const pclPartie = element.pclGetSousElementIndice(pstIndices, pclVM, pclErreur);
  if (!pclPartie) return 0;
  const int32_t bFait = operation(*pclPartie);
  // The lookup hands over a reference, which ends here; the operation must not keep the part
  // without taking one of its own.
  pclPartie->Release();
  return bFait;
}

}  // namespace

int32_t CElement::bSetValeurIndice(const SValeurVM* pclValeur, stIndicesTableau* pstIndices, CVM* pclVM,
                                   CXError* pclErreur) {
  // The write goes to the part, not to a copy of the container, so the container is not stored
  // back as a whole.
  return bAvecPartie(*this, pstIndices, pclVM, pclErreur,
                     [&](CElement& partie) { return partie.bSetValeur(pclValeur, pclVM, pclErreur, 0); });
}
int32_t CElement::bGetValeurIndice(SValeurVM* pclValeur, stIndicesTableau* pstIndices, CVM* pclVM,
                                   CXError* pclErreur) {
  return bAvecPartie(*this, pstIndices, pclVM, pclErreur,
                     [&](CElement& partie) { return partie.bGetValeur(pclValeur, pclVM, pclErreur); });
}
int32_t CElement::bCreeInstanceIndice(STReferenceObjet* pstObjet, stIndicesTableau* pstIndices, CVM* pclVM,
                                      CXError* pclErreur) {
  return bAvecPartie(*this, pstIndices, pclVM, pclErreur,
                     [&](CElement& partie) { return partie.bCreeInstance(pstObjet, pclVM, pclErreur); });
}

CElement* CElement::pclGetSousElement(const char* pszTexte, uint32_t nAcces, CVM* pclVM, CXError* pclErreur) {
  constexpr uint32_t kPropriete = 2, kIndices = 4;  // "..name" and "[1,2]"
  // The access kind decides how the text is read: 2 as a property name, 4 as subscripts, other
  // values as a member name.
  if (nAcces == kPropriete) {
    STDesignationPropriete stPropriete{pszTexte, nullptr, 0};
    return pclGetProprieteValeur(&stPropriete, pclVM, pclErreur);
  }
  if (nAcces != kIndices) return pclGetMembre(pszTexte, pclVM, pclErreur);
  stIndicesTableau stIndices;
  // Unreadable subscripts answer null, and no error is set here.
  if (nAnalyseIndices(pszTexte, stIndices) < 0) return nullptr;
  return pclGetSousElementIndice(&stIndices, pclVM, pclErreur);
}
CElement* CElement::pclGetSousElementIndice(stIndicesTableau* pstIndices, CVM* pclVM, CXError* pclErreur) {
  return AvecValeur(*this, pclVM, pclErreur, [&](SValeurVM& valeur) {
    return bAccedeElementConteneur(valeur, pstIndices, pclVM, pclErreur);
  });
}
CElement* CElement::pclGetMembre(const char* pszNom, CVM* pclVM, CXError* pclErreur) {
  return AvecValeur(*this, pclVM, pclErreur,
                    [&](SValeurVM& valeur) { return valeur.pclGetMembre(pszNom, pclVM, pclErreur); });
}

CElement* CElement::pclGetElementPropriete(int32_t nPropriete, CXError* pclErreur) {
  CElement* const pclPropriete = pclClone();
  // The number is set on a clone, so this element stays as it is. The caller owns the clone it
  // gets; if the number is refused, as by the default below, the clone is released and the answer
  // is null.
  if (!pclPropriete || pclPropriete->bSetNumeroPropriete(nPropriete, pclErreur)) return pclPropriete;
  pclPropriete->Release();
  return nullptr;
}
CElement* CElement::pclGetProprieteValeur(STDesignationPropriete* pstPropriete, CVM* pclVM,
                                          CXError* pclErreur) {
  return AvecValeur(*this, pclVM, pclErreur, [&](SValeurVM& valeur) {
    // The element goes along with its value, so that the property can refer to it.
    return valeur.pclGetPropriete(this, pstPropriete, pclVM, pclErreur);
  });
}
int32_t CElement::bSetNumeroPropriete(int32_t, CXError* pclErreur) {
  return Refuse(pclErreur, 1056);
}

void* CElement::pclGetAdaptateur(uint32_t nDemande, CVM* pclVM, CXError* pclErreur) {
  return AvecValeur(*this, pclVM, pclErreur,
                    [&](SValeurVM& valeur) { return valeur.pclGetAdaptateur(nDemande, pclVM, pclErreur); });
}
void* CElement::piGetObjet61(CVM* pclVM, CXError* pclErreur) {
  return AvecValeur(*this, pclVM, pclErreur,
                    [&](SValeurVM& valeur) { return valeur.piGetObjet61(pclVM, pclErreur); });
}
int32_t CElement::bAppliqueOperation(CCallbackConteneur* pclOperation) {
  return AvecValeur(*this, pclOperation->m_pclVM, pclOperation->m_pclErreur,
                    [&](SValeurVM& valeur) { return bAppliqueOperationConteneur(*pclOperation, valeur); });
}
int32_t CElement::bCreeInstance(STReferenceObjet* pstObjet, CVM* pclVM, CXError* pclErreur) {
  return AvecValeur(*this, pclVM, pclErreur, [&](SValeurVM& valeur) {
    // The leading :: picks the free function; without it the name would find this member.
    return ::bCreeInstance(valeur, *pstObjet, pszGetNom(), pclVM, pclErreur);
  });
}

void* CElement::piGetInterface(CVM* pclVM, CXError* pclErreur) {
  // The return type is spelled out because the branches return different types.
  return AvecValeur(*this, pclVM, pclErreur, [&](SValeurVM& valeur) -> void* {
    // A value without content has no interface; this is not reported as an error.
    if (!valeur.pContenu()) return nullptr;
    if (valeur.stType.wCodeNu() == zqReferenceElement)
      return valeur.Contenu<CElement*>()->piGetInterface(pclVM, pclErreur);
    const auto pfnInterface = ActionsType(valeur.stType.wCode).pfnInterface;
    // Types without an entry in the table answer null.
    return pfnInterface ? pfnInterface(valeur, false, pclVM, pclErreur) : nullptr;
  });
}

bool bDupliqueVersDynamique(CElement& element, CValeurDynamique& porteur, CVM* pclVM, CXError* pclErreur) {
  CElement* const pclCopie = element.pclDuplique(pclVM, pclErreur);
  if (!pclCopie) return false;
  // The cast from void* makes no adjustment, so piGetInterface must have returned exactly this
  // interface type. It comes with a reference, given up below once the holder has the object.
  auto* const piCopie = static_cast<IObjetReference*>(pclCopie->piGetInterface(pclVM, pclErreur));
  if (piCopie) {
    porteur.SetInterface(piCopie);
    piCopie->Release();
  }
  pclCopie->Release();
  // Tests the pointer for null and does not use the object, whose reference was given up above.
  // False also when the copy has no interface.
  return piCopie;
}

void CElement::AjouteTexteAffichage(STTexteAffichage* pstTexte, CVM* pclVM, CXError* pclErreur) {
  CCelluleLocale valeur(pclVM);
  // If the value can't be read, the text stays as it was.
  if (bGetValeur(&valeur, pclVM, pclErreur)) bValeurVersTexteAffichage(valeur, *pstTexte, pclVM, pclErreur);
}

void CElement::bModifieValeurTexte(CXChaine* pclTexte, STTexteAffichage* pstTexte, CVM* pclVM,
                                   CXError* pclErreur) {
  CValeurDynamique porteur;
  CCelluleLocale valeur(pclVM);
  const auto pfnLit = gnModeAffichage == 1 ? bTexteVersValeurHexa : bTexteVersValeurStandard;
  // The current value is put into the holder before the text is parsed into it. Text that can't be
  // parsed or converted skips the store, and the display below shows the unchanged value.
  if (bGetValeurDyn(&porteur, pclVM, pclErreur) && pfnLit(pclTexte->pszTexte(), porteur) &&
      valeur.bSetDepuisDynamique(&porteur, pclErreur)) {
    try {
      // A refused store returns at once and adds no text, unlike one that throws.
      if (!bSetValeur(&valeur, pclVM, pclErreur, 0)) return;
    } catch (const CXError&) {  // the display then tells what the store has left
    }
  }
  // Reads the element again, so the display shows what it now holds and not what was typed.
  AjouteTexteAffichage(pstTexte, pclVM, pclErreur);
}
