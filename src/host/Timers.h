#pragma once

#include <atomic>
#include <cstdint>

class CQDCallback;
class CVM;
class CXObjetEnregistre;
struct STBlocCode;

enum DrapeauTimer : uint32_t {
  kTimerUneFois = 1,  // ends before its procedure runs
  kTimerSysteme = 2,
};

/// A timer of the language, as the module that makes it tick knows it. The host keeps it for the next one
/// when it has ended.
struct STTimer {
  CXObjetEnregistre* pstProcedure;
  int32_t nNumero;    // in the program; from 1
  uint32_t hTimer;    // 0: ended
  void* pclContexte;  // project of the machine that started it; with a reference
  uint32_t nContexte;
  void* pListe;  // of that machine's timers
  CQDCallback* pclContexteDonnees;
  uint32_t nDrapeaux;  // DrapeauTimer
};
static_assert(sizeof(STTimer) == 32);

inline std::atomic<bool> gbTimersSuspendus = false;  // all skip their procedures

/// Runs a procedure on the machine after each period, in hundredths of a second. Takes over the reference;
/// the bound arguments serve each run. Answers the number, 0 after a failure; the number -1 asks for a new
/// one.
uint32_t nCreeTimer(CVM& vm, CXObjetEnregistre* pstProcedure, uint32_t nPeriode, int32_t nNumero,
                    uint32_t nDrapeaux);
void FinTimer(uint32_t nNumero, bool bLibereInstance);
/// Ends those of the machine that run the procedure.
void ArreteTimersProcedure(CVM& vm, const STBlocCode& stBloc);
void ArreteTimersVM(CVM& vm);  // all of them: the machine goes

/// The body of the functions that start timers: of the procedure of that name.
uint32_t nLanceTimer(CVM& vm, const char* pszProcedure, CXError* pclErreur, uint32_t nPeriode,
                     int32_t nNumero, uint32_t nDrapeaux);
