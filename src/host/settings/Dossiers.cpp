// The folders of the application: its own ones below those of the system, its data, its reports.

#include "host/settings/Dossiers.h"

#include <cstring>

#include "foundation/errors/Messages.h"
#include "foundation/streams/FileStream.h"
#include "foundation/streams/paths/Chemins.h"
#include "foundation/streams/paths/Fichiers.h"
#include "foundation/strings/locale/Comparaison.h"
#include "foundation/system/CleRegistre.h"
#include "host/Application.h"
#include "host/settings/FichierParametres.h"
#include "platform/files.h"
#include "platform/paths.h"
#include "project/archives/IndexKVL.h"
#include "project/description/DescriptionProjet.h"
#include "project/loading/Chargement.h"

namespace {

using platform::kMaxPath;
// A path may have one character less than this, as the closing null needs its place. bRend relies
// on callers offering at least this much.
constexpr size_t kTailleDossier = kMaxPath;  // of callers' buffers

// An empty text stands for a folder that the system doesn't give; bGetDossierDonneesApplication
// tests for it.
std::string DossierSpecial(uint32_t nDossier) {
  char szDossier[kMaxPath + 1] = "";
  platform::special_folder(nDossier, szDossier, sizeof szDossier);
  return szDossier;
}

/// A path that would be cut is refused.
bool bRend(const std::string& dossier, char* pszDossier) {
  const bool bTient = dossier.size() < kTailleDossier;
  // A refused path leaves an empty text behind, so a caller that ignores the answer doesn't work
  // with a path cut short or with old content.
  strcpy(pszDossier, bTient ? dossier.c_str() : "");
  return bTient;
}

/// The text behind a tag at its start; null: it has none.
const char* pszPasseBalise(const char* pszTexte, const char* pszFrancais, const char* pszAnglais) {
  constexpr uint32_t kSansCasseNiAccents = 3;
  for (const char* const pszBalise : {pszFrancais, pszAnglais}) {
    const uint32_t nLongueur = strlen(pszBalise);
    // The length is tested first because the comparison reads as many characters as the tag has; a
    // shorter text is turned down before that. Case and accents don't count, so "<datadiruser>" is
    // recognised too.
    if (strnlen(pszTexte, nLongueur) == nLongueur &&
        nCompareSzLocaleN(kSansCasseNiAccents, pszTexte, pszBalise, nLongueur) == 0) {
      return pszTexte + nLongueur;
    }
  }
  return nullptr;
}

/// A file that is there holds all of the data.
bool bEcritFichier(const std::string& chemin, const CXBlocMemoire& donnees, CXError* pclErreur) {
  constexpr uint32_t kSequentiel = 0x08000000;
  CXFileStream fichier;
  const bool bOuvert =
      fichier.bOuvre(chemin.c_str(), platform::kWrite, 0, platform::kCreateAlways, kSequentiel, nullptr);
  if (bOuvert && fichier.bEcrit(donnees.pDonnees(), donnees.nTaille(), nullptr)) return true;
  if (pclErreur) pclErreur->Copie(*fichier.pclGetErreurBis());
  // Only a file that this call has opened is deleted. It has to go, since bExtraitFichierProjet
  // takes a file that exists for a finished copy and would keep a partial one for good. If the
  // opening failed, whatever lies at that path is left alone.
  if (bOuvert) {
    fichier.Ferme();
    bSupprimeFichier(chemin.c_str());
  }
  return false;
}

}  // namespace

// Builds system folder, company and program, such as "D:\Data\Firm\Prog" from "D:\Data", "Firm"
// and "Prog".
bool CApplication::bGetDossierDonneesApplication(uint32_t nDossierSysteme, char* pszDossier, bool bCree) {
  std::string dossier = DossierSpecial(nDossierSysteme);
  // Without a system folder the application's own one is the answer, with the final separator
  // removed to match the other results. bCree has no effect here.
  if (dossier.empty()) {
    dossier = m_clContexte.m_repertoire;
    SupprimeSeparateurFinal(dossier);
    return bRend(dossier, pszDossier);
  }
  AjouteSeparateurFinal(dossier);
  CXSz szSociete;
  // The fallback is asked for, so a library without a company doesn't leave an empty level in the
  // path.
  GetTexteSociete(szSociete, true);
  dossier.append(szSociete.psz()) += '\\';
  // A test uses the project's name, so its data stays apart from that of the program running it.
  dossier += m_nModeExecution & kExecTest ? pszGetNomTest() : m_programme.c_str();
  // The folder is created only after its path has fitted into the buffer; otherwise an empty path
  // would be passed on.
  return bRend(dossier, pszDossier) && (!bCree || bCreeRepertoire(pszDossier));
}

