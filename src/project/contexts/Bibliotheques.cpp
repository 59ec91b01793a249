/*
 * Loads libraries into a context under fixed numbers and unloads them again. A name becomes a
 * path, a library already in the list is reused, and a new one is loaded without the lock, placed
 * under it and then registered, with an unload as the way back when that fails. Unloading tests
 * whether the code is free, runs the end code without the lock, and tests again under it before
 * the entry is emptied and the library released.
 */
#include "project/contexts/Bibliotheques.h"

#include <algorithm>

#include "foundation/streams/paths/Chemins.h"
#include "foundation/streams/paths/Fichiers.h"
#include "interpreter/VM.h"
#include "project/archives/RegistreKVL.h"
#include "project/contexts/Collections.h"
#include "project/contexts/ContexteVM.h"
#include "project/contexts/Origine.h"
#include "project/loading/Chargement.h"

namespace {

constinit std::recursive_mutex gVerrou;

constexpr uint32_t kJamaisChargee = 0x40;  // header flag of libraries that programs may not load

/// In a free entry after entry 0, which stays the context's own even while it is empty. Under the lock.
int32_t nPlace(CContexteVM& contexte, CKVLChargee& kvl) {
  auto& tabKVL = contexte.m_tabKVL;
  // The first library placed in an empty list thus gets number 1. With the own library, A, a free
  // entry and C in the list, a new one gets 2, while A and C keep 1 and 3.
  if (tabKVL.empty()) tabKVL.emplace_back();
  auto libre = std::ranges::find(tabKVL.begin() + 1, tabKVL.end(), static_cast<CKVLChargee*>(nullptr),
                                 &SEntreeKVL::pclKVL);
  if (libre == tabKVL.end()) libre = tabKVL.emplace(libre);
  *libre = {&kvl, contexte.m_pclOrigine, SEntreeKVL::kPropre};
  return libre - tabKVL.begin();
}

/// Takes a library's code from the context, unless some of it runs: all of it or nothing.
bool bRetireCode(CContexteVM& contexte, CKVLChargee& kvl, bool bEssai, CXError* pclErreur) {
  // The address of the code store is the key under which each element remembers its index here;
  // LibereBibliotheques has to build it the same way.
  const uint32_t nCle = reinterpret_cast<uint32_t>(&contexte.m_clCode);
  std::vector<STElementKVL*> tabElements = kvl.tabElements();
  // Negative: this context has not loaded the element.
  std::erase_if(tabElements, [=](const STElementKVL* pcl) { return pcl->nGetIndexCache(nCle) < 0; });
  const std::vector<const CModuleCode*> tabGardiens = tabModulesCollections(contexte, kvl);
  if (!std::ranges::all_of(tabElements, [&](const STElementKVL* pcl) {
        return contexte.m_clCode.bFichierLibre(pcl->nGetIndexCache(nCle), tabGardiens);
      })) {
    if (pclErreur) pclErreur->SetErreur(1139, kvl.pszGetNomFichier());
    return false;
  }
  if (bEssai) return true;
  for (STElementKVL* const pclElement : tabElements) {
    static_cast<void>(contexte.m_clCode.bRetireFichierCode(pclElement->nRetireIndexCache(nCle), tabGardiens));
  }
  return true;
}

}  // namespace

VerrouBibliotheques::VerrouBibliotheques() : VerrouPartage(gVerrou) {}

std::string ConstruitCheminKVL(CContexteVM& contexte, const char* pszNom) {
  const std::string nom = std::string(pszNom).substr(0, 260);
  const std::string dossier = contexte.pszGetRepertoire();
  std::string chemin;
  if (nom.starts_with('.')) {
    if (!bCheminAbsolu(dossier, nom, chemin)) return nom;
  } else {
    // A name with a drive or folder is taken as it is; a bare one is joined to the folder without
    // a separator, so the folder has to end with one.
    if (DecoupeChemin(nom).LecteurRepertoire().size()) return nom;
    chemin = dossier + nom;
  }
  return chemin.size() <= 260 && bFichierExiste(chemin.c_str()) ? chemin : nom;
}

