/*
 * Finds the member list for a target and a source, or has the target bind both directions at once.
 * A list found again is refreshed member by member before use; one just made is not.
 */
#include "values/transfers/Transferts.h"

namespace {

bool bActualise(const CListePaires& paires, const STTransfert& st) {
  for (const auto& [pclCible, pclSource] : paires.m_tabPaires) {
    if (!pclCible->bActualise(st) || !pclSource->bActualise(st)) return false;
  }
  return true;
}

}  // namespace

bool bChercheOuCreePaire(TablePaires& table, STTransfert& st, IMembres& cible, IMembres& source) {
  const SCleMembres stCible = cible.stGetCle(), stSource = source.stGetCle();
  for (const auto& pclPaires : table) {
    if (!pclPaires->bRelie(stCible, stSource)) continue;
    st.pclPaires = pclPaires.get();
    return bActualise(*pclPaires, st);
  }
  auto pclVers = std::make_unique<CListePaires>(cible, source);
  auto pclDepuis = std::make_unique<CListePaires>(source, cible);
  if (!cible.bLieMembres(source, *pclVers, *pclDepuis)) return false;
  // The list itself stays put when its owner moves into the table, so this pointer remains good as
  // the table grows.
  st.pclPaires = pclVers.get();
  table.push_back(std::move(pclVers));
  table.push_back(std::move(pclDepuis));
  return true;
}
