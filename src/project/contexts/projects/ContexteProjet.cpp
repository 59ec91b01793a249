#include "project/contexts/projects/ContexteProjet.h"

#include "host/Application.h"
#include "host/ContexteDonnees.h"
#include "interpreter/calls/RechercheProcedure.h"

CContexteProjet::CContexteProjet(COrigine& origine, CEltDescriptionLiee& description, CContexteVM& parent)
    : CContexteVM(&origine, &parent), m_pclProjet(&description) {
  origine.m_pclContexte = this;
}

bool CContexteProjet::bChercheBlocCodeCle(STRechercheProcedure& stRecherche) {
  const char* const pszPrefixe = stRecherche.pszPrefixe ? stRecherche.pszPrefixe : "";
  stRecherche.pstBloc = m_clCode.pstChercheBlocQualifie(stRecherche.pszNom, pszPrefixe);
  return stRecherche.pstBloc;
}

void CContexteProjet::CollecteObjetsKVL(SDemandeCollecte& stDemande) {
  CContexteVM::CollecteObjetsKVL(stDemande);
  m_pclParent->CollecteObjetsKVL(stDemande);
}

// Its data: without an analysis of its own it works in that of its parent.

bool CContexteProjet::bPrepare(void*, uint32_t) {
  return bOuvreAnalyseContexte(bAnalysePropre() ? m_pclProjet.get() : nullptr, kAnalyseParent,
                               &gpclApplication->m_clErreur);
}

CQDCallback* CContexteProjet::pclChercheObjetPourCle(const CContexteThreadExec& thread, bool bParent) {
  CQDCallback* const pclDonnees = CContexteVM::pclChercheObjetPourCle(thread, bParent);
  return pclDonnees || !bParent ? pclDonnees : m_pclParent->pclChercheObjetPourCle(thread, false);
}

CQDCallback* CContexteProjet::pclCreeObjetPourCle(CContexteThreadExec& thread, CXError* pclErreur) {
  return bAnalysePropre() ? CContexteVM::pclCreeObjetPourCle(thread, pclErreur)
                          : pclEmprunteDonnees(thread, pclErreur);
}
