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

struct CTableVariables::IndexNoms {
  std::unordered_map<std::string, uint32_t> tabPlaces;  // by folded name
};

CTableVariables::CTableVariables() = default;
CTableVariables::~CTableVariables() {
  LibereLocales(nullptr);
}

bool CTableVariables::bAlloueBloc(const STListeDescripteurs& stListe, CVM& vm, uint32_t nSupplements) {
  const uint32_t nPlaces = stListe.nNombre + nSupplements;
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
  m_nLocales = nPlaces;
  m_nDonnees = nDonnees;
  m_nDonneesPrises = stListe.nTaillePlacees;
  m_pstListe = &stListe;
  m_eEtat = kEnCours;
  return true;
}

bool CTableVariables::bAlloue(const STListeDescripteurs& stListe, CVM& vm, uint32_t nSupplements) {
  m_pclPool = gbGardeBlocs ? &vm.m_clPoolLocales : nullptr;
  return bAlloueBloc(stListe, vm, nSupplements);
}

bool CTableVariables::bAlloueGlobales(CModuleCode& module, CVM& vm) {
  if (!bAlloueBloc(module.stGlobales(), vm, 0)) return false;
  m_pclModule = &module;
  module.AddRef();
  return true;
}

void* CTableVariables::pAlloueDonnees(uint32_t nOctets) {
  const uint32_t nArrondi = (nOctets + 3) & ~3u;
  if (nOctets > m_nDonnees || nArrondi > m_nDonnees - m_nDonneesPrises) return nullptr;
  return pDonnees() + std::exchange(m_nDonneesPrises, m_nDonneesPrises + nArrondi);
}

CElement* CTableVariables::pclRemplaceLocale(uint32_t nPlace, CElement* pclElement) {
  CElement* const pclAncien = pclLocale(nPlace);
  SPlace& stPlace = m_tabPlaces[nPlace];
  stPlace.pclElement = pclElement;
  stPlace.pStockage = pclElement ? pclElement->pGetStockage() : nullptr;
  stPlace.nTypeDirect = 0;
  return pclAncien;
}

void CTableVariables::LibereInstances(CVM& vm) {
  if (!m_bInstances) return;
  for (uint32_t i = 0; i < m_nLocales; ++i) {
    const SPlace& stPlace = m_tabPlaces[i];
    if (!stPlace.bPropre) continue;
    auto& variable = static_cast<CVariable&>(*stPlace.pclElement);
    if (variable.m_stType.wCodeNu() == zqInstance) variable.Libere(&vm);
  }
}

void CTableVariables::LibereLocales(CVM* pclVM) {
  if (m_eEtat == kVide) return;
  for (uint32_t i = 0; i < m_nLocales; ++i) {
    const SPlace stPlace = std::exchange(m_tabPlaces[i], {});
    if (stPlace.pclElement) {
      if (stPlace.bPropre) static_cast<CVariable*>(stPlace.pclElement)->Libere(pclVM);
      stPlace.pclElement->Release();
    } else if (stPlace.bContenu) {
      LibereStockage(pclVM, m_pstListe->ptab[i].stType, stPlace.pStockage);
    }
  }
  if (m_pclPool) {
    m_pclPool->Libere(m_tabPlaces);
  } else {
    free(m_tabPlaces);
  }
  m_tabPlaces = nullptr;
  m_nLocales = 0;
  m_eEtat = kVide;
  m_bInstances = false;
  m_wCurseur = 0;
  m_pclIndex.reset();
  if (m_pclModule) std::exchange(m_pclModule, nullptr)->Release();
}
