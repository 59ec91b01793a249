/*
 * Runs procedures that are marked to start by themselves: at the end of a context or a treatment,
 * from a timer, or on a thread. A call enters through __nAppelleProcedureAutomatique, which either
 * starts the timer or thread or binds the arguments into a record and queues it in the machine's
 * m_tabDifferes. bExecuteAppelsDifferes later takes the due records, rebuilds the cells of each
 * call and launches it; timer and thread marks are looked at only then. A record belongs to the
 * list it hangs in, or to the timer it was handed to. The calling code drops the cells, so the
 * branches must leave their number unchanged.
 */
#include "interpreter/calls/AppelsAutomatiques.h"

#include "composites/ReferenceObjet.h"
#include "foundation/records/ObjetEnregistre.h"
#include "host/Timers.h"
#include "instructions/Instruction.h"
#include "interpreter/calls/RechercheProcedure.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "interpreter/threads/ThreadsLangage.h"
#include "project/code/ContexteExecution.h"
#include "project/contexts/ContexteVM.h"

namespace {

using PAppel = std::unique_ptr<CXObjetEnregistre, LibereObjetEnregistre>;

/// The call, with its arguments moved off the stack. Null: the error is on the machine.
PAppel pstNoteAppel(CVM& vm, STBlocCode& stBloc, const STReferenceObjet* pstObjet, uint32_t nArguments) {
  PAppel pstAppel(new (std::nothrow) CXObjetEnregistre);
  // Cleared first, because the test after a failure asks whether binding has set an error of its
  // own; if not, 1063 is set.
  vm.m_clErreur.Vide();
  if (!pstAppel || !pstAppel->bLieArguments({&vm.Cellule(nArguments + 1), nArguments}, &vm, &vm.m_clErreur)) {
    if (!vm.m_clErreur.bErreur()) vm.m_clErreur.SetErreur(1063);
    return nullptr;
  }
  pstAppel->m_nObjet = stBloc.stCle.nObjet;
  pstAppel->m_nCode = stBloc.stCle.nCode;
  pstAppel->m_pstBloc = &stBloc;
  CContexteVM* const pclContexte = vm.m_stEtat.pclContexteRecherche;
  // The machine that the call is meant for: that of the chosen context on this thread, else the
  // present one. __bLanceAppelDiffere compares it with its own machine to choose the context
  // again.
  pstAppel->m_pclVM = pclContexte ? pclContexte->pclGetVMPourCle(vm.m_pclThread) : &vm;
  if (!pstAppel->m_pclVM) {
    vm.m_clErreur.SetErreur(1063);
    return nullptr;
  }
  // Kept with the call, since the machine's state will hold another value when the call finally
  // runs.
  pstAppel->m_pArgumentExecution = vm.m_stEtat.pclArgument2;
  // Other kinds of object are not kept: such a call later runs with an empty reference.
  if (pstObjet && pstObjet->nGenre == GR_INSTANCE) {
    pstAppel->SetObjetParent(static_cast<CInstanceClasse*>(pstObjet->pObjet));
  }
  return pstAppel;
}

/// The frame from which the call comes counts by the depth of its run: the call waits until the machine is
/// above it.
bool __DiffereAppel(CVM& vm, STBlocCode& stBloc, const STReferenceObjet* pstObjet, uint32_t nArguments,
                    uint32_t nNiveau) {
  PAppel pstAppel = pstNoteAppel(vm, stBloc, pstObjet, nArguments);
  if (!pstAppel) return false;
  // A call is due once this number is greater than the machine's depth. Noted from a frame at
  // depth 3 it holds 3 and waits until the depth is 2 or less; noted without a frame at depth 2 it
  // also holds 3 and is due at once.
  pstAppel->m_nLiaison = vm.m_stEtat.pclContexte ? vm.m_nProfondeur : vm.m_nProfondeur + 1;
  pstAppel.release()->Attache(vm.m_tabDifferes[nNiveau]);
  return true;
}

/// With the arguments off the stack. False: the error is on the machine.
bool bLanceTimer(CVM& vm, STBlocCode& stBloc, const STReferenceObjet* pstObjet, uint32_t nArguments,
                 uint32_t nPeriode, uint32_t nCompte) {
  PAppel pstAppel = pstNoteAppel(vm, stBloc, pstObjet, nArguments);
  if (!pstAppel) return false;
  // In a record for a timer this field holds a count instead of a depth: 0 for a first start, the
  // frame's m_nCompte when bRelanceProcedure asks.
  pstAppel->m_nLiaison = nCompte;
  // The record is given up to the timer's creation here, whether or not a timer comes of it.
  // Identifier 0 means none; 1028 is set only if no error is there yet.
  stBloc.nTimer = nCreeTimer(vm, pstAppel.release(), nPeriode, -1, kTimerUneFois | kTimerSysteme);
  if (!stBloc.nTimer && !vm.m_clErreur.bErreur()) vm.m_clErreur.SetErreur(1028);
  return stBloc.nTimer != 0;
}

// With kAutoUnSeulTimer and a timer already noted on the block, the call runs at once as an
// ordinary one. The exception is a call made while a one-shot timer runs code: that one creates
// the next timer.
ReponseAutomatique __nLanceAppelTimer(CVM& vm, STBlocCode& stBloc, const STReferenceObjet* pstObjet,
                                      uint32_t nArguments) {
  if (stBloc.nAutomatismes & kAutoUnSeulTimer && stBloc.nTimer) {
    const STTimer* const pstTimer = pstTimerCourant(vm);
    if (!pstTimer || !(pstTimer->nDrapeaux & kTimerUneFois)) return ReponseAutomatique::Normale;
  }
  return bLanceTimer(vm, stBloc, pstObjet, nArguments, stBloc.nPeriode, 0) ? ReponseAutomatique::Faite
                                                                           : ReponseAutomatique::Refusee;
}

ReponseAutomatique eLanceThread(CVM& vm, STBlocCode& stBloc, const STReferenceObjet* pstObjet,
                                uint32_t nArguments) {
  // The thread that was started for the procedure calls it itself.
  if (vm.m_pclThread && vm.m_pclThread->m_pstBloc == &stBloc) return ReponseAutomatique::Normale;
  // The number of arguments is lifted off so that the last argument is on top while the thread is
  // started. It is put back on success and failure alike, because the caller drops nArguments + 2
  // cells.
  SValeurVM nombre;
  SValeurVM::Deplace(nombre, vm.Retire());
  const bool bLance = nThreadExecuteNomAuto(vm, stBloc.nOptionsThread, stBloc, pstObjet, nArguments);
  SValeurVM::Deplace(*vm.pSommet(), nombre);
  vm.Empile();
  return bLance ? ReponseAutomatique::Faite : ReponseAutomatique::Refusee;
}

// The timer mark wins over the thread mark. Marks for the end of a context or treatment are
// ignored, which lets a deferred call pass through here without being deferred again.
ReponseAutomatique eAutomatise(CVM& vm, STBlocCode& stBloc, const STReferenceObjet* pstObjet,
                               uint32_t nArguments) {
  const uint32_t nBits = nAutomatismes(stBloc);
  if (nBits & kAutoTimer) return __nLanceAppelTimer(vm, stBloc, pstObjet, nArguments);
  if (nBits & kAutoThread) return eLanceThread(vm, stBloc, pstObjet, nArguments);
  return ReponseAutomatique::Normale;
}

// Rebuilds the cells of the call (result, arguments, number) and launches it. False stops the
// calls that follow in bExecuteAppelsDifferes.
bool __bLanceAppelDiffere(CVM& vm, const CXObjetEnregistre& appel) {
  STReferenceObjet stObjet;
  if (appel.m_pclInstance && !vm.__bReferenceInstance(appel.m_pclInstance, stObjet)) {
    vm.m_clErreur.Vide();  // an object that has gone takes its calls with it
    return true;
  }
  // Makes __nExecuteProcedure run the call in the context for which it was noted.
  if (appel.m_pclVM != &vm) vm.m_stEtat.pclContexteRecherche = appel.m_pclVM->pclContexteProjet();
  vm.EmpileScalaire(zqInconnu, 0);
  bool bFait = false;
  if (nEmpileArgumentsDifferes(vm, appel)) {
    vm.EmpileScalaire(zqEntier_4, appel.m_nArguments);
    void* const pclArgument2 = std::exchange(vm.m_stEtat.pclArgument2, appel.m_pArgumentExecution);
    const ReponseAutomatique eReponse = eAutomatise(vm, *appel.m_pstBloc, &stObjet, appel.m_nArguments);
    if (eReponse == ReponseAutomatique::Normale) {
      // Goes past nAppelleProcedure on purpose: that one would see the marks again and queue the
      // call once more. The cells are dropped by __nExecuteProcedure here, and by hand in the
      // other branch.
      bFait = vm.__nExecuteProcedure(&stObjet, appel.m_pstBloc, appel.m_nArguments, false, 0) != kAppelErreur;
    } else {
      vm.Depile(appel.m_nArguments + 2);
      bFait = eReponse == ReponseAutomatique::Faite;
    }
    vm.m_stEtat.pclArgument2 = pclArgument2;
    vm.m_stEtat.pclContexteRecherche = nullptr;
  } else {
    // Only the result cell is there: nEmpileArgumentsDifferes fails before it has pushed anything.
    vm.Depile();
  }
  if (appel.m_pclInstance) nLibereReference(stObjet);
  return bFait;
}

// Out of the list first, so that no neighbour points to a released record.
void LibereAppel(CXNoeudListe& noeud) {
  noeud.Detache();
  static_cast<CXObjetEnregistre&>(noeud).Release();
}

}  // namespace

