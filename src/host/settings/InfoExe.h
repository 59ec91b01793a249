#pragma once

#include <cstdint>
#include <string>

/// Where a program file keeps the library of its project: the position in the file itself, or 0 when there is
/// none or it lies beside the program. Tells its file name too.
uint64_t nLitInfoExe(const char* pszProgramme, std::string* pNom = nullptr);
