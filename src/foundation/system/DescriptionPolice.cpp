/*
 * Counts the references to a shared font description and copies its contents.
 */
#include "foundation/system/DescriptionPolice.h"

#include <algorithm>
#include <cstring>

int32_t CXDescriptionPolice::Release() {
  const int32_t nReferences = nRetireReference(m_nReferences);
  if (nReferences == 0) Detruit(1);
  return nReferences;
}

// The reference count is left out, as it belongs to the holders of each object.
void CXDescriptionPolice::Copie(const CXDescriptionPolice& source) {
  if (this == &source) return;
  memcpy(m_szNom, source.m_szNom, sizeof m_szNom);
  m_nStyle = source.m_nStyle;
  m_nTaille = source.m_nTaille;
  m_nAngle = source.m_nAngle;
  m_nCouleur = source.m_nCouleur;
  m_nAlphabet = source.m_nAlphabet;
  std::copy_n(source.m_tabAttributs, std::size(m_tabAttributs), m_tabAttributs);
}

void CXDescriptionPolice::SetNom(const char* pszNom) {
  // The last byte is never written and keeps its initial NUL.
  strncpy(m_szNom, pszNom, sizeof m_szNom - 1);
}
