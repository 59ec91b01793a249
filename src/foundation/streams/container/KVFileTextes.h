#pragma once

#include <memory>

#include "foundation/streams/container/KVFile.h"

/// A file of numbered texts.
class CKVFileTextes final : public CKVFile {
 public:
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }
  int32_t bLitEntete(uint64_t& nPosition) override;

  /// Opens a file, tries whether its index can be read, and closes it: texts need a new opening.
  bool bCharge(const char* pszChemin);
  /// At most nCapacite characters and a NUL; answers the length of the whole text, 0 when there is none.
  uint32_t nLitTexte(uint32_t nNumero, char* pszTampon, uint32_t nCapacite);
  bool bLitTexte(uint32_t nNumero, CXSz& szTexte);

 private:
  struct SEntree {
    uint32_t nNumero;
    uint64_t nPosition;  // behind the index
  };
  static_assert(sizeof(SEntree) == 12);

  bool bChargeIndex();
  bool bChercheTexte(uint32_t nNumero, uint32_t& nLongueur);

  std::unique_ptr<SEntree[]> m_pIndex;  // by number
  uint32_t m_nEntrees = 0;
  uint64_t m_nPositionIndex = 0;
  bool m_bEssaye = false;  // an index that cannot be read is not tried twice
};
