#pragma once

// The numbered texts that modules hand to each other.

#include <cstdint>

/// What a module's message entry is asked with (code 3).
struct SDemandeMessage {
  uint32_t nTaille;  // of this record
  uint32_t nMessage;
  char* pszTampon;
  uint32_t nCapacite;
  uint32_t nLongueur;  // answer: what was written; 0: there is no such text
};
static_assert(sizeof(SDemandeMessage) == 20);

/// The message entry of a module. Code 1 names the alternative message file (null or empty: none), 3 fills a
/// request and answers its length, 4 answers the attribute of a message, -1 when there is none.
extern "C" __attribute__((visibility("default"))) int32_t CommandeComposante(uint32_t nCode,
                                                                             uint32_t nArgument);
