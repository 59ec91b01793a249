#include "project/code/ContexteExecution.h"

#include <algorithm>

#include "elements/Element.h"
#include "foundation/Operations.h"
#include "foundation/strings/locale/Comparaison.h"
#include "interpreter/InfoErreur.h"
#include "interpreter/Traitement.h"
#include "interpreter/VM.h"
#include "project/code/CacheCode.h"

CContexteExecution::CContexteExecution(CModuleCode& module)
    : m_pPosition(module.pCode()),
      m_pDebutCode(module.pCode()),
      m_pclModule(&module),
      m_bOption(gnMasqueAutomatismes != 0) {
  module.AddRef();
}

CContexteExecution::~CContexteExecution() {
  for (STDescripteurTraitement* pst : {m_pstTraitementsErreur, m_pstTraitementsException}) {
    while (pst) delete std::exchange(pst, pst->pstSuivant);
  }
  for (const SNom& nom : m_tabNoms) nom.pclElement->Release();
  for (CElement* const pclElement : m_tabReferencesExternes) {
    if (pclElement) pclElement->Release();
  }
  LibereLocales(m_pclVM);
  if (m_stObjet.nGenre != GR_AUCUNE) nLibereReference(m_stObjet);
  m_pclModule->Release();
}

void CContexteExecution::Detruit(uint32_t nDrapeaux) {
  DetruitObjet(this, nDrapeaux);
}

int64_t CContexteExecution::i64GetIdentifiantObjet() {
  return m_pclModule->stCle().nObjet;
}
const SCleCode* CContexteExecution::pGetIdentite() {
  return &m_pclModule->stCle();
}
const char* CContexteExecution::pszGetNomElement() {
  return m_pclModule->pszNomElement();
}
const char* CContexteExecution::pszGetNomComplet() {
  return m_pclModule->pszNomComplet();
}
uint32_t CContexteExecution::nGetAttribut() {
  return m_pclModule->nAttribut();
}
const char* CContexteExecution::pszGetNomModule() {
  return m_pclModule->pszNomModuleCourt();
}
uint32_t CContexteExecution::nGetIdentifiantCode() {
  return m_pclModule->stCle().nCode;
}

uint16_t CContexteExecution::nGetLigneCourante(int32_t bAvant) {
  const uint32_t nPosition = m_pPosition - m_pDebutCode;
  if (nPosition + 1 >= m_pclModule->nTailleCode()) return 0xFFFF;
  return m_pclModule->nGetLigne(nPosition - (bAvant && nPosition));
}

uint32_t CContexteExecution::nGetInfo(uint32_t nDemande) {
  const auto nAdresse = [](const void* p) { return reinterpret_cast<uint32_t>(p); };
  switch (nDemande) {
    case 1:
      return nAdresse(pszGetNomElement());
    case 2:
      return nAdresse(m_pclModule->pszNomAffiche());
    case 3:
      return nGetLigneCourante(true);
    case 4:
      return nAdresse(pszGetNomComplet());
    case 5:
      return nGetAttribut();
    case 6:
      return nGetIdentifiantCode();
    case 7:
      return nAdresse(pGetIdentite());
    default:
      return 0;
  }
}

bool CContexteExecution::bDepileSauvegarde(stParcours& parcours) {
  if (m_tabSauvegardes.empty()) return false;
  parcours = m_tabSauvegardes.back();
  m_tabSauvegardes.pop_back();
  return !m_tabSauvegardes.empty();
}

stParcours* CContexteExecution::pstSauvegarde(uint32_t nNiveau) {
  return nNiveau < m_tabSauvegardes.size() ? &m_tabSauvegardes.end()[-1 - int32_t(nNiveau)] : nullptr;
}

CElement* CContexteExecution::pclChercheCacheNom(const char* pszNom, uint32_t nCle) {
  const auto trouve = std::ranges::find_if(m_tabNoms, [&](const SNom& nom) {
    return nom.nCle == nCle && nCompareSzSansCasse(nom.szNom.psz(), pszNom) == 0;
  });
  if (trouve == m_tabNoms.end()) return nullptr;
  std::rotate(m_tabNoms.begin(), trouve, trouve + 1);
  m_tabNoms.front().pclElement->AddRef();
  return m_tabNoms.front().pclElement;
}

void CContexteExecution::AjouteCacheNom(const char* pszNom, uint32_t nCle, CElement* pclElement) {
  constexpr size_t kMaximum = 10;
  const int32_t nGenre = pclElement->eGetGenreElement();
  if (nGenre == GE_PROPRIETE_CHAMP || nGenre == GE_PROPRIETE_PAGE) return;
  pclElement->AddRef();
  CElement* pclDernier = nullptr;
  if (m_tabNoms.size() == kMaximum) {
    pclDernier = m_tabNoms.back().pclElement;
    m_tabNoms.pop_back();
  }
  m_tabNoms.insert(m_tabNoms.begin(), {CXSz(pszNom), nCle, pclElement});
  if (pclDernier) pclDernier->Release();
}

CContexteExecution* pclChercheContexte(const CVM& vm, const CModuleCode& module) {
  for (const SEtatContexte* pst = &vm.m_stEtat; pst; pst = pst->pstSauve) {
    if (pst->pclContexte && &pst->pclContexte->Module() == &module) return pst->pclContexte;
  }
  return nullptr;
}
