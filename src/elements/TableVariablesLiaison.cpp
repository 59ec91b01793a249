// How the variables of a call get their first values.

#include <cstring>

#include "elements/CelluleLocale.h"
#include "elements/TableVariables.h"
#include "elements/TableVariablesTypes.h"
#include "elements/Variable.h"
#include "foundation/errors/texts/NomsTypes.h"
#include "interpreter/VM.h"
#include "project/code/ModuleCode.h"
#include "values/storage/Stockage.h"
#include "values/storage/VieStockage.h"

namespace {

/// Scalars that lie in a storage of 4 or 8 bytes as they lie in a cell.
bool bDirect(uint16_t wType) {
  constexpr uint32_t kDirects = 1 << zqBooléen | 1 << zqEntierSansSigne_4 | 1 << zqEntier_4 |
                                1 << zqEntier_8 | 1 << zqRéel_8 | 1 << zqEntierSystème;
  // The range test comes first because a shift by 32 or more is undefined.
  return wType < 32 && kDirects >> wType & 1;
}

/// Values that are zeros at first.
bool bSimple(const STDescripteurVariable& st) {
  // Other types go through bLieTypee, which makes a variable object at once.
  return st.wType < zqVariant && !(st.nDrapeaux & DD_A_INITIALISER);
}

// Only for types that bDirect accepts: any size other than 8 is copied as 4 bytes.
void CopieScalaire(void* pStockage, const SValeurVM& valeur, uint32_t nOctets) {
  if (nOctets == 8) {
    *static_cast<uint64_t*>(pStockage) = valeur.Contenu<uint64_t>();
  } else {
    *static_cast<uint32_t*>(pStockage) = valeur.Contenu<uint32_t>();
  }
}

/// Into a storage that holds nothing.
bool bRangeSimple(void* pStockage, const STypeVM& stType, SValeurVM& valeur, CVM& vm) {
  const uint16_t wCode = valeur.stType.wCode;
  const bool bChaine = wCode == zqChaîne || wCode == zqChaîneUnicode || wCode == zqBuffer;
  // A text of exactly the wanted type moves instead of being copied. The cell is then emptied, so
  // that the text has a single owner.
  if (bChaine && wCode == stType.wCode && !stType.nDescription && valeur.nLiberation) {
    *static_cast<void**>(pStockage) = valeur.pContenu();
    valeur.SetScalaire(zqInconnu, 0);
    return true;
  }
  // A null leaves the zeros in place and counts as success.
  return valeur.stType.bNul() || (bCompatibiliteValeur(valeur, stType, nullptr, &vm.m_clErreur) &&
                                  EcritStockage(pStockage, stType, valeur, &vm, &vm.m_clErreur) < CR_MEMOIRE);
}

/// Copies of arrays would not be what the caller expects back.
bool bRefuseTableau(CElement& element, CVM& vm) {
  STypeVM stType;
  element.GetDescriptionType(&stType);
  CXSz szType;
  NomTypeMessage(szType, stType);
  stType.Vide();
  vm.m_clErreur.SetErreur(1084, szType.psz());
  return false;
}

bool bMemoireCourte(CVM& vm) {
  vm.m_clErreur.SetErreur(1063);
  return false;
}

/// Where the value goes: content of its own, or shared with the caller.
bool bRange(CVariable& variable, SValeurVM& valeur, CVM& vm, bool bCopie) {
  const uint16_t wCode = variable.wGetTypeValeur();
  int32_t bRange;
  // A copied array gets content of its own. Without a copy an associative array is bound by
  // reference, and the rest is left to bSetValeur.
  if (bCopie && (wCode == kTableauDynamique || wCode == zqTableauAssociatif)) {
    bRange = variable.bSetValeurCopie(&valeur, &vm, &vm.m_clErreur);
  } else if (wCode == zqTableauAssociatif) {
    bRange = variable.bSetValeurReference(&valeur, &vm, &vm.m_clErreur);
  } else {
    bRange = variable.bSetValeur(&valeur, &vm, &vm.m_clErreur, 0);
  }
  // A value that was stored with no more than a warning counts as bound.
  return bRange || vm.m_clErreur.m_nNiveau == NE_AVERTISSEMENT;
}

}  // namespace

