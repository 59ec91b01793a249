#pragma once

#include <cstdint>

#include "composites/ReferenceObjet.h"

class CContexteVM;
class CElement;
class CVM;
class CXSz;
struct STBlocCode;

/// Where a procedure is sought.
enum SelecteurContexte : uint32_t { kContexteProjet = 1, kContexteParent, kContextePrincipal };

/// A procedure that is sought by its name, and what was found. The names belong to the caller.
struct STRechercheProcedure {
  explicit STRechercheProcedure(const char* pszNom, const char* pszPrefixe = nullptr)
      : pszNom(pszNom), pszPrefixe(pszPrefixe) {}

  const char* pszNom;
  const char* pszPrefixe;  // the element that it belongs to; null: as seen from the running code
  uint32_t nSelecteur = kContexteProjet;
  bool bDansComposant = false;

  STBlocCode* pstBloc = nullptr;
  CContexteVM* pclContexte = nullptr;
  STReferenceObjet stObjet;  // on which a method runs; given back by the caller
};

/// The machine of the window or page that an element belongs to, without a reference. Null: it has none.
CVM* pclGetVMElement(CElement& element);
/// With all that it lies in, divided by points.
void ConstruitNomCompletObjet(CElement& element, CXSz& szNom);
