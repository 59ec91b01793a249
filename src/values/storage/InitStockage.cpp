/*
 * Gives new storage its first value. bValeurInitiale writes a plain starting state, and
 * bInitVariableType then lets the owner of the type build on it, with a constructor call for
 * instances; bInitTableauStockage runs both, in this order, for the elements of an array. The
 * order matters because the second step reads what the first one left, such as handles and flags.
 * Dates and times start from a default of the project if one is defined, otherwise from the clock.
 * Failures return false.
 */
#include "foundation/records/Descripteurs.h"
#include "foundation/system/DescriptionPolice.h"
#include "host/LienExecution.h"
#include "interpreter/VM.h"
#include "project/contexts/ContexteVM.h"
#include "project/contexts/Origine.h"
#include "values/ActionsTypes.h"
#include "values/access/Setteurs.h"
#include "values/calendar/TextesDateHeure.h"
#include "values/conversion/Donnees.h"
#include "values/dynamic/ValeurDynamique.h"
#include "values/storage/Stockage.h"
#include "values/storage/VieStockage.h"

namespace {

/// Attributes of declarations.
constexpr uint32_t kSansPropriete = 6, kDetruitInstance = 18;

// Null if the machine has no link, origin or context, or if no default is defined; InitInstant
// then takes the clock.
const SDateHeureParDefaut* pstDefaut(const CVM& vm) {
  const COrigine* const pclOrigine = vm.m_pstLien ? vm.m_pstLien->pclOrigine : nullptr;
  if (!pclOrigine || !pclOrigine->m_pclContexte) return nullptr;
  const SDateHeureParDefaut& stDefaut = pclOrigine->m_pclContexte->m_stDateHeureParDefaut;
  return stDefaut.bDefinie ? &stDefaut : nullptr;
}

void InitInstant(const CVM& vm, uint16_t wCode, void* pStockage) {
  const SDateHeureParDefaut* const pst = pstDefaut(vm);
  auto* const pszTexte = static_cast<char*>(pStockage);
  if (wCode == zqDate) return pst ? CopieDateTexte(pszTexte, pst->szDate) : DateDuJourTexte(pszTexte);
  if (wCode == zqHeure) return pst ? CopieHeureTexte(pszTexte, pst->szHeure) : HeureCouranteTexte(pszTexte);
  SDateHeure stInstant;
  // A date-time is put together from the two default texts, so it agrees with what a date and a
  // time get separately.
  if (pst) {
    stInstant.nSetTexte(pst->szDate);
    stInstant.bSetHeureTexte(pst->szHeure);
  } else {
    stInstant.SetMaintenant();
  }
  EcritDonnee(pStockage, stInstant);
}

bool bInitPolice(CVM& vm, void* pStockage) {
  auto* const pclPolice = new (std::nothrow) CXDescriptionPolice;
  // Written before the test, so that after a failed allocation the storage holds null and not
  // leftover bytes.
  EcritDonnee(pStockage, pclPolice);
  if (!pclPolice) return vm.m_clErreur.SetErreur(1063), false;
  // This reference belongs to the storage.
  pclPolice->AjouteReference();
  return true;
}

bool bAppelleConstructeur(CVM& vm, const STStockageInstance& stInstance) {
  SValeurVM instance;
  instance.SetInstance(stInstance.pclInstance, stInstance.ppclNiveau);
  const auto pfnReference = ActionsType(zqInstance).pfnReference;
  bool bAppele = false;
  if (instance.pContenu() && pfnReference) {
    STReferenceObjet stReference;
    pfnReference(instance, stReference);
    // Marks the stack before the two cells are pushed. The loop below pops back to this mark
    // whatever the call left, so the stack ends as it began.
    const SValeurVM* const pSommet = vm.pSommet();
    vm.EmpileScalaire(zqInconnu, 0);   // the result
    vm.EmpileScalaire(zqEntier_4, 0);  // the number of arguments
    bAppele = vm.nAppelleConstructeur(stReference, -1, 0) != kAppelErreur;
    while (vm.pSommet() > pSommet) vm.Depile();  // without a constructor there was no call
    nLibereReference(stReference);
  }
  // Reached on each path, including the one without a call. If there is no instance or no way to
  // refer to it, the result is false, and bCreeInstance takes that as a failed construction.
  instance.Libere(&vm);
  return bAppele;
}

void AjouteDrapeau(void* pStockage, uint32_t nDrapeau) {
  // The flags are changed in a copy that is then written back, so the instance's other fields must
  // already be valid in the storage.
  auto stInstance = LitDonnee<STStockageInstance>(pStockage);
  stInstance.nDrapeaux |= nDrapeau;
  EcritDonnee(pStockage, stInstance);
}

/// A new value that its owner makes. Who may do without one gets none from an absent owner.
struct SCreation {
  // The references are only borrowed: a creation must not outlive the arguments it was built from.
  CVM& vm;
  const STypeVM& stType;
  void* pStockage;
  bool bConstruit = false;
  const char* pszNom = "";
  const CXPorteurDescripteurs* pclAttributs = nullptr;

