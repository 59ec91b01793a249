// Code that is started from outside: by key, by native code, for a declared handler.

#include "composites/ReferenceObjet.h"
#include "foundation/records/ObjetEnregistre.h"
#include "host/Timers.h"
#include "interpreter/Diagnostics.h"
#include "interpreter/EntreeVM.h"
#include "interpreter/calls/AppelsAutomatiques.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "project/code/ContexteExecution.h"
#include "project/contexts/ContexteVM.h"
#include "values/access/PileValeurs.h"

namespace {

// nExecuteCle passes these values through the same integer as some ReponseCode values, so callers
// can receive either.
enum ReponseExecution : int32_t { kExecute, kPasExecute, kErreurLevee };

constexpr uint32_t kMalgreDebogueur = 2;  // run flag: also while the debugger is busy

bool bGenreProcessus(const SCleCode& stCle) {
  return stCle.nGenre() >= 23 && stCle.nGenre() <= 26;
}

IDialogueDBG* piDialogue(const CVM& vm) {
  return gpiDiagnostics ? gpiDiagnostics->pclGetDialogueDBG(vm) : nullptr;
}

/// While its code runs, a provider works with the searches of the frame.
class RecherchesContexte {
 public:
  RecherchesContexte(IFournisseurTraitements* piFournisseur, CContexteExecution& contexte)
      : m_piFournisseur(piFournisseur),
        m_pstAvant(piFournisseur ? piFournisseur->pstEchangeRecherches(&contexte.Recherches()) : nullptr) {}
  ~RecherchesContexte() {
    // Runs on exceptions too. It does not touch the frame, which __SortContexte may have released
    // by then.
    if (m_piFournisseur) m_piFournisseur->pstEchangeRecherches(m_pstAvant);
  }
  RecherchesContexte(const RecherchesContexte&) = delete;
  RecherchesContexte& operator=(const RecherchesContexte&) = delete;

 private:
  IFournisseurTraitements* const m_piFournisseur;
  STCacheRecent* const m_pstAvant;
};

/// Pushes an argument as it lies on the machine stack; answers where the next one lies.
const uint8_t* pEmpileArgumentNatif(CVM& vm, uint16_t wType, const uint8_t* p) {
  // Copies bytes, so the address need not suit the type, then moves on by the size rounded up to
  // 4: one or two bytes take 4, eight bytes take 8.
  const auto Lit = [&p]<class T>(T valeur) {
    std::memcpy(&valeur, p, sizeof valeur);
    p += (sizeof valeur + 3) & ~3u;
    return valeur;
  };
  switch (wType & kMasqueType) {
    case zqBooléen:
    case zqEntierSansSigne_4:
    case zqEntierSystème:
      vm.EmpileScalaire(wType & kMasqueType, Lit(uint32_t{}));
      break;
    case zqEntierSansSigne_1:
      vm.EmpileScalaire(zqEntierSansSigne_1, uint32_t{Lit(uint8_t{})});
      break;
    case zqEntierSansSigne_2:
      vm.EmpileScalaire(zqEntierSansSigne_2, uint32_t{Lit(uint16_t{})});
      break;
    case zqEntier_1:
      // Widened with its sign: the byte 0xFF is pushed as -1, while zqEntierSansSigne_1 above
      // makes it 255.
      vm.EmpileScalaire(zqEntier_1, int32_t{Lit(int8_t{})});
      break;
    case zqEntier_2:
      vm.EmpileScalaire(zqEntier_2, int32_t{Lit(int16_t{})});
      break;
    case zqEntierSansSigne_8:
    case zqEntier_8:
      vm.EmpileScalaire(wType & kMasqueType, Lit(uint64_t{}));
      break;
    case zqRéel_4:
      // Pushed as an 8-byte real, though it takes up 4 bytes among the arguments.
      vm.EmpileScalaire(zqRéel_8, double{Lit(float{})});
      break;
    case zqRéel_8:
      vm.EmpileScalaire(zqRéel_8, Lit(double{}));
      break;
    case zqCaractère:
      vm.EmpileScalaire(zqCaractère, uint32_t{Lit(uint8_t{})});
      break;
    case zqChaîne:
      EmpileChaineSz(vm, Lit(static_cast<const char*>(nullptr)));
      break;
    default:
      // Any other type is read as one 4-byte integer.
      vm.EmpileScalaire(zqEntier_4, Lit(uint32_t{}));
  }
  return p;
}

}  // namespace

