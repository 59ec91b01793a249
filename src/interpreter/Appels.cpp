// Calls of compiled procedures.

#include "interpreter/Traitement.h"
#include "interpreter/VM.h"
#include "project/code/CacheCode.h"
#include "project/code/ContexteExecution.h"
#include "values/dynamic/ValeurDynamique.h"

int32_t CVM::nAppelleProcedure(const STReferenceObjet* pstObjet, STBlocCode* pstBloc, uint32_t nArguments,
                               bool bResultat, uint32_t nDrapeaux) {
  const uint32_t nErreurEnAttente = std::exchange(m_nErreurEnAttente, 0);
  const int32_t nReponse = __nExecuteProcedure(pstObjet, pstBloc, nArguments, bResultat, nDrapeaux);
  return nTermineAppel(nReponse, nErreurEnAttente, nDrapeaux);
}

/// What a call has left is done before the caller goes on.
int32_t CVM::nTermineAppel(int32_t nReponse, uint32_t nErreurEnAttente, uint32_t nDrapeaux) {
  const uint32_t nErreurLaissee = std::exchange(m_nErreurEnAttente, nErreurEnAttente);
  if (nReponse == kAppelErreur) return kAppelErreur;
  if (nErreurLaissee && !(nDrapeaux & kAppelGardeErreur)) __TraiteErreurNonFatale();
  return nReponse;
}

int32_t CVM::__nExecuteProcedure(const STReferenceObjet* pstObjet, STBlocCode* pstBloc, uint32_t nArguments,
                                 bool bResultat, uint32_t nDrapeaux) {
  CContexteExecution* pclContexte = nullptr;
  const ReponseCode eCode = nCreeContexteExecution(pstBloc, &pclContexte, &m_clErreur);
  SValeurVM* const pclResultat = &Cellule(nArguments + 2);
  if (pclContexte) {
    const bool bEntre = __bEntreContexte(pstObjet, *pclContexte, nArguments, true, false);
    if (bEntre) {
      pclContexte->m_pclResultat = m_stEtat.pclResultat = pclResultat;
      __Execute(m_stEtat.pclArgument1, m_stEtat.pclArgument2, nullptr);
    }
    return nSortProcedure(nArguments, bResultat, bEntre);
  }

  int32_t nReponse = kAppelErreur;
  if (eCode == kCodeAbsent && pstBloc) {
    const bool bRefuse = bResultat && !(m_nDrapeauxAppel & kAccepteVide) && !(nDrapeaux & kAppelSansCode);
    if (bRefuse) {
      m_clErreur.SetErreur(1005, pstBloc->szNomElement.psz());
    } else {
      nReponse = kAppelSansEffet;
    }
  }
  DepileAppel(nArguments, bResultat && nReponse != kAppelErreur);
  return nReponse;
}

/// Leaves the frame of a procedure that has run, or could not be entered.
int32_t CVM::nSortProcedure(uint32_t nArguments, bool bResultat, bool bEntre) {
  const bool bFait = bEntre && (!bResultat || m_nEtat != kMarche || bTermineResultatProcedure());
  __SortContexte();
  DepileAppel(nArguments, bResultat && bFait);
  return bFait ? kAppelFait : kAppelErreur;
}

void CVM::DepileAppel(uint32_t nArguments, bool bGardeResultat) {
  Depile(nArguments + (bGardeResultat ? 1 : 2));
}

bool CVM::bTermineResultatProcedure() {
  const CContexteExecution& contexte = Contexte();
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
  SValeurVM ancienne;
  SValeurVM::Deplace(ancienne, *pclResultat);
  SValeurVM::Deplace(*pclResultat, valeur);
  ancienne.Libere(this);
}
