#include "foundation/records/CacheRecent.h"

#include <algorithm>
#include <atomic>

#include "foundation/strings/locale/Comparaison.h"

namespace {

constexpr size_t kMaximum = 10;
constinit std::atomic<uint32_t> gnEpoque = 0;

}  // namespace

void STCacheRecent::PerimeTous() {
  ++gnEpoque;
}

void STCacheRecent::Actualise() {
  const uint32_t nEpoque = gnEpoque.load(std::memory_order_relaxed);
  if (nEpoque != m_nEpoque) m_tabEntrees.clear();
  m_nEpoque = nEpoque;
}

bool STCacheRecent::bChercheCacheRecent(const char* pszNom, const char* pszPrefixe, uint32_t nSelecteur,
                                        Trouvee& trouvee) {
  Actualise();
  const auto entree = std::find_if(m_tabEntrees.begin(), m_tabEntrees.end(), [&](const Entree& autre) {
    return autre.nSelecteur == nSelecteur && nCompareSzSansCasse(autre.szNom.psz(), pszNom) == 0 &&
           nCompareSzSansCasse(autre.szPrefixe.psz(), pszPrefixe) == 0;
  });
  if (entree == m_tabEntrees.end()) return false;
  trouvee = entree->trouvee;
  std::rotate(m_tabEntrees.begin(), entree, entree + 1);
  return true;
}

void STCacheRecent::AjouteCacheRecent(const char* pszNom, const char* pszPrefixe, uint32_t nSelecteur,
                                      const Trouvee& trouvee) {
  Actualise();
  if (m_tabEntrees.size() == kMaximum) m_tabEntrees.pop_back();
  m_tabEntrees.insert(m_tabEntrees.begin(), {CXSz(pszNom), CXSz(pszPrefixe), nSelecteur, trouvee});
}
