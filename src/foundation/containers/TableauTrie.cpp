#include "foundation/containers/TableauTrie.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "foundation/strings/locale/Comparaison.h"

int32_t CXTableauTrie::AjouteTableau(const CXTableauTrie& autre) {
  const int32_t nAjoutes = autre.nNombre();
  m_tabTextes.reserve(nNombre() + nAjoutes);
  for (int32_t i = 0; i < nAjoutes; ++i) m_tabTextes.push_back(autre.m_tabTextes[i]);
  return nNombre();
}

void CXTableauTrie::Insere(int32_t nIndice, const char* pszTexte) {
  m_tabTextes.insert(m_tabTextes.begin() + nIndice, CXSz(pszTexte));
}

int32_t CXTableauTrie::SupprimeA(int32_t nIndice) {
  m_tabTextes.erase(m_tabTextes.begin() + nIndice);
  return nNombre();
}

int32_t CXTableauTrie::nCherche(const char* pszTexte, bool bExact, int32_t nPremier) const {
  if (!pszTexte) pszTexte = "";
  for (int32_t i = nPremier; i < nNombre(); ++i) {
    const char* pszElement = m_tabTextes[i].psz();
    if (bExact ? !strcmp(pszElement, pszTexte) : !nCompareSzLocale(3, pszElement, pszTexte)) return i;
  }
  return -1;
}

void CXTableauTrie::Trie() {
  std::sort(m_tabTextes.begin(), m_tabTextes.end(),
            [](const CXSz& a, const CXSz& b) { return a.Vue() < b.Vue(); });
}

void CXTableauTrie::TrieSansCasse() {
  std::stable_sort(m_tabTextes.begin(), m_tabTextes.end(),
                   [](const CXSz& a, const CXSz& b) { return strcasecmp(a.psz(), b.psz()) < 0; });
}

void CXTableauTrie::TrieDecroissant() {
  std::sort(m_tabTextes.begin(), m_tabTextes.end(),
            [](const CXSz& a, const CXSz& b) { return b.Vue() < a.Vue(); });
}

bool CXTableauTrie::bJoint(CXSz& szTexte, const char* pszSeparateur) const {
  const std::string_view separateur = pszSeparateur ? pszSeparateur : "";
  size_t nCaracteres = 1;
  for (const CXSz& szElement : m_tabTextes) nCaracteres += szElement.Vue().size() + separateur.size();
  char* const pszResultat = static_cast<char*>(malloc(nCaracteres));
  if (!pszResultat) return false;
  char* pFin = pszResultat;
  for (int32_t i = 0; i < nNombre(); ++i) {
    const std::string_view element = m_tabTextes[i].Vue();
    if (i) pFin = std::copy(separateur.begin(), separateur.end(), pFin);
    pFin = std::copy(element.begin(), element.end(), pFin);
  }
  *pFin = 0;
  szTexte.Attache(pszResultat);
  return true;
}

void CXTableauTrie::Decoupe(const char* pszTexte, const char* pszSeparateur) {
  const CXSz szTexte(pszTexte);  // it may lie in this very list
  const std::string_view separateur = pszSeparateur ? pszSeparateur : "";
  std::string_view reste = szTexte.Vue();
  std::vector<CXSz> champs;
  for (;;) {
    const size_t nFin = separateur.empty() ? reste.npos : reste.find(separateur);
    champs.emplace_back(reste.data(), std::min(nFin, reste.size()));
    if (nFin == reste.npos) break;
    reste.remove_prefix(nFin + separateur.size());
  }
  m_tabTextes.swap(champs);
}
