// The order in which the places are searched where an execution part may be.

#include "foundation/streams/container/GenresFichier.h"
#include "foundation/streams/paths/Chemins.h"
#include "host/Application.h"
#include "project/archives/RegistreKVL.h"
#include "project/contexts/Bibliotheques.h"
#include "project/contexts/ContexteVM.h"
#include "project/contexts/Origine.h"
#include "project/description/DescriptionProjet.h"
#include "project/loading/Chargement.h"

namespace {

constexpr uint32_t kGenre9 = 9, kGenre10 = 10, kCodeProjet = 0x1001;

template <class T>
class Temporaire {
 public:
  Temporaire(T& place, T valeur) : m_place(place), m_avant(std::exchange(place, valeur)) {}
  ~Temporaire() { m_place = m_avant; }
  Temporaire(const Temporaire&) = delete;
  Temporaire& operator=(const Temporaire&) = delete;

 private:
  T& m_place;
  const T m_avant;
};

/// Libraries loaded by name, or those of the context itself.
int32_t nDansBibliotheques(CContexteVM& contexte, STDemandeChargement& stDemande, bool bChargees,
                           CXError* pclErreur) {
  const VerrouBibliotheques verrou;
  for (const SEntreeKVL& st : contexte.m_tabKVL) {
    if (!st.pclKVL || (st.nSource == SEntreeKVL::kPropre) != bChargees) continue;
    if (stDemande.pclFiltre && stDemande.pclFiltre != st.pclKVL) continue;
    const int32_t nReponse =
        nChargeCodeObjetKVL(*st.pclKVL, contexte, stDemande, *st.pclOrigine, false, pclErreur);
    if (nReponse != kChargementAbsent) return nReponse;
  }
  return kChargementAbsent;
}

/// By the file name of the path, with what files of the kind end with.
int32_t nDansBibliothequesParFichier(CContexteVM& contexte, STDemandeChargement& stDemande,
                                     CXError* pclErreur) {
  if (!stDemande.pszChemin) return kChargementAbsent;
  std::string fichier = pszNomFichierDeChemin(stDemande.pszChemin);
  ChangeExtension(pszExtensionElement(stDemande.nGenre), fichier);
  const Temporaire chemin(stDemande.pszChemin, static_cast<const char*>(fichier.c_str()));
  const Temporaire nom(stDemande.pszNom, static_cast<const char*>(nullptr));
  return nDansBibliotheques(contexte, stDemande, true, pclErreur);
}

/// The file that the project's description knows the element by.
int32_t nFichierElement(CContexteVM& contexte, STDemandeChargement& stDemande, CXError* pclErreur) {
  CEntreeElementProjet* pclEntree = nullptr;
  const int32_t nTrouve =
      nChercheElementConfiguration(contexte.pclGetDescription(), stDemande.pszNom, &pclEntree, pclErreur);
  if (nTrouve != kCharge) return nTrouve;
  if (stDemande.nGenre && pclEntree->nGetGenre() != stDemande.nGenre) return kChargementAbsent;
  const std::string physique = pclEntree->pszGetTexte();
  std::vector<std::string> tabChemins = {pszNomFichierDeChemin(physique.c_str()),
                                         contexte.pclGetDescription()->CheminAbsolu(CXSz(physique.c_str()))};
  if (gpclApplication->m_nModeExecution & kExecTest) tabChemins.insert(tabChemins.begin(), physique);
  const Temporaire fiche(stDemande.pstFiche, &pclEntree->stCharge);
  for (const std::string& essai : tabChemins) {
    const Temporaire chemin(stDemande.pszChemin, essai.c_str());
    const int32_t nReponse = nChargeDepuisFichierPhysique(contexte, stDemande, pclErreur);
    if (nReponse != kChargementAbsent) return nReponse;
  }
  return kChargementAbsent;
}

/// Reports that the user has changed lie in folders of their own.
int32_t nDossiersEtats(CContexteVM& contexte, STDemandeChargement& stDemande, const std::string& fichier,
                       CXError* pclErreur) {
  for (const bool bGlobal : {false, true}) {
    const std::string dossier = gpclApplication->pszGetRepertoireEtats(bGlobal);
    if (dossier.empty()) continue;
    const std::string essai = CheminDansDossier(dossier, fichier);
    const Temporaire chemin(stDemande.pszChemin, essai.c_str());
    const int32_t nReponse = nChargeDepuisFichierPhysique(contexte, stDemande, pclErreur);
    if (nReponse == kCharge) stDemande.nEtat = bGlobal ? kLuEtatsGlobaux : kLuEtatsLocaux;
    if (nReponse != kChargementAbsent) return nReponse;
  }
  return kChargementAbsent;
}

int32_t nCopieUtilisateur(CContexteVM& contexte, STDemandeChargement& stDemande, CXError* pclErreur) {
  constexpr uint32_t kModifiable = 1;
  if (stDemande.nDrapeaux & (kSansCopieUtilisateur | kDonneesBrutes) ||
      gpclApplication->m_nModeExecution & kExecTest) {
    return kChargementAbsent;
  }
  CEntreeElementProjet* pclEntree = nullptr;
  const int32_t nTrouve =
      nChercheElementConfiguration(contexte.pclGetDescription(), stDemande.pszNom, &pclEntree, pclErreur);
  if (nTrouve != kCharge) return nTrouve;
  if (!(pclEntree->nDrapeauxEntree & kModifiable)) return kChargementAbsent;
  return nDossiersEtats(contexte, stDemande, pszNomFichierDeChemin(pclEntree->pszGetTexte()), pclErreur);
}

/// The file of a path, which the request may give without its folder or extension.
int32_t nFichierChemin(CContexteVM& contexte, STDemandeChargement& stDemande, CXError* pclErreur) {
  const std::string nom = stDemande.pszChemin;
  std::vector<std::string> tabChemins = {nom, CheminDansDossier(contexte.pszGetRepertoire(), nom)};
  if (gpclApplication->m_nModeExecution & kExecTest) {
    const std::string dossier(DecoupeChemin(gpclApplication->m_fichierProjet).LecteurRepertoire());
    tabChemins.insert(tabChemins.begin(), {CheminDansDossier(dossier, nom),
                                           CheminDansDossier(dossier, pszNomFichierDeChemin(nom.c_str()))});
  }
  const std::string extension = pszExtensionElement(stDemande.nGenre);
  for (const std::string& base : tabChemins) {
    for (const std::string& essai : {base, base + extension}) {
      const Temporaire chemin(stDemande.pszChemin, essai.c_str());
      const int32_t nReponse = nChargeDepuisFichierPhysique(contexte, stDemande, pclErreur);
      if (nReponse != kChargementAbsent) return nReponse;
    }
  }
  if (!stDemande.nGenre) return kChargementAbsent;
  const std::string fichier = pszNomFichierDeChemin(nom.c_str());
  const int32_t nReponse = nDossiersEtats(contexte, stDemande, fichier, pclErreur);
  return nReponse != kChargementAbsent ? nReponse
                                       : nDossiersEtats(contexte, stDemande, fichier + extension, pclErreur);
}

int32_t nDansFichiers(CContexteVM& contexte, STDemandeChargement& stDemande, CXError* pclErreur) {
  if (stDemande.nGenre == kGenre9 || stDemande.nGenre == kGenre10) {
    const Temporaire enregistrement(stDemande.nEnregistrement, stDemande.nGenre == kGenre9 ? 15 : 16);
    const Temporaire chemin(stDemande.pszChemin, gpclApplication->m_fichierProjet.c_str());
    const Temporaire genre(stDemande.nGenre, kCodeProjet);
    return nFichierChemin(contexte, stDemande, pclErreur);
  }
  return stDemande.pszChemin ? nFichierChemin(contexte, stDemande, pclErreur)
                             : nFichierElement(contexte, stDemande, pclErreur);
}

}  // namespace