// Pops the arguments on every path, including when the run is refused, so the caller must not pop
// them again.
int32_t CVM::__nExecuteCode(const SOptionsAppel& stOptions, const SCleCode& stCle,
                            CInstanceClasse* pclInstance, void* pclObjet, void* pclArgument1,
                            void* pclArgument2, uint32_t nArguments, uint32_t nDrapeaux) {
  PrendDemandes();
  IDialogueDBG* const piDebogueur = piDialogue(*this);
  if (m_bFermeture || !bMarche() || (m_pclThread && m_pclThread->m_nEtat == CContexteThreadExec::kAttend) ||
      (piDebogueur && !(nDrapeaux & kMalgreDebogueur) && piDebogueur->bOccupe())) {
    Depile(nArguments);
    return kPasExecute;
  }

  // Outlives the block below, whose own reference ends with the lock, because the pending handler
  // and the debugger call still use the machine.
  const ReferenceVM reference(*this);
  int32_t nReponse;
  {
    const EntreeVM entree(*this);
    // Marks the level, frame and depth to which PrendErreurLevee goes back if the run throws.
    const SPoint stPoint = stGetPoint();
    try {
      nReponse = nExecuteCle(stOptions, stCle, pclInstance, pclObjet, pclArgument1, pclArgument2, nArguments);
    } catch (...) {
      PrendErreurLevee(stPoint);
      nReponse = kErreurLevee;
    }
    Depile(nArguments);
  }

  // Done after this call has given up its lock: the handler may belong to another machine, and
  // bExecuteAttente takes the lock of the machine it runs on.
  if (!bExecuteTraitementEnAttente()) nReponse = kErreurLevee;
  // Asked for anew, since the connection may have changed while the code ran.
  if (IDialogueDBG* const piApres = piDialogue(*this)) piApres->FinCodeExterne();
  return nReponse;
}

bool CVM::bExecuteTraitementEnAttente() {
  const int32_t nEtat = m_nEtat;
  // States below 20 are left alone. From there on the machine goes back to kMarche, and for
  // kErreurModule and kErreurLien that is all.
  if (nEtat < kErreurAilleurs) return true;
  SetEtatExecution(kMarche);
  if (nEtat != kErreurAilleurs && nEtat != kExceptionAilleurs) return true;
  const bool bErreur = nEtat == kErreurAilleurs;
  // Clears the link as it reads it; null means that the handler is pending on this machine. In
  // state 21, for example, it comes from m_stException and __bExecuteFrameEnAttente runs.
  CVM* const pclAutre = std::exchange((bErreur ? m_stErreur : m_stException).pclVM, nullptr);
  CVM& vm = pclAutre ? *pclAutre : *this;
  return bErreur ? vm.__bExecuteFrameErreurEnAttente() : vm.__bExecuteFrameEnAttente();
}

/// The run itself, for a caller that pops the arguments.
int32_t CVM::nExecuteCle(const SOptionsAppel& stOptions, const SCleCode& stCle, CInstanceClasse* pclInstance,
                         void* pclObjet, void* pclArgument1, void* pclArgument2, uint32_t nArguments) {
  // A search context set on the current state goes before the project's.
  CContexteVM* const pclContexteVM =
      m_stEtat.pclContexteRecherche ? m_stEtat.pclContexteRecherche : pclContexteProjet();
  if (!pclContexteVM) return kCodeAbsent;
  CContexteExecution* pclContexte = nullptr;
  const ReponseCode eCode = pclContexteVM->pclCreeContexteExecution(stCle, &pclContexte, &m_clErreur);
  if (!pclContexte) {
    // Missing or invalid code is handed back as it is, without setting an error here; any other
    // lack of a frame is reported as 1063.
    if (eCode == kCodeAbsent || eCode == kCodeInvalide) return eCode;
    m_clErreur.SetErreur(1063);
    return kErreurLevee;
  }

  IFournisseurTraitements* const piFournisseur =
      stOptions.nRepriseApresArret ? m_piFournisseurTraitements : nullptr;
  pclContexte->m_bRepriseApresArret = piFournisseur != nullptr;
  STReferenceObjet stObjet;
  // The reference is made before the push. If either step fails, both the reference and the frame
  // are given up here, and there is no level to pop.
  if ((pclInstance && !__bReferenceInstance(pclInstance, stObjet)) ||
      !__EmpileExecution(kExecutionCode, pclContexte)) {
    if (stObjet.nGenre != GR_AUCUNE) nLibereReference(stObjet);
    pclContexte->Release();
    return kErreurLevee;
  }

  // Written after the push, so that __DepileExecution brings back the values of the outer level.
  m_stEtat.pclResultatExterne = stOptions.pclResultat;
  m_stEtat.pstResultatExterne = stOptions.pstResultat;
  m_stEtat.pclObjetCourant = pclObjet;
  CQDCallback* pclDonnees = nullptr;
  // For a timer the data-access context is the one it carries. pclDonnees then stays null, so
  // nothing is handed to RendDonnees below.
  if (const STTimer* const pstTimer = pstTimerCourant(*this)) {
    pclContexte->m_nCompte = pstTimer->pstProcedure->m_nLiaison;
    m_stEtat.pclContexteDonnees = pstTimer->pclContexteDonnees;
  } else if (stOptions.pclContexteBase || pclObjet || pclArgument1) {
    pclContexte->m_pclObjetExecution = pclObjet;
    pclDonnees = pclPrendDonnees(stOptions.pclContexteBase, pclObjet, pclArgument1);
    if (pclDonnees) m_stEtat.pclContexteDonnees = pclDonnees;
  }
  const uint32_t nDrapeauxGenre = m_nDrapeauxGenre;
  // Holds for this run and its deferred calls; the former flags are put back below.
  if (bGenreProcessus(stCle)) m_nDrapeauxGenre |= 1;
  const bool bLiaisonReference = m_bLiaisonReference || (stCle.nCode != 0 && stCle.nCode != 0xD0000);

  // As a function of its own, it ends the exchange of searches before the deferred calls run.
  const auto bExecute = [&] {
    const RecherchesContexte recherches(piFournisseur, *pclContexte);
    return __bExecuteContexte(nArguments, &stObjet, *pclContexte, pclArgument1, pclArgument2,
                              bLiaisonReference, stOptions.nListeVariable != 0, nullptr);
  };
  // Deferred calls are skipped when the frame could not be entered, and their failure also makes
  // the answer kErreurLevee.
  const bool bFait = bExecute() && bExecuteAppelsDifferes(1);

  m_nDrapeauxGenre = nDrapeauxGenre;
  if (pclDonnees) RendDonnees(pclDonnees);
  __DepileExecution();
  if (pclInstance) nLibereReference(stObjet);
  return bFait ? kExecute : kErreurLevee;
}

