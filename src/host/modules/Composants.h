#pragma once

#include <vector>

#include "builtins/FonctionComposant.h"
#include "foundation/strings/Sz.h"
#include "host/ComposantsFramework.h"
#include "host/modules/ComposantVM.h"

class CTamponValeurs;

/// The components of one thread by their index, each fetched from its module on first use. The first object
/// of the process uses the objects that the modules keep; every other one has its own.
class CTableComposants final : public CComposantsFramework {
 public:
  CTableComposants();
  ~CTableComposants();
  CTableComposants(const CTableComposants&) = delete;
  CTableComposants& operator=(const CTableComposants&) = delete;

  void Detruit(uint32_t nDrapeaux) override;
  void* pGetComposant(uint32_t nComposant, CXError* pclErreur) override;
  int32_t bAppelleFonction(uint32_t nComposant, uint32_t nFonction, void** ppiComposant,
                           const void** ppstFonction, CXError* pclErreur) override;
  int32_t bVerifieVariable(uint32_t nComposant, uint32_t nVariable, void** ppiComposant,
                           const SEntreeVariable** ppstVariable, CXError* pclErreur) override;
  void* bLitVariable(const SAccesVariable* pstAcces, const SEntreeVariable** ppstVariable,
                     CXError* pclErreur) override;
  int32_t bEcritVariable(const SAccesVariable* pstAcces, CXError* pclErreur) override;

  IComposantVM* pGetComposant(uint32_t nComposant, void* piDemandeur, CXError* pclErreur);
  bool pszGetNomElement(uint32_t nComposant, uint32_t nFonction, CXSz& szNom);
  void NotifieComposants(uint32_t nMot);
  /// Writes the variables that can be read into a saved state. The buffer's error tells why others are
  /// missing.
  int32_t nSauveVariables(CTamponValeurs& tampon);

 private:
  struct SComposant {
    IComposantVM* piComposant = nullptr;
    const STFonctionComposant* ptabFonctions = nullptr;
    uint32_t nFonctions = 0;
    const SEntreeVariable* ptabVariables = nullptr;
    uint32_t nVariables = 0;
  };
  SComposant* pstComposant(uint32_t nComposant, void* piDemandeur, CXError* pclErreur);
  void Rend(IComposantVM& composant) const;  // when it is this table's own
  bool bSauveVariable(CTamponValeurs& tampon, uint32_t nComposant, uint32_t nVariable);

  std::vector<SComposant> m_tabComposants;
  const bool m_bPropres;
};
