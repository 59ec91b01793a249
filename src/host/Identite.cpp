// Who the application is: its registry key, its folders, what the program can ask about its project.

#include "foundation/errors/Messages.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/streams/paths/Chemins.h"
#include "foundation/streams/paths/Fichiers.h"
#include "foundation/strings/codecs/Guid.h"
#include "foundation/strings/locale/Comparaison.h"
#include "host/Application.h"
#include "host/Dossiers.h"
#include "host/InfoExe.h"
#include "host/modules/GestionnaireModules.h"
#include "interpreter/VM.h"
#include "platform/files.h"
#include "platform/paths.h"
#include "platform/resources.h"
#include "project/archives/RegistreKVL.h"
#include "project/contexts/Bibliotheques.h"
#include "project/description/DescriptionProjet.h"
#include "project/description/EltProjetFile.h"
#include "values/access/PileValeurs.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

constexpr uint32_t kDonneesUtilisateur = 0x1A, kDonneesCommunes = 0x23, kProgrammes = 0x26;
constexpr size_t kTailleDossier = 260;

/// The version text of a program file; false: it has none.
bool bLitInfoVersion(const char* pszFichier, const char* pszCle, std::string& texte) {
  const std::string langue = platform::version_languages(pszFichier);
  return !langue.empty() && strlen(pszCle) <= 50 &&
         (platform::version_text(pszFichier, langue.c_str(), pszCle, texte) ||
          platform::version_text(pszFichier, "040904E4", pszCle, texte));
}

std::string DossierSpecial(uint32_t nDossier) {
  char szDossier[261] = "";
  platform::special_folder(nDossier, szDossier, sizeof szDossier);
  return szDossier;
}

/// A path that would be cut is refused.
bool bRend(const std::string& dossier, char* pszDossier) {
  if (dossier.size() >= kTailleDossier) return false;
  memcpy(pszDossier, dossier.c_str(), dossier.size() + 1);
  return true;
}

/// The text behind a tag at its start; null: it has none.
const char* pszPasseBalise(const char* pszTexte, const char* pszFrancais, const char* pszAnglais) {
  constexpr uint32_t kSansCasseNiAccents = 3;
  for (const char* const pszBalise : {pszFrancais, pszAnglais}) {
    const uint32_t nLongueur = strlen(pszBalise);
    if (strnlen(pszTexte, nLongueur) == nLongueur &&
        nCompareSzLocaleN(kSansCasseNiAccents, pszTexte, pszBalise, nLongueur) == 0) {
      return pszTexte + nLongueur;
    }
  }
  return nullptr;
}

}  // namespace

void CApplication::GetTexteSociete(CXSz& szSociete, bool bRepli) {
  szSociete = {};
  const auto& tabKVL = m_clContexte.m_tabKVL;
  if (!tabKVL.empty() && tabKVL[0].pclKVL) szSociete = tabKVL[0].pclKVL->Entete().tabTextes[TK_SOCIETE];
  if (szSociete.bEstVide() && bRepli) szSociete = CXSz(("Applications " + m_produit).c_str());
}

const char* CApplication::pszGetCleRegistre() {
  if (!m_cleRegistre.empty()) return m_cleRegistre.c_str();
  std::string societe;
  if (m_nModeExecution & kExecTest) {
    CDescriptionProjet* const pclDescription = m_clContexte.pclGetDescription();
    m_cleRegistre = "SOFTWARE\\Brevant\\" + (m_cleTest.empty() ? m_produit + "\\16.0" : m_cleTest) + "\\ModeTest\\" +
                    (pclDescription ? pclDescription->szNom.psz() : "HorsProjet");
  } else if (!m_bBoucleMessages && bLitInfoVersion(m_executable.c_str(), "CompanyName", societe) &&
             !societe.empty()) {
    m_cleRegistre = "SOFTWARE\\" + societe + '\\' + m_programme;
  } else {
    m_cleRegistre = "SOFTWARE\\Applications " + m_produit + '\\' + m_programme;
  }
  return m_cleRegistre.c_str();
}

