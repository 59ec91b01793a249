/*
 * Holds blocks of compiled code in a vector sorted by key and a table of names that ignores case,
 * and reads the module of a block when it is first asked for. Requests go through eModuleBloc,
 * which takes the lock only while the module is missing. A retired block leaves both tables, is
 * marked kBlocMort and moves to a global list, so addresses held elsewhere stay valid until
 * LibereBlocsMorts. Changes to the tables run under one recursive lock shared by the caches, which
 * lets locked methods call each other.
 */
#include "project/code/CacheCode.h"

#include <algorithm>
#include <mutex>
#include <string>

#include "foundation/Partage.h"
#include "foundation/containers/TableHachage.h"
#include "foundation/errors/Error.h"
#include "foundation/strings/locale/Comparaison.h"
#include "host/VersionCode.h"
#include "interpreter/VM.h"
#include "project/code/ContexteExecution.h"

uint32_t gnMasqueAutomatismes = ~0u;

namespace {

constexpr uint32_t kGenreCollection = 7;

std::recursive_mutex gclVerrou;  // of all caches: a type that code names may lead to other code

// Chained through pstMort, newest first. The records are deleted only in LibereBlocsMorts.
STBlocCode* gpstMorts = nullptr;
/// Modules that nothing leads to any more. Another thread may just be giving one a frame, so they go when the
/// process runs a single engine thread.
constinit std::vector<CModuleCode*> gtabModulesEcartes;

void LibereModulesEcartes() {
  // The global list is emptied before the first Release, so a module set aside during the loop
  // would go to a fresh list.
  for (CModuleCode* const pclModule : std::exchange(gtabModulesEcartes, {})) pclModule->Release();
}

// Takes over the reference that the block held. Callers hold gclVerrou, which also guards the list
// of modules set aside.
void EcarteModule(STBlocCode& stBloc) {
  CModuleCode* const pclModule = stBloc.pclModule.exchange(nullptr);
  // eModuleBloc hands out the pointer without a lock and the reference is added only afterwards; a
  // Release here could destroy the module in between.
  if (!gbMonoThread) {
    if (pclModule) gtabModulesEcartes.push_back(pclModule);
    return;
  }
  LibereModulesEcartes();
  if (pclModule) pclModule->Release();
}

struct LibereModule {
  void operator()(CModuleCode* pclModule) const { pclModule->Release(); }
};
using PModule = std::unique_ptr<CModuleCode, LibereModule>;

bool bVerifieEnteteModule(const SCleCode& stCle, std::span<const uint8_t> image, CXError* pclErreur) {
  uint16_t tabMots[2] = {};
  // Missing bytes count as zero, so an image shorter than the two words is never read past its
  // end, and an empty one fails on the mark.
  memcpy(tabMots, image.data(), std::min(image.size(), sizeof tabMots));
  const auto [wMarque, wVersion] = tabMots;
  if (wMarque != 0x0CB1) {
    if (pclErreur) {
      pclErreur->SetErreur(1004);
      pclErreur->AjouteInfoDevTexte("En-tête invalide");
    }
  } else if (wVersion > CModuleCode::kVersionMaximale) {
    SignaleCodeTropRecent(pclErreur, kVersionRecente, wVersion, -1);
  } else if (wVersion < CModuleCode::kVersionMinimale) {
    SignaleCodeTropAncien(pclErreur, wVersion);
  } else {
    return true;
  }
  if (pclErreur) {
    // The 64-bit identifier is written as two halves of eight digits: 0x100000002 appears as
    // 0000000100000002.
    pclErreur->AjouteInfoDev("Identifiant objet : %1!08lx!%2!08lx!",
                             static_cast<uint32_t>(stCle.nObjet >> 32), static_cast<uint32_t>(stCle.nObjet));
    pclErreur->AjouteInfoDev("Identifiant code : %1!08lx!", stCle.nCode);
  }
  return false;
}

/// Null: the image was refused.
PModule pclLitModule(STBlocCode& stBloc, const std::shared_ptr<uint8_t[]>& pDonnees, std::span<uint8_t> image,
                     CXError* pclErreur) {
  if (!bVerifieEnteteModule(stBloc.stCle, image, pclErreur)) return nullptr;
  PModule pclModule(new CModuleCode(stBloc.stCle, &stBloc));
  CCatalogueTypes* const pclTypes = stBloc.pstSource->pclCache->pclTypes();
  // On refusal the deleter of PModule drops the new module, so the block is left without one.
  if (!pclModule->bAnalyseEntete(image.data(), image.size(), pclTypes, pclErreur, pDonnees)) return nullptr;
  return pclModule;
}
PModule pclCopieModule(STBlocCode& stBloc, std::span<const uint8_t> image, CXError* pclErreur) {
  // The copy is handed on both as owner and as bytes, so the module works on its own data and the
  // caller's image is only read here.
  const std::shared_ptr<uint8_t[]> pCopie = pAlloueImages(image.size());
  std::ranges::copy(image, pCopie.get());
  return pclLitModule(stBloc, pCopie, {pCopie.get(), image.size()}, pclErreur);
}

ReponseCode eChargeModule(STBlocCode& stBloc, CXError* pclErreur) {
  // Must come before pstSource is used: Enterre sets it to null in the blocks it marks.
  if (stBloc.nDrapeaux & kBlocMort) {
    if (pclErreur) pclErreur->SetErreur(1052);
    return kCodeInvalide;
  }
  if (!stBloc.nOctets) return kCodeAbsent;
  try {
    PModule pclModule =
        pclLitModule(stBloc, stBloc.pstSource->pDonnees, {stBloc.pImage, stBloc.nOctets}, pclErreur);
    if (!pclModule) return kCodeInvalide;
    // An empty module is stored all the same; eModuleBloc then answers kCodeAbsent without reading
    // the image again.
    if (pclModule->bVide()) stBloc.nOctets = 0;
    // Kept breakpoints go in before the module is published, since from the next line on other
    // threads can pick it up without the lock.
    stBloc.pstSource->pclCache->AppliqueArrets(*pclModule);
    stBloc.pclModule = pclModule.release();
    return kCodeTrouve;
  } catch (const std::bad_alloc&) {
    return kCodeSansMemoire;
  }
}

[[gnu::noinline]] ReponseCode ePremierModule(STBlocCode& stBloc, CXError* pclErreur) {
  const VerrouPartage verrou(gclVerrou);
  // Looks again under the lock: of two threads that both found no module, the second gets the one
  // that the first has loaded.
  return stBloc.pclModule ? kCodeTrouve : eChargeModule(stBloc, pclErreur);
}

/// Takes no lock once the module is there.
inline ReponseCode eModuleBloc(STBlocCode* pstBloc, CModuleCode*& pclModule, CXError* pclErreur) {
  if (!pstBloc) return kCodeAbsent;
  pclModule = pstBloc->pclModule.load(std::memory_order_acquire);
  if (!pclModule) [[unlikely]] {
    // Relies on kCodeTrouve being 0: any other answer leaves at once.
    if (const ReponseCode eReponse = ePremierModule(*pstBloc, pclErreur)) return eReponse;
    pclModule = pstBloc->pclModule;
  }
  return pclModule->bVide() ? kCodeAbsent : kCodeTrouve;
}

bool bAvant(const STBlocCode* pstBloc, const SCleCode& stCle) {
  return pstBloc->stCle < stCle;
}

}  // namespace

