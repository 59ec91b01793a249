// What programs ask about their components.

#include <algorithm>

#include "foundation/errors/Error.h"
#include "host/Application.h"
#include "project/archives/RegistreKVL.h"
#include "project/contexts/Bibliotheques.h"
#include "project/contexts/components/Composants.h"
#include "project/contexts/components/OrigineComposant.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

constexpr uint32_t kInfoEtat = 10;
constexpr uint32_t kRecursif = 1;  // the constant cctRécursif

EtatComposant nConclut(CXError& erreur) {
  constexpr uint32_t kFichierAbsent = 2;
  const EtatComposant eEtat = erreur.m_nErreur == 1029 && erreur.m_nErreurSysteme == kFichierAbsent
                                  ? kEtatAbsent
                              : erreur.m_nErreur == 3101 ? kEtatTropAncien
                              : erreur.m_nErreur == 3102 ? kEtatTropRecent
                                                         : kEtatErreur;
  if (eEtat) erreur.m_nNiveau = NE_AVERTISSEMENT;
  return eEtat;
}

/// Components may use each other: one whose own are being loaded already is not entered again.
bool bChargeTout(CContexteVM& contexte, bool bRecursif, std::vector<const CKVLChargee*>& tabEnCours,
                 CXError& erreur) {
  tabEnCours.push_back(contexte.pclKVLPropre());
  for (size_t i = 0; i < contexte.m_tabComposants.size(); ++i) {  // a merged component adds its own
    const CXSz szNom = contexte.m_tabComposants[i].szNom;
    COrigine* pclOrigine;
    if (__nChargeComposant(contexte, szNom.psz(), {}, &pclOrigine, &erreur) != kComposantTrouve) {
      erreur.m_nNiveau = NE_AVERTISSEMENT;
      return false;
    }
    CContexteVM& composant = *pclOrigine->m_pclContexte;
    if (!bRecursif || std::ranges::count(tabEnCours, composant.pclKVLPropre())) continue;
    if (!bChargeTout(composant, true, tabEnCours, erreur)) return false;
  }
  tabEnCours.pop_back();
  return true;
}

}  // namespace

EtatComposant nComposantCharge(CContexteVM& contexte, const char* pszNom, const char* pszDossier,
                               CXError& erreur) {
  COrigine* pclOrigine;
  switch (__nChargeComposant(contexte, pszNom, {.pszDossier = pszDossier}, &pclOrigine, &erreur)) {
    case kComposantTrouve:
      return kEtatCharge;
    case kComposantInconnu:
      erreur.SetErreur(3103, pszNom);
      return kEtatErreur;
    default:
      return nConclut(erreur);
  }
}

EtatComposant nComposantLocalise(CContexteVM& contexte, const char* pszNom, const char* pszDossier,
                                 CXError& erreur) {
  if (contexte.pclChercheComposantCharge(pszNom)) return kEtatCharge;
  const STReferenceComposant* const pstReference = pstChercheReferenceComposant(contexte, pszNom);
  if (!pstReference) {
    erreur.SetErreur(3103, pszNom);
    return kEtatErreur;
  }
  STReferenceComposant reference = *pstReference;
  reference.szDossier = CXSz(pszDossier);
  CKVLChargee* const pclKVL = pclChargeBibliothequeComposant(contexte, reference, &erreur);
  if (!pclKVL) return nConclut(erreur);
  const bool bConvient = nVerifieVersionComposant(reference, *pclKVL, &erreur);
  LibereKVL(pclKVL);
  if (!bConvient) return nConclut(erreur);
  *pstChercheReferenceComposant(contexte, pszNom) = reference;
  return kEtatPret;
}

bool nComposantChargeTout(CContexteVM& contexte, uint32_t nOptions, CXError& erreur) {
  std::vector<const CKVLChargee*> tabEnCours;
  return bChargeTout(contexte, nOptions & kRecursif, tabEnCours, erreur);
}

