#pragma once

#include <cstdint>
#include <memory>

#include "foundation/strings/Sz.h"

class CContexteVM;
class CValeurDynamique;
class CVM;
class CXError;
struct STBlocCode;
struct SValeurVM;

/// What a program wants done with an error or exception: the language's constants ep...
enum GenreTraitement : uint32_t {
  kEpCode = 2,
  kEpAppelant = 0x53,
  kEpGotoCas = 0x101,
  kEpRetour = 0x111,
  kEpRenvoyer = 0x112,
  kEpRetourErreur = 0x115,
  kEpRenvoyerErreur = 0x116,
  kEpExecuteProcedure = 0x201,
  kEpAfficheFinTraitement = 0x202,
  kEpAfficheFinProgramme = 0x203,
  kEpAfficheRelance = 0x204,
  kEpAffiche = 0x205,

  kEpDansLeContexte = 0x100,    // bit of the kinds that resume or leave in the frame itself
  kEpAvecMessage = 0x80000000,  // bit: shows the error first
};

/// One handler of a frame. The frame owns its lists; the newest handler is the one that counts.
struct STDescripteurTraitement {
  explicit STDescripteurTraitement(CVM& vm);
  ~STDescripteurTraitement();

  CVM* pclVM;
  uint32_t nGenre = kEpCode;                    // GenreTraitement and bits
  std::unique_ptr<CValeurDynamique> pclValeur;  // to return
  STBlocCode* pstProcedure = nullptr;           // of kind kEpExecuteProcedure, with the context that holds it
  CContexteVM* pclContexte = nullptr;
  CXSz szTexte;
  STDescripteurTraitement* pstSuivant = nullptr;
};

/// The kind without its bits; of none, kEpCode.
inline uint32_t nGenreActif(const STDescripteurTraitement* pst) {
  return pst ? pst->nGenre & 0xFFFF : +kEpCode;
}

/// Reads a handler from the code: its value lies on the stack. The names of procedures' components take 8
/// bytes in the newer form. False: the error is on the machine.
[[nodiscard]] bool bLitDescripteurTraitement(CVM& vm, STDescripteurTraitement& stTraitement, bool bNomLong);
/// Fills a handler that the program makes while it runs.
[[nodiscard]] bool bRemplitDescripteurTraitement(CVM& vm, STDescripteurTraitement& stTraitement,
                                                 uint32_t nGenre, SValeurVM* pclValeur, CXError* pclErreur);