bool CApplication::bGetDossierDonneesApplication(uint32_t nDossierSysteme, char* pszDossier, bool bCree) {
  std::string dossier = DossierSpecial(nDossierSysteme);
  if (dossier.empty()) {
    dossier = m_clContexte.m_repertoire;
    SupprimeSeparateurFinal(dossier);
    return bRend(dossier, pszDossier);
  }
  AjouteSeparateurFinal(dossier);
  CXSz szSociete;
  GetTexteSociete(szSociete, true);
  CDescriptionProjet* const pclDescription = m_clContexte.pclGetDescription();
  dossier.append(szSociete.psz()) += '\\';
  dossier += !(m_nModeExecution & kExecTest) ? m_programme
             : pclDescription                ? std::string(pclDescription->szNom.psz())
                                             : "HorsProjet";
  return bRend(dossier, pszDossier) && (!bCree || bCreeRepertoire(dossier.c_str()));
}

bool CApplication::bGetDossierParType(uint32_t nGenre, bool bCree, char* pszDossier) {
  *pszDossier = 0;
  switch (nGenre) {
    case 1:
      return bGetDossierDonneesApplication(kDonneesUtilisateur, pszDossier, bCree);
    case 2:
      return bGetDossierDonneesApplication(kDonneesCommunes, pszDossier, bCree);
    case 3:
      return bRend(DossierSpecial(kDonneesUtilisateur), pszDossier);
    case 4:
      return bRend(DossierSpecial(kDonneesCommunes), pszDossier);
    case 5:
      return bRend(DossierSpecial(kProgrammes), pszDossier);
    case 6:
      return bRend(m_clContexte.pszGetRepertoire(), pszDossier);
    default:  // 7, the folder of an editor's test data, comes with such tests
      return false;
  }
}

int32_t CApplication::bGetDossierApplication(char* pszDossier, uint32_t nGenre, uint32_t) {
  return bGetDossierParType(nGenre, false, pszDossier);
}

std::string RemplaceBaliseDossier(const char* pszTexte) {
  struct SBalise {
    const char *pszFrancais, *pszAnglais;
    uint32_t nGenre;
  };
  static constexpr SBalise ktabBalises[] = {{"<RepDonneesUtilisateur>", "<DataDirUser>", 1},
                                            {"<RepDonneesCommun>", "<DataDirCommon>", 2},
                                            {"<RepGlobalUtilisateur>", "<GlobalDirUser>", 3},
                                            {"<RepGlobalCommun>", "<GlobalDirCommon>", 4}};
  for (const SBalise& st : ktabBalises) {
    const char* const pszReste = pszPasseBalise(pszTexte, st.pszFrancais, st.pszAnglais);
    if (!pszReste) continue;
    char szDossier[kTailleDossier] = "";
    gpclApplication->bGetDossierParType(st.nGenre, false, szDossier);
    return std::string(szDossier) + pszReste;
  }
  return pszTexte;
}

uint32_t CApplication::nGetGUIDBibliotheque(void* pstBloc) {
  struct [[gnu::packed]] SDemande {
    uint32_t nTaille;
    const char* pszFichier;
    uint32_t nGenre;
    char szGuid[33];
  };
  static_assert(sizeof(SDemande) == 45);
  enum { kFait, kTaille, kGenre, kAbsente, kIllisible };
  SDemande& st = *static_cast<SDemande*>(pstBloc);
  if (st.nTaille != sizeof st) return kTaille;
  if (st.nGenre != 1) return kGenre;
  const char* const pszFichier = st.pszFichier;
  CKVLChargee* pclKVL = pclChargeKVLContexte(m_clContexte, pszFichier, 0, nullptr, nullptr);
  if (!pclKVL) {
    std::string nom;
    const uint64_t nPosition = nLitInfoExe(pszFichier, &nom);
    if (!nPosition && nom.empty()) return kAbsente;
    const std::string chemin =
        nPosition ? pszFichier : std::string(DecoupeChemin(pszFichier).LecteurRepertoire()) + nom;
    pclKVL = pclChargeKVL(nullptr, {.pszChemin = chemin.c_str(), .nDebut = nPosition}, nullptr);
    if (!pclKVL) return nPosition ? kIllisible : kAbsente;
  }
  char szGuid[33];
  GuidVersTexte(pclKVL->Entete().guid, szGuid);
  memcpy(st.szGuid, szGuid, sizeof szGuid);
  LibereKVL(pclKVL);
  return kFait;
}

