#include "elements/Element.h"
#include "foundation/errors/Error.h"
#include "values/ActionsTypes.h"
#include "values/access/Lectures.h"
#include "values/access/Setteurs.h"
#include "values/calendar/TextesDateHeure.h"
#include "values/conversion/Donnees.h"
#include "values/numbers/AllocateurNumerique.h"
#include "values/storage/FormeStockage.h"
#include "values/storage/Stockage.h"
#include "values/storage/VariantStocke.h"

namespace {

/// The object behind a handle, shared by its owner.
bool bLitObjet(const void* pStockage, uint16_t wCode, SValeurVM& valeur) {
  const auto pObjet = LitDonnee<void*>(pStockage);
  const auto pfnPartage = ActionsType(wCode).pfnPartage;
  if (pObjet && !pfnPartage) return false;
  if (wCode == zqTypeAvancé) {
    valeur.SetObjet(static_cast<CWrapperObjet*>(pObjet));
  } else {
    valeur.Set(wCode, pObjet);
  }
  if (pObjet) pfnPartage(valeur);
  return true;
}

bool bLitNumerique(const void* pStockage, const STypeVM& stType, SValeurVM& valeur) {
  CNumerique* const pclNumerique = gclAllocateurNumerique.pclAlloue();
  if (!pclNumerique) return false;
  pclNumerique->nImporte(pStockage, stType.nPrecision(), stType.nEchelle());
  valeur.Set(zqNumérique, pclNumerique);
  return true;
}

// Emptiness. False: the content is no value of the type.

bool bDateVide(const SValeurVM& valeur, bool& bVide) {
  const auto* const pszDate = reinterpret_cast<const char*>(valeur.tabContenu);
  bVide = strspn(pszDate, "0 ") == strlen(pszDate);
  int32_t nNumero = 0;
  if (!bVide && nNumeroJourTexte(pszDate, nNumero) != CR_OK) return false;
  bVide |= nNumero == 0;
  return true;
}

bool bHeureVide(const SValeurVM& valeur, bool& bVide) {
  char szHeure[10];
  CopieHeureTexte(szHeure, reinterpret_cast<const char*>(valeur.tabContenu));
  bVide = strspn(szHeure, "0") == strlen(szHeure);
  return strspn(szHeure, "0123456789") == strlen(szHeure) && nAjouteMillisecondesHeureTexte(szHeure, 0);
}

bool bZeros(const SValeurVM& valeur, uint32_t nTaille) {
  return std::all_of(valeur.tabContenu, valeur.tabContenu + nTaille, [](uint8_t n) { return n == 0; });
}

}  // namespace

bool LitStockage(const void* pStockage, const STypeVM& stType, SValeurVM& valeur, CXError* pclErreur) {
  const uint16_t wCode = stType.wCodeNu();
  switch (wCode) {
    case zqNumérique:
      return bLitNumerique(pStockage, stType, valeur);
    case zqVariant:
      return bSetNatif(valeur, stType.wCode, &*CVueVariant(pStockage), &stType, pclErreur);
    case zqDescriptionFichier:
    case zqDescriptionRubrique:
    case zqDescriptionLiaison:
    case zqTableauAssociatif:
    case zqConnexion:
    case zqTypeAvancé:
    case zqConteneur:
    case kObjetDynamique:
      return bLitObjet(pStockage, wCodeCellule(wCode), valeur);
    case zqChaînePascal:
    case zqChaîneASCIIZ:
      if (!stType.nDescription) return SetValeurPsz(valeur, nullptr), true;  // the setter looks for the end
      break;
    default:
      break;
  }
  if (bSetNatif(valeur, stType.wCode, pStockage, &stType, pclErreur)) return true;
  valeur = {};
  return false;
}

bool bRemplitValeurDynamique(const void* pStockage, const STypeVM& stType, CValeurDynamique& porteur,
                             CVM* pclVM, CXError* pclErreur) {
  const uint16_t wCode = stType.wCodeNu();
  if (wCode == zqVariant) {
    porteur = *CVueVariant(pStockage);
  } else if (wCode <= zqDurée && wCode != zqNumérique && ProprietesType(wCode).nTaille &&
             !(ProprietesType(wCode).nStockage & BS_LIBERATION)) {
    porteur.SetNative(wCode, pStockage);
  } else {
    SValeurVM valeur;
    if (!LitStockage(pStockage, stType, valeur, pclErreur)) {
      if (pclErreur) pclErreur->SetErreur(1053);
      return false;
    }
    const bool bRempli = bValeurVersDynamique(valeur, porteur, pclVM, pclErreur);
    valeur.Libere(pclVM);
    if (!bRempli) return false;
  }
  porteur->m_wCode |= stType.wCode & kTypeNull;
  return true;
}

