#pragma once

#include <vector>

#include "project/code/DescripteurElement.h"

class CContexteVM;
class CDescriptionProjet;
class CEltDescriptionProjet;
class CKVLChargee;
class COrigine;
class CXError;

/// A collection of procedures that a context has, and who brings it. The first one of a name stays.
struct stCollectionContexte : SProprietaireCode {
  bool bAbandonnee = false;  // its library is gone: another one may bring it
};

/// What one context gets by a registration.
class CEnregistrementOrigine {
 public:
  explicit CEnregistrementOrigine(COrigine& origine) : m_origine(origine) {}

  COrigine& m_origine;
  std::vector<stCollectionContexte*> m_tabCollections;
};

// Gives a context and those below it the classes and collections of its project, or of a library, and
// initialises them. After a failure the caller unloads the library.
[[nodiscard]] bool bEnregistreProjet(CContexteVM& contexte, CDescriptionProjet& description,
                                     CXError* pclErreur);
[[nodiscard]] bool bEnregistreKVL(CContexteVM& contexte, CKVLChargee& kvl, CXError* pclErreur);
// One step of it, for what belongs to an origin.
[[nodiscard]] bool bChargeClassesProjet(CEnregistrementOrigine& origine, CEltDescriptionProjet& description,
                                        CXError* pclErreur);
[[nodiscard]] bool bChargeCollectionsProjet(CEnregistrementOrigine& origine, CEltDescriptionProjet& description,
                                            CXError* pclErreur);
[[nodiscard]] bool bChargeClassesKVL(CEnregistrementOrigine& origine, CKVLChargee& kvl, CXError* pclErreur);
[[nodiscard]] bool bChargeCollectionsKVL(CEnregistrementOrigine& origine, CKVLChargee& kvl,
                                         CXError* pclErreur);

stCollectionContexte* pstChercheCollection(CContexteVM& contexte, const char* pszNom);
stCollectionContexte* pstAjouteCollection(CContexteVM& contexte, CKVLChargee* pclKVL, const char* pszNom);
void RetireCollectionsKVL(CContexteVM& contexte, const CKVLChargee& kvl);

// The global variables of a collection: made when it is initialised, and its initialisation code is run then.
[[nodiscard]] bool bCreeObjetCollection(CContexteVM& contexte, stCollectionContexte& collection,
                                        CXError* pclErreur);
/// Runs the termination code, from the last collection to the first, and releases the instances that their
/// globals hold. Null: of every library.
[[nodiscard]] bool bTermineCollections(CContexteVM& contexte, const CKVLChargee* pclKVL, CXError* pclErreur);
/// The modules that the globals of a library's collections keep.
std::vector<const CModuleCode*> tabModulesCollections(CContexteVM& contexte, const CKVLChargee& kvl);
void DetruitObjetsCollections(CContexteVM& contexte, const CKVLChargee* pclKVL);
