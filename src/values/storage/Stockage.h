#pragma once

#include "values/Valeur.h"

// Native storage: how variables, members, array elements and parameters keep a value. The type record tells
// the number of bytes (STypeVM::nGetTaille) and what lies in them: scalars, numerics with a precision and
// texts with a declared length lie in place, other texts and objects behind a handle. The bytes may lie at
// any address. What holds nothing yet is all zeros.
//
// Who needs a value of a storage, or puts one there, does it with LitStockage and EcritStockage.

/// The value as a cell, which counts as empty. Texts, objects and containers are shared, fixed arrays and
/// structures stay where they are. False: the cell is empty; an error is set only when it tells more.
[[nodiscard]] bool LitStockage(const void* pStockage, const STypeVM& stType, SValeurVM& valeur,
                               CXError* pclErreur);

/// Converts a value to the storage's type and replaces what it held. A CodeResultat, reported already as a
/// warning or an error; from 100 on the storage is unchanged. A text that is cut is CR_TEXTE_COUPE. Composite
/// values are refused: their owners assign them.
int32_t EcritStockage(void* pStockage, const STypeVM& stType, const SValeurVM& valeur, CVM* pclVM,
                      CXError* pclErreur);

/// A copy of the value with its own type, which a cell does not always keep.
[[nodiscard]] bool bRemplitValeurDynamique(const void* pStockage, const STypeVM& stType,
                                           CValeurDynamique& porteur, CVM* pclVM, CXError* pclErreur);

/// Whether a value is null, zero or without content; strings and buffers never are unless null. False: the
/// question makes no sense for the type (error 1098), or the date or time is none (1104, 1103).
[[nodiscard]] bool bValeurEstVide(const SValeurVM& valeur, bool& bVide, CVM* pclVM, CXError* pclErreur);
/// The same for a storage. A variant is empty only when it has no value.
[[nodiscard]] bool bValeurEstVide(const void* pStockage, const STypeVM& stType, bool& bVide, CVM* pclVM,
                                  CXError* pclErreur);

/// How the elements of an array or structure become text.
enum CategorieType : int32_t {
  CT_PAR_VALEUR,  // through a cell: numerics, texts of declared length
  CT_DIRECTE,     // straight from the storage
  CT_STRUCTURE,   // member by member
  CT_AUTRE,
};
CategorieType nCategorieType(const STypeVM& stType);
