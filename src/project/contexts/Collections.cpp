#include "project/contexts/Collections.h"

#include <algorithm>

#include "interpreter/VM.h"
#include "project/archives/RegistreKVL.h"
#include "project/code/ContexteExecution.h"
#include "project/contexts/ContexteVM.h"

namespace {

constexpr uint32_t kInitialisation = 0xB0000, kTerminaison = 0xB0002;

bool bExecute(CContexteVM& contexte, const SProprietaireCode& collection, uint32_t nCode, CXError* pclErreur) {
  const STBlocCode* const pstBloc = contexte.m_clCode.pstChercheBlocNom(collection.szNom.psz(), nCode);
  if (!pstBloc || !pstBloc->nOctets) return true;
  int32_t bExecute = 0;
  return contexte.m_pclVM->bExecuteCode(pstBloc->stCle.nObjet, pstBloc->stCle.nObjet >> 32, nCode, pclErreur, 0,
                                        &bExecute);
}

CDescripteurCodeVariables* pclChercheObjet(CContexteVM& contexte, const char* pszNom) {
  const auto trouve = std::ranges::find_if(contexte.m_tabObjetsCollections, [=](const auto& pclObjet) {
    return pclObjet->stProprietaire().szNom.bEgalSansCasse(pszNom);
  });
  return trouve == contexte.m_tabObjetsCollections.end() ? nullptr : trouve->get();
}

}  // namespace

stCollectionContexte* pstChercheCollection(CContexteVM& contexte, const char* pszNom) {
  const auto trouvee = std::ranges::find_if(contexte.m_tabCollections, [=](const auto& pstCollection) {
    return pstCollection->szNom.bEgalSansCasse(pszNom);
  });
  return trouvee == contexte.m_tabCollections.end() ? nullptr : trouvee->get();
}

stCollectionContexte* pstAjouteCollection(CContexteVM& contexte, CKVLChargee* pclKVL, const char* pszNom) {
  auto pstCollection = std::make_unique<stCollectionContexte>();
  pstCollection->szNom = CXSz(pszNom);
  pstCollection->pclBibliotheque = pclKVL;
  return contexte.m_tabCollections.emplace_back(std::move(pstCollection)).get();
}

void RetireCollectionsKVL(CContexteVM& contexte, const CKVLChargee& kvl) {
  std::erase_if(contexte.m_tabCollections,
                [&](const auto& pstCollection) { return pstCollection->pclBibliotheque == &kvl; });
}

bool bCreeObjetCollection(CContexteVM& contexte, stCollectionContexte& collection, CXError* pclErreur) {
  if (pclChercheObjet(contexte, collection.szNom.psz())) return true;
  auto pclObjet = std::make_unique<CDescripteurCodeVariables>(collection, *contexte.m_pclVM);
  pclObjet->CreeIndexNoms();
  contexte.m_tabObjetsCollections.push_back(std::move(pclObjet));
  return bExecute(contexte, collection, kInitialisation, pclErreur);
}

bool bTermineCollections(CContexteVM& contexte, const CKVLChargee* pclKVL, CXError* pclErreur) {
  const auto& tabObjets = contexte.m_tabObjetsCollections;
  for (size_t i = tabObjets.size(); i-- > 0;) {
    const SProprietaireCode& collection = tabObjets[i]->stProprietaire();
    if (pclKVL && collection.pclBibliotheque != pclKVL) continue;
    if (!bExecute(contexte, collection, kTerminaison, pclErreur)) return false;
  }
  return true;
}

void DetruitObjetsCollections(CContexteVM& contexte, const CKVLChargee* pclKVL) {
  auto& tabObjets = contexte.m_tabObjetsCollections;
  for (size_t i = tabObjets.size(); i-- > 0;) {
    if (pclKVL && tabObjets[i]->stProprietaire().pclBibliotheque != pclKVL) continue;
    const auto pclObjet = std::move(tabObjets[i]);
    tabObjets.erase(tabObjets.begin() + i);
    pclObjet->LibereLocales(contexte.m_pclVM);
  }
}

/// The globals of the collection that the code belongs to.
void* CContexteExecution::pclGetElement() {
  const STBlocCode* const pstBloc = m_pclModule->pstBloc();
  CContexteVM* const pclContexte = pstBloc && pstBloc->pstSource ? pstBloc->pstSource->pclCache->pclContexte() : nullptr;
  if (!pclContexte) return nullptr;
  return static_cast<CTableVariables*>(pclChercheObjet(*pclContexte, pstBloc->szNomConteneur.psz()));
}
