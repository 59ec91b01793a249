// The projects that a project uses: each gets a context below it.

#include "foundation/errors/Error.h"
#include "foundation/streams/paths/Chemins.h"
#include "host/Application.h"
#include "project/archives/RegistreKVL.h"
#include "project/contexts/projects/ContexteProjet.h"
#include "project/contexts/projects/OrigineProjet.h"
#include "project/description/DescriptionProjet.h"

namespace {

/// In an editor's test no library names the components.
void AjouteReferences(std::vector<STReferenceComposant>& tabComposants,
                      const CDescriptionProjet& description) {
  for (int32_t i = 0; i < description.tabReferences.nNombre(); ++i) {
    const CReferenceElement& element = description.tabReferences.Element(i);
    if (!CXSz(std::string(DecoupeChemin(element.szFichier.psz()).extension).c_str()).bEgalSansCasse(".kvl"))
      continue;
    STReferenceComposant& reference = tabComposants.emplace_back();
    reference.szNom = element.szNom;
    reference.szChemin = element.szFichier;
    reference.nSurDemande = 1;
  }
}

/// Null: the error is set.
std::unique_ptr<COrigine> pclCreeProjet(CContexteVM& parent, CEltDescriptionLiee& projet,
                                        CXError* pclErreur) {
  auto pclOrigine = std::make_unique<COrigineProjet>(projet);
  auto* const pclContexte = new CContexteProjet(*pclOrigine, projet, parent);
  pclContexte->m_tabComposants = parent.m_tabComposants;
  if (parent.m_tabKVL.size() == 1 && parent.pclKVLPropre()) {
    AjouteReferenceKVL(*parent.pclKVLPropre());
    pclContexte->AjouteKVL(*parent.pclKVLPropre(), *pclOrigine, parent.m_tabKVL[0].nSource);
  }
  pclContexte->SetParametresLancement(parent.m_pstLancement);
  if (pclContexte->bCreeMoteur(static_cast<IApplicationTrace*>(&gpclApplication->m_clTrace), pclErreur)) {
    return pclOrigine;
  }
  pclOrigine->DetruitContexte();
  return nullptr;
}

}  // namespace

bool CContexteVM::bCreeContextesEnfants(CDescriptionProjet& description, const char* pszDossier,
                                        CXError* pclErreur) {
  if (pszDossier) {
    description.SetRepertoire(std::string(DecoupeChemin(pszDossier).LecteurRepertoire()).c_str(), false);
  }
  description.RendReferencesAbsolues();
  if (gpclApplication->m_nModeExecution & kExecTest) AjouteReferences(m_tabComposants, description);
  for (const platform::Ref<CEltDescriptionLiee>& pclProjet : description.tabLies()) {
    if (!pclProjet->nOptionLie) continue;
    CXError erreur;
    if (pszDossier && !pclProjet->bLitArchive(erreur)) {
      if (pclErreur) pclErreur->Transfere(erreur);
      return false;
    }
    std::unique_ptr<COrigine> pclOrigine;
    if (!pclProjet->bEstComposant()) {
      pclOrigine = pclCreeProjet(*this, *pclProjet, pclErreur);
    } else if (description.nValeurElement) {
      pclOrigine = std::make_unique<COrigineReference>(*pclProjet, *this);
    } else {
      pclOrigine = std::make_unique<COrigineReferenceSimple>(*pclProjet, *this);
    }
    if (!pclOrigine) return false;
    AjouteOrigine(std::move(pclOrigine));
  }
  for (const auto& pclEnfant : m_tabEnfants) {
    for (const auto& pclAutre : m_tabEnfants) {
      if (pclAutre != pclEnfant) pclEnfant->m_pclContexte->AjouteAccessible(*pclAutre);
    }
  }
  return true;
}
