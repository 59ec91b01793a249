#pragma once

#include "elements/Element.h"

class IObjetNatif;

/// The wrapper of a native object, as that object sees it.
class IWrapperObjet {
 public:
  // clang-format off
  virtual int32_t nVersion() = 0;                 // 0
  virtual void DetacheObjetNatif() = 0;           // 1: the object goes
  virtual void MarqueTransfert() = 0;             // 2: the next assignment takes the object over
  virtual void StockeErreur(CVM* pclVM, uint32_t nOption, CXError* pclErreur) = 0;  // 3: for the next access
  virtual CXError* pclGetErreurStockee() = 0;     // 4
  /// 5: the object's identity, when it is of the class and no error is stored.
  virtual int32_t bGetIdentifiantSiClasse(void** ppIdentite, const void* pclClasse, uint32_t nMot, CXError* pclErreur) = 0;
  virtual int32_t DeclareBlocDump(uint32_t nMot, void* pclClasse, uint32_t nMot1, uint32_t nMot2, uint32_t nMot3) = 0;  // 6
  // clang-format on

 protected:
  ~IWrapperObjet() = default;
};

/// The element through which the language holds a native object. There is one for each object.
class CWrapperObjet : public CElement, public IWrapperObjet {
 protected:
  ~CWrapperObjet() = default;
};

/// With a reference. Null for a null object, and when memory is short.
CWrapperObjet* pclGetWrapperObjet(IObjetNatif* piObjet);
