// Components that projects use. They cannot be loaded yet.

#include "project/contexts/Composants.h"

#include <algorithm>

#include "foundation/errors/Error.h"
#include "project/contexts/ContexteVM.h"
#include "project/contexts/Origine.h"

// Only loaded components are found, by name without regard to case, and the first match wins.
CContexteVM* pclTrouveComposant(CVM&, const char* pszNom, CContexteVM& contexte, CXError* pclErreur) {
  for (const COrigine* const pclOrigine : contexte.m_tabAccessibles) {
    if (pclOrigine->m_szNom.bEgalSansCasse(pszNom)) return pclOrigine->m_pclContexte;
  }
  if (!pclErreur) return nullptr;
  const bool bConnu = std::ranges::any_of(contexte.m_tabComposants, [=](const STReferenceComposant& reference) {
    return reference.szNom.bEgalSansCasse(pszNom);
  });
  // A component that the project lists but that is not loaded gives 1001; a name it does not list
  // gives 3103.
  pclErreur->SetErreur(bConnu ? 1001 : 3103, pszNom);
  if (bConnu) pclErreur->AjouteInfoDevTexte("pclTrouveComposant");
  return nullptr;
}
