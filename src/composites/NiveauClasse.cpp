/*
 * Searches the tree of an instance's class levels and names its class through a hook that may be
 * unset.
 */
#include "composites/NiveauClasse.h"

#include "composites/ReferenceObjet.h"
#include "foundation/errors/texts/NomsTypes.h"

STNiveauClasse* pclTrouveBaseParDescription(STNiveauClasse& stNiveau, const CDescriptionClasse& classe) {
  if (stNiveau.pclClasse == &classe) return &stNiveau;
  // Depth first: a class reached through two bases answers with the level under the earlier one.
  for (uint32_t i = 0; i < stNiveau.nBases; ++i) {
    if (STNiveauClasse* const pst = pclTrouveBaseParDescription(stNiveau.ptabBases[i], classe)) return pst;
  }
  return nullptr;
}

const char* pszNomClasse(const STReferenceObjet& stObjet) {
  const STypeVM stType{zqInstance, reinterpret_cast<uint32_t>(stObjet.pDescription)};
  const auto pfnNom = gstConnaissanceTypes.pfnNom;
  const char* const pszNom = pfnNom && stObjet.pDescription ? pfnNom(stType) : nullptr;
  // Callers get an empty text, never null.
  return pszNom ? pszNom : "";
}