// Works in three steps: turn the argument into a plain value, or bind the caller's own element and
// stop there; give the slot storage and a value according to the declared type; note the cell that
// gets the result back. Expects a slot that is still zeroed, since an absent argument relies on
// those zeros.
bool CTableVariables::bLieVariable(uint32_t nPlace, SValeurVM* pclArgument, CVM& vm, uint32_t nModeLiaison) {
  const STDescripteurVariable& st = stDescripteur(nPlace);
  SPlace& stPlace = m_tabPlaces[nPlace];
  const bool bReference = st.nDrapeaux & DD_PAR_REFERENCE;
  bool bCopie = !bReference, bStricte = false;
  SValeurVM* pclDesignee = nullptr;
  if (pclArgument) {
    stPlace.nDrapeaux = DV_ARGUMENT;
    if (pclArgument->stType.wCodeNu() == zqReferenceElement) {
      auto& element = *static_cast<CElement*>(pclArgument->pContenu());
      if (bReference && nModeLiaison) {
        // An untyped parameter takes any element as it is; a typed one only when the types agree.
        const AccordReference eAccord = st.wType == kObjetVariant
                                            ? AccordReference::Element
                                            : nCompatibiliteReference(element, st.stType, vm);
        if (eAccord == AccordReference::Refuse) return false;
        if (eAccord == AccordReference::Element) {
          LieElement(stPlace, st, *pclArgument);
          return true;
        }
        // Neither refused nor usable as the element itself: the parameter works on a copy of the
        // value.
        bCopie = true;
      } else if (bReference) {
        if (element.wGetTypeValeur() == zqTableau) return bRefuseTableau(element, vm);
        bStricte = true;
      }
      // From here on the cell holds a value like any other argument.
      if (!pclArgument->bLitElement(&vm, &vm.m_clErreur)) return false;
    } else if (pclArgument->stType.wCode == zqAdresseCellule) {
      // Must be read before Copie overwrites the cell that holds the address.
      pclDesignee = pclArgument->Contenu<SValeurVM*>();
      SValeurVM::Copie(*pclDesignee, *pclArgument);
    }
  }

  if (st.wType == kObjetVariant) {
    // Without an argument an untyped slot stays unbound, and pclLocale answers null until
    // bAffecteLocale brings a value.
    if (pclArgument && !bLieGenerique(nPlace, *pclArgument, vm, bCopie)) return false;
  } else {
    // A placed variable has its offset from the descriptor: nPlace 8 means 8 bytes behind the last
    // slot. The others draw from the tail.
    const bool bPlacee = !(st.nDrapeaux & (DD_SANS_PLACE | DD_PAR_REFERENCE));
    stPlace.pStockage = bPlacee ? pDonnees() + st.nPlace : pAlloueDonnees(st.nTaille);
    if (!(bSimple(st) ? bLieSimple(stPlace, st, pclArgument, vm)
                      : bLieTypee(nPlace, pclArgument, vm, bCopie, bStricte))) {
      return false;
    }
  }
  if (pclDesignee) {
    // It gets the value back when the call has ended, and counts as empty until then.
    CElement* const pclElement = pclLocale(nPlace);
    if (!pclElement) return bMemoireCourte(vm);
    // The cast holds because only zqReferenceElement arguments bring in a foreign element, and
    // those took the other branch.
    static_cast<CVariable*>(pclElement)->m_pclCelluleRetour = pclDesignee;
    // Done last, so a binding that failed above leaves the caller's cell with its value.
    pclDesignee->Libere(&vm);
  }
  // Globals get their variable now, since other threads use them and pclLocale would otherwise
  // make it on first access.
  return !m_pclModule || !stPlace.pStockage || pclLocale(nPlace);
}

/// The caller's own element; its reference passes to the table.
void CTableVariables::LieElement(SPlace& stPlace, const STDescripteurVariable& st, SValeurVM& reference) {
  stPlace.pclElement = static_cast<CElement*>(reference.pContenu());
  // The reference now belongs to the slot, so the cell must not release it too.
  reference.SetScalaire(zqInconnu, 0);
  // What the compiler takes for a plain variable may be none.
  stPlace.pStockage = stPlace.pclElement->pGetStockage();
  // Locale() follows pStockage without a test, so an element without storage gets zeros to point
  // at.
  if (!stPlace.pStockage) stPlace.pStockage = pAlloueDonnees(st.nTaille);
}

bool CTableVariables::bLieSimple(SPlace& stPlace, const STDescripteurVariable& st, SValeurVM* pclArgument,
                                 CVM& vm) {
  if (bDirect(st.wType)) stPlace.nTypeDirect = st.wType;
  if (!st.stType.nDescription) stPlace.nTypeEnPlace = st.wType;
  stPlace.nDrapeaux |= DV_INITIALISEE;
  // No variable is made here, so the slot itself has to remember that its value needs releasing.
  if (st.nDrapeaux & DD_CONTENU) stPlace.nDrapeaux |= kContenu;
  if (!pclArgument) return true;
  // Only the very same type is copied bit by bit; a zqEntier_4 for a zqRéel_8 parameter goes
  // through the conversion below.
  if (stPlace.nTypeDirect && pclArgument->stType.wCode == st.wType) {
    CopieScalaire(stPlace.pStockage, *pclArgument, st.nTaille);
    return true;
  }
  return bRangeSimple(stPlace.pStockage, st.stType, *pclArgument, vm);
}