ReponseAutomatique __nAppelleProcedureAutomatique(CVM& vm, STBlocCode& stBloc,
                                                  const STReferenceObjet* pstObjet, uint32_t nArguments,
                                                  bool bResultat) {
  // The procedure runs later or elsewhere, so there can be no result for the caller.
  if (bResultat) {
    vm.m_clErreur.SetErreur(1005, stBloc.szNomElement.psz());
    return ReponseAutomatique::Refusee;
  }
  const uint32_t nBits = nAutomatismes(stBloc);
  if (!(nBits & (kAutoFinContexte | kAutoFinTraitement)))
    return eAutomatise(vm, stBloc, pstObjet, nArguments);
  // List 0 holds what waits for the end of a context, list 1 what waits for the end of a
  // treatment. With both marks set, the first applies.
  const uint32_t nNiveau = nBits & kAutoFinContexte ? 0 : 1;
  return __DiffereAppel(vm, stBloc, pstObjet, nArguments, nNiveau) ? ReponseAutomatique::Faite
                                                                   : ReponseAutomatique::Refusee;
}

bool bRelanceProcedure(CVM& vm, uint32_t nPeriode) {
  const CContexteExecution& contexte = vm.Contexte();
  STBlocCode* const pstBloc = contexte.Module().pstBloc();
  const auto nArguments = vm.Cellule().Contenu<uint32_t>();
  // The number comes from the running code, so it is held against the frame's own cells, the
  // number's cell included: with three cells above the floor, at most two arguments are accepted.
  if (!pstBloc || nArguments >= static_cast<size_t>(vm.pSommet() - contexte.m_pPlancher)) LeveCodeRefuse();
  if (!bLanceTimer(vm, *pstBloc, &contexte.m_stObjet, nArguments, nPeriode, contexte.m_nCompte)) return false;
  // One cell less than for a call, as no result cell was pushed. On failure the cells stay.
  vm.Depile(nArguments + 1);
  return true;
}

