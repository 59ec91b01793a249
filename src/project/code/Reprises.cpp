// Protected blocks, and where errors and exceptions send a frame.

#include <memory>

#include "interpreter/VM.h"
#include "interpreter/errors/InfoErreur.h"
#include "interpreter/errors/Traitement.h"
#include "project/code/ContexteExecution.h"

namespace {
constexpr uint32_t kGenreProcedure = 29;
}  // namespace

// Opens a nested protected block. The innermost block keeps its resume point in tabReprises, and
// outer blocks wait in tabBlocs with theirs. The position must lie inside the code: 200 is refused
// when the code has 200 bytes.
bool CContexteExecution::SauveBlocCourant(uint32_t nPositionReprise, uint32_t nProfondeurPile,
                                          bool bRapport) {
  if (nPositionReprise >= m_pclModule->nTailleCode()) return false;
  SAnnexes& st = Annexes();
  SReprise& stReprise = st.tabReprises[kBlocProtege];
  // The outer resume point has to be stored in its block before the push, because the slot is
  // overwritten below.
  st.stBloc.stReprise = stReprise;
  st.tabBlocs.push_back(st.stBloc);
  // Notes how many saves exist now and how deep the stack is, so that a resume can get back to
  // this state.
  st.stBloc = {static_cast<uint32_t>(st.tabSauvegardes.size()), nProfondeurPile, {}};
  stReprise = {m_pDebutCode + nPositionReprise, bRapport};
  return true;
}

// Closes the innermost block and makes the next outer one current again. The depth returned is
// that of the closed block, so it is read before stBloc is replaced. Without an outer block, no
// protected resume point remains.
uint32_t CContexteExecution::nRestaureBlocCourant() {
  SAnnexes& st = Annexes();
  const uint32_t nProfondeurPile = st.stBloc.nProfondeurPile;
  st.tabReprises[kBlocProtege] = {};
  if (!st.tabBlocs.empty()) {
    st.stBloc = st.tabBlocs.back();
    st.tabBlocs.pop_back();
    st.tabReprises[kBlocProtege] = st.stBloc.stReprise;
  }
  return nProfondeurPile;
}

void CContexteExecution::VaAuPremierTraitement(MarqueSortie eSortie) {
  const uint32_t nFin = m_pclModule->nTraitement(0);
  // A module without an end section goes to the last byte of its code, which exists because the
  // code is never empty.
  m_pPosition = m_pDebutCode + (nFin ? nFin : m_pclModule->nTailleCode() - 1);
  const STDescripteurTraitement* const pst = eSortie == kRenvoieApresErreur      ? m_pstTraitementsErreur
                                             : eSortie == kRenvoieApresException ? m_pstTraitementsException
                                                                                 : nullptr;
  // The comparison relies on the order of MarqueSortie. A rethrowing exit is kept only if its
  // handler descriptor carries a value; otherwise the frame leaves normally.
  const bool bRenvoie = eSortie >= kRenvoieApresErreur;
  m_eSortie = bRenvoie && !(pst && pst->pclValeur) ? kSortieNormale : eSortie;
}

/// No loop of the procedure goes on there.
bool CContexteExecution::bVaAuCas(uint32_t nPosition) {
  if (!nPosition) return false;
  if (m_pstAnnexes) m_pstAnnexes->stRepris = {};
  m_pPosition = m_pDebutCode + nPosition;
  return true;
}

bool CContexteExecution::bVaAuDeuxiemeTraitement() {
  return bVaAuCas(m_pclModule->nTraitement(1));
}

bool CContexteExecution::bVaAuTroisiemeTraitement() {
  return bVaAuCas(m_pclModule->nTraitement(2));
}

void CContexteExecution::NoteInfo(const SReprise& stReprise) {
  if (!stReprise.bRapport) return;
  m_pclVM->m_pstInfoErreur = std::make_shared<stInfoErreur>();
  RemplitInfoNiveau3(*m_pclVM->m_pstInfoErreur, *m_pclVM, true, m_pclVM->m_clErreur);
}

// Tries the protected block, then the error case, then the end of a procedure. The result tells
// which one was taken; 0 means that this frame has no place to go on and its position is
// unchanged.
uint32_t CContexteExecution::nReprendApresErreur() {
  for (const RangReprise eRang : {kBlocProtege, kCasErreur}) {
    // The point is cleared as it is taken, so an error raised in the recovery code can't come back
    // to the same place.
    const SReprise stReprise = m_pstAnnexes ? std::exchange(Reprise(eRang), {}) : SReprise();
    if (!stReprise.pPosition) continue;
    NoteInfo(stReprise);
    // A position was found, so the annexes exist here. The error case has no block of its own; one
    // is made from its loop count and stack depth 0.
    m_pstAnnexes->stRepris = eRang == kBlocProtege ? m_pstAnnexes->stBloc : SBloc{stReprise.nBoucles, 0, {}};
    m_pPosition = stReprise.pPosition;
    return eRang == kBlocProtege ? 0x8102 : 0x8103;
  }
  if (m_pclModule->stCle().nGenre() != kGenreProcedure) return 0;
  VaAuPremierTraitement(kSortieNormale);
  return 0x8104;
}

// Unlike nReprendApresErreur, this leaves the resume point in place and does not move the frame.
bool CContexteExecution::bNoteInfoErreur() {
  if (!m_pstAnnexes || !Reprise(kCasException).pPosition) return false;
  NoteInfo(Reprise(kCasException));
  return true;
}

bool CContexteExecution::bVaALigne(uint16_t wLigne) {
  const uint32_t nPosition = m_pclModule->nGetPositionLigne(wLigne);
  // This also catches the ~0 that stands for no code from that line on.
  if (nPosition >= m_pclModule->nTailleCode()) return false;
  m_pPosition = m_pDebutCode + nPosition;
  return true;
}
