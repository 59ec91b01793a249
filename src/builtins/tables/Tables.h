#pragma once

#include <cstdint>

#include "builtins/FonctionComposant.h"
#include "host/ComposantsFramework.h"

class IComposantVM;
struct STInfoAppelFonction;

// What the engine offers to programs, as it publishes it to other modules: addresses and layouts are theirs to
// keep. Names are French and English.

/// The body of a syntax: reads the arguments that the machine has prepared and hands the result back to it.
/// What goes wrong stands in the component's error object afterwards.
using EntreeFonction = uint32_t(STInfoAppelFonction& stAppel, IComposantVM& composant, void** ppArguments);

// One for each syntax, under the function's French name and the number of the syntax. Those that are not
// built are null: calls then hear that the function is not available.
#define FONCTION(...)
#define SYNTAXE(Nom, ...) [[gnu::weak]] EntreeFonction Fn##Nom;
#include "builtins/tables/Fonctions.def"

constexpr uint32_t kNombreFonctions = 259;
extern const STFonctionComposant gtabFonctions[kNombreFonctions];

/// The value of a constant: a number or a text, by its type.
union UValeurConstante {
  uint32_t nValeur;
  const char* pszTexte;
};
struct [[gnu::packed]] STConstanteComposant {
  const char* pszFrancais;
  const char* pszAnglais;
  uint32_t nDrapeaux;
  UValeurConstante valeur;
  uint8_t nReserve;
  uint8_t nType;
};
static_assert(sizeof(STConstanteComposant) == 18);
constexpr uint32_t kNombreConstantes = 566;

struct STProprieteComposant {
  const char* pszFrancais;
  const char* pszAnglais;
  uint32_t nDrapeaux;
  uint32_t nType;
  uint32_t nPropriete;
};
static_assert(sizeof(STProprieteComposant) == 20);
constexpr uint32_t kNombreProprietes = 35, kNombreColonnes = 15;
extern const STProprieteComposant gtabProprietes[kNombreProprietes];

/// Constants and variables lie in one piece.
struct [[gnu::packed]] STConstantesVariables {
  STConstanteComposant tabConstantes[kNombreConstantes];
  SEntreeVariable tabVariables[1];
  uint32_t nReserve;
};
extern const STConstantesVariables gstConstantesVariables;

/// What the engine answers about its tables; 0 for what it doesn't know.
extern "C" __attribute__((visibility("default"))) uint32_t InfoComposante(uint32_t nCode, uint32_t nIndice);
