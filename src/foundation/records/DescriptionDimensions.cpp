#include "foundation/records/DescriptionDimensions.h"

#include <algorithm>

#include "foundation/errors/Error.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "values/storage/TypesSauves.h"

namespace {

constexpr uint32_t kDimensionsNegatives = 8;

}  // namespace

/// Too large for the memory: more than anybody can allocate.
uint32_t CDescriptionDimensions::nTailleTotale(uint32_t nTailleElement) const {
  uint64_t nTaille = nTailleElement;
  for (int32_t i = 0; i < m_nNbDimensions; ++i) {
    nTaille = std::min<uint64_t>(nTaille * static_cast<uint32_t>(m_anTailleDimension[i]), UINT32_MAX);
  }
  return nTaille;
}

uint32_t CDescriptionDimensions::nGetTailleDonnees() {
  return nTailleTotale(m_nTailleElement);
}
uint32_t CDescriptionDimensions::nGetTaille(uint32_t nDisposition) {
  return nTailleTotale(m_stTypeElement.nGetTailleCible(nDisposition));
}

void CDescriptionDimensions::CopieFormeTableau(const CDescriptionDimensions& source) {
  STypeVM::Copie(source.m_stTypeElement, m_stTypeElement);
  m_clAttributs = source.m_clAttributs;
  m_nTailleElement = m_stTypeElement.nGetTaille();
  m_nNbDimensions = source.m_nNbDimensions;
  std::copy_n(source.m_anTailleDimension, kDimensions, m_anTailleDimension);
}

bool CDescriptionDimensions::bMemeFormeTableau(const CDescriptionDimensions& autre) const {
  return m_nNbDimensions == autre.m_nNbDimensions && STypeVM::bEgal(m_stTypeElement, autre.m_stTypeElement);
}

void CDescriptionDimensions::EcritFormeTableau(CXSerialBuffer& buffer, CCatalogueTypes* pclTypes,
                                               uint32_t nOptions) const {
  const uint8_t nDimensions = m_nNbDimensions;
  buffer.Ecrit(&nDimensions, 1);
  buffer.Ecrit(m_anTailleDimension, nDimensions * sizeof m_anTailleDimension[0]);
  bEcritValeurTypee(buffer, m_stTypeElement, pclTypes, nOptions);
}

bool CDescriptionDimensions::bLitFormeTableau(CXSerialBuffer& buffer, uint32_t nOptions,
                                              CCatalogueTypes* pclTypes, CXError* pclErreur) {
  m_nTailleElement = m_nNbDimensions = 0;
  uint8_t nDimensions;
  int32_t anTailles[kDimensions] = {};
  if (!buffer.bLitExact(&nDimensions, 1) || nDimensions > kDimensions ||
      !buffer.bLitExact(anTailles, nDimensions * sizeof anTailles[0])) {
    return false;
  }
  if (!(nOptions & kDimensionsNegatives) &&
      std::any_of(anTailles, std::end(anTailles), [](int32_t n) { return n < 0; })) {
    if (pclErreur) pclErreur->SetErreur(2329);
    return false;
  }
  if (!bLitValeurTypee(buffer, m_stTypeElement, nOptions, pclTypes)) return false;
  m_nNbDimensions = nDimensions;
  std::copy_n(anTailles, kDimensions, m_anTailleDimension);
  m_nTailleElement = m_stTypeElement.nGetTaille();
  return true;
}
