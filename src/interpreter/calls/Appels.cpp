// Calls of compiled procedures.

#include "elements/CelluleLocale.h"
#include "interpreter/calls/AppelsAutomatiques.h"
#include "interpreter/calls/RechercheProcedure.h"
#include "interpreter/errors/Traitement.h"
#include "project/code/CacheCode.h"
#include "project/code/ContexteExecution.h"
#include "values/access/Lectures.h"
#include "values/automation/Automation.h"
#include "values/dynamic/ValeurDynamique.h"

// Needs nArguments + 2 cells on the stack: the result cell, then the arguments, then their number
// on top. With two arguments the result is Cellule(4), the arguments are Cellule(3) and
// Cellule(2), the number is Cellule(1). Number and arguments are gone on return, whatever the
// answer; the result cell stays only if bResultat is set and the answer is not kAppelErreur.
int32_t CVM::nAppelleProcedure(const STReferenceObjet* pstObjet, STBlocCode* pstBloc, uint32_t nArguments,
                               bool bResultat, uint32_t nDrapeaux) {
  if (pstBloc && nAutomatismes(*pstBloc)) [[unlikely]] {
    // The automatic path leaves the cells where they are, so they are dropped here. The search
    // context is cleared too, or the next call would be sent to __nExecuteProcedureContexte by
    // mistake.
    const ReponseAutomatique eReponse =
        __nAppelleProcedureAutomatique(*this, *pstBloc, pstObjet, nArguments, bResultat);
    if (eReponse != ReponseAutomatique::Normale) {
      m_stEtat.pclContexteRecherche = nullptr;
      Depile(nArguments + 2);
      return eReponse == ReponseAutomatique::Faite ? kAppelFait : kAppelErreur;
    }
  }
  // Zero during the run, so that a number found in the field afterwards comes from the called
  // code. nTermineAppel puts the caller's number back.
  const uint32_t nErreurEnAttente = std::exchange(m_nErreurEnAttente, 0);
  const int32_t nReponse = __nExecuteProcedure(pstObjet, pstBloc, nArguments, bResultat, nDrapeaux);
  return nTermineAppel(nReponse, nErreurEnAttente, bResultat, nDrapeaux);
}

/// What the called code has left is done before the caller goes on.
int32_t CVM::nTermineAppel(int32_t nReponse, uint32_t nErreurEnAttente, bool bResultat, uint32_t nDrapeaux) {
  TraiteErreurLaissee(nErreurEnAttente, nReponse, nDrapeaux);
  // Deferred calls that have become due run here, between the callee's end and the caller's next
  // step. If one fails, the whole call counts as failed, and a result that __nExecuteProcedure has
  // left must go as well.
  if (nReponse == kAppelErreur || !bAppelsDifferes() || bExecuteAppelsDifferes(0)) return nReponse;
  if (bResultat) Depile();
  return kAppelErreur;
}

/// The caller's own error waits again; the one that the called code has left is processed now.
void CVM::TraiteErreurLaissee(uint32_t nErreurEnAttente, int32_t nReponse, uint32_t nDrapeaux) {
  const uint32_t nErreurLaissee = std::exchange(m_nErreurEnAttente, nErreurEnAttente);
  if (nErreurLaissee && bMarche() && nReponse != kAppelErreur && !(nDrapeaux & kAppelGardeErreur))
    __TraiteErreurNonFatale();
}

int32_t CVM::__nExecuteProcedure(const STReferenceObjet* pstObjet, STBlocCode* pstBloc, uint32_t nArguments,
                                 bool bResultat, uint32_t nDrapeaux) {
  // A context chosen during the search takes over the whole call, with the cells still untouched.
  if (m_stEtat.pclContexteRecherche) [[unlikely]] {
    return __nExecuteProcedureContexte(pstObjet, pstBloc, nArguments, bResultat, nDrapeaux);
  }
  // Cells are numbered from the top, so the result is looked up while all cells of the call are in
  // place. After the arguments and their number are dropped, this same cell is the top one.
  SValeurVM& resultat = Cellule(nArguments + 2);
  int32_t nReponse = kAppelErreur;
  // If the instance cannot be bound to the base context, no frame is made and the initial
  // kAppelErreur stands; the cells are still dropped below.
  if (!(nDrapeaux & kAppelBaseInstance) || !pstObjet || __bLieInstanceContexteBase(*pstObjet)) {
    CContexteExecution* pclContexte = nullptr;
    nReponse = nPrepareAppel(pstBloc, bResultat, nDrapeaux, &pclContexte);
    if (pclContexte) {
      nReponse = nExecuteContexte(pstObjet, *pclContexte, nArguments, bResultat, resultat,
                                  m_stEtat.pclArgument1, m_stEtat.pclArgument2);
    }
  }
  Depile(nArguments + 1);
  if (bResultat && nReponse != kAppelErreur) return nReponse;
  // The result is not kept on the stack from here on. An outside caller may still want it, so it
  // is converted before the cell is dropped; an empty cell delivers nothing, and a failed
  // conversion turns the answer into an error.
  if (nDrapeaux & kAppelResultatExterne && m_stEtat.pclResultatExterne && resultat.stType.wCode &&
      !bValeurVersDynamique(resultat, *m_stEtat.pclResultatExterne, this, &m_clErreur)) {
    nReponse = kAppelErreur;
  }
  Depile();
  return nReponse;
}

