/*
 * Copies and releases values in native storage, by the form that Forme derives from their type.
 * Where the type has its own release or assign function, that function is called first, and for
 * copies it does the whole job. Otherwise strings, variants and objects are replaced: the new
 * content gets its reference, goes into the storage, and only then is the old one dropped, so
 * source and target may share content. The array functions apply the single-element ones in turn,
 * with a shortcut for in-place data.
 */
#include "values/storage/VieStockage.h"

#include "foundation/errors/Error.h"
#include "foundation/system/DescriptionPolice.h"
#include "interpreter/VM.h"
#include "values/ActionsTypes.h"
#include "values/conversion/Donnees.h"
#include "values/storage/FormeStockage.h"
#include "values/storage/VariantStocke.h"

namespace {

// Takes over the caller's reference to pTexte; null just empties the storage. The old block is
// released last, when nothing here points to it any more.
void RemplaceChaine(void* pStockage, char* pTexte) {
  const auto pAncien = LitDonnee<char*>(pStockage);
  EcritDonnee(pStockage, pTexte);
  if (pAncien) CXChaine::__LibereBloc(pAncien);
}

// The old pointer is wrapped in a value of its type so that Libere finds the right way to release
// it.
void RemplaceObjet(CVM* pclVM, uint16_t wCode, void* pStockage, void* pObjet) {
  SValeurVM ancienne;
  ancienne.Set(wCode, LitDonnee<void*>(pStockage));
  EcritDonnee(pStockage, pObjet);
  ancienne.Libere(pclVM);
}

/// The source's object with a reference for the copy, or a handle of its own.
bool bPartageObjet(const void* pSource, uint16_t wCode, void*& pObjet) {
  // This value is never released: the reference that pfnPartage takes leaves with pObjet. Null
  // content needs no sharing and is a valid copy.
  SValeurVM copie;
  copie.Set(wCode, LitDonnee<void*>(pSource));
  if (copie.pContenu()) {
    const auto pfnPartage = ActionsType(wCode).pfnPartage;
    if (!pfnPartage) return false;
    pfnPartage(copie);
  }
  // Read again, since pfnPartage may have put another handle into the value.
  pObjet = copie.pContenu();
  return true;
}

/// Fonts are copied: their attributes can change one by one.
bool bCopiePolice(const void* pSource, void*& pObjet) {
  pObjet = nullptr;
  const auto pclSource = LitDonnee<const CXDescriptionPolice*>(pSource);
  if (!pclSource) return true;
  auto* const pclCopie = new (std::nothrow) CXDescriptionPolice;
  if (!pclCopie) return false;
  pclCopie->Copie(*pclSource);
  // This reference is the one that the target storage will hold.
  pclCopie->AjouteReference();
  pObjet = pclCopie;
  return true;
}

}  // namespace

FormeStockage Forme(const STypeVM& stType) {
  const uint16_t wCode = stType.wCodeNu();
  switch (wCode) {
    case zqChaîneUnicode:
    case zqChaîne:
    case zqBuffer:
      // With an nDescription the text lies in the storage itself, so it is copied as bytes and
      // nothing is released.
      return stType.nDescription ? FormeStockage::EnPlace : FormeStockage::Chaine;
    case zqSourceDeDonnées:
      return FormeStockage::Chaine;
    case zqVariant:
      return FormeStockage::Variant;
    case zqTableau:
    case zqVariableComposée:
    case zqStructure:
    case zqInstance:
    case kInstanceDynamique:
    case kInstanceQuelconque:
      return FormeStockage::Proprietaire;
    default:
      return ProprietesType(wCode).nStockage & BS_LIBERATION ? FormeStockage::Objet : FormeStockage::EnPlace;
  }
}

void LibereStockage(CVM* pclVM, const STypeVM& stType, void* pStockage, bool bMembres) {
  if (!pStockage) return;
  const uint16_t wCode = wCodeCellule(stType.wCodeNu());
  const auto pfnLibere = ActionsType(wCode).pfnLibereStockage;
  // Without bMembres a structure's release function is skipped, and its form below has nothing to
  // release either.
  if (pfnLibere && (bMembres || wCode != zqStructure)) pfnLibere(pclVM, stType, pStockage);
  switch (Forme(stType)) {
    case FormeStockage::Chaine:
      return RemplaceChaine(pStockage, nullptr);
    case FormeStockage::Variant: {
      // The empty holder is swapped in; the old content ends up in this local and is destroyed on
      // return.
      CValeurDynamique ancien;
      return EchangeVariant(pStockage, ancien);
    }
    case FormeStockage::Objet:
      return RemplaceObjet(pclVM, wCode, pStockage, nullptr);
    case FormeStockage::EnPlace:
    case FormeStockage::Proprietaire:
      return;
  }
}

