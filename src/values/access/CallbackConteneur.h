#pragma once

#include <cstdint>

class CAccesseur;
class CConteneur;
class CDescriptionType;
class CInstanceClasse;
class CInstanceStructure;
class CTableau;
class CTableauAssociatif;
class CVM;
class CWrapperObjet;
class CXError;

/// What built-in functions, serialisers and assignments do with a container, whatever its kind: the value
/// calls the one operation that fits (bAppliqueOperationConteneur). 1: done; 0: not possible with that kind.
class CCallbackConteneur {
 public:
  virtual void SetNomElement(const char* /*pszNom*/) {}                  // 0: before a variable's content
  virtual int32_t bTableau(CTableau*) { return 0; }                      // 1
  virtual int32_t bTableauFixe(CDescriptionType*, void* pStockage);      // 2: refused with error 2326
  virtual int32_t bTableauAssociatif(CTableauAssociatif*) { return 0; }  // 3
  virtual int32_t bStructure(void* /*pStockage*/, CDescriptionType*) { return 0; }  // 4
  virtual int32_t bAccesseur(CAccesseur*) { return 0; }                             // 5
  virtual int32_t bFile(CConteneur*) { return 0; }                                  // 6
  virtual int32_t bPile(CConteneur*) { return 0; }                                  // 7
  virtual int32_t bListe(CConteneur*) { return 0; }                                 // 8
  virtual void Detruit(uint32_t nDrapeaux) = 0;                                     // 9
  virtual int32_t bInstanceClasse(CInstanceClasse*) { return 0; }                   // 10
  virtual int32_t bObjet(CWrapperObjet*) { return 0; }                              // 11
  virtual int32_t bStructureDynamique(CInstanceStructure*) { return 0; }            // 12

  CVM* m_pclVM;
  CXError* m_pclErreur;  // may be null

 protected:
  CCallbackConteneur(CVM* pclVM, CXError* pclErreur) : m_pclVM(pclVM), m_pclErreur(pclErreur) {}
  ~CCallbackConteneur() = default;
};
