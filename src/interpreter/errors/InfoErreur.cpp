// Where an error has happened: call stacks, and the reports that outlive it.

#include "interpreter/errors/InfoErreur.h"
#include "interpreter/VM.h"

#include <algorithm>
#include <string>

#include "foundation/errors/Messages.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "platform/clock.h"
#include "project/code/ContexteExecution.h"
#include "project/contexts/ContexteVM.h"

namespace {

constexpr uint16_t kSansLigne = 0xFFFF;
constexpr size_t kLignesEntieres = 20;  // at each end of a long call stack

// The braces fill SAppelPile by position, so these five values must stay in the order in which the
// struct declares its fields.
SAppelPile stAppel(CContexteExecution& contexte) {
  return {contexte.i64GetIdentifiantObjet(), contexte.nGetIdentifiantCode(), contexte.nGetAttribut(),
          contexte.nGetLigneCourante(true), CXSz(contexte.pszGetNomComplet())};
}

// The stack is cleared before it is filled, so that a report that is used again does not keep the
// frames of its former error.
void PositionneInfo(stInfoErreur& stInfo, CVM& vm) {
  stInfo.tabPile.clear();
  for (CContexteExecution* const pclContexte : CollecteContextes(vm)) {
    stInfo.tabPile.push_back(stAppel(*pclContexte));
  }
  // Without a current frame the position fields keep what they held. The stack above is filled all
  // the same, since outer entries can still have frames.
  if (!vm.m_stEtat.pclContexte) return;
  const SAppelPile st = stAppel(vm.Contexte());
  stInfo.wLigne = st.wLigne;
  stInfo.szNomComplet = st.szNom;
  stInfo.nCode = st.nCode;
  stInfo.nAttribut = st.nAttribut;
  stInfo.nObjet = st.nObjet;
}

void RemplitInfo(stInfoErreur& stInfo, stInfoErreur::Genre eGenre, CVM& vm, bool bPrise,
                 const CXError& erreur) {
  stInfo.nGenre = eGenre;
  stInfo.bPrise = bPrise;
  stInfo.clErreur.Copie(erreur);
  PositionneInfo(stInfo, vm);
}

}  // namespace

// A machine met before keeps its level, so the walk takes it up where it left it. For a new one
// the search ends at the old size, which is just the index that push_back then fills: with two
// levels known, the third gets index 2.
void CEntreesThread::Choisit(CVM& vm) {
  m_nCourante = std::ranges::find(m_tabNiveaux, &vm, &SNiveau::pclVM) - m_tabNiveaux.begin();
  if (m_nCourante == m_tabNiveaux.size()) m_tabNiveaux.push_back({&vm, &vm.m_stEtat});
}

bool CEntreesThread::bSuivante() {
  SNiveau& niveau = m_tabNiveaux[m_nCourante];
  const SExecution* const pstExecution = niveau.pstEtat->pstExecution;
  if (!pstExecution) return false;
  // The level is moved on before the next machine is chosen, for two reasons. A later return to
  // this machine must find its outer state, and Choisit can enlarge the vector, after which the
  // reference niveau no longer holds.
  niveau.pstEtat = &pstExecution->stEtat;
  if (pstExecution->stEtat.pclVMPrecedente) Choisit(*pstExecution->stEtat.pclVMPrecedente);
  return true;
}

// The frames come without a reference of their own: who keeps one beyond the call has to take it,
// as pclGetContexteProfondeur does.
std::vector<CContexteExecution*> CollecteContextes(CVM& vm) {
  std::vector<CContexteExecution*> tabContextes;
  CEntreesThread entrees(vm);
  do {
    const SEtatExecution& stEtat = entrees.stEtat();
    const SExecution* const pstExecution = stEtat.pstExecution;
    // The outer frame is there twice: with the execution, and as the first state that was saved in it.
    const SEtatContexte* const pstDehors = pstExecution ? pstExecution->stEtat.pstSauve : nullptr;
    // The loop stops before the saved state whose predecessor is pstDehors. With C running, B
    // saved and below it the double of A, it gives C and B; A follows with the next entry. Where
    // there is no execution it runs to the end of the chain.
    for (const SEtatContexte* pst = &stEtat; pst && (!pstExecution || pst->pstSauve != pstDehors);
         pst = pst->pstSauve) {
      if (pst->pclContexte) tabContextes.push_back(pst->pclContexte);
    }
  } while (entrees.bSuivante());
  return tabContextes;
}

