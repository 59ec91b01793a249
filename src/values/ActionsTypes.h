#pragma once

#include <cstdint>

class CDescriptionType;
class CVM;
class CXError;
struct SValeurVM;
struct STypeVM;

/// What only the owner of a type can do with its values. Owners give their rows when the library loads; the
/// engine's plain types have theirs from the start. No function is called for a null content.
struct SActionsType {
  /// Releases the content of a cell that nobody else can reach any more.
  void (*pfnLibere)(SValeurVM& valeur, CVM* pclVM) = nullptr;
  /// Gives a copied cell, whose payload still is the source's, its own part in the content.
  void (*pfnPartage)(SValeurVM& copie) = nullptr;
  /// Whether two descriptions make the same type; without it only the same description does.
  bool (*pfnMemeType)(const STypeVM& a, const STypeVM& b) = nullptr;
  /// For instances (37) and native objects (111): the place that holds the description of the object's own
  /// class; null when it has none.
  CDescriptionType** (*pfnPlaceDescription)(void* pObjet) = nullptr;
  /// Whether an object that references still hold has not been freed or gone.
  bool (*pfnVerifie)(void* pObjet, CXError* pclErreur) = nullptr;
};

void SetActionsType(uint16_t wCode, const SActionsType& stActions);
const SActionsType& ActionsType(uint16_t wCode);  // the null bit does not count
