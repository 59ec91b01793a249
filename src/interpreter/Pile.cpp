#include "instructions/Instruction.h"
#include "interpreter/VM.h"
#include "platform/memory.h"

// Each machine reserves the address space of its stack at once and takes memory as the stack grows: cells
// never move.
namespace {

constexpr uint32_t kReserve = 50;  // cells between the limit and the end of the committed part
constexpr uint32_t kMarge = 3;     // cells below the base that one instruction can write

uint32_t nOctetsPage() {
  static const uint32_t nOctets = platform::page_size();
  return nOctets;
}
uint32_t nPagesRegion() {
  return 100000 / nOctetsPage() + 1;
}
uint32_t nCellulesPage() {
  return nOctetsPage() / sizeof(SValeurVM);
}

}  // namespace

// A page of empty cells lies below the base: damaged code can take more from the stack than there is, which
// is noticed after the instruction.
bool CVM::__bReservePile() {
  auto* const pRegion = static_cast<uint8_t*>(platform::reserve(size_t{nPagesRegion() + 1} * nOctetsPage()));
  if (!pRegion) return false;
  if (!platform::commit(pRegion, nOctetsPage())) {
    platform::release(pRegion);
    return false;
  }
  m_pBase = reinterpret_cast<SValeurVM*>(pRegion + nOctetsPage());
  m_nPagesRestantes = nPagesRegion();
  if (__nAgranditPile(1)) return false;
  m_stEtat.pSommet = m_pBase;
  return true;
}

void CVM::LiberePile() {
  if (m_pBase) platform::release(reinterpret_cast<uint8_t*>(m_pBase) - nOctetsPage());
}

void CVM::RemonteAuPlancher() {
  for (uint32_t i = 1; i <= kMarge; ++i) m_pBase[-int32_t(i)].Libere(this);
  while (pSommet() < Contexte().m_pPlancher) {
    SValeurVM valeur;
    SValeurVM::Deplace(valeur, *pSommet());
    ++m_stEtat.pSommet;
    valeur.Libere(this);
  }
}

void RefusePileVide(CVM& vm) {
  vm.RemonteAuPlancher();
  if (vm.bMarche()) RefuseCode(vm);
}

int32_t CVM::__nAgranditPile(uint32_t nPages) {
  const uint32_t nDebut = (nPagesRegion() - m_nPagesRestantes) * nOctetsPage();
  if (nPages > m_nPagesRestantes ||
      !platform::commit(reinterpret_cast<uint8_t*>(m_pBase) + nDebut, size_t{nPages} * nOctetsPage())) {
    return 1;
  }
  m_nPagesRestantes -= nPages;
  m_pLimite = m_pBase + (nDebut + nPages * nOctetsPage()) / sizeof(SValeurVM) - kReserve;
  return 0;
}

int32_t CVM::__nReserveCellules(uint32_t nCellules) {
  const int32_t nPlace = m_pLimite - pSommet();
  if (nPlace > 0 && static_cast<uint32_t>(nPlace) > nCellules) return 0;
  const uint64_t nManque = uint64_t{nCellules} + (nPlace < 0 ? -nPlace : 0) - (nPlace > 0 ? nPlace : 0);
  const uint64_t nPages = nManque / nCellulesPage() + 1;
  if (nPages <= m_nPagesRestantes && __nAgranditPile(static_cast<uint32_t>(nPages)) == 0) return 0;
  m_clErreur.SetErreur(1058);
  m_clErreur.AjouteInfoDev("%1, %2!d!", "vm", __LINE__);
  return 1;
}

void CVM::EmpileReference(CElement* pclElement) {
  SValeurVM& cellule = *pSommet();
  cellule.SetContenu(pclElement);
  cellule.SetTypeScalaire(zqReferenceElement);
  cellule.nLiberation = 1;
  Empile();
}

void CVM::PileAtteinte() {
  if (m_pBase && __nAgranditPile(1) == 0) return;
  // Errors are dropped while a thread is on its way to a handler; damaged code could push for ever.
  if (pSommet() > m_pLimite + kReserve / 2) return SetEtatExecution(kArret);
  m_clErreur.SetErreur(1058);
  m_clErreur.AjouteInfoDev("%1, %2!d!", "vm", __LINE__);
  static_cast<void>(__bTraiteErreur(m_clErreur));
}

Position SuitePileAtteinte(CVM& vm, Position p) {
  vm.SetPosition(p);
  vm.PileAtteinte();
  return vm.pPosition();
}
