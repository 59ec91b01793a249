// The components of the project whose code calls.

#include "project/contexts/ContexteVM.h"
#include "project/contexts/components/Composants.h"
#include "builtins/Entree.h"

namespace {

CContexteVM& Projet(SAppelMoteur& appel) {
  return *appel.vm.pclContexteProjet();
}

CValeurDynamique Info(SAppelMoteur& appel, const char* pszNom, uint32_t nInfo, const char* pszChemin) {
  CValeurDynamique info;
  info.SetChaineSz("");
  static_cast<void>(nComposantInfo(Projet(appel), pszNom, pszChemin, nInfo, info, appel.erreur));
  return info;
}

int32_t nCharge(SAppelMoteur& appel, const char* pszNom, const char* pszDossier) {
  return nComposantCharge(Projet(appel), pszNom, pszDossier, appel.erreur);
}
bool bChargeTout(SAppelMoteur& appel) {
  return nComposantChargeTout(Projet(appel), appel.erreur);
}

}  // namespace

// The options of these functions have no effect in a program that runs.
ENTREE(ComposantCharge_1,
       [](SAppelMoteur& appel, const char* pszNom) { return nCharge(appel, pszNom, nullptr); })
ENTREE(ComposantCharge_2, nCharge)
ENTREE(ComposantCharge_3, [](SAppelMoteur& appel, const char* pszNom, const char* pszDossier, uint32_t) {
  return nCharge(appel, pszNom, pszDossier);
})
ENTREE(ComposantChargeTout_1, bChargeTout)
ENTREE(ComposantChargeTout_2, [](SAppelMoteur& appel, uint32_t) { return bChargeTout(appel); })
ENTREE(ComposantLocalise_1, [](SAppelMoteur& appel, const char* pszNom, const char* pszDossier) {
  return int32_t{nComposantLocalise(Projet(appel), pszNom, pszDossier, appel.erreur)};
})

ENTREE(ComposantInfo_1, [](SAppelMoteur& appel, const char* pszNom, uint32_t nInfo) {
  return Info(appel, pszNom, nInfo, nullptr);
})
ENTREE(ComposantInfo_2, Info)
ENTREE(ComposantListe_1, [](SAppelMoteur& appel) {
  CXSz szListe;
  Projet(appel).ListeComposantsContexte(szListe);
  return CXChaine(szListe.psz());
})
