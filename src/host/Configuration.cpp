// What is set up before a project runs: component modules, folders, settings, the project's description.

#include "foundation/ModePlateforme.h"
#include "builtins/tables/Tables.h"
#include "foundation/errors/Messages.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/streams/paths/Chemins.h"
#include "foundation/streams/paths/Fichiers.h"
#include "foundation/strings/locale/Locale.h"
#include "foundation/system/CleRegistre.h"
#include "host/Application.h"
#include "host/modules/ComposantMoteur.h"
#include "host/modules/GestionnaireModules.h"
#include "host/settings/FichierParametres.h"
#include "platform/modules.h"
#include "platform/paths.h"
#include "platform/processes.h"
#include "platform/profiles.h"
#include "platform/registry.h"
#include "project/archives/RegistreKVL.h"
#include "project/description/DescriptionProjet.h"
#include "project/loading/Chargement.h"
#include "values/automation/Automation.h"

namespace {

constexpr char kszMoteur[] = "KV160VM.DLL";
constexpr uint32_t kCodeProjet = 0x1001;

std::string AvecSeparateur(std::string dossier) {
  AjouteSeparateurFinal(dossier);
  return dossier;
}

/// Numbered texts of an alternative file, for modules.
uint32_t nLitMessageFichier(uint32_t nMessage, char* pszTampon, uint32_t nTaille) {
  return nCopieMessage(nMessage, pszTampon, nTaille);
}

}  // namespace

// Component modules

bool CApplication::bCreeGestionnaireModulesDossier(const char* pszDossier) {
  if (m_pclModules) return true;
  auto pclModules = std::make_unique<CGestionnaireModules>(kModuleMoteur, nullptr);
  pclModules->m_produit = gpszNomProduit;
  pclModules->m_nPlateforme = gnModePlateforme;
  pclModules->m_stParametres = {m_clTrace.m_nJeuCaracteres, &LocaleCourante(), 0};
  pclModules->m_pfnRappelHote = reinterpret_cast<void*>(nLitMessageFichier);
  pclModules->m_dossierModules = pszDossier ? pszDossier : "";
  m_pclModules = std::move(pclModules);
  if (!m_pclModules->bDeclareModuleCharge(kszMoteur, 0, m_hInstance, pQueryProxy, InfoComposante, &m_clErreur)) {
    m_pclModules = nullptr;
    return false;
  }
  m_pclModules->SetLangue(gnLangue);
  m_pclModules->SetOptionHote(m_clTrace.m_nLangue);
  return true;
}

/// A manager that knows only half of its modules is no manager.
bool CApplication::bCreeGestionnaireModules(const char* pszDossier, const void* pstListe, bool bRegistre) {
  if (m_pclModules) return true;
  if (!bCreeGestionnaireModulesDossier(pszDossier)) return false;
  CGestionnaireModules& modules = *m_pclModules;
  bool bFait = true;
  if (pstListe) {
    bFait = modules.bLitListeFichier(static_cast<const void* const*>(pstListe)[1], &m_clErreur);
  } else if (bRegistre) {
    const std::string base = "SOFTWARE\\Brevant\\" + m_produit + "\\16.0\\Common\\";
    for (const char* const pszListe : {"DllList", "NativeDllList"}) {
      bFait = bFait && modules.bLitListeRegistre(&m_clErreur, nullptr, (base + pszListe).c_str());
    }
  }
  modules.PrepareIndices(99);
  if (bFait && modules.bChargeModulesDemarrage(&m_clErreur)) return true;
  LibereGestionnaireModules(false);
  return false;
}

void CApplication::LibereGestionnaireModules(bool bGardeModules) {
  if (!m_pclModules) return;
  gpiComposantAutomation = nullptr;
  if (!bGardeModules) m_pclModules->DechargeModules();
  m_pclModules = nullptr;
}

// Folders