// Depth 0 is the innermost frame, and negative depths count as 0. Beyond the outermost frame the
// result is null. Otherwise the frame has one more reference, which the caller must release.
CContexteExecution* CVM::pclGetContexteProfondeur(int32_t nProfondeur) {
  const std::vector<CContexteExecution*> tabContextes = CollecteContextes(*this);
  const size_t nRang = std::max(nProfondeur, 0);
  if (nRang >= tabContextes.size()) return nullptr;
  tabContextes[nRang]->AddRef();
  return tabContextes[nRang];
}

void CVM::__TextePileAppels(CXSz& szTexte, const char* pszPrefixe) {
  CXSz szLigne;
  bChargeMessage(6142, szLigne);
  const std::vector<CContexteExecution*> tabContextes = CollecteContextes(*this);
  std::string texte;
  for (size_t i = 0; i < tabContextes.size(); ++i) {
    // Only stacks of more than 40 frames are cut. With 50, frames 0 to 19 are written, then at i =
    // 20 the dots, and i jumps to 30, so that 30 to 49 follow. The new i lies above 20, so the cut
    // cannot happen twice.
    if (tabContextes.size() > 2 * kLignesEntieres && i == kLignesEntieres) {
      texte += std::string("\r\n") + pszPrefixe + "...";
      i = tabContextes.size() - kLignesEntieres;
    }
    CContexteExecution& contexte = *tabContextes[i];
    const uint16_t wLigne = contexte.nGetLigneCourante(true);
    texte += std::string("\r\n") + pszPrefixe + contexte.pszGetNomElement() + " (" +
             contexte.Module().pszNomModule() + ")";
    if (wLigne != kSansLigne) texte += std::string(", ") + szLigne.psz() + " " + std::to_string(wLigne);
  }
  // Each entry begins with a line break of two characters; the offset drops the first one. An
  // empty text has none to skip and is handled apart.
  szTexte.Affecte(texte.empty() ? "" : texte.c_str() + 2);
}

void CVM::__CompleteInfoErreur(CXError& erreur) {
  CXSz szTexte;
  __TextePileAppels(szTexte, "");
  erreur.SetInfo(EIT_PILEZQ, szTexte.psz());
  CContexteVM* const pclContexteVM = pclContexteProjet();
  const char* const pszComposant = pclContexteVM ? pclContexteVM->pszGetNomComplet() : "";
  if (*pszComposant) erreur.SetInfo(EIT_COMPOSANT, pszComposant);
  const platform::Time st = platform::local_time();
  szTexte = CXSz::Formatee("%02d/%02d/%02d %02d:%02d:%02d", st.day, st.month, st.year, st.hour, st.minute,
                           st.second);
  erreur.SetInfo(EIT_DATEHEURE, szTexte.psz());
}

// The stack, component and time are added even when there is no current frame; position, module
// and line need one.
void CVM::__PositionErreur(CXError& erreur, bool bAvant) {
  __CompleteInfoErreur(erreur);
  if (!m_stEtat.pclContexte) return;
  CContexteExecution& contexte = Contexte();
  // Line and column change only after both texts have been replaced. If either replacement fails,
  // the old line and column stay.
  if (!erreur.RemplaceTexte(&erreur.m_pszPosition, contexte.pszGetNomElement()) ||
      !erreur.RemplaceTexte(&erreur.m_pszQualificatif, contexte.Module().pszNomModule())) {
    return;
  }
  erreur.m_wColonne = 0;
  erreur.m_wLigne = contexte.nGetLigneCourante(bAvant);
}

void RemplitInfoNiveau3(stInfoErreur& stInfo, CVM& vm, bool bPrise, const CXError& erreur) {
  RemplitInfo(stInfo, stInfoErreur::kNiveau3, vm, bPrise, erreur);
}
void RemplitInfoNiveau2(stInfoErreur& stInfo, CVM& vm, bool bPrise, const CXError& erreur) {
  RemplitInfo(stInfo, stInfoErreur::kNiveau2, vm, bPrise, erreur);
}
void RemplitInfoRapport(stInfoErreur& stInfo, CVM& vm, bool bPrise, const CXError& erreur) {
  RemplitInfo(stInfo, stInfoErreur::kLocalisee, vm, bPrise, erreur);
}

// Here the error is built in place from a text instead of being copied, so its stack, component
// and time must be added to it as well. RemplitInfo takes the error with whatever it already
// carries.
void RemplitInfoMessage(stInfoErreur& stInfo, CVM& vm, const char* pszTexte) {
  stInfo.nGenre = stInfoErreur::kMessage;
  stInfo.bPrise = false;
  stInfo.clErreur.AjouteTexte(pszTexte);
  vm.__CompleteInfoErreur(stInfo.clErreur);
  PositionneInfo(stInfo, vm);
}
