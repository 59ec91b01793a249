#pragma once

#include <atomic>
#include <cstdint>
#include <string>

class CVM;
class CXError;

/// The end of the program. Only the first request counts; the run then unwinds by itself, and who runs the
/// program ends it.
struct SFinProgramme {
  std::atomic<bool> bDemandee = false;
  std::atomic<bool> bRelance = false;  // the program is to start again
  bool bCodeFermeture = true;          // the project's closing code is to run
  std::string texte;                   // shown after the run
  /// Told of an end with its cause, by whoever started the program.
  void (*pfnRappel)(const CXError* pclCause, void* pUtilisateur, uint32_t nReserve) = nullptr;
  void* pUtilisateur = nullptr;
  /// Told of the end once, with a text or null: a launcher that goes on itself.
  void (*pfnRappelTexte)(const char* pszTexte, void* pUtilisateur, uint32_t nReserve) = nullptr;
  void* pUtilisateurTexte = nullptr;
};
extern SFinProgramme gstFinProgramme;

// From any thread.
/// Stops all machines. The text is shown after the run; null: none. Without bSilencieux whoever embeds the
/// engine hears the text too.
void ArreteProgramme(const char* pszTexte, bool bCodeFermeture, bool bSilencieux);
// For the program that a machine runs, which needn't be the host's.
void ArreteProgramme(CVM& vm);
void ArreteProgrammeAvecCode(CVM& vm, bool bRelance, const CXError* pclCause);
