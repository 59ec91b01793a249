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

constinit std::recursive_mutex gVerrouBibliotheques;

constexpr uint32_t kJamaisChargee = 0x40;  // header flag of libraries that programs may not load

/// The numbers of its code files in the context's cache.
std::vector<std::pair<STElementKVL*, int32_t>> tabCodes(CContexteVM& contexte, CKVLChargee& kvl) {
  const uint32_t nCle = reinterpret_cast<uint32_t>(&contexte.m_clCode);
  std::vector<std::pair<STElementKVL*, int32_t>> tab;
  CIndexKVL& index = kvl.Index();
  for (uint32_t i = 0; i < index.nNombre(); ++i) {
    STElementKVL* const pclElement = index.pclGetElement(i);
    if (const int32_t nCode = pclElement->nGetIndexCache(nCle); nCode >= 0)
      tab.emplace_back(pclElement, nCode);
  }
  return tab;
}

/// Nothing is taken away before it is certain that all of it can go.
bool bRetireKVL(CContexteVM& contexte, CKVLChargee& kvl, CXError* pclErreur) {
  const auto tab = tabCodes(contexte, kvl);
  const bool bLibre = std::ranges::all_of(
      tab, [&](const auto& code) { return contexte.m_clCode.bFichierLibre(code.second); });
  if (!bLibre) {
    if (pclErreur) pclErreur->SetErreur(1139, kvl.pszGetNomFichier());
    return false;
  }
  DetruitObjetsCollections(contexte, &kvl);
  contexte.m_clTypes.RetireTypes(&kvl);
  RetireCollectionsKVL(contexte, kvl);
  for (const auto& [pclElement, nCode] : tab) {
    static_cast<void>(contexte.m_clCode.bRetireFichierCode(nCode));
    pclElement->nRetireIndexCache(reinterpret_cast<uint32_t>(&contexte.m_clCode));
  }
  return true;
}

}  // namespace

std::string ConstruitCheminKVL(CContexteVM& contexte, const char* pszNom) {
  const std::string nom = std::string(pszNom).substr(0, 260);
  const std::string dossier = contexte.pszGetRepertoire();
  std::string chemin;
  if (nom.starts_with('.')) {
    if (!bCheminAbsolu(dossier, nom, chemin)) return nom;
  } else {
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

/// After entry 0, which stays the context's own even while it is empty.
int32_t nPlaceKVL(CContexteVM& contexte, CKVLChargee& kvl) {
  auto& tabKVL = contexte.m_tabKVL;
  if (tabKVL.empty()) tabKVL.emplace_back();
  const auto libre = std::ranges::find(tabKVL.begin() + 1, tabKVL.end(), static_cast<CKVLChargee*>(nullptr),
                                       &SEntreeKVL::pclKVL);
  if (libre == tabKVL.end()) return contexte.AjouteKVL(kvl, *contexte.m_pclOrigine, SEntreeKVL::kPropre);
  libre->pclKVL = &kvl;
  libre->pclOrigine = contexte.m_pclOrigine;
  contexte.OublieObjetKVL();
  return libre - tabKVL.begin();
}

int32_t nChargeKVL(CContexteVM& contexte, const char* pszNom, void* pProprietaire, CXError* pclErreur) {
  const std::string chemin = ConstruitCheminKVL(contexte, pszNom);
  for (size_t i = 0; i < contexte.m_tabKVL.size(); ++i) {
    const CKVLChargee* const pclKVL = contexte.m_tabKVL[i].pclKVL;
    if (pclKVL && bMemeChemin(pclKVL->pszGetNomFichier(), chemin)) return i;
  }
  CKVLChargee* const pclKVL = pclChargeKVL(pclErreur, {.pszChemin = chemin.c_str()}, pProprietaire);
  if (!pclKVL) return -1;
  if (pclKVL->bDrapeau(kJamaisChargee) || !contexte.bLitListeComposants(*pclKVL, pclErreur)) {
    LibereKVL(pclKVL);
    return -1;
  }
  const int32_t nKVL = nPlaceKVL(contexte, *pclKVL);
  if (bEnregistreKVL(contexte, *pclKVL, pclErreur)) return nKVL;
  static_cast<void>(bDechargeKVL(contexte, nKVL, false, nullptr));
  return -1;
}

bool bDechargeKVL(CContexteVM& contexte, int32_t nKVL, bool bSansCode, CXError* pclErreur) {
  if (nKVL <= 0 || static_cast<size_t>(nKVL) >= contexte.m_tabKVL.size()) return true;
  CKVLChargee* const pclKVL = contexte.m_tabKVL[nKVL].pclKVL;
  if (!pclKVL) return true;
  // Code of the program, which may take other locks.
  if (!bSansCode && contexte.m_pclVM &&
      !(contexte.m_clTypes.bTermineClassesModule(pclKVL, *contexte.m_pclVM, pclErreur) &&
        bTermineCollections(contexte, pclKVL, pclErreur))) {
    return false;
  }
  {
    const VerrouPartage verrou(gVerrouBibliotheques);
    if (!bRetireKVL(contexte, *pclKVL, pclErreur)) return false;
    contexte.m_tabKVL[nKVL].pclKVL = nullptr;
    contexte.m_tabKVL[nKVL].pclOrigine = nullptr;
  }
  LibereKVL(pclKVL);
  contexte.OublieObjetKVL();
  return true;
}
