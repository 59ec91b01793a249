// What is set up before a project runs: component modules, folders, settings, the project's description.

#include <cstring>

#include "builtins/tables/Tables.h"
#include "diagnostics/LaunchParams.h"
#include "foundation/ModePlateforme.h"
#include "foundation/errors/Messages.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/streams/paths/Chemins.h"
#include "foundation/strings/CachesBlocs.h"
#include "foundation/strings/locale/Locale.h"
#include "host/Application.h"
#include "host/modules/ComposantMoteur.h"
#include "host/modules/GestionnaireModules.h"
#include "host/settings/FichierParametres.h"
#include "interpreter/threads/GestionnaireThreads.h"
#include "platform/paths.h"
#include "platform/processes.h"
#include "platform/profiles.h"
#include "project/archives/RegistreKVL.h"
#include "project/description/DescriptionProjet.h"
#include "project/loading/Chargement.h"
#include "values/automation/Automation.h"

namespace {

constexpr char kszMoteur[] = "KV160VM.DLL";
constexpr uint32_t kCodeProjet = 0x1001;
constexpr int32_t kModeMobile = 6;

// The folder goes to the context, where relative work starts, and the bare name to m_programme,
// from which the data folder and the registry key are built.
void DecoupeProgramme(CApplication& hote, std::string_view chemin) {
  const SPartiesChemin st = DecoupeChemin(chemin);
  hote.m_clContexte.m_repertoire = st.LecteurRepertoire();
  hote.m_programme = st.nom;
}

/// The program that runs the engine is the application's.
void PrendProgramme(CApplication& hote) {
  char szProgramme[platform::kMaxPath + 1] = "";
  platform::program_path(szProgramme, sizeof szProgramme);
  // The whole path is kept besides its pieces: LitParametres derives the settings file from it,
  // and pszGetCleRegistre reads the company from that file's version data.
  hote.m_executable = szProgramme;
  DecoupeProgramme(hote, szProgramme);
}

}  // namespace

// Component modules

