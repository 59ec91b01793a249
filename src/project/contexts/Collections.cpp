/*
 * Keeps a context's collections of procedures and, apart from them, the objects that hold their
 * global variables. An object enters the list before its initialisation code runs, so that this
 * code finds its globals through pclGetElement. At the end the termination code runs from the last
 * object to the first, and later the objects are taken out and destroyed in the same order.
 * Additions and removals here take one lock, which is left before program code runs.
 */
#include "project/contexts/Collections.h"

#include <algorithm>
#include <mutex>

#include "foundation/Partage.h"
#include "interpreter/VM.h"
#include "project/archives/RegistreKVL.h"
#include "project/code/ContexteExecution.h"
#include "project/contexts/ContexteVM.h"

namespace {

// Recursive because bCreeObjetCollection holds it while pclChercheObjet takes it again.
constinit std::recursive_mutex gVerrouCollections;  // of the lists of all contexts; no code runs under it

constexpr uint32_t kInitialisation = 0xB0000, kTerminaison = 0xB0002;

bool bExecute(CContexteVM& contexte, const SProprietaireCode& collection, uint32_t nCode,
              CXError* pclErreur) {
  const STBlocCode* const pstBloc = contexte.m_clCode.pstChercheBlocNom(collection.szNom.psz(), nCode);
  // A collection without such code, or with an empty block, counts as done.
  if (!pstBloc || !pstBloc->nOctets) return true;
  int32_t bExecute = 0;
  return contexte.VMCourante().bExecuteCode(pstBloc->stCle.nObjet, pstBloc->stCle.nObjet >> 32, nCode,
                                            pclErreur, 0, &bExecute);
}

CDescripteurCodeVariables* pclChercheObjet(CContexteVM& contexte, const char* pszNom) {
  const VerrouPartage verrou(gVerrouCollections);
  const auto trouve = std::ranges::find_if(contexte.m_tabObjetsCollections, [=](const auto& pclObjet) {
    return pclObjet->stProprietaire().szNom.bEgalSansCasse(pszNom);
  });
  return trouve == contexte.m_tabObjetsCollections.end() ? nullptr : trouve->get();
}

/// The last one of a library, or of all, with the context's list no longer knowing it.
std::unique_ptr<CDescripteurCodeVariables> pclRetireObjet(CContexteVM& contexte, const CKVLChargee* pclKVL) {
  const VerrouPartage verrou(gVerrouCollections);
  auto& tabObjets = contexte.m_tabObjetsCollections;
  const auto dernier = std::find_if(tabObjets.rbegin(), tabObjets.rend(), [=](const auto& pclObjet) {
    return !pclKVL || pclObjet->stProprietaire().pclBibliotheque == pclKVL;
  });
  if (dernier == tabObjets.rend()) return nullptr;
  auto pclObjet = std::move(*dernier);
  // The base of a reverse iterator lies one past its element: for the object at index 1 it is at
  // 2, and 2 - 1 erases the right entry. The object was moved out first and so outlives it.
  tabObjets.erase(dernier.base() - 1);
  return pclObjet;
}

}  // namespace

stCollectionContexte* pstChercheCollection(CContexteVM& contexte, const char* pszNom) {
  const VerrouPartage verrou(gVerrouCollections);
  const auto trouvee = std::ranges::find_if(contexte.m_tabCollections, [=](const auto& pstCollection) {
    return pstCollection->szNom.bEgalSansCasse(pszNom);
  });
  return trouvee == contexte.m_tabCollections.end() ? nullptr : trouvee->get();
}

stCollectionContexte* pstAjouteCollection(CContexteVM& contexte, CKVLChargee* pclKVL, const char* pszNom) {
  auto pstCollection = std::make_unique<stCollectionContexte>();
  pstCollection->szNom = CXSz(pszNom);
  pstCollection->pclBibliotheque = pclKVL;
  const VerrouPartage verrou(gVerrouCollections);
  // The entry is a separate heap object, so the pointer stays good when the list grows, until the
  // collection itself is removed.
  return contexte.m_tabCollections.emplace_back(std::move(pstCollection)).get();
}

void RetireCollectionsKVL(CContexteVM& contexte, const CKVLChargee& kvl) {
  const VerrouPartage verrou(gVerrouCollections);
  std::erase_if(contexte.m_tabCollections,
                [&](const auto& pstCollection) { return pstCollection->pclBibliotheque == &kvl; });
}

bool bCreeObjetCollection(CContexteVM& contexte, stCollectionContexte& collection, CXError* pclErreur) {
  {
    const VerrouPartage verrou(gVerrouCollections);
    // Search and insertion share one lock, so two threads cannot both make the object. Whoever
    // finds it returns without running the initialisation again, even if that is still going on.
    if (pclChercheObjet(contexte, collection.szNom.psz())) return true;
    auto pclObjet = std::make_unique<CDescripteurCodeVariables>(collection, *contexte.m_pclVM);
    pclObjet->CreeIndexNoms();
    contexte.m_tabObjetsCollections.push_back(std::move(pclObjet));
  }
  return bExecute(contexte, collection, kInitialisation, pclErreur);
}

bool bTermineCollections(CContexteVM& contexte, const CKVLChargee* pclKVL, CXError* pclErreur) {
  const auto& tabObjets = contexte.m_tabObjetsCollections;
  for (size_t i = tabObjets.size(); i-- > 0;) {
    // With five objects, if the code of the one at 4 leaves two in the list, 3 and 2 are skipped
    // and the walk goes on at 1.
    if (i >= tabObjets.size()) continue;  // the code of another one has unloaded a library
    CDescripteurCodeVariables& objet = *tabObjets[i];
    if (pclKVL && objet.stProprietaire().pclBibliotheque != pclKVL) continue;
    if (!bExecute(contexte, objet.stProprietaire(), kTerminaison, pclErreur)) return false;
    objet.LibereInstances(*contexte.m_pclVM);
  }
  return true;
}

std::vector<const CModuleCode*> tabModulesCollections(CContexteVM& contexte, const CKVLChargee& kvl) {
  const VerrouPartage verrou(gVerrouCollections);
  std::vector<const CModuleCode*> tabModules;
  for (const auto& pclObjet : contexte.m_tabObjetsCollections) {
    if (pclObjet->stProprietaire().pclBibliotheque == &kvl) tabModules.push_back(pclObjet->pclModule());
  }
  return tabModules;
}

void DetruitObjetsCollections(CContexteVM& contexte, const CKVLChargee* pclKVL) {
  while (const auto pclObjet = pclRetireObjet(contexte, pclKVL)) {
    // pclGetElement leaves the object's address in code blocks, so this comes before the object is
    // destroyed at the end of the round.
    contexte.m_clCode.OublieGlobales(*pclObjet);
    pclObjet->LibereLocales(contexte.m_pclVM);
  }
}

/// The globals of the collection that the code belongs to. Every access to one of them asks for it.
void* CContexteExecution::pclGetElement() {
  STBlocCode* const pstBloc = m_pclModule->pstBloc();
  if (!pstBloc) return nullptr;
  if (CTableVariables* const pclGlobales = pstBloc->pclGlobales) return pclGlobales;
  CContexteVM* const pclContexte = pstBloc->pstSource ? pstBloc->pstSource->pclCache->pclContexte() : nullptr;
  if (!pclContexte) return nullptr;
  CTableVariables* const pclGlobales = pclChercheObjet(*pclContexte, pstBloc->szNomConteneur.psz());
  // A null result does not stick: the next access searches again, so code that ran before the
  // collection was initialised still finds its globals later.
  pstBloc->pclGlobales = pclGlobales;
  return pclGlobales;
}
