#include "interpreter/calls/AppelsHote.h"

#include "interpreter/VM.h"
#include "values/access/PileValeurs.h"

namespace {

constexpr uint32_t kFenetres = 1, kDonnees = 7, kImpression = 9, kEtats = 21, kPages = 31;

/// A window or a page. The arguments that an editor leaves for it come with the tests that it starts.
bool bPremier(CVM& vm, const char* pszZone, const char* pszNom, uint32_t nComposant, uint32_t nFonction,
              uint32_t nMot, uint32_t nMessage, const char* pszOperation, CXError* pclErreur) {
  if (pszZone && *pszZone) {
    if (pclErreur) {
      pclErreur->SetErreur(1001);
      pclErreur->AjouteInfoDevTexte("EmpileParametresZone");
    }
    return false;
  }
  vm.EmpileScalaire(zqInconnu, 0);
  EmpileChaineSz(vm, pszNom);
  vm.m_tabMotsDescripteur[0] = nMot;
  if (bAppelleFonctionZQ(vm, nComposant, nFonction, 0, pclErreur, 1, 1)) return true;
  if (pclErreur && !pclErreur->bErreur()) return true;
  if (pclErreur) {
    pclErreur->SetMessage(nMessage, pszNom);
    pclErreur->AjouteInfoDevTexte(pszOperation);
  }
  return false;
}

}  // namespace

bool bAppelleFonctionZQ(CVM& vm, uint32_t nComposant, uint32_t nFonction, uint32_t nSyntaxe,
                        CXError* pclErreur, uint32_t nArguments, uint32_t nCellules) {
  const bool bFait =
      vm.__bAppelleFonctionComposant(nComposant, nFonction, nSyntaxe, nArguments, 0, pclErreur);
  vm.Depile(nArguments + nCellules);
  return bFait;
}

bool bFirstWindow(CVM& vm, const char* pszZone, const char* pszFenetre, CXError* pclErreur) {
  return bPremier(vm, pszZone, pszFenetre, kFenetres, 1, 2, 1319,
                  "Echec de __bAppelleFonctionZQ() dans CVM::bFirstWindow()", pclErreur);
}

bool bFirstPage(CVM& vm, const char* pszZone, const char* pszPage, CXError* pclErreur) {
  return bPremier(vm, pszZone, pszPage, kPages, 86, 1, 1319,
                  "Echec de __bAppelleFonctionZQ() dans CVM::bFirstPage()", pclErreur);
}

bool bFirstReport(CVM& vm, const char* pszZone, const char* pszEtat, CXError* pclErreur) {
  return bPremier(vm, pszZone, pszEtat, kEtats, 0, 0, 1320,
                  "Echec de __bAppelleFonctionZQ() dans CVM::bFirstReport()", pclErreur);
}

/// Without a zone that names the code there is nothing to run.
bool bFirstCode(CVM&, const char* pszZone, CXError* pclErreur) {
  if (!pszZone || !*pszZone) return true;
  if (pclErreur) {
    pclErreur->SetErreur(1001);
    pclErreur->AjouteInfoDevTexte("bFirstCode");
  }
  return false;
}

void AfficheEtArrete(CVM& vm, const char* pszTexte) {
  constexpr uint32_t kAffiche = 91;
  vm.SetEtatExecution(kMarche);
  vm.EmpileScalaire(zqInconnu, 0);
  EmpileChaineSz(vm, pszTexte);
  bAppelleFonctionZQ(vm, kFenetres, kAffiche, 0, nullptr, 1, 1);
  vm.SetEtatExecution(kArret);
}

bool bDemandeTexte(CVM& vm, const char* pszTexte1, const char* pszTexte2, CXError* pclErreur) {
  constexpr uint32_t kDemande = 66;
  const uint32_t nArguments = pszTexte2 ? 2 : 1;
  vm.EmpileScalaire(zqInconnu, 0);
  EmpileChaineSz(vm, pszTexte1);
  if (pszTexte2) EmpileChaineSz(vm, pszTexte2);
  const bool bAppel = bAppelleFonctionZQ(vm, kDonnees, kDemande, pszTexte2 != nullptr, pclErreur, nArguments, 0);
  const bool bReponse = bAppel && vm.Cellule().Contenu<uint64_t>() >> 32;
  vm.Depile();
  if (!bReponse && pclErreur) pclErreur->m_nNiveau = NE_ERREUR;
  return bReponse;
}

void AppelleFonctionDemarrage(CVM& vm) {
  constexpr uint32_t kDemarrage = 39;
  vm.EmpileScalaire(zqInconnu, 0);
  bAppelleFonctionZQ(vm, kImpression, kDemarrage, 0, nullptr, 0, 1);
}

void AppelleProcedureHote(CVM& vm, const char* pszNom, int32_t nValeur1, const char* pszTexte,
                          int32_t nValeur2) {
  vm.m_stOptions.nListeVariable = 1;
  vm.EmpileScalaire(zqInconnu, 0);
  vm.EmpileScalaire(zqEntier_4, nValeur1);
  EmpileChaineSz(vm, pszTexte);
  vm.EmpileScalaire(zqEntier_4, nValeur2);
  vm.EmpileScalaire(zqEntier_4, 3);
  if (!vm.bAppelleProcedureParNom(pszNom, 3, false, 0)) vm.__AfficheErreurExecution(vm.m_clErreur);
}
