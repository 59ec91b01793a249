// Runs that the editor starts to test a project or one element of it.

#include "diagnostics/LaunchParams.h"
#include "foundation/ModePlateforme.h"
#include "foundation/errors/Messages.h"
#include "foundation/streams/paths/Chemins.h"
#include "host/Application.h"
#include "host/modules/GestionnaireModules.h"

namespace {

constexpr uint32_t kEtat = 3, kRequete = 5, kEtatInterne = 21, kElementTest = 17, kPage = 0x10002;

/// What such a launch asks for and the engine can't do yet; null: nothing.
const char* pszAbsent(const STLaunchParams& st) {
  if (!st.debogueur.empty()) return "bConnecteDebogueur";
  if (!st.dump.empty()) return "DebogueDump";
  if (!st.profileur.empty()) return "bDemarreProfileur";
  if (st.bAudit) return "SaveMemoryDump";
  if (st.bService) return "bDemarreService";
  if (st.bScenario || !st.test.empty() || !st.bibliothequeTestee.empty()) return "bLoadProbora";
  return nullptr;
}

}  // namespace

bool CApplication::bExecuteTest(const char* pszLancement, int32_t* pnResultat) {
  if (!bDemarreLancement(0, pszLancement, pnResultat)) return false;
  ExecuteLancement();
  return true;
}

bool CApplication::bDemarreLancement(uint32_t nGenre, const char* pszLancement, int32_t* pnResultat) {
  if (!pszLancement || !*pszLancement) return false;
  m_pstLancement = std::make_unique<STLaunchParams>();
  ParseLaunchOptions(*m_pstLancement, pszLancement);
  ApplyProjectUnderTest(*m_pstLancement);
  if (bPrepareLancement(nGenre, pnResultat)) return true;
  nAfficheErreur(m_clErreur);
  return false;
}

/// Kind 1 and 2: a browser shows the project.
bool CApplication::bPrepareLancement(uint32_t nGenre, int32_t* pnResultat) {
  STLaunchParams& st = *m_pstLancement;
  m_pnResultat = pnResultat;
  gnVersionMoteur = std::max(gnVersionMoteur, st.nVersion);
  uint32_t nElement = st.nGenrePremierElement;
  if (nGenre == 1 || nGenre == 2) {
    st.nPlateforme = kModeWeb;
    if (nElement < 0x10005 || nElement > 0x10007) nElement = kPage;
  }
  m_nModeExecution |= nGenre == 2         ? kExecHeberge | kExecTest
                      : st.projet.empty() ? kExecTest | kExecTestSansDebogueur
                                          : +kExecTest;
  if (const char* const pszOperation = pszAbsent(st)) {
    m_clErreur.SetErreur(1001);
    m_clErreur.AjouteInfoDevTexte(pszOperation);
    return false;
  }
  if (!st.produit.empty()) m_produit = m_produitAffiche = st.produit;
  if (!bCreeGestionnaireModules(nullptr, nullptr, true)) return false;
  gnModeHote |= kHoteFenetresWeb;
  if (nElement == kElementTest) m_nModeExecution |= kExecScenario;

  const bool bSansFenetre = nElement == kEtat || nElement == kRequete || nElement == kEtatInterne;
  FixeTypeExecution(st.nPlateforme, bSansFenetre ? 0 : st.nPlateforme, 0, 3);
  if (bSansFenetre) {
    if (CModuleDeclare* const pclFenetres = m_pclModules->pclGetModuleConnu(1)) {
      pclFenetres->fichier = "KV160OBJ.DLL";
    }
  }
  if (st.nPlateforme == 6) {
    CXSz szProduit;
    if (bChargeMessage(3886, szProduit)) m_produitAffiche = szProduit.psz();
    const bool bAndroid = st.bAndroid && !bSansFenetre, bPhone = st.bWindowsPhone && !bSansFenetre;
    gnModeHote = bAndroid ? 0x280 : bPhone ? 0x600 : 0x202;
    m_nGenreHote = bAndroid ? 0x400 : bPhone ? 0x10000 : 2;
  }
  if (st.nPlateforme == 20) m_nModeExecution |= kExecTestAutomatique;

  AjouteSeparateurFinal(st.dossier);
  bInitialiseDossiers(st.ligneCommande.c_str(), st.projet.c_str(), st.dossier.c_str(), st.zone.c_str(), 0);
  ComputeCPLFolder(st, st.nPlateforme == 20, nullptr);
  if (st.nLangue >= 0) m_pclModules->SetLangue(gnLangue = st.nLangue);
  if (m_nModeExecution & kExecTestAutomatique && !st.projet.empty() &&
      !bDonneKVL(st.projet.c_str(), 0, nullptr, false)) {
    return false;
  }
  if (!st.premierElement.empty()) {
    m_premierElement = st.premierElement;
    m_nGenrePremierElement = nElement;
  }
  return true;
}

void CApplication::ExecuteLancement() {
  ++m_nProfondeur;
  ExecuteProtege();
  TermineProjet();
  LibereGestionnaireModules(false);
  --m_nProfondeur;
}
