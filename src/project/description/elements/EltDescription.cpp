#include "project/description/elements/EltDescription.h"

#include "foundation/errors/Error.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/streams/paths/Chemins.h"
#include "foundation/streams/paths/Fichiers.h"
#include "platform/files.h"
#include "project/description/EltProjetFile.h"

namespace {

constexpr uint32_t kGenrePage = 0x10002;

}  // namespace

CEltDescriptionProjet::~CEltDescriptionProjet() = default;

int32_t CEltDescriptionProjet::Vide() {
  nValeurElement = 0;
  for (CXSz* const psz : {&szCheminAnalyse, &szTexte2, &szTexte3, &szRepertoire}) psz->Libere();
  CalculeCheminAnalyse();
  return 1;
}

void CEltDescriptionProjet::CalculeCheminAnalyse() {
  m_szCheminAnalyseAbsolu.Affecte(szCheminAnalyse.bEstVide() ? "" : CheminAbsolu(szCheminAnalyse).c_str());
}

void CEltDescriptionProjet::Prend(CEltDescriptionProjet& lue) {
  SElementProjet::operator=(std::move(lue));
  m_entrees.Echange(lue.m_entrees);
  m_tabLies.swap(lue.m_tabLies);
  for (const auto& pclLiee : m_tabLies) pclLiee->SetProprietaire(*this);
  CalculeCheminAnalyse();
}

CEntreeElementProjet* CEltDescriptionProjet::pclCherche(const char* pszNom, uint32_t nOptions,
                                                        CEltDescriptionProjet** ppclProjet) {
  CElementRegistre* pclEntree = m_entrees.pclCherche(pszNom, nOptions);
  if (!pclEntree) pclEntree = m_entrees.pclChercheChemin(pszNom, nOptions);
  if (pclEntree) {
    if (ppclProjet) *ppclProjet = this;
    return static_cast<CEntreeElementProjet*>(pclEntree);
  }
  if (!(nOptions & OE_LIES)) return nullptr;
  for (const auto& pclLiee : m_tabLies) {
    if (nOptions & OE_SAUF_ANALYSE_PROPRE && !pclLiee->szCheminAnalyse.bEstVide()) continue;
    if (CEntreeElementProjet* const p = pclLiee->pclCherche(pszNom, nOptions, ppclProjet)) return p;
  }
  return nullptr;
}

CEntreeElementProjet* CEltDescriptionProjet::pclChercheIdentifiant(uint64_t llIdentifiant,
                                                                   uint32_t nOptions) {
  CEntreeElementProjet* pclTrouvee = nullptr;
  ParcourtEntrees([&](CEntreeElementProjet& entree) {
    if (!pclTrouvee && entree.llValeur2 == llIdentifiant && entree.bConvient(nOptions & OR_SANS_CHEMIN))
      pclTrouvee = &entree;
  });
  for (size_t i = 0; !pclTrouvee && i < m_tabLies.size(); ++i)
    pclTrouvee = m_tabLies[i]->pclChercheIdentifiant(llIdentifiant, nOptions);
  return pclTrouvee;
}

void CEltDescriptionProjet::ListeEntrees(std::vector<CEntreeElementProjet*>& tabEntrees, uint32_t nOptions) {
  ParcourtEntrees([&](CEntreeElementProjet& entree) {
    if (entree.bConvient(nOptions) && (entree.nValeur1 || !(nOptions & OE_VALEUR1)))
      tabEntrees.push_back(&entree);
  });
  for (const auto& pclLiee : m_tabLies) pclLiee->ListeEntrees(tabEntrees, nOptions);
}

void CEltDescriptionProjet::ListeNoms(std::vector<const char*>& tabNoms, uint32_t nGenre,
                                      int32_t nDynamique) {
  const bool bFiltre = nGenre == kGenrePage && nDynamique >= 0;
  ParcourtEntrees([&](CEntreeElementProjet& entree) {
    if (entree.m_nGenre == nGenre && !entree.nValeur1 && entree.nValeurP3 &&
        (!bFiltre || entree.nValeurP2 == static_cast<uint32_t>(nDynamique)))
      tabNoms.push_back(entree.pszGetNom());
  });
}

void CEltDescriptionProjet::SetRepertoire(const char* pszRepertoire, bool bEntrees) {
  szRepertoirePrecedent = std::move(szRepertoire);
  szRepertoire = CXSz(pszRepertoire);
  szRepertoire.SupprimeEspacesFin();
  CalculeCheminAnalyse();
  if (!bEntrees) return;
  ParcourtEntrees([&](CEntreeElementProjet& entree) {
    std::string chemin;
    if (bCheminRelatif(szRepertoirePrecedent.Vue(), chemin, entree.m_szChemin.Vue()) &&
        bCheminAbsolu(szRepertoire.Vue(), chemin, chemin))
      m_entrees.ChangeChemin(entree, chemin.c_str());
  });
}

std::string CEltDescriptionProjet::CheminAbsolu(const CXSz& szChemin) const {
  std::string chemin;
  return bCheminAbsolu(szRepertoire.Vue(), szChemin.Vue(), chemin) ? chemin : szChemin.psz();
}

std::string CEltDescriptionProjet::CheminRelatif(const CXSz& szChemin) const {
  std::string chemin;
  return bCheminRelatif(szRepertoire.Vue(), chemin, szChemin.Vue()) ? chemin : szChemin.psz();
}

std::string CEltDescriptionProjet::ConstruitCheminAnalyse() {
  const std::string nom(DecoupeChemin(pszGetCheminAnalyse()).nom);
  if (nom.empty()) return {};
  std::string dossier = szRepertoire.psz();
  SupprimeSeparateurFinal(dossier);
  for (const char* const pszDossier : {"\\", "\\KV.EU\\"}) {
    const std::string fichier = dossier + pszDossier + nom + ".kvd";
    if (bFichierExiste(fichier.c_str())) return fichier;
  }
  return {};
}

bool CEltDescriptionLiee::bLitArchive(CXError& erreur) {
  const std::string chemin = m_pclProprietaire->CheminAbsolu(szCheminLie);
  CEltProjetFile fichier;
  CXSerialBuffer buffer;
  if (!fichier.bOuvre(chemin.c_str(), platform::kRead, platform::kShareRead | platform::kShareWrite,
                      platform::kOpenExisting) ||
      !fichier.bLitSectionBuffer(fichier.nSectionExecution(), buffer)) {
    erreur.Copie(*fichier.pclGetErreurBis());
    return false;
  }
  if (!bLit(buffer, nullptr, &erreur, szNom.psz())) return false;
  std::string dossier = szRepertoire.psz();
  SupprimeSeparateurFinal(dossier);
  ParcourtEntrees([&](CEntreeElementProjet& entree) {
    m_entrees.ChangeChemin(entree, (dossier + '\\' + pszNomFichierDeChemin(entree.pszGetTexte())).c_str());
  });
  return true;
}
