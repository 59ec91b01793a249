/*
 * Lays out the slots and values of a table in one zeroed block, finds variables by name and takes
 * everything down again. Allocation moves the state from kVide to kEnCours, the binding functions
 * fill the slots, TermineLiaison sets kLiee, and LibereLocales goes back to kVide. Values without
 * room in the block go to a chain of heap blocks that is freed along with it.
 */
#include "elements/TableVariables.h"

#include <cstdlib>
#include <cstring>
#include <string>
#include <unordered_map>
#include <utility>

#include "elements/Variable.h"
#include "foundation/Partage.h"
#include "foundation/strings/locale/Comparaison.h"
#include "foundation/strings/locale/Pliage.h"
#include "interpreter/VM.h"
#include "project/code/ModuleCode.h"
#include "values/storage/VieStockage.h"

namespace {

constexpr uint32_t kTailleSupplement = 20;

std::string NomReplie(const char* pszNom) {
  char szReplie[257];
  return {szReplie, size_t(nNormaliseSz(256, PL_ACCENTS, szReplie, sizeof szReplie, pszNom, true))};
}

}  // namespace

// Complete only in this file, so the constructor and destructor, which need it for the unique_ptr,
// are defined here too.
struct CTableVariables::IndexNoms : std::unordered_map<std::string, uint32_t> {};

CTableVariables::CTableVariables() = default;
CTableVariables::~CTableVariables() {
  LibereLocales(nullptr);
}

bool CTableVariables::bAlloueBloc(const STListeDescripteurs& stListe, CVM& vm, uint32_t nSupplements) {
  const uint32_t nPlaces = stListe.nNombre + nSupplements;
  // With 3 declared variables of 24 bytes together and 2 extra arguments there are 5 slots and 24
  // + 2 * 20 = 64 bytes of values.
  const uint64_t nDonnees = stListe.nTaille + uint64_t{nSupplements} * kTailleSupplement;
  const uint64_t nOctets = nPlaces * sizeof(SPlace) + nDonnees;
  void* pBloc = nullptr;
  if (nOctets <= INT32_MAX) pBloc = m_pclPool ? m_pclPool->pAlloue(nOctets) : malloc(nOctets);
  if (!pBloc) {
    vm.m_clErreur.SetErreur(1063);
    return false;
  }
  memset(pBloc, 0, nOctets);
  m_tabPlaces = static_cast<SPlace*>(pBloc);
  // pDonnees() counts these slots to find the values, so this has to be set before any value is
  // placed.
  m_nLocales = nPlaces;
  m_nDonnees = nDonnees;
  // Values with a fixed place lie below this mark; pAlloueDonnees hands out what is above it.
  m_nDonneesPrises = stListe.nTaillePlacees;
  m_pstListe = &stListe;
  m_eEtat = kEnCours;
  return true;
}

bool CTableVariables::bAlloue(const STListeDescripteurs& stListe, CVM& vm, uint32_t nSupplements) {
  m_pclPool = gbGardeBlocs && !m_bDurable ? &vm.m_clPoolLocales : nullptr;
  return bAlloueBloc(stListe, vm, nSupplements);
}

bool CTableVariables::bAlloueGlobales(CModuleCode& module, CVM& vm) {
  if (!bAlloueBloc(module.stGlobales(), vm, 0)) return false;
  m_pclModule = &module;
  // Taken only once the block exists, so a failure leaves nothing to give back. The table points
  // to the module's list until LibereLocales.
  module.AddRef();
  return true;
}

/// Zeros; null when memory is short.
void* CTableVariables::pAlloueDonnees(uint32_t nOctets) {
  // Rounds up to a multiple of 4: 6 becomes 8, and 8 stays 8.
  const uint32_t nArrondi = (nOctets + 3) & ~3u;
  if (nArrondi <= m_nDonnees - m_nDonneesPrises) {
    // The old mark is the offset of the value: with 24 bytes taken, a request for 6 gets offset 24
    // and the next one starts at 32.
    return pDonnees() + std::exchange(m_nDonneesPrises, m_nDonneesPrises + nArrondi);
  }
  // The value decides how much an untyped variable needs.
  auto** const ppBloc = static_cast<void**>(calloc(1, sizeof(void*) + nArrondi));
  // The head of the block links to the previous one and the value follows it; LibereLocales walks
  // this chain.
  if (!ppBloc) return nullptr;
  *ppBloc = std::exchange(m_pSupplements, ppBloc);
  return ppBloc + 1;
}

const STDescripteurVariable& CTableVariables::stDescripteur(uint32_t nPlace) const {
  // Static because variables keep a pointer to their descriptor. All slots behind the declared
  // ones share it.
  static const struct ArgumentSupplementaire : STDescripteurVariable {
    ArgumentSupplementaire() {
      stType.wCode = wType = kObjetVariant;
      nTaille = kTailleSupplement;
      nDrapeaux = DD_PAR_REFERENCE;
    }
  } stSupplement;
  if (nPlace >= m_pstListe->nNombre) return stSupplement;
  return m_pstListe->ptab[nPlace];
}

const STypeVM& CTableVariables::stType(uint32_t nPlace) const {
  CElement* const pclElement = m_tabPlaces[nPlace].pclElement;
  const STypeVM* const pstType = pclElement ? pclElement->pGetDescriptionType() : nullptr;
  return pstType ? *pstType : stDescripteur(nPlace).stType;
}