bool nComposantInfo(CContexteVM& contexte, const char* pszNom, const char* pszChemin, uint32_t nInfo,
                    CValeurDynamique& info, CXError& erreur) {
  const auto bEtat = [&](EtatComposant eEtat) { return DynSetEntier(info, eEtat), true; };
  const bool bChemin = pszChemin && *pszChemin;
  COrigine* const pclOrigine = *pszNom   ? contexte.pclChercheComposantCharge(pszNom)
                               : bChemin ? nullptr
                                         : contexte.m_pclOrigine;
  const STReferenceComposant* const pstReference = pstChercheReferenceComposant(contexte, pszNom);
  if (pclOrigine) {
    if (nInfo == kInfoEtat) return bEtat(kEtatCharge);
    if (pclOrigine->m_nCode == kOrigineComposantFusionne && pstReference) {
      DecritComposant(static_cast<COrigineComposantFusionne*>(pclOrigine)->KVL(), *pstReference, nInfo, info);
    } else {
      pclOrigine->m_pclContexte->GetInfoComposant(nInfo, info);
    }
    return true;
  }
  if (*pszNom && !pstReference) {
    if (nInfo == kInfoEtat) return bEtat(kEtatInconnu);
    erreur.SetErreur(3103, pszNom);
    return false;
  }
  STReferenceComposant reference;
  CKVLChargee* pclKVL;
  if (*pszNom) {
    reference = *pstReference;
    if (bChemin) reference.szDossier = CXSz(pszChemin);
    pclKVL = pclChargeBibliothequeComposant(contexte, reference, &erreur);
  } else {
    pclKVL = pclChargeKVLContexte(contexte, pszChemin, kEssaieExecutable, nullptr, &erreur);
  }
  EtatComposant eEtat = kEtatPret;
  if (!pclKVL || (nInfo == kInfoEtat && !nVerifieVersionComposant(reference, *pclKVL, &erreur))) {
    eEtat = nConclut(erreur);
  } else if (nInfo != kInfoEtat) {
    DecritComposant(*pclKVL, reference, nInfo, info);
  }
  if (pclKVL) LibereKVL(pclKVL);
  if (nInfo != kInfoEtat || !eEtat) return pclKVL;
  erreur.Vide();
  return bEtat(eEtat);
}

void DecritComposant(CKVLChargee& kvl, const STReferenceComposant& reference, uint32_t nInfo,
                     CValeurDynamique& info) {
  const SEnteteKVL& entete = kvl.Entete();
  const auto SetTexte = [&](int nTexte) { DynSetChaine(info, entete.tabTextes[nTexte].psz()); };
  switch (nInfo) {
    case 1:
      return DynSetChaine(info, kvl.pszGetNomFichier());
    case 2:
      if (gpclApplication->m_nModeExecution & kExecTest) return SetTexte(TK_VERSION);
      return DynSetChaine(info, reference.szVersionRequise.psz());
    case 3:
      return SetTexte(TK_VERSION);
    case 4:
      return SetTexte(TK_VERSION_COMPATIBLE);
    case 5:
      return SetTexte(TK_DESCRIPTION);
    case 7:
      return SetTexte(TK_SOCIETE);
    case 8:
      return SetTexte(TK_COPYRIGHT);
    case 9:
      return DynSetChaine(info, entete.szTampon.psz());
    case 11:
      return DynSetChaine(info, reference.szNom.psz());
    case 12:
      return info.SetBooleen(!reference.nSurDemande);
    case 13:
      return DynSetEntier(info, entete.nNiveauPatch);
    case 14:
      return info.SetBooleen(kvl.bDrapeau(DK_COMPOSANT_PARTAGE));
    case 0x87654321: {
      char szGuid[33];
      GuidVersTexte(entete.guid, szGuid);
      return DynSetChaine(info, szGuid);
    }
  }
}
