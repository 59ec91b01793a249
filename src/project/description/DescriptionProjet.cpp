#include "project/description/DescriptionProjet.h"

#include <algorithm>

#include "foundation/ModePlateforme.h"
#include "foundation/streams/paths/Chemins.h"
#include "foundation/streams/paths/Fichiers.h"

namespace {

constexpr int32_t kModeMobile = 6, kModeEtats = 20;

uint32_t nPlateformeDuMode(int32_t nModePlateforme) {
  switch (nModePlateforme) {
    case kModeMobile:
      return SReglagesProjet::PP_MOBILE;
    case kModeWeb:
      return SReglagesProjet::PP_WEB;
    case kModeEtats:
      return SReglagesProjet::PP_ETATS;
    default:
      return SReglagesProjet::PP_AUTRE;
  }
}

}  // namespace

CDescriptionProjet::CDescriptionProjet(int32_t nModePlateforme)
    : SReglagesProjet(nPlateformeDuMode(nModePlateforme)) {}

int32_t CDescriptionProjet::Vide() {
  CEltDescriptionProjet::Vide();
  szNom.Libere();
  SReglagesProjet vides(nPlateforme);
  vides.lstTextesProjet.swap(lstTextesProjet);
  vides.szTexteA = std::move(szTexteA);
  vides.szTexteB = std::move(szTexteB);
  vides.szTexteE = std::move(szTexteE);
  vides.nValeurE = nValeurE;
  vides.szTexteCode = std::move(szTexteCode);
  vides.szPremierePage = std::move(szPremierePage);
  vides.pGabaritEcran = std::move(pGabaritEcran);
  vides.stSectionSupplementaire = std::move(stSectionSupplementaire);
  SReglagesProjet::operator=(std::move(vides));
  for (CXBlocMemoire& bloc : m_tabDonnees) bloc.SetTaille(0);
  return 1;
}

void CDescriptionProjet::RebaseTextesProjet() {
  for (CXSzValeur& texte : lstTextesProjet) {
    std::string chemin;
    if (!bCheminRelatif(szRepertoirePrecedent.Vue(), chemin, texte.szTexte.Vue()) ||
        !chemin.starts_with('.') || !bCheminAbsolu(szRepertoire.Vue(), chemin, chemin))
      continue;
    if (bFichierExiste(chemin.c_str()) || !bFichierExiste(texte.szTexte.psz()))
      texte.szTexte.Affecte(chemin.c_str());
  }
  std::erase_if(lstTextesProjet,
                [](const CXSzValeur& texte) { return !bFichierExiste(texte.szTexte.psz()); });
}

const char* CDescriptionProjet::pszGetNomEntree(const char* pszNom, uint32_t* pnGenre) {
  CEntreeElementProjet* const pclEntree = pclCherche(pszNom, OE_TOUTES);
  if (pclEntree && pnGenre) *pnGenre = pclEntree->m_nGenre;
  return pclEntree ? pclEntree->pszGetNom() : "";
}

const char* CDescriptionProjet::pszPremiereFenetre() {
  if (szPremierCode.bEstVide() && !pclCherche(szPremiereFenetre.psz(), OE_TOUTES)) szPremiereFenetre.Libere();
  return szPremiereFenetre.bEstVide() ? nullptr : szPremiereFenetre.psz();
}

const char* CDescriptionProjet::pszPremierePage() {
  if (szPremierCode.bEstVide() && !pclCherche(szPremierePage.psz(), OE_TOUTES)) szPremierePage.Libere();
  return szPremierePage.psz();
}

CXBlocMemoire* CDescriptionProjet::pclGetDonneesPlateforme(uint32_t nModePlateforme) {
  return &m_tabDonnees[nModePlateforme == kModeMobile ? DP_MOBILE
                       : nModePlateforme == kModeWeb  ? DP_WEB
                                                      : DP_DEFAUT];
}

CGabaritEcran* CDescriptionProjet::pclGetGabaritEcran() {
  if (pGabaritEcran) pGabaritEcran->AjouteReference();
  return pGabaritEcran.get();
}

platform::Ref<CParametresRegionaux> CDescriptionProjet::pclChercheParametresRegionaux(
    uint32_t nNation) const {
  const auto p = std::ranges::find(tabParametresRegionaux, nNation,
                                   [](const auto& pclParametres) { return pclParametres->nGetNation(); });
  return p == tabParametresRegionaux.end() ? nullptr : *p;
}

const char* CDescriptionProjet::pszTexteCle(uint32_t nCle) const {
  return tabTextesCles.nNombre() ? tabTextesCles.pszCherche(nCle) : nullptr;
}

const char* CDescriptionProjet::pszTexteCouple(int32_t nValeur) const {
  const auto p = std::ranges::find(tabCouples, nValeur, &CXSzValeur::nValeur);
  return p == tabCouples.end() ? "" : p->szTexte.psz();
}

void CDescriptionProjet::RendReferencesAbsolues() {
  tabReferences.ChangeChemins([&](CXSz& szChemin) { szChemin.Affecte(CheminAbsolu(szChemin).c_str()); });
}
