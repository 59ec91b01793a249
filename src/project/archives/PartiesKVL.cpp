// What completes an archive: patches beside it and its companion with further languages.

#include <algorithm>

#include "foundation/streams/paths/Chemins.h"
#include "foundation/streams/paths/Fichiers.h"
#include "foundation/streams/paths/RechercheFichier.h"
#include "platform/folders.h"
#include "project/archives/KVL.h"

// Lays patches over the archive: for each place of the index, the element of the highest patch
// level that fills it replaces the archive's own. The index then points into the patches, so
// tabPatchs has to live as long as it does.
bool CKVL::bChargePatchs(SContenuKVL& contenu, CXError& erreur) {
  // OK_SEULE also ends the recursion: patches are opened with it below and so look for no patches
  // of their own.
  if (m_nOptions & OK_SEULE || !(contenu.entete.nDrapeaux & DK_PATCHS) || m_nomFichier.empty()) return true;
  std::string modele = m_nomFichier;
  SupprimeExtension(modele);
  modele += ".KVL.*";
  const std::string dossier(DecoupeChemin(m_nomFichier).LecteurRepertoire());
  STRechercheFichier stRecherche;
  bool bTrouve = bChercheFichierPremier(0, platform::kAttributeFolder, modele.c_str(), stRecherche, &erreur);
  for (; bTrouve; bTrouve = bChercheFichierSuivant(stRecherche, &erreur)) {
    // For "lib.KVL.*", with 9 characters, "lib.KVL" has only 7 and is passed over, while
    // "lib.KVL.1" has 9 and stays.
    const std::string chemin = dossier + stRecherche.nom;
    // The pattern also fits the name without the part behind its last dot.
    if (chemin.size() < modele.size() || bMemeChemin(chemin, m_nomFichier)) continue;
    auto pclPatch = std::make_unique<CKVL>();
    // A file that fits the pattern but cannot be opened fails the whole call, not just this patch.
    if (!pclPatch->bOuvre(chemin.c_str(), 0, m_nOptions | OK_SEULE, erreur)) return false;
    const uint32_t nNiveau = pclPatch->Entete().nNiveauPatch;
    // A patch below the archive's own level or with another guid is dropped without an error; one
    // of equal level is kept.
    if (nNiveau < contenu.entete.nNiveauPatch || pclPatch->Entete().guid != contenu.entete.guid) continue;
    auto& tabPatchs = contenu.tabPatchs;
    // Keeps the patches in falling order of level: a 4 goes between 5 and 3. Of two with the same
    // level, the one found first stays in front.
    const auto pSuivant = std::ranges::find_if(
        tabPatchs, [&](const auto& pclAutre) { return pclAutre->Entete().nNiveauPatch < nNiveau; });
    tabPatchs.insert(pSuivant, std::move(pclPatch));
  }
  // The search answers false both at its end and on failure; only the error tells the two apart.
  if (erreur.bErreur()) return false;
  // The first patch that fills a place wins, which relies on the falling order. A place that no
  // patch fills keeps the archive's element.
  for (int i = 0; i < CIndexKVL::kPlaces; ++i) {
    for (const auto& pclPatch : contenu.tabPatchs) {
      if (STElementKVL* const pclElement = pclPatch->Index().tabPlaces[i]) {
        contenu.index.tabPlaces[i] = pclElement;
        break;
      }
    }
  }
  return true;
}

namespace {

std::string CheminCompagnon(std::string chemin) {
  if (!chemin.empty()) ChangeExtension("kvkt", chemin);
  return chemin;
}

// Stricter than the test for patches, which compares the guid alone.
bool bAccompagne(const SEnteteKVL& entete, const SEnteteKVL& compagnon) {
  return entete.guid == compagnon.guid && entete.nIdentifiant == compagnon.nIdentifiant;
}

}  // namespace

// Joins each element to the one with the same number in the companion. A companion that is absent
// or does not match is no error and the archive works without it; one that is there but cannot be
// opened is.
bool CKVL::bChargeCompagnon(SContenuKVL& contenu, const STElementKVL* pclIncluant, CXError& erreur) {
  if (m_nOptions & OK_SEULE || !(contenu.entete.nDrapeaux & DK_COMPAGNON)) return true;
  auto pclCompagnon = std::make_unique<CKVL>();
  if (pclIncluant) {
    // The companion of an included archive lies in the twin of the element that includes it, so
    // the outer archive must have been joined to its own companion before.
    STElementKVL* const pclJumeau = pclIncluant->pCompagnon;
    if (!pclJumeau) return true;
    if (!pclCompagnon->bOuvreElement(*pclJumeau, m_nOptions | OK_SEULE, erreur)) return false;
  } else {
    const std::string chemin = CheminCompagnon(m_nomFichier);
    if (!bFichierExiste(chemin.c_str())) return true;
    if (!pclCompagnon->bOuvre(chemin.c_str(), 0, m_nOptions | OK_SEULE, erreur)) return false;
  }
  CIndexKVL& index = pclCompagnon->Index();
  // Elements are paired by number alone, so the counts must agree before the first pair is made.
  if (!bAccompagne(contenu.entete, pclCompagnon->Entete()) || index.nNombre() != contenu.index.nNombre())
    return true;
  for (uint32_t i = 0; i < index.nNombre(); ++i) {
    contenu.index.pclGetElement(i)->pCompagnon = index.pclGetElement(i);
  }
  pclCompagnon->LibereFichier(MF_REND);
  // The pairs point into the companion, so the content takes it over. Moving the pointer leaves
  // the elements where they are.
  contenu.pclCompagnon = std::move(pclCompagnon);
  return true;
}

// Answers 1 when the companion's file is missing, 2 when it cannot be opened, with the reason in
// m_erreur, 3 when it belongs to another archive, and 4 when it matches or none is called for.
int32_t CKVL::nVerifieCompagnon() {
  if (!bDrapeau(DK_COMPAGNON)) return 4;
  const std::string chemin = CheminCompagnon(m_nomFichier);
  if (!bFichierExiste(chemin.c_str())) return 1;
  CKVL compagnon;
  if (!compagnon.bOuvre(chemin.c_str(), 0, OK_PARTAGE | OK_SEULE, m_erreur)) return 2;
  return bAccompagne(Entete(), compagnon.Entete()) ? 4 : 3;
}