bool CApplication::bCreeGestionnaireModulesDossier(const char* pszDossier) {
  // A manager that exists stays as it is, even if pszDossier names another folder.
  if (m_pclModules) return true;
  auto pclModules = std::make_unique<CGestionnaireModules>(kModuleMoteur, nullptr);
  pclModules->m_produit = gpszNomProduit;
  pclModules->m_nPlateforme = gnModePlateforme;
  pclModules->m_stParametres = {m_clTrace.m_nJeuCaracteres, &LocaleCourante(), 0};
  pclModules->m_pfnRappelHote = reinterpret_cast<void*>(nCopieMessageFichier);
  pclModules->m_dossierModules = pszDossier ? pszDossier : "";
  m_pclModules = std::move(pclModules);
  // The engine declares itself as a module that is already loaded, with its own instance handle
  // and entry functions. The manager is a member by then, so a failure has to reset it; otherwise
  // the test at the top would take it for a finished one next time.
  if (!m_pclModules->bDeclareModuleCharge(kszMoteur, 0, m_hInstance, pQueryProxy, InfoComposante,
                                          &m_clErreur)) {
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
  // A list given by the caller wins over the registry; its second pointer is what the file reader
  // gets. With neither, no list is read and the manager only prepares its indices.
  if (pstListe) {
    bFait = modules.bLitListeFichier(static_cast<const void* const*>(pstListe)[1], &m_clErreur);
  } else if (bRegistre) {
    const std::string base = "SOFTWARE\\Brevant\\" + m_produit + "\\16.0\\Common\\";
    for (const char* const pszListe : {"DllList", "NativeDllList"}) {
      // Once a list has failed, bFait keeps the next one from being read, so m_clErreur still
      // describes the first failure.
      bFait = bFait && modules.bLitListeRegistre(&m_clErreur, nullptr, (base + pszListe).c_str());
    }
  } else {
    modules.PrepareIndices(99);
  }
  if (bFait && modules.bChargeModulesDemarrage(&m_clErreur)) return true;
  LibereGestionnaireModules(false);
  return false;
}

// The manager's error lands in m_clErreur and is copied to the caller's object if there is one.
// Only after success does the running program become the application's.
int32_t CApplication::bLitListeModulesDefaut(CXError* pclErreur) {
  if (!bCreeGestionnaireModules(nullptr, nullptr, true)) {
    if (pclErreur) pclErreur->Copie(m_clErreur);
    return false;
  }
  // Outside a test, pszGetCleRegistre looks for a company in the program's version data only while
  // this is false.
  m_bBoucleMessages = false;
  PrendProgramme(*this);
  return true;
}

// Nothing is released if the program's threads can't be stopped, since they could still be running
// code of the modules. After that the order matters: caches, second manager and automation pointer
// go first, the modules and their manager last.
void CApplication::LibereGestionnaireModules(bool bGardeModules) {
  if (!m_pclModules || !bArreteThreadsProgramme()) return;
  VideCachesBlocs();
  // The member is null before the object is destroyed, so code that runs during the destruction no
  // longer finds it.
  if (IDestructible* const piSecond = std::exchange(m_piSecondGestionnaire, nullptr)) piSecond->Detruit(1);
  gpiComposantAutomation = nullptr;
  // With bGardeModules the explicit unloading is skipped, but the manager object goes in both
  // cases.
  if (!bGardeModules) m_pclModules->DechargeModules();
  m_pclModules = nullptr;
}

// The folders and files of a run, by the way it was started

bool CApplication::bInitialiseDossiers(const char* pszLigneCommande, const char* pszFichier,
                                       const char* pszSecond, const char* pszZone, uint32_t nMotFenetre) {
  m_ligneCommande = pszLigneCommande ? pszLigneCommande : "";
  m_zone = pszZone ? pszZone : "";
  gtabGenresFenetres = gnModePlateforme == kModeMobile ? std::array<uint32_t, 4>{0x102, 0x103, 0x104, 0x102}
                       : gnModePlateforme == kModeWeb  ? std::array<uint32_t, 4>{0, 0, 0, 0x10002}
                                                       : std::array<uint32_t, 4>{2, 8, 18, 2};
  const std::string fichier = pszFichier ? pszFichier : "";
  const std::string second = pszSecond ? pszSecond : "";
  // A reference to the context's folder, the same text that PrendProgramme and DecoupeProgramme
  // write. The separator added after the switch therefore reaches it whichever case has set it.
  std::string& dossier = m_clContexte.m_repertoire;

  // Bits outside the mask don't take part in the choice. What remains must equal a case as a
  // whole: a combination that isn't listed leaves the project file and the folder as they were.
  const uint32_t nMode = m_nModeExecution & 0x27F;
  const bool bProgramme = nMode == kExecLanceur || nMode == kExecLanceur2;
  switch (nMode) {
    case kExecLanceur2:
      // This mode differs from the plain launcher in two points: it sets a host flag, and it
      // doesn't read the program's settings.
      gnModeHote |= kHoteLanceur2;
      [[fallthrough]];
    case kExecLanceur:
      m_fichierProjet = fichier;
      PrendProgramme(*this);
      if (nMode == kExecLanceur) LitParametres();
      break;
    case kExecLanceur | kExecLanceur2:
      m_fichierProjet = fichier;
      // With both launcher bits set, folder and name come from the second path and not from the
      // running program.
      DecoupeProgramme(*this, second);
      LitParametres();
      break;
    case kExecService: {
      m_fichierProjet = fichier;
      char szDossier[platform::kMaxPath + 1] = "";
      // A service takes the process's current folder, not the one of its program or project file.
      platform::current_folder(szDossier, sizeof szDossier);
      dossier = szDossier;
      break;
    }
    case kExecTest | kExecTestSansDebogueur:
    case kExecTest | kExecTestSansDebogueur | kExecTestAutomatique:
      m_nMotFenetre = nMotFenetre;
      // These tests have no project file; only the folder of the second path counts, and the
      // window word is kept for them alone.
      m_fichierProjet.clear();
      dossier = DecoupeChemin(second).LecteurRepertoire();
      break;
    case kExecTest:
    case kExecTest | kExecTestAutomatique:
    case kExecTestSansDebogueur | kExecElement17:
      m_fichierProjet = fichier;
      DecoupeProgramme(*this, fichier);
      break;
  }
  AjouteSeparateurFinal(dossier);
  // The manager must exist before this method runs, as it is used here without a test. It learns
  // the folder in the two single launcher modes; the mode with both bits equals neither constant
  // and gives it an empty text, as the tests and the service do.
  m_pclModules->m_dossierExecutable = bProgramme ? dossier : "";
  return true;
}

/// The program's own settings, and what they switch.
void CApplication::LitParametres() {
  CXSz szGuid;
  m_clContexte.GetIdentifiantLibrairie(szGuid);
  // The identifier is that of the first library at this moment, or empty without one. The settings
  // object keeps it as a constant, so a library loaded later doesn't change it.
  m_pclParametres = std::make_unique<CFichierParametres>(m_executable.c_str(), szGuid.psz());
  // As the runtimes write it, "v4.0.30319", or the number alone.
  char szVersion[32] = "";
  m_pclParametres->nLitChaine("DOTNET", "VERSION_CLR", "", szVersion, sizeof szVersion);
  // The first digit from 1 to 9 is the main version: "v4.0.30319" gives 4, and so does "4". If the
  // text is empty or has no such digit, the manager's value stays untouched.
  if (const char* const pszVersion = strpbrk(szVersion, "123456789")) {
    m_pclModules->m_nVersionDotNetDemandee = *pszVersion - '0';
  }
}

// Null until LitParametres has run. The application keeps ownership, and another run of
// LitParametres replaces the object.
void* CApplication::pclGetFichierParametres() {
  return m_pclParametres.get();
}

// The project

bool CApplication::bCreeDescriptionProjet(const CXBlocMemoire& donnees, CXError* pclErreur) {
  // The reference owns the description from the start, so the early return below releases it. The
  // context gets it only after a successful read and keeps its former one otherwise.
  const platform::Ref pclDescription(new CDescriptionProjet(m_nGenreExecution));
  const CXSerialBuffer buffer(donnees.pDonnees(), donnees.nTaille());
  const std::string nom(DecoupeChemin(m_fichierProjet).nom);
  if (!pclDescription->bLit(buffer, nullptr, pclErreur, nom.c_str())) return false;
  m_clContexte.m_pclDescription = pclDescription;
  pclDescription->SetRepertoire(m_clContexte.m_repertoire.c_str(), false);
  // Needs the project's name, which is known only once the description has been read.
  m_clContexte.InitialiseBrouilleur(pclDescription->szNom.psz());
  if (m_pstLancement) SelectConfigIdFolder(*m_pstLancement, -1);
  // A negative language counts as 0, and 0 means that the launch made no choice. With -1 the next
  // line therefore takes 1 for a French engine and 2 for another; with 5 it takes 5.
  const uint32_t nLangue = m_pstLancement ? std::max(m_pstLancement->nLangue, 0) : 0;
  m_clTrace.bSetLangueExecution(nLangue ? nLangue : gnLangue == kLangueFrancais ? 1 : 2);
  return true;
}

/// From the project's only library, or from its files.
bool CApplication::bLitConfiguration(CXError* pclErreur) {
  CXBlocMemoire donnees;
  auto& tabKVL = m_clContexte.m_tabKVL;
  // With no library, several, or an entry that isn't loaded, the project is read from its file
  // instead.
  if (tabKVL.size() == 1 && tabKVL[0].pclKVL) {
    STDemandeChargement stDemande{.nGenre = kCodeProjet, .pclDonnees = &donnees};
    const std::string nom(DecoupeChemin(m_fichierProjet).nom);
    stDemande.pszNom = nom.c_str();
    // An absent project has no case here and goes on to the file below. A real failure ends the
    // search, and so does a description that is found but can't be read.
    switch (nChargeCodeObjetKVL(*tabKVL[0].pclKVL, m_clContexte, stDemande, *m_clContexte.m_pclOrigine, false,
                                pclErreur)) {
      case kCharge:
        if (stDemande.pstLien) SupprimeLienExecution(stDemande.pstLien);
        if (!bCreeDescriptionProjet(donnees, pclErreur)) return false;
        // Set only once the description is valid, so the flag doesn't appear after a failed read.
        m_nModeExecution |= kExecProjetEnKVL;
        return true;
      case kChargementEchec:
        return false;
    }
  }
  STDemandeChargement stDemande{
      .pszChemin = m_fichierProjet.c_str(), .nGenre = kCodeProjet, .pclDonnees = &donnees};
  const int32_t nReponse = nChargeDepuisFichierPhysique(m_clContexte, stDemande, pclErreur);
  // Only absence gets its message here; for other failures pclErreur stays as the loader left it.
  if (nReponse == kChargementAbsent && pclErreur) pclErreur->SetErreur(2002, m_fichierProjet.c_str());
  return nReponse == kCharge && bLitFichierProjet(donnees, pclErreur);
}

/// The compiled project lies beside its description, with settings of its own.
bool CApplication::bLitFichierProjet(const CXBlocMemoire& donnees, CXError* pclErreur) {
  if (!bCreeDescriptionProjet(donnees, pclErreur)) return false;
  const SPartiesChemin st = DecoupeChemin(m_fichierProjet);
  // For a project named "Demo" this gives "Demo.kvp.kcp". Launch parameters may place that file
  // elsewhere; without them it is looked for in the project's folder.
  std::string fichier(st.nom);
  fichier += ".kvp.kcp";
  if (m_pstLancement) {
    fichier = FichierCodeLancement(*m_pstLancement, fichier);
  } else {  // settings files without a folder are the system's
    fichier.insert(0, st.LecteurRepertoire().empty() ? ".\\" : st.LecteurRepertoire());
  }
  STLienExecution* pstLien = nullptr;
  // Opening the compiled project is a check: the link is released right after, and a negative
  // answer means that the file is missing or unusable.
  if (nOuvreFichierCode(fichier.c_str(), 1, m_clContexte, *m_clContexte.m_pclOrigine, &pstLien, pclErreur) <
      0) {
    if (!pclErreur) return false;
    // Added to the error that the opening has left, so the cause isn't lost. The number depends on
    // whether launch parameters chose the file.
    pclErreur->AjouteErreur(m_pstLancement ? 2004 : 1082, fichier.c_str());
    if (m_pstLancement) pclErreur->AjouteInfoDevTexte("Format du fichier .kcp invalide");
    return false;
  }
  SupprimeLienExecution(pstLien);
  ChangeExtension(".ini", fichier);
  // The version is 0 when the settings file or its key is missing.
  m_pclModules->m_nVersionDotNet = platform::read_number("DotNet", "Version", 0, fichier.c_str());
  return true;
}
