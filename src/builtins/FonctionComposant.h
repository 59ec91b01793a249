#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>

#include "foundation/errors/Messages.h"

// The functions that a component offers to programs, as its tables give them to the engine, and the engine's
// own to others.

/// Parameter codes for which a function gets a C text: names of files, procedures, windows and the like.
constexpr bool bParametreTexteC(uint8_t nType) {
  constexpr uint8_t ktabCodes[] = {0x12, 0x26, 0x2F, 0x31, 0x43, 0x44, 0x55};
  return std::ranges::find(ktabCodes, nType) != std::end(ktabCodes);
}

/// One way to call a function.
struct STSyntaxeFonction {
  enum : uint32_t {
    SF_NOMBRE = 0x7F,       // of the declared parameters
    SF_LISTE = 0x80,        // more arguments may follow
    SF_OBJET = 0x100,       // works on the object that is the first argument
    SF_CONVERTIT = 0x8000,  // of a parameter code: texts and numbers may stand for each other
  };

  void* pfnEntree;  // null: not available
  uint32_t nReserve;
  const uint32_t* pnSignature;  // codes of the result and of each parameter, then 0
  uint32_t nParametres;
};

struct STFonctionComposant {
  const char* pszFrancais;
  const char* pszAnglais;
  uint32_t nDrapeaux;
  uint16_t nFonction;  // its number in the component
  uint8_t nComposant;
  uint8_t nSyntaxes;
  const STSyntaxeFonction* pstSyntaxes;  // null: not available

  /// In the language of messages.
  const char* pszNom() const { return gnLangue == kLangueFrancais ? pszFrancais : pszAnglais; }
};

static_assert(sizeof(STSyntaxeFonction) == 16 && sizeof(STFonctionComposant) == 20);
