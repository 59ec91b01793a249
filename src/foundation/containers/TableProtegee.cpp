#include "foundation/containers/TableProtegee.h"

#include "foundation/strings/locale/Comparaison.h"

namespace {
constexpr uint32_t kGenreRequete = 5;
}

bool CElementRegistre::bConvient(uint32_t nOptions) const {
  return (!m_bSansChemin || nOptions & OR_SANS_CHEMIN) && (m_bActif || !(nOptions & OR_ACTIFS)) &&
         (m_nGenre != kGenreRequete || !(nOptions & OR_SAUF_REQUETES));
}

CElementRegistre* CXTableProtegee::pclChercheDans(Table& table, const char* pszCle, uint32_t nOptions) {
  if (!pszCle || !*pszCle) return nullptr;
  const std::lock_guard verrou(m_verrou);
  CElementRegistre** ppclElement = table.pCherche(pszCle);
  if (!ppclElement) return nullptr;
  return (*ppclElement)->bConvient(nOptions) ? *ppclElement : nullptr;
}

CElementRegistre* CXTableProtegee::pclCherche(const char* pszNom, uint32_t nOptions) {
  return pclChercheDans(m_parNom, pszNom, nOptions);
}

CElementRegistre* CXTableProtegee::pclChercheChemin(const char* pszChemin, uint32_t nOptions) {
  return pclChercheDans(m_parChemin, pszChemin, nOptions);
}

void CXTableProtegee::AjouteDans(Table& table, const CXSz& szCle, CElementRegistre* pclElement) {
  if (table.bAjoute(szCle, pclElement)) pclElement->AjouteReference();
}

void CXTableProtegee::Ajoute(CElementRegistre* pclElement) {
  const std::lock_guard verrou(m_verrou);
  AjouteDans(m_parNom, pclElement->m_szNom, pclElement);
  if (!pclElement->m_szChemin.bEstVide()) AjouteDans(m_parChemin, pclElement->m_szChemin, pclElement);
}

CElementRegistre* CXTableProtegee::pclRetire(const char* pszNom) {
  const std::lock_guard verrou(m_verrou);
  CElementRegistre* pclElement;
  if (!pszNom || !m_parNom.bSupprime(pszNom, &pclElement)) return nullptr;
  if (m_parChemin.bSupprimePaire(pclElement->m_szChemin, pclElement)) pclElement->Release();  // not the last
  return pclElement;
}

void CXTableProtegee::ChangeChemin(const char* pszNom, const char* pszChemin) {
  const std::lock_guard verrou(m_verrou);
  if (CElementRegistre** ppclElement = pszNom ? m_parNom.pCherche(pszNom) : nullptr)
    ChangeChemin(**ppclElement, pszChemin);
}

void CXTableProtegee::ChangeChemin(CElementRegistre& element, const char* pszChemin) {
  const std::lock_guard verrou(m_verrou);
  if (!m_parChemin.bSupprimePaire(element.m_szChemin, &element)) return;
  element.m_szChemin.Affecte(pszChemin);
  AjouteDans(m_parChemin, element.m_szChemin, &element);
  element.Release();
}

void CXTableProtegee::Renomme(const char* pszNom, const char* pszNouveauNom, const char* pszNouveauChemin) {
  CElementRegistre* pclElement;
  {
    const std::lock_guard verrou(m_verrou);
    pclElement = pclRetire(pszNom);
    if (!pclElement) return;
    if (pszNouveauNom && *pszNouveauNom) pclElement->m_szNom.Affecte(pszNouveauNom);
    if (pszNouveauChemin && *pszNouveauChemin &&
        nCompareSzLocale(1, pclElement->m_szChemin.psz(), pszNouveauChemin) != 0) {
      pclElement->m_szChemin.Affecte(pszNouveauChemin);
    }
    Ajoute(pclElement);
  }
  pclElement->Release();
}

void CXTableProtegee::Vide() {
  Table tables[2];
  {
    const std::lock_guard verrou(m_verrou);
    std::swap(tables[0], m_parNom);
    std::swap(tables[1], m_parChemin);
  }
  for (Table& table : tables) {
    for (uint32_t nPosition = 0; const auto* pEntree = table.pParcourt(nPosition);)
      pEntree->valeur->Release();
  }
}

void CXTableProtegee::Echange(CXTableProtegee& autre) {
  const std::lock_guard verrou(m_verrou);
  std::swap(m_parNom, autre.m_parNom);
  std::swap(m_parChemin, autre.m_parChemin);
}