// Types 1 and 2 are folders of this application, with company and program; 3 and 4 are the bare
// system folders above them. bCree counts for 1 and 2 only.
bool CApplication::bGetDossierParType(uint32_t nGenre, bool bCree, char* pszDossier) {
  using namespace platform;
  *pszDossier = 0;
  switch (nGenre) {
    case 1:
      return bGetDossierDonneesApplication(kFolderUserData, pszDossier, bCree);
    case 2:
      return bGetDossierDonneesApplication(kFolderCommonData, pszDossier, bCree);
    case 3:
      return bRend(DossierSpecial(kFolderUserData), pszDossier);
    case 4:
      return bRend(DossierSpecial(kFolderCommonData), pszDossier);
    case 5:
      return bRend(DossierSpecial(kFolderPrograms), pszDossier);
    case 6:
      return bRend(m_clContexte.pszGetRepertoire(), pszDossier);
    case 7: {
      // Available only in a test whose project description is loaded; otherwise the answer is
      // false.
      CDescriptionProjet* const pclDescription = m_clContexte.pclGetDescription();
      return m_nModeExecution & kExecTest && pclDescription &&
             bRend(pclDescription->CheminAbsolu(pclDescription->szTexteB), pszDossier);
    }
    default:
      return false;
  }
}

// Doesn't create the folder, and ignores its last parameter.
int32_t CApplication::bGetDossierApplication(char* pszDossier, uint32_t nGenre, uint32_t) {
  return bGetDossierParType(nGenre, false, pszDossier);
}

std::string RemplaceBaliseDossier(const char* pszTexte) {
  struct SBalise {
    const char *pszFrancais, *pszAnglais;
    uint32_t nGenre;
  };
  // Each pair gives the French and the English spelling; the number is the type that
  // bGetDossierParType expects. Its types 5 to 7 have no tag.
  static constexpr SBalise ktabBalises[] = {{"<RepDonneesUtilisateur>", "<DataDirUser>", 1},
                                            {"<RepDonneesCommun>", "<DataDirCommon>", 2},
                                            {"<RepGlobalUtilisateur>", "<GlobalDirUser>", 3},
                                            {"<RepGlobalCommun>", "<GlobalDirCommon>", 4}};
  for (const SBalise& st : ktabBalises) {
    const char* const pszReste = pszPasseBalise(pszTexte, st.pszFrancais, st.pszAnglais);
    if (!pszReste) continue;
    char szDossier[kTailleDossier];
    // If the folder can't be given, the loop ends and the text comes back unchanged, tag included.
    if (!gpclApplication->bGetDossierParType(st.nGenre, false, szDossier)) break;
    // The rest follows directly, so the text must bring its own separator: with the folder
    // "D:\Data", "<GlobalDirUser>\Log" becomes "D:\Data\Log". A tag further inside the text isn't
    // replaced.
    return std::string(szDossier) + pszReste;
  }
  return pszTexte;
}

// Data of the launcher

void CApplication::SetDossierDonnees(const char* pszDossier) {
  m_dossierDonnees = pszDossier ? pszDossier : "";
}

// The pointer leads into the application's own text and holds only until SetDossierDonnees changes
// it.
const char* CContexteApplication::pszGetRepertoireAnalyse() {
  return gpclApplication->m_dossierDonnees.c_str();
}

// Reports

