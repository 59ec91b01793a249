#pragma once

#include <cstdint>

#include "kovalin/codes.h"

class CXSz;
struct STypeVM;

/// What only the owners of classes, structures, arrays, containers and native objects know about their types.
/// They set it when the library loads; the storage is that of a value of the type, or null.
struct SConnaissanceTypes {
  /// The name of a class or structure; null: it has no description.
  const char* (*pfnNom)(const STypeVM& stType) = nullptr;
  /// The name of a native object's class, from its description or its value; null: neither tells.
  const char* (*pfnNomObjet)(const STypeVM& stType, const void* pStockage, uint32_t nContexte) = nullptr;
  uint32_t (*pfnGenreConteneur)(const STypeVM& stType) = nullptr;
  /// The type of the elements of the dynamic array that a storage holds; null: none.
  const STypeVM* (*pfnTypeElements)(const void* pStockage) = nullptr;
};
extern SConnaissanceTypes gstConnaissanceTypes;

/// The name of a value's type for messages. Without a storage the name is less precise.
void NomTypeMessage(CXSz& szNom, const STypeVM& stType, const void* pStockage = nullptr,
                    uint32_t nContexte = 0);
/// The name of a plain type code.
bool __NomTypeMessageSimple(uint32_t nCode, CXSz& szNom);
