#pragma once

#include <cstdint>

#include "values/dynamic/ValeurDynamique.h"

class CVM;
struct SValeurVM;

/// A buffer handed to an external function: its bytes stay those of the argument's text. The machine keeps
/// these holders until the call ends.
struct SPorteurTemporaire {
  SPorteurTemporaire* pSuivant;
  CValeurDynamique porteur;
};
void LiberePorteursTemporaires(CVM& vm);

/// The address that an external function gets for an argument of that type: a variable of exactly this type
/// gives its own storage, which the function may change; any other value is converted in its cell. Null: not
/// possible; the machine's error may tell why.
void* pGetAdresseArgument(CVM& vm, SValeurVM& valeur, uint16_t wCode);
