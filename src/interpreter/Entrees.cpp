// How code is entered and left: kinds of execution, saved states, frames.

#include "composites/ReferenceObjet.h"
#include "interpreter/EntreeVM.h"
#include "interpreter/VM.h"
#include "interpreter/errors/Traitement.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "project/code/CacheCode.h"
#include "project/code/ContexteExecution.h"

namespace {

// Bound on m_nGenresEmpiles: at 400 nested levels __EmpileExecution fails with an error instead of
// nesting deeper.
constexpr uint32_t kGenresMaximum = 400;
constexpr int kDetailsMaximum = 20;

const char* pszNomContexte(void* pDetail) {
  return static_cast<CContexteExecution*>(pDetail)->pszGetNomElement();
}
const char* pszNomModule(void* pDetail) {
  return static_cast<CModuleCode*>(pDetail)->pszNomElement();
}
// Unlike the two functions above, this one accepts a null detail and gives an empty name.
const char* pszNomBloc(void* pDetail) {
  return pDetail ? static_cast<STBlocCode*>(pDetail)->szNomElement.psz() : "";
}

// The function casts the untyped detail to the class it expects, so each kind must be pushed with
// the matching pointer: frame, module or block.
struct SDetail {
  const char* pszTexte;
  const char* (*pfnNom)(void*);  // null: the text says it all
};
// Indexed by GenreExecution, so the rows must keep the order of that enum. The assertion below
// checks their number, not their order.
constexpr SDetail gtabDetails[] = {
    {"Execution LE", nullptr},
    {"Fin Initialisation", nullptr},
    {"Appel ZQ", nullptr},
    {"Appel ZQ Requete", nullptr},
    {"Execution code : %1", pszNomContexte},
    {"Execution callback : %1", pszNomModule},
    {"Execution traitement exception : %1", pszNomContexte},
    {"Execution traitement erreur : %1", pszNomContexte},
    {"Execution externe", nullptr},
    {"Execution traitement : %1", pszNomBloc},
    {"Execution procedure : %1", pszNomBloc},
    {"Evaluation debogueur", nullptr},
    {"Execution procedure stockee", nullptr},
};
static_assert(std::size(gtabDetails) == kExecutionStockee + 1);

}  // namespace

// Adds one line about a level to the machine's error. A kind beyond the table is written as its
// bare number.
void CVM::__AjouteDetailExecution(GenreExecution eGenre, void* pDetail) {
  if (eGenre >= std::size(gtabDetails)) {
    m_clErreur.AjouteInfoDev("Contexte %1!d!", uint32_t{eGenre});
  } else if (const SDetail& stDetail = gtabDetails[eGenre]; stDetail.pfnNom) {
    m_clErreur.AjouteInfoDev(stDetail.pszTexte, stDetail.pfnNom(pDetail));
  } else {
    m_clErreur.AjouteInfoDevTexte(stDetail.pszTexte);
  }
}

// Saves the whole of m_stEtat in a new level that __DepileExecution later restores. When it
// answers false nothing has been pushed, so the caller must not pop.
bool CVM::__EmpileExecution(GenreExecution eGenre, void* pDetail) {
  if (m_nGenresEmpiles == kGenresMaximum) {
    m_clErreur.SetErreur(1058);
    m_clErreur.AjouteInfoDev("%1, %2!d!", "vm", 7526);
    m_clErreur.AjouteInfoDevTexte("Problème d'empilement de messages Windows (prises/pertes de focus, ...)");
    __AjouteDetailExecution(eGenre, pDetail);
    const SExecution* pstExecution = m_stEtat.pstExecution;
    // Lists the levels from the newest outwards and stops after 20, so a full stack of 400 does
    // not flood the message.
    for (int i = 0; i < kDetailsMaximum && pstExecution; ++i) {
      __AjouteDetailExecution(GenreExecution(pstExecution->nGenre), pstExecution->pDetail);
      pstExecution = pstExecution->stEtat.pstExecution;
    }
    return false;
  }
  auto* const pstExecution = new (std::nothrow) SExecution;
  if (!pstExecution) {
    m_clErreur.SetErreur(1063);
    return false;
  }
  ++m_nGenresEmpiles;
  // Must come before the copy into the new level: __DepileExecution reads pclVMPrecedente from the
  // restored state to give the thread back its former machine.
  if (m_pclThread) m_stEtat.pclVMPrecedente = std::exchange(m_pclThread->m_pclVM, this);
  *pstExecution = {m_stEtat, eGenre, pDetail};
  m_stEtat.pstExecution = pstExecution;
  m_stEtat.nMotSauvegarde = 0;
  return true;
}

