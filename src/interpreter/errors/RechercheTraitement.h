#pragma once

#include <cstdint>

#include "interpreter/VM.h"
#include "interpreter/errors/Traitement.h"
#include "project/code/ContexteExecution.h"

/// What the search for a handler has found. Beside the kinds of handlers the code takes these values.
struct SRechercheTraitement {
  enum Code : uint32_t {
    kRappelle = 0x8001,  // make the failed call again
    kVersBloc = 0x8102,  // the frame goes on in its protected block,
    kVersCas = 0x8103,   // or in a case that it has noted
    kRemis = 0x8104,     // to another part of the system
  };

  uint32_t nCode = kEpCode;  // nothing
  CVM* pclVM = nullptr;      // that has the handler
  CContexteExecution* pclContexte = nullptr;
  STDescripteurTraitement* pstTraitement = nullptr;
  bool bRetenu = false;  // the frame has ended: it can only run again
};

/// Sends a frame where a handler of that kind wants it. False: the frame has no such place, or the kind none.
bool bDirigeContexte(CContexteExecution& contexte, uint32_t nGenre, bool bException);
/// The same for a kind that a handler procedure has answered; the frames inside of that one end.
bool bDirigeApresProcedure(CVM& vm, SRechercheTraitement& stRecherche, bool bException);
/// Leaves the frames inside of the one that has taken an error.
void QuitteContextesInternes(CVM& vm, const CContexteExecution& contexte, MarqueSortie eSortie);
/// Makes a frame that has ended run again once the code that runs has been left.
void FaitAttendre(CVM& vm, SRechercheTraitement& stRecherche, bool bException);
/// Runs the handler procedure. Its answer becomes the code. False: it did not run to its end.
[[nodiscard]] bool bAppelleProcedureTraitement(CVM& vm, SRechercheTraitement& stRecherche);