/// Types that need more than zeros, and those that only their owners know.
bool CTableVariables::bLieTypee(uint32_t nPlace, SValeurVM* pclArgument, CVM& vm, bool bCopie,
                                bool bStricte) {
  const STDescripteurVariable& st = stDescripteur(nPlace);
  void* const pStockage = m_tabPlaces[nPlace].pStockage;
  // Made before the value, so that whatever a later step leaves in the storage is released through
  // the variable.
  CVariable* const pclVariable = pclNouvelleVariable(nPlace, st.stType);
  if (!pclVariable) return bMemoireCourte(vm);
  if (st.nDrapeaux & DD_A_INITIALISER && !bValeurInitiale(vm, st.stType, pStockage)) return false;
  // An absent or null argument leaves the initial value.
  if (!pclArgument || pclArgument->stType.bNul()) return true;
  // bCopie goes in by address, so bRange follows whatever the check leaves in it. A strict binding
  // passes null instead.
  return bCompatibiliteValeur(*pclArgument, st.stType, bStricte ? nullptr : &bCopie, &vm.m_clErreur) &&
         bInitialiseVariable(*pclVariable, vm, false, false) &&
         bRange(*pclVariable, *pclArgument, vm, bCopie);
}

/// A variable that has the type of its value.
bool CTableVariables::bLieGenerique(uint32_t nPlace, SValeurVM& valeur, CVM& vm, bool bCopie) {
  SPlace& stPlace = m_tabPlaces[nPlace];
  STypeVM stType = valeur.stType;
  const bool bNul = stType.bNul();
  if (bNul) {
    // A null says nothing about a type, so the variable becomes a zqVariant.
    stType = {zqVariant};
  } else if (stType.wCode == zqVariantAlloue) {
    vm.m_clErreur.SetErreur(1001);
    vm.m_clErreur.AjouteInfoDevTexte("CTableVariables::bLieGenerique, VARIANT");
    return false;
  } else if (stType.wCode == zqTypeAvancé && !bCopie) {
    stType.wCode = kObjetDynamique;
  }
  // The size follows the value. Each extra argument brought 20 bytes for this; a larger value may
  // get a heap block.
  stPlace.pStockage = pAlloueDonnees(stType.nGetTaille());
  CVariable* const pclVariable = pclNouvelleVariable(nPlace, stType);
  if (!pclVariable) return bMemoireCourte(vm);
  return bValeurInitiale(vm, stType, stPlace.pStockage) &&
         bInitialiseVariable(*pclVariable, vm, false, false) &&
         (bNul || bRange(*pclVariable, valeur, vm, bCopie));
}

/// Null when memory is short.
CVariable* CTableVariables::pclNouvelleVariable(uint32_t nPlace, const STypeVM& stType) const {
  SPlace& stPlace = m_tabPlaces[nPlace];
  const STDescripteurVariable& st = stDescripteur(nPlace);
  // Also catches a failed pAlloueDonnees, whose result the callers store without a test.
  if (!stPlace.pStockage) return nullptr;
  CVariable* const pclVariable = pclCreeVariable(stType, st.pclAttributs.get(), nullptr, stPlace.pStockage);
  if (!pclVariable) return nullptr;
  pclVariable->m_pszNom = st.pszNom;
  pclVariable->m_pstDescripteur = &st;
  // These two bits concern only the slot; the variable gets the rest.
  pclVariable->m_nDrapeaux = stPlace.nDrapeaux & ~(kPropre | kContenu);
  stPlace.pclElement = pclVariable;
  // From now on the value goes through the variable: LibereLocales looks at the element before
  // kContenu, so nothing is released twice.
  stPlace.nDrapeaux |= kPropre;
  return pclVariable;
}

CElement* CTableVariables::pclFaitVariable(uint32_t nPlace) const {
  // A value without an element comes from bLieSimple, directly or through bCopieDisposition, so
  // the declared type is the real one.
  return pclNouvelleVariable(nPlace, stDescripteur(nPlace).stType);
}

bool CTableVariables::bAffecteLocale(uint32_t nPlace, SValeurVM& valeur, CVM& vm) {
  SPlace& stPlace = m_tabPlaces[nPlace];
  stPlace.nDrapeaux |= DV_DEFAUT;
  // The first value decides the type: a zqEntier_4 makes a variable of that type, and later values
  // go to that variable.
  if (!stPlace.pStockage && !stPlace.pclElement) return bLieGenerique(nPlace, valeur, vm, false);
  // Only while no element exists; after that the element takes the value itself.
  if (!stPlace.pclElement && stPlace.nTypeDirect && valeur.stType.wCode == stPlace.nTypeDirect) {
    CopieScalaire(stPlace.pStockage, valeur, stDescripteur(nPlace).nTaille);
    return true;
  }
  CElement* const pclElement = pclLocale(nPlace);
  if (!pclElement) return bMemoireCourte(vm);
  pclElement->SetLocale();
  return pclElement->bSetValeur(&valeur, &vm, &vm.m_clErreur, 0);
}
