/*
 * Produces the debugger text of a value: composite values and texts are tried first, and the rest
 * goes through a dynamic holder to the standard or hexadecimal formatter.
 */
#include "values/access/Affichage.h"

#include "values/access/Lectures.h"
#include "values/dynamic/ValeurDynamique.h"

void bValeurVersTexteAffichage(SValeurVM& valeur, STTexteAffichage& stAffichage, CVM* pclVM,
                               CXError* pclErreur) {
  if (bRemplitTexteAffichage(valeur.tabContenu, valeur.stType, stAffichage, pclVM, pclErreur)) return;
  CValeurDynamique porteur;
  if (!bValeurVersDynamique(valeur, porteur, pclVM, pclErreur)) return;
  STypeVM::Copie(valeur.stType, stAffichage.stType);
  if (porteur.bNul()) {
    stAffichage.szTexte.Affecte("<NULL>");
  } else {
    const auto pfnTexte = gnModeAffichage == 1 ? bValeurVersTexteHexa : bValeurVersTexteStandard;
    if (!pfnTexte(porteur, stAffichage.szTexte, stAffichage.nLimite)) return;
  }
  // Reached only once szTexte is filled; the failed paths above return without this bit.
  stAffichage.nReponses |= STTexteAffichage::TEXTE;
}
