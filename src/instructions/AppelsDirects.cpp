// Calls that the run loop makes itself, without a second run of it, and the ends of procedures.
//
// The called frame stands before the caller's like any other, and the loop goes on in it. What a run of the
// loop of its own would keep on the machine's stack lies in the frame (CContexteExecution::SAppelDirect).

#include "foundation/Partage.h"
#include "instructions/Instruction.h"
#include "interpreter/Diagnostics.h"
#include "project/code/CacheCode.h"

namespace {

constexpr int32_t kProfondeurMaximale = 600;

bool bNouvelleTable(uint32_t nVersion) {
  return nVersion > 102;
}

}  // namespace

bool CVM::bAppelleDirect(STBlocCode* pstBloc, uint32_t nDrapeaux) {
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

/// The same for a frame that has only calculated: there is nothing to release, to end or to tell. False:
/// there is, and nothing has been done.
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
  if (pclValeur && pclValeur->stType.wCodeNu() >= zqTableau) return false;
  if (!contexte.bGarde()) return false;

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

// The run loop sees the new state, so nothing is to follow here.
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
