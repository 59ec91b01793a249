#pragma once

#include <array>
#include <cstdint>

#include "kovalin/codes.h"

// Codes that only the engine and compiled programs use.
constexpr uint16_t kAutomationDynamique = kTypeDynamique | zqAutomation;
constexpr uint16_t kTableauDynamique = kTypeDynamique | zqTableau;
constexpr uint16_t kStructureDynamique = kTypeDynamique | zqStructure;
constexpr uint16_t kInstanceDynamique = kTypeDynamique | zqInstance;
constexpr uint16_t kDotNetDynamique = kTypeDynamique | zqObjetDotNet;
constexpr uint16_t kObjetVariant = 50;
constexpr uint16_t kNomType = 107;  // a name stands for the type
constexpr uint16_t kToutType = 73;  // declares what takes any value, as 31 does
constexpr uint16_t kInterface = 108;
constexpr uint16_t kVariable = 109;
constexpr uint16_t kNomTypeDynamique = kTypeDynamique | kNomType;
constexpr uint16_t kObjetDynamique = kTypeDynamique | zqTypeAvancé;
constexpr uint16_t kInstanceQuelconque = 0x4000 | zqInstance;  // a type that accepts every instance

/// What the storage of a type needs beyond its bytes.
enum BesoinStockage : uint8_t {
  BS_INITIALISATION = 1,  // an initial value other than zeros
  BS_LIBERATION = 2,      // owns content
  BS_REFERENCE = 4,
  BS_PARTAGE = 8,  // a raw copy needs references of its own
};

/// Sizes in the memory layouts 0 to 5 of programs: this machine's (0) and others that compiled code knows.
using TaillesCible = std::array<uint8_t, 6>;

/// What is fixed for each type. Variables choose their class by it too.
struct SProprietesType {
  uint8_t bLiberation = 0;  // release flag of a cell
  uint8_t nTaille = 0;      // bytes in native storage; 0: the type record tells, or there is none
  uint8_t nTaillePile = 0;  // bytes as an argument on the machine stack
  uint8_t nStockage = 0;    // BesoinStockage
  TaillesCible tabTaillesCible{};
};
extern const std::array<SProprietesType, 256> gtabProprietesTypes;

inline const SProprietesType& ProprietesType(uint16_t wCode) {
  return gtabProprietesTypes[wCode & 0xFF];
}

bool bTypeAMembres(uint16_t wCode);

/// The memory layout of the running project, or of the dump that is being read. In two of them strings are
/// Unicode.
inline int32_t gnModeleMemoire = 0;
inline bool bProjetUnicode() {
  return gnModeleMemoire == 1 || gnModeleMemoire == 3;
}
