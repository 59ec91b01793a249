#pragma once

#include "foundation/Operations.h"
#include "project/contexts/ContexteVM.h"
#include "project/description/elements/EltDescription.h"

/// The context of a project that another one uses. It works in the name of the other one.
class CContexteProjet final : public CContexteVM {
 public:
  CContexteProjet(COrigine& origine, CEltDescriptionLiee& description, CContexteVM& parent);
  ~CContexteProjet() { LibereTout(); }

  CDescriptionProjet* pclGetDescription() override { return m_pclParent->pclGetDescription(); }
  CContexteVM* pclGetContexteOuvrant() override { return m_pclParent; }
  CContexteVM* pclGetContexteProjet() override { return this; }
  const char* pszGetNom() override { return m_pclProjet->szNom.psz(); }
  const char* pszGetNomProjet() override { return pszGetNom(); }
  bool bChercheBlocCodeCle(STRechercheProcedure& stRecherche) override;
  CQDCallback* pclChercheObjetPourCle(const CContexteThreadExec& thread, bool bParent) override;
  CQDCallback* pclCreeObjetPourCle(CContexteThreadExec& thread, CXError* pclErreur) override;
  bool bPrepare(void* pArgument, uint32_t nDrapeau) override;
  bool bEstNomme(const char* pszNom) override { return m_pclProjet->szNom.bEgalSansCasse(pszNom); }
  CXBrouilleur* pclGetBrouilleur() override { return m_pclParent->pclGetBrouilleur(); }
  uint16_t nGetNumeroInstance() override { return m_pclParent->nGetNumeroInstance(); }
  void CollecteObjetsKVL(SDemandeCollecte& stDemande) override;
  bool bAnalysePropre() override { return !m_pclProjet->ConstruitCheminAnalyse().empty(); }
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }

 private:
  const platform::Ref<CEltDescriptionLiee> m_pclProjet;
};
