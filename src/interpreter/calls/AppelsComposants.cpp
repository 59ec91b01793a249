// Calls of the functions that components offer, the engine's own among them.

#include <optional>

#include "builtins/Appel.h"
#include "builtins/ChoixSyntaxe.h"
#include "builtins/FonctionComposant.h"
#include "builtins/tables/Tables.h"
#include "elements/Element.h"
#include "foundation/ModePlateforme.h"
#include "foundation/Partage.h"
#include "foundation/strings/Chaine.h"
#include "host/Application.h"
#include "host/run/FinProgramme.h"
#include "host/modules/Composants.h"
#include "host/modules/GestionnaireModules.h"
#include "interpreter/Diagnostics.h"
#include "interpreter/VM.h"
#include "interpreter/calls/AppelFonction.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "interpreter/threads/VerrouThread.h"
#include "values/access/Lectures.h"
#include "values/conversion/ArgumentsExternes.h"

namespace {

// As a syntax number it asks bChoisitSyntaxe to pick one from the arguments.
constexpr uint32_t kChoisit = 255;
// Component numbers whose missing module has an error of its own.
constexpr uint32_t kFenetres = 1, kPages = 31;
constexpr int32_t kTrace = 12;  // function 12 of the engine throws the program's own exceptions

// What follows a run: the call fails, is done, is done with the machine told to stop, is run
// again, or is looked up anew and then run again.
enum Statut { kEchec, kFait, kFini, kRappelle, kRechargeEtRappelle };

/// Levels of a component's error that ask for something.
enum NiveauComposant : int32_t {
  kNiveauNotice = 0x10001,  // the first of four
  kNiveauNoticeAudit = 0x20001,
  kNiveauRappelle = 0x40000001,
  kNiveauAbandon = 0x40000003,
  kNiveauFin = 0x40000004,
  kNiveauRelance = 0x40000008,
};

/// The components of the machine's thread; null: it has none.
CTableComposants* pclGetComposants(const CVM& vm) {
  return vm.m_pclThread ? static_cast<CTableComposants*>(vm.m_pclThread->pclGetComposants()) : nullptr;
}

/// Programs see which kind of module is missing.
void TraduitErreurChargement(CXError& erreur, uint32_t nComposant) {
  if (erreur.m_nErreur != 3005) return;
  if (nComposant == kPages) erreur.SetErreur(5009);
  if (nComposant == kFenetres) erreur.SetErreur(5002);
}

// Fills in the component and the function from the two numbers in st. Used before the first run
// and again when a function answers with other numbers. Without a component table the error is
// 3005, which goes through the same translation as a failed load.
bool bTrouveFonction(CVM& vm, CAppelFonction& st) {
  CTableComposants* const pclComposants = pclGetComposants(vm);
  const void* pFonction = nullptr;
  if (!pclComposants) {
    vm.m_clErreur.SetErreur(3005, st.nComposant);
  } else if (pclComposants->bAppelleFonction(st.nComposant, st.nFonction, &st.piComposant, &pFonction,
                                             &vm.m_clErreur)) {
    st.pstFonction = static_cast<const STFonctionComposant*>(pFonction);
    return true;
  }
  TraduitErreurChargement(vm.m_clErreur, st.nComposant);
  return false;
}

// Checks, in this order, that the syntax exists, that it has an entry point and that enough
// arguments were given. nAppelleSyntaxe relies on it: it indexes the table and calls the entry
// without looking again.
bool __bVerifieSyntaxe(CVM& vm, const CAppelFonction& st) {
  const STFonctionComposant& stFonction = *st.pstFonction;
  // The cast turns a negative number into a very large one, so one comparison covers both ends.
  if (static_cast<uint32_t>(st.nSyntaxe) >= stFonction.nSyntaxes) {
    const CModuleDeclare* const pclModule =
        gpclApplication->m_pclModules->pclGetModuleIndice(st.nComposant, 2, nullptr);
    vm.m_clErreur.SetErreur(3010, pclModule ? pclModule->fichier.c_str() : "");
    vm.m_clErreur.AjouteInfoDevTexte(
        "Appel d'une nouvelle syntaxe qui n'existe pas dans cette version du framework");
    return false;
  }
  const STSyntaxeFonction& stSyntaxe = stFonction.pstSyntaxes[st.nSyntaxe];
  // The function lists the syntax but offers no code for it.
  if (!stSyntaxe.pfnEntree) {
    vm.m_clErreur.SetErreur(5005, stFonction.pszNom(), gpclApplication->m_produitAffiche.c_str());
    return false;
  }
  // The function reads all that it declares.
  if ((stSyntaxe.nParametres & STSyntaxeFonction::SF_NOMBRE) <= static_cast<uint32_t>(st.nArguments))
    return true;
  vm.m_clErreur.SetErreur(1037, stFonction.pszNom());
  vm.m_clErreur.AjouteInfoDev("Fonction (%1!d!,%2!d!)", st.nComposant, st.nFonction);
  return false;
}

/// The object that a syntax works on: the first argument, or what is in it. Null: it holds none.
void* pclObjetArgument(const SValeurVM& argument) {
  // An element is asked for its object; a cell of the advanced type holds it directly.
  if (argument.stType.wCode == zqReferenceElement) return argument.Contenu<CElement*>()->pclGetObjet();
  return argument.stType.wCodeNu() == zqTypeAvancé ? argument.pContenu() : nullptr;
}

/// The arguments as the parameters of a syntax want them. False: the error is on the machine.
bool __bLieArguments(CVM& vm, const STSyntaxeFonction& stSyntaxe, uint32_t nArguments, void** ppArguments) {
  // Only declared parameters are bound; surplus arguments are ignored. There is no cell for the
  // number of arguments here: with two, the first is Cellule(2), the second Cellule(1) and the
  // result Cellule(3). Types start at index 1 of the signature, and the message counts arguments
  // from 1 too.
  const uint32_t nDeclares = stSyntaxe.nParametres & STSyntaxeFonction::SF_NOMBRE;
  for (uint32_t i = 0; i < nDeclares; ++i) {
    ppArguments[i] = pGetArgumentNatif(vm, vm.Cellule(nArguments - i), stSyntaxe.pnSignature[i + 1]);
    if (ppArguments[i]) continue;
    vm.m_clErreur.SetMessage(1190, i + 1);
    return false;
  }
  return true;
}

/// What the component has left. Its own error is cleared.
Statut __nTraiteErreurComposant(CVM& vm, CXError& erreur, const CAppelFonction& st) {
  if (erreur.m_nNiveau == NE_AUCUN) return kFait;
  // Copied and cleared before any branch, so that a repeated run starts without an error and the
  // next call does not take this one for its own.
  CXError cause;
  cause.Copie(erreur);
  erreur.Vide();
  SValeurVM& resultat = vm.Cellule(st.nArguments + 1);
  if (vm.m_pclThread) {
    // The thread is already on its way to a handler or ends with an untreated error; what the
    // component reports on top of that is dropped.
    const uint32_t nEtat = vm.m_pclThread->m_stArret.nEtat;
    if (nEtat == SFicheArret::kVersTraitement || nEtat == SFicheArret::kVersBloc ||
        nEtat == SFicheArret::kNonTraitee) {
      return kFait;
    }
  }

  switch (cause.m_nNiveau) {
    case NE_AVERTISSEMENT:
    case NE_ERREUR:
      if (cause.m_nNiveau == NE_ERREUR) {
        TraduitErreurChargement(cause, st.nComposant);
        // These four numbers are replaced by one error that names the function and the product.
        if (cause.m_nErreur == 5000 || cause.m_nErreur == 5001 || cause.m_nErreur == 5003 ||
            cause.m_nErreur == 5004) {
          cause.SetErreur(5005, st.pstFonction->pszNom(), gpclApplication->m_produitAffiche.c_str());
        }
      }
      cause.AjouteInfoDev("Fonction (%1!d!,%2!d!)", st.nComposant, st.nFonction);
      if (st.nComposant != 0 || st.nFonction != kTrace) {
        cause.SetFonction(st.pstFonction->pszNom(), st.nSyntaxe);
      }
      // A warning fails the call as well when the caller has asked to get errors back.
      if (cause.m_nNiveau == NE_ERREUR || st.nOptions & kRendErreurNonFatale) {
        vm.m_clErreur.Copie(cause);
        return kEchec;
      }
      // Without a frame there is nowhere to record a warning, so the call simply counts as done.
      if (!vm.m_stEtat.pclContexte) return kFait;
      vm.EnregistreErreurNonFatale(cause, 1);
      // A warning that is not held back is processed at once. The answer 1 asks for the function
      // to be run again, and the result of the first run is freed to make room for the new one.
      if (st.nOptions & kGardeErreurNonFatale || vm.__TraiteErreurNonFatale() != 1) return kFait;
      resultat.Libere(&vm);
      return kRappelle;
    case kNiveauNotice:
    case kNiveauNotice + 1:
    case kNiveauNotice + 2:
    case kNiveauNotice + 3:
    case kNiveauNoticeAudit:
      vm.DemandeDebogueurErreur(cause);
      return kFait;
    // The component itself asks to be called again with the same function and arguments.
    case kNiveauRappelle:
      resultat.Libere(&vm);
      return kRappelle;
    case kNiveauAbandon:
      vm.EleveEtatExecution(kAbandon);
      return kFini;
    case kNiveauFin:
    case kNiveauRelance:
      ArreteProgrammeAvecCode(vm, cause.m_nNiveau == kNiveauRelance, &cause);
      return kFini;
    // The function has put other numbers in its call record; nAppelleSyntaxe reads them there.
    case NE_REPRISE_APPEL:
      resultat.Libere(&vm);
      return kRechargeEtRappelle;
    default:
      return kFait;
  }
}

/// The buffers that arguments of a call need. Those of a call around it stay for that one.
class CTamponsAppel {
 public:
  // The list starts empty for this call, and the surrounding call's list is held here.
  explicit CTamponsAppel(CVM& vm) : m_vm(vm), m_pstAutour(std::exchange(vm.m_pstPorteurs, nullptr)) {}
  ~CTamponsAppel() {
    // Must come before the old list is put back, as the release works on whatever list the machine
    // holds.
    LiberePorteursTemporaires(m_vm);
    m_vm.m_pstPorteurs = m_pstAutour;
  }
  CTamponsAppel(const CTamponsAppel&) = delete;
  CTamponsAppel& operator=(const CTamponsAppel&) = delete;

