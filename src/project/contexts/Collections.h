#pragma once

#include "project/code/DescripteurElement.h"

class CContexteVM;
class CDescriptionProjet;
class CKVLChargee;
class CXError;

/// A collection of procedures that a context has, and who brings it. The first one of a name stays.
struct stCollectionContexte : SProprietaireCode {
  bool bAbandonnee = false;  // its library is gone: another one may bring it
};

// The global variables of the collections: made when a collection is first needed, with its initialisation
// code run; then its termination code, from the last to the first. Null: of every library.
[[nodiscard]] bool bCreeObjetCollection(CContexteVM& contexte, stCollectionContexte& collection,
                                        CXError* pclErreur);
[[nodiscard]] bool bTermineCollections(CContexteVM& contexte, const CKVLChargee* pclKVL, CXError* pclErreur);
void DetruitObjetsCollections(CContexteVM& contexte, const CKVLChargee* pclKVL);

stCollectionContexte* pstChercheCollection(CContexteVM& contexte, const char* pszNom);
stCollectionContexte* pstAjouteCollection(CContexteVM& contexte, CKVLChargee* pclKVL, const char* pszNom);
void RetireCollectionsKVL(CContexteVM& contexte, const CKVLChargee& kvl);

// Gives a context and those below it the classes and collections of its project, or of a library.
[[nodiscard]] bool bEnregistreProjet(CContexteVM& contexte, CDescriptionProjet& description,
                                     CXError* pclErreur);
[[nodiscard]] bool bEnregistreKVL(CContexteVM& contexte, CKVLChargee& kvl, CXError* pclErreur);