bool bValeurEstVide(const SValeurVM& valeur, bool& bVide, CVM* pclVM, CXError* pclErreur) {
  const uint16_t wCode = valeur.stType.wCodeNu();
  void* const pObjet = valeur.pContenu();
  const SActionsType& stActions = ActionsType(wCode);
  const auto Refuse = [&](uint32_t nErreur) {
    if (pclErreur) pclErreur->SetErreur(nErreur);
    return false;
  };
  bVide = true;
  if (valeur.stType.bNul() || wCode == zqInconnu) return true;
  switch (wCode) {
    case zqRéel_4:
      bVide = valeur.Contenu<float>() == 0;
      return true;
    case zqRéel_8:
      bVide = valeur.Contenu<double>() == 0;
      return true;
    case zqNumérique:
      bVide = !pObjet || valeur.Contenu<CNumerique*>()->bEstNul();
      return true;
    case zqDate:
      return bDateVide(valeur, bVide) || Refuse(1104);
    case zqHeure:
      return bHeureVide(valeur, bVide) || Refuse(1103);
    case zqAutomation:
    case kAutomationDynamique:
    case zqObjetDotNet:
    case kDotNetDynamique:
      bVide = !pObjet;
      return true;
    case zqInstance:
    case kInstanceDynamique:
    case kInstanceQuelconque:
    case kStructureDynamique:
      bVide = !pObjet || (stActions.pfnVerifie && !stActions.pfnVerifie(pObjet, nullptr));
      return true;
    case zqReferenceProcedure:
    case zqTypeAvancé:
    case kObjetDynamique:
    case kTableauDynamique:
      bVide = !pObjet;
      return bVide || !stActions.pfnEstVide || stActions.pfnEstVide(pObjet, bVide, pclErreur);
    case zqReferenceElement: {
      int32_t bElementVide = 1;
      if (pObjet && !static_cast<CElement*>(pObjet)->bEstVide(&bElementVide, pclVM, pclErreur)) return false;
      bVide = bElementVide;
      return true;
    }
    case zqChaîneUnicode:
    case zqTexteAnsi:
    case zqChaîne:
    case zqSourceDeDonnées:
    case zqChaînePascal:
    case zqChaîneFixe:
    case zqChaîneASCIIZ:
    case zqBuffer:
    case zqTexteUnicode:
    case zqMémoBinaire:
    case zqTableau:
    case zqVariableComposée:
    case zqStructure:
    case zqDescriptionFichier:
    case zqDescriptionRubrique:
    case zqDescriptionLiaison:
    case 58:
    case zqTableauAssociatif:
    case 64:
    case zqPolice:
    case zqConnexion:
    case 82:
    case zqBlocPorteurs:
    case kVariable:
    case zqConteneur:
      bVide = false;
      return true;
    default:
      if (wCode > zqDurée || wCode == zqCaractère) return Refuse(1098);
      bVide = bZeros(valeur, ProprietesType(wCode).nTaille);
      return true;
  }
}

bool bValeurEstVide(const void* pStockage, const STypeVM& stType, bool& bVide, CVM* pclVM,
                    CXError* pclErreur) {
  if (stType.wCodeNu() == zqVariant) {
    bVide = (*CVueVariant(pStockage)).bVide();
    return true;
  }
  SValeurVM valeur;
  if (!LitStockage(pStockage, stType, valeur, pclErreur)) return false;
  const bool bFait = bValeurEstVide(valeur, bVide, pclVM, pclErreur);
  valeur.Libere(pclVM);
  return bFait;
}

CategorieType nCategorieType(const STypeVM& stType) {
  const uint16_t wCode = stType.wCodeNu();
  switch (wCode) {
    case zqNumérique:
    case zqChaînePascal:
    case zqChaîneFixe:
    case zqChaîneASCIIZ:
      return CT_PAR_VALEUR;
    case zqChaîneUnicode:
    case zqChaîne:
    case zqBuffer:
      return stType.nDescription ? CT_PAR_VALEUR : CT_DIRECTE;
    case zqStructure:
    case kStructureDynamique:
      return CT_STRUCTURE;
    default:
      return wCode != zqInconnu && wCode <= zqDurée && wCode != zqTexteAnsi && wCode != zqSourceDeDonnées
                 ? CT_DIRECTE
                 : CT_AUTRE;
  }
}
