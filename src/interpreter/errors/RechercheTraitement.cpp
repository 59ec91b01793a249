// Who takes an exception: the frames that run, then those that have ended and were kept for it.

#include "interpreter/errors/RechercheTraitement.h"

#include "host/AffichageErreurs.h"
#include "host/run/FinProgramme.h"
#include "interpreter/errors/InfoErreur.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "project/code/CacheCode.h"
#include "project/code/ContexteExecution.h"
#include "values/access/Lectures.h"

namespace {

/// What a handler procedure can answer, and the code that it stands for: the language's constants op...
constexpr struct {
  // The table is read both ways by bAppelleProcedureTraitement: from the code to the answer
  // proposed to the procedure, then from its answer back to a code.
  uint32_t nReponse, nCode;
} gtabReponses[] = {
    {0x80000000, SRechercheTraitement::kRappelle},
    {0x80000001, kEpCode},
    {0x80000003, kEpAfficheFinTraitement},
    {0x80000004, kEpAfficheFinProgramme},
    {0x80000008, kEpAfficheRelance},
};

/// Whether the frame goes on somewhere, or has a handler that says what to do.
bool bPrend(CContexteExecution& contexte, const CXError& erreur, SRechercheTraitement& st) {
  CXError& sienne = contexte.pclVM()->m_clErreur;  // where handler code looks for it
  if (&sienne != &erreur) sienne.Copie(erreur);
  // nReprendApresErreur may move the position. Only the two direct resumptions keep the new one;
  // for every other outcome it is put back.
  const uint8_t* const pPosition = contexte.m_pPosition;
  st.nCode = contexte.nReprendApresErreur();
  if (st.nCode == SRechercheTraitement::kVersBloc || st.nCode == SRechercheTraitement::kVersCas) return true;
  // Data access, which takes the errors of procedures that it has called, is not there.
  contexte.m_pPosition = pPosition;
  st.pstTraitement = contexte.m_pstTraitementsException;
  st.nCode = nGenreActif(st.pstTraitement);
  // Kinds up to kEpAppelant take nothing. Those with the bit 0x100 count only if the frame can be
  // sent there at once: 0x111 is directed here, while 0x201 lacks the bit and is accepted as it
  // is.
  if (st.nCode > kEpAppelant &&
      (!(st.nCode & kEpDansLeContexte) || bDirigeContexte(contexte, st.nCode, true))) {
    return true;
  }
  // A frame that declines leaves no error behind on its machine, unless that is the very object
  // being searched for, which the next frames still need.
  if (&sienne != &erreur) sienne.Vide();
  st.nCode = kEpCode;
  return false;
}

bool bChercheContextes(CVM& vm, const CXError& erreur, SRechercheTraitement& st) {
  for (CContexteExecution* const pclContexte : CollecteContextes(vm)) {
    // A frame whose handler procedure is running is passed over, so an exception raised in that
    // procedure goes to a frame further out instead of to the same handler again.
    if (pclContexte->m_bDansTraitement || !bPrend(*pclContexte, erreur, st)) continue;
    st.pclVM = pclContexte->pclVM();
    st.pclContexte = pclContexte;
    // bPrend has already directed the frame, so the ones inside of it end now. For a handler
    // procedure or a display they stay, as the answer is not known yet.
    if (st.nCode & kEpDansLeContexte) QuitteContextesInternes(vm, *pclContexte, kSortieException);
    return true;
  }
  return false;
}

/// Of the machine, of the one that has called it, and of its parents.
bool bChercheRetenus(CVM& vm, const CXError& erreur, SRechercheTraitement& st) {
  if (CContexteExecution* const pcl = vm.m_stException.pclRetenu; pcl && !pcl->m_bDansTraitement) {
    if (&vm.m_clErreur != &erreur) vm.m_clErreur.Copie(erreur);
    st.pstTraitement = pcl->m_pstTraitementsException;
    st.nCode = nGenreActif(st.pstTraitement);
    // A jump to the case counts only if the module has that part. Failing this, a case that the
    // frame has noted replaces the handler's kind.
    const bool bCas = st.nCode == kEpGotoCas && pcl->Module().nTraitement(2);
    if (!bCas && pcl->bNoteInfoErreur()) st.nCode = SRechercheTraitement::kVersCas;
    // A frame that has ended cannot return any more: the kinds 0x111 to 0x116 lie below 0x201 and
    // are refused, while kVersCas, 0x8103, passes.
    if (bCas || st.nCode >= kEpExecuteProcedure) {
      st.pclVM = &vm;
      st.pclContexte = pcl;
      st.bRetenu = true;
      return true;
    }
    st.nCode = kEpCode;
  }
  // The mark keeps the recursion finite when machines refer to each other: if A leads to B and B
  // back to A, A is skipped the second time. It is taken off again on the way out.
  vm.m_bRechercheEnCours = true;
  bool bTrouve = false;
  for (CVM* const pclVM : {vm.m_pclAutre, vm.m_pclParent}) {
    if (!bTrouve && pclVM && !pclVM->m_bRechercheEnCours && pclVM->m_pclThread == vm.m_pclThread) {
      bTrouve = bChercheRetenus(*pclVM, erreur, st);
    }
  }
  vm.m_bRechercheEnCours = false;
  return bTrouve;
}

}  // namespace

