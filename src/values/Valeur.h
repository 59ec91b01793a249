#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

#include "kovalin/codes.h"

class CDescriptionType;
class CVM;
class CInstanceClasse;
class CWrapperObjet;

/// A full type in 6 bytes: the code and a word that depends on it: a counted description (classes,
/// structures, arrays, containers), an owned name (107, 4203), the format of a numeric, a declared length, or
/// 0.
#pragma pack(push, 1)
struct STypeVM {
  uint16_t wCode = 0;
  uint32_t nDescription = 0;  // unaligned inside a cell: read and write it by value

  void Libere();  // releases what the description word holds; the code stays
  void Vide();
  static void Copie(const STypeVM& source, STypeVM& cible);  // releases what the target held
  void SetDescription(CDescriptionType* pclDescription);     // adds a reference
  uint32_t nGetTaille() const;                               // bytes in native storage
  uint32_t nGetTailleCible(uint32_t nDisposition) const;     // in target layout 0 to 5
  static bool bEgal(const STypeVM& a, const STypeVM& b);
  static bool bCompatible(const STypeVM& declare, const STypeVM& donne);

  uint16_t wCodeNu() const { return wCode & kMasqueType; }
  bool bNul() const { return (wCode & kTypeNull) != 0; }
  template <class T>
  T* pDescription() const {
    return reinterpret_cast<T*>(nDescription);
  }
};

/// A value of the language: on the evaluation stack, in locals, parameters and results, and as other modules
/// receive it. Setters treat a cell as empty; who reuses a cell clears it first. A cell owns its content
/// exactly when its release flag is set.
struct SValeurVM {
  uint8_t tabContenu[12] = {};  // the value in place, or a pointer to its content
  STypeVM stType;
  uint16_t wReserve = 0;
  uint32_t nLiberation = 0;

  template <class T>
  T Contenu(size_t nPosition = 0) const {
    T valeur;
    std::memcpy(&valeur, tabContenu + nPosition, sizeof valeur);
    return valeur;
  }
  template <class T>
  void SetContenu(T valeur, size_t nPosition = 0) {
    static_assert(sizeof valeur <= sizeof tabContenu);
    std::memcpy(tabContenu + nPosition, &valeur, sizeof valeur);
  }
  void* pContenu() const { return Contenu<void*>(); }

  /// Takes the content out of the cell, then releases it: a release can run program code that meets this
  /// cell.
  void Libere(CVM* pclVM) {
    if (nLiberation) LibereContenu(pclVM);
  }
  void LibereContenu(CVM* pclVM);                                     // whatever the flag
  static void Copie(const SValeurVM& source, SValeurVM& cible);       // the target counts as empty
  static void CopieBrute(const SValeurVM& source, SValeurVM& cible);  // content not shared or duplicated
  static void Deplace(SValeurVM& cible, SValeurVM& source);
  static void Remplace(SValeurVM& cible, SValeurVM& source, CVM* pclVM);

  void SetInstance(CInstanceClasse* pclInstance, CDescriptionType** ppclDescription);
  void SetStructure(CDescriptionType* pclDescription, void* pStockage);
  void SetObjet(CWrapperObjet* pclObjet);  // takes over the caller's reference
};
#pragma pack(pop)
static_assert(sizeof(STypeVM) == 6);
static_assert(sizeof(SValeurVM) == 24 && offsetof(SValeurVM, stType) == 12 &&
              offsetof(SValeurVM, nLiberation) == 20);

/// How the content of a type is released and how a copied cell gets its own part in it. Each owner of a type
/// registers its row when the library loads; codes without a row hold nothing to release.
struct SActionsType {
  void (*pfnLibere)(SValeurVM& valeur, CVM* pclVM) = nullptr;
  void (*pfnPartage)(SValeurVM& copie) = nullptr;  // the copy's payload still is the source's
};
void SetActionsType(uint16_t wCode, SActionsType stActions);

// Properties of types, indexed by the low byte of the code.
extern const uint8_t gtabLiberation[256];     // release flag of a cell
extern const uint16_t gtabTailleNative[256];  // bytes in native storage
bool bTypeAMembres(uint16_t wCode);
