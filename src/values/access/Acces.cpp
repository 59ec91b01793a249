/*
 * Reaches through values to what they stand for or contain: elements, objects, members,
 * properties, indexed parts and native operations. The functions share one order of work: an
 * element reference passes the request to its element, other types go to a hook of ActionsType or
 * gstFabriqueElements, and a missing hook ends in an error or a plain refusal. Reads go into a
 * separate cell before the original is replaced, because the original may hold the object being
 * read. The conversion functions at the end build on bLitElement and bDereference.
 */
#include "values/access/Acces.h"

#include "composites/ReferenceObjet.h"
#include "elements/Element.h"
#include "foundation/errors/Error.h"
#include "foundation/errors/texts/NomsTypes.h"
#include "host/VersionCode.h"
#include "interpreter/VM.h"
#include "values/ActionsTypes.h"
#include "values/access/CallbackConteneur.h"
#include "values/conversion/ConversionObjet.h"
#include "values/conversion/ErreurConversion.h"

namespace {

/// The element behind a value that is one itself: element references, variables, native objects.
CElement* pclElement(const SValeurVM& valeur) {
  // The pointer is borrowed from the cell, without a reference of its own, and is null when the
  // cell is empty.
  switch (valeur.stType.wCodeNu()) {
    case zqReferenceElement:
    case kVariable:
    case zqTypeAvancé:
      return valeur.Contenu<CElement*>();
    default:
      return nullptr;
  }
}

/// What a refusal answers, for pointers and booleans alike.
struct SRefus {
  // Lets one return statement serve functions that answer a pointer and functions that answer a
  // bool.
  operator bool() const { return false; }
  template <class T>
  operator T*() const {
    return nullptr;
  }
};

// The error object is optional; without one the refusal is still returned, just without a message.
template <class... T>
SRefus Refuse(CXError* pclErreur, uint32_t nErreur, T... inserts) {
  if (pclErreur) pclErreur->SetErreur(nErreur, inserts...);
  return {};
}

bool bReference(const SValeurVM& valeur) {
  return valeur.stType.wCodeNu() == zqReferenceElement;
}

}  // namespace

SFabriqueElements gstFabriqueElements;

// Refuses with error 2326 whatever the arguments, which are not read.
int32_t CCallbackConteneur::bTableauFixe(CDescriptionType*, void*) {
  if (m_pclErreur) m_pclErreur->SetErreur(2326);
  return 0;
}

// Resolves one level: the value read may itself be a reference, which bDereference handles by
// looping. After a failed read the cell still holds its reference. An empty reference fails
// without setting an error here.
bool SValeurVM::bLitElement(CVM* pclVM, CXError* pclErreur) {
  if (!bReference(*this)) return true;
  SValeurVM lue;
  if (!pContenu() || !Contenu<CElement*>()->bGetValeur(&lue, pclVM, pclErreur)) return false;
  Remplace(*this, lue, pclVM);
  return true;
}

// Repeats until the cell holds neither an element reference nor a zqTypeAvancé. A reference to an
// object whose value is 5 takes three passes: the reference becomes the object, the object becomes
// 5, and the third pass returns true. kObjetDynamique is a different code and stays as it is.
bool SValeurVM::bDereference(CVM* pclVM, CXError* pclErreur) {
  for (;;) {
    if (bReference(*this)) {
      if (!bLitElement(pclVM, pclErreur)) return false;
      continue;
    }
    if (stType.wCodeNu() != zqTypeAvancé) return true;
    SValeurVM objet, valeur;
    // The object leaves the cell for the read, so a failure here leaves the cell without type,
    // unlike a failed bLitElement.
    Deplace(objet, *this);
    const auto pfnLitValeur = ActionsType(zqTypeAvancé).pfnLitValeur;
    const bool bLue =
        objet.pContenu() && pfnLitValeur && pfnLitValeur(objet.pContenu(), valeur, pclVM, pclErreur);
    // The value is in place before the object is released, as that release can run program code
    // that sees this cell.
    if (bLue) Deplace(*this, valeur);
    objet.Libere(pclVM);
    if (!bLue) return false;
  }
}

