// Calls that the run loop makes itself, without a second run of it, and the ends of procedures.
//
// The called frame stands before the caller's like any other, and the loop goes on in it. What a run of the
// loop of its own would keep on the machine's stack lies in the frame (CContexteExecution::SAppelDirect).

#include "foundation/Partage.h"
#include "instructions/Instruction.h"
#include "interpreter/Diagnostics.h"
#include "project/code/CacheCode.h"

namespace {

bool bNouvelleTable(uint32_t nVersion) {
  return nVersion > 102;
}

/// Neither empty nor something that has to be made ready for the caller.
bool bRenvoyable(const SValeurVM& valeur) {
  return valeur.stType.wCodeNu() - 1u < zqTableau - 1u;
}

}  // namespace

// Frames that only calculate are kept with their variables.

inline bool CTableVariables::bIntacte() const {
  for (uint32_t i = 0; i < m_nLocales; ++i) {
    if (m_tabPlaces[i].pclElement || !m_tabPlaces[i].nTypeDirect) return false;
  }
  return true;
}

inline bool CTableVariables::bReprend(const SValeurVM* pclArguments, uint32_t nArguments) {
  for (uint32_t i = 0; i < m_nLocales; ++i) {
    const STDescripteurVariable& st = m_pstListe->ptab[i];
    uint64_t nValeur = 0;
    if (st.wParametre < nArguments) {
      const SValeurVM& argument = pclArguments[st.wParametre];
      if (argument.stType.wCode != m_tabPlaces[i].nTypeDirect) return false;
      nValeur = argument.Contenu<uint64_t>();
    }
    if (st.nTaille == 8) {
      Locale<uint64_t>(i) = nValeur;
    } else {
      Locale<uint32_t>(i) = nValeur;
    }
  }
  return true;
}

inline CContexteExecution* CContexteExecution::pclReprend(CModuleCode& module, CVM& vm, uint32_t nArguments) {
  CContexteExecution* const pclContexte = module.m_pclContextes;
  SValeurVM* const pclArguments = &vm.Cellule();
  if (!pclContexte || pclContexte->m_nArguments != nArguments ||
      !pclContexte->bReprend(pclArguments - nArguments, nArguments)) {
    return nullptr;
  }
  module.m_pclContextes = pclContexte->m_pclSuivant;
  module.AddRef();
  pclContexte->m_pclModule = &module;
  pclContexte->m_pclVM = &vm;
  pclContexte->m_pclArguments = pclArguments;
  pclContexte->m_pPosition = pclContexte->m_pDebutCode;
  pclContexte->m_nNonPasseLu = 0;
  pclContexte->m_bOption = gnMasqueAutomatismes != 0;
  return pclContexte;
}

bool CContexteExecution::bGarde() {
  CModuleCode& module = *m_pclModule;
  const bool bIntact = m_nReferences == 1 && !m_pstAnnexes && !m_pstTraitementsErreur &&
                       !m_pstTraitementsException && m_eSortie == kSortieNormale && !m_bDansTraitement &&
                       !m_bRepriseApresArret && !m_nCompte && !m_nNiveauDebug && !m_bArretLigneSuivante &&
                       !m_bArretSortie && bIntacte();
  // Code that has been replaced goes with its last frame.
  if (!bIntact || !m_bDurable || !module.nUtilisations()) {
    module.m_bContextesSimples =
        bIntact && gbGardeBlocs && module.nParametresMinimum() == module.nParametresMaximum();
    return false;
  }
  m_pclModule = nullptr;
  m_pclSuivant = std::exchange(module.m_pclContextes, this);
  module.Release();
  return true;
}

