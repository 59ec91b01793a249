#pragma once

#include <cstdint>

#include "values/Valeur.h"

class CXSerialBuffer;

// Types as compiled code and saved states write them. The context gives the names of classes; the catalogue
// finds or makes the descriptions. In a structure's own members its type is written short.

void bEcritValeurTypee(CXSerialBuffer& buffer, const STypeVM& stType, void* pclContexteTypes,
                       uint32_t nOptions, const CDescriptionType* pclStructure = nullptr);
[[nodiscard]] bool bLitValeurTypee(CXSerialBuffer& buffer, STypeVM& stType, uint32_t nOptions,
                                   void* pclCatalogue, CDescriptionType* pclStructure = nullptr);
