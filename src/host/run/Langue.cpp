// The language in which the program runs, and the file that its messages come from.

#include "foundation/strings/locale/Locale.h"
#include "foundation/strings/locale/Nations.h"
#include "host/Application.h"
#include "host/modules/GestionnaireModules.h"
#include "host/modules/ModulesHote.h"
#include "project/description/DescriptionProjet.h"

int32_t CTraceApplication::bSetLangueExecution(uint32_t nLangue) {
  const bool bForcee = std::exchange(m_bLangueForcee, false);
  if (std::exchange(m_nLangue, nLangue) == nLangue && !bForcee) return false;
  CGestionnaireModules* const pclModules = gpclApplication->m_pclModules.get();
  if (!pclModules) return true;
  pclModules->SetOptionHote(nLangue);
  // The engine is a module too: it hears of the file like the others.
  CDescriptionProjet* const pclDescription = gpclApplication->m_clContexte.pclGetDescription();
  const char* const pszFichier = pclDescription ? pclDescription->pszTexteCle(nLangue) : nullptr;
  if (pszFichier) pclModules->nSetFichierMessages(pszFichier);
  return true;
}

int32_t CTraceApplication::bSetParametresRegionaux(uint32_t nJeuCaracteres, uint32_t nLangue) {
  constexpr uint32_t kLanguePrimaire = 0x3FF;
  if (!(nLangue & kLanguePrimaire)) nLangue = nCharsetVersLangue(nJeuCaracteres);
  if (m_nJeuCaracteres == nJeuCaracteres && m_nLangueRegionale == nLangue) return false;
  m_nJeuCaracteres = nJeuCaracteres;
  m_nLangueRegionale = nLangue;
  SEnregistrementLocale* const pAncienne = std::exchange(m_pLocale, pCreeEnregistrementLocale(nLangue));
  SetLocaleCourante(nJeuCaracteres, m_pLocale);
  if (CGestionnaireModules* const pclModules = gpclApplication->m_pclModules.get()) {
    pclModules->SetParametresExecution({nJeuCaracteres, &LocaleCourante(), 0});
  }
  if (IModuleEtats* const piEtats = gpclApplication->m_piEtats) piEtats->SetJeuCaracteres(nJeuCaracteres);
  LibereEnregistrementLocale(pAncienne);
  return true;
}

CTraceApplication::~CTraceApplication() {
  if (!m_pLocale) return;
  SetLocaleCourante(0, nullptr);
  LibereEnregistrementLocale(m_pLocale);
}
