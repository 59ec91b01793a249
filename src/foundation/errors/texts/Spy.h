#pragma once

#include <cstdint>

/// Adds a line, prefix and suffix included, to the file of the spy tool that watches this process
/// ("XASSERT.INI"). False: there is none, or the line could not be written.
bool XAssert(const char* pszTexte, const char* pszPrefixe, const char* pszSuffixe);

/// What the spy tool asks for: bits 0x1, 0x2 and 0x4. Some of its requests count only when bit 0x40 of the
/// host's mode word is set.
uint32_t nGetDrapeauxSpy(uint32_t nModeHote);
