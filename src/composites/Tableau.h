#pragma once

#include <cstdint>
#include <span>

class CTableau;
class CVM;
class CXError;
struct STypeVM;

// The arrays of the language.

/// A new one with a reference and initial values. Null: the error is on the machine.
CTableau* pclCreeTableauDimensionne(CVM& vm, const STypeVM& stElement, std::span<const int32_t> dimensions);
uint32_t nGetTailleElement(const CTableau& tableau);  // in bytes
/// Where an element lies; the array may grow for it. The first subscript is nBase. Null: there is none.
void* pGetAdresseElementTableau(CTableau& tableau, std::span<const int32_t> indices, int32_t nBase, CVM& vm,
                                CXError* pclErreur);
