/*
 * Carries the life of a variable, from creation over a caller's storage through initialising,
 * aliasing and resetting to release, and answers questions about its type, size, owner and
 * interfaces. Nearly everything rests on three shared fields: m_pStockage says where the value
 * lies, m_stType how to read it, and m_nDrapeaux whether it is initialised and whether the storage
 * is borrowed. A variable is made first, then given its value by bInitialiseVariable, and must
 * pass through Libere before it is destroyed if its value is to be given back.
 */
#include "elements/Variable.h"

#include "elements/Refus.h"
#include "elements/VariableNative.h"
#include "elements/variables/ContexteProprietaire.h"
#include "foundation/errors/texts/NomsTypes.h"
#include "foundation/strings/Sz.h"
#include "host/ServicesElements.h"
#include "interpreter/VM.h"
#include "platform/automation.h"
#include "values/ActionsTypes.h"
#include "values/DefinitionsTypes.h"
#include "values/conversion/Donnees.h"
#include "values/storage/Stockage.h"
#include "values/storage/VieStockage.h"

namespace {

// The include keeps only the type of each entry, so the position in Proprietes.def is the property
// number that wGetTypeValeur uses as index. Reordering the entries changes the type of properties.
constexpr uint16_t kTypesProprietes[] = {
#define PROPRIETE(pszFrancais, pszAnglais, wType, nMessage) wType,
#include "values/conversion/Proprietes.def"
#undef PROPRIETE
};

}  // namespace

CVariable::CVariable(void* pStockage, const STypeVM& stType, IContexteProprietaire* piProprietaire,
                     CXPorteurDescripteurs* pclAttributs)
    : m_pStockage(pStockage), m_pclAttributs(pclAttributs), m_piProprietaire(piProprietaire) {
  STypeVM::Copie(stType, m_stType);
}

// Gives back just the type description and a view that is still there. The variant and the return
// cell are dealt with in Libere alone.
CVariable::~CVariable() {
  m_stType.Vide();
  if (m_piVue) m_piVue->Release();
}

void CVariable::Detruit(uint32_t nDrapeaux) {
  DetruitObjet(this, nDrapeaux);
}

CVariable* pclCreeVariable(const STypeVM& stType, CXPorteurDescripteurs* pclAttributs,
                           IContexteProprietaire* piProprietaire, void* pStockage) {
  // Types whose values need a release get the general class, the others CVariableNative. Either
  // way the new variable does not count as initialised yet.
  if (ProprietesType(stType.wCode).bLiberation)
    return new (std::nothrow) CVariable(pStockage, stType, piProprietaire, pclAttributs);
  return new (std::nothrow) CVariableNative(pStockage, stType, piProprietaire, pclAttributs);
}

/// The alias owns nothing of what its source gives back when it is released.
template <class T>
CElement* CVariable::pclCreeAlias() {
  auto* const pclAlias = new (std::nothrow) T(m_pStockage, m_stType, m_piProprietaire, m_pclAttributs);
  if (!pclAlias) return nullptr;
  pclAlias->m_nPropriete = m_nPropriete;
  pclAlias->m_nIndice = m_nIndice;
  pclAlias->m_pszNom = m_pszNom;
  pclAlias->m_nLiaison = m_nLiaison;
  // The alias counts as initialised so that bInitialiseVariable does not build a second value over
  // the shared one, and as borrowing so that Libere leaves the storage alone. A source with
  // DV_ARGUMENT (8) gives 8 + 1 + 2 = 11.
  pclAlias->m_nDrapeaux = m_nDrapeaux | DV_INITIALISEE | DV_STOCKAGE_EMPRUNTE;
  pclAlias->m_pstDescripteur = m_pstDescripteur;
  return pclAlias;
}

CElement* CVariable::pclClone() {
  return pclCreeAlias<CVariable>();
}
CElement* CVariableNative::pclClone() {
  return pclCreeAlias<CVariableNative>();
}

int32_t bInitialiseVariable(CVariable& variable, CVM& vm, bool bConstruit, bool bRAZ) {
  if (variable.m_nDrapeaux & DV_INITIALISEE) {
    return bRAZ ? bVariableRAZ(variable, vm, &vm.m_clErreur, false) : 2;
  }
  if (!variable.m_pStockage) return Refuse(&vm.m_clErreur, 1149);
  if (!bInitVariableType(vm, variable.m_stType, variable.m_pStockage, bConstruit, variable.m_pszNom,
                         variable.m_pclAttributs))
    return 0;
  // Set only after success: a failed attempt can be repeated, and Libere will not tell
  // LibereStockage that a value exists.
  variable.m_nDrapeaux |= DV_INITIALISEE;
  return 1;
}

