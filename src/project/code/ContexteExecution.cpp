/*
 * Keeps the state of one run of a module: the position in its code, the object it works on, saved
 * loops, and elements found by name or external reference. The frame holds a reference on its
 * module from construction to destruction, so code that is replaced meanwhile stays until the run
 * ends. The rarer tables sit in m_pstAnnexes, which may be null, and readers check for that.
 * pclChercheContexte finds the frame of a module among the states saved in a machine.
 */
#include "project/code/ContexteExecution.h"

#include <algorithm>

#include "elements/Element.h"
#include "foundation/Operations.h"
#include "foundation/strings/locale/Comparaison.h"
#include "interpreter/VM.h"
#include "interpreter/errors/InfoErreur.h"
#include "interpreter/errors/Traitement.h"
#include "project/code/CacheCode.h"

CContexteExecution::CContexteExecution(CModuleCode& module)
    : m_pPosition(module.pCode()),
      m_pDebutCode(module.pCode()),
      m_pclModule(&module),
      m_bOption(gnMasqueAutomatismes != 0) {
  m_bDurable = module.m_bContextesSimples;
  module.AddRef();
}

CContexteExecution::~CContexteExecution() {
  for (STDescripteurTraitement* pst : {m_pstTraitementsErreur, m_pstTraitementsException}) {
    while (pst) delete std::exchange(pst, pst->pstSuivant);
  }
  if (m_pstAnnexes) {
    for (const SNom& nom : m_pstAnnexes->tabNoms) nom.pclElement->Release();
    for (CElement* const pclElement : m_pstAnnexes->tabReferencesExternes) {
      // Places stay null until a reference is resolved, as ReferencesExternes creates them empty.
      if (pclElement) pclElement->Release();
    }
  }
  LibereLocales(m_pclVM);
  if (m_stObjet.nGenre != GR_AUCUNE) nLibereReference(m_stObjet);
  // Comes last, since this may be the reference that kept a replaced module alive.
  if (m_pclModule) m_pclModule->Release();
}

void CContexteExecution::Vide(CModuleCode& module) {
  while (module.m_pclContextes) {
    // The list head moves on before the frame is destroyed, so it never names a dead one.
    std::exchange(module.m_pclContextes, module.m_pclContextes->m_pclSuivant)->Detruit(1);
  }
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
  // At the last byte or beyond there is no line: with a size of 10, positions from 9 up give
  // 0xFFFF.
  if (nPosition + 1 >= m_pclModule->nTailleCode()) return 0xFFFF;
  // With bAvant the byte before counts, which belongs to the preceding instruction when the
  // position stands at the start of one. Position 0 stays 0 instead of wrapping.
  return m_pclModule->nGetLigne(nPosition - (bAvant && nPosition));
}

uint32_t CContexteExecution::nGetInfo(uint32_t nDemande) {
  // Compiles only where pointers have 32 bits; the answers for names and identity are addresses.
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
  if (!bBouclesOuvertes()) return false;
  parcours = m_pstAnnexes->tabSauvegardes.back();
  m_pstAnnexes->tabSauvegardes.pop_back();
  // Tells whether loops remain open after the removal, not whether parcours was filled.
  return bBouclesOuvertes();
}

stParcours* CContexteExecution::pstSauvegarde(uint32_t nNiveau) {
  if (!bBouclesOuvertes()) return nullptr;
  auto& tab = m_pstAnnexes->tabSauvegardes;
  // Level 0 is the innermost loop: of 3 saved ones, level 0 is index 2, level 2 is index 0, and
  // level 3 gives null.
  return nNiveau < tab.size() ? &tab.end()[-1 - int32_t(nNiveau)] : nullptr;
}

std::vector<CElement*>& CContexteExecution::ReferencesExternes() {
  auto& tab = Annexes().tabReferencesExternes;
  if (tab.empty()) tab.resize(m_pclModule->nReferencesExternes());
  return tab;
}

CElement* CContexteExecution::pclChercheCacheNom(const char* pszNom, uint32_t nCle) {
  if (!m_pstAnnexes) return nullptr;
  auto& tabNoms = m_pstAnnexes->tabNoms;
  const auto trouve = std::ranges::find_if(tabNoms, [&](const SNom& nom) {
    return nom.nCle == nCle && nCompareSzSansCasse(nom.szNom.psz(), pszNom) == 0;
  });
  if (trouve == tabNoms.end()) return nullptr;
  // Moves the hit to the front and keeps the order of the others, a b c becoming c a b, so the
  // back holds the entry unused for longest.
  std::rotate(tabNoms.begin(), trouve, trouve + 1);
  // This reference is the caller's; the cache keeps its own.
  tabNoms.front().pclElement->AddRef();
  return tabNoms.front().pclElement;
}

void CContexteExecution::AjouteCacheNom(const char* pszNom, uint32_t nCle, CElement* pclElement) {
  constexpr size_t kMaximum = 10;
  const int32_t nGenre = pclElement->eGetGenreElement();
  if (nGenre == GE_PROPRIETE_CHAMP || nGenre == GE_PROPRIETE_PAGE) return;
  pclElement->AddRef();
  auto& tabNoms = Annexes().tabNoms;
  CElement* pclDernier = nullptr;
  if (tabNoms.size() == kMaximum) {
    pclDernier = tabNoms.back().pclElement;
    tabNoms.pop_back();
  }
  tabNoms.insert(tabNoms.begin(), {CXSz(pszNom), nCle, pclElement});
  // Released only when the table is whole again, because this may destroy the element.
  if (pclDernier) pclDernier->Release();
}

CContexteExecution* pclChercheContexte(const CVM& vm, const CModuleCode& module) {
  // Runs from the current state to the older ones, so a module that is active several times gives
  // its most recent frame.
  for (const SEtatContexte* pst = &vm.m_stEtat; pst; pst = pst->pstSauve) {
    if (pst->pclContexte && &pst->pclContexte->Module() == &module) return pst->pclContexte;
  }
  return nullptr;
}
