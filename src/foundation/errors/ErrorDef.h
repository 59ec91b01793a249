#pragma once

#include <cstdint>
#include <span>

#include "foundation/errors/Error.h"

/// One error that the engine can raise.
struct SErrorDef {
  constexpr SErrorDef(uint32_t nErreur, uint32_t nMessage, int32_t nNiveau = NE_ERREUR, int32_t nCode = -1)
      : nErreur(nErreur),
        nMessage(nMessage),
        nCodePublic(nCode < 0 ? static_cast<int32_t>(nErreur) : nCode),
        nNiveau(nNiveau) {}

  uint32_t nErreur;
  uint32_t nMessage;
  int32_t nCodePublic;  // what programs and users see
  int32_t nNiveau;
};

/// All definitions, by ascending identifier.
std::span<const SErrorDef> DefinitionsErreurs();
/// Null: there is no such error.
const SErrorDef* pstChercheErreur(uint32_t nErreur);
