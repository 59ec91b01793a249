#pragma once

#include <cstdint>

// What component modules export, and the engine itself. Any entry may be missing.

class CXError;

/// An interface that a module offers, or one that it needs of another.
struct STInterfaceOfferte {
  uint32_t nService, nVersion, nVersionCompatible;
};
struct STInterfaceRequise {
  uint32_t nModule, nService, nVersion;
};

using EntreeQueryProxy = void* (*)(uint32_t nService);
using EntreeQueryProxyEx = void* (*)(uint32_t nService, uint32_t nGenre, uint32_t nMode, uint32_t nReserve);
using EntreeDeclareProxy = void (*)(const STInterfaceOfferte** ppstOffertes, uint16_t* pnOffertes,
                                    const STInterfaceRequise** ppstRequises, uint16_t* pnRequises);
using EntreeCommande = int32_t (*)(uint32_t nCode, uint32_t nArgument);
using EntreeExecution = uint32_t (*)(uint32_t nMessage, uint32_t nArgument);
using EntreeInfoComposante = uint32_t (*)(uint32_t nCode, uint32_t nIndice);
using EntreeInitServices = int32_t (*)(void* hModule, uint32_t nVersion, uint32_t nOption);

/// Messages of the "Execution" entry. 0 answers those that a module doesn't know.
enum MessageExecution : uint32_t {
  kExecutionTermine = 3052,    // to the engine: the operations
  kExecutionParametre = 3053,  // of CParametresMoteur
  kExecutionSource = 3984,     // the module handle of the engine's resources
  kExecutionSourceEx = 3985,   // STSourceMessages
  kExecutionFin = 4875,
  kExecutionParametres = 4876,  // STParametresExecution
  kExecutionParametresEx = 4877,
  kExecutionLangue = 5123,
  kExecutionMessage5238 = 5238,
};
struct STSourceMessages {
  uint32_t nTaille = sizeof(STSourceMessages);
  void* hModule;
  uint32_t nGenre, nMode;
};
static_assert(sizeof(STSourceMessages) == 16);
struct STParametresExecution {
  uint32_t nJeuCaracteres = 127;
  const void* pstLocale = nullptr;
  uint32_t nMot = 0;
};
static_assert(sizeof(STParametresExecution) == 12);

/// What "InfoComposante" tells of a component. Other codes answer 0.
enum InfoComposant : uint32_t {
  kInfoInterface = 0,
  kInfoVersion = 2,
  kInfoVersionCompatible = 3,
  kInfoTexte = 4,
  kInfoMatrice = 13,  // which properties each type has
  kInfoNombreColonnes = 14,
  kInfoConstantes = 23,
  kInfoNombreConstantes = 24,
  kInfoVariables = 25,
  kInfoNombreVariables = 26,
  kInfoTypesObjets = 29,
  kInfoNombreTypesObjets = 30,
  kInfoDescripteursTypes = 31,
  kInfoNombreDescripteursTypes = 32,
  kInfoFonctions = 33,
  kInfoNombreFonctions = 34,
  kInfoProprietes = 35,
  kInfoNombreProprietes = 36,
};
