#pragma once

#include "foundation/Operations.h"
#include "values/access/CallbackConteneur.h"
#include "values/transfers/Transferts.h"

class CElement;
class IMembres;

// Elements are answered with a reference; null: the error is in the error object, which may be null.

/// A collection whose elements are known by their position, from 0.
class IElementsIndexes {
 public:
  virtual uint32_t nGetNombre() = 0;  // kInconnu: it can't tell
  virtual CElement* pclGetElement(uint32_t nPosition, CVM* pclVM, CXError* pclErreur) = 0;

  static constexpr uint32_t kInconnu = ~0u;

 protected:
  ~IElementsIndexes() = default;
};

/// A collection that can be filled.
class ICollectionElements {
 public:
  static constexpr int32_t kFait = 0, kNonSupporte = static_cast<int32_t>(0x80000003);

  virtual int32_t nVide(CVM* pclVM, CXError* pclErreur) = 0;  // kFait, kNonSupporte or a failure
  virtual CElement* pclAjoute(CVM* pclVM, CXError* pclErreur) = 0;

 protected:
  ~ICollectionElements() = default;
};

/// Asks a value for its elements. Null afterwards: it has none.
class CAccesIndexe : public CCallbackConteneur {
 public:
  CAccesIndexe(CVM* pclVM, CXError* pclErreur) : CCallbackConteneur(pclVM, pclErreur) {}
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }

  IElementsIndexes* m_piElements = nullptr;  // belongs to the value
};

/// Asks a value for what takes part in transfers.
class CCallbackEnregistrement final : public CCallbackConteneur {
 public:
  CCallbackEnregistrement(CVM* pclVM, CXError* pclErreur) : CCallbackConteneur(pclVM, pclErreur) {}
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }

  int32_t bTableau(CTableau* pclTableau) override;
  int32_t bStructure(void* pStockage, CDescriptionType* pclDescription) override;
  int32_t bInstanceClasse(CInstanceClasse* pclInstance) override;
  int32_t bObjet(CWrapperObjet* pclObjet) override;
  int32_t bStructureDynamique(CInstanceStructure* pclStructure) override;

  CTableau* m_pclTableau = nullptr;
  IMembres* m_piMembres = nullptr;  // null: there are none
  void* m_pDonnees = nullptr;       // where they lie

 private:
  int32_t bPrend(uint16_t wCode, void* pObjet, CDescriptionType* pclDescription);
};

// Answers are ReponseTransfert.
/// As many elements as both have.
int32_t bCopieConteneurs(IElementsIndexes& cible, IElementsIndexes& source, const STTransfert& st);
/// The target then has the elements of the source alone.
int32_t bCopieVersConteneur(ICollectionElements& cible, IElementsIndexes& source, const STTransfert& st);
