#pragma once

#include <cstdint>

class CDescriptionType;
class CXSerialBuffer;
class CXSz;
struct STypeVM;

/// Finds and makes the descriptions that types refer to: the classes and structures of one project. What is
/// answered carries no reference; null: unknown, or unreadable.
class CCatalogueTypes {
 public:
  // Empty descriptions, which then read themselves (bCharge).
  virtual CDescriptionType* pclNouveauTableau(bool /*bDynamique*/) { return nullptr; }
  virtual CDescriptionType* pclNouvelleStructure() { return nullptr; }
  virtual CDescriptionType* pclNouvelleCollection() { return nullptr; }  // of associative arrays

  virtual CDescriptionType* pclTrouveClasse(const char* /*pszNom*/) { return nullptr; }
  virtual CDescriptionType* pclTrouveClasseExterne(const char* /*pszNom*/) { return nullptr; }
  virtual CDescriptionType* pclTrouveTypeAvance(const char* /*pszNom*/) { return nullptr; }  // native objects
  /// The structure that was saved by its identity or in its full form.
  virtual CDescriptionType* pclLitStructure(CXSerialBuffer& /*buffer*/) { return nullptr; }
  /// The list, stack or queue that was saved in its full form.
  virtual CDescriptionType* pclLitConteneur(CXSerialBuffer& /*buffer*/, uint32_t /*nOptions*/) {
    return nullptr;
  }

  /// The name under which this project finds a class, which may be another component's.
  virtual void NomClasse(const STypeVM& stType, CXSz& szNom) = 0;
  /// Reports a type that can't be read; the name is that of an external class, or null.
  virtual void SignaleTypeInconnu(uint16_t /*wCode*/, const char* /*pszNom*/) {}

 protected:
  ~CCatalogueTypes() = default;
};
