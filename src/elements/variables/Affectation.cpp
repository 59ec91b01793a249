/*
 * Puts objects, containers and structures into variables. bAffecteObjet first asks the type's own
 * action, if it has one; when that answers Generale, the table gtabRegles decides whether the
 * object is shared, the variable emptied or the value refused. Sharing replaces the stored handle,
 * whereas instances and fonts go through bAffecteStockage. VideObjet empties a variable but keeps
 * the flags of an instance.
 */
#include "elements/variables/Affectation.h"

#include <algorithm>
#include <iterator>

#include "foundation/errors/Error.h"
#include "values/ActionsTypes.h"
#include "values/conversion/Donnees.h"
#include "values/conversion/ErreurConversion.h"
#include "values/storage/FormeStockage.h"
#include "values/storage/VieStockage.h"

namespace {

/// What a variable shares of objects, and how it refuses others.
struct SRegle {
  uint16_t wType;
  uint16_t wValeur;     // type of the values whose object an assignment shares; 0: none
  uint16_t wReference;  // the same for GA_REFERENCE
  bool bNul;            // a null value empties the variable
  uint16_t wErreur;     // 0: that of a conversion
};

constexpr SRegle gtabRegles[] = {
    {zqTableau, 0, 0, false, 1053},
    {zqStructure, 0, 0, false, 0},
    {zqInstance, 0, zqInstance, true, 2407},
    {zqDescriptionFichier, zqDescriptionFichier, 0, false, 1053},
    {zqDescriptionRubrique, zqDescriptionRubrique, 0, false, 1053},
    {zqDescriptionLiaison, zqDescriptionLiaison, 0, false, 1053},
    {zqReferenceProcedure, 0, zqReferenceProcedure, false, 0},
    {zqTableauAssociatif, 0, zqTableauAssociatif, false, 0},
    {zqPolice, zqPolice, 0, false, 1053},
    {zqConnexion, zqConnexion, 0, false, 1053},
    {zqObjetDotNet, 0, zqObjetDotNet, true, 1053},
    {zqTypeAvancé, 0, zqTypeAvancé, true, 0},
    {zqConteneur, 0, zqConteneur, false, 1053},
    {kAutomationDynamique, zqAutomation, 0, true, 1053},
    {kTableauDynamique, kTableauDynamique, kTableauDynamique, true, 1053},
    {kStructureDynamique, kStructureDynamique, 0, true, 1047},
    {kInstanceDynamique, zqInstance, zqInstance, true, 2407},
    {kInstanceQuelconque, zqInstance, zqInstance, true, 2407},
    {kDotNetDynamique, zqObjetDotNet, zqObjetDotNet, true, 1053},
    {kObjetDynamique, zqTypeAvancé, zqTypeAvancé, true, 0},
};

// Only the low byte counts, so codes that differ from zqInstance in the high byte are instances
// too.
bool bInstance(uint16_t wCode) {
  return (wCode & 0xFF) == zqInstance;
}

/// The type that a cell has for all forms of its objects.
uint16_t wFamille(uint16_t wCode) {
  return bInstance(wCode) ? uint16_t{zqInstance} : wCodeCellule(wCode);
}

// Always answers false, so that callers can return it directly. An error number of 0 asks for a
// conversion error built from the value and the variable's type.
bool bRefuse(const SAffectation& affectation, uint16_t wErreur) {
  if (wErreur) {
    if (affectation.pclErreur) affectation.pclErreur->SetErreur(wErreur);
  } else {
    SErreurConversion::InitValeur(affectation.valeur, affectation.stType).Signale(affectation.pclErreur);
  }
  return false;
}

bool bPartage(const SAffectation& affectation) {
  const SValeurVM& valeur = affectation.valeur;
  const uint16_t wCode = affectation.stType.wCodeNu();
  if (bInstance(wCode)) {
    // An instance variable that shares takes part in the instance like one that was declared for it.
    const STypeVM stType{wCode == zqInstance ? kInstanceDynamique : wCode, affectation.stType.nDescription};
    const STStockageInstance stInstance{valeur.Contenu<CInstanceClasse*>(),
                                        valeur.Contenu<CDescriptionType**>(4)};
    return bAffecteStockage(affectation.pStockage, &stInstance, stType, affectation.pclVM,
                            affectation.pclErreur);
  }
  if (wCode == zqPolice)
    return bAffecteStockage(affectation.pStockage, valeur.tabContenu, affectation.stType, affectation.pclVM,
                            affectation.pclErreur);
  SValeurVM copie = valeur;  // only for its content, which gets a reference of the variable's own
  // A null handle needs no reference and is stored as it is.
  if (copie.pContenu()) {
    const auto pfnPartage = ActionsType(copie.stType.wCode).pfnPartage;
    if (!pfnPartage) return bRefuse(affectation, 0);
    pfnPartage(copie);
  }
  SValeurVM ancienne;
  // The cell takes over the reference that the variable held. It is released last: the new object
  // already has its own reference, so assigning a variable to itself keeps the object alive, and
  // code run by the release finds the new handle in place.
  ancienne.Set(wCodeCellule(wCode), LitDonnee<void*>(affectation.pStockage));
  EcritDonnee(affectation.pStockage, copie.pContenu());
  ancienne.Libere(affectation.pclVM);
  return true;
}

}  // namespace

