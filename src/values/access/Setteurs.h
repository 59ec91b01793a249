#pragma once

#include "values/Valeur.h"

class CXError;

/// Makes a cell, which counts as empty, a value of the data of a native storage. The type record describes
/// the storage; null stands for a plain one. False: the data cannot be taken, and the cell owns nothing.
using SetteurNatif = bool (*)(SValeurVM& cellule, const void* pDonnees, const STypeVM* pstType,
                              CXError* pclErreur);

/// By the low byte of the code; null where a value cannot be made from native data. The owners of elements,
/// native objects and arrays put in theirs (57, 108, 111 and 112) when the library loads.
extern std::array<SetteurNatif, 256> gpfnSetNatif;

/// The setter of a code, whose null bit becomes the cell's. False also without a setter.
bool bSetNatif(SValeurVM& cellule, uint16_t wCode, const void* pDonnees, const STypeVM* pstType = nullptr,
               CXError* pclErreur = nullptr);

/// Type 19, a copy of the text; empty for a null or refused one.
void SetValeurPsz(SValeurVM& cellule, const char* pszTexte);
