// The way from a launcher's entry to the project's first element, and back.

#include "foundation/ModePlateforme.h"
#include "foundation/errors/Messages.h"
#include "host/AffichageErreurs.h"
#include "host/Application.h"
#include "host/LienExecution.h"
#include "host/ServicesElements.h"
#include "host/modules/GestionnaireModules.h"
#include "host/modules/ModulesHote.h"
#include "interpreter/VM.h"
#include "interpreter/calls/AppelsHote.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "interpreter/threads/GestionnaireThreads.h"
#include "platform/processes.h"
#include "platform/processor.h"
#include "platform/profiles.h"
#include "project/archives/RegistreKVL.h"
#include "project/contexts/Collections.h"
#include "project/description/DescriptionProjet.h"

namespace {

constexpr uint32_t kErreurInterne = 1020;
constexpr uint32_t kModuleImpression = 9;

/// An error that the processor has raised in the engine or in a module.
struct SErreurProcesseur {
  uint32_t nCode;
};

}  // namespace

void CApplication::FixeTypeExecution(uint32_t nGenre, int32_t nPlateforme, uint32_t nMot,
                                     uint32_t nGenreParametres) {
  if (std::exchange(m_bTypeFixe, true)) return;
  m_nGenreExecution = nGenre;
  m_nMotExecution = nMot;
  gnModePlateforme = nPlateforme;
  gpclParametresMoteur->nGenre = nGenreParametres;
  gpclParametresMoteur->nMode = nPlateforme;
}

bool CApplication::bExecute(const char* pszFichier, const char* pszLigneCommande, uint32_t nMode,
                            int32_t* pnResultat) {
  m_pnResultat = pnResultat;
  gpclParametresMoteur->nGenre = 3;
  gpclParametresMoteur->nMode = 0;
  if (!bCreeGestionnaireModules(nullptr, nullptr, true)) {
    nAfficheErreur(m_clErreur);
    return false;
  }
  m_nModeExecution = nMode;
  if (!bInitialiseDossiers(pszLigneCommande, pszFichier, nullptr, nullptr, 0)) {
    nAfficheErreur(m_clErreur);
    return false;
  }

  ++m_nProfondeur;
  ExecuteProtege();
  TermineProjet();
  LibereGestionnaireModules(true);
  --m_nProfondeur;
  RedemarreSiDemande();
  return true;
}

void CApplication::ExecuteProtege() {
  if (platform::read_number("KV_ERREUR_INTERNE", "INFO_ERREUR_INTERNE", 1, nullptr)) {
    try {
      platform::guarded([](const platform::Fault& fault) { throw SErreurProcesseur{fault.code}; },
                        [this] { bExecuteProjet(); });
    } catch (const SErreurProcesseur& st) {
      // Nothing in the process can be trusted any more.
      m_clErreur.SetErreur(kErreurInterne);
      m_clErreur.AjouteInfoDev("%1!X!", st.nCode);
      nAfficheErreur(m_clErreur);
      platform::end_process(0);
    }
  } else {
    bExecuteProjet();
  }
}

bool CApplication::bCreeContexteThreadPrincipal() {
  if (m_pclThread) return true;
  m_pclThread = new (std::nothrow) CContexteThreadExec("", nullptr);
  if (!m_pclThread) return false;
  m_pclThread->SetThread(platform::current_thread());
  InitGestionnaireThreads().m_pclPrincipal = m_pclThread;
  return true;
}

bool CApplication::bCreeVMPrincipale() {
  if (!m_clContexte.bCreeMoteur(&m_clTrace, &m_clErreur)) return false;
  m_pclThread->m_pclVM = pclVM();
  gpclVMPrincipale = pclVM();
  return true;
}

bool CApplication::bExecuteProjet() {
  bool bFait = bCreeContexteThreadPrincipal() && bCreeVMPrincipale();
  const CModuleDeclare* const pclFenetres = m_pclModules->pclDeclare(1);
  if (bFait && (m_nModeExecution & kExecTest || (pclFenetres && pclFenetres->wDrapeaux & kModuleDemarrage))) {
    bFait = bLieInterfaceObj();
  }
  bFait = bFait && bLieQDSiNecessaire();
  if (bFait) bFait = m_fichierProjet.empty() ? bExecuteSansFichierProjet() : bDemarreProjet();

  const CModuleDeclare* const pclImpression = m_pclModules->pclDeclare(kModuleImpression);
  if (pclVM() && pclImpression && pclImpression->pstEntrees && pclImpression->piBibliotheque) {
    AppelleFonctionDemarrage(*pclVM());
  }
  if (!bFait && m_clErreur.bErreur()) nAfficheErreur(m_clErreur);
  return bFait;
}

/// One element, without the code of its project.
bool CApplication::bExecuteSansFichierProjet() {
  m_clTrace.bSetLangueExecution(gnLangue == kLangueFrancais ? 1 : 2);
  return bExecutePremierElement(0);
}

