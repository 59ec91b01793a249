#pragma once

#include <cstdint>

#include "foundation/records/Descripteurs.h"
#include "values/DescriptionType.h"
#include "values/Valeur.h"

class CXError;

/// The shape of an array: base of the arrays of the language, and what the type of a fixed one refers to.
class CDescriptionDimensions : public CDescriptionType {
 public:
  static constexpr int32_t kDimensions = 10;

  uint32_t nGetTailleDonnees() override;
  uint32_t nGetTaille(uint32_t nDisposition) override;

  void CopieFormeTableau(const CDescriptionDimensions& source);
  bool bMemeFormeTableau(const CDescriptionDimensions& autre) const;  // whatever the sizes of the dimensions
  void EcritFormeTableau(CXSerialBuffer& buffer, CCatalogueTypes* pclTypes, uint32_t nOptions) const;
  /// Option 8 accepts negative dimensions; otherwise they are error 2329.
  [[nodiscard]] bool bLitFormeTableau(CXSerialBuffer& buffer, uint32_t nOptions, CCatalogueTypes* pclTypes,
                                      CXError* pclErreur);

  STypeVM m_stTypeElement;
  CXPorteurDescripteurs m_clAttributs;  // of the elements
  int32_t m_nTailleElement = 0;
  int32_t m_nNbDimensions = 0;
  int32_t m_anTailleDimension[kDimensions] = {};

 protected:
  ~CDescriptionDimensions() { m_stTypeElement.Vide(); }

 private:
  uint32_t nTailleTotale(uint32_t nTailleElement) const;
};
