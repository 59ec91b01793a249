#pragma once

#include <cstdint>

#include "values/Valeur.h"

class CCatalogueTypes;
class CXSerialBuffer;

// Types as compiled code and saved states write them. Without a catalogue only types without a description
// can be read. In a structure's own members its type is written short.

enum OptionTypes : uint32_t {
  OT_CLASSES_EXTERNES = 1,    // find the classes of external objects
  OT_SANS_NOM_EXTERNE = 2,    // their names are not there
  OT_STRUCTURES_CONNUES = 4,  // structures are named, not described
  OT_TEXTES_PROJET = 16,      // 8-bit strings become those of the project, which may be Unicode
};

void bEcritValeurTypee(CXSerialBuffer& buffer, const STypeVM& stType, CCatalogueTypes* pclTypes,
                       uint32_t nOptions, const CDescriptionType* pclStructure = nullptr);
/// Replaces the type. False: it is damaged, unknown, or refers to something unknown; the type is then empty.
[[nodiscard]] bool bLitValeurTypee(CXSerialBuffer& buffer, STypeVM& stType, uint32_t nOptions,
                                   CCatalogueTypes* pclTypes, CDescriptionType* pclStructure = nullptr);
