#pragma once

#include <vector>

#include "foundation/errors/Error.h"
#include "foundation/serialisation/SerialBuffer.h"

class CCatalogueTypes;
class CDescriptionDimensions;
class CVM;
struct STypeVM;

/// The buffer of a saved state, with what composite values need beside the bytes.
class CTamponValeurs : public CXSerialBuffer {
 public:
  explicit CTamponValeurs(CVM& vm, CCatalogueTypes* pclTypes = nullptr) : m_vm(vm), m_pclTypes(pclTypes) {}
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }

  CVM& m_vm;                    // in whose context values are made
  CCatalogueTypes* m_pclTypes;  // of the project that the values belong to
  CXError m_clErreur;           // of the last value that could not be converted; reading goes on

  std::vector<const void*> m_tabEnCours;  // objects that are being written: one inside itself is left out
  uint32_t m_nFinBloc = UINT32_MAX;       // of the block that is being read
};

// One value of a native storage, in a block of its own. They answer 0, or the error of an owner, which ends
// the saving or the reading.

int32_t bEcritValeurBinaire(CTamponValeurs& tampon, const void* pStockage, const STypeVM& stType);
/// What is damaged or of another type leaves the storage as it was.
int32_t bLitValeurBinaire(CTamponValeurs& tampon, void* pStockage, const STypeVM& stType);

/// Dynamic arrays, whose handles point to their CDescriptionDimensions. Set by their owner.
struct SAccesTableaux {
  uint32_t (*pfnOptions)(void* pTableau) = nullptr;
  /// A new array of that shape; null after a failure.
  void* (*pfnCree)(CVM& vm, const CDescriptionDimensions& forme, uint32_t nOptions) = nullptr;
};
inline SAccesTableaux gstAccesTableaux;