bool bAffecteObjet(const SAffectation& affectation) {
  const uint16_t wCode = affectation.stType.wCodeNu();
  if (const auto pfnAffecteValeur = ActionsType(wCode).pfnAffecteValeur) {
    // Faite and Refusee end the assignment here; a refusal has already set its error.
    const ReponseAffectation eReponse = pfnAffecteValeur(affectation);
    if (eReponse != ReponseAffectation::Generale) return eReponse == ReponseAffectation::Faite;
  }
  const SRegle* const pstRegle = std::ranges::find(gtabRegles, wCode, &SRegle::wType);
  if (pstRegle == std::end(gtabRegles))
    return bRefuse(affectation, affectation.eGenre > GA_MEMBRES ? 1149 : 0);
  const bool bReference = affectation.eGenre == GA_REFERENCE;
  const uint16_t wAttendue = bReference ? pstRegle->wReference : pstRegle->wValeur;
  // Beyond GA_MEMBRES only a reference can go on, and only where the row names a type for it.
  // GA_REFERENCE into a zqPolice finds wReference 0 and gets 1149; into a zqInstance it goes on.
  if (affectation.eGenre > GA_MEMBRES && !(bReference && wAttendue)) return bRefuse(affectation, 1149);

  const SValeurVM& valeur = affectation.valeur;
  const uint16_t wValeur = wFamille(valeur.stType.wCodeNu());
  if (wValeur == wAttendue) return bPartage(affectation);
  // A value of the variable's own family with a null content counts as null too. A zqInstance
  // variable is emptied by it, while a zqTableau, whose bNul is false, refuses it.
  const bool bSansObjet = valeur.stType.bNul() || (wValeur == wFamille(wCode) && !valeur.pContenu());
  if (pstRegle->bNul && bSansObjet) {
    VideObjet(affectation.pclVM, affectation.stType, affectation.pStockage);
    return true;
  }
  // A zqInstance given a value of another type ends here with 2407, the error of its row.
  return bRefuse(affectation, bReference && !pstRegle->bNul ? 1149 : pstRegle->wErreur);
}

void VideObjet(CVM* pclVM, const STypeVM& stType, void* pStockage) {
  if (!bInstance(stType.wCode)) return LibereStockage(pclVM, stType, pStockage);
  // Read before the release, after which the storage can no longer be relied on for the flags.
  const auto stInstance = LitDonnee<STStockageInstance>(pStockage);
  LibereStockage(pclVM, stType, pStockage);
  // How the variable was declared stays; code that ran meanwhile may have given it another instance.
  EcritDonnee(static_cast<uint8_t*>(pStockage) + offsetof(STStockageInstance, nDrapeaux),
              stInstance.nDrapeaux);
}