void CContexteApplication::GetIdentifiantLibrairie(CXSz& szIdentifiant) {
  char szGuid[33] = "";
  if (!m_tabKVL.empty() && m_tabKVL[0].pclKVL) GuidVersTexte(m_tabKVL[0].pclKVL->Entete().guid, szGuid);
  szIdentifiant = CXSz(szGuid);
}

void CContexteApplication::GetInfoProjet(uint32_t nInfo, CValeurDynamique& info) {
  constexpr uint32_t kGuid = 0x87654321;
  const auto SetTexte = [&info](const char* pszTexte) { info.SetChaineSz(pszTexte ? pszTexte : ""); };
  const auto SetChaine = [&](const char* pszTexte) {
    SetTexte(pszTexte);
    static_cast<void>(info.nConvertit(zqChaîne));
  };
  const auto SetTexteKVL = [&](int nTexte) {
    SetTexte(m_tabKVL.empty() || !m_tabKVL[0].pclKVL ? "" : m_tabKVL[0].pclKVL->Entete().tabTextes[nTexte].psz());
  };
  CApplication& hote = *gpclApplication;
  CXSz szTexte;
  switch (nInfo) {
    case 0:
    case 16:
      return SetTexte(hote.pszGetNomProjet());
    case 1:
      return SetChaine((std::string("HKEY_CURRENT_USER\\") + hote.pszGetCleRegistre()).c_str());
    case 3: {
      const std::string analyse = m_pclDescription ? m_pclDescription->ConstruitCheminAnalyse() : "";
      return SetTexte(std::string(DecoupeChemin(analyse).nom).c_str());
    }
    case 4:
    case 6:
      return SetTexteKVL(TK_EMAIL);
    case 5:
    case 7:
      return SetTexteKVL(TK_INTERNET);
    case 8:
    case 9:
      return SetTexteKVL(TK_DONNEES_CC);
    case 12:
      return SetTexte(hote.m_programme.c_str());
    case 13:
      hote.GetTexteSociete(szTexte, false);
      return SetChaine(szTexte.psz());
    case 14:
      return SetTexteKVL(TK_COPYRIGHT);
    case 15:
      return SetTexteKVL(TK_DESCRIPTION);
    case kGuid:
      GetIdentifiantLibrairie(szTexte);
      return SetChaine(szTexte.psz());
    default:
      return SetTexte("");
  }
}

bool CContexteApplication::bChargeKVLExterne(CXError* pclErreur) {
  for (const CXSz& szBibliotheque : m_tabKVLExternes) {
    if (nChargeKVL(*this, szBibliotheque.psz(), nullptr, pclErreur) >= 0) continue;
    if (pclErreur) pclErreur->AjouteInfoDev("Chargement de la KVL externe : %1!s!", szBibliotheque.psz());
    return false;
  }
  return true;
}

// What modules ask

