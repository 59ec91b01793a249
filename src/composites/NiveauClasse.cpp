#include "composites/NiveauClasse.h"

STNiveauClasse* pclTrouveBaseParDescription(STNiveauClasse& stNiveau, const CDescriptionClasse& classe) {
  if (stNiveau.pclClasse == &classe) return &stNiveau;
  for (uint32_t i = 0; i < stNiveau.nBases; ++i) {
    if (STNiveauClasse* const pst = pclTrouveBaseParDescription(stNiveau.ptabBases[i], classe)) return pst;
  }
  return nullptr;
}
