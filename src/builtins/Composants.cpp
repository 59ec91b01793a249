// The components and libraries of the project whose code calls.

#include "project/contexts/components/Composants.h"
#include "builtins/Entree.h"
#include "foundation/records/CacheRecent.h"
#include "project/contexts/Bibliotheques.h"
#include "project/contexts/ContexteVM.h"

namespace {

// The machine must have a project context, as the pointer is dereferenced untested.
CContexteVM& Projet(SAppelMoteur& appel) {
  return *appel.vm.pclContexteProjet();
}

CValeurDynamique Info(SAppelMoteur& appel, const char* pszNom, uint32_t nInfo, const char* pszChemin) {
  CValeurDynamique info;
  // The answer starts as an empty text, so a call that sets no value still hands back a text.
  info.SetChaineSz("");
  // The return code is dropped because a failure shows in appel.erreur, which decides whether the
  // result is handed back.
  static_cast<void>(nComposantInfo(Projet(appel), pszNom, pszChemin, nInfo, info, appel.erreur));
  return info;
}

int32_t nCharge(SAppelMoteur& appel, const char* pszNom, const char* pszDossier) {
  return nComposantCharge(Projet(appel), pszNom, pszDossier, appel.erreur);
}
bool bChargeTout(SAppelMoteur& appel, uint32_t nOptions) {
  return nComposantChargeTout(Projet(appel), nOptions, appel.erreur);
}

int32_t nChargeBibliotheque(SAppelMoteur& appel, const char* pszFichier) {
  const int32_t nKVL = nChargeKVL(Projet(appel), pszFichier, &appel.vm, &appel.erreur);
  // nExecuteEntree withholds the result at level NE_ERREUR. Lowered to a warning, the failure lets
  // the program receive the negative number and go on.
  if (nKVL < 0) appel.erreur.m_nNiveau = NE_AVERTISSEMENT;
  return nKVL;
}

}  // namespace

ENTREE(ChargeKVL_1, nChargeBibliotheque)
ENTREE(DéchargeKVL_1, [](SAppelMoteur& appel, int32_t nKVL) {
  // The recent caches are touched only after a successful unload; a failed one leaves them as they
  // are.
  if (bDechargeKVL(Projet(appel), nKVL, &appel.erreur)) STCacheRecent::PerimeTous();
})

// The options of this function have no effect in a program that runs.
ENTREE(ComposantCharge_1,
       [](SAppelMoteur& appel, const char* pszNom) { return nCharge(appel, pszNom, nullptr); })
ENTREE(ComposantCharge_2, nCharge)
ENTREE(ComposantCharge_3, [](SAppelMoteur& appel, const char* pszNom, const char* pszDossier, uint32_t) {
  return nCharge(appel, pszNom, pszDossier);
})
ENTREE(ComposantChargeTout_1, [](SAppelMoteur& appel) { return bChargeTout(appel, 3); })
ENTREE(ComposantChargeTout_2, bChargeTout)
ENTREE(ComposantLocalise_1, [](SAppelMoteur& appel, const char* pszNom, const char* pszDossier) {
  return int32_t{nComposantLocalise(Projet(appel), pszNom, pszDossier, appel.erreur)};
})

ENTREE(ComposantInfo_1, [](SAppelMoteur& appel, const char* pszNom, uint32_t nInfo) {
  // The null path tells nComposantInfo that the program gave none.
  return Info(appel, pszNom, nInfo, nullptr);
})
ENTREE(ComposantInfo_2, Info)
ENTREE(ComposantListe_1, [](SAppelMoteur& appel) {
  // The list is collected in a CXSz and then turned into a CXChaine, the type that bConvient asks
  // of a text result.
  CXSz szListe;
  Projet(appel).ListeComposantsContexte(szListe);
  return CXChaine(szListe.psz());
})
