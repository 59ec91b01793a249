/*
 * Brings error reports to the host's windows when gpiAffichageErreurs is set, and otherwise to a
 * plain message box. The four functions that take a machine follow the same path: bMontre decides
 * whether anything may appear, then the interface gives the answer. Without an interface, or when
 * nothing may appear, a fixed answer is returned.
 */
#include "host/AffichageErreurs.h"

#include "foundation/errors/Error.h"
#include "interpreter/VM.h"
#include "platform/display.h"

IAffichageErreurs* gpiAffichageErreurs = nullptr;

namespace {

/// Neither where the program was started to show nothing nor to an outside caller that wants it so.
bool bMontre(const CVM& vm) {
  // Both bits are kept so that one comparison settles it: kAppelExterne alone silences the report,
  // while both bits together, or neither, let it through.
  const uint32_t nAppel = vm.m_nDrapeauxAppel & (kAppelExterne | kAffichageAppelExterne);
  return !gbSansAffichage && nAppel != kAppelExterne;
}

}  // namespace

void AfficheSansFenetre(const CXError& erreur) {
  CXSz szRapport;
  erreur.GetRapport(szRapport);
  platform::display().message_box(
      {.text = szRapport.psz(), .caption = kszNomModule, .icon = platform::kIconError});
}

int32_t nAfficheException(CVM& vm, const CXError& erreur, bool bOutils, bool bRelance, bool bProcessus) {
  if (!bMontre(vm)) return IAffichageErreurs::kContinue;
  if (gpiAffichageErreurs) {
    return gpiAffichageErreurs->nAfficheException(vm, erreur, bOutils, bRelance, bProcessus);
  }
  AfficheSansFenetre(erreur);
  return IAffichageErreurs::kContinue;
}

int32_t nAfficheErreurNonFatale(CVM& vm, const CXError& erreur) {
  if (!bMontre(vm)) return IAffichageErreurs::kContinue;
  if (gpiAffichageErreurs) return gpiAffichageErreurs->nAfficheErreurNonFatale(vm, erreur);
  AfficheSansFenetre(erreur);
  return IAffichageErreurs::kContinue;
}

int32_t nQuestionErreur(CVM& vm, const CXError& erreur) {
  if (!bMontre(vm)) return IAffichageErreurs::kContinue;
  if (gpiAffichageErreurs) return gpiAffichageErreurs->nQuestionErreur(vm, erreur);
  AfficheSansFenetre(erreur);
  return IAffichageErreurs::kContinue;
}

int32_t nDialogueErreur(uint32_t nGenre, CVM& vm, const CXError& erreur) {
  // The answer here is a Bouton and not a Reponse, hence kAnnule; its number, 1, is also that of
  // kContinue.
  if (!bMontre(vm)) return IAffichageErreurs::kAnnule;
  if (gpiAffichageErreurs) return gpiAffichageErreurs->nDialogue(nGenre, vm, erreur);
  AfficheSansFenetre(erreur);
  return IAffichageErreurs::kAnnule;
}