 private:
  CVM& m_vm;
  SPorteurTemporaire* const m_pstAutour;
};

/// One run of a function: the component and the machine know of it until it ends, however it ends.
class CAppelEnCours {
 public:
  // Both the machine and the component keep a pointer to the current call. The former pointers are
  // saved, so nested calls unwind in order, and a non-null one from the component shows that it is
  // being called from within its own call.
  CAppelEnCours(CVM& vm, IComposantVM& composant, STInfoAppelFonction& st)
      : m_vm(vm),
        m_composant(composant),
        m_pstMachine(std::exchange(vm.m_pstAppel, &st)),
        m_pstComposant(composant.pSetContexteAppel(&st)) {}
  ~CAppelEnCours() {
    m_composant.pSetContexteAppel(m_pstComposant);
    m_vm.m_pstAppel = m_pstMachine;
  }
  bool bDansUnAutre() const { return m_pstComposant != nullptr; }  // call of the same component
  CAppelEnCours(const CAppelEnCours&) = delete;
  CAppelEnCours& operator=(const CAppelEnCours&) = delete;

 private:
  CVM& m_vm;
  IComposantVM& m_composant;
  STInfoAppelFonction* const m_pstMachine;
  STInfoAppelFonction* const m_pstComposant;
};

/// Held around functions that are not safe on several threads. The function may give it up itself.
class CVerrouAppel {
 public:
  CVerrouAppel(CVM& vm, const STFonctionComposant& stFonction) : m_vm(vm) {
    constexpr uint32_t kSureEnThreads = 0x10000;
    if (!gbMultithread || stFonction.nDrapeaux & kSureEnThreads) return;
    // The level before locking is the mark for the destructor. If it was 0 and the function has
    // given the lock up, it is 0 again and nothing is unlocked; if it is still above the mark,
    // this object unlocks.
    m_nNiveau = nNiveauAppelComposant(vm);
    m_bPris = bVerrouilleAppelComposant(vm);
    m_bRefuse = !m_bPris;
  }
  ~CVerrouAppel() {
    if (m_bPris && nNiveauAppelComposant(m_vm) > m_nNiveau) DeverrouilleAppelComposant(m_vm);
  }
  CVerrouAppel(const CVerrouAppel&) = delete;
  CVerrouAppel& operator=(const CVerrouAppel&) = delete;

