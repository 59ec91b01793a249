// Protected blocks, and where errors and exceptions send a frame.

#include <memory>

#include "interpreter/InfoErreur.h"
#include "interpreter/Traitement.h"
#include "interpreter/VM.h"
#include "project/code/ContexteExecution.h"

namespace {
constexpr uint32_t kGenreProcedure = 29;
}  // namespace

bool CContexteExecution::SauveBlocCourant(uint32_t nPositionReprise, uint32_t nProfondeurPile,
                                          bool bRapport) {
  if (nPositionReprise >= m_pclModule->nTailleCode()) return false;
  SReprise& stReprise = m_tabReprises[2];
  m_stBloc.stReprise = stReprise;
  m_tabBlocs.push_back(m_stBloc);
  m_stBloc = {static_cast<uint32_t>(m_tabSauvegardes.size()), nProfondeurPile, {}};
  stReprise = {m_pDebutCode + nPositionReprise, bRapport};
  return true;
}

uint32_t CContexteExecution::nRestaureBlocCourant() {
  const uint32_t nProfondeurPile = m_stBloc.nProfondeurPile;
  m_tabReprises[2] = {};
  if (!m_tabBlocs.empty()) {
    m_stBloc = m_tabBlocs.back();
    m_tabBlocs.pop_back();
    m_tabReprises[2] = m_stBloc.stReprise;
  }
  return nProfondeurPile;
}

void CContexteExecution::VaAuPremierTraitement(MarqueSortie eSortie) {
  const uint32_t nFin = m_pclModule->nTraitement(0);
  m_pPosition = m_pDebutCode + (nFin ? nFin : m_pclModule->nTailleCode() - 1);
  const STDescripteurTraitement* const pst = eSortie == kRenvoieApresErreur      ? m_pstTraitementsErreur
                                             : eSortie == kRenvoieApresException ? m_pstTraitementsException
                                                                                 : nullptr;
  const bool bRenvoie = eSortie >= kRenvoieApresErreur;
  m_eSortie = bRenvoie && !(pst && pst->pclValeur) ? kSortieNormale : eSortie;
}

bool CContexteExecution::bVaAuDeuxiemeTraitement() {
  const uint32_t nPosition = m_pclModule->nTraitement(1);
  if (nPosition) m_pPosition = m_pDebutCode + nPosition;
  return nPosition != 0;
}

bool CContexteExecution::bVaAuTroisiemeTraitement() {
  const uint32_t nPosition = m_pclModule->nTraitement(2);
  if (nPosition) m_pPosition = m_pDebutCode + nPosition;
  return nPosition != 0;
}

void CContexteExecution::NoteInfo(const SReprise& stReprise) {
  if (!stReprise.bRapport) return;
  auto pstInfo = std::make_unique<stInfoErreur>();
  RemplitInfoNiveau3(*pstInfo, *m_pclVM, true, m_pclVM->m_clErreur);
  delete std::exchange(m_pclVM->m_pstInfoErreur, pstInfo.release());
}

uint32_t CContexteExecution::nReprendApresErreur() {
  for (const uint32_t nRang : {2, 1}) {
    const SReprise stReprise = std::exchange(m_tabReprises[nRang], {});
    if (!stReprise.pPosition) continue;
    NoteInfo(stReprise);
    m_pPosition = stReprise.pPosition;
    return nRang == 2 ? 0x8102 : 0x8103;
  }
  if (m_pclModule->stCle().nGenre() != kGenreProcedure) return 0;
  VaAuPremierTraitement(kSortieNormale);
  return 0x8104;
}

bool CContexteExecution::bNoteInfoErreur() {
  if (!m_tabReprises[0].pPosition) return false;
  NoteInfo(m_tabReprises[0]);
  return true;
}

bool CContexteExecution::bVaALigne(uint16_t wLigne) {
  const uint32_t nPosition = m_pclModule->nGetPositionLigne(wLigne);
  if (nPosition >= m_pclModule->nTailleCode()) return false;
  m_pPosition = m_pDebutCode + nPosition;
  return true;
}
