/*
 * Answers what modules ask about the running project, and takes the host down. The project's
 * context borrows namespace and assembly from its first child context, while the trace object
 * passes its calls on to that context and to the bound IModuleEtats. Both reach the host through
 * gpclApplication, which must be set by then. Either Detruit ends in that of the context, which
 * finishes the project before it deletes the host.
 */
#include "host/Application.h"

#include "diagnostics/LaunchParams.h"
#include "foundation/ModePlateforme.h"
#include "foundation/errors/Messages.h"
#include "host/AffichageErreurs.h"
#include "host/LienExecution.h"
#include "host/modules/GestionnaireModules.h"
#include "host/modules/ModulesHote.h"
#include "host/settings/FichierParametres.h"
#include "interpreter/Diagnostics.h"
#include "interpreter/VM.h"
#include "platform/clock.h"
#include "platform/display.h"
#include "platform/profiles.h"
#include "project/archives/RegistreKVL.h"
#include "project/description/DescriptionProjet.h"
#include "values/dynamic/ValeurDynamique.h"

CApplication::CApplication(void* hInstance) : m_hInstance(hInstance) {}

CApplication::~CApplication() {
  // The project ends before its modules are released. After Detruit this is the second call, which
  // does no harm.
  TermineProjet();
  LibereGestionnaireModules(false);
}

bool CApplication::nAfficheErreur(const CXError& erreur) {
  if (gbSansAffichage) return false;
  // The callback hears of the error before the message box opens; with gbSansAffichage set,
  // neither happens.
  if (gstFinProgramme.pfnRappel) gstFinProgramme.pfnRappel(&erreur, gstFinProgramme.pUtilisateur, 0);
  return AfficheSansFenetre(erreur), false;
}

uint32_t CApplication::nGetVersion() {
  return 20;
}

const char* CApplication::pszGetNomProjet() {
  CDescriptionProjet* const pclDescription = m_clContexte.pclGetDescription();
  return pclDescription ? pclDescription->szNom.psz() : "";
}

// The project's context

const char* CContexteApplication::pszGetNomComplet() {
  return "";
}

CContexteVM* CContexteApplication::pclPremierEnfant() const {
  for (const auto& pclEnfant : m_tabEnfants) {
    // Entries that lead back to this context are skipped, since pszGetNamespace and
    // pszGetAssemblage would otherwise call themselves without end.
    if (pclEnfant->m_pclContexte != this) return pclEnfant->m_pclContexte;
  }
  return nullptr;
}
const char* CContexteApplication::pszGetNamespace() {
  CContexteVM* const pclEnfant = pclPremierEnfant();
  return pclEnfant ? pclEnfant->pszGetNamespace() : "";
}
const char* CContexteApplication::pszGetAssemblage() {
  CContexteVM* const pclEnfant = pclPremierEnfant();
  return pclEnfant ? pclEnfant->pszGetAssemblage() : "";
}

void CContexteApplication::Detruit(uint32_t) {
  gpclApplication->TermineProjet();  // its program still finds the host
  // The global is already null when the destructor runs. This context is a member of the host and
  // goes with it, so nothing may use it after this line.
  delete std::exchange(gpclApplication, nullptr);
}

bool CContexteApplication::bExecuteCodeFermeture(CXError* pclErreur) {
  // Closing code that nobody wants counts as success; false is left for code that failed.
  if (!gstFinProgramme.bCodeFermeture) return true;
  m_pclVM->SetEtatExecution(kMarche);
  CValeurDynamique resultat;
  m_pclVM->m_stOptions.pclResultat = &resultat;
  int32_t bExecute = 0;
  if (!m_pclVM->bExecuteCode(0, 0, 0x30002, pclErreur, 0, &bExecute)) return false;
  if (int32_t* const pnResultat = gpclApplication->m_pnResultat; bExecute && pnResultat) {
    *pnResultat = 0;
    // The 0 written before stays unless the code returned a value for which nConvertit answers
    // less than 100.
    if (!resultat.bVide() && resultat.nConvertit(zqEntier_4) < 100) resultat.nLitEntier(*pnResultat);
  }
  return true;
}