// bException selects the third part of the code instead of the second, and the mark for a value
// sent on. Kinds that do not act in the frame, such as 0x201, give false and change nothing.
bool bDirigeContexte(CContexteExecution& contexte, uint32_t nGenre, bool bException) {
  switch (nGenre) {
    case kEpGotoCas:
      return bException ? contexte.bVaAuTroisiemeTraitement() : contexte.bVaAuDeuxiemeTraitement();
    case kEpRetour:
    case kEpRetourErreur:
      contexte.VaAuPremierTraitement(kSortieNormale);
      return true;
    case kEpRenvoyer:
    case kEpRenvoyerErreur:
      contexte.VaAuPremierTraitement(bException ? kRenvoieApresException : kRenvoieApresErreur);
      return true;
    default:
      return false;
  }
}

// Frames end from the innermost outwards, and the given one is not touched. It must be on the
// running stack; otherwise the loop would end every frame.
void QuitteContextesInternes(CVM& vm, const CContexteExecution& contexte, MarqueSortie eSortie) {
  for (CContexteExecution* const pclContexte : CollecteContextes(vm)) {
    if (pclContexte == &contexte) return;
    pclContexte->VaAuPremierTraitement(eSortie);
  }
}

bool bDirigeApresProcedure(CVM& vm, SRechercheTraitement& st, bool bException) {
  // The frame is directed first, so that a refusal leaves the inner frames untouched. A retained
  // frame is turned away before that, because it is no longer on the stack.
  if (st.bRetenu || !bDirigeContexte(*st.pclContexte, st.nCode, bException)) return false;
  QuitteContextesInternes(vm, *st.pclContexte, bException ? kSortieException : kSortieErreur);
  return true;
}

void FaitAttendre(CVM& vm, SRechercheTraitement& st, bool bException) {
  const auto Attente = [bException](CVM& vm) -> CVM::SAttente& {
    return bException ? vm.m_stException : vm.m_stErreur;
  };
  CVM::SAttente& stAttente = Attente(*st.pclVM);
  // The reference moves from pclRetenu to pclEnAttente without being counted anew. Only a frame
  // that was waiting before is released, after the fields have their new values.
  CContexteExecution* const pclAncien = std::exchange(stAttente.pclEnAttente, stAttente.pclRetenu);
  stAttente.pclRetenu = nullptr;
  if (pclAncien) pclAncien->Release();

  // Every machine stops up to where code was started from outside: from there the frame is run.
  CEntreesThread entrees(vm);
  do {
    CVM& entree = entrees.vm();
    entree.SetEtatExecution(bException ? kExceptionAilleurs : kErreurAilleurs);
    // Null means that the frame waits in this machine itself; the others point to the machine that
    // has it.
    Attente(entree).pclVM = &entree == st.pclVM ? nullptr : st.pclVM;
    const SExecution* const pstExecution = entrees.stEtat().pstExecution;
    // The test comes after the marking, so the machine whose execution was started from outside is
    // still stopped, and those further out go on.
    if (pstExecution && pstExecution->nGenre == kExecutionCode) return;
  } while (entrees.bSuivante());
}

bool bAppelleProcedureTraitement(CVM& vm, SRechercheTraitement& st) {
  // The answer proposed to the procedure. For st.nCode 0x203 the table gives 0x80000004, which
  // also serves for codes that it does not contain.
  uint32_t nReponse = 0x80000004;
  for (const auto& reponse : gtabReponses) {
    if (reponse.nCode == st.nCode) nReponse = reponse.nReponse;
  }
  if (vm.__nReserveCellules(2)) return false;
  const STDescripteurTraitement& stTraitement = *st.pstTraitement;
  vm.EmpileScalaire(zqEntier_4, nReponse);
  vm.EmpileScalaire(zqEntier_4, 0);
  if (stTraitement.pclContexte != vm.pclContexteProjet()) {
    vm.m_stEtat.pclContexteRecherche = stTraitement.pclContexte;
  }
  // While this is set, both searches pass the frame over. It is cleared before the result of the
  // call is looked at, so no way out leaves it set.
  st.pclContexte->m_bDansTraitement = true;
  const int32_t nAppel = vm.nAppelleProcedure(nullptr, stTraitement.pstProcedure, 0, true, 0);
  st.pclContexte->m_bDansTraitement = false;
  if (nAppel == kAppelErreur) return false;
  int32_t nValeur = 0;
  const bool bLue = vm.m_nEtat == kMarche && bValeurVersEntier(vm.Cellule(), false, nValeur, nullptr);
  vm.Depile();
  if (vm.m_nEtat != kMarche) return false;
  // An answer that cannot be read as an integer is no failure: the code that the caller has set
  // beforehand remains.
  if (!bLue) return true;
  // An answer outside the table is itself the code. 0x80000001 becomes kEpCode, whereas 0x111
  // stays and later makes the frame return.
  st.nCode = nValeur;
  for (const auto& reponse : gtabReponses) {
    if (reponse.nReponse == static_cast<uint32_t>(nValeur)) st.nCode = reponse.nCode;
  }
  return true;
}

