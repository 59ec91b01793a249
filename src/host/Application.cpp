#include "host/Application.h"

#include "foundation/ModePlateforme.h"
#include "foundation/errors/Messages.h"
#include "host/AffichageErreurs.h"
#include "host/LienExecution.h"
#include "host/modules/GestionnaireModules.h"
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
  TermineProjet();
  LibereGestionnaireModules(false);
}

bool CApplication::nAfficheErreur(const CXError& erreur) {
  if (gbSansAffichage) return false;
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

void CContexteApplication::Detruit(uint32_t) {
  delete std::exchange(gpclApplication, nullptr);
}

bool CContexteApplication::bExecuteCodeFermeture(CXError* pclErreur) {
  if (!gstFinProgramme.bCodeFermeture) return true;
  m_pclVM->SetEtatExecution(kMarche);
  CValeurDynamique resultat;
  m_pclVM->m_stOptions.pclResultat = &resultat;
  int32_t bExecute = 0;
  if (!m_pclVM->bExecuteCode(0, 0, 0x30002, pclErreur, 0, &bExecute)) return false;
  if (int32_t* const pnResultat = gpclApplication->m_pnResultat; bExecute && pnResultat) {
    *pnResultat = 0;
    if (!resultat.bVide() && resultat.nConvertit(zqEntier_4) < 100) resultat.nLitEntier(*pnResultat);
  }
  return true;
}

void CContexteApplication::VisiteVMContexte(CDumpVisitor& visiteur) {
  visiteur.VisiteApplication(gpclApplication);
  VisiteVM(visiteur);
}

// Its language and records

uint32_t CTraceApplication::nReserveTrace0(uint32_t) {
  return 0;
}

void CTraceApplication::Detruit(uint32_t) {
  gpclApplication->m_clContexte.Detruit(1);
}