// Native code waits for the answer, so errors are shown here instead of being passed up. After a
// throw the result is still 0.
uint32_t CVM::__nExecuteCallback(CModuleCode& module, const void* pArguments) {
  const EntreeVM entree(*this);
  const SPoint stPoint = stGetPoint();
  SValeurVM* const pBase = pSommet();
  uint32_t nResultat = 0;
  try {
    if (__EmpileExecution(kExecutionCallback, &module)) {
      nResultat = nExecuteNatif(module, static_cast<const uint8_t*>(pArguments));
      __DepileExecution();
    }
  } catch (...) {
    PrendErreurLevee(stPoint);
    __AfficheErreurExecution(m_clErreur);
  }
  while (pSommet() > pBase) Depile();
  // By now the loop above has removed the result cell and the arguments that nExecuteNatif leaves
  // on the stack.
  return nResultat;
}

/// The first 32 bits of what the procedure returns, 0 when it returns nothing.
uint32_t CVM::nExecuteNatif(CModuleCode& module, const uint8_t* pArguments) {
  // The stack gets a result cell, the arguments and their count, hence the two extra cells: three
  // parameters need five.
  const uint32_t nArguments = module.nParametresMaximum();
  auto* const pclContexte = new (std::nothrow) CContexteExecution(module);
  // Caught in __nExecuteCallback, where PrendErreurLevee turns it into error 1063.
  if (!pclContexte) throw std::bad_alloc();
  if (__nReserveCellules(nArguments + 2)) {
    pclContexte->Release();
    __AfficheErreurExecution(m_clErreur);
    return 0;
  }
  // Taken before the push, while the top is still the free cell that the next line fills. Type 0
  // marks it as having no result yet.
  SValeurVM& resultat = *pSommet();
  EmpileScalaire(0, 0);
  // The first parameter is read from the lowest address and pushed first; each step hands on where
  // the next one lies.
  for (uint32_t i = 0; i < nArguments; ++i) {
    const STDescripteurVariable* const pstParametre = module.pstParametre(i);
    pArguments =
        pEmpileArgumentNatif(*this, pstParametre ? pstParametre->wType : uint16_t{zqEntier_4}, pArguments);
  }
  if (!__bExecuteContexte(nArguments, nullptr, *pclContexte, nullptr, m_stEtat.pclArgument2, true, false,
                          &resultat)) {
    __AfficheErreurExecution(m_clErreur);
  }
  // A type code still at 0 means that the procedure has returned nothing.
  return resultat.stType.wCode ? resultat.Contenu<uint32_t>() : 0;
}

// Runs the frame with no arguments and, unlike nExecuteCle, pushes no execution level and catches
// nothing: both are left to the caller.
bool CVM::__bExecuteTraitementDeclare(CContexteExecution& contexte, const STReferenceObjet* pstObjet,
                                      void* pclArgument1, void* pclArgument2, SValeurVM* pclResultat) {
  const RecherchesContexte recherches(m_piFournisseurTraitements, contexte);
  return __bExecuteContexte(0, pstObjet, contexte, pclArgument1, pclArgument2, true, false, pclResultat);
}