// Runs the code in its frame. The result cell is made known twice: RangeValeurRetour writes
// through the machine's state, bTermineResultatProcedure reads through the frame.
int32_t CVM::nExecuteContexte(const STReferenceObjet* pstObjet, CContexteExecution& contexte,
                              uint32_t nArguments, bool bResultat, SValeurVM& resultat, void* pclArgument1,
                              void* pclArgument2) {
  int32_t nReponse = kAppelErreur;
  if (__bEntreContexte(pstObjet, contexte, nArguments, true, false)) {
    contexte.m_pclResultat = m_stEtat.pclResultat = &resultat;
    __Execute(pclArgument1, pclArgument2, nullptr);
    // The result is checked only when one is wanted and the machine still runs; a machine that is
    // stopping answers kAppelFait with the cell as it is.
    if (!bResultat || m_nEtat != kMarche || bTermineResultatProcedure()) nReponse = kAppelFait;
  }
  // Also reached when entering the frame has failed.
  __SortContexte();
  return nReponse;
}

/// A frame for the procedure's code. Without one the answer is that of the call.
int32_t CVM::nPrepareAppel(STBlocCode* pstBloc, bool bResultat, uint32_t nDrapeaux,
                           CContexteExecution** ppclContexte) {
  if (!pstBloc) {
    m_clErreur.SetErreur(1052);
    return kAppelErreur;
  }
  const ReponseCode eCode = nCreeContexteExecution(pstBloc, ppclContexte, &m_clErreur);
  if (*ppclContexte) return kAppelFait;
  // No error is set here for this answer: the creation was given m_clErreur itself.
  if (eCode == kCodeInvalide) return kAppelErreur;
  if (eCode != kCodeAbsent) {
    m_clErreur.SetErreur(1063);
    return kAppelErreur;
  }
  // A procedure without code is no failure for a caller that wants no result, accepts an empty one
  // or passes kAppelSansCode. For others it is error 1005 with the procedure's name.
  if (!bResultat || m_nDrapeauxAppel & kAccepteVide || nDrapeaux & kAppelSansCode) return kAppelSansEffet;
  m_clErreur.SetErreur(1005, pstBloc->szNomElement.psz());
  return kAppelErreur;
}

// Settles the result by the way the code was left. After an error or exception it is the value of
// the matching handler, replacing what the code had already returned, or an empty one without
// handler. After a normal end, an empty cell is error 1005 unless the machine accepts that.
bool CVM::bTermineResultatProcedure() {
  const CContexteExecution& contexte = Contexte();
  SValeurVM& resultat = *contexte.m_pclResultat;
  const bool bErreur = contexte.m_eSortie == kRenvoieApresErreur;
  if (bErreur || contexte.m_eSortie == kRenvoieApresException) {
    const STDescripteurTraitement* const pst =
        bErreur ? contexte.m_pstTraitementsErreur : contexte.m_pstTraitementsException;
    resultat.Libere(this);
    return resultat.bSetDepuisDynamique(pst ? pst->pclValeur.get() : nullptr, &m_clErreur);
  }
  if (contexte.m_eSortie != kSortieNormale || resultat.stType.wCode || m_nDrapeauxAppel & kAccepteVide) {
    return true;
  }
  m_clErreur.SetErreur(1005, contexte.Module().pszNomElement());
  return false;
}

// Moves the returned value from the top of the frame's stack to where the call expects it: the
// result cell, or an outside caller's variable when there is no cell.
void CVM::RangeValeurRetour() {
  if (pSommet() <= Contexte().m_pPlancher) return;  // the cells below are the call's
  CCelluleLocale valeur(this);
  SValeurVM::Deplace(valeur, Retire());
  SValeurVM* const pclResultat = m_stEtat.pclResultat;
  // An element of the frame is gone when the caller looks.
  if (valeur.stType.wCode == zqReferenceElement && !valeur.bLitElement(this, &m_clErreur)) {
    static_cast<void>(bEchec());
  } else if (!pclResultat) {
    LivreResultatExterne(valeur);
  } else if (valeur.stType.wCodeNu() == zqStructure) {
    SignaleAbsence("pclGetInstanceStructure");
  } else {
    SValeurVM::Remplace(*pclResultat, valeur, this);
  }
}

/// Of code that an outside caller runs.
void CVM::LivreResultatExterne(SValeurVM& valeur) {
  // The dynamic target goes first and takes one value, as its pointer is cleared on reading. The
  // VARIANT is used only when no dynamic target is set.
  if (CValeurDynamique* const pclResultat = std::exchange(m_stEtat.pclResultatExterne, nullptr)) {
    if (!bValeurVersDynamique(valeur, *pclResultat, this, &m_clErreur)) static_cast<void>(bEchec());
  } else if (VARIANT* const pstResultat = m_stEtat.pstResultatExterne) {
    if (!bValeurVersVariant(*this, valeur, *reinterpret_cast<platform::Variant*>(pstResultat)))
      static_cast<void>(bEchec());
  }
}

// A failed search drops the cells just as a failed call does, so callers never clean the stack
// themselves.
bool CVM::bAppelleProcedureParNom(const char* pszNom, uint32_t nArguments, bool bResultat,
                                  uint32_t nDrapeaux) {
  STRechercheProcedure stRecherche(pszNom);
  if (!bChercheProcedure(stRecherche, &m_clErreur)) {
    m_stEtat.pclContexteRecherche = nullptr;
    Depile(nArguments + 2);
    return false;
  }
  return nAppelleProcedure(&stRecherche.stObjet, stRecherche.pstBloc, nArguments, bResultat, nDrapeaux) !=
         kAppelErreur;
}

// The caller has pushed the result cell and the arguments; their number is added here to complete
// the layout that nAppelleProcedure needs.
bool CVM::bAppelleProcedureEntier(CContexteVM* pclContexte, const char* pszNom, uint32_t nArguments,
                                  bool bResultat) {
  EmpileScalaire(zqEntier_4, nArguments);
  m_stEtat.pclContexteRecherche = pclContexte;
  return bAppelleProcedureParNom(pszNom, nArguments, bResultat, 0);
}
