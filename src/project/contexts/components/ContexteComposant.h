#pragma once

#include "foundation/Operations.h"
#include "project/contexts/ContexteVM.h"

/// The context of a component that a project uses. The component's library is the first of the context.
class CContexteComposant final : public CContexteVM {
 public:
  /// Takes over the reference on the library. Without a parent the component is shared.
  CContexteComposant(COrigine& origine, CKVLChargee& kvl, const STReferenceComposant& reference,
                     CContexteVM* pclParent);
  ~CContexteComposant() { LibereTout(); }

  /// Runs its start code, once its engine and component references are there.
  [[nodiscard]] bool bDemarreComposant(CXError* pclErreur);

  CContexteVM* pclGetContexteParent() override;
  CContexteVM* pclGetContexteComposant() override { return this; }
  const char* pszGetNom() override { return m_reference.szNom.psz(); }
  const char* pszGetNamespace() override;
  const char* pszGetAssemblage() override;
  void GetIdentifiantLibrairie(CXSz& szIdentifiant) override;
  void GetInfoComposant(uint32_t nInfo, CValeurDynamique& info) override;
  void GetInfoProjet(uint32_t nInfo, CValeurDynamique& info) override;
  CQDCallback* pclChercheObjetPourCle(const CContexteThreadExec& thread, bool bParent) override;
  CQDCallback* pclCreeObjetPourCle(CContexteThreadExec& thread, CXError* pclErreur) override;
  bool bEstNomme(const char* pszNom) override { return m_reference.szNom.bEgalSansCasse(pszNom); }
  bool bOptionBibliotheque() override;
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }
  platform::Ref<CParametresRegionaux> pclGetObjetAnnexe(uint32_t nNation) override;
  uint32_t nGetPropriete(uint32_t nNumero) override;

 private:
  bool bChargeDescription(CXError* pclErreur);

  const STReferenceComposant m_reference;
};