void* SValeurVM::pclGetObjet() const {
  if (stType.wCodeNu() == zqTypeAvancé) return pContenu();
  return bReference(*this) && pContenu() ? Contenu<CElement*>()->pclGetObjet() : nullptr;
}

// Variables are refused here although pclElement knows them, so they end in error 1068 like types
// without members. An empty object or reference still gets a chance with its type's hook before
// that error.
CElement* SValeurVM::pclGetMembre(const char* pszNom, CVM* pclVM, CXError* pclErreur) {
  if (stType.wCodeNu() != kVariable) {
    if (CElement* const pclPropre = pclElement(*this))
      return pclPropre->pclGetMembre(pszNom, pclVM, pclErreur);
    if (const auto pfnMembre = ActionsType(stType.wCode).pfnMembre)
      return pfnMembre(*this, pszNom, pclVM, pclErreur);
  }
  SErreurConversion::InitOperande(*this).SignaleOperande(pclErreur, 1068, pszNom);
  return nullptr;
}

CElement* SValeurVM::pclGetPropriete(CElement* pclVariable, STDesignationPropriete* pstPropriete, CVM* pclVM,
                                     CXError* pclErreur) {
  const uint16_t wCode = stType.wCodeNu();
  if (CElement* const pclPropre = pclElement(*this))
    return pclPropre->pclGetProprieteValeur(pstPropriete, pclVM, pclErreur);
  // pclElement has answered null, so an object or variable that arrives here is empty.
  if (wCode == zqTypeAvancé || wCode == kVariable) return Refuse(pclErreur, 3301, "");
  const auto pfnPropriete = gstFabriqueElements.pfnPropriete;
  CElement* const pclPropriete =
      pfnPropriete ? pfnPropriete(*this, pclVariable, *pstPropriete, pclVM, pclErreur) : nullptr;
  // Error 1056 is set for a missing hook and also when the hook itself answers null.
  return pclPropriete ? pclPropriete : Refuse(pclErreur, 1056);
}

void* SValeurVM::piGetObjet61(CVM* pclVM, CXError* pclErreur) {
  if (!pContenu()) return nullptr;
  if (bReference(*this)) return Contenu<CElement*>()->piGetObjet61(pclVM, pclErreur);
  const auto pfnPartage = ActionsType(zqReferenceProcedure).pfnPartage;
  if (stType.wCodeNu() != zqReferenceProcedure || !pfnPartage) return nullptr;
  // The reference for the caller is taken before the inner address is handed out; the cell keeps
  // its own.
  pfnPartage(*this);
  return Contenu<uint8_t*>() + 8;  // behind the operation table and the count
}

// The order of the tests matters. An empty dynamic array gets its own error 2301 before the hooks
// are looked at, and a filled container hands the request to the element it holds. An empty
// container goes on to the adapter hook of its type, or to error 1132 if there is none.
void* SValeurVM::pclGetAdaptateur(uint32_t nDemande, CVM* pclVM, CXError* pclErreur) {
  const SActionsType& stActions = ActionsType(stType.wCode);
  const uint16_t wCode = stType.wCodeNu();
  if (wCode == kTableauDynamique && !pContenu()) return Refuse(pclErreur, 2301);
  if (bReference(*this) && pContenu())
    return Contenu<CElement*>()->pclGetAdaptateur(nDemande, pclVM, pclErreur);
  if (wCode == zqConteneur && pContenu() && stActions.pfnElement)
    return stActions.pfnElement(pContenu())->pclGetAdaptateur(nDemande, pclVM, pclErreur);
  if (!stActions.pfnAdaptateur) return Refuse(pclErreur, 1132);
  // pfnVerifie receives the error object, so no second error is set when it refuses.
  if (wCode == zqTypeAvancé && stActions.pfnVerifie && !stActions.pfnVerifie(pContenu(), pclErreur))
    return nullptr;
  return stActions.pfnAdaptateur(*this, nDemande, pclVM, pclErreur);
}

// An empty reference has no element to ask, so it is named after its own type.
void SValeurVM::GetTexte(CXSz& szNom, CVM* pclVM, CXError* pclErreur) {
  if (bReference(*this) && pContenu()) return Contenu<CElement*>()->GetNomType(&szNom, pclVM, pclErreur);
  NomTypeMessage(szNom, stType, tabContenu);
}

