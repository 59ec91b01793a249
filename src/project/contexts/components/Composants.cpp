#include "project/contexts/components/Composants.h"

#include <cstring>

#include "foundation/Partage.h"
#include "foundation/errors/Error.h"
#include "host/Application.h"
#include "project/archives/RegistreKVL.h"
#include "project/contexts/Bibliotheques.h"
#include "project/contexts/Collections.h"
#include "project/contexts/components/ContexteComposant.h"
#include "project/contexts/components/OrigineComposant.h"

namespace {

/// Whoever looks for a component while another thread opens its library waits for that; the component's code
/// then runs without the lock.
constinit std::recursive_mutex gVerrouChargement;

/// The component's context with its engine, known to all who may need it. Null: the error is set.
COrigine* pclCreeContexteComposant(CContexteVM& contexte, CKVLChargee& kvl,
                                   const STReferenceComposant& reference, bool bPossede, CXError* pclErreur) {
  // A reference finds a shared component by its identity.
  const bool bPartage = !bPossede && kvl.bDrapeau(DK_COMPOSANT_PARTAGE) && kvl.Entete().guid != SGuid();
  auto pclOrigine = std::make_unique<COrigineComposant>(reference.szNom.psz(), kvl);
  auto* const pclComposant =
      new CContexteComposant(*pclOrigine, kvl, reference, bPartage ? nullptr : &contexte);
  if (!pclComposant->bLitListeComposants(kvl, pclErreur) ||
      !pclComposant->bCreeMoteur(static_cast<IApplicationTrace*>(&gpclApplication->m_clTrace), pclErreur)) {
    pclOrigine->DetruitContexte();
    return nullptr;
  }
  if (!bPartage) return &contexte.AjouteOrigine(std::move(pclOrigine));
  contexte.AjouteAccessible(*pclOrigine);
  COrigine* const pclPartagee = pclOrigine.get();
  gpclApplication->m_clComposantsPartages.AjouteComposantPartage(std::move(pclOrigine));
  return pclPartagee;
}

/// Code that it has run may have led others to it.
void OublieComposant(CContexteVM& contexte, COrigine& origine) {
  gpclApplication->m_clContexte.OublieAccessible(origine);
  std::unique_ptr<COrigine> pclOrigine = contexte.RetireOrigine(origine);
  if (!pclOrigine) pclOrigine = gpclApplication->m_clComposantsPartages.RetireComposantPartage(origine);
  if (pclOrigine) pclOrigine->DetruitContexte();
}

/// The library becomes one of the context's own.
COrigine* pclFusionneComposant(CContexteVM& contexte, CKVLChargee& kvl, const STReferenceComposant& reference,
                               CXError* pclErreur) {
  const size_t nReferences = contexte.m_tabComposants.size();
  if (!contexte.bLitListeComposants(kvl, pclErreur)) {
    LibereKVL(&kvl);
    return nullptr;
  }
  COrigine& origine = contexte.AjouteOrigine(
      std::make_unique<COrigineComposantFusionne>(reference.szNom.psz(), kvl, contexte));
  const int32_t nKVL = nPlaceKVL(contexte, kvl);
  if (bEnregistreKVL(contexte, kvl, pclErreur)) return &origine;
  static_cast<void>(bDechargeKVL(contexte, nKVL, nullptr));
  contexte.RetireOrigine(origine);
  contexte.m_tabComposants.resize(nReferences);
  return nullptr;
}

ReponseComposant nEchec(CXError* pclErreur) {
  if (pclErreur) pclErreur->m_nNiveau = NE_ERREUR;
  return kComposantEchec;
}

ReponseComposant nChargeNom(CContexteVM& contexte, const char* pszNom, const SOptionsComposant& stOptions,
                            COrigine** ppclOrigine, CXError* pclErreur) {
  if ((*ppclOrigine = contexte.pclChercheComposantCharge(pszNom))) return kComposantTrouve;
  CKVLChargee* pclKVL;
  STReferenceComposant reference;
  {
    const VerrouPartage verrou(gVerrouChargement);
    if ((*ppclOrigine = contexte.pclChercheComposantCharge(pszNom))) return kComposantTrouve;
    const STReferenceComposant* const pstReference = pstChercheReferenceComposant(contexte, pszNom);
    if (!pstReference) return kComposantInconnu;
    reference = *pstReference;
    if (auto* const pclPartagee =
            gpclApplication->m_clComposantsPartages.pclChercheComposantPartage(reference)) {
      if (!nVerifieVersionComposant(reference, pclPartagee->KVL(), pclErreur)) return kComposantEchec;
      contexte.AjouteAccessible(*pclPartagee);
      *ppclOrigine = pclPartagee;
      return kComposantTrouve;
    }
    if (stOptions.pszDossier && *stOptions.pszDossier) reference.szDossier = CXSz(stOptions.pszDossier);
    pclKVL = pclChargeBibliothequeComposant(contexte, reference, pclErreur);
    if (pclKVL && !nVerifieVersionComposant(reference, *pclKVL, pclErreur))
      LibereKVL(std::exchange(pclKVL, nullptr));
    if (!pclKVL) {
      if (pclErreur && contexte.pclGetContexteComposant()) {
        pclErreur->SetMessage(5768, reference.szNom.psz(), contexte.pszGetNom());
      }
      return kComposantEchec;
    }
    *pstChercheReferenceComposant(contexte, pszNom) = reference;
    if (!pclKVL->bDrapeau(DK_FUSIONNE)) {
      *ppclOrigine = pclCreeContexteComposant(contexte, *pclKVL, reference, stOptions.bPossede, pclErreur);
      if (!*ppclOrigine) return nEchec(pclErreur);
    }
  }
  if (!*ppclOrigine) {
    *ppclOrigine = pclFusionneComposant(contexte, *pclKVL, reference, pclErreur);
    return *ppclOrigine ? kComposantTrouve : nEchec(pclErreur);
  }
  auto& composant = static_cast<CContexteComposant&>(*(*ppclOrigine)->m_pclContexte);
  if (composant.bDemarreComposant(pclErreur)) return kComposantTrouve;
  OublieComposant(contexte, **ppclOrigine);
  *ppclOrigine = nullptr;
  return nEchec(pclErreur);
}

}  // namespace