const char* CApplication::pszGetRepertoireEtats(bool bGlobal) {
  constexpr uint32_t kNomDossier = 4608;
  // Index 0 is the local folder, 1 the global one. The optional tells "not asked yet" from "known
  // to be empty", so an empty global folder isn't looked up again.
  std::optional<std::string>& dossier = m_tabDossiersEtats[bGlobal];
  if (dossier) return dossier->c_str();
  char szDossier[kMaxPath + 1] = "";
  const char* const pszCle = bGlobal ? "GLOBAL_DIR" : "LOCAL_DIR";
  // The first answer is kept. The settings therefore count only if LitParametres has run before
  // the first call; without them the text stays empty.
  if (m_pclParametres) m_pclParametres->nLitChaine("KVREPORT", pszCle, "", szDossier, sizeof szDossier);
  dossier = szDossier;
  // Only the local folder has a default, a folder below the application's whose name comes from
  // the message texts. The global one may stay empty, which bExtraitFichierProjet takes as "none".
  if (dossier->empty() && !bGlobal) {
    CXSz szNom;
    bChargeMessage(kNomDossier, szNom);
    dossier = (m_clContexte.m_repertoire + szNom.psz()).substr(0, kMaxPath);
  }
  return dossier->c_str();
}

// Fills the same place as the first lookup, so the settings are no longer asked, even if the new
// text is empty. pszDossier must not be null.
void CApplication::SetRepertoireEtats(const char* pszDossier, bool bGlobal) {
  m_tabDossiersEtats[bGlobal] = std::string(pszDossier).substr(0, kMaxPath);
}

const char* CApplication::pszGetDossierEtatsUtilisateur() {
  // An empty result isn't remembered as final: as long as nothing is found, each call tries the
  // registry again.
  if (m_dossierEtatsUtilisateur.empty()) {
    CCleRegistre cle;
    if (cle.bOuvre("KVEtat Utilisateur", "16.0", "Folders", false)) {
      char szDossier[kMaxPath + 1] = "";
      // The size offered is one less than the buffer, whose last byte stays 0 and closes a value
      // stored without its null.
      uint32_t nType, nTaille = sizeof szDossier - 1;
      platform::read_value(cle.Courante(), "Exe", nType, szDossier, nTaille);
      m_dossierEtatsUtilisateur = szDossier;
    }
  }
  return m_dossierEtatsUtilisateur.c_str();
}

/// Gives the user a copy of an element in the local folder. A changed one that all users share comes first.
int32_t CApplication::bExtraitFichierProjet(void* pstBloc, CXError* pclErreur) {
  struct SDemande {
    uint32_t nMot;
    const char* pszElement;
    uint32_t nGenre;
    char* pszChemin;  // gets the path of the copy; null: it isn't wanted
  };
  const SDemande& st = *static_cast<const SDemande*>(pstBloc);
  CXBlocMemoire donnees;
  STDemandeChargement stDemande{.pszNom = st.pszElement,
                                .nGenre = st.nGenre,
                                .nDrapeaux = kDonneesBrutes | kSansCode,
                                .pclDonnees = &donnees};
  const int32_t nReponse = m_clContexte.nChargeCodeElement(stDemande, pclErreur);
  if (stDemande.pstLien) SupprimeLienExecution(stDemande.pstLien);
  if (nReponse == kChargementAbsent && pclErreur) pclErreur->SetErreur(1025, st.pszElement);
  if (nReponse != kCharge) return false;

  // Only the file name is used, so the copy lies directly in the local folder whatever folders the
  // element's own path has.
  const char* const pszFichier = pszNomFichierDeChemin(
      stDemande.pclElement ? stDemande.pclElement->pszNomPhysique : stDemande.nomComplet.c_str());
  std::string local = pszGetRepertoireEtats(false), global = pszGetRepertoireEtats(true);
  AjouteSeparateurFinal(local);
  const std::string copie = local + pszFichier;
  if (local.empty() || copie.size() > kMaxPath) return false;
  // The receiving buffer needs room for kMaxPath characters and the null. It is filled before the
  // copy is made, so a path can be there although the result is false.
  if (st.pszChemin) strcpy(st.pszChemin, copie.c_str());
  if (!bCreeRepertoire(local.c_str(), pclErreur)) return false;
  // An existing copy is kept and not refreshed, which preserves what the user has changed in it.
  if (bFichierExiste(copie.c_str())) return true;
  if (!global.empty()) {
    AjouteSeparateurFinal(global);
    global += pszFichier;
    // The target comes first in this call, then the source. If the shared file exists but can't be
    // copied, that failure is the result; the project's data doesn't step in.
    if (bFichierExiste(global.c_str())) return bCopieFichier(copie.c_str(), global.c_str(), pclErreur);
  }
  return bEcritFichier(copie, donnees, pclErreur);
}
