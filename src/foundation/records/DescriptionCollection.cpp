#include "foundation/records/DescriptionCollection.h"

#include "foundation/serialisation/SerialBuffer.h"
#include "values/storage/TypesSauves.h"

namespace {

constexpr uint32_t kVersion = 2;  // version 1 had no attributes

}  // namespace

void CXDescriptionCollection::EcritIdentite(CXSerialBuffer* pclBuffer, CCatalogueTypes* pclTypes,
                                            uint32_t nOptions) {
  pclBuffer->__FluxEcritU32(kVersion);
  const uint32_t nBloc = pclBuffer->DebutBloc();
  bEcritValeurTypee(*pclBuffer, m_stTypeElement, pclTypes, nOptions);
  pclBuffer->__FluxEcritU32(m_nTypeCle);
  m_clValeurDefaut.Serialise(*pclBuffer);
  pclBuffer->__FluxEcritU32(m_nOptions);
  m_clAttributs.EcritListeDescripteurs(*pclBuffer);
  pclBuffer->EcritTailleBloc(nBloc);
}

int32_t CXDescriptionCollection::bCharge(CXSerialBuffer* pclBuffer, uint32_t nOptions,
                                         CCatalogueTypes* pclTypes) {
  uint32_t nVersion;
  pclBuffer->__FluxLitU32(nVersion);
  const uint32_t nFin = pclBuffer->nLitTailleBloc();
  if (!bLitValeurTypee(*pclBuffer, m_stTypeElement, nOptions, pclTypes)) return 0;
  pclBuffer->__FluxLitU32(m_nTypeCle);
  LitValeurDurable(*pclBuffer, m_clValeurDefaut);
  pclBuffer->__FluxLitU32(m_nOptions);
  if (nVersion > 1 && !m_clAttributs.bLit(*pclBuffer)) return 0;
  if (pclBuffer->nPosition() > nFin) return 0;
  pclBuffer->SetPosition(nFin);
  return 1;
}

void CXDescriptionCollection::Copie(const CXDescriptionCollection& source) {
  STypeVM::Copie(source.m_stTypeElement, m_stTypeElement);
  m_clAttributs = source.m_clAttributs;
  m_nTypeCle = source.m_nTypeCle;
  m_clValeurDefaut = source.m_clValeurDefaut;
  m_nOptions = source.m_nOptions;
  m_nCapaciteInitiale = source.m_nCapaciteInitiale;
}

bool CXDescriptionCollection::bEgal(const CXDescriptionCollection& autre) const {
  return m_nTypeCle == autre.m_nTypeCle && m_nOptions == autre.m_nOptions &&
         STypeVM::bEgal(m_stTypeElement, autre.m_stTypeElement);
}
