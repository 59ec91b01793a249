// The libraries of components: where they lie, and whether a project can use them.

#include <algorithm>

#include "foundation/errors/Error.h"
#include "foundation/streams/paths/Chemins.h"
#include "foundation/strings/locale/Comparaison.h"
#include "platform/profiles.h"
#include "project/archives/RegistreKVL.h"
#include "project/contexts/Bibliotheques.h"
#include "project/contexts/ContexteVM.h"
#include "project/contexts/components/Composants.h"

namespace {

constexpr uint32_t kIntegre = 1;  // flag of a reference: the component lies in the project's own library

/// The included library of that name, and the element that holds it.
CKVLChargee* pclChargeIncluse(CContexteVM& contexte, const char* pszNom, CXError* pclErreur) {
  for (const SEntreeKVL& stKVL : contexte.m_tabKVL) {
    const STElementKVL* const pclElement =
        stKVL.pclKVL ? stKVL.pclKVL->pclChercheElement(pszNom, nullptr, nullptr) : nullptr;
    if (!pclElement || pclElement->nGenre != kGenreKVL) continue;
    CKVL& kvl = *pclElement->pclKVL;
    const uint64_t nDebut = kvl.nGetPositionPartie(const_cast<STElementKVL*>(pclElement), 0);
    return pclChargeKVLInclus(pclErreur, {.pszChemin = kvl.pclMemoire() ? nullptr : kvl.pszGetNomFichier(),
                                          .nDebut = nDebut,
                                          .pclFlux = kvl.pclMemoire(),
                                          .pclIncluant = pclElement});
  }
  if (pclErreur) pclErreur->SetErreur(1029, pszNom);
  return nullptr;
}

/// A developer's build of the component stands for the included one.
CKVLChargee* pclChargeIntegre(CContexteVM& contexte, STReferenceComposant& reference, CXError* pclErreur) {
  CKVLChargee* pclKVL = pclChargeIncluse(contexte, reference.szNom.psz(), pclErreur);
  if (!pclKVL) return nullptr;
  const uint32_t nDeplacement = std::exchange(reference.nDeplacement, 0);
  LitLocalisationComposant(nullptr, contexte, reference, "Debug");
  if (reference.nDeplacement) {
    CKVLChargee* const pclAutre =
        pclChargeKVLContexte(contexte, reference.szChemin.psz(), 0, nullptr, nullptr);
    if (pclAutre) LibereKVL(std::exchange(pclKVL, pclAutre));
  }
  reference.nDeplacement |= nDeplacement;
  if (!contexte.bOptionBibliotheque()) pclKVL->Entete().nDrapeaux &= ~DK_REND_FICHIER;
  return pclKVL;
}

/// The library that an outer context has included for all.
CKVLChargee* pclChargeAncetre(CContexteVM& contexte, const char* pszNom, CXError* pclErreur) {
  for (CContexteVM* pclParent = contexte.m_pclParent; pclParent; pclParent = pclParent->m_pclParent) {
    const STReferenceComposant* const pstReference = pstChercheReferenceComposant(*pclParent, pszNom);
    if (!pstReference || !(pstReference->nDrapeaux & kIntegre)) continue;
    if (pclErreur) pclErreur->Vide();
    STReferenceComposant copie = *pstReference;
    return pclChargeBibliothequeComposant(*pclParent, copie, pclErreur);
  }
  return nullptr;
}

}  // namespace

STReferenceComposant* pstChercheReferenceComposant(CContexteVM& contexte, const char* pszNom) {
  const auto trouvee = std::ranges::find_if(
      contexte.m_tabComposants,
      [=](const STReferenceComposant& reference) { return reference.szNom.bEgalSansCasse(pszNom); });
  return trouvee == contexte.m_tabComposants.end() ? nullptr : &*trouvee;
}

void LitLocalisationComposant(const char* pszDossier, CContexteVM& contexte, STReferenceComposant& reference,
                              const char* pszSection) {
  const std::string chemin = reference.szChemin.psz();
  const SPartiesChemin st = DecoupeChemin(chemin);
  std::string dossier = pszDossier ? pszDossier : reference.szDossier.psz();
  if (dossier.empty()) {
    std::string fichier = contexte.pszGetRepertoire();
    AjouteSeparateurFinal(fichier);
    fichier.append(st.nom).append(".ini");
    char szValeur[261];
    platform::read_text(pszSection, "Localisation", "", szValeur, sizeof szValeur, fichier.c_str());
    dossier = szValeur;
  }
  if (dossier.empty()) return;
  AjouteSeparateurFinal(dossier);
  reference.szChemin = CXSz(dossier.append(st.NomExtension()).c_str());
  reference.nDeplacement = 1;
}

bool nVerifieVersionComposant(const STReferenceComposant& reference, CKVLChargee& kvl, CXError* pclErreur) {
  const char* const pszVoulue = reference.szVersionRequise.psz();
  const char* const pszVersion = kvl.Entete().tabTextes[TK_VERSION].psz();
  const char* const pszCompatible = kvl.Entete().tabTextes[TK_VERSION_COMPATIBLE].psz();
  const char *const pszNom = reference.szNom.psz(), *const pszChemin = reference.szChemin.psz();
  if (nCompareSzOptions(pszVersion, pszVoulue, 0) < 0) {
    if (pclErreur) pclErreur->SetErreur(3101, pszNom, pszChemin, pszVersion, pszVoulue);
    return false;
  }
  if (*pszCompatible && *pszVoulue && nCompareSzOptions(pszVoulue, pszCompatible, 0) < 0) {
    if (pclErreur) pclErreur->SetErreur(3102, pszNom, pszChemin, pszVoulue, pszCompatible);
    return false;
  }
  return true;
}

CKVLChargee* pclChargeBibliothequeComposant(CContexteVM& contexte, STReferenceComposant& reference,
                                            CXError* pclErreur) {
  CKVLChargee* pclKVL;
  if (reference.nDrapeaux & kIntegre) {
    pclKVL = pclChargeIntegre(contexte, reference, pclErreur);
  } else {
    LitLocalisationComposant(nullptr, contexte, reference, "General");
    pclKVL = pclChargeKVLContexte(contexte, reference.szChemin.psz(), 0, nullptr, pclErreur);
    if (!pclKVL) return pclChargeAncetre(contexte, reference.szNom.psz(), pclErreur);
  }
  if (pclKVL) reference.szChemin = CXSz(pclKVL->pszGetNomFichier());
  return pclKVL;
}
