/*
 * A list of holders owns its array: each write builds a complete copy of the source elements, and
 * destruction is a write of no elements.
 */
#include "values/dynamic/Objets.h"

#include <cstdlib>

void CPorteurListe::Detruit(uint32_t nDrapeaux) {
  nEcritC(nullptr, 0);
  CValeurDynamiqueBase::Detruit(nDrapeaux);
}

void CPorteurListe::CopieVers(CValeurDynamique& cible) const {
  cible.SetType(m_wCode);
  cible->nEcritC(pclValeurs(), nNombre());
  CopieMarques(cible);
}

int32_t CPorteurListe::nGetTailleC(uint32_t& nTaille) const {
  nTaille = nNombre();
  return CR_OK;
}

int32_t CPorteurListe::nGetAdresseC(const void*& pDonnees) const {
  pDonnees = pclValeurs();
  return CR_OK;
}

int32_t CPorteurListe::nEcritC(const void* pSource, uint32_t nNombreSource) {
  CValeurDynamique* pclCopies = nullptr;
  if (nNombreSource) {
    pclCopies = static_cast<CValeurDynamique*>(calloc(nNombreSource, sizeof(CValeurDynamique)));
    if (!pclCopies) return CR_MEMOIRE;
    // The copies are complete before the old array is destroyed, so the source may be that array
    // or part of it. When the allocation fails, the old list stays.
    std::uninitialized_copy_n(static_cast<const CValeurDynamique*>(pSource), nNombreSource, pclCopies);
  }
  CValeurDynamique* const pclAnciens = pclValeurs();
  const uint32_t nAnciens = nNombre();
  SetContenu(pclCopies);
  SetContenu(nNombreSource, 4);
  std::destroy_n(pclAnciens, nAnciens);
  free(pclAnciens);
  return CR_OK;
}
