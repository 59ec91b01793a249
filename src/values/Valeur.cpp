/*
 * Copies, replaces, fills and releases value cells while keeping the release flag in step with
 * ownership. Cells are emptied or refilled before old content is released, since a release can run
 * program code. Content of types not handled here goes through the hooks of ActionsType.
 */
#include "values/Valeur.h"

#include "foundation/strings/Chaine.h"
#include "values/ActionsTypes.h"
#include "values/numbers/AllocateurNumerique.h"

// Strings, buffers and numerics return early because their description word is a plain number. For
// other types the description goes last, so pfnLibere still finds it.
void SValeurVM::LibereContenu(CVM* pclVM) {
  SValeurVM ancienne;
  Deplace(ancienne, *this);
  if (void* pAncien = ancienne.pContenu()) {
    switch (ancienne.stType.wCodeNu()) {
      case zqChaîneUnicode:
      case zqChaîne:
      case zqBuffer:
        return CXChaine::__LibereBloc(static_cast<char*>(pAncien));
      case zqNumérique:
        return gclAllocateurNumerique.Libere(static_cast<CNumerique*>(pAncien));
      default:
        if (const auto pfnLibere = ActionsType(ancienne.stType.wCode).pfnLibere) pfnLibere(ancienne, pclVM);
    }
  }
  ancienne.stType.Libere();
}

// Source and target must be different cells: the reset of the target's type would otherwise wipe
// the source. Without a release flag the cell owns neither content nor description, so plain
// assignment is enough.
void SValeurVM::Copie(const SValeurVM& source, SValeurVM& cible) {
  if (!source.nLiberation) {
    cible = source;
    return;
  }
  cible.stType = {};
  CopieBrute(source, cible);
  const uint16_t wCode = cible.stType.wCodeNu();
  if (wCode == zqNumérique) {
    cible.SetContenu(gclAllocateurNumerique.pclAlloue(source.Contenu<CNumerique*>()));
  } else if (!cible.pContenu()) {
    return;
  } else if (wCode == zqChaîne || wCode == zqChaîneUnicode || wCode == zqBuffer) {
    cible.Chaine().AjouteReference();
  } else if (const auto pfnPartage = ActionsType(wCode).pfnPartage) {
    pfnPartage(cible);
  }
}

void SValeurVM::CopieBrute(const SValeurVM& source, SValeurVM& cible) {
  // Bytes 10 and 11 of the target keep their former contents.
  memcpy(cible.tabContenu, source.tabContenu, 10);
  STypeVM::Copie(source.stType, cible.stType);
  cible.nLiberation = source.nLiberation;
}

void SValeurVM::Remplace(SValeurVM& cible, SValeurVM& source, CVM* pclVM) {
  if (&cible == &source) return;
  SValeurVM ancienne;
  Deplace(ancienne, cible);
  Deplace(cible, source);
  // Released last, so program code run from here already meets the new value in the target.
  ancienne.Libere(pclVM);
}

void SValeurVM::SetChaine(const CXChaine& chaine, uint16_t wCode) {
  Set(wCode, chaine.pBloc());
  chaine.AjouteReference();
}

// The first word holds the instance, the second the place of the level's description. The flag is
// set once both are filled, then pfnPartage adds the reference that the cell will give back.
void SValeurVM::SetInstance(CInstanceClasse* pclInstance, CDescriptionType** ppclNiveau) {
  SetScalaire<uint64_t>(zqInstance, 0);
  const SActionsType& stActions = ActionsType(zqInstance);
  CDescriptionType** ppclClasse =
      pclInstance && stActions.pfnPlaceDescription ? stActions.pfnPlaceDescription(pclInstance) : nullptr;
  if (!ppclClasse) return;
  if (!ppclNiveau) ppclNiveau = ppclClasse;
  SetContenu(pclInstance);
  SetContenu(ppclNiveau, 4);
  stType.SetDescription(*ppclNiveau);
  nLiberation = 1;
  stActions.pfnPartage(*this);
}

// No reference is added for pStockage, although the release flag is set: the cell takes over the
// one it is given.
void SValeurVM::SetStructure(CDescriptionType* pclDescription, void* pStockage) {
  Set(zqStructure, pStockage);
  stType.SetDescription(pclDescription);
}

void SValeurVM::SetObjet(CWrapperObjet* pclObjet) {
  Set(zqTypeAvancé, pclObjet);
  const auto pfnPlaceDescription = ActionsType(zqTypeAvancé).pfnPlaceDescription;
  if (!pclObjet || !pfnPlaceDescription) return;
  if (CDescriptionType** ppclClasse = pfnPlaceDescription(pclObjet)) stType.SetDescription(*ppclClasse);
}
