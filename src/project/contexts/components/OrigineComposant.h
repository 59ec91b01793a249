#pragma once

#include "foundation/Interface.h"
#include "project/contexts/Origine.h"

class CVM;
struct STReferenceComposant;

/// The component that a machine's code belongs to, as component modules see it.
class ILienComposant : public IInterfaceModule {
 public:
  uint32_t nGetVersion() override { return 2; }
  virtual const char* pszGetNomComposant() = 0;          // 6
  virtual int32_t bSansDrapeau40000() = 0;               // 7: of its library
  virtual ILienComposant* piGetLienParent() = 0;         // 8: null: it has none
  virtual int32_t bEstVMContexte(const CVM* pclVM) = 0;  // 9: whether the machine runs code of its context
  virtual const char* pszGetTexteLancement() = 0;        // 10: null: there is none

 protected:
  ~ILienComposant() = default;
};

/// A component whose elements joined the context that loaded it.
class COrigineComposantFusionne : public COrigine, public ILienComposant {
 public:
  COrigineComposantFusionne(const char* pszNom, CKVLChargee& kvl, CContexteVM& contexte)
      : COrigineComposantFusionne(kOrigineComposantFusionne, pszNom, kvl) {
    m_pclContexte = &contexte;
  }

  bool bDonneesPropres() override { return false; }
  void* pGetInterfaceLien() override { return static_cast<ILienComposant*>(this); }

  const char* pszGetNomComposant() override { return m_szNom.psz(); }
  int32_t bSansDrapeau40000() override;
  ILienComposant* piGetLienParent() override { return nullptr; }
  int32_t bEstVMContexte(const CVM* pclVM) override;
  const char* pszGetTexteLancement() override { return nullptr; }

  ~COrigineComposantFusionne();
  CKVLChargee& KVL() const { return m_kvl; }

 protected:
  COrigineComposantFusionne(uint32_t nCode, const char* pszNom, CKVLChargee& kvl);

  CKVLChargee& m_kvl;  // with a reference
};

/// A component with a context of its own, which goes with the descriptor.
class COrigineComposant final : public COrigineComposantFusionne {
 public:
  COrigineComposant(const char* pszNom, CKVLChargee& kvl)
      : COrigineComposantFusionne(kOrigineComposant, pszNom, kvl) {}

  /// Whether a reference means this component, whoever loaded it.
  bool bRepondA(const STReferenceComposant& reference) const;

  bool bFermeContexte(CXError* pclErreur) override;
  bool bDonneesPropres() override;
  void DetruitContexte() override;
  ILienComposant* piGetLienParent() override;
};
