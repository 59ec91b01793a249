#include "foundation/errors/texts/FicheTextes.h"

int32_t CXFicheTextes::Release() {
  const int32_t nReferences = nRetireReference(m_nReferences);
  if (nReferences == 0) Detruit(1);
  return nReferences;
}

void CXFicheTextes::SetPaire(int32_t nPremier, int32_t nSecond) {
  m_tabPaire[0] = nPremier;
  m_tabPaire[1] = nSecond;
}

void CXFicheTextes::SetContenu(const CXChaine& contenu) {
  m_contenu = contenu;
  m_nEtat |= 1;
}

const CXChaine* CXFicheTextes::pGetContenu() {
  if (!(m_nEtat & 1) && m_pfnChargeur) m_pfnChargeur(this);
  return &m_contenu;
}