  bool bRefuse() const { return m_bRefuse; }

 private:
  CVM& m_vm;
  uint32_t m_nNiveau = 0;
  bool m_bPris = false, m_bRefuse = false;
};

}  // namespace

// Gives the address that a parameter of the declared type expects. The low byte of nCode is the
// type, bit 0x4000 asks for an address: 0x404A is type 0x4A by address and yields the cell itself.
// Conversions happen in the stack cell, so the argument keeps its new type after the call.
void* pGetArgumentNatif(CVM& vm, SValeurVM& argument, uint32_t nCode) {
  constexpr uint32_t kParAdresse = 0x4000, kValeurQuelconque = 0x4A, kAdresseSimple = 0x61,
                     kTelleQuelle = 0x32;
  // Functions get the address of a pointer to text. For an argument without text they get the
  // address of these pointers, so they never read through a null one; being static, they outlast
  // the call.
  static const char* const kpszVide = "";
  static const char16_t* const kpwszVide = u"";
  const uint8_t nType = nCode & 0xFF;
  if (nCode & kParAdresse) {
    const bool bCellule = nType == kValeurQuelconque || nType == kAdresseSimple;
    return bCellule ? &argument : pGetAdresseArgument(vm, argument, nType);
  }
  if (bParametreTexteC(nType)) {
    if (!argument.bConvertit(zqChaîne, vm)) return nullptr;
    // Who takes the name of a procedure also takes a reference to one (pclGetProcedureValeur).
    if (argument.stType.wCodeNu() == zqReferenceProcedure) return argument.tabContenu + 4;
    return argument.pContenu() ? static_cast<void*>(&argument) : const_cast<const char**>(&kpszVide);
  }
  switch (nType) {
    case kTelleQuelle:
      return &argument;
    case zqTexteUnicode:
      if (!argument.bConvertit(zqChaîneUnicode, vm)) return nullptr;
      return argument.pContenu() ? static_cast<void*>(&argument) : const_cast<const char16_t**>(&kpwszVide);
    case zqVariant:
    case 0x49:
    case 0x5F: {
      // The converted value needs storage outside the cell. It joins the machine's list before the
      // conversion, so CTamponsAppel frees it even if the conversion fails.
      auto* const pst = new (std::nothrow) SPorteurTemporaire{vm.m_pstPorteurs, {}};
      if (!pst) {
        vm.m_clErreur.SetErreur(1063);
        return nullptr;
      }
      vm.m_pstPorteurs = pst;
      return bValeurVersDynamiqueDeref(argument, pst->porteur, &vm, &vm.m_clErreur) ? &pst->porteur : nullptr;
    }
    default:
      return argument.bConvertit(nType, vm) ? &argument : nullptr;
  }
}

