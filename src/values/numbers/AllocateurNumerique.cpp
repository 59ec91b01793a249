/*
 * Hands out storage for numerics from chunks of places under a lock, or as single heap blocks
 * while gbGardeBlocs is off. A chunk leaves the doubly linked open list when its last place is
 * taken and returns when one is freed. A live place points to its chunk, so Libere needs only the
 * numeric's address.
 */
#include "values/numbers/AllocateurNumerique.h"

#include <new>

#include "foundation/Partage.h"

constinit CAllocateurNumerique gclAllocateurNumerique;

void CAllocateurNumerique::Ouvre(Tranche* pTranche) {
  pTranche->pPrecedente = nullptr;
  pTranche->pSuivante = m_pOuvertes;
  if (m_pOuvertes) m_pOuvertes->pPrecedente = pTranche;
  m_pOuvertes = pTranche;
}

void CAllocateurNumerique::Ferme(Tranche* pTranche) {
  if (pTranche->pSuivante) pTranche->pSuivante->pPrecedente = pTranche->pPrecedente;
  (pTranche->pPrecedente ? pTranche->pPrecedente->pSuivante : m_pOuvertes) = pTranche->pSuivante;
}

CAllocateurNumerique::Place* CAllocateurNumerique::pPrendPlace() {
  if (!gbGardeBlocs) return new (std::nothrow) Place;
  const VerrouPartage verrou(m_verrou);
  Tranche* pTranche = m_pOuvertes;
  if (!pTranche) {
    pTranche = new (std::nothrow) Tranche;
    if (!pTranche) return nullptr;
    Ouvre(pTranche);
  }
  Place* pPlace = pTranche->pLibre;
  if (pPlace) {
    pTranche->pLibre = pPlace->pSuivante;
  } else {
    // No freed place to reuse; nEntamees is below 128 here, because an open chunk has nPrises
    // below 128.
    pPlace = &pTranche->tabPlaces[pTranche->nEntamees++];
  }
  if (++pTranche->nPrises == Tranche::kPlaces) Ferme(pTranche);
  // Overwrites the free-list link in the same union, so pSuivante must be read before.
  pPlace->pTranche = pTranche;
  return pPlace;
}

CNumerique* CAllocateurNumerique::pclAlloue(const CNumerique* pclModele) {
  Place* const pPlace = pPrendPlace();
  if (!pPlace) return nullptr;
  return pclModele ? new (pPlace) CNumerique(*pclModele) : new (pPlace) CNumerique;
}

void CAllocateurNumerique::Libere(CNumerique* pclNumerique) {
  if (!pclNumerique) return;
  Place* const pPlace = reinterpret_cast<Place*>(pclNumerique);
  Tranche* const pTranche = pPlace->pTranche;
  if (!pTranche) {
    delete pPlace;
    return;
  }
  const VerrouPartage verrou(m_verrou);
  pPlace->pSuivante = pTranche->pLibre;
  pTranche->pLibre = pPlace;
  // Going from 128 to 127, the chunk was in no list.
  if (pTranche->nPrises-- == Tranche::kPlaces) Ouvre(pTranche);
  if (pTranche->nPrises == 0 && pTranche != &m_stPremiere) {
    Ferme(pTranche);
    delete pTranche;
  }
}