bool CApplication::bInitialiseDossiers(const char* pszLigneCommande, const char* pszFichier,
                                       const char* pszSecond, uint32_t nParametreFenetre,
                                       uint32_t nMotFenetre) {
  m_ligneCommande = pszLigneCommande ? pszLigneCommande : "";
  m_nParametreFenetre = nParametreFenetre;
  const std::string fichier = pszFichier ? pszFichier : "";
  const std::string second = pszSecond ? pszSecond : "";
  std::string& dossier = m_clContexte.m_repertoire;
  const auto Decoupe = [&](const std::string& chemin) {
    const SPartiesChemin st = DecoupeChemin(chemin);
    dossier = st.LecteurRepertoire();
    m_programme = st.nom;
  };

  switch (m_nModeExecution & 0x27F) {
    case kExecLanceur2:
      gnModeHote |= kHoteLanceur2;
      [[fallthrough]];
    case kExecLanceur: {
      m_fichierProjet = fichier;
      char szProgramme[261] = "";
      platform::program_path(szProgramme, sizeof szProgramme);
      m_executable = szProgramme;
      Decoupe(m_executable);
      if (m_nModeExecution & kExecLanceur) LitParametres();
      break;
    }
    case kExecLanceur | kExecLanceur2:
      m_fichierProjet = fichier;
      Decoupe(second);
      LitParametres();
      break;
    case kExecService: {
      m_fichierProjet = fichier;
      char szDossier[261] = "";
      platform::current_folder(szDossier, sizeof szDossier);
      dossier = szDossier;
      break;
    }
    case kExecTest | kExecTestSansDebogueur:
    case kExecTest | kExecTestSansDebogueur | kExecTestAutomatique:
      m_nMotFenetre = nMotFenetre;
      m_fichierProjet.clear();
      Decoupe(second);
      break;
    case kExecTest:
    case kExecTest | kExecTestAutomatique:
    case kExecTestSansDebogueur | kExecElement17:
      m_fichierProjet = fichier;
      Decoupe(fichier);
      break;
  }
  if (!dossier.empty()) dossier = AvecSeparateur(dossier);
  const bool bLanceur = (m_nModeExecution & 0x27F) <= kExecLanceur2;
  m_pclModules->m_dossierExecutable = bLanceur ? dossier : "";
  return true;
}

/// The program's own settings, and what they switch.
void CApplication::LitParametres() {
  m_pclParametres = std::make_unique<CFichierParametres>(m_executable.c_str());
  const int32_t nDotNet = m_pclParametres->nLitEntier("DOTNET", "VERSION_CLR", 0);
  if (nDotNet) m_pclModules->m_nVersionDotNetDemandee = nDotNet;
}

void* CApplication::pclGetFichierParametres() {
  return m_pclParametres.get();
}

void CApplication::SetDossierDonnees(const char* pszDossier) {
  m_dossierDonnees = pszDossier ? pszDossier : "";
}

const char* CApplication::pszGetRepertoireEtats(bool bGlobal) {
  std::string& dossier = m_tabDossiersEtats[bGlobal];
  if (!dossier.empty()) return dossier.c_str();
  char szDossier[261] = "";
  if (m_pclParametres &&
      m_pclParametres->nLitChaine("KVREPORT", bGlobal ? "GLOBAL_DIR" : "LOCAL_DIR", "", szDossier, sizeof szDossier)) {
    dossier = szDossier;
  } else if (!bGlobal) {
    CXSz szNom;
    bChargeMessage(4608, szNom);
    dossier = (m_clContexte.m_repertoire + szNom.psz()).substr(0, 260);
  }
  return dossier.c_str();
}

void CApplication::SetRepertoireEtats(const char* pszDossier, bool bGlobal) {
  m_tabDossiersEtats[bGlobal] = std::string(pszDossier).substr(0, 260);
}

