#pragma once

#include "values/Types.h"

// What the writer and the reader of saved values share.

constexpr uint32_t kMarqueUnicode = 0x80000000;  // before the text: counted in 16-bit units
constexpr uint32_t kOptionsTypes = 16;

/// Whether values of the type have a saved form.
inline bool bSeSauve(uint16_t wCode) {
  switch (wCode) {
    case zqVariant:
    case zqVariableComposée:
    case zqStructure:
    case zqInstance:
    case kInstanceDynamique:
    case kInstanceQuelconque:
    case zqTableauAssociatif:
    case zqTypeAvancé:
    case kObjetDynamique:
    case zqConteneur:
    case kTableauDynamique:
    case kStructureDynamique:
      return true;
    default:
      return wCode != zqInconnu && wCode <= zqBuffer && wCode != zqHandle && wCode != zqTexteAnsi;
  }
}

/// Bytes of a value that is saved as it lies there, without the closing NUL of dates and times; 0: another
/// form.
inline uint32_t nTailleSauvee(uint16_t wCode) {
  switch (wCode) {
    case zqDate:
    case zqHeure:
      return ProprietesType(wCode).nTaille - 1;
    case zqDateHeure:
    case zqDurée:
      return ProprietesType(wCode).nTaille;
    default:
      return wCode <= zqRéel_8 ? ProprietesType(wCode).nTaille : 0;
  }
}

/// The option word of an associative array that must be the same in both.
inline uint32_t nOptionsSauvees(uint32_t nOptions) {
  return nOptions & 0xFFFF;
}
