/*
 * Gives the tests a catalogue whose descriptions can be written to a serial buffer and read back
 * without any real classes. The catalogue makes an empty description, which bCharge then fills
 * from the buffer, or finds one by name through pclNommee. A name is known when its first
 * character is between A and Z, and both pclNommee and bCharge apply that rule. The last unknown
 * type code stays in wInconnu for a test to look at.
 */
#pragma once

#include "composites/CatalogueTypes.h"
#include "foundation/records/DescriptionCollection.h"
#include "foundation/records/DescriptionDimensions.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/strings/Sz.h"

/// Stand-ins for the owners of the descriptions: every name that begins with a capital is known.
struct TableauEssai final : CDescriptionDimensions {
  void EcritIdentite(CXSerialBuffer* pclBuffer, CCatalogueTypes* pclTypes, uint32_t nOptions) override {
    EcritFormeTableau(*pclBuffer, pclTypes, nOptions);
  }
  int32_t bCharge(CXSerialBuffer* pclBuffer, uint32_t nOptions, CCatalogueTypes* pclTypes) override {
    return bLitFormeTableau(*pclBuffer, nOptions, pclTypes, nullptr);
  }
  int32_t bFormeComplete(uint32_t, uint32_t) override { return m_bComplet; }
  void EcritComplet(CXSerialBuffer* pclBuffer, CCatalogueTypes* pclTypes, uint32_t nOptions,
                    CDescriptionType*) override {
    EcritIdentite(pclBuffer, pclTypes, nOptions);
  }
  int32_t bLitComplet(CXSerialBuffer* pclBuffer, uint32_t nOptions, CCatalogueTypes* pclTypes, uint32_t,
                      uint32_t) override {
    // Set before the form is read, so it stays set even if bCharge then fails.
    m_bComplet = true;
    return bCharge(pclBuffer, nOptions, pclTypes);
  }
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }

  bool m_bComplet = false;
};

struct DescriptionNommee final : CDescriptionType {
  explicit DescriptionNommee(const char* pszNom) : szNom(pszNom) {}
  void EcritIdentite(CXSerialBuffer* pclBuffer, CCatalogueTypes*, uint32_t) override {
    pclBuffer->EcritCXSz(szNom);
  }
  int32_t bCharge(CXSerialBuffer* pclBuffer, uint32_t, CCatalogueTypes*) override {
    pclBuffer->LitCXSz(szNom);
    // "Class" is accepted and "class" refused, but szNom has been overwritten by the read in both
    // cases.
    return szNom.psz()[0] >= 'A' && szNom.psz()[0] <= 'Z';
  }
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }

  CXSz szNom;
};

struct CatalogueEssai final : CCatalogueTypes {
  CDescriptionType* pclNouveauTableau(bool) override { return new TableauEssai; }
  CDescriptionType* pclNouvelleStructure() override { return new DescriptionNommee(""); }
  CDescriptionType* pclNouvelleCollection() override { return new CXDescriptionCollection; }
  CDescriptionType* pclTrouveClasse(const char* pszNom) override { return pclNommee(pszNom); }
  CDescriptionType* pclTrouveClasseExterne(const char* pszNom) override { return pclNommee(pszNom); }
  CDescriptionType* pclTrouveTypeAvance(const char* pszNom) override { return pclNommee(pszNom); }
  CDescriptionType* pclLitStructure(CXSerialBuffer& buffer) override {
    const char* const pszNom = buffer.pszLitSz();
    // pclNommee looks at the first character at once, so a null name must not reach it.
    return pszNom ? pclNommee(pszNom) : nullptr;
  }
  void NomClasse(const STypeVM& stType, CXSz& szNom) override {
    szNom = stType.pDescription<DescriptionNommee>()->szNom;
  }
  void SignaleTypeInconnu(uint16_t wCode, const char*) override { wInconnu = wCode; }

  // Each successful call makes a new description, so two searches for the same name give two
  // objects. No reference is added here.
  static CDescriptionType* pclNommee(const char* pszNom) {
    return *pszNom >= 'A' && *pszNom <= 'Z' ? new DescriptionNommee(pszNom) : nullptr;
  }

  uint16_t wInconnu = 0;
};