void CContexteApplication::VisiteVMContexte(CDumpVisitor& visiteur) {
  visiteur.VisiteApplication(gpclApplication);
  VisiteVM(visiteur);
}

// Its language and records

void CTraceApplication::VisiteContexte(CDumpVisitor& visiteur) {
  gpclApplication->m_clContexte.VisiteVMContexte(visiteur);
}

void CTraceApplication::SetMotEtats(uint32_t nMot) {
  m_nMotEtats = nMot;
  // The word is kept even while no module is bound; a bound one gets it at once.
  if (IModuleEtats* const piEtats = gpclApplication->m_piEtats) piEtats->SetMot(nMot);
}

void CTraceApplication::Detruit(uint32_t) {
  gpclApplication->m_clContexte.Detruit(1);
}

// What modules ask about the run

uint32_t CApplication::nInfoHote(uint32_t nCode, void* pArgument, CXError* pclErreur) {
  constexpr uint32_t kWeb = 20, kMobile = 6, kEtat = 3, kEtatInterne = 21;
  CDescriptionProjet* const pclDescription = m_clContexte.pclGetDescription();
  switch (nCode) {
    case 1:
      if (!pclDescription) return 0;
      // Kept in a member because the caller receives only the address of the characters; the next
      // request with code 1 replaces the text.
      m_cheminAnalyse = pclDescription->ConstruitCheminAnalyse();
      return reinterpret_cast<uint32_t>(m_cheminAnalyse.c_str());
    case 2:
      return m_nGenreExecution == kWeb;
    case 3:
      return m_nGenreExecution;
    case 4:
      // 127 is the initial value of the field and is reported as 0.
      return m_clTrace.m_nJeuCaracteres == 127 ? 0 : m_clTrace.m_nJeuCaracteres;
    case 5:
      // A run of kind 6 with the kExecTest bit answers 1, unless its first element is of kind 3 or
      // 21.
      return m_nGenreExecution == kMobile && m_nModeExecution & kExecTest &&
             m_nGenrePremierElement != kEtat && m_nGenrePremierElement != kEtatInterne;
    case 6:
      m_bAnalyseSansControle = true;
      return 1;
    case 9:
      *static_cast<platform::Time*>(pArgument) = platform::local_time();
      return 1;
    case 10:
      if (bLieInterfaceObj()) return 1;
      // bLieInterfaceObj leaves its error in the host, so it is copied for a caller that wants it.
      if (pclErreur) pclErreur->Copie(m_clErreur);
      return 0;
    case 12:
      if (m_pclThread && m_piFenetres) m_piFenetres->Operation39(1, 0);
      return 0;
    case 15:
      if (reinterpret_cast<uint32_t>(pArgument) == 1) return pclDescription ? pclDescription->nOption1 : 1;
      [[fallthrough]];
    case 20:
      m_piSecondGestionnaire = static_cast<IDestructible*>(pArgument);
      return 1;
    default:
      return 0;
  }
}

int32_t CApplication::SetUtilisateurTXM(const char* pszTexte1, const char* pszTexte2) {
  // A std::string cannot be assigned a null pointer, so null becomes an empty text.
  m_stTXM.texte1 = pszTexte1 ? pszTexte1 : "";
  m_stTXM.texte2 = pszTexte2 ? pszTexte2 : "";
  return 1;
}

void CApplication::SetRappelFin(void* pfnRappel, void* pUtilisateur) {
  // The untyped pointer must be a function of exactly the type of this field: nAfficheErreur calls
  // it with the error, pUtilisateur and 0.
  gstFinProgramme.pfnRappel = reinterpret_cast<decltype(gstFinProgramme.pfnRappel)>(pfnRappel);
  gstFinProgramme.pUtilisateur = pUtilisateur;
}