// pclObjetCourant is read as a timer only under this mark.
const STTimer* pstTimerCourant(const CVM& vm) {
  constexpr uint32_t kMarqueTimer = 3;
  return vm.m_nMarqueExecution == kMarqueTimer ? static_cast<const STTimer*>(vm.m_stEtat.pclObjetCourant)
                                               : nullptr;
}

bool nEmpileArgumentsDifferes(CVM& vm, const CXObjetEnregistre& appel) {
  // Room for all arguments and for their number, which the caller pushes next. Reserving first
  // means that a failure leaves the stack as it was.
  if (vm.__nReserveCellules(appel.m_nArguments + 1)) return false;
  for (uint32_t i = 0; i < appel.m_nArguments; ++i) {
    *vm.pSommet() = {};
    SValeurVM::Copie(appel.m_ptabArguments[i], *vm.pSommet());
    vm.Empile();
  }
  return true;
}

// Runs the due calls of list 0 up to list nNiveau; nTermineAppel asks for list 0 alone.
bool CVM::bExecuteAppelsDifferes(uint32_t nNiveau) {
  if (!bMarche()) return true;  // a call would make it run on
  for (uint32_t i = 0; i <= nNiveau; ++i) {
    CXNoeudListe& liste = m_tabDifferes[i];
    // What these calls defer in their turn waits for the next time.
    CXNoeudListe* pclNoeud = liste.pclSuivant();
    // Due calls are first moved to a list of their own. The machine's lists can then grow while
    // the calls run, without disturbing this walk.
    CXNoeudListe appels;
    while (pclNoeud != &liste) {
      auto& appel = static_cast<CXObjetEnregistre&>(*std::exchange(pclNoeud, pclNoeud->pclSuivant()));
      // Only list 0 looks at the depth; the calls of list 1 are all due when that list is asked
      // for.
      if (i == 0 && appel.m_nLiaison <= static_cast<uint32_t>(m_nProfondeur)) continue;
      appel.Detache();
      appel.Attache(appels);
    }
    // After the first failure the remaining calls of this round are released without being run,
    // and the next list is left untouched.
    bool bFait = true;
    while (appels.pclSuivant() != &appels) {
      auto& appel = static_cast<CXObjetEnregistre&>(*appels.pclSuivant());
      bFait = bFait && __bLanceAppelDiffere(*this, appel);
      LibereAppel(appel);
    }
    if (!bFait) return false;
  }
  return true;
}