const char* CApplication::pszGetDossierEtatsUtilisateur() {
  if (m_dossierEtatsUtilisateur.empty()) {
    CCleRegistre cle;
    if (cle.bOuvre("KVEtat Utilisateur", "16.0", "Folders", false)) {
      char szDossier[261] = "";
      uint32_t nType, nTaille = sizeof szDossier - 1;
      platform::read_value(cle.Courante(), "Exe", nType, szDossier, nTaille);
      m_dossierEtatsUtilisateur = szDossier;
    }
  }
  return m_dossierEtatsUtilisateur.c_str();
}

// The project

bool CApplication::bCreeDescriptionProjet(const CXBlocMemoire& donnees, CXError* pclErreur) {
  const platform::Ref pclDescription(new CDescriptionProjet(m_nGenreExecution));
  const CXSerialBuffer buffer(donnees.pDonnees(), donnees.nTaille());
  const std::string nom(DecoupeChemin(m_fichierProjet).nom);
  if (!pclDescription->bLit(buffer, nullptr, pclErreur, nom.c_str())) return false;
  m_clContexte.m_pclDescription = pclDescription;
  pclDescription->SetRepertoire(m_clContexte.m_repertoire.c_str(), false);
  m_clContexte.InitialiseBrouilleur(pclDescription->szNom.psz());
  m_clTrace.bSetLangueExecution(gnLangue == kLangueFrancais ? 1 : 2);
  return true;
}

/// From the project's only library, or from its files.
bool CApplication::bLitConfiguration(CXError* pclErreur) {
  CXBlocMemoire donnees;
  auto& tabKVL = m_clContexte.m_tabKVL;
  if (tabKVL.size() == 1 && tabKVL[0].pclKVL) {
    STDemandeChargement stDemande{.nGenre = kCodeProjet, .pclDonnees = &donnees};
    const std::string nom(DecoupeChemin(m_fichierProjet).nom);
    stDemande.pszNom = nom.c_str();
    switch (nChargeCodeObjetKVL(*tabKVL[0].pclKVL, m_clContexte, stDemande, *m_clContexte.m_pclOrigine, false,
                                pclErreur)) {
      case kCharge:
        if (stDemande.pstLien) SupprimeLienExecution(stDemande.pstLien);
        if (!bCreeDescriptionProjet(donnees, pclErreur)) return false;
        m_nModeExecution |= kExecProjetEnKVL;
        return true;
      case kChargementEchec:
        return false;
    }
  }
  STDemandeChargement stDemande{.pszChemin = m_fichierProjet.c_str(), .nGenre = kCodeProjet, .pclDonnees = &donnees};
  const int32_t nReponse = nChargeDepuisFichierPhysique(m_clContexte, stDemande, pclErreur);
  if (nReponse == kChargementAbsent && pclErreur) pclErreur->SetErreur(2002, m_fichierProjet.c_str());
  return nReponse == kCharge && bLitFichierProjet(donnees, pclErreur);
}

/// The compiled project lies beside its description, with settings of its own.
bool CApplication::bLitFichierProjet(const CXBlocMemoire& donnees, CXError* pclErreur) {
  if (!bCreeDescriptionProjet(donnees, pclErreur)) return false;
  const SPartiesChemin st = DecoupeChemin(m_fichierProjet);
  std::string fichier = std::string(st.LecteurRepertoire()) + std::string(st.nom) + ".kvp.kcp";
  STLienExecution* pstLien = nullptr;
  if (nOuvreFichierCode(fichier.c_str(), 1, m_clContexte, *m_clContexte.m_pclOrigine, &pstLien, pclErreur) < 0) {
    if (pclErreur) pclErreur->SetErreur(1082, fichier.c_str());
    return false;
  }
  SupprimeLienExecution(pstLien);
  ChangeExtension(".ini", fichier);
  m_pclModules->m_nVersionDotNet = platform::read_number("DotNet", "Version", 0, fichier.c_str());
  return true;
}
