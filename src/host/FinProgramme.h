#pragma once

#include <atomic>

class CVM;
class CXError;

/// The end of the program. Asking for it stops every machine; who runs the program then ends it.
struct SFinProgramme {
  std::atomic<bool> bDemandee = false;
  std::atomic<bool> bRelance = false;  // the program is to start again
  /// Told of an end with its cause, by whoever started the program.
  void (*pfnRappel)(const CXError* pclCause, void* pUtilisateur) = nullptr;
  void* pUtilisateur = nullptr;
};
extern SFinProgramme gstFinProgramme;

void ArreteProgramme(CVM& vm);
void ArreteProgrammeAvecCode(CVM& vm, bool bRelance, const CXError* pclCause);
