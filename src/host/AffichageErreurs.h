#pragma once

#include <cstdint>

#include "foundation/strings/Sz.h"

class CVM;
class CXError;

/// The windows that show errors.
class IAffichageErreurs {
 public:
  enum Reponse : int32_t { kContinue = 1, kDebogue = 2, kTermine = 3 };
  enum Bouton : int32_t { kReessaye, kAnnule, kFinTraitement, kFinProgramme, kRelance, kVaDeboguer };

  /// Tools: offers the debugger. Restart: offers to start the program again. Process: only the process ends.
  virtual int32_t nAfficheException(CVM& vm, const CXError& erreur, bool bOutils, bool bRelance,
                                    bool bProcessus) = 0;
  virtual int32_t nAfficheErreurNonFatale(CVM& vm, const CXError& erreur) = 0;
  /// Whether to go on after an error, or to look at it in the debugger.
  virtual int32_t nQuestionErreur(CVM& vm, const CXError& erreur) = 0;
  /// The dialogue of a handler: 1 before its procedure runs, 2 goes on, 3 ends the process, 4 the program, 5
  /// starts it again. Answers the Bouton.
  virtual int32_t nDialogue(uint32_t nGenre, CVM& vm, const CXError& erreur) = 0;

 protected:
  ~IAffichageErreurs() = default;
};

// Set by the host.
/// Null: there are no windows. The texts then go to where the system puts messages.
extern IAffichageErreurs* gpiAffichageErreurs;
inline bool gbSansAffichage = false;  // the program was started to show no errors
inline bool gbModeWeb = false;        // a browser shows the program's windows
inline bool gbMontreErreursNonFatales = false;

/// Handlers of the program also take errors of code that an outside caller runs.
inline bool gbTraitementsAppelExterne = false;
/// What such a caller learns of an error; null: none wants to know.
struct SErreurAppelExterne {
  uint32_t nErreur = 0;
  CXSz szRapport;
};
inline SErreurAppelExterne* gpstErreurAppelExterne = nullptr;

void AfficheSansFenetre(const CXError& erreur);  // to where the system puts messages
// As the operations of the interface, where anything may be shown: else the code goes on.
int32_t nAfficheException(CVM& vm, const CXError& erreur, bool bOutils, bool bRelance, bool bProcessus);
int32_t nAfficheErreurNonFatale(CVM& vm, const CXError& erreur);
int32_t nQuestionErreur(CVM& vm, const CXError& erreur);
int32_t nDialogueErreur(uint32_t nGenre, CVM& vm, const CXError& erreur);
