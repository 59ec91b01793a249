#include "foundation/records/ListeNommee.h"

#include "foundation/strings/locale/Comparaison.h"

CXListeNommee* CXListeNommee::pclAjouteFils(const char* pszNom, void* pfnRappel, void* pUtilisateur) {
  m_tabFils.push_back(
      platform::Ref<CXListeNommee>(new CXListeNommee(pfnRappel, pUtilisateur, nullptr, pszNom)));
  return m_tabFils.back().get();
}

CXListeNommee* CXListeNommee::pclChercheFils(const char* pszNom) const {
  for (const platform::Ref<CXListeNommee>& fils : m_tabFils) {
    if (nCompareSzSansCasse(fils->m_szNom.psz(), pszNom) == 0) return fils.get();
  }
  return nullptr;
}