ReponseComposant __nChargeComposant(CContexteVM& contexte, const char* pszNom,
                                    const SOptionsComposant& stOptions, COrigine** ppclOrigine,
                                    CXError* pclErreur) {
  CContexteVM* pclContexte = &contexte;
  while (const char* const pszPoint = strchr(pszNom, '.')) {
    const CXSz szPremier(pszNom, pszPoint - pszNom);
    const ReponseComposant eReponse = nChargeNom(*pclContexte, szPremier.psz(), {}, ppclOrigine, pclErreur);
    if (eReponse != kComposantTrouve) return eReponse;
    pclContexte = (*ppclOrigine)->m_pclContexte;
    pszNom = pszPoint + 1;
  }
  return nChargeNom(*pclContexte, pszNom, stOptions, ppclOrigine, pclErreur);
}

CContexteVM* pclTrouveComposant(CVM&, const char* pszNom, CContexteVM& contexte, CXError* pclErreur) {
  COrigine* pclOrigine;
  const ReponseComposant eReponse = __nChargeComposant(contexte, pszNom, {}, &pclOrigine, pclErreur);
  if (eReponse == kComposantTrouve) return pclOrigine->m_pclContexte;
  if (eReponse == kComposantInconnu && pclErreur) pclErreur->SetErreur(3103, pszNom);
  return nullptr;
}

bool bChargeComposantsContexte(CContexteVM& contexte, CXError* pclErreur) {
  for (size_t i = 0; i < contexte.m_tabEnfants.size(); ++i) {
    if (!contexte.m_tabEnfants[i]->bChargeComposantsDemarrage(pclErreur)) return false;
  }
  for (size_t i = 0; i < contexte.m_tabComposants.size(); ++i) {  // a merged component adds its own
    if (contexte.m_tabComposants[i].nSurDemande) continue;
    const CXSz szNom = contexte.m_tabComposants[i].szNom;
    COrigine* pclOrigine;
    if (__nChargeComposant(contexte, szNom.psz(), {.bPossede = true}, &pclOrigine, pclErreur) !=
        kComposantTrouve)
      return false;
  }
  return true;
}
