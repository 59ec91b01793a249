#include "project/contexts/Collections.h"

#include "project/archives/RegistreKVL.h"
#include "project/contexts/ContexteVM.h"

void DetruitObjetsCollections(CContexteVM& contexte, const CKVLChargee* pclKVL) {
  auto& tabObjets = contexte.m_tabObjetsCollections;
  for (size_t i = tabObjets.size(); i-- > 0;) {
    if (pclKVL && tabObjets[i]->stProprietaire().pclBibliotheque != pclKVL) continue;
    const auto pclObjet = std::move(tabObjets[i]);
    tabObjets.erase(tabObjets.begin() + i);
    pclObjet->LibereLocales(contexte.m_pclVM);
  }
}