// kPropre stays as it was, so the element answered here must be put back before the table is
// released. Otherwise a foreign element would be treated as a variable of this table.
CElement* CTableVariables::pclRemplaceLocale(uint32_t nPlace, CElement* pclElement) {
  // Makes the variable if the slot held only a value, so that the caller gets something to put
  // back later.
  CElement* const pclAncien = pclLocale(nPlace);
  SPlace& stPlace = m_tabPlaces[nPlace];
  stPlace.pclElement = pclElement;
  stPlace.pStockage = pclElement ? pclElement->pGetStockage() : nullptr;
  stPlace.nTypeDirect = stPlace.nTypeEnPlace = 0;  // only its own element knows whether it can do without
  return pclAncien;
}

void CTableVariables::LibereInstances(CVM& vm) {
  for (uint32_t i = 0; i < m_nLocales; ++i) {
    const SPlace& stPlace = m_tabPlaces[i];
    if (!(stPlace.nDrapeaux & kPropre)) continue;
    auto& variable = static_cast<CVariable&>(*stPlace.pclElement);
    // The emptied variable stays in its slot; LibereLocales still drops the reference.
    if (variable.m_stType.wCodeNu() == zqInstance) variable.Libere(&vm);
  }
}

void CTableVariables::LibereLocales(CVM* pclVM) {
  if (m_eEtat == kVide) return;
  for (uint32_t i = 0; i < m_nLocales; ++i) {
    // The slot is emptied first, so code that runs during the release finds it unbound.
    const SPlace stPlace = std::exchange(m_tabPlaces[i], {});
    if (stPlace.pclElement) {
      // Others may still hold the variable after Release, but its storage is freed below, so the
      // value has to go now.
      if (stPlace.nDrapeaux & kPropre) static_cast<CVariable*>(stPlace.pclElement)->Libere(pclVM);
      stPlace.pclElement->Release();
    } else if (stPlace.nDrapeaux & kContenu) {
      // Only bLieSimple sets kContenu, and extra arguments never get there, so i is within the
      // declared list.
      LibereStockage(pclVM, m_pstListe->ptab[i].stType, stPlace.pStockage);
    }
  }
  if (m_pclPool) {
    m_pclPool->Libere(m_tabPlaces);
  } else {
    free(m_tabPlaces);
  }
  while (m_pSupplements) free(std::exchange(m_pSupplements, *static_cast<void**>(m_pSupplements)));
  m_tabPlaces = nullptr;
  m_nLocales = 0;
  m_eEtat = kVide;
  m_wCurseur = 0;
  m_pclIndex.reset();
  // Comes last because the slots above are released by the types in its descriptors.
  if (m_pclModule) std::exchange(m_pclModule, nullptr)->Release();
}

bool CTableVariables::bCopieDisposition(const CTableVariables& source, CVM& vm) {
  if (!source.m_nLocales) return true;
  if (!bAlloue(*source.m_pstListe, vm, source.m_nLocales - source.m_pstListe->nNombre)) return false;
  for (uint32_t i = 0; i < m_nLocales; ++i) {
    SPlace& stPlace = m_tabPlaces[i] = source.m_tabPlaces[i];
    // The copy points at the source's values and must not release them, so the source has to stay
    // laid out while the copy is in use.
    stPlace.nDrapeaux = (stPlace.nDrapeaux & ~(kPropre | kContenu)) | DV_STOCKAGE_EMPRUNTE;
    if (stPlace.pclElement) stPlace.pclElement->AddRef();
  }
  m_eEtat = kLiee;
  return true;
}

void CTableVariables::CreeIndexNoms() {
  m_pclIndex = std::make_unique<IndexNoms>();
  // The first of those with the same name counts.
  for (uint32_t i = 0; i < m_nLocales; ++i) m_pclIndex->emplace(NomReplie(stDescripteur(i).pszNom), i);
}

void CTableVariables::TermineLiaison() {
  m_eEtat = kLiee;
  if (m_pclIndex) CreeIndexNoms();
}

CElement* CTableVariables::pclChercheLocale(const char* pszNom) {
  if (!pszNom) pszNom = "";
  uint32_t nPlace = m_nLocales;
  if (m_pclIndex) {
    const auto trouve = m_pclIndex->find(NomReplie(pszNom));
    if (trouve != m_pclIndex->end()) nPlace = trouve->second;
  }
  // nPlace equal to m_nLocales means not found, so a miss in the index also ends up in this
  // search.
  for (uint32_t i = 0; i < m_nLocales && nPlace == m_nLocales; ++i) {
    if (nCompareSzSansCasse(stDescripteur(i).pszNom, pszNom) == 0) nPlace = i;
  }
  CElement* const pclElement = nPlace < m_nLocales ? pclLocale(nPlace) : nullptr;
  if (pclElement) pclElement->AddRef();
  return pclElement;
}

const char* CTableVariables::pszLocaleSuivante() {
  while (m_wCurseur < m_nLocales) {
    // The cursor belongs to the table, so two walks at once would disturb each other.
    const uint32_t nPlace = m_wCurseur++;
    const SPlace& stPlace = m_tabPlaces[nPlace];
    if (stPlace.pclElement || stPlace.pStockage) return stDescripteur(nPlace).pszNom;
  }
  m_wCurseur = 0;
  return nullptr;
}