bool bVariableRAZ(CVariable& variable, CVM& vm, CXError* pclErreur, bool bObjets) {
  const STypeVM& stType = variable.m_stType;
  void* const pStockage = variable.m_pStockage;
  const uint16_t wCode = variable.wGetTypeValeur();
  if (!pStockage) return Refuse(pclErreur, 1149);
  // Types held through a handle are reset by assigning an empty value with GA_INITIALE instead of
  // freeing the storage. An array without a handle is already in its initial state.
  if (wCode == zqTableauAssociatif || wCode == kTableauDynamique || (wCode == zqTypeAvancé && bObjets)) {
    if (wCode != zqTypeAvancé && !LitDonnee<void*>(pStockage)) return true;
    return bAffecteObjet({pStockage, stType, SValeurVM(), GA_INITIALE, variable.m_pszNom, &vm, pclErreur});
  }
  // The old value goes first, since bValeurInitiale then writes over the same bytes and would lose
  // what they refer to. The flag tells LibereStockage whether there was a value at all.
  LibereStockage(&vm, stType, pStockage, variable.m_nDrapeaux & DV_INITIALISEE);
  return bValeurInitiale(vm, stType, pStockage) &&
         bInitVariableType(vm, stType, pStockage, false, variable.m_pszNom, variable.m_pclAttributs);
}

// The order matters: the variant and the return cell still need the value, so the storage is
// detached last. Each pointer is set to null before its object is released, so a nested or
// repeated call finds nothing to release twice.
void CVariable::Libere(CVM* pclVM) {
  if (IExtremiteLiaison* const piVue = std::exchange(m_piVue, nullptr)) {
    // Others may hold references from piGetVue and keep the view alive after Release, so its
    // bindings are cut explicitly.
    piVue->VideLiaisons();
    piVue->Release();
  }
  if (platform::Variant* const pstVariant = std::exchange(m_pstVariant, nullptr)) {
    if (gpfnRendVariant) gpfnRendVariant(*pstVariant, m_pStockage, m_stType, pclVM);
    platform::clear(*pstVariant);
    free(pstVariant);
  }
  if (SValeurVM* const pclCellule = std::exchange(m_pclCelluleRetour, nullptr)) {
    // The result is ignored: a failed read must not stop the release.
    bGetValeur(pclCellule, pclVM, pclVM ? &pclVM->m_clErreur : nullptr);
  }
  if (m_piVariable) DetacheElement(std::exchange(m_piVariable, nullptr));
  // Program code that runs during the release meets a variable without value.
  void* const pStockage = std::exchange(m_pStockage, nullptr);
  // Read before the flag is cleared, because LibereStockage still has to know whether the storage
  // held a value.
  const bool bInitialisee = m_nDrapeaux & DV_INITIALISEE;
  m_nDrapeaux &= ~DV_INITIALISEE;
  if (pStockage && !(m_nDrapeaux & DV_STOCKAGE_EMPRUNTE))
    LibereStockage(pclVM, m_stType, pStockage, bInitialisee);
}

uint16_t CVariable::wGetTypeValeur() {
  if (m_nPropriete == -1) [[likely]]
    return m_stType.wCodeNu();
  // The cast sends negative numbers out of range too: -2 becomes 4294967294 and gives type 0.
  return static_cast<uint32_t>(m_nPropriete) < std::size(kTypesProprietes) ? kTypesProprietes[m_nPropriete]
                                                                           : 0;
}

// Describes the variable itself even while a property number is set, unlike wGetTypeValeur, and
// returns the code as stored rather than through wCodeNu.
uint16_t CVariable::GetDescriptionType(STypeVM* pstType) {
  STypeVM::Copie(m_stType, *pstType);
  return pstType->wCode;
}

void CVariable::GetNomType(CXSz* pszNom, CVM*, CXError*) {
  NomTypeMessage(*pszNom, m_stType, m_pStockage);
}

void CVariable::AjouteDescriptionType(SDefinition* pstDefinition) {
  *pstDefinition = GetDescriptionTypeValeur(m_stType, m_pStockage);
}

uint32_t CVariable::nGetTailleValeur() {
  const uint16_t wCode = m_stType.wCodeNu();
  switch (wCode) {
    case zqChaînePascal:
      return m_stType.nDescription;
    case zqChaîneASCIIZ:
      // Leaves out the terminating zero: a description of 21 gives 20. The test for 0 keeps the
      // unsigned subtraction from wrapping to 4294967295.
      return m_stType.nDescription ? m_stType.nDescription - 1 : 0;
    case zqTableau:
    case kTableauDynamique:
    case zqInstance:
    case kInstanceDynamique:
    case kInstanceQuelconque:
    case zqTypeAvancé:
    case kObjetDynamique: {
      const auto pfnTaille = ActionsType(wCode).pfnTaille;
      return pfnTaille && m_pStockage ? pfnTaille(m_pStockage, m_stType) : 0;
    }
    default:
      return m_stType.nGetTaille();
  }
}

