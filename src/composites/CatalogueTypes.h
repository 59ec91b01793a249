#pragma once

#include <cstdint>

#include "foundation/errors/Error.h"

class CContexteVM;
class CDescriptionType;
class CKVLChargee;
class CVM;
class CXSerialBuffer;
class CXSz;
struct STypeVM;

/// Finds and makes the descriptions that types refer to: the classes and structures of one context. What is
/// answered carries no reference; null: unknown, or unreadable, as the error says. Descriptions are not built
/// yet: none is ever found.
class CCatalogueTypes {
 public:
  explicit CCatalogueTypes(CContexteVM* pclContexte = nullptr) : m_pclContexte(pclContexte) {}
  ~CCatalogueTypes() = default;
  CCatalogueTypes(const CCatalogueTypes&) = delete;
  CCatalogueTypes& operator=(const CCatalogueTypes&) = delete;

  // Empty descriptions, which then read themselves (bCharge).
  virtual CDescriptionType* pclNouveauTableau(bool /*bDynamique*/) { return pclAbsente("CTableau"); }
  virtual CDescriptionType* pclNouvelleStructure() { return pclAbsente("CDescriptionStructure"); }
  /// Of associative arrays.
  virtual CDescriptionType* pclNouvelleCollection() { return pclAbsente("CTableauAssociatif"); }

  virtual CDescriptionType* pclTrouveClasse(const char* pszNom) {
    return pclAbsente("CDescriptionClasse", pszNom);
  }
  virtual CDescriptionType* pclTrouveClasseExterne(const char* /*pszNom*/) { return nullptr; }
  /// Of native objects.
  virtual CDescriptionType* pclTrouveTypeAvance(const char* pszNom) {
    return pclAbsente("pclTrouveTypeAvance", pszNom);
  }
  /// The structure that was saved by its identity or in its full form.
  virtual CDescriptionType* pclLitStructure(CXSerialBuffer& /*buffer*/) {
    return pclAbsente("CDescriptionStructure");
  }
  /// The list, stack or queue that was saved in its full form.
  virtual CDescriptionType* pclLitConteneur(CXSerialBuffer& /*buffer*/, uint32_t /*nOptions*/) {
    return pclAbsente("CConteneur");
  }

  /// The name under which this project finds a class, which may be another component's.
  virtual void NomClasse(const STypeVM& /*stType*/, CXSz& /*szNom*/) {}
  /// Reports a type that can't be read; the name is that of an external class, or null.
  virtual void SignaleTypeInconnu(uint16_t wCode, const char* pszNom);

  // The classes that a library or, without one, the project has brought.
  /// Runs their termination code. False: it failed, or instances of a library's class still live.
  [[nodiscard]] bool bTermineClassesModule(CKVLChargee* /*pclKVL*/, CVM& /*vm*/, CXError* /*pclErreur*/) {
    return true;
  }
  void RetireTypes(CKVLChargee* /*pclKVL*/) {}

  CContexteVM* const m_pclContexte;
  CXError m_clErreur;  // of the last type that could not be read; who asks for one empties it before

 private:
  CDescriptionType* pclAbsente(const char* pszOperation, const char* pszNom = "");
};