ReponseCode nGetCodeElement(STBlocCode* pstBloc, CModuleCode** ppclModule, CXError* pclErreur) {
  const ReponseCode eReponse = eModuleBloc(pstBloc, *ppclModule, pclErreur);
  // For an empty module eModuleBloc has set the pointer although it answers kCodeAbsent; it is
  // cleared below, so a non-null result always carries a reference.
  if (eReponse == kCodeTrouve) {
    (*ppclModule)->AddRef();
  } else {
    *ppclModule = nullptr;
  }
  return eReponse;
}

ReponseCode nCreeContexteExecution(STBlocCode* pstBloc, CContexteExecution** ppclContexte,
                                   CXError* pclErreur) {
  // Stays unset when the block is null, so it is read only after kCodeTrouve.
  CModuleCode* pclModule;
  const ReponseCode eReponse = eModuleBloc(pstBloc, pclModule, pclErreur);
  *ppclContexte = eReponse == kCodeTrouve ? new (std::nothrow) CContexteExecution(*pclModule) : nullptr;
  return eReponse;
}

void LibereBlocsMorts() {
  // Modules go before the records, because each was built with the address of its block.
  LibereModulesEcartes();
  while (gpstMorts) delete std::exchange(gpstMorts, gpstMorts->pstMort);
}

