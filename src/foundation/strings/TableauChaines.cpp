#include "foundation/strings/TableauChaines.h"

#include <algorithm>

#include "foundation/containers/BlocMemoire.h"

int32_t CXTableauChaines::bSetCapacite(int64_t nCapacite) {
  if (!bRedimensionne(m_pChaines, m_nCapacite, nCapacite)) return false;
  m_nCapacite = static_cast<int32_t>(nCapacite);
  return true;
}

int32_t CXTableauChaines::Alloue(int32_t nNombre) {
  Libere();
  return nNombre == 0 || bSetCapacite(nNombre);
}

int32_t CXTableauChaines::AgranditPour(int32_t nIndice) {
  return bSetCapacite(int64_t{nIndice} + m_nPas);
}

int32_t CXTableauChaines::Agrandit() {
  return bSetCapacite(int64_t{m_nCapacite} + m_nPas);
}

void CXTableauChaines::Libere() {
  LibereElements();
  free(static_cast<void*>(std::exchange(m_pChaines, nullptr)));
  m_nCapacite = 0;
}

CXChaine* CXTableauChaines::ppGetElement(int32_t nIndice) {
  if (nIndice >= m_nCapacite && !AgranditPour(nIndice)) return nullptr;
  m_nNombre = std::max(m_nNombre, nIndice + 1);
  return &m_pChaines[nIndice];
}

bool CXTableauChaines::bAjouteTexte(const char* pszTexte) {
  return bAjouteOctets(pszTexte, pszTexte ? strlen(pszTexte) : 0);
}

bool CXTableauChaines::bAjouteOctets(const void* pOctets, uint32_t nOctets) {
  if (m_nNombre == m_nCapacite && !Agrandit()) return false;
  return m_pChaines[m_nNombre++].nSetBuffer(pOctets, nOctets) == CR_OK;
}

bool CXTableauChaines::PartageElement(int32_t nIndice, const CXChaine& chaine) {
  const CXChaine copie = chaine;  // it may be one of the elements, which move
  CXChaine* const pclElement = ppGetElement(nIndice);
  if (pclElement) *pclElement = copie;
  return pclElement;
}

void CXTableauChaines::SupprimeElements(int32_t nIndice, int32_t nNombre) {
  CXChaine* const pFin = m_pChaines + m_nNombre;
  std::for_each(std::move(m_pChaines + nIndice + nNombre, pFin, m_pChaines + nIndice), pFin,
                [](CXChaine& chaine) { chaine.Libere(); });
  m_nNombre -= nNombre;
}
