#include "host/AffichageErreurs.h"

#include "foundation/errors/Error.h"
#include "platform/display.h"

IAffichageErreurs* gpiAffichageErreurs = nullptr;

void AfficheSansFenetre(const CXError& erreur) {
  if (gbSansAffichage) return;
  CXSz szRapport;
  erreur.GetRapport(szRapport);
  platform::display().message_box(
      {.text = szRapport.psz(), .caption = kszNomModule, .icon = platform::kIconError});
}

int32_t nAfficheException(CVM& vm, const CXError& erreur, bool bOutils, bool bRelance, bool bProcessus) {
  if (gpiAffichageErreurs) {
    return gpiAffichageErreurs->nAfficheException(vm, erreur, bOutils, bRelance, bProcessus);
  }
  AfficheSansFenetre(erreur);
  return IAffichageErreurs::kContinue;
}

int32_t nAfficheErreurNonFatale(CVM& vm, const CXError& erreur) {
  if (gpiAffichageErreurs) return gpiAffichageErreurs->nAfficheErreurNonFatale(vm, erreur);
  AfficheSansFenetre(erreur);
  return IAffichageErreurs::kContinue;
}

int32_t nDialogueErreur(uint32_t nGenre, CVM& vm, const CXError& erreur) {
  if (gpiAffichageErreurs) return gpiAffichageErreurs->nDialogue(nGenre, vm, erreur);
  AfficheSansFenetre(erreur);
  return IAffichageErreurs::kAnnule;
}