size_t CCacheCode::RegleNom::operator()(const char* pszNom) const {
  // Has to fold case as the comparison below does, or equal names would land in different buckets.
  return nHacheTexteReplie(pszNom);
}
bool CCacheCode::RegleNom::operator()(const char* a, const char* b) const {
  return nCompareSzSansCasse(a, b) == 0;
}

CCacheCode::~CCacheCode() {
  const VerrouPartage verrou(gclVerrou);
  // The records outlive the cache in the list of the dead; only their links to its sources and
  // globals are cut.
  Enterre([](const STBlocCode&) { return true; });
}

CCacheCode::TableNoms::node_type CCacheCode::ExtraitNom(const STBlocCode& stBloc) {
  // Several blocks may share a name, so the entry is picked by address. The block must be in the
  // table, and its name must still be the one it was entered under.
  const auto [premier, fin] = m_tabNoms.equal_range(stBloc.szNomElement.psz());
  return m_tabNoms.extract(
      std::find_if(premier, fin, [&](const auto& nom) { return nom.second == &stBloc; }));
}

template <class Condition>
void CCacheCode::Enterre(Condition bConvient) {
  STCacheRecent::PerimeTous();
  std::erase_if(m_tabBlocs, [&](STBlocCode* pstBloc) {
    if (!bConvient(*pstBloc)) return false;
    ExtraitNom(*pstBloc);
    pstBloc->nDrapeaux |= kBlocMort;
    pstBloc->pstSource = nullptr;
    pstBloc->pclGlobales = nullptr;
    // Pushes the record on the front of the dead list. erase_if then drops just the pointer from
    // the vector, not the record.
    pstBloc->pstMort = std::exchange(gpstMorts, pstBloc);
    EcarteModule(*pstBloc);
    return true;
  });
}

void CCacheCode::Range(std::vector<std::unique_ptr<STBlocCode>> tabBlocs) {
  TableNoms tabNoms;
  for (const auto& pstBloc : tabBlocs) tabNoms.emplace(pstBloc->szNomElement.psz(), pstBloc.get());
  // What needs memory comes first: the name nodes are already built and both tables grow here. If
  // that fails, tabBlocs still owns the new blocks and the cache holds none of them.
  m_tabNoms.reserve(m_tabNoms.size() + tabNoms.size());
  m_tabBlocs.reserve(m_tabBlocs.size() + tabBlocs.size());
  m_tabNoms.merge(tabNoms);
  const size_t nAnciens = m_tabBlocs.size();
  for (auto& pstBloc : tabBlocs) m_tabBlocs.push_back(pstBloc.release());
  const auto Cle = [](const STBlocCode* pstBloc) -> const SCleCode& { return pstBloc->stCle; };
  // Only the new tail is sorted, then merged with the sorted front: 2 5 9 | 7 3 becomes 2 5 9 | 3
  // 7, then 2 3 5 7 9. Both steps are stable, so of equal keys the older block stays first and is
  // the one pstChercheBloc finds.
  std::ranges::stable_sort(m_tabBlocs.begin() + nAnciens, m_tabBlocs.end(), {}, Cle);
  std::ranges::inplace_merge(m_tabBlocs, m_tabBlocs.begin() + nAnciens, {}, Cle);
}

/// The block keeps its address and gets other content.
void CCacheCode::RemplaceFiche(STBlocCode& stBloc, SFicheBloc&& stFiche) {
  // Taken out while the old name is still in place, since the search goes by it.
  auto nom = ExtraitNom(stBloc);
  EcarteModule(stBloc);
  // Replaces only what a code file tells. Timer, redirection and globals belong to STBlocCode and
  // stay.
  static_cast<SFicheBloc&>(stBloc) = std::move(stFiche);
  // The key pointed into the former name, so it must be set anew before the node is hashed again.
  nom.key() = stBloc.szNomElement.psz();
  m_tabNoms.insert(std::move(nom));
}

