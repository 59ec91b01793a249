#include "elements/Element.h"
#include "foundation/errors/texts/NomsTypes.h"
#include "values/ActionsTypes.h"
#include "values/access/Affichage.h"
#include "values/access/Lectures.h"
#include "values/conversion/Donnees.h"
#include "values/storage/Stockage.h"

namespace {

constexpr uint32_t kAvecTextes = 1;

bool bTexteChaine(const void* pDonnees, const STypeVM& stType, STTexteAffichage& stAffichage) {
  if (!(stAffichage.nDemandes & kAvecTextes)) return false;
  SValeurVM valeur;
  CXChaine texte;
  const bool bLu =
      LitStockage(pDonnees, stType, valeur, nullptr) && bValeurVersChaine(valeur, texte, nullptr);
  valeur.Libere(nullptr);
  if (!bLu) return false;
  uint32_t nLongueur = texte.nLongueur();
  if (stAffichage.nCapacite && nLongueur > stAffichage.nCapacite) {
    stAffichage.nReponses |= STTexteAffichage::COUPE;
    const uint16_t wCode = stType.wCodeNu();
    if (wCode == zqBuffer || wCode == zqMémoBinaire) nLongueur = stAffichage.nCapacite;
  }
  stAffichage.szTexte.AffecteN(texte.pszTexte(), nLongueur);
  return true;
}

bool bNomEntreChevrons(const STypeVM& stType, STTexteAffichage& stAffichage) {
  const auto pfnNom = gstConnaissanceTypes.pfnNom;
  const char* const pszNom = pfnNom && stType.nDescription ? pfnNom(stType) : nullptr;
  stAffichage.szTexte.AffecteConcatene("<", pszNom ? pszNom : "", ">");
  return true;
}

bool bTexteInstance(void* pInstance, STTexteAffichage& stAffichage) {
  const SActionsType& stActions = ActionsType(zqInstance);
  if (!pInstance || !stActions.pfnPlaceDescription ||
      (stActions.pfnVerifie && !stActions.pfnVerifie(pInstance, nullptr))) {
    return true;
  }
  CDescriptionType** const ppclClasse = stActions.pfnPlaceDescription(pInstance);
  if (!ppclClasse) return true;
  stAffichage.nReponses |= STTexteAffichage::A_DES_MEMBRES;
  stAffichage.stType.Vide();
  stAffichage.stType.wCode = zqInstance;
  stAffichage.stType.SetDescription(*ppclClasse);
  return bNomEntreChevrons(stAffichage.stType, stAffichage);
}

bool bRemplit(const void* pDonnees, const STypeVM& stType, STTexteAffichage& stAffichage, CVM* pclVM,
              CXError* pclErreur) {
  const uint16_t wCode = stType.wCodeNu();
  const auto Objet = [=] { return LitDonnee<void*>(pDonnees); };
  CElement* pclElement = nullptr;
  switch (wCode) {
    case zqChaîneUnicode:
    case zqChaîne:
    case zqBuffer:
    case zqMémoBinaire:
      return bTexteChaine(pDonnees, stType, stAffichage);
    case zqStructure:
      return bNomEntreChevrons(stType, stAffichage);
    case zqTableau:
      stAffichage.nReponses |= STTexteAffichage::A_DES_MEMBRES;
      STypeVM::Copie(stType, stAffichage.stType);
      return true;
    case zqInstance:
    case kInstanceDynamique:
    case kInstanceQuelconque:
      return bTexteInstance(Objet(), stAffichage);
    case zqReferenceElement:
      pclElement = static_cast<CElement*>(Objet());
      break;
    case zqTableauAssociatif:
    case zqTypeAvancé:
    case zqConteneur:
    case kObjetDynamique:
    case kTableauDynamique:
    case kStructureDynamique:
      if (const auto pfnElement = ActionsType(wCode).pfnElement; pfnElement && Objet())
        pclElement = pfnElement(Objet());
      break;
    default:
      return false;
  }
  if (!pclElement) return true;  // no object, no text
  stAffichage.nReponses |= STTexteAffichage::A_DES_MEMBRES;
  pclElement->AjouteTexteAffichage(&stAffichage, pclVM, pclErreur);
  return true;
}

}  // namespace

bool bRemplitTexteAffichage(const void* pDonnees, const STypeVM& stType, STTexteAffichage& stAffichage,
                            CVM* pclVM, CXError* pclErreur) {
  if (!bRemplit(pDonnees, stType, stAffichage, pclVM, pclErreur)) return false;
  stAffichage.nReponses |= STTexteAffichage::TEXTE;
  return true;
}
