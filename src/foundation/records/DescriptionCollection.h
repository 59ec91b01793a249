#pragma once

#include <cstdint>

#include "foundation/Operations.h"
#include "foundation/records/Descripteurs.h"
#include "values/DescriptionType.h"
#include "values/Valeur.h"

/// The type of an associative array, and the base of the arrays themselves.
class CXDescriptionCollection : public CDescriptionType {
 public:
  void EcritIdentite(CXSerialBuffer* pclBuffer, CCatalogueTypes* pclTypes, uint32_t nOptions) override;
  int32_t bCharge(CXSerialBuffer* pclBuffer, uint32_t nOptions, CCatalogueTypes* pclTypes) override;
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }

  CXDescriptionCollection() { DynSetChaine(m_clValeurDefaut, ""); }
  ~CXDescriptionCollection() { m_stTypeElement.Vide(); }

  void Copie(const CXDescriptionCollection& source);
  bool bEgal(const CXDescriptionCollection& autre) const;  // whatever attributes and default value

  STypeVM m_stTypeElement;
  CXPorteurDescripteurs m_clAttributs;  // of the elements
  uint32_t m_nTypeCle = zqChaîne;
  CValeurDynamique m_clValeurDefaut;
  uint32_t m_nOptions = 0;
  uint32_t m_nCapaciteInitiale = 0;
};