int32_t CCacheCode::nInstalle(std::unique_ptr<SSourceCode> pstSource,
                              std::vector<std::unique_ptr<STBlocCode>> tabBlocs, bool bRemplace) {
  const VerrouPartage verrou(gclVerrou);
  // Searches from the back for a freed number. A slot that stays null after a failure further down
  // counts as free too.
  auto numero = std::find(m_tabSources.rbegin(), m_tabSources.rend(), nullptr);
  if (numero == m_tabSources.rend()) {
    m_tabSources.emplace_back();
    // emplace_back may move the vector, so the iterator is fetched again.
    numero = m_tabSources.rbegin();
  }
  const auto premierConnu =
      !bRemplace ? tabBlocs.end() : std::ranges::partition(tabBlocs, [&](auto& pstBloc) {
                                      return !pstChercheBloc(pstBloc->stCle);
                                    }).begin();
  std::vector<std::unique_ptr<STBlocCode>> tabConnus(std::make_move_iterator(premierConnu),
                                                     std::make_move_iterator(tabBlocs.end()));
  // The moved blocks left null pointers behind, which Range would dereference.
  tabBlocs.erase(premierConnu, tabBlocs.end());
  Range(std::move(tabBlocs));
  for (const auto& pstBloc : tabConnus) {
    STBlocCode& stAncien = *pstChercheBloc(pstBloc->stCle);
    const CModuleCode* const pclModule = stAncien.pclModule;
    // A block whose module is in use keeps its record and code; the new record is dropped with
    // tabConnus.
    if (!pclModule || !pclModule->nUtilisations()) RemplaceFiche(stAncien, std::move(*pstBloc));
  }
  *numero = std::move(pstSource);
  // Turns the reverse position into an index: with 5 slots the last one gives 5 - 0 - 1 = 4.
  return m_tabSources.rend() - numero - 1;
}

bool CCacheCode::bFichierLibre(int32_t nFichier, Gardiens tabGardiens) const {
  const VerrouPartage verrou(gclVerrou);
  if (nFichier < 0 || static_cast<size_t>(nFichier) >= m_tabSources.size()) return false;
  const SSourceCode* const pstSource = m_tabSources[nFichier].get();
  // Uses by the guardians themselves don't count as running. A module with 1 use that is listed
  // once is free (1 > 1 fails); with 2 uses it is not.
  return pstSource && std::ranges::none_of(m_tabBlocs, [=](const STBlocCode* pstBloc) {
           const CModuleCode* const pclModule = pstBloc->pclModule;
           return pstBloc->pstSource == pstSource && pclModule &&
                  pclModule->nUtilisations() > std::ranges::count(tabGardiens, pclModule);
         });
}

bool CCacheCode::bRetireFichierCode(int32_t nFichier, Gardiens tabGardiens) {
  const VerrouPartage verrou(gclVerrou);
  if (!bFichierLibre(nFichier, tabGardiens)) return false;
  const SSourceCode* const pstSource = m_tabSources[nFichier].get();
  // Before the source is deleted, because the blocks are matched by its address and still point to
  // it.
  Enterre([&](const STBlocCode& stBloc) { return stBloc.pstSource == pstSource; });
  // The slot stays as null, so the numbers of other files don't shift and nInstalle can give this
  // one out again.
  m_tabSources[nFichier].reset();
  return true;
}

void CCacheCode::OublieGlobales(const CTableVariables& globales) {
  const VerrouPartage verrou(gclVerrou);
  for (STBlocCode* const pstBloc : m_tabBlocs) {
    if (pstBloc->pclGlobales == &globales) pstBloc->pclGlobales = nullptr;
  }
}

void CCacheCode::SetIndependant(int32_t nFichier, bool bIndependant) {
  const VerrouPartage verrou(gclVerrou);
  for (STBlocCode* const pstBloc : m_tabBlocs) {
    // nFichier must be a number that nInstalle gave out; it indexes the table directly.
    if (pstBloc->pstSource != m_tabSources[nFichier].get()) continue;
    if (bIndependant) {
      pstBloc->nDrapeaux |= kBlocIndependant;
    } else {
      pstBloc->nDrapeaux &= ~kBlocIndependant;
    }
  }
}

