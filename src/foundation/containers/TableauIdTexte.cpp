#include "foundation/containers/TableauIdTexte.h"

#include "foundation/serialisation/SerialBuffer.h"

void CXTableauIdTexte::SetTexte(uint32_t nIdentifiant, const char* pszTexte) {
  for (auto& [nExistant, szTexte] : m_tabTextes) {
    if (nExistant == nIdentifiant) return szTexte.Affecte(pszTexte);
  }
  m_tabTextes.emplace_back(nIdentifiant, pszTexte);
}

const char* CXTableauIdTexte::pszCherche(uint32_t nIdentifiant) const {
  for (const auto& [nExistant, szTexte] : m_tabTextes) {
    if (nExistant == nIdentifiant) return szTexte.psz();
  }
  return "";
}

bool CXTableauIdTexte::bCharge(CXSerialBuffer& buffer) {
  Vide();
  uint32_t nNombre;
  if (!buffer.bLitExact(&nNombre, sizeof nNombre)) return false;
  for (; nNombre; --nNombre) {
    uint32_t nIdentifiant;
    if (!buffer.bLitExact(&nIdentifiant, sizeof nIdentifiant)) return false;
    const char* pszTexte = buffer.pszLitSz();
    if (!pszTexte) return false;
    if (*pszTexte) m_tabTextes.emplace_back(nIdentifiant, pszTexte);
  }
  return true;
}

void CXListeEnregistrements::Vide() {
  CXTableauIdTexte::Vide();
  m_nEntete = 0;
}

bool CXListeEnregistrements::bCharge(CXSerialBuffer& buffer) {
  Vide();
  return buffer.bLitExact(&m_nEntete, sizeof m_nEntete) && CXTableauIdTexte::bCharge(buffer);
}
