// Procedures by their names. Methods and procedures of components are still to come.

#include "interpreter/calls/RechercheProcedure.h"

#include <cstring>

#include "interpreter/VM.h"
#include "project/code/ContexteExecution.h"
#include "project/contexts/ContexteVM.h"

namespace {

CContexteVM* pclGetContexteRecherche(const CVM& vm) {
  return vm.m_stEtat.pclContexteRecherche ? vm.m_stEtat.pclContexteRecherche : vm.pclContexteProjet();
}

/// The running frame remembers what was found.
bool __bChercheDansContexte(const CVM& vm, STRechercheProcedure& st, const char* pszPrefixe) {
  CContexteExecution* const pclFrame = vm.m_stEtat.pclContexte;
  STCacheRecent::Trouvee trouvee;
  if (!pclFrame ||
      !pclFrame->Recherches().bChercheCacheRecent(st.pszNom, pszPrefixe, st.nSelecteur, trouvee)) {
    trouvee.pclContexte = pclGetContexteRecherche(vm);
    if (!trouvee.pclContexte) return false;
    trouvee.pstBloc = trouvee.pclContexte->m_clCode.pstChercheBlocQualifie(st.pszNom, pszPrefixe);
    if (!trouvee.pstBloc) return false;
    if (pclFrame) pclFrame->Recherches().AjouteCacheRecent(st.pszNom, pszPrefixe, st.nSelecteur, trouvee);
  }
  st.pstBloc = trouvee.pstBloc;
  st.pclContexte = trouvee.pclContexte;
  return true;
}

/// As the running code sees it: what belongs to its own element comes first.
bool bChercheNomSimple(const CVM& vm, STRechercheProcedure& st) {
  if (st.pszPrefixe) return __bChercheDansContexte(vm, st, st.pszPrefixe);
  const CContexteExecution* const pclFrame = vm.m_stEtat.pclContexte;
  const STBlocCode* const pstBloc = pclFrame ? pclFrame->Module().pstBloc() : nullptr;
  if (pstBloc && pclFrame->m_stObjet.nGenre == GR_AUCUNE && !pstBloc->szNomConteneur.bEstVide() &&
      __bChercheDansContexte(vm, st, pstBloc->szNomConteneur.psz())) {
    return true;
  }
  if (vm.m_pclElementObjet) {
    CXSz szNom;
    ConstruitNomCompletObjet(*vm.m_pclElementObjet, szNom);
    if (__bChercheDansContexte(vm, st, szNom.psz())) return true;
  }
  return __bChercheDansContexte(vm, st, "");
}

}  // namespace

bool CVM::bChercheProcedure(STRechercheProcedure& stRecherche, CXError* pclErreur) {
  const char* const pszNom = stRecherche.pszNom ? stRecherche.pszNom : "";
  const char* const pszPoint = strchr(pszNom, '.');
  const bool bAutre = strchr(pszNom, ':') || (pszPoint && strchr(pszPoint + 1, '.')) ||
                      stRecherche.nSelecteur != kContexteProjet;
  if (bAutre) {
    if (pclErreur) {
      pclErreur->SetErreur(1001);
      pclErreur->AjouteInfoDev("CVM::bChercheProcedure, %1", pszNom);
    }
    return false;
  }
  bool bTrouve;
  if (pszPoint) {
    const CXSz szPrefixe(pszNom, pszPoint - pszNom);
    stRecherche.pszNom = pszPoint + 1;
    bTrouve = __bChercheDansContexte(*this, stRecherche, szPrefixe.psz());
  } else {
    bTrouve = *pszNom && bChercheNomSimple(*this, stRecherche);
  }
  if (!bTrouve && pclErreur) pclErreur->SetErreur(1027, pszNom);
  return bTrouve;
}
