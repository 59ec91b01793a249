#pragma once

#include <cstdint>

class CXSz;

/// A version text of a program or module file, "CompanyName" for example. False: the file has none.
bool bLitInfoVersion(const char* pszFichier, const char* pszCle, CXSz& szTexte);

/// A new identifier, made of the time and a counter.
uint64_t nGenereIdentifiantUnique();

/// Terminal servers are unknown to the systems that the engine runs on.
constexpr bool bEstServeurTerminal() {
  return false;
}
