/*
 * Starts, numbers and ends the timers of the program, while the module of windows makes them tick.
 * The records sit in one list shared by the threads; its lock covers short reads and changes, and
 * is let go before calls into the module or the release of a procedure. A record is claimed
 * through its machine, runs once it has a handle, and goes back to the list with only its number.
 * A tick must take its copy through stPrendTimer before it runs.
 */
#include "host/Timers.h"

#include <algorithm>
#include <utility>

#include "foundation/records/ObjetEnregistre.h"
#include "host/Application.h"
#include "host/modules/ModulesHote.h"
#include "interpreter/VM.h"
#include "project/code/CacheCode.h"

namespace {

/// Null: another thread has just taken that number, or there is none left.
STTimer* pstReserve(SListeTimers& liste, int32_t nNumero, CVM& vm) {
  const std::lock_guard verrou(liste.clVerrou);
  const auto bConvient = [nNumero](const STTimer& st) {
    // For -1 a free record comes first: with 1 and 3 running and 2 ended, the new timer is 2. With
    // all three running it becomes 4.
    return nNumero == -1 ? !st.pclVM : st.nNumero == nNumero;
  };
  auto trouve = std::ranges::find_if(liste.tabTimers, bConvient);
  if (trouve == liste.tabTimers.end()) {
    int32_t nDernier = 0;
    for (const STTimer& st : liste.tabTimers) nDernier = std::max(nDernier, st.nNumero);
    if (nNumero == -1 && nDernier == INT32_MAX) return nullptr;
    // A deque keeps the addresses of its elements when it grows at the end, so the pointers that
    // the module holds stay valid.
    liste.tabTimers.push_back({.nNumero = nNumero == -1 ? nDernier + 1 : nNumero});
    trouve = std::prev(liste.tabTimers.end());
  }
  if (trouve->pclVM) return nullptr;
  trouve->pclVM = &vm;
  return &*trouve;
}

/// Ends the running timers that fit. What they hold is given back without the lock: that can run program
/// code.
template <class Convient>
void Arrete(Convient bConvient) {
  if (!gpclApplication) return;
  SListeTimers& liste = gpclApplication->m_stTimers;
  // Records are never erased, so the index still fits after the lock was released between two
  // turns.
  for (size_t i = 0;; ++i) {
    STTimer stArrete;
    {
      const std::lock_guard verrou(liste.clVerrou);
      if (i >= liste.tabTimers.size()) return;
      STTimer& stTimer = liste.tabTimers[i];
      // The handle is tested first, as a record without one may have no procedure for the
      // condition to look into.
      if (!stTimer.hTimer || !bConvient(stTimer)) continue;
      stArrete = std::exchange(stTimer, {.nNumero = stTimer.nNumero});
    }
    STBlocCode* const pstBloc = stArrete.pstProcedure->m_pstBloc;
    // The block may already name a newer timer, which must not be wiped.
    if (pstBloc && pstBloc->nTimer == static_cast<uint32_t>(stArrete.nNumero)) pstBloc->nTimer = 0;
    if (IModuleFenetres* const piFenetres = gpclApplication->m_piFenetres) {
      piFenetres->FinTimer(stArrete.hTimer);
    }
    stArrete.pstProcedure->Release();
  }
}

}  // namespace

uint32_t nCreeTimer(CVM& vm, CXObjetEnregistre* pstProcedure, uint32_t nPeriode, int32_t nNumero,
                    uint32_t nDrapeaux) {
  CApplication& hote = *gpclApplication;
  if (!hote.bLieInterfaceObj()) return pstProcedure->Release(), 0;
  // A running timer of that number must free its record first, or pstReserve would refuse it.
  if (nNumero != -1) FinTimer(nNumero);

  CXError erreur;
  if (STTimer* const pstTimer = pstReserve(hote.m_stTimers, nNumero, vm)) {
    // The record is filled before the start, because the module receives its address.
    pstTimer->pstProcedure = pstProcedure;
    pstTimer->pclContexteDonnees = vm.m_stEtat.pclContexteDonnees;
    pstTimer->nDrapeaux = nDrapeaux;
    const auto pfnLance =
        nDrapeaux & kTimerSysteme ? &IModuleFenetres::nLanceTimerSysteme : &IModuleFenetres::nLanceTimer;
    // Hundredths become milliseconds: 50 gives 500. The cap of 429496729 keeps the product within
    // 32 bits.
    const uint32_t nMillisecondes = std::min(nPeriode, UINT32_MAX / 10) * 10;
    const uint32_t hTimer = (hote.m_piFenetres->*pfnLance)(nMillisecondes, &vm, pstTimer, &erreur);
    const std::lock_guard verrou(hote.m_stTimers.clVerrou);
    pstTimer->hTimer = hTimer;
    if (hTimer) return pstTimer->nNumero;
    // A failed start frees the record again; the reference is given back below, as it is when no
    // record was found.
    pstTimer->pstProcedure = nullptr;
    pstTimer->pclVM = nullptr;
  }
  pstProcedure->Release();
  erreur.AjouteErreur(1028);
  const VerrouPartage verrou(hote.m_clVerrouModules);
  hote.m_clErreur.Transfere(erreur);
  return 0;
}

void FinTimer(int32_t nNumero) {
  Arrete([nNumero](const STTimer& st) { return st.nNumero == nNumero; });
}
void ArreteTimersProcedure(CVM& vm, const STBlocCode& stBloc) {
  Arrete([&](const STTimer& st) { return st.pclVM == &vm && st.pstProcedure->m_pstBloc == &stBloc; });
}
void ArreteTimersVM(CVM& vm) {
  Arrete([&vm](const STTimer& st) { return st.pclVM == &vm; });
}
void ArreteTimers() {
  Arrete([](const STTimer&) { return true; });
}

STTimer stPrendTimer(const STTimer& stTimer, const CVM& vm) {
  const std::lock_guard verrou(gpclApplication->m_stTimers.clVerrou);
  if (!stTimer.hTimer || stTimer.pclVM != &vm) return {};
  // The reference is added under the lock, so a timer that ends meanwhile can't take the procedure
  // away from this run.
  stTimer.pstProcedure->AddRef();
  return stTimer;
}
