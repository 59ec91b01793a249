#pragma once

#include <cstdint>
#include <type_traits>

#include "builtins/Appel.h"
#include "builtins/FonctionComposant.h"
#include "host/ComposantsFramework.h"

// What the engine offers to programs, as it publishes it to other modules: addresses and layouts are theirs
// to keep. Names are French and English.

// For each syntax its entry, under the function's French name and the number of the syntax, and its
// signature. Entries that are not built are null: calls then hear that the function is not available.
#define FONCTION(...)
#define SYNTAXE(Nom, nParametres, ...)                                                                    \
  [[gnu::weak]] std::conditional_t<((nParametres)&STSyntaxeFonction::SF_OBJET) != 0, EntreeFonctionObjet, \
                                   EntreeFonction>                                                        \
      Fn##Nom;                                                                                            \
  inline constexpr uint32_t kSignature##Nom[] = {__VA_ARGS__, 0};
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