STBlocCode* CCacheCode::pstChercheBloc(const SCleCode& stCle) const {
  const VerrouPartage verrou(gclVerrou);
  // Works only while the vector is sorted by key, which Range ensures.
  const auto place = std::lower_bound(m_tabBlocs.begin(), m_tabBlocs.end(), stCle, bAvant);
  return place != m_tabBlocs.end() && (*place)->stCle == stCle ? *place : nullptr;
}

STBlocCode* CCacheCode::pstChercheBlocNom(const char* pszConteneur, uint32_t nCode) const {
  const VerrouPartage verrou(gclVerrou);
  const auto trouve = std::ranges::find_if(m_tabBlocs, [&](const STBlocCode* pstBloc) {
    // An independent block counts as having no container: it is found with an empty name, not with
    // its own.
    const char* const pszNom = pstBloc->nDrapeaux & kBlocIndependant ? "" : pstBloc->szNomConteneur.psz();
    return pstBloc->stCle.nCode == nCode && nCompareSzSansCasse(pszNom, pszConteneur) == 0;
  });
  return trouve == m_tabBlocs.end() ? nullptr : *trouve;
}

STBlocCode* CCacheCode::pstChercheBlocQualifie(const char* pszElement, const char* pszNomQualifie) const {
  const std::string_view qualifie = pszNomQualifie;
  // How much of the qualified name the container of a block is; -1 when it does not begin it.
  const auto nCommun = [&](const STBlocCode& stBloc) -> int32_t {
    const std::string_view conteneur = stBloc.szNomConteneur.Vue();
    const size_t n = conteneur.size();
    if (n == 0) return 0;
    // The point keeps a container from matching half a name. For "A.B.C", "A.B" gives 3 and "A"
    // gives 1, but "A." followed by another name, or "AB", gives -1.
    if ((n == qualifie.size() || (n < qualifie.size() && qualifie[n] == '.')) &&
        nCompareSzSansCasse(conteneur.data(), std::string(qualifie.substr(0, n)).c_str()) == 0) {
      return n;
    }
    return stBloc.pstSource->nGenreElement == kGenreCollection ? 0 : -1;
  };

  const VerrouPartage verrou(gclVerrou);
  STBlocCode* pstMeilleur = nullptr;
  int32_t nMeilleur = -1;
  const auto [premier, fin] = m_tabNoms.equal_range(pszElement);
  for (auto nom = premier; nom != fin; ++nom) {
    STBlocCode* const pstBloc = nom->second;
    const int32_t n = nCommun(*pstBloc);
    // The longer match wins, and between equal ones the higher key. The first candidate always
    // passes, as n is at least 0 and nMeilleur is -1, so pstMeilleur isn't read while null.
    if (n < 0 || n < nMeilleur || (n == nMeilleur && !(pstMeilleur->stCle < pstBloc->stCle))) continue;
    pstMeilleur = pstBloc;
    nMeilleur = n;
  }
  return pstMeilleur;
}

STBlocCode* CCacheCode::pstAjouteCodeDynamique(const char* pszElement, const char* pszConteneur,
                                               std::span<const uint8_t> image, const SCleCode* pstCle,
                                               CXError* pclErreur) {
  const VerrouPartage verrou(gclVerrou);
  auto pstBloc = std::make_unique<STBlocCode>();
  pstBloc->stCle = pstCle ? *pstCle : SCleCode{m_nProchainDynamique, 0};
  pstBloc->nDrapeaux = kBlocDynamique;
  pstBloc->szNomElement.Affecte(pszElement);
  pstBloc->szNomConteneur.Affecte(pszConteneur);
  pstBloc->pstSource = &m_stDynamique;
  // The block is still in no table here, so a refused image leaves nothing behind and uses up no
  // number.
  if (!bRemplaceCode(*pstBloc, image, pclErreur)) return nullptr;
  if (!pstCle) ++m_nProchainDynamique;
  STBlocCode* const pstNouveau = pstBloc.get();
  std::vector<std::unique_ptr<STBlocCode>> tabBlocs;
  tabBlocs.push_back(std::move(pstBloc));
  Range(std::move(tabBlocs));
  return pstNouveau;
}