// The string stays empty when the thread has no components.
CXSz CVM::szNomFonction(uint32_t nComposant, uint32_t nFonction) {
  CXSz szNom;
  if (CTableComposants* const pclComposants = pclGetComposants(*this)) {
    pclComposants->pszGetNomElement(nComposant, nFonction, szNom);
  }
  return szNom;
}

// Finds the function, settles the syntax, then sends the call through the chain of hooks at
// m_piAppel. The function comes first, since both choosing and checking a syntax need its table.
bool CVM::__bExecuteFonctionComposant(uint32_t nComposant, uint32_t nFonction, uint32_t nSyntaxe,
                                      uint32_t nArguments, uint32_t nOptions) {
  CAppelFonction st;
  st.m_bTrace = m_nDrapeauxTrace & 1;
  st.nComposant = nComposant;
  st.nFonction = nFonction;
  st.nArguments = nArguments;
  st.nOptions = nOptions;
  if (!bTrouveFonction(*this, st)) return false;
  if (nSyntaxe == kChoisit && !bChoisitSyntaxe(*st.pstFonction, nArguments, *this, &m_clErreur, nSyntaxe))
    return false;
  st.nSyntaxe = nSyntaxe;
  if (!__bVerifieSyntaxe(*this, st)) return false;
  if (!(st.pstFonction->pstSyntaxes[nSyntaxe].nParametres & STSyntaxeFonction::SF_OBJET)) {
    return m_piAppel->nAppelleSyntaxe(this, &st) < kAppelRefuse;
  }
  // The object is taken from the first argument, the deepest one; without arguments the pointer
  // stays null.
  if (nArguments) st.pclObjet = pclObjetArgument(Cellule(nArguments));
  return m_piAppel->nAppelleSyntaxeObjet(this, &st) < kAppelRefuse;
}

