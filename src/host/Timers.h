#pragma once

#include <cstdint>
#include <deque>
#include <mutex>

class CQDCallback;
class CVM;
class CXError;
class CXObjetEnregistre;
struct STBlocCode;

enum DrapeauTimer : uint32_t {
  kTimerUneFois = 1,  // ends before its procedure runs
  kTimerSysteme = 2,
};

/// A timer of the language, as the module of windows knows it, which makes it tick. The record stays when the
/// timer has ended: a late tick still finds it, and the next timer uses it again.
struct STTimer {
  CXObjetEnregistre* pstProcedure = nullptr;  // with a reference
  int32_t nNumero = 0;                        // in the program; from 1
  uint32_t hTimer = 0;                        // the module's; 0: not running
  uint32_t tabReserve[2] = {};
  CVM* pclVM = nullptr;  // that started it and runs its procedure; null: the record is free
  CQDCallback* pclContexteDonnees = nullptr;
  uint32_t nDrapeaux = 0;  // DrapeauTimer
};
static_assert(sizeof(STTimer) == 32);

/// All timers of the process.
struct SListeTimers {
  std::mutex clVerrou;
  std::deque<STTimer> tabTimers;
};

/// Runs a procedure on the machine after each period, in hundredths of a second. Takes over the reference;
/// the bound arguments serve each run. Answers the number, 0 after a failure; the number -1 asks for a free
/// one, the number of a running timer starts it anew.
uint32_t nCreeTimer(CVM& vm, CXObjetEnregistre* pstProcedure, uint32_t nPeriode, int32_t nNumero,
                    uint32_t nDrapeaux);
void FinTimer(int32_t nNumero);
/// Ends those of the machine that run the procedure.
void ArreteTimersProcedure(CVM& vm, const STBlocCode& stBloc);
void ArreteTimersVM(CVM& vm);  // all of them: the machine or its thread goes
void ArreteTimers();           // of the whole program
/// The timer for the run of a tick on the machine: it can end, and another one take its record, meanwhile.
/// The procedure comes with a reference; null: the timer has ended.
STTimer stPrendTimer(const STTimer& stTimer, const CVM& vm);

/// The body of the functions that start timers: of the procedure of that name.
uint32_t nLanceTimer(CVM& vm, const char* pszProcedure, CXError* pclErreur, uint32_t nPeriode,
                     int32_t nNumero, uint32_t nDrapeaux);