bool CCacheCode::bRemplaceCode(STBlocCode& stBloc, std::span<const uint8_t> image, CXError* pclErreur) {
  const VerrouPartage verrou(gclVerrou);
  PModule pclModule = pclCopieModule(stBloc, image, pclErreur);
  if (!pclModule) return false;
  // Must happen while the block still holds the former module, whose breakpoints are read.
  if (const CModuleCode* const pclAncien = stBloc.pclModule) pclModule->ReprendArrets(*pclAncien);
  AppliqueArrets(*pclModule);
  // Until the new module is stored the pointer is null; a thread that asks meanwhile waits for the
  // lock in ePremierModule and then finds it.
  EcarteModule(stBloc);
  stBloc.nOctets = pclModule->bVide() ? 0 : image.size();
  stBloc.pclModule = pclModule.release();
  return true;
}

void CCacheCode::RetireBloc(STBlocCode& stBloc) {
  const VerrouPartage verrou(gclVerrou);
  Enterre([&](const STBlocCode& stAutre) { return &stAutre == &stBloc; });
}

int32_t CCacheCode::nPoseArret(const SCleCode& stCle, uint16_t wLigne, uint32_t nMasque, uint32_t nMot) {
  const STBlocCode* const pstBloc = pstChercheBloc(stCle);
  if (CModuleCode* const pclModule = pstBloc ? pstBloc->pclModule.load() : nullptr) {
    return pclModule->nPoseArret(wLigne, nMasque, nMot);
  }
  // Drops an entry with the same key, line and mask, so asking twice keeps one, with the latest
  // nMot.
  EnleveArret(stCle, wLigne, nMasque);
  m_tabArrets.push_back({stCle, wLigne, nMasque, nMot});
  // Without the code the real line can't be known yet, so the one asked for is answered.
  return wLigne;
}

void CCacheCode::EnleveArret(const SCleCode& stCle, uint16_t wLigne, uint32_t nMasque) {
  const STBlocCode* const pstBloc = pstChercheBloc(stCle);
  if (CModuleCode* const pclModule = pstBloc ? pstBloc->pclModule.load() : nullptr) {
    pclModule->EnleveArretLigne(wLigne, nMasque);
  }
  std::erase_if(m_tabArrets, [&](const SArret& stArret) {
    return stArret.stCle == stCle && stArret.wLigne == wLigne && stArret.nMasque == nMasque;
  });
}

void CCacheCode::EnleveArrets(uint32_t nMasque) {
  for (const STBlocCode* const pstBloc : m_tabBlocs) {
    if (CModuleCode* const pclModule = pstBloc->pclModule) pclModule->EnleveArrets(nMasque);
  }
  // Clears the bits and drops entries left without one: mask 3 less 1 stays as 2, and less 2 as
  // well goes.
  std::erase_if(m_tabArrets, [&](SArret& stArret) { return !(stArret.nMasque &= ~nMasque); });
}

void CCacheCode::AppliqueArrets(CModuleCode& module) {
  std::erase_if(m_tabArrets, [&](const SArret& stArret) {
    if (stArret.stCle != module.pstBloc()->stCle) return false;
    module.nPoseArret(stArret.wLigne, stArret.nMasque, stArret.nMot);
    return true;
  });
}

EtatBloc CCacheCode::eEtatBloc(const SCleCode& stCle, const CVM& vm, uint16_t& wLigne, CXError* pclErreur) {
  STBlocCode* const pstBloc = pstChercheBloc(stCle);
  if (!pstBloc) return kBlocInconnu;
  CModuleCode* pclModule;
  // Asking may load the module. Code that can't be read counts as at rest, with the reason in
  // pclErreur.
  if (eModuleBloc(pstBloc, pclModule, pclErreur) != kCodeTrouve || !pclModule->nUtilisations()) {
    return kBlocAuRepos;
  }
  CContexteExecution* const pclContexte =
      pclModule->nUtilisations() == 1 ? pclChercheContexte(vm, *pclModule) : nullptr;
  if (!pclContexte) return kBlocAutre;
  wLigne = pclContexte->nGetLigneCourante(true);
  return kBlocDansUnContexte;
}

void CCacheCode::EffaceMarques(uint32_t nMarques) {
  for (const STBlocCode* const pstBloc : m_tabBlocs) {
    if (CModuleCode* const pclModule = pstBloc->pclModule) pclModule->m_nMarques &= ~nMarques;
  }
}
