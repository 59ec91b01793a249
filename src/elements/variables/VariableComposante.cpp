/*
 * Sends each read or change of a module's variable through bAccede. That helper finds the
 * component framework of the VM's thread, takes the lock, asks for the storage and lays a
 * short-lived CVariable over it. The operation runs on this CVariable, so conversions and
 * arithmetic are those of ordinary variables. After a successful change the module is told through
 * bEcritVariable, still under the same lock. Storage and type are kept in the object only when
 * bResout is called.
 */
#include "elements/variables/VariableComposante.h"

#include "elements/Refus.h"
#include "foundation/Operations.h"
#include "foundation/Partage.h"
#include "host/ComposantsFramework.h"
#include "interpreter/VM.h"
#include "interpreter/threads/ContexteThreadExec.h"

namespace {

/// Held around every access, but only while threads run.
class CVerrouComposant {
 public:
  CVerrouComposant(CVM& vm, CXError* pclErreur) : m_vm(vm) {
    if (!gbMultithread) return;
    m_bPris = vm.bPrendVerrouComposant();
    m_bEchec = !m_bPris;
    // The VM holds the reason for the failure. It is copied unless the caller's error object is
    // that very one.
    if (m_bEchec && pclErreur && pclErreur != &vm.m_clErreur) pclErreur->Copie(vm.m_clErreur);
  }
  ~CVerrouComposant() {
    // Goes by what the constructor took, not by gbMultithread, so a change of the flag in between
    // cannot unbalance the lock.
    if (m_bPris) m_vm.QuitteVerrouComposant();
  }
  CVerrouComposant(const CVerrouComposant&) = delete;
  CVerrouComposant& operator=(const CVerrouComposant&) = delete;

  bool bEchec() const { return m_bEchec; }

 private:
  CVM& m_vm;
  bool m_bPris = false;
  bool m_bEchec = false;
};

}  // namespace

CVariableComposante::CVariableComposante(uint32_t nComposant, uint32_t nVariable, uint32_t nType,
                                         int32_t nDemande)
    : m_nComposant(nComposant), m_nVariable(nVariable), m_nType(nType) {
  // The request lives in m_nIndice and is passed on from there at each access.
  m_nIndice = nDemande;
  m_nDrapeaux = DV_STOCKAGE_EMPRUNTE;
}

void CVariableComposante::Detruit(uint32_t nDrapeaux) {
  DetruitObjet(this, nDrapeaux);
}

// Copies the identity, the request and the selected property, but not the storage or type bound by
// bResout. Null when memory runs out.
CElement* CVariableComposante::pclClone() {
  auto* const pclAlias =
      new (std::nothrow) CVariableComposante(m_nComposant, m_nVariable, m_nType, m_nIndice);
  if (pclAlias) pclAlias->m_nPropriete = m_nPropriete;
  return pclAlias;
}

/// Runs the operation on a variable over the storage that the module gives.
template <class Operation>
int32_t CVariableComposante::bAccede(bool bChange, CVM* pclVM, CXError* pclErreur, Operation operation) {
  CComposantsFramework* const pclComposants =
      pclVM && pclVM->m_pclThread ? pclVM->m_pclThread->pclGetComposants() : nullptr;
  // The same codes as for a CVariable without storage: 1149 for a change, 1150 for a read.
  if (!pclComposants) return Refuse(pclErreur, bChange ? 1149 : 1150);
  const CVerrouComposant verrou(*pclVM, pclErreur);
  if (verrou.bEchec()) return 0;
  const SAccesVariable stAcces{pclVM, m_nComposant, m_nVariable, m_nIndice};
  const SEntreeVariable* pstVariable = nullptr;
  void* const pStockage = pclComposants->bLitVariable(&stAcces, &pstVariable, pclErreur);
  if (!pStockage) return 0;
  // A type given at construction overrides the one that the module names.
  const auto wType = static_cast<uint16_t>(m_nType ? m_nType : pstVariable->nType);
  CVariable variable(pStockage, {wType});
  variable.m_nPropriete = m_nPropriete;
  variable.m_nIndice = m_nIndice;
  // A failed operation is not announced to the module. A failed announcement makes the access fail
  // although the storage has already changed.
  return operation(variable) && (!bChange || pclComposants->bEcritVariable(&stAcces, pclErreur));
}

bool CVariableComposante::bResout(CVM* pclVM, CXError* pclErreur) {
  return bAccede(false, pclVM, pclErreur, [&](const CVariable& variable) {
    m_pStockage = variable.m_pStockage;
    // Copie takes the source first.
    STypeVM::Copie(variable.m_stType, m_stType);
    return 1;
  });
}

int32_t CVariableComposante::bGetValeur(SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur) {
  return bAccede(false, pclVM, pclErreur,
                 [&](CVariable& variable) { return variable.bGetValeur(pclValeur, pclVM, pclErreur); });
}
int32_t CVariableComposante::bSetValeur(const SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur,
                                        uint32_t nOption) {
  return bAccede(true, pclVM, pclErreur, [&](CVariable& variable) {
    return variable.bSetValeur(pclValeur, pclVM, pclErreur, nOption);
  });
}
// Reading, adding and announcing happen under one hold of the lock, so two threads that increment
// 5 end at 7.
int32_t CVariableComposante::bIncremente(CVM* pclVM, CXError* pclErreur) {
  return bAccede(true, pclVM, pclErreur,
                 [&](CVariable& variable) { return variable.bIncremente(pclVM, pclErreur); });
}
int32_t CVariableComposante::bDecremente(CVM* pclVM, CXError* pclErreur) {
  return bAccede(true, pclVM, pclErreur,
                 [&](CVariable& variable) { return variable.bDecremente(pclVM, pclErreur); });
}
int32_t CVariableComposante::bAjoute(const SValeurVM* pclOperande, CVM* pclVM, CXError* pclErreur) {
  return bAccede(true, pclVM, pclErreur,
                 [&](CVariable& variable) { return variable.bAjoute(pclOperande, pclVM, pclErreur); });
}
int32_t CVariableComposante::bSoustrait(const SValeurVM* pclOperande, CVM* pclVM, CXError* pclErreur) {
  return bAccede(true, pclVM, pclErreur,
                 [&](CVariable& variable) { return variable.bSoustrait(pclOperande, pclVM, pclErreur); });
}
int32_t CVariableComposante::bAjouteNombre(const SValeurVM& nombre, CVM* pclVM, CXError* pclErreur) {
  return bAccede(true, pclVM, pclErreur,
                 [&](CVariable& variable) { return variable.bAjouteNombre(nombre, pclVM, pclErreur); });
}
