#pragma once

#include <cstdint>

class CXError;

/// What shows that compiled code wants a newer engine.
enum RaisonVersion : uint32_t {
  kVersionRecente,
  kNouvelleFonction,
  kNouveauType,
  kNouveauMessage,
  kNouvellePropriete,
  kNouvelAccesseur,
};

/// The value is the format of the code for the first two reasons, the type or message for the next two. The
/// place tells developers where the engine gave up; -1: none. Without an error object nothing is reported.
void SignaleCodeTropRecent(CXError* pclErreur, RaisonVersion eRaison, uint32_t nValeur, int32_t nLieu,
                           int32_t nInstruction = -1, int32_t nMot = -1);
void SignaleCodeTropAncien(CXError* pclErreur, uint32_t nVersion);
