// The language in which the program runs, and the file that its messages come from.

#include "foundation/errors/Messages.h"
#include "foundation/strings/locale/Locale.h"
#include "host/Application.h"
#include "host/modules/GestionnaireModules.h"
#include "project/description/DescriptionProjet.h"

namespace {

// The host's own source changes first, then the modules are told if their manager exists. Null is
// passed on as it is.
void ChangeFichierMessages(const char* pszFichier) {
  SetSourceMessages(pszFichier);
  if (CGestionnaireModules* const pclModules = gpclApplication->m_pclModules.get()) {
    pclModules->nSetFichierMessages(pszFichier);
  }
}

}  // namespace

int32_t CTraceApplication::bSetLangueExecution(uint32_t nLangue) {
  // The flag is read and cleared on each call, before the test, so a forced call applies an
  // unchanged language once and the next such call returns 0.
  const bool bForcee = std::exchange(m_bLangueForcee, false);
  if (std::exchange(m_nLangue, nLangue) == nLangue && !bForcee) return 0;
  if (CGestionnaireModules* const pclModules = gpclApplication->m_pclModules.get()) {
    pclModules->SetOptionHote(nLangue);
  }
  CDescriptionProjet* const pclDescription = gpclApplication->m_clContexte.pclGetDescription();
  const char* const pszFichier = pclDescription ? pclDescription->pszTexteCouple(nLangue) : nullptr;
  // Without a description or a text for this language the messages stay as they are; an empty text
  // sets the source to null.
  if (pszFichier) ChangeFichierMessages(*pszFichier ? pszFichier : nullptr);
  return 1;
}

int32_t CTraceApplication::bSetParametresRegionaux(uint32_t nJeuCaracteres, uint32_t nLangue) {
  if (std::exchange(m_nJeuCaracteres, nJeuCaracteres) == nJeuCaracteres &&
      std::exchange(m_nLangueRegionale, nLangue) == nLangue) {
    return 0;
  }
  // When the character set differs, the && above stops before its second exchange, so the region
  // would keep its old value without this line.
  m_nLangueRegionale = nLangue;
  if (CGestionnaireModules* const pclModules = gpclApplication->m_pclModules.get()) {
    pclModules->SetParametresExecution({nJeuCaracteres, &LocaleCourante(), 0});
  }
  return 1;
}