CKVLChargee* pclChargeKVLContexte(CContexteVM& contexte, const char* pszNom, uint32_t nDrapeaux,
                                  void* pProprietaire, CXError* pclErreur) {
  const std::string chemin = ConstruitCheminKVL(contexte, pszNom);
  return pclChargeKVL(pclErreur, {.pszChemin = chemin.c_str(), .nDrapeaux = nDrapeaux}, pProprietaire);
}

int32_t nPlaceKVL(CContexteVM& contexte, CKVLChargee& kvl) {
  int32_t nKVL;
  {
    const VerrouBibliotheques verrou;
    nKVL = nPlace(contexte, kvl);
  }
  contexte.OublieObjetKVL();
  return nKVL;
}

int32_t nChargeKVL(CContexteVM& contexte, const char* pszNom, void* pProprietaire, CXError* pclErreur) {
  const std::string chemin = ConstruitCheminKVL(contexte, pszNom);
  const auto nChargee = [&] {
    const VerrouBibliotheques verrou;
    const auto entree = std::ranges::find_if(contexte.m_tabKVL, [&](const SEntreeKVL& st) {
      return st.pclKVL && bMemeChemin(st.pclKVL->pszGetNomFichier(), chemin);
    });
    return entree == contexte.m_tabKVL.end() ? -1 : entree - contexte.m_tabKVL.begin();
  };
  if (const int32_t nKVL = nChargee(); nKVL >= 0) return nKVL;
  CKVLChargee* const pclKVL = pclChargeKVL(pclErreur, {.pszChemin = chemin.c_str()}, pProprietaire);
  if (!pclKVL) return -1;
  int32_t nKVL;
  {
    const VerrouBibliotheques verrou;
    nKVL = nChargee();  // by another thread meanwhile
    // The order counts: if another thread has placed the library, its number is answered and the
    // second copy released; in the other two cases nKVL is still -1.
    if (nKVL >= 0 || pclKVL->bDrapeau(kJamaisChargee) || !contexte.bLitListeComposants(*pclKVL, pclErreur)) {
      LibereKVL(pclKVL);
      return nKVL;
    }
    nKVL = nPlace(contexte, *pclKVL);
  }
  contexte.OublieObjetKVL();
  if (bEnregistreKVL(contexte, *pclKVL, pclErreur)) return nKVL;
  // Null keeps the registration's error in pclErreur instead of one from the unloading.
  static_cast<void>(bDechargeKVL(contexte, nKVL, nullptr));
  return -1;
}

bool bDechargeKVL(CContexteVM& contexte, int32_t nKVL, CXError* pclErreur) {
  const auto pclGetKVL = [&]() -> CKVLChargee* {
    const bool bNumero = nKVL > 0 && static_cast<size_t>(nKVL) < contexte.m_tabKVL.size();
    return bNumero ? contexte.m_tabKVL[nKVL].pclKVL : nullptr;
  };
  CKVLChargee* pclKVL;
  {
    const VerrouBibliotheques verrou;
    pclKVL = pclGetKVL();
    // An unused or invalid number, 0 included, counts as success. The trial comes before any end
    // code, so a library whose code is in use is refused while still intact.
    if (!pclKVL || !bRetireCode(contexte, *pclKVL, true, pclErreur)) return !pclKVL;
  }
  if (contexte.m_pclVM && !(bTermineCollections(contexte, pclKVL, pclErreur) &&
                            contexte.m_clTypes.bTermineClassesModule(pclKVL, *contexte.m_pclVM, pclErreur))) {
    return false;
  }
  {
    const VerrouBibliotheques verrou;
    if (pclGetKVL() != pclKVL) return true;  // another thread was faster
    // The end code ran without the lock, so code may have come into use since the trial.
    if (!bRetireCode(contexte, *pclKVL, false, pclErreur)) return false;
    // Emptied, not erased, so that later libraries keep their numbers.
    contexte.m_tabKVL[nKVL] = {};
  }
  // Objects and collections are found by the library's address, so its release comes last.
  DetruitObjetsCollections(contexte, pclKVL);
  contexte.m_clTypes.RetireTypes(pclKVL);
  RetireCollectionsKVL(contexte, *pclKVL);
  LibereKVL(pclKVL);
  contexte.OublieObjetKVL();
  return true;
}
