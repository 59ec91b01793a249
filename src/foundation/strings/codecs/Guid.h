#pragma once

#include <cstdint>

struct SGuid {
  uint32_t nData1 = 0;
  uint16_t nData2 = 0;
  uint16_t nData3 = 0;
  uint8_t tabData4[8] = {};

  bool operator==(const SGuid&) const = default;
};
static_assert(sizeof(SGuid) == 16);

/// 32 upper-case hexadecimal digits and a NUL; answers 32.
int32_t GuidVersTexte(const SGuid& guid, char* pszTexte);

/// Whether a text starts with 32 hexadecimal digits.
bool bEstTexteGuid(const char* pszTexte);

/// False, with the GUID as it was, for any other text.
[[nodiscard]] bool bTexteVersGuid(const char* pszTexte, SGuid& guid);