  bool bAttribut(uint32_t nIdentifiant) const {
    return pclAttributs && pclAttributs->pChercheElement(nIdentifiant);
  }
  bool bCree(bool bFacultatif = false) const {
    if (const auto pfnInitialise = ActionsType(stType.wCode).pfnInitialiseStockage)
      return pfnInitialise(vm, stType, pStockage, bConstruit, pszNom, pclAttributs);
    // Without an owner the result depends on the caller: an optional creation succeeds and does
    // nothing, a required one sets error 1001 with the type code.
    if (bFacultatif) return true;
    vm.m_clErreur.SetErreur(1001);
    vm.m_clErreur.AjouteInfoDev("bInitVariableType, type %1!d!", stType.wCodeNu());
    return false;
  }
};

bool bCreeInstance(const SCreation& creation) {
  // Set before the creation, so the owner already finds the flag in the storage.
  if (gbForceDestructeurObjetNonDynamique || creation.bAttribut(kDetruitInstance))
    AjouteDrapeau(creation.pStockage, STStockageInstance::SI_DETRUIT);
  if (!creation.bCree()) return false;
  if (!creation.bConstruit ||
      bAppelleConstructeur(creation.vm, LitDonnee<STStockageInstance>(creation.pStockage)))
    return true;
  // The instance exists by now although its constructor failed, so it is released here and does
  // not stay behind in the storage.
  LibereStockage(&creation.vm, creation.stType, creation.pStockage);
  return false;
}

}  // namespace

bool bValeurInitiale(CVM& vm, const STypeVM& stType, void* pStockage) {
  const uint16_t wCode = stType.wCodeNu();
  switch (wCode) {
    case zqDate:
    case zqHeure:
    case zqDateHeure:
      InitInstant(vm, wCode, pStockage);
      return true;
    case zqVariant:
      EcritDonnee(pStockage, CValeurDynamique());
      return true;
    case zqPolice:
      return bInitPolice(vm, pStockage);
    case zqDescriptionFichier:
    case zqDescriptionRubrique:
    case zqDescriptionLiaison:
      // The handle is null before the owner runs. These descriptions are created in this step,
      // which is why bInitVariableType just returns true for them.
      EcritDonnee<void*>(pStockage, nullptr);
      return SCreation{vm, stType, pStockage}.bCree();
    default:
      memset(pStockage, 0, stType.nGetTaille());
      return true;
  }
}

bool bInitVariableType(CVM& vm, const STypeVM& stType, void* pStockage, bool bConstruit, const char* pszNom,
                       const CXPorteurDescripteurs* pclAttributs) {
  const SCreation creation{vm, stType, pStockage, bConstruit, pszNom, pclAttributs};
  const uint16_t wCode = stType.wCodeNu();
  switch (wCode) {
    case zqSourceDeDonnées: {
      SValeurVM nom;
      SetValeurPsz(nom, pszNom);
      // A data source starts with its own name as its text. EcritStockage releases the handle it
      // finds in the storage, so that must already be null or valid, as the zeros of
      // bValeurInitiale make it.
      const int32_t nResultat = EcritStockage(pStockage, stType, nom, &vm, &vm.m_clErreur);
      nom.Libere(&vm);
      return nResultat < CR_MEMOIRE;
    }
    case zqDate:
    case zqHeure:
    case zqDateHeure:
      InitInstant(vm, wCode, pStockage);
      return true;
    case zqDescriptionFichier:
    case zqDescriptionRubrique:
    case zqDescriptionLiaison:
      return true;
    case zqInstance:
      return bCreeInstance(creation);
    case kInstanceDynamique:
    case kInstanceQuelconque:
      if (creation.bAttribut(kSansPropriete)) AjouteDrapeau(pStockage, STStockageInstance::SI_SANS_PROPRIETE);
      return true;
    case zqTypeAvancé:
      // Without construction the owner is not called and the storage keeps its starting state.
      return !bConstruit || creation.bCree();
    case zqTableau:
    case zqVariableComposée:
    case zqStructure:
    case zqReferenceProcedure:
    case zqConnexion:
    case zqConteneur:
      return creation.bCree();
    default:
      // For the remaining types an owner is optional, so plain scalars pass through unchanged.
      return creation.bCree(true);
  }
}

bool bInitTableauStockage(CVM& vm, const STypeVM& stType, void* pStockage, uint32_t nNombre, bool bZeros,
                          const char* pszNom, const CXPorteurDescripteurs* pclAttributs) {
  const uint32_t nTaille = stType.nGetTaille();
  const uint16_t wCode = stType.wCodeNu();
  auto* pElement = static_cast<uint8_t*>(pStockage);
  if (bZeros) memset(pElement, 0, nTaille * nNombre);
  // Types that need no initialisation keep the zeros, or what the storage already held if bZeros
  // is false.
  if (!nNombre || !(ProprietesType(wCode).nStockage & BS_INITIALISATION)) return true;
  const bool bInstant = wCode == zqDate || wCode == zqHeure || wCode == zqDateHeure;
  for (uint32_t i = 0; i < nNombre; ++i, pElement += nTaille) {
    // Only the first element reads the default or the clock. Asking the clock for each one could
    // give different times within one array.
    if (bInstant && i) {
      memcpy(pElement, pStockage, nTaille);  // all have the same one
    } else if (!bValeurInitiale(vm, stType, pElement) ||
               !bInitVariableType(vm, stType, pElement, true, pszNom, pclAttributs)) {
      // Stops at the first failure: if element 2 of 5 fails, 0 and 1 stay initialised, and 3 and 4
      // are not reached.
      return false;
    }
  }
  return true;
}
