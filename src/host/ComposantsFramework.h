#pragma once

#include <cstdint>

class CVM;
class CXError;

/// A variable that a component module publishes.
struct SEntreeVariable {
  const char* pszNomFrancais;
  const char* pszNomAnglais;
  uint32_t nDrapeaux;
  uint16_t wNumero;
  uint8_t nReserve;
  uint8_t nType;
};
static_assert(sizeof(SEntreeVariable) == 16);

/// Who accesses which variable.
struct SAccesVariable {
  CVM* pclVM;
  uint32_t nComposant;
  uint32_t nVariable;
  int32_t nDemande = -1;
  int32_t nReserve = -1;
};

/// The functions and variables of component modules, as one thread uses them. Refusals fill the error.
class CComposantsFramework {
 public:
  virtual void Reserve0() {}                                                 // 0
  virtual void Detruit(uint32_t nDrapeaux) = 0;                              // 1
  virtual void* pGetComposant(uint32_t nComposant, CXError* pclErreur) = 0;  // 2
  virtual int32_t bAppelleFonction(uint32_t nComposant, uint32_t nFonction, void** ppiComposant,
                                   const void** ppstFonction, CXError* pclErreur) = 0;  // 3
  virtual int32_t bVerifieVariable(uint32_t nComposant, uint32_t nVariable, void** ppiComposant,
                                   const SEntreeVariable** ppstVariable, CXError* pclErreur) = 0;  // 4
  /// Where the value lies until the next access; null: refused.
  virtual void* bLitVariable(const SAccesVariable* pstAcces, const SEntreeVariable** ppstVariable,
                             CXError* pclErreur) = 0;  // 5
  /// The value there has changed.
  virtual int32_t bEcritVariable(const SAccesVariable* pstAcces, CXError* pclErreur) = 0;  // 6

 protected:
  ~CComposantsFramework() = default;
};

/// For a thread that has none yet; null: memory is short.
CComposantsFramework* pclCreeComposants();
