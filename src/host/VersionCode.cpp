/*
 * Reports compiled code that the engine can't run because it is too recent or too old. Both entry
 * points set the main error first and then add details for developers: what was met, the version
 * of the code where it is known, and the range that the engine accepts. In test mode the main
 * error also names the files of two modules, so that their mismatch can be seen.
 */
#include "host/VersionCode.h"

#include "foundation/errors/Error.h"
#include "host/Application.h"
#include "host/modules/GestionnaireModules.h"
#include "project/code/ModuleCode.h"

namespace {

void AjouteVersionCode(CXError& erreur, uint32_t nVersion) {
  erreur.AjouteInfoDev(" - version du code compilé à exécuter : %1!d!", nVersion);
}
void AjouteVersionsMoteur(CXError& erreur) {
  erreur.AjouteInfoDev(" - version actuelle du moteur d'exécution : %1!d!", CModuleCode::kVersionMaximale);
  erreur.AjouteInfoDev(" - version compatible du moteur d'éxécution : %1!d!", CModuleCode::kVersionMinimale);
}

/// An editor hears which of its own modules don't fit each other.
void SetErreurVersion(CXError& erreur, uint32_t nErreur, uint32_t nErreurTest) {
  constexpr uint32_t kMoteur = 0, kCompilateur = 26;
  const CApplication* const pclHote = gpclApplication;
  // Without a host, or outside test mode, the general error is used and no file is named.
  if (!pclHote || !(pclHote->m_nModeExecution & kExecTest)) return erreur.SetErreur(nErreur);
  const auto pszFichier = [&](uint32_t nModule) {
    const CModuleDeclare* const pclModule =
        pclHote->m_pclModules ? pclHote->m_pclModules->pclDeclare(nModule) : nullptr;
    // An undeclared module, or a host without a manager, gives an empty name, so the message still
    // gets both of its inserts.
    return pclModule ? pclModule->fichier.c_str() : "";
  };
  erreur.SetErreur(nErreurTest, pszFichier(kCompilateur), pszFichier(kMoteur));
}

}  // namespace

void SignaleCodeTropRecent(CXError* pclErreur, RaisonVersion eRaison, uint32_t nValeur, int32_t nLieu,
                           int32_t nInstruction, int32_t nMot) {
  if (!pclErreur) return;
  CXError& erreur = *pclErreur;
  SetErreurVersion(erreur, 1050, 1007);
  // The value is read according to the reason: a version in decimal, a type or message in
  // hexadecimal, so 26 appears as 1a. The last two reasons leave it out.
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
  // The place is written for each reason, even as -1; the instruction and the word are left out
  // when they are -1.
  erreur.AjouteInfoDev("UEL = %1!d!", nLieu);
  if (nInstruction != -1) erreur.AjouteInfoDev("INS = %1!d!", nInstruction);
  if (nMot != -1) erreur.AjouteInfoDev("CSI = %1!d!", nMot);
}

void SignaleCodeTropAncien(CXError* pclErreur, uint32_t nVersion) {
  if (!pclErreur) return;
  // The general error is 1051, the one for test mode 1006.
  SetErreurVersion(*pclErreur, 1051, 1006);
  pclErreur->AjouteInfoDevTexte("Code trop ancien");
  AjouteVersionCode(*pclErreur, nVersion);
  AjouteVersionsMoteur(*pclErreur);
}