void CVM::__ReinitialiseEtat() {
  if (m_nEtat == kVersAutreVM) SetEtatExecution(kMarche);
  m_stEtat.pclArgument1 = m_stEtat.pclArgument2 = m_pclObjetLie;
  // A pending frame holds a reference, which is given up here together with the chance to run its
  // handler.
  for (SAttente* const pstAttente : {&m_stException, &m_stErreur}) {
    if (auto* const pclContexte = std::exchange(pstAttente->pclEnAttente, nullptr)) pclContexte->Release();
  }
  m_pclContexteAlterne = nullptr;
}

void CVM::__DepileExecution() {
  // Outer frames of this machine that end with the error stand at their end already.
  if (m_nEtat == kAbandon || m_nEtat == kVersAutreVM) SetEtatExecution(kMarche);
  SExecution* const pstExecution = m_stEtat.pstExecution;
  // Brings back the stack top, run arguments and data-access context as they were at the push, and
  // also the link to the next outer level.
  m_stEtat = pstExecution->stEtat;
  if (m_pclThread) m_pclThread->m_pclVM = m_stEtat.pclVMPrecedente;
  delete pstExecution;
  --m_nGenresEmpiles;
}

// Once the state is saved the frame is current, even if a later step fails. The caller must
// therefore call __SortContexte whatever the answer.
bool CVM::__bEntreContexte(const STReferenceObjet* pstObjet, CContexteExecution& contexte,
                           uint32_t nArguments, bool bLiaisonReference, bool bListeVariable) {
  __SauveEtat();
  m_stEtat.pclContexte = &contexte;
  if (pstObjet && pstObjet->nGenre != GR_AUCUNE) {
    CopieReferenceObjet(*pstObjet, contexte.m_stObjet);
    CQDCallback* pclDonnees = nullptr;
    if (!bGetDonneesInstance(contexte.m_stObjet, &pclDonnees, &m_clErreur)) return false;
    if (pclDonnees) {
      contexte.m_bDonneesRemplacees = true;
      // The data-access context is not part of what entering a frame saves, so the frame itself
      // keeps the former one until __SortContexte puts it back.
      contexte.m_pclContexteDonnees = std::exchange(m_stEtat.pclContexteDonnees, pclDonnees);
    }
  }
  m_nEtat = kMarche;
  contexte.m_pclVM = this;
  if (!bLiaisonReference) contexte.m_nModeLiaison = 0;
  contexte.m_pclResultat = m_stEtat.pclResultat = nullptr;
  return contexte.bPrepareAppel(nArguments, bListeVariable, (m_nDrapeauxLiaison & 2) != 0);
}

// Counterpart of __bEntreContexte. The frame is released unless it has a direct entry and bGarde()
// answers true, so callers must not count on it afterwards.
void CVM::__SortContexte() {
  CContexteExecution& contexte = Contexte();
  if (contexte.m_bDonneesRemplacees) m_stEtat.pclContexteDonnees = contexte.m_pclContexteDonnees;
  m_stEtat.pclContexte = nullptr;
  if (!contexte.m_stDirect.pEntree || !contexte.bGarde()) contexte.Release();
  // The end of a frame concerns that frame alone. Higher states such as kAbandon stay set for the
  // callers further out.
  if (m_nEtat == kFinContexte) SetEtatExecution(kMarche);
  __RestaureEtat();
}

/// For a catch clause: leaves the entries that were thrown through; what was thrown becomes the machine's
/// error.
void CVM::PrendErreurLevee(const SPoint& stPoint) {
  const auto SortJusqua = [this](const SEtatContexte* pstEtat) {
    while (m_stEtat.pstSauve != pstEtat) __SortContexte();
  };
  // Each newer level is emptied of its frames before it is popped, because popping restores the
  // state saved beneath them. With levels B and then C pushed since the point, the order is:
  // frames of C, C, frames of B, B.
  while (m_stEtat.pstExecution != stPoint.pstExecution) {
    SortJusqua(m_stEtat.pstExecution->stEtat.pstSauve);
    __DepileExecution();
  }
  while (m_stEtat.pstSauve != stPoint.pstSauve && !Contexte().m_stDirect.pEntree) __SortContexte();
  // The loop above may stop early at a frame with a direct entry, so the depth is counted again: a
  // point at depth 5 with two saved states still above it gives 7.
  m_nProfondeur = stPoint.nProfondeur;
  for (const SEtatContexte* pst = m_stEtat.pstSauve; pst != stPoint.pstSauve; pst = pst->pstSauve)
    ++m_nProfondeur;
  // Throws the current exception again to sort it by type, which works only while a catch clause
  // is active. A type not listed below passes on to the caller.
  try {
    throw;
  } catch (const CXError& erreur) {
    // What was thrown may be the machine's own error, which is then already in place.
    if (&erreur != &m_clErreur) m_clErreur.Copie(erreur);
  } catch (const std::bad_alloc&) {
    m_clErreur.SetErreur(1063);
  } catch (const uint32_t) {  // the processor found a division of integers by zero
    m_clErreur.SetErreur(1085);
  }
}