// The element answered carries a reference, which the two functions below release after use. Empty
// containers, variables and types without a hook for parts all end in error 1151.
CElement* bAccedeElementConteneur(const SValeurVM& conteneur, stIndicesTableau* pstIndices, CVM* pclVM,
                                  CXError* pclErreur) {
  if (conteneur.pContenu() && conteneur.stType.wCodeNu() != kVariable) {
    if (CElement* const pclPropre = pclElement(conteneur))
      return pclPropre->pclGetSousElementIndice(pstIndices, pclVM, pclErreur);
    if (const auto pfnSousElement = ActionsType(conteneur.stType.wCode).pfnSousElement)
      return pfnSousElement(conteneur.pContenu(), pstIndices, pclErreur);
  }
  return Refuse(pclErreur, 1151);
}

// The container cell is overwritten by its part, but not before the read has succeeded; after a
// failure it still holds the container.
bool bLitElementConteneur(SValeurVM& conteneur, stIndicesTableau* pstIndices, CVM* pclVM,
                          CXError* pclErreur) {
  SValeurVM lue;
  if (bReference(conteneur)) {
    if (!conteneur.pContenu() ||
        !conteneur.Contenu<CElement*>()->bGetValeurIndice(&lue, pstIndices, pclVM, pclErreur))
      return false;
  } else {
    CElement* const pclPartie = bAccedeElementConteneur(conteneur, pstIndices, pclVM, pclErreur);
    if (!pclPartie) return false;
    const bool bLue = pclPartie->bGetValeur(&lue, pclVM, pclErreur);
    // Released before the result is tested, so both outcomes give the reference back.
    pclPartie->Release();
    if (!bLue) return false;
  }
  SValeurVM::Remplace(conteneur, lue, pclVM);
  return true;
}

// A reference writes by index through its element in one call. Other containers first give the
// part as an element, which then receives the value.
bool bEcritElementConteneur(const SValeurVM& conteneur, stIndicesTableau* pstIndices, const SValeurVM& source,
                            CVM* pclVM, CXError* pclErreur) {
  if (bReference(conteneur))
    return conteneur.pContenu() &&
           conteneur.Contenu<CElement*>()->bSetValeurIndice(&source, pstIndices, pclVM, pclErreur);
  CElement* const pclPartie = bAccedeElementConteneur(conteneur, pstIndices, pclVM, pclErreur);
  if (!pclPartie) return false;
  const bool bEcrite = pclPartie->bSetValeur(&source, pclVM, pclErreur, 0);
  pclPartie->Release();
  return bEcrite;
}

bool bAppliqueOperationConteneur(CCallbackConteneur& operation, const SValeurVM& valeur) {
  const SActionsType& stActions = ActionsType(valeur.stType.wCode);
  void* const pContenu = valeur.pContenu();
  // A type without pfnVerifie counts as valid. Where the hook exists, it must accept the content
  // before the operation sees it.
  const auto bVerifie = [&] {
    return !stActions.pfnVerifie || stActions.pfnVerifie(pContenu, operation.m_pclErreur);
  };
  switch (valeur.stType.wCodeNu()) {
    case zqReferenceElement:
      return pContenu && static_cast<CElement*>(pContenu)->bAppliqueOperation(&operation);
    // Dynamic and associative arrays are passed on even when their pointer is null, so operations
    // have to cope with that.
    case kTableauDynamique:
      return operation.bTableau(static_cast<CTableau*>(pContenu));
    case zqTableauAssociatif:
      return operation.bTableauAssociatif(static_cast<CTableauAssociatif*>(pContenu));
    case zqStructure:
      return operation.bStructure(pContenu, valeur.stType.pDescription<CDescriptionType>());
    case zqConteneur:
      return pContenu && stActions.pfnElement &&
             stActions.pfnElement(pContenu)->bAppliqueOperation(&operation);
    case zqInstance:
      return bVerifie() && operation.bInstanceClasse(static_cast<CInstanceClasse*>(pContenu));
    case kStructureDynamique:
      return bVerifie() && operation.bStructureDynamique(static_cast<CInstanceStructure*>(pContenu));
    case zqTypeAvancé:
    case kObjetDynamique:
      return bVerifie() && operation.bObjet(static_cast<CWrapperObjet*>(pContenu));
    // Types that are no containers give false without an error, and the caller has to report it if
    // needed.
    default:
      return false;
  }
}

