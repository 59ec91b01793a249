#include "host/VersionCode.h"

#include "foundation/errors/Error.h"
#include "project/code/ModuleCode.h"

namespace {

void AjouteVersionCode(CXError& erreur, uint32_t nVersion) {
  erreur.AjouteInfoDev(" - version du code compilé à exécuter : %1!d!", nVersion);
}
void AjouteVersionsMoteur(CXError& erreur) {
  erreur.AjouteInfoDev(" - version actuelle du moteur d'exécution : %1!d!", CModuleCode::kVersionMaximale);
  erreur.AjouteInfoDev(" - version compatible du moteur d'éxécution : %1!d!", CModuleCode::kVersionMinimale);
}

}  // namespace

void SignaleCodeTropRecent(CXError* pclErreur, RaisonVersion eRaison, uint32_t nValeur, int32_t nLieu,
                           int32_t nInstruction, int32_t nMot) {
  if (!pclErreur) return;
  CXError& erreur = *pclErreur;
  erreur.SetErreur(1050);
  switch (eRaison) {
    case kVersionRecente:
    case kNouvelleFonction:
      erreur.AjouteInfoDevTexte(eRaison == kVersionRecente ? "Code trop récent" : "Nouvelle fonctionnalité");
      AjouteVersionCode(erreur, nValeur);
      AjouteVersionsMoteur(erreur);
      break;
    case kNouveauType:
      erreur.AjouteInfoDev("Nouveau type : %1!x!", nValeur);
      AjouteVersionsMoteur(erreur);
      break;
    case kNouveauMessage:
      erreur.AjouteInfoDev("Nouveau message C/S QD : %1!x!", nValeur);
      break;
    case kNouvellePropriete:
      erreur.AjouteInfoDevTexte("Nouvelle propriété");
      break;
    case kNouvelAccesseur:
      erreur.AjouteInfoDevTexte("Nouvel accesseur");
      break;
  }
  erreur.AjouteInfoDev("UEL = %1!d!", nLieu);
  if (nInstruction != -1) erreur.AjouteInfoDev("INS = %1!d!", nInstruction);
  if (nMot != -1) erreur.AjouteInfoDev("CSI = %1!d!", nMot);
}

void SignaleCodeTropAncien(CXError* pclErreur, uint32_t nVersion) {
  if (!pclErreur) return;
  pclErreur->SetErreur(1051);
  pclErreur->AjouteInfoDevTexte("Code trop ancien");
  AjouteVersionCode(*pclErreur, nVersion);
  AjouteVersionsMoteur(*pclErreur);
}
