// Calls of procedures that run on another machine of the same thread: of another project, of a window or
// page.

#include "elements/Element.h"
#include "interpreter/EntreeVM.h"
#include "interpreter/calls/RechercheProcedure.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "project/code/ContexteExecution.h"
#include "project/contexts/ContexteVM.h"

namespace {

bool bCopieArguments(const SValeurVM* pArguments, uint32_t nArguments, CVM& cible) {
  // One cell more than the arguments, for their count. Room is made before the first push, so
  // false means that the target's stack is unchanged.
  if (cible.__nReserveCellules(nArguments + 1)) return false;
  for (uint32_t i = 0; i < nArguments; ++i) {
    *cible.pSommet() = {};
    // Copied, not moved: the caller pops its own arguments after the call.
    SValeurVM::Copie(pArguments[i], *cible.pSommet());
    cible.Empile();
  }
  cible.EmpileScalaire(zqEntier_4, nArguments);
  return true;
}

}  // namespace

/// Runs the procedure on the target, which writes the result into the caller's cell. The caller's cells stay.
int32_t CVM::__nExecuteProcedureFenetre(CVM& cible, const STReferenceObjet* pstObjet, STBlocCode* pstBloc,
                                        uint32_t nArguments, bool bResultat, uint32_t nDrapeaux) {
  const EntreeVM entree(cible);
  if (!cible.__EmpileExecution(kExecutionProcedure, pstBloc)) return kAppelErreur;
  // From the top, the caller's stack holds the count, the arguments and the result. With two
  // arguments the first is Cellule(3) and the result Cellule(4).
  const SValeurVM* const pArguments = &Cellule(nArguments + 1);
  SValeurVM& resultat = Cellule(nArguments + 2);
  SEtatExecution& stEtat = cible.m_stEtat;
  if (&cible != this) stEtat.pclContexte = nullptr;
  stEtat.pclResultat = nullptr;
  stEtat.pclResultatExterne = nullptr;
  stEtat.pstResultatExterne = nullptr;
  // The target runs with the caller's call flags and gets its own back before its execution entry
  // is popped.
  const uint32_t nDrapeauxAppel = std::exchange(cible.m_nDrapeauxAppel, m_nDrapeauxAppel);

  int32_t nReponse = kAppelErreur;
  // Binding to the base instance is tried only when the flag is set and there is an object. If it
  // fails, nothing is copied.
  if ((!(nDrapeaux & kAppelBaseInstance) || !pstObjet || cible.__bLieInstanceContexteBase(*pstObjet)) &&
      bCopieArguments(pArguments, nArguments, cible)) {
    CContexteExecution* pclContexte = nullptr;
    nReponse = cible.nPrepareAppel(pstBloc, bResultat, nDrapeaux, &pclContexte);
    // Without a context there is nothing to execute, and what nPrepareAppel answered stands as the
    // result of the call.
    if (pclContexte) {
      CVM* const pclAutre = cible.m_pclAutre;
      if (&cible != this) cible.m_pclAutre = this;
      IFournisseurTraitements* const piFournisseur =
          std::exchange(cible.m_piFournisseurTraitements, m_piFournisseurTraitements);
      nReponse = cible.nExecuteContexte(pstObjet, *pclContexte, nArguments, bResultat, resultat,
                                        cible.m_pclObjetLie, cible.m_pclObjetLie);
      cible.m_piFournisseurTraitements = piFournisseur;
      cible.m_pclAutre = pclAutre;
    }
    // Inside the branch because the copies exist only here: the arguments and their count on the
    // target's stack.
    cible.Depile(nArguments + 1);
  }
  cible.m_nDrapeauxAppel = nDrapeauxAppel;
  cible.__DepileExecution();
  // On the way to a handler that waits further out, the caller stops by its own state.
  if (&cible != this && cible.m_nEtat >= kErreurAilleurs) cible.SetEtatExecution(kMarche);
  return nReponse;
}

/// The whole call, after which the caller's cells are as after any other.
int32_t CVM::nAppelleAilleurs(CVM& cible, const STReferenceObjet* pstObjet, STBlocCode* pstBloc,
                              uint32_t nArguments, bool bResultat, uint32_t nDrapeaux) {
  // The target starts with no pending error, so the value found after the call comes from this
  // call alone. Its former value is then put back, and the new one becomes the caller's. When
  // target and caller are the same machine, the new value wins, so a caller that needs the old one
  // must save it first.
  const uint32_t nErreurEnAttente = std::exchange(cible.m_nErreurEnAttente, 0);
  const int32_t nReponse =
      __nExecuteProcedureFenetre(cible, pstObjet, pstBloc, nArguments, bResultat, nDrapeaux);
  const uint32_t nErreurLaissee = std::exchange(cible.m_nErreurEnAttente, nErreurEnAttente);
  if (&cible != this) {
    if (nReponse == kAppelErreur) m_clErreur.Copie(cible.m_clErreur);
    if (nErreurLaissee) m_clErreurNonFatale.Copie(cible.m_clErreurNonFatale);
  }
  m_nErreurEnAttente = nErreurLaissee;
  Depile(nArguments + 1);
  // With two arguments, three cells went above; the result cell follows if nobody wants it or the
  // call failed, which makes four.
  if (!bResultat || nReponse == kAppelErreur) Depile();
  return nReponse;
}