// A null content is sorted by type before the hook runs, so pfnReference is called with content
// present. An empty element reference is not forwarded and goes through the same tests as other
// values.
bool bCreeInstance(const SValeurVM& valeur, STReferenceObjet& stReference, const char* pszNom, CVM* pclVM,
                   CXError* pclErreur) {
  const uint16_t wCode = valeur.stType.wCodeNu();
  if (bReference(valeur) && valeur.pContenu())
    return valeur.Contenu<CElement*>()->bCreeInstance(&stReference, pclVM, pclErreur);
  const auto pfnReference = ActionsType(wCode).pfnReference;
  if (!pfnReference) return Refuse(pclErreur, 2403, pszNom);
  if (!valeur.pContenu()) {
    if (wCode == zqObjetDotNet) return Refuse(pclErreur, 2451);
    // The second word tells a freed object from none.
    Refuse(pclErreur, valeur.Contenu<uint32_t>(4) ? 2402 : 2401, "");
    if (pclErreur && wCode == zqInstance) pclErreur->AjouteInfoDevTexte("Classe:CreeInstance");
    if (pclErreur && wCode == kStructureDynamique) pclErreur->AjouteInfoDevTexte("Structure:CreeInstance");
    return false;
  }
  pfnReference(valeur, stReference);
  return true;
}

// If the conversion fails after a successful read, the cell holds the value read instead of the
// reference.
bool SValeurVM::bConvertitSimple(uint16_t wCible, CVM* pclVM, CXError* pclErreur) {
  return bLitElement(pclVM, pclErreur) && pConvertitValeur(*this, wCible, pclVM, pclErreur);
}

bool bConvertitVersDescripteur(SValeurVM& valeur, const STypeVM& stAttendu, CVM* pclVM, CXError* pclErreur) {
  if (!valeur.bDereference(pclVM, pclErreur)) return false;
  const uint16_t wAttendu = stAttendu.wCodeNu();
  // These two accept a value of whatever type, so it stays as dereferenced. For other types the
  // code alone is used; the description word of stAttendu is not read.
  if (wAttendu == zqVariant || wAttendu == kToutType) return true;
  return valeur.bConvertitSimple(wAttendu, pclVM, pclErreur);
}

// Converts in place: the pointer answered is the cell passed in, and null means that the
// conversion failed, with the machine's own error object given to it.
SValeurVM* pValeurEnChaine(SValeurVM& valeur, CVM& vm) {
  return valeur.bConvertitSimple(zqChaîne, &vm, &vm.m_clErreur) ? &valeur : nullptr;
}

SValeurVM* pValeurEnBuffer(SValeurVM& valeur, CVM& vm) {
  return valeur.bConvertitSimple(zqBuffer, &vm, &vm.m_clErreur) ? &valeur : nullptr;
}

CElement* pclGetObjetImplicite(CVM& vm, uint32_t nGenre) {
  // Indexed by nGenre, so 2 gives error 1055; kinds 3 and 7 share 1066. A kind of 8 or more has no
  // entry and is reported as code that is too recent.
  constexpr uint32_t tabErreurs[] = {1008, 1010, 1055, 1066, 1165, 1106, 1119, 1066};
  if (nGenre >= std::size(tabErreurs)) {
    SignaleCodeTropRecent(&vm.m_clErreur, kNouvelleFonction, vm.m_stEtat.nVersionCode, 9);
    return nullptr;
  }
  // Cleared first, so that the test after the hook sees an error of this call and not an older
  // one. The default error is set when the hook gave neither an object nor an error.
  vm.m_clErreur.Vide();
  const auto pfnObjetImplicite = gstFabriqueElements.pfnObjetImplicite;
  CElement* const pclObjet = pfnObjetImplicite ? pfnObjetImplicite(vm, nGenre) : nullptr;
  if (!pclObjet && !vm.m_clErreur.bErreur()) vm.m_clErreur.SetErreur(tabErreurs[nGenre]);
  return pclObjet;
}
