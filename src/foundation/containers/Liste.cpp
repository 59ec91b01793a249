#include "foundation/containers/Liste.h"

#include <cstdlib>
#include <cstring>

void* CXListe::pPositionne(int32_t nIndice) {
  if (!m_pPremier) return nullptr;
  const int32_t nDepuisFin = m_nNombre - 1 - nIndice;
  const int32_t nDepuisCurseur = std::abs(m_nCurseur - nIndice);
  Noeud* pNoeud = m_pCurseur;
  int32_t nPas = nIndice - m_nCurseur;
  if (nIndice <= nDepuisFin && nIndice <= nDepuisCurseur) {
    pNoeud = m_pPremier;
    nPas = nIndice;
  } else if (nDepuisFin <= nDepuisCurseur) {
    pNoeud = m_pDernier;
    nPas = -nDepuisFin;
  }
  for (; nPas > 0; --nPas) pNoeud = pNoeud->pSuivant;
  for (; nPas < 0; ++nPas) pNoeud = pNoeud->pPrecedent;
  m_pCurseur = pNoeud;
  m_nCurseur = nIndice;
  return pNoeud->pElement();
}

CXListe::Noeud* CXListe::Ajoute(const void* pElement, bool bAvant) {
  Noeud* pNoeud = static_cast<Noeud*>(malloc(sizeof(Noeud) + m_nTailleElement));
  if (!pNoeud) return nullptr;
  memcpy(pNoeud->pElement(), pElement, m_nTailleElement);
  pNoeud->pPrecedent = bAvant && m_pCurseur ? m_pCurseur->pPrecedent : m_pCurseur;
  pNoeud->pSuivant = bAvant || !m_pCurseur ? m_pCurseur : m_pCurseur->pSuivant;
  (pNoeud->pPrecedent ? pNoeud->pPrecedent->pSuivant : m_pPremier) = pNoeud;
  (pNoeud->pSuivant ? pNoeud->pSuivant->pPrecedent : m_pDernier) = pNoeud;
  if (!bAvant || !m_pCurseur) ++m_nCurseur;
  m_pCurseur = pNoeud;
  ++m_nNombre;
  return pNoeud;
}

int32_t CXListe::SupprimeCourant() {
  Noeud* const pNoeud = m_pCurseur;
  if (!pNoeud) return m_nNombre;
  (pNoeud->pPrecedent ? pNoeud->pPrecedent->pSuivant : m_pPremier) = pNoeud->pSuivant;
  (pNoeud->pSuivant ? pNoeud->pSuivant->pPrecedent : m_pDernier) = pNoeud->pPrecedent;
  --m_nNombre;
  m_pCurseur = pNoeud->pPrecedent ? pNoeud->pPrecedent : m_pPremier;
  if (pNoeud->pPrecedent || !m_pCurseur) --m_nCurseur;
  free(pNoeud);
  return m_nNombre;
}

void CXListe::Vide() {
  for (Noeud* pNoeud = m_pPremier; pNoeud;) free(std::exchange(pNoeud, pNoeud->pSuivant));
  m_pPremier = m_pDernier = m_pCurseur = nullptr;
  m_nNombre = 0;
  m_nCurseur = -1;
}

void CXNoeudListe::Attache(CXNoeudListe& suivant) {
  if (this == &suivant) return;
  Detache();
  m_pclSuivant = &suivant;
  m_pclPrecedent = suivant.m_pclPrecedent;
  m_pclPrecedent->m_pclSuivant = suivant.m_pclPrecedent = this;
}

void CXNoeudListe::Detache() {
  m_pclPrecedent->m_pclSuivant = m_pclSuivant;
  m_pclSuivant->m_pclPrecedent = m_pclPrecedent;
  m_pclSuivant = m_pclPrecedent = this;
}