// Entry point for calls to components. With pclErreur, warnings too come back as a failure and the
// error is copied there; without it, the machine's own handling applies.
bool CVM::__bAppelleFonctionComposant(uint32_t nComposant, uint32_t nFonction, uint32_t nSyntaxe,
                                      uint32_t nArguments, uint32_t nOptions, CXError* pclErreur) {
  // A service without pages of its own answers for all that programs ask of them.
  if (nComposant == kPages && gnModePlateforme == kModeWeb && gpclApplication->m_stRequete.pfn) {
    char szVide[] = "";
    SetResultatNatif(nArguments, szVide, zqChaîneASCIIZ);
    return true;
  }
  if (gpiDiagnostics) gpiDiagnostics->AjouteCrochets(*this);
  // The flag follows pclErreur alone: a value passed in by the caller is overwritten either way.
  nOptions = pclErreur ? nOptions | kRendErreurNonFatale : nOptions & ~kRendErreurNonFatale;
  if (__bExecuteFonctionComposant(nComposant, nFonction, nSyntaxe, nArguments, nOptions)) return true;
  // The machine's own error object may be the target, and then it already holds the error.
  if (pclErreur && pclErreur != &m_clErreur) pclErreur->Copie(m_clErreur);
  return false;
}

// Runs the function, and runs it again as long as the treatment of its error asks for that. Each
// turn builds a new call record and binds the arguments anew, since a function can change the
// record and the target may be another one.
uint32_t CVM::nAppelleSyntaxe(CVM*, CMaillonParcours* pclAppel) {
  auto& st = *static_cast<CAppelFonction*>(pclAppel);
  for (;;) {
    const STSyntaxeFonction& stSyntaxe = st.pstFonction->pstSyntaxes[st.nSyntaxe];
    STInfoAppelFonction stAppel;  // only as many arguments as there are parameters are set
    stAppel.pclVM = this;
    stAppel.nComposant = st.nComposant;
    stAppel.nFonction = st.nFonction;
    stAppel.nSyntaxe = st.nSyntaxe;
    stAppel.nArguments = st.nArguments;
    // Declared inside the loop: the buffers of one turn are freed before the next begins, on each
    // way out.
    const CTamponsAppel tampons(*this);
    if (!__bLieArguments(*this, stSyntaxe, st.nArguments, stAppel.tabArguments)) {
      if (st.nComposant != 0 || st.nFonction != kTrace) {
        m_clErreur.SetFonction(st.pstFonction->pszNom(), st.nSyntaxe);
      }
      return kAppelRefuse;
    }
    // An older waiting number must not be mistaken for one that this function leaves.
    if (m_nEtat != kRepos) m_nErreurEnAttente = 0;
    auto& composant = *static_cast<IComposantVM*>(st.piComposant);
    std::optional<CXError> erreurAutour;  // of the call within which this one is made
    {
      const CVerrouAppel verrou(*this, *st.pstFonction);
      if (verrou.bRefuse()) {
        // Being refused the lock is not treated as a program error: pending requests are taken in,
        // and if none of them has changed the machine's state, it is stopped here.
        PrendDemandes();
        if (bMarche()) SetEtatExecution(kArret);
        m_clErreur.Vide();  // the stop is none
        return kAppelRefuse;
      }
      // Declared after the lock and so destroyed before it: the pointers to the call are put back
      // while the lock is still held.
      const CAppelEnCours appel(*this, composant, stAppel);
      // The component has one error object for all its calls. If it is called from within its own
      // call, the outer error is set aside, or it would be read below as the result of this run.
      if (appel.bDansUnAutre() && composant.pclGetErreur()->bErreur()) {
        erreurAutour.emplace().Transfere(*composant.pclGetErreur());
      }
      reinterpret_cast<EntreeFonction*>(stSyntaxe.pfnEntree)(stAppel, composant, stAppel.tabArguments);
    }
    // The block has ended, so the call is no longer registered and the lock taken here is given
    // back before the error is treated.
    const Statut eStatut = __nTraiteErreurComposant(*this, *composant.pclGetErreur(), st);
    // Put back only after the inner error was copied and cleared, so the outer call finds its
    // error again.
    if (erreurAutour) composant.pclGetErreur()->Transfere(*erreurAutour);
    switch (eStatut) {
      case kEchec:
        return kAppelRefuse;
      case kRappelle:
        continue;
      case kRechargeEtRappelle:  // with the numbers that the function has left
        st.nComposant = stAppel.nComposant;
        st.nFonction = stAppel.nFonction;
        // Syntax number and arguments stay the same, so they must be checked against the new
        // function before it is run.
        if (!bTrouveFonction(*this, st) || !__bVerifieSyntaxe(*this, st)) {
          return kAppelRefuse;
        }
        continue;
      case kFait:
        // Reported only for a call that is really over, with its result cell: not for repeats,
        // failures or a machine that was told to stop.
        if (gpiDiagnostics) {
          gpiDiagnostics->NotifieAppelFonction(*this, st.nComposant, st.nFonction,
                                               Cellule(st.nArguments + 1));
        }
        return 0;
      case kFini:
        return 0;
    }
  }
}