int32_t CVariable::nGetFamillePropriete() {
  switch (m_stType.wCodeNu()) {
    case zqSourceDeDonnées:
    case zqDescriptionFichier:
    case zqDescriptionRubrique:
    case zqDescriptionLiaison:
    case zqConnexion:
      return 1;
    default:
      return 2;
  }
}

int32_t CVariable::bSetNumeroPropriete(int32_t nPropriete, CXError* pclErreur) {
  // A number can be set only while none is: ResetNumeroPropriete must come between two properties.
  if (m_nPropriete != -1) return Refuse(pclErreur, 1096);
  m_nPropriete = nPropriete;
  return 1;
}

void CVariable::AjouteNomComplet(CXSz* pszNom) {
  if (m_piProprietaire) {
    m_piProprietaire->CopieNom(pszNom);
    pszNom->Ajoute(".");
  }
  pszNom->Ajoute(m_pszNom);
}

uint32_t CVariable::nGetIdentiteProprietaire() {
  // The identity is the address of the owner's name, not its text, so it holds only while the
  // owner returns the same pointer.
  return m_piProprietaire ? reinterpret_cast<uintptr_t>(m_piProprietaire->pszGetNomComplet()) : 0;
}
uint32_t CVariable::nGetInfoProprietaire() {
  return m_piProprietaire ? m_piProprietaire->nGetGenre() : 0;
}
CVM* CVariable::pclGetVM() {
  return m_piProprietaire ? m_piProprietaire->m_pclVM : gpclVMPrincipale;
}

// The description of a fixed array is an array itself.
CTableau* CVariable::pclGetTableau() {
  switch (m_stType.wCodeNu()) {
    case zqTableau:
      return m_stType.pDescription<CTableau>();
    case kTableauDynamique:
      // A dynamic array is reached through the pointer in the storage, so the answer is null
      // without storage or before an array exists.
      return static_cast<CTableau*>(pHandle());
    default:
      return nullptr;
  }
}
CTableauAssociatif* CVariable::pclGetTableauAssociatif() {
  return m_stType.wCodeNu() == zqTableauAssociatif ? static_cast<CTableauAssociatif*>(pHandle()) : nullptr;
}
CConteneur* CVariable::pclGetConteneur() {
  return m_stType.wCodeNu() == zqConteneur ? static_cast<CConteneur*>(pHandle()) : nullptr;
}

void* CVariable::pclGetAutomation() {
  SValeurVM valeur;  // whose reference goes to the caller
  // A failed read is not reported, since no error object is passed; the caller just gets null.
  const bool bLue = (m_stType.wCode & 0xFF) == zqAutomation && m_pStockage &&
                    LitStockage(m_pStockage, m_stType, valeur, nullptr);
  return bLue ? valeur.pContenu() : nullptr;
}
void* CVariable::pclGetObjet() {
  return (wGetTypeValeur() & 0xFF) == zqTypeAvancé ? pHandle() : nullptr;
}

void* CVariable::piGetInterface(CVM* pclVM, CXError* pclErreur) {
  SValeurVM valeur;
  if (!m_pStockage || !LitStockage(m_pStockage, m_stType, valeur, pclErreur)) return nullptr;
  const auto pfnInterface = ActionsType(valeur.stType.wCode).pfnInterface;
  void* const piInterface =
      pfnInterface && valeur.pContenu() ? pfnInterface(valeur, false, pclVM, pclErreur) : nullptr;
  valeur.Libere(pclVM);
  // Where the type has an interface function its answer is final, null included. Only types
  // without one are represented by the variable itself, with a reference for the caller.
  if (pfnInterface) return piInterface;
  AddRef();
  // The cast is needed before the pointer becomes void*: with several bases, IObjetVariable lies
  // at another address than the start of the variable.
  return static_cast<IObjetVariable*>(this);
}

// Does not look at the type: callers must first make sure that the storage holds a pointer.
void* CVariable::pHandle() const {
  return m_pStockage ? LitDonnee<void*>(m_pStockage) : nullptr;
}

IExtremiteLiaison* CVariable::piGetVue() {
  // The variable keeps the reference from the creation until Libere or the destructor; each caller
  // gets one of its own to release.
  if (!m_piVue && gpiFabriqueElement) m_piVue = gpiFabriqueElement->piCreeExtremite(this);
  if (m_piVue) m_piVue->AddRef();
  return m_piVue;
}

int32_t CVariable::nAppelleFacade(uint32_t) {
  IExtremiteLiaison* const piVue = piGetVue();
  return piVue ? reinterpret_cast<intptr_t>(piVue->pclGetObjetLiaison()) : 0;
}

CElement* CVariable::pclGetVariable() {
  AddRef();
  return this;
}