const char* CRegistreApplication::pszGetNomProjet() {
  return gpclApplication->pszGetNomProjet();
}
const char* CRegistreApplication::pszGetCleRegistre() {
  return gpclApplication->pszGetCleRegistre();
}
const char* CRegistreApplication::pszGetCheminExecutable() {
  return gpclApplication->m_executable.c_str();
}
uint32_t CRegistreApplication::nInfoHote(uint32_t nCode, void* pArgument, CXError* pclErreur) {
  return gpclApplication->nInfoHote(nCode, pArgument, pclErreur);
}
void CRegistreApplication::SetCleRegistre(const char* pszCle) {
  gpclApplication->SetCleRegistre(pszCle);
}
uint32_t CRegistreApplication::bUtiliseTXW() {
  CDescriptionProjet* const pclDescription = gpclApplication->m_clContexte.pclGetDescription();
  return pclDescription ? pclDescription->stTXW.nModeTXW : 0;
}
uint32_t CRegistreApplication::nGetMotProjet13() {
  CDescriptionProjet* const pclDescription = gpclApplication->m_clContexte.pclGetDescription();
  return pclDescription ? pclDescription->nOption1 : 0;
}
uint32_t CRegistreApplication::nGetMotProjet14() {
  CDescriptionProjet* const pclDescription = gpclApplication->m_clContexte.pclGetDescription();
  return pclDescription ? pclDescription->nOption2 : 0;
}
uint32_t CRegistreApplication::nGetMotProjet22() {
  CDescriptionProjet* const pclDescription = gpclApplication->m_clContexte.pclGetDescription();
  return pclDescription ? pclDescription->nValeurFinale : 0;
}
const char* CRegistreApplication::pszGetTexteProjet15() {
  CDescriptionProjet* const pclDescription = gpclApplication->m_clContexte.pclGetDescription();
  return pclDescription && !pclDescription->szTexteA.bEstVide() ? pclDescription->szTexteA.psz() : nullptr;
}
const char* CRegistreApplication::pszGetTexteProjet24() {
  CDescriptionProjet* const pclDescription = gpclApplication->m_clContexte.pclGetDescription();
  return pclDescription ? pclDescription->szTexteB.psz() : "";
}
const char* CRegistreApplication::pszGetPremierElement() {
  CDescriptionProjet* const pclDescription = gpclApplication->m_clContexte.pclGetDescription();
  const char* const pszPremiere = pclDescription ? pclDescription->pszPremiereFenetre() : nullptr;
  return pszPremiere ? pszPremiere : "";
}

int32_t CRegistreApplication::bElementSuivantProjet(void** ppCurseur) {
  constexpr uint32_t kFenetre = 2;
  if (!*ppCurseur) {
    m_tabElements.clear();
    m_nSuivant = 0;
    CDescriptionProjet* const pclDescription = gpclApplication->m_clContexte.pclGetDescription();
    if (pclDescription) pclDescription->ListeEntrees(m_tabElements, OE_TOUTES);
    std::erase_if(m_tabElements, [](CEntreeElementProjet* pcl) { return pcl->nGetGenre() != kFenetre; });
  }
  if (m_nSuivant >= m_tabElements.size()) return 0;
  *ppCurseur = m_tabElements[m_nSuivant++];
  return 1;
}

const char* CRegistreApplication::pszLitTexteProjetFichier(const char* pszFichier) {
  CEltProjetFile fichier;
  CXSerialBuffer buffer;
  if (!fichier.bOuvre(pszFichier, platform::kRead, platform::kShareRead | platform::kShareWrite,
                      platform::kOpenExisting) ||
      !fichier.bLitSectionBuffer(0, buffer, gpclApplication->m_clTrace.m_nLangue)) {
    return nullptr;
  }
  uint32_t nMot;
  buffer.__FluxLitU32(nMot).LitCXSz(m_szTexte);
  return m_szTexte.psz();
}

/// The module of standard functions keeps settings there too.
void CApplication::SetCleRegistre(const char* pszCle) {
  constexpr uint32_t kFonctionsStandard = 8, kChangeCle = 300;
  m_cleRegistre = pszCle;
  if (!pclVM() || !m_pclModules || !m_pclModules->hGetModule(kFonctionsStandard)) return;
  pclVM()->EmpileScalaire(zqEntier_4, 0);
  EmpileChaineSz(*pclVM(), m_cleRegistre.c_str());
  pclVM()->bAppelleFonctionExterne(kFonctionsStandard, kChangeCle, 1, 2, &m_clErreur);
}