void LibereTableauStockage(CVM* pclVM, const STypeVM& stType, void* pStockage, uint32_t nNombre) {
  if (Forme(stType) == FormeStockage::EnPlace) return;
  const uint32_t nTaille = stType.nGetTaille();
  auto* pElement = static_cast<uint8_t*>(pStockage);
  for (; nNombre; --nNombre, pElement += nTaille) LibereStockage(pclVM, stType, pElement);
}

bool bAffecteStockage(void* pCible, const void* pSource, const STypeVM& stType, CVM* pclVM,
                      CXError* pclErreur) {
  if (pCible == pSource) return true;
  const uint16_t wCode = wCodeCellule(stType.wCodeNu());
  if (const auto pfnAffecte = ActionsType(wCode).pfnAffecteStockage)
    return pfnAffecte(pCible, pSource, stType, pclVM, pclErreur);
  switch (Forme(stType)) {
    case FormeStockage::EnPlace:
      memmove(pCible, pSource, stType.nGetTaille());
      return true;
    case FormeStockage::Chaine: {
      const auto pTexte = LitDonnee<char*>(pSource);
      // Counted before the old text is dropped: if both storages already share a block with count
      // 2, it goes to 3 and back to 2, never to 0.
      if (pTexte) AjouteReference(SEnteteChaine::De(pTexte).nReferences);
      RemplaceChaine(pCible, pTexte);
      return true;
    }
    case FormeStockage::Variant: {
      CValeurDynamique copie(*CVueVariant(pSource));
      EchangeVariant(pCible, copie);
      return true;
    }
    case FormeStockage::Objet: {
      void* pObjet;
      // The copy is made before the target is touched, so a failure leaves the target as it was
      // and ends in error 1053.
      if (!(wCode == zqPolice ? bCopiePolice(pSource, pObjet) : bPartageObjet(pSource, wCode, pObjet))) break;
      RemplaceObjet(pclVM, wCode, pCible, pObjet);
      return true;
    }
    case FormeStockage::Proprietaire:
      break;
  }
  if (pclErreur) pclErreur->SetErreur(1053);
  return false;
}

bool bCopieTableauStockage(CVM& vm, const STypeVM& stType, void* pCible, const void* pSource,
                           uint32_t nNombre, const char* pszNom, const CXPorteurDescripteurs* pclAttributs,
                           CXError* pclErreur) {
  const uint32_t nTaille = stType.nGetTaille();
  auto* pElement = static_cast<uint8_t*>(pCible);
  const auto* pModele = static_cast<const uint8_t*>(pSource);
  const FormeStockage eForme = Forme(stType);
  if (eForme == FormeStockage::EnPlace) {
    memcpy(pElement, pModele, nTaille * nNombre);
    return true;
  }
  // Clears whatever bytes were there, since the assignment below releases the target's old
  // content. It also lets the caller release the whole block after a failure half way.
  memset(pElement, 0, nTaille * nNombre);
  const uint16_t wCode = wCodeCellule(stType.wCodeNu());
  const bool bEnProfondeur = ActionsType(wCode).pfnAffecteStockage != nullptr;
  for (; nNombre; --nNombre, pElement += nTaille, pModele += nTaille) {
    // An owner's assign function needs an initialised target, so each element is made first; only
    // zqTypeAvancé is also constructed.
    if (bEnProfondeur &&
        !bInitVariableType(vm, stType, pElement, wCode == zqTypeAvancé, pszNom, pclAttributs)) {
      // Initialisation reports on the machine, so its error is passed on unless the caller's
      // object is that very one.
      if (pclErreur && pclErreur != &vm.m_clErreur) *pclErreur = vm.m_clErreur;
      return false;
    }
    if (!bAffecteStockage(pElement, pModele, stType, &vm, pclErreur)) return false;
  }
  return true;
}
