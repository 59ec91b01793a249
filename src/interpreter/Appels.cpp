// Calls of compiled procedures.

#include "interpreter/Traitement.h"
#include "interpreter/VM.h"
#include "project/code/CacheCode.h"
#include "project/code/ContexteExecution.h"
#include "values/dynamic/ValeurDynamique.h"

int32_t CVM::nAppelleProcedure(const STReferenceObjet* pstObjet, STBlocCode* pstBloc, uint32_t nArguments,
                               bool bResultat, uint32_t nDrapeaux) {
  // The caller's waiting error is set aside, so that what is found after the call was left by the
  // procedure. It is put back before anything is reported.
  const uint32_t nErreurEnAttente = std::exchange(m_nErreurEnAttente, 0);
  const int32_t nReponse = __nExecuteProcedure(pstObjet, pstBloc, nArguments, bResultat, nDrapeaux);
  const uint32_t nErreurLaissee = std::exchange(m_nErreurEnAttente, nErreurEnAttente);
  if (nReponse == kAppelErreur) return kAppelErreur;
  // An error left behind counts only when the call itself did not fail and the caller did not ask
  // to keep it.
  if (nErreurLaissee && !(nDrapeaux & kAppelGardeErreur)) __TraiteErreurNonFatale();
  return nReponse;
}

int32_t CVM::__nExecuteProcedure(const STReferenceObjet* pstObjet, STBlocCode* pstBloc, uint32_t nArguments,
                                 bool bResultat, uint32_t nDrapeaux) {
  CContexteExecution* pclContexte = nullptr;
  const ReponseCode eCode = nCreeContexteExecution(pstBloc, &pclContexte, &m_clErreur);
  // The result's cell lies below the arguments and their number, and must be found before the new
  // context changes the stack. With 2 arguments it is Cellule(4), and the 3 cells above it are
  // popped at the end.
  SValeurVM* const pclResultat = &Cellule(nArguments + 2);
  int32_t nReponse = kAppelErreur;
  if (pclContexte) {
    if (__bEntreContexte(pstObjet, *pclContexte, nArguments, true, false)) {
      pclContexte->m_pclResultat = m_stEtat.pclResultat = pclResultat;
      __Execute(m_stEtat.pclArgument1, m_stEtat.pclArgument2, nullptr);
      // A missing result is looked for only if one was wanted and the machine still runs.
      nReponse = !bResultat || m_nEtat != kMarche || bTermineResultatProcedure() ? kAppelFait : kAppelErreur;
    }
    // Also done when the entry failed.
    __SortContexte();
  } else if (eCode == kCodeAbsent && pstBloc) {
    const bool bRefuse = bResultat && !(m_nDrapeauxAppel & kAccepteVide) && !(nDrapeaux & kAppelSansCode);
    if (bRefuse) {
      m_clErreur.SetErreur(1005, pstBloc->szNomElement.psz());
    } else {
      nReponse = kAppelSansEffet;
    }
  }
  Depile(nArguments + 1);
  // The result's cell is there even if no result is wanted; it stays only for a caller that can
  // use it.
  if (!bResultat || nReponse == kAppelErreur) Depile();
  return nReponse;
}

bool CVM::bTermineResultatProcedure() {
  const CContexteExecution& contexte = Contexte();
  // An empty result is an error only after a normal exit and where the caller does not accept it.
  if (contexte.m_eSortie != kSortieNormale || m_stEtat.pclResultat->stType.wCode ||
      m_nDrapeauxAppel & kAccepteVide) {
    return true;
  }
  m_clErreur.SetErreur(1005, contexte.Module().pszNomElement());
  return false;
}

void CVM::RangeValeurRetour() {
  // A structure has to become an instance, and outside callers have holders of their own.
  if (Cellule().stType.wCodeNu() == zqStructure || m_stEtat.pclResultatExterne ||
      m_stEtat.pstResultatExterne) {
    return SignaleAbsence("CVM::RangeValeurRetour");
  }
  SValeurVM& valeur = Retire();
  SValeurVM* const pclResultat = m_stEtat.pclResultat;
  if (!pclResultat) return valeur.Libere(this);
  // The former result is released last, when the new one is already in place.
  SValeurVM ancienne;
  SValeurVM::Deplace(ancienne, *pclResultat);
  SValeurVM::Deplace(*pclResultat, valeur);
  ancienne.Libere(this);
}