int32_t nChercheElementConfiguration(CEltDescriptionProjet* pclDescription, const char* pszNom,
                                     CEntreeElementProjet** ppclEntree, CXError* pclErreur) {
  *ppclEntree = pclDescription && pszNom ? pclDescription->pclCherche(pszNom, OE_TOUTES) : nullptr;
  if (!*ppclEntree) return kChargementAbsent;
  if ((*ppclEntree)->nValeurP3) return kCharge;
  if (pclErreur) {
    pclErreur->SetErreur(1126, pszNom, "<configuration>");
    pclErreur->AjouteInfoDevTexte((std::string(pclDescription->szNom.psz()) + " : " + pszNom).c_str());
  }
  return kChargementEchec;
}

int32_t nChargePartieExecution(CContexteVM& contexte, STDemandeChargement& stDemande, CXError* pclErreur) {
  const uint32_t nMode = gpclApplication->m_nModeExecution;
  const bool bBibliotheques = !(stDemande.nDrapeaux & kSansBibliotheques) && !contexte.m_tabKVL.empty();
  const bool bFichiers = !(stDemande.nDrapeaux & kSansFichiersPhysiques);
  int32_t nReponse = kChargementAbsent;
  const auto bSuite = [&nReponse](int32_t nReponseEtape) {
    nReponse = nReponseEtape;
    return nReponse == kChargementAbsent;
  };

  if (bBibliotheques) {
    if (stDemande.pszProprietaire && *stDemande.pszProprietaire) {
      if (!bSuite(nCopieUtilisateur(contexte, stDemande, pclErreur))) return nReponse;
      const bool bEditeur = (nMode & (kExecTest | kExecTestAutomatique)) == kExecTest && !stDemande.pclFiltre;
      if (bEditeur && !bSuite(nFichierElement(contexte, stDemande, pclErreur))) return nReponse;
    } else if (nMode & kExecTestAutomatique && bFichiers &&
               !bSuite(stDemande.pszChemin ? nFichierChemin(contexte, stDemande, pclErreur)
                                           : kChargementAbsent)) {
      return nReponse;
    }
    if (!bSuite(nDansBibliotheques(contexte, stDemande, true, pclErreur)) ||
        !bSuite(nDansBibliothequesParFichier(contexte, stDemande, pclErreur))) {
      return nReponse;
    }
  }
  if (bFichiers && !stDemande.pclFiltre && !bSuite(nDansFichiers(contexte, stDemande, pclErreur))) {
    return nReponse;
  }
  if (stDemande.nDrapeaux & kContextesEnfants && !stDemande.pclFiltre) {
    const Temporaire sansParent(stDemande.bSansParent, true);
    for (const auto& pclEnfant : contexte.m_tabEnfants) {
      if (pclEnfant->m_pclContexte != &contexte &&
          !bSuite(pclEnfant->m_pclContexte->nChargeCodeElement(stDemande, pclErreur))) {
        return nReponse;
      }
    }
  }
  if (!(stDemande.nDrapeaux & kSansBibliothequesPropres) &&
      !bSuite(nDansBibliotheques(contexte, stDemande, false, pclErreur))) {
    return nReponse;
  }
  return bBibliotheques ? nDansBibliothequesParFichier(contexte, stDemande, pclErreur) : kChargementAbsent;
}

int32_t CContexteApplication::nChargeCodeElement(STDemandeChargement& stDemande, CXError* pclErreur) {
  const int32_t nReponse = nChargePartieExecution(*this, stDemande, pclErreur);
  if (nReponse == kCharge) stDemande.pclContexte = this;
  return nReponse;
}