// Drops the waiting calls without running them. Each release shortens the list, so the first
// record is taken until none is left.
void CVM::VideAppelsDifferes() {
  for (CXNoeudListe& liste : m_tabDifferes) {
    while (liste.pclSuivant() != &liste) LibereAppel(*liste.pclSuivant());
  }
}

// Cancels what still waits for the named procedure: deferred calls, timers and its thread. Records
// are matched by the address of the code block, not by name. If the search fails, the error goes
// to the caller's object and nothing is cancelled.
void CVM::FinAutomatismesProcedure(const char* pszNom, CXError& erreur) {
  STRechercheProcedure stRecherche(pszNom);
  if (!bChercheProcedure(stRecherche, &erreur)) return;
  for (CXNoeudListe& liste : m_tabDifferes) {
    CXNoeudListe* pclNoeud = liste.pclSuivant();
    while (pclNoeud != &liste) {
      // The next node is read before this one may be released.
      CXNoeudListe& noeud = *std::exchange(pclNoeud, pclNoeud->pclSuivant());
      if (static_cast<CXObjetEnregistre&>(noeud).m_pstBloc == stRecherche.pstBloc) LibereAppel(noeud);
    }
  }
  ArreteTimersProcedure(*this, *stRecherche.pstBloc);
  ArreteThreadProcedure(*this, *stRecherche.pstBloc);
}
