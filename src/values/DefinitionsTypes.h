#pragma once

#include <cstdint>

#include "foundation/strings/Sz.h"

class IObjetReference;
struct STypeVM;

/// What programs can learn about a type. Classes, structures and containers have theirs in their
/// descriptions.
class IDescriptionObjet {
 public:
  virtual int32_t AddRef() = 0;               // 0
  virtual int32_t Release() = 0;              // 1
  virtual const char* pszGetNom() = 0;        // 2
  virtual int32_t nGetFamille() = 0;          // 3: 1 basic type, 3 class, 4 structure
  virtual uint16_t wGetType() = 0;            // 4
  virtual int32_t nReserve5() { return 0; }   // 5
  virtual int32_t nReserve6() { return 0; }   // 6
  virtual int32_t nReserve7() { return 0; }   // 7
  virtual int32_t nReserve8() { return 0; }   // 8
  virtual int32_t nReserve9() { return 0; }   // 9
  virtual int32_t nReserve10() { return 0; }  // 10
  virtual int32_t nReserve11() { return 0; }  // 11
  virtual uint32_t nGetTaille() = 0;          // 12: of a value

 protected:
  ~IDescriptionObjet() = default;
};

class CDescriptionTypeSimple final : public IDescriptionObjet {
 public:
  explicit CDescriptionTypeSimple(uint16_t wCode) : m_wCode(wCode) {}

  int32_t AddRef() override;
  int32_t Release() override;
  const char* pszGetNom() override;
  int32_t nGetFamille() override { return 1; }
  uint16_t wGetType() override;  // that of cells, for types that only storage has
  uint32_t nGetTaille() override;

 private:
  ~CDescriptionTypeSimple() = default;

  int32_t m_nReferences = 1;
  uint16_t m_wCode;
  CXSz m_szNom;
};

/// The answer to a question about a type.
struct SDefinition {
  enum Etat : uint32_t { DE_INCONNUE = 0, DE_SANS_VALEUR = 1, DE_SANS_OBJET = 2, DE_TROUVEE = 4 };

  IObjetReference* piObjet = nullptr;  // with a reference for the caller
  Etat eEtat = DE_INCONNUE;
};

/// Hands descriptions to the language; set by who makes its definition objects. Answers carry a reference,
/// null: not possible.
struct SFabriqueDefinitions {
  IObjetReference* (*pfnSimple)(IDescriptionObjet& description) = nullptr;  // keeps a reference
  IObjetReference* (*pfnDecrite)(const STypeVM& stType) =
      nullptr;  // classes, structures, objects, containers
};
inline SFabriqueDefinitions gstFabriqueDefinitions;

SDefinition pclGetDescriptionTypeSimple(uint16_t wCode);  // the same object for everybody
/// Of the value in a storage or, without one, of the declared type.
SDefinition GetDescriptionTypeValeur(const STypeVM& stType, const void* pStockage = nullptr);
void LibereDescriptionsTypes();  // at the end of the host