bool CVM::bChercheTraitementException(CXError* pclErreur, CVM** ppclVM) {
  SFicheArret stSansThread;
  // A machine without a thread works on a local record, so what is noted there is gone when the
  // method returns.
  SFicheArret& stArret = m_pclThread ? m_pclThread->m_stArret : stSansThread;
  CXError& erreur = pclErreur ? *pclErreur : m_pclThread ? stArret.clErreur : m_clErreur;
  // The exception comes while a handler is at work. The record is kept with that handler's frame
  // before Note overwrites it.
  if (stArret.nEtat == SFicheArret::kDansTraitement && stArret.pclContexteTraitement &&
      &erreur != &stArret.clErreur) {
    CContexteExecution& traitement = *stArret.pclContexteTraitement;
    traitement.TraitementInterrompu() =
        std::make_shared<STraitementInterrompu>(stArret, traitement.pclVM()->m_pstInfoErreur);
  }
  SRechercheTraitement st;
  // Frames that still run come before those that have ended; the second search starts only when
  // the first has found nothing.
  if (!bChercheContextes(*this, erreur, st) && !bChercheRetenus(*this, erreur, st)) return false;
  if (ppclVM) *ppclVM = st.pclVM;

  const auto Note = [&](SFicheArret::Etat eEtat, CVM* pclVM) {
    if (&erreur != &stArret.clErreur) stArret.clErreur.Copie(erreur);
    stArret.nEtat = eEtat;
    stArret.pclVM = pclVM;
    stArret.pclContexteTraitement = st.bRetenu ? nullptr : st.pclContexte;
  };
  // This must come before the next test, since kVersBloc, 0x8102, also contains the bit 0x100.
  if (st.nCode == SRechercheTraitement::kVersBloc) {
    Note(SFicheArret::kVersBloc, nullptr);
    return true;
  }
  if (st.nCode & kEpDansLeContexte) {
    if (st.bRetenu) FaitAttendre(*this, st, true);
    Note(SFicheArret::kVersTraitement, st.pclVM);
    return true;
  }

  if (st.nCode == kEpExecuteProcedure) {
    // erreur can be the thread's own error, which is emptied after the call. The copy brings it
    // back for the caller or the next search.
    const CXError clErreur(erreur);
    Note(SFicheArret::kDansTraitement, nullptr);
    // This becomes the proposed answer and stays in force when the procedure gives none that can
    // be read: the program then stops.
    st.nCode = kEpAfficheFinProgramme;
    const bool bExecutee = bAppelleProcedureTraitement(*this, st);
    // Another exception inside the procedure may have found its own way out. Its record then
    // stands and must not be reset below.
    if (stArret.nEtat == SFicheArret::kVersTraitement || stArret.nEtat == SFicheArret::kVersBloc) return true;
    if (stArret.nEtat == SFicheArret::kNonTraitee) return false;
    stArret.nEtat = SFicheArret::kAucun;
    stArret.pclContexteTraitement = nullptr;
    stArret.clErreur.Vide();
    erreur.Copie(clErreur);
    if (!bExecutee) return false;
    // Answers such as kEpRetour act in the frame itself. The others go on to the switch, where
    // kEpCode means that the exception was not taken.
    if (bDirigeApresProcedure(*this, st, true)) {
      Note(SFicheArret::kVersTraitement, st.pclVM);
      return true;
    }
  } else if (st.nCode >= kEpAfficheFinTraitement && st.nCode <= kEpAfficheRelance) {
    if (!st.pstTraitement->szTexte.bEstVide()) erreur.InsereTexte(st.pstTraitement->szTexte.psz());
    __AfficheException(erreur, false, false, st.nCode == kEpAfficheFinTraitement);
  }
  switch (st.nCode) {
    case kEpAfficheFinTraitement:
      SetEtatExecution(kAbandon);
      return true;
    case kEpAfficheFinProgramme:
    case kEpAfficheRelance:
      if (st.nCode == kEpAfficheRelance) gstFinProgramme.bRelance = true;
      SetEtatExecution(kArret);
      ArreteProgramme(*this);
      return true;
    default:
      return false;
  }
}

void CVM::SetContexteRetenu(CContexteExecution* pclContexte) {
  // The new reference is taken before the old one is released, because both can be the same frame,
  // and its last reference could otherwise go.
  pclContexte->AddRef();
  CContexteExecution* const pclAncien = std::exchange(m_stException.pclRetenu, pclContexte);
  m_stException.pclVM = nullptr;
  if (pclAncien) pclAncien->Release();
}

void CVM::__RetientContexteErreur() {
  Contexte().AddRef();
  // The same exchange on the side of errors, with the frame that is current now.
  CContexteExecution* const pclAncien = std::exchange(m_stErreur.pclRetenu, &Contexte());
  m_stErreur.pclVM = nullptr;
  if (pclAncien) pclAncien->Release();
}
