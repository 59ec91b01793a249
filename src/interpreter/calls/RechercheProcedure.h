#pragma once

#include <cstdint>
#include <utility>

#include "composites/ReferenceObjet.h"

class CContexteVM;
class CElement;
class CInstanceClasse;
class CVM;
class CXError;
class CXObjetEnregistre;
class CXSz;
class IObjetModule;
struct SOptionsAppel;
struct STBlocCode;

/// Where a procedure is sought.
enum SelecteurContexte : uint32_t { kContexteProjet = 1, kContexteParent, kContextePrincipal };

/// A procedure that is sought by its name, and what was found. The names belong to the caller.
struct STRechercheProcedure {
  explicit STRechercheProcedure(const char* pszNom, const char* pszPrefixe = nullptr)
      : pszNom(pszNom), pszPrefixe(pszPrefixe) {}
  ~STRechercheProcedure() {
    if (stObjet.nGenre != GR_AUCUNE) nLibereReference(stObjet);
  }
  STRechercheProcedure(const STRechercheProcedure&) = delete;
  STRechercheProcedure& operator=(const STRechercheProcedure&) = delete;

  const char* pszNom;
  const char* pszPrefixe;  // the element that it belongs to; null: as seen from the running code
  uint32_t nSelecteur = kContexteProjet;
  bool bDansComposant = false;

  STBlocCode* pstBloc = nullptr;
  CContexteVM* pclContexte = nullptr;
  STReferenceObjet stObjet;  // on which a method runs
};

/// What component modules name a procedure with.
struct STDesignationProcedure {
  uint32_t nTaille = sizeof(STDesignationProcedure);
  const char* pszNom;
  const char* pszPrefixe = nullptr;
  uint32_t nSelecteur = kContexteProjet;
  uint32_t nReserve = 0;
};
static_assert(sizeof(STDesignationProcedure) == 20);

/// What the search for a procedure with its machine answers. A failure has set the machine's error.
enum ReponseRecherche : int32_t { kTrouvee, kNonTrouvee, kRechercheEchouee };

/// The two run arguments of a procedure that is called through its record: the caller's object, what the record
/// was made with, or those of the code that runs.
std::pair<void*, void*> ArgumentsExecution(const CVM& vm, const SOptionsAppel& stOptions,
                                           const CXObjetEnregistre& reference);

/// Whether the object is there and its end has not begun.
bool bInstanceVivante(CInstanceClasse* pclInstance);
/// Of a procedure value (61), the record of the procedure that it holds. Null: it holds none, or several.
CXObjetEnregistre* pstGetSeuleProcedure(void* pReference);

/// The machine of the window or page that an element belongs to, without a reference. Null: it has none.
CVM* pclGetVMElement(CElement& element);
/// With all that it lies in, divided by points.
void ConstruitNomCompletObjet(CElement& element, CXSz& szNom);
void ConstruitNomCompletObjet(IObjetModule& objet, CXSz& szNom);
