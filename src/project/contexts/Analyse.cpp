// The analysis of a context: the description of its data files.

#include "host/Application.h"
#include "host/ContexteDonnees.h"
#include "project/contexts/ContexteVM.h"
#include "project/description/DescriptionProjet.h"

namespace {

/// Runs in which the analysis of a component can't have been moved away from it.
bool bRunSurPlace(uint32_t nGenreExecution) {
  return nGenreExecution == 0 || nGenreExecution == 6 || nGenreExecution == 20;
}

}  // namespace

bool CContexteVM::bOuvreAnalyseContexte(CEltDescriptionProjet* pclPropre, LieuAnalyse eLieu,
                                        CXError* pclErreur) {
  const bool bOuvre = pclPropre && !pclPropre->ConstruitCheminAnalyse().empty();
  const bool bDuParent = !bOuvre || eLieu == kAnalyseParent ||
                         (eLieu == kAnalyseDeplacee && !bRunSurPlace(gpclApplication->m_nGenreExecution));
  m_repertoireAnalyse = m_pclParent && bDuParent ? m_pclParent->pszGetRepertoireAnalyse() : m_repertoire;
  if (!bOuvre) return true;
  pclPropre->SetRepertoire(m_repertoireAnalyse.c_str(), false);
  CQDCallback* const pclDonnees = pclGetObjetPourCle(*gpclApplication->m_pclThread, pclErreur);
  return pclDonnees && bOuvreAnalyse(pclDonnees, pclErreur);
}

CQDCallback* CContexteVM::pclEmprunteDonnees(CContexteThreadExec& thread, CXError* pclErreur) {
  CQDCallback* const pclDonnees = m_pclParent ? m_pclParent->pclGetObjetPourCle(thread, pclErreur) : nullptr;
  if (pclDonnees) pclDonnees->AddRef();
  return pclDonnees;
}