// hot: otherwise the compiler saves the state with the slow instruction for long copies.
[[gnu::hot]] bool CVM::bAppelleDirect(STBlocCode* pstBloc, uint32_t nDrapeaux) {
  // Locks of the code, observers, other contexts and procedures that run by themselves need the whole way.
  if (!pstBloc || nDrapeaux & ~kAppelResultat || gbMultithread || gpiDiagnostics ||
      m_stEtat.pclContexteRecherche || pstBloc->nAutomatismes) {
    return false;
  }
  CModuleCode* const pclModule = pstBloc->pclModule.load(std::memory_order_relaxed);
  if (!pclModule || pclModule->bVide() ||
      bNouvelleTable(pclModule->nVersion()) != bNouvelleTable(m_stEtat.nVersionCode) ||
      m_nProfondeur > kProfondeurMaximale || pSommet() >= m_pLimite) {
    return false;
  }
  const auto nArguments = Cellule().Contenu<uint32_t>();
  if (!bArgumentsPresents(nArguments)) return false;
  CContexteExecution* pclContexte = CContexteExecution::pclReprend(*pclModule, *this, nArguments);
  const bool bNouveau = !pclContexte;
  if (bNouveau) pclContexte = new (std::nothrow) CContexteExecution(*pclModule);
  if (!pclContexte) return false;
  const uint32_t nErreurEnAttente = std::exchange(m_nErreurEnAttente, 0);
  if (!bNouveau) {
    __SauveEtat();
    m_stEtat.pclContexte = pclContexte;
  } else if (!__bEntreContexte(nullptr, *pclContexte, nArguments, true, false)) {
    ConclutAppelDirect(nArguments, false, nErreurEnAttente, nDrapeaux);
    return true;
  }
  pclContexte->m_pclResultat = m_stEtat.pclResultat = &Cellule(nArguments + 2);
  pclContexte->m_pclObjetExecution = m_stEtat.pclArgument1;
  pclContexte->m_pPlancher = pSommet();
  pclContexte->m_stDirect = {pSommet(), m_nDrapeauxAppel & kAccepteVide, nErreurEnAttente, nDrapeaux};
  m_nDrapeauxAppel &= ~kAccepteVide;
  m_stEtat.nVersionCode = pclModule->nVersion();
  ++m_nProfondeur;
  return true;
}

/// The frame has ended, or the machine stops.
void CVM::TermineAppelDirect(CContexteExecution& contexte) {
  const CContexteExecution::SAppelDirect stDirect = contexte.m_stDirect;
  --m_nProfondeur;
  --contexte.m_pPosition;
  TermineExecution(contexte, stDirect.pEntree, stDirect.nAccepteVide);
  const bool bFait =
      !(stDirect.nDrapeaux & kAppelResultat) || m_nEtat != kMarche || bTermineResultatProcedure();
  ConclutAppelDirect(contexte.m_nArguments, bFait, stDirect.nErreurEnAttente, stDirect.nDrapeaux);
}

/// Leaves the frame and does what the call instruction does after a call.
void CVM::ConclutAppelDirect(uint32_t nArguments, bool bFait, uint32_t nErreurEnAttente, uint32_t nDrapeaux) {
  const bool bResultat = nDrapeaux & kAppelResultat;
  __SortContexte();
  Depile(nArguments + (bResultat && bFait ? 1 : 2));
  const int32_t nReponse = bFait ? kAppelFait : kAppelErreur;
  if (nTermineAppel(nReponse, nErreurEnAttente, bResultat, nDrapeaux) != kAppelErreur) return;
  if (bEchec() && bResultat) EmpileScalaire(zqInconnu, 0);
}

/// The same for a frame that has only calculated, where nothing is to be released, ended or told. False:
/// nothing has been done.
inline bool CVM::bTermineSimplement(CContexteExecution& contexte, const SValeurVM* pclValeur) {
  const CContexteExecution::SAppelDirect& stDirect = contexte.m_stDirect;
  SValeurVM* const pclResultat = contexte.m_pclResultat;
  const bool bResultat = stDirect.nDrapeaux & kAppelResultat;
  if (!stDirect.pEntree || pSommet() != stDirect.pEntree + (pclValeur != nullptr) || m_nErreurEnAttente ||
      bAppelsDifferes() || (bResultat && !pclValeur)) {
    return false;
  }
  for (const SValeurVM* pcl = pclResultat; pcl < pSommet(); ++pcl) {
    if (pcl->nLiberation) return false;
  }
  if ((pclValeur && !bRenvoyable(*pclValeur)) || !contexte.bGarde()) return false;

  if (pclValeur) *pclResultat = *pclValeur;
  m_stEtat.pSommet = pclResultat + bResultat;
  m_nDrapeauxAppel |= stDirect.nAccepteVide;
  m_nErreurEnAttente = stDirect.nErreurEnAttente;
  --m_nProfondeur;
  __RestaureEtat();
  return true;
}

namespace {
void RenvoieEtFin(CVM& vm) {
  vm.RangeValeurRetour();
  vm.SetEtatExecution(kFinContexte);
}
}  // namespace

// Other frames end with a run of the loop, or need more: the loop sees it by the state.
Position InstrFin(CVM& vm, Position p) {
  if (vm.bTermineSimplement(vm.Contexte(), nullptr)) return Suite(vm, vm.pPosition());
  vm.m_nEtat = kFinContexte;
  return p;
}
Position InstrFinProcedure(CVM& vm, Position p) {
  return InstrFin(vm, p);
}
Position InstrRenvoyerEtFin(CVM& vm, Position p) {
  if (vm.bTermineSimplement(vm.Contexte(), &vm.Cellule())) return Suite(vm, vm.pPosition());
  return Passe<RenvoieEtFin>(vm, p);
}
