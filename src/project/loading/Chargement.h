#pragma once

#include <cstdint>
#include <string>

#include "project/loading/DemandeChargement.h"

class CEltDescriptionProjet;
class CEntreeElementProjet;

// Finds the execution parts of elements, in library archives and in files, and puts their code into the cache
// of a context. Loaders answer a ReponseChargement.

/// What the name of an element's code file ends with; empty: the kind has none.
const char* pszExtensionCode(uint32_t nGenre);

// Libraries
int32_t nChargeCodeObjetKVL(CKVLChargee& kvl, CContexteVM& contexte, STDemandeChargement& stDemande,
                            COrigine& origine, bool bSauteMarques, CXError* pclErreur);
/// Every library of the context.
int32_t nChargeKVLListe(CContexteVM& contexte, STDemandeChargement& stDemande, CXError* pclErreur);
/// The project's code of a library, once for each context.
[[nodiscard]] bool bChargeCodeProjetKVL(CContexteVM& contexte, CKVLChargee& kvl, CXError* pclErreur);

/// The number of the code in the context's cache, -1: it is damaged, or was written with another key.
int32_t nChargeBlocCode(CContexteVM& contexte, const CXBlocMemoire& bloc, const char* pszNom);

// Files
/// Opens a code file: the number of its code, -1: it could not be loaded, -2: its kind has none.
int32_t nOuvreFichierCode(const char* pszFichier, uint32_t nGenre, CContexteVM& contexte, COrigine& origine,
                          STLienExecution** ppstLien, CXError* pclErreur);
int32_t nChargeDepuisFichierPhysique(CContexteVM& contexte, STDemandeChargement& stDemande,
                                     CXError* pclErreur);
int32_t nLitFichierCode(STDemandeChargement& stDemande, CXError* pclErreur);  // a plain file
/// The code of an element under the names and folders that the request's name may mean.
int32_t nChargeCodeFichierNom(CContexteVM& contexte, STDemandeChargement& stDemande, CXError* pclErreur);

/// A path as seen from a folder; one that is whole stays as it is.
std::string CheminDansDossier(std::string dossier, const std::string& chemin);

/// The element that a project, which may be null, declares under a name. kChargementEchec: the configuration
/// that runs leaves it out, which the error tells.
int32_t nChercheElementConfiguration(CEltDescriptionProjet* pclDescription, const char* pszNom,
                                     CEntreeElementProjet** ppclEntree, CXError* pclErreur);

/// The host's search for an execution part: every place, in order.
int32_t nChargePartieExecution(CContexteVM& contexte, STDemandeChargement& stDemande, CXError* pclErreur);
