// Procedures that run by themselves.

#include "builtins/Entree.h"
#include "host/Timers.h"
#include "interpreter/calls/AppelsAutomatiques.h"
#include "project/code/ContexteExecution.h"

namespace {

// Gives -1 when no timer procedure is running in this machine.
int32_t nTimerCourant(SAppelMoteur& appel) {
  const STTimer* const pstTimer = pstTimerCourant(appel.vm);
  return pstTimer ? pstTimer->nNumero : -1;
}

// The flags are a template argument, so Timer and TimerSys share one body while the parameters
// still match the signature one for one.
template <uint32_t nDrapeaux>
uint32_t nTimer(SAppelMoteur& appel, const char* pszProcedure, uint32_t nPeriode, int32_t nNumero) {
  return nLanceTimer(appel.vm, pszProcedure, &appel.erreur, nPeriode, nNumero, nDrapeaux);
}
// Passes -1 as the number, where the three-argument syntax passes the program's own.
template <uint32_t nDrapeaux>
uint32_t nNouveauTimer(SAppelMoteur& appel, const char* pszProcedure, uint32_t nPeriode) {
  return nTimer<nDrapeaux>(appel, pszProcedure, nPeriode, -1);
}

// Answers 1 whatever FinTimer does with the number.
int32_t nFinTimer(SAppelMoteur&, int32_t nNumero) {
  FinTimer(nNumero);
  return 1;
}
// Outside a timer the number is -1, which goes to FinTimer like any other.
int32_t nFinTimerCourant(SAppelMoteur& appel) {
  return nFinTimer(appel, nTimerCourant(appel));
}

}  // namespace

ENTREE(Timer_1, nTimerCourant)
ENTREE(Timer_2, nNouveauTimer<0>)
ENTREE(Timer_3, nTimer<0>)
ENTREE(TimerSys_1, nTimerCourant)
ENTREE(TimerSys_2, nNouveauTimer<kTimerSysteme>)
ENTREE(TimerSys_3, nTimer<kTimerSysteme>)
ENTREE(FinTimer_1, nFinTimerCourant)
ENTREE(FinTimer_2, nFinTimer)
ENTREE(FinTimerSys_1, nFinTimerCourant)
ENTREE(FinTimerSys_2, nFinTimer)
ENTREE(FinAutomatismeProcédure_1, [](SAppelMoteur& appel) {
  // Without a current context nothing happens, and no error is set.
  if (appel.vm.m_stEtat.pclContexte) appel.vm.Contexte().m_bOption = false;
})
ENTREE(FinAutomatismeProcédure_2, [](SAppelMoteur& appel, const char* pszProcedure) {
  appel.vm.FinAutomatismesProcedure(pszProcedure, appel.erreur);
})
