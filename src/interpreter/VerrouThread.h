#pragma once

#include <cstdint>

class CContexteThreadExec;
class CModuleCode;
class CVM;
class CXError;

/// A lock that belongs to a thread and is handed to the longest waiting one: of the component calls and of
/// each code module. Owner and queue change under one process-wide lock.
struct stVerrouThread {
  uint32_t nProprietaire = 0;                 // thread identifier; 0: free
  uint32_t nProfondeur = 0;                   // of the owner's nested runs
  CContexteThreadExec* pclPremier = nullptr;  // who waits, oldest first
  CContexteThreadExec* pclDernier = nullptr;
};

/// 0: the lock is the caller's; 1: it is queued and waits on its own event; 2: failure.
[[nodiscard]] int32_t nPrendVerrou(stVerrouThread& stVerrou, CContexteThreadExec& contexte,
                                   CXError* pclErreur);
/// Takes the run lock of a module for the machine's thread and waits for it. Not taken when the threads of
/// the program run in parallel. False: the error is set on the machine.
[[nodiscard]] bool bAttendVerrouCode(CVM& vm, CModuleCode& module, bool& bPris);
/// One level less; at none the oldest waiter becomes the owner.
void LibereVerrou(stVerrouThread& stVerrou);
/// Leaves the queue in which the thread waits, if any.
void RetireAttenteVerrou(CContexteThreadExec& contexte);