/// The project's start code, its first element, its closing code.
bool CApplication::bDemarreProjet() {
  if (!bLitConfiguration(&m_clErreur)) return false;
  const char* const pszFichier = m_nModeExecution & kExecProjetEnKVL ? nullptr : m_fichierProjet.c_str();
  if (!m_clContexte.bCreeContextesEnfants(*m_clContexte.m_pclDescription, pszFichier, &m_clErreur))
    return false;
  if (m_piFenetres) m_piFenetres->SetDescription(m_clContexte.pclGetDescription());
  const int32_t nTXM = nDemarreTXM();
  if (nTXM != 0) return nTXM == 2;
  if (gstFinProgramme.bDemandee) return true;

  if (!m_clContexte.bPrepareEnfants(nullptr) || !bChargeComposantsContexte(m_clContexte, &m_clErreur) ||
      !m_clContexte.bChargeKVLExterne(&m_clErreur)) {
    return false;
  }
  const bool bCodeCharge =
      m_nModeExecution & kExecProjetEnKVL
          ? bEnregistreKVL(m_clContexte, *m_clContexte.m_tabKVL.front().pclKVL, &m_clErreur)
          : bEnregistreProjet(m_clContexte, *m_clContexte.m_pclDescription, &m_clErreur);
  if (!bCodeCharge) return false;

  bool bFait = (m_clContexte.bDemarre(&m_clErreur) || gstFinProgramme.bDemandee) &&
               (m_nModeExecution & kExecElement17 ? bExecutePremierElement(17) : bExecuteFenetres(2));
  if (m_piFenetres) m_piFenetres->FinPremierElement();
  bFait = bFait && bFermeProjet();
  if (bArreteThreadsProgramme()) {
    m_clContexte.Termine();
    m_clComposantsPartages.TermineComposantsPartages();
    m_clProcedures.LibereInstances();
  }
  if (bFait) AfficheTexteFin();
  return bFait;
}

bool CApplication::bFermeProjet() {
  return m_clContexte.bExecuteFermeture(&m_clErreur) &&
         m_clComposantsPartages.bFermeComposantsPartages(&m_clErreur);
}

bool CApplication::bExecuteFenetres(uint32_t nGenre) {
  if (gstFinProgramme.bDemandee) return true;
  if (!m_bFenetreSuivante) {
    if (!bExecutePremierElement(nGenre)) return false;
    if (!m_bFenetreSuivante) return pclVM()->__bExecuteFrameEnAttente();
  }
  while (std::exchange(m_bFenetreSuivante, false)) {
    if (!bLieInterfaceObj()) return false;
    pclVM()->SetEtatExecution(kMarche);
    const std::string fenetre = std::exchange(m_fenetreSuivante, {});
    if (!bFirstWindow(*pclVM(), m_zone.c_str(), fenetre.c_str(), &m_clErreur)) return false;
  }
  return pclVM()->__bExecuteFrameEnAttente();
}

void CApplication::DemandeFenetreSuivante(const char* pszNom) {
  m_fenetreSuivante = pszNom;
  m_bFenetreSuivante = true;
}

bool CApplication::bExecutePremierElement(uint32_t nGenre) {
  CDescriptionProjet* const pclDescription = m_clContexte.pclGetDescription();
  if (m_premierElement.empty() && pclDescription) {
    const char* const pszPremier = gnModePlateforme == kModeWeb ? pclDescription->pszPremierePage()
                                                                : pclDescription->pszPremiereFenetre();
    if (!pszPremier || !*pszPremier) return true;
    m_premierElement = pszPremier;
    if (!pclDescription->szNom.bEstVide()) {
      m_premierElement = std::string(pclDescription->szNom.psz()) + "." + pszPremier;
    }
    m_nGenrePremierElement = nGenre;
  }

  CVM* pclMachine = pclVM();
  const char* pszNom = m_premierElement.c_str();
  if (const size_t nPoint = m_premierElement.find('.'); nPoint != std::string::npos) {
    const std::string composant = m_premierElement.substr(0, nPoint);
    if (COrigine* const pclComposant = m_clContexte.pclChercheComposantCharge(composant.c_str())) {
      pclMachine = pclComposant->m_pclContexte->m_pclVM;
      pszNom += nPoint + 1;
    }
  }

  const char* const pszZone = m_zone.c_str();
  switch (m_nGenrePremierElement) {
    case 8:
    case 18:
    case 20:
    case 259 ... 261:
      if (!bLieInterfaceObj()) return false;
      m_piFenetres->SetGenrePremierElement(m_nGenrePremierElement);
      [[fallthrough]];
    case 2:
    case 258:
      return bLieInterfaceObj() && bFirstWindow(*pclMachine, pszZone, pszNom, &m_clErreur);
    case 0x10002:
    case 0x10005 ... 0x10007:
      return bLieInterfacePage(0) && bFirstPage(*pclMachine, pszZone, pszNom, &m_clErreur);
    case 3:
    case 21:
      if (!bLieGestionnaireEtats()) return false;
      m_piEtats->SetGenrePremierElement(m_nGenrePremierElement);
      return bFirstReport(*pclMachine, pszZone, pszNom, &m_clErreur);
    case 5:  // a query, which the launcher's call-back runs on the data of the project
      m_clErreur.SetErreur(1001);
      m_clErreur.AjouteInfoDevTexte("piGetContexteBase");
      return false;
    case 7:
      return bFirstCode(*pclMachine, pszZone, &m_clErreur);
    default:
      m_clErreur.SetErreur(1040, pszNom);
      m_clErreur.AjouteInfoDevTexte("Exécution du premier élément du projet");
      m_clErreur.AjouteInfoDev("Type CKVFile : %1!X!", m_nGenrePremierElement);
      return false;
  }
}
