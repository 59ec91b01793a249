// The messages of the project in the language of the run.

#include "builtins/Entree.h"
#include "project/contexts/MessagesTraduits.h"

namespace {

CXChaine Rend(SAppelMoteur& appel, const char* pszTexte) {
  if (!pszTexte) appel.erreur.m_nNiveau = NE_AVERTISSEMENT;
  return CXChaine(pszTexte ? pszTexte : "");
}

CXChaine DuProjet(SAppelMoteur& appel, uint32_t nMessage) {
  return Rend(appel, pszTraduitMessage(*appel.vm.pclContexteProjet(), nMessage, &appel.erreur));
}

/// The texts that the compiler keeps beside the code can't be read yet.
CXChaine DuCode(SAppelMoteur& appel) {
  appel.erreur.SetErreur(1001);
  appel.erreur.AjouteInfoDevTexte("CVM::bGetMessageCodeCourant");
  return {};
}

}  // namespace

ENTREE(MessTraduit_1, [](SAppelMoteur& appel, uint32_t nMessage) {
  return nMessage >= 1 && nMessage <= 500 ? DuProjet(appel, nMessage) : DuCode(appel);
})
ENTREE(MessTraduit_2, [](SAppelMoteur& appel, const char* pszNom, uint32_t nMessage) {
  if (!*pszNom) return DuCode(appel);
  if (*pszNom == '.') return DuProjet(appel, nMessage);
  return Rend(appel, pszTraduitMessageNom(*appel.vm.pclContexteProjet(), pszNom, nMessage, &appel.erreur));
})
