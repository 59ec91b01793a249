// Calls that an instruction makes without a second run of the loop.

#include "foundation/Partage.h"
#include "interpreter/Diagnostics.h"
#include "interpreter/VM.h"
#include "project/code/CacheCode.h"
#include "project/code/ContexteExecution.h"

namespace {

constexpr int32_t kProfondeurMaximale = 600;

// Two versions go together when both lie on the same side of the limit: 103 and 110 do, 102 and
// 103 do not.
bool bNouvelleTable(uint32_t nVersion) {
  return nVersion > 102;
}

}  // namespace

// False means that the caller has to take the ordinary way. True means that the call was dealt
// with, even if it failed on entry. The procedure itself has not run yet: only its frame is ready.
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
  // Set aside only after the last return of false, so those ways leave the waiting error alone.
  const uint32_t nErreurEnAttente = std::exchange(m_nErreurEnAttente, 0);
  // A context that was taken up again only needs the state saved and itself made current; a new
  // one goes through the full entry.
  if (!bNouveau) {
    __SauveEtat();
    m_stEtat.pclContexte = pclContexte;
  } else if (!__bEntreContexte(nullptr, *pclContexte, nArguments, true, false)) {
    nSortProcedure(false, false);
    DepileAppel(nArguments, false);
    m_nErreurEnAttente = nErreurEnAttente;
    EchecAppel(nDrapeaux & kAppelResultat);
    return true;
  }
  pclContexte->m_pclResultat = m_stEtat.pclResultat = &Cellule(nArguments + 2);
  pclContexte->m_pclObjetExecution = m_stEtat.pclArgument1;
  // What TermineAppelDirect needs is kept in the context, since this method returns before the
  // procedure runs. kAccepteVide must be noted before the next statement clears it.
  pclContexte->m_stDirect = {pSommet(), m_nDrapeauxAppel & kAccepteVide, nErreurEnAttente, nDrapeaux};
  m_nDrapeauxAppel &= ~kAccepteVide;
  m_stEtat.nVersionCode = pclModule->nVersion();
  ++m_nProfondeur;
  return true;
}

/// The frame has ended, or the machine stops.
void CVM::TermineAppelDirect(CContexteExecution& contexte) {
  // Copied, like the number of arguments below, because both are needed after nSortProcedure has
  // left the context.
  const CContexteExecution::SAppelDirect stDirect = contexte.m_stDirect;
  --m_nProfondeur;
  --contexte.m_pPosition;
  TermineExecution(contexte, stDirect.pEntree, stDirect.nAccepteVide);
  const uint32_t nArguments = contexte.m_nArguments;
  const bool bResultat = stDirect.nDrapeaux & kAppelResultat;
  const int32_t nReponse = nSortProcedure(bResultat, true);
  DepileAppel(nArguments, bResultat && nReponse != kAppelErreur);
  if (nTermineAppel(nReponse, stDirect.nErreurEnAttente, bResultat, stDirect.nDrapeaux) == kAppelErreur) {
    EchecAppel(bResultat);
  }
}

/// When the program goes on after the error, the result is empty.
void CVM::EchecAppel(bool bResultat) {
  // bEchec is asked first, so it is called even when no result is wanted.
  if (bEchec() && bResultat) EmpileScalaire(zqInconnu, 0);
}