int32_t CVM::__nExecuteProcedureContexte(const STReferenceObjet* pstObjet, STBlocCode* pstBloc,
                                         uint32_t nArguments, bool bResultat, uint32_t nDrapeaux) {
  // Used up by this call: with the field back to null, a later search is not tied to this context.
  // It must be set on entry.
  CContexteVM* const pclContexte = std::exchange(m_stEtat.pclContexteRecherche, nullptr);
  CVM* const pclCible = pclContexte->pclGetVMPourCle(m_pclThread);
  if (pclCible) return nAppelleAilleurs(*pclCible, pstObjet, pstBloc, nArguments, bResultat, nDrapeaux);
  m_clErreur.SetErreur(1063);
  // Count, arguments and result: the same cells that a failed nAppelleAilleurs takes away.
  Depile(nArguments + 2);
  return kAppelErreur;
}

bool CVM::nAppelleProcedureFenetre(CElement& fenetre, STBlocCode* pstBloc, uint32_t nArguments,
                                   bool bResultat, uint32_t nDrapeaux) {
  m_stEtat.pclContexteRecherche = nullptr;
  CVM* const pclFenetre = pclGetVMElement(fenetre);
  const bool bAutreThread = pclFenetre && pclFenetre->m_pclThread != m_pclThread;
  if (!pclFenetre) {
    m_clErreur.SetErreur(1060, fenetre.pszGetNom());
    m_clErreur.AjouteInfoDevTexte("Impossible de retrouver le contexte VM de la fenêtre");
  } else if (bAutreThread && pclFenetre->pclContexteProjet() != pclContexteProjet()) {
    m_clErreur.SetErreur(1141);
  } else {
    const ReferenceVM reference(*pclFenetre);
    // Another thread's machine lends its variables, never itself.
    CTableVariables* const pclVariables = m_pclVariables;
    // The procedure then runs on this machine, with the window's variables in place only until the
    // call returns.
    if (bAutreThread) m_pclVariables = pclFenetre->m_pclVariables;
    // Saved here because nAppelleAilleurs overwrites the field; nTermineAppel receives the old
    // value together with the answer.
    const uint32_t nErreurEnAttente = std::exchange(m_nErreurEnAttente, 0);
    const int32_t nReponse = nAppelleAilleurs(bAutreThread ? *this : *pclFenetre, nullptr, pstBloc,
                                              nArguments, bResultat, nDrapeaux);
    m_pclVariables = pclVariables;
    return nTermineAppel(nReponse, nErreurEnAttente, bResultat, nDrapeaux) != kAppelErreur;
  }
  Depile(nArguments + 2);
  return false;
}

int32_t CVM::nAppelleProcedureQualifiee(CElement& qualificatif, const char* pszNom, uint32_t nArguments,
                                        bool bResultat, uint32_t nDrapeaux) {
  switch (qualificatif.eGetGenreElement()) {
    case GE_PROPRIETE_CHAMP:
    case GE_PROPRIETE_PAGE: {
      CXSz szNom;
      ConstruitNomCompletObjet(qualificatif, szNom);
      const CVM* const pclFenetre = pclGetVMElement(qualificatif);
      if (!pclFenetre) {
        m_clErreur.SetErreur(1131, szNom.psz(), pszNom);
        break;
      }
      // The name is searched in the project of the window, not in that of the caller. The former
      // context returns before the result is tested, so the break below leaves nothing changed.
      CContexteVM* const pclContexte =
          std::exchange(m_stEtat.pclContexteRecherche, pclFenetre->pclContexteProjet());
      const auto pstCherche = [&](const char* pszPrefixe) {
        STRechercheProcedure stRecherche(pszNom, pszPrefixe);
        return bChercheProcedure(stRecherche, &m_clErreur) ? stRecherche.pstBloc : nullptr;
      };
      STBlocCode* pstBloc = pstCherche(szNom.psz());
      // The full name is tried as prefix first, then once more without its last part: "A.B.C",
      // then "A.B". It goes up no further.
      if (const char* const pszPoint = pstBloc ? nullptr : strrchr(szNom.psz(), '.')) {
        pstBloc = pstCherche(CXSz(szNom.psz(), pszPoint - szNom.psz()).psz());
      }
      m_stEtat.pclContexteRecherche = pclContexte;
      if (!pstBloc) break;
      return nAppelleProcedureFenetre(qualificatif, pstBloc, nArguments, bResultat, nDrapeaux) ? kAppelFait
                                                                                               : kAppelErreur;
    }
    case GE_VARIABLE:
    case GE_ELEMENT_ASSOCIATIF: {
      STReferenceObjet stObjet;
      if (!qualificatif.bCreeInstance(&stObjet, this, &m_clErreur)) break;
      // The plus turns the enumerator into an integer, so that both branches of the conditional
      // have the same type.
      const bool bFait =
          nAppelleMethodeReference(stObjet, pszNom, 0, nDrapeaux | (bResultat ? +kAppelResultat : 0));
      nLibereReference(stObjet);
      return bFait ? kAppelFait : kAppelErreur;
    }
    default:
      m_clErreur.SetErreur(1027, pszNom);
  }
  // A break above means that no call was made, so the count, the arguments and the result cell are
  // still there to pop.
  Depile(nArguments + 2);
  return kAppelErreur;
}