// Takes over the caller's hold on the frame on every path. The answer tells whether the frame was
// entered, not how its code ended. The arguments stay on the stack for the caller to pop.
bool CVM::__bExecuteContexte(uint32_t nArguments, const STReferenceObjet* pstObjet,
                             CContexteExecution& contexte, void* pclArgument1, void* pclArgument2,
                             bool bLiaisonReference, bool bListeVariable, SValeurVM* pclResultat) {
  if (__nReserveCellules(1)) {
    contexte.Release();
    return false;
  }
  const int32_t nEtat = m_nEtat;
  // The count lies above the arguments and is taken off again by the Depile() below.
  EmpileScalaire(zqEntier_4, nArguments);
  const bool bEntre = __bEntreContexte(pstObjet, contexte, nArguments, bLiaisonReference, bListeVariable);
  if (bEntre) {
    // Set after entry, because __bEntreContexte clears both pointers.
    contexte.m_pclResultat = m_stEtat.pclResultat = pclResultat;
    __Execute(pclArgument1, pclArgument2, nullptr);
    if (m_bToucheEnAttente) __TraiteToucheEnAttente();
  }
  // Also needed when entry has failed, since the state was saved first.
  __SortContexte();
  Depile();
  EleveEtatExecution(nEtat);  // a module can run code while the machine stops
  return bEntre;
}

// Finds where the handler of a pending exception begins: through bVaAuTroisiemeTraitement for
// kEpGotoCas, otherwise at the stored resume position. That position is cleared as it is taken, so
// it serves once.
bool CVM::__bExecuteFrameEnAttente() {
  return bExecuteAttente(m_stException, kExecutionException, [](CContexteExecution& contexte) {
    if (nGenreActif(contexte.m_pstTraitementsException) == kEpGotoCas) {
      return contexte.bVaAuTroisiemeTraitement();
    }
    const uint8_t* const pReprise =
        std::exchange(contexte.Reprise(CContexteExecution::kCasException).pPosition, nullptr);
    if (pReprise) contexte.m_pPosition = pReprise;
    return pReprise != nullptr;
  });
}

bool CVM::__bExecuteFrameErreurEnAttente() {
  const CContexteExecution* const pclContexte = m_stErreur.pclEnAttente;
  // With another kind of handler active nothing is run, the frame stays pending and the answer is
  // still success.
  if (!pclContexte || nGenreActif(pclContexte->m_pstTraitementsErreur) != kEpGotoCas) return true;
  return bExecuteAttente(m_stErreur, kExecutionErreur,
                         [](CContexteExecution& contexte) { return contexte.bVaAuDeuxiemeTraitement(); });
}

/// Runs a frame again that has ended, where its handler code begins.
bool CVM::bExecuteAttente(SAttente& stAttente, GenreExecution eGenre,
                          bool (*pfnPositionne)(CContexteExecution&)) {
  if (!stAttente.pclEnAttente) return true;
  const EntreeVM entree(*this);
  // The frame is taken out of the wait after this push, so a failure here leaves it pending.
  if (!__EmpileExecution(eGenre, stAttente.pclEnAttente)) return false;
  CContexteExecution& contexte = *std::exchange(stAttente.pclEnAttente, nullptr);
  stAttente.bEnCours = true;
  SetEtatExecution(kMarche);
  __SauveEtat();
  m_stEtat.pclContexte = &contexte;
  m_stEtat.pclResultat = nullptr;
  if (m_pclThread) m_pclThread->m_stArret.pclContexteTraitement = &contexte;
  // If no position is found the code is not run, but the frame is left and the level popped as
  // usual, and the answer is true.
  if (pfnPositionne(contexte)) __Execute(m_pclObjetLie, m_pclObjetLie, nullptr);
  stAttente.bEnCours = false;
  __SortContexte();
  __DepileExecution();
  return true;
}
