// Breakpoints of a module. A record stays once it is made; while its active mask is empty the code is its
// own.

#include <algorithm>

#include "project/code/ModuleCode.h"

namespace {
// Overwrites the first byte of an instruction; STPointArret::nOpcode keeps the byte that stood
// there.
constexpr uint8_t kOpcodeArret = 76;
}  // namespace

// Finds records with an empty active mask as well, so callers test nActifs before they treat a hit
// as a stop in force.
STPointArret* CModuleCode::pstChercheArret(uint32_t nPosition) {
  const auto trouve = std::ranges::find(m_tabArrets, nPosition, &STPointArret::nPosition);
  return trouve == m_tabArrets.end() ? nullptr : &*trouve;
}

void CModuleCode::SetOpcode(uint32_t nPosition, uint8_t nOpcode) {
  STPointArret* const pstArret = m_tabArrets.empty() ? nullptr : pstChercheArret(nPosition);
  // While the stop byte stands in the code, a new opcode goes to the saved copy: the stop stays,
  // and EnleveArret later puts back the newer opcode.
  if (pstArret && pstArret->nActifs) {
    pstArret->nOpcode = nOpcode;
  } else {
    m_pCode[nPosition] = nOpcode;
  }
}

int32_t CModuleCode::nPoseArret(uint16_t wLigne, uint32_t nMasque, uint32_t nMot) {
  const uint32_t nPosition = nGetPositionLigne(wLigne);
  if (nPosition >= m_nTailleCode) return -1;
  STPointArret* pstArret = pstChercheArret(nPosition);
  if (pstArret && pstArret->nActifs) {
    // Only the mask grows: saving the byte again would take kOpcodeArret for the instruction's own
    // opcode.
    pstArret->nActifs |= nMasque;
  } else {
    if (!pstArret) pstArret = &m_tabArrets.emplace_back();
    *pstArret = {nPosition, m_pCode[nPosition], nMot, nMasque, 0, 0};
    m_pCode[nPosition] = kOpcodeArret;
  }
  return nGetLigne(nPosition + 1);
}

int32_t CModuleCode::nPoseArretTemporaire(uint16_t wLigne, uint32_t nMasque) {
  const uint32_t nPosition = nGetPositionLigne(wLigne);
  if (nPosition >= m_nTailleCode) return -1;
  STPointArret* pstArret = pstChercheArret(nPosition);
  if (!pstArret || !pstArret->nActifs) {
    if (!pstArret) pstArret = &m_tabArrets.emplace_back();
    *pstArret = {nPosition, m_pCode[nPosition], 0, nMasque, nMasque, nMasque};
    m_pCode[nPosition] = kOpcodeArret;
  } else {
    pstArret->nEnAttente |= nMasque;
    // A mask that is already active keeps its lasting stop. With nActifs 1, mask 1 changes neither
    // field below, while mask 2 gives nActifs 3 and nUneFois 2.
    if (!(pstArret->nActifs & nMasque)) {
      pstArret->nActifs |= nMasque;
      pstArret->nUneFois |= nMasque;
    }
  }
  return nPosition;
}

void CModuleCode::EnleveArret(STPointArret& stArret, uint32_t nMasque) {
  // The saved opcode of an idle record may be outdated, since SetOpcode then writes to the code
  // itself; restoring it would undo that.
  if (!stArret.nActifs) return;
  stArret.nActifs &= ~nMasque;
  stArret.nEnAttente &= ~nMasque;
  stArret.nUneFois &= ~nMasque;
  if (!stArret.nActifs) m_pCode[stArret.nPosition] = stArret.nOpcode;
}

void CModuleCode::EnleveArretLigne(uint16_t wLigne, uint32_t nMasque) {
  if (STPointArret* const pstArret = pstChercheArret(nGetPositionLigne(wLigne)))
    EnleveArret(*pstArret, nMasque);
}

void CModuleCode::EnleveArrets(uint32_t nMasque) {
  for (STPointArret& stArret : m_tabArrets) EnleveArret(stArret, nMasque);
}

void CModuleCode::ArretAtteint(uint32_t nPosition, uint32_t nMasque) {
  STPointArret* const pstArret = pstChercheArret(nPosition);
  if (!pstArret || !pstArret->nActifs) return;
  pstArret->nEnAttente &= ~nMasque;
  if (pstArret->nUneFois & nMasque) EnleveArret(*pstArret, nMasque);
}

bool CModuleCode::bLitArret(uint32_t nPosition, uint32_t nMasque, STPointArret& stArret) {
  STPointArret* const pstArret = pstChercheArret(nPosition);
  if (!pstArret) return false;
  stArret = *pstArret;
  // The copy is taken first, so the caller still sees the masks from before a one-time stop is
  // removed.
  if (pstArret->nUneFois & nMasque) EnleveArret(*pstArret, nMasque);
  return true;
}

void CModuleCode::ReprendArrets(const CModuleCode& ancien) {
  for (const STPointArret& stArret : ancien.m_tabArrets) {
    // One that waits to be reached once belongs to a run of the former code.
    const uint32_t nMasque = stArret.nActifs & ~stArret.nUneFois;
    // Goes by line, because positions in the new code may differ. nActifs 3 with nUneFois 2
    // carries over 1.
    if (nMasque) nPoseArret(ancien.nGetLigne(stArret.nPosition), nMasque, stArret.nMot);
  }
}
