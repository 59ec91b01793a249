// Procedures by the names that programs give them, and references to them.

#include "interpreter/calls/RechercheProcedure.h"

#include <cstring>

#include "composites/NiveauClasse.h"
#include "elements/Element.h"
#include "elements/ObjetModule.h"
#include "foundation/records/ObjetEnregistre.h"
#include "host/Application.h"
#include "interpreter/EntreeVM.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "project/code/ContexteExecution.h"
#include "project/contexts/components/Composants.h"
#include "project/contexts/ContexteVM.h"
#include "values/ActionsTypes.h"
#include "values/operators/Objets.h"

namespace {

enum Methode { kDeClasseOuInstance, kDeLObjet, kDeClasse };

CContexteVM* pclContextePrincipal() {
  return gpclApplication ? &gpclApplication->m_clContexte : nullptr;
}

CContexteVM* pclGetContexteRecherche(const CVM& vm, uint32_t nSelecteur) {
  if (vm.m_stEtat.pclContexteRecherche) return vm.m_stEtat.pclContexteRecherche;
  if (nSelecteur == kContextePrincipal) return pclContextePrincipal();
  CContexteVM* const pclProjet = vm.pclContexteProjet();
  if (nSelecteur != kContexteParent) return pclProjet;
  CContexteVM* const pclParent = pclProjet ? pclProjet->pclGetContexteParent() : nullptr;
  return pclParent ? pclParent : pclContextePrincipal();
}

/// The running frame remembers what was found; for programs that ask for it, so does the machine.
bool __bChercheDansContexte(CVM& vm, STRechercheProcedure& st, const char* pszPrefixe) {
  constexpr uint32_t kCacheVM = 2;
  CContexteExecution* const pclFrame = vm.m_stEtat.pclContexte;
  const bool bCacheVM = gpclApplication && gpclApplication->m_nOptionsExecution & kCacheVM;
  STCacheRecent::Trouvee trouvee;
  const auto bEnMemoire = [&](STCacheRecent& stCache) {
    return stCache.bChercheCacheRecent(st.pszNom, pszPrefixe, st.nSelecteur, trouvee);
  };
  if (!pclFrame || !(bEnMemoire(pclFrame->Recherches()) || (bCacheVM && bEnMemoire(vm.m_stRecherches)))) {
    CContexteVM* const pclContexte = pclGetContexteRecherche(vm, st.nSelecteur);
    const char* const pszAvant = std::exchange(st.pszPrefixe, pszPrefixe);
    const bool bTrouve = pclContexte && pclContexte->bChercheBlocProcedure(st);
    st.pszPrefixe = pszAvant;
    if (!bTrouve) return false;
    trouvee = {st.pstBloc, st.pclContexte};
    if (pclFrame) {
      pclFrame->Recherches().AjouteCacheRecent(st.pszNom, pszPrefixe, st.nSelecteur, trouvee);
      if (bCacheVM) vm.m_stRecherches.AjouteCacheRecent(st.pszNom, pszPrefixe, st.nSelecteur, trouvee);
    }
  }
  st.pstBloc = trouvee.pstBloc;
  st.pclContexte = trouvee.pclContexte;
  st.bDansComposant = trouvee.pclContexte != pclGetContexteRecherche(vm, st.nSelecteur);
  return true;
}

/// As the running code sees it: what belongs to its own element comes first.
bool bChercheNomSimple(CVM& vm, STRechercheProcedure& st) {
  if (st.pszPrefixe) return __bChercheDansContexte(vm, st, st.pszPrefixe);
  const CContexteExecution* const pclFrame = vm.m_stEtat.pclContexte;
  const STBlocCode* const pstBloc = pclFrame ? pclFrame->Module().pstBloc() : nullptr;
  if (pstBloc && pclFrame->m_stObjet.nGenre == GR_AUCUNE && !pstBloc->szNomConteneur.bEstVide() &&
      __bChercheDansContexte(vm, st, pstBloc->szNomConteneur.psz())) {
    return true;
  }
  if (vm.m_pclElementObjet) {
    if (__bChercheDansContexte(vm, st, vm.m_pclElementObjet->pszGetNom())) return true;
    CXSz szNom;
    ConstruitNomCompletObjet(*vm.m_pclElementObjet, szNom);
    if (__bChercheDansContexte(vm, st, szNom.psz())) return true;
  }
  return __bChercheDansContexte(vm, st, "");
}

bool bEchec(CXError* pclErreur, uint32_t nErreur, auto... inserts) {
  if (pclErreur) pclErreur->SetErreur(nErreur, inserts...);
  return false;
}

/// The prefix is the name of the class.
bool __bChercheMethode(CVM& vm, STRechercheProcedure& st, Methode eMethode, CXError* pclErreur) {
  const bool bInstance =
      st.stObjet.nGenre == GR_INSTANCE && bInstanceVivante(static_cast<CInstanceClasse*>(st.stObjet.pObjet));
  if (bInstance && eMethode != kDeClasse) {
    st.pstBloc = pclTrouveMethode(st.stObjet, st.pszNom, 0, nullptr);
    if (st.pstBloc) return true;
  }
  CContexteVM* const pclProjet = vm.pclContexteProjet();
  CDescriptionClasse* const pclClasse =
      pclProjet ? pclProjet->pclResoutNomQualifie(st.pszPrefixe, pclErreur) : nullptr;
  if (!pclClasse) return false;
  SMethodeClasse stMethode;
  if (!bChercheMethodeClasse(*pclClasse, st.pszNom, stMethode)) {
    return bEchec(pclErreur, 2404, st.pszNom, st.pszPrefixe);
  }
  if (eMethode == kDeClasse && !stMethode.bGlobale) return bEchec(pclErreur, 2412, st.pszNom, st.pszPrefixe);
  if (eMethode == kDeLObjet && stMethode.bGlobale) return bEchec(pclErreur, 2415, st.pszNom, st.pszPrefixe);
  if (!stMethode.bGlobale && !bInstance) return bEchec(pclErreur, 2416, st.pszNom);
  if (stMethode.bGlobale && st.stObjet.nGenre != GR_AUCUNE) nLibereReference(st.stObjet);
  st.pstBloc = vm.pclChercheBlocCodeContexte(stMethode.stCle);
  return st.pstBloc || bEchec(pclErreur, 2408, st.pszPrefixe);
}

/// ':name', '::name' and 'Class::name'.
bool bChercheAvecDeuxPoints(CVM& vm, STRechercheProcedure& st, CXError* pclErreur) {
  const char* const pszDeuxPoints = strchr(st.pszNom, ':');
  const bool bDouble = pszDeuxPoints[1] == ':';
  const char* const pszMethode = pszDeuxPoints + 1 + bDouble;
  if (pszDeuxPoints != st.pszNom) {
    const CXSz szClasse(st.pszNom, pszDeuxPoints - st.pszNom);
    if (!bDouble) return bEchec(pclErreur, 2412, pszMethode, szClasse.psz());
    st.pszNom = pszMethode;
    st.pszPrefixe = szClasse.psz();
    return __bChercheMethode(vm, st, kDeClasse, pclErreur);
  }
  const CContexteExecution* const pclFrame = vm.m_stEtat.pclContexte;
  if (!pclFrame || pclFrame->m_stObjet.nGenre == GR_AUCUNE) return bEchec(pclErreur, 2413, pszMethode);
  const CXSz szClasse(pszNomClasse(pclFrame->m_stObjet));
  st.pszNom = pszMethode;
  st.pszPrefixe = szClasse.psz();
  if (!bDouble) CopieReferenceObjet(pclFrame->m_stObjet, st.stObjet);
  return __bChercheMethode(vm, st, bDouble ? kDeClasse : kDeLObjet, pclErreur);
}

bool bCherche(CVM& vm, STRechercheProcedure& st, CXError* pclErreur) {
  if (!st.pszNom || !*st.pszNom) return bEchec(pclErreur, 1027, "");
  const char* const pszNom = st.pszNom;
  const char* const pszPoint = strchr(pszNom, '.');
  if (!pszPoint) {
    if (strchr(pszNom, ':')) return bChercheAvecDeuxPoints(vm, st, pclErreur);
    return bChercheNomSimple(vm, st) || bEchec(pclErreur, 1027, pszNom);
  }
  const CXSz szPremier(pszNom, pszPoint - pszNom);
  const char* const pszSecond = strchr(pszPoint + 1, '.');
  if (!pszSecond) {
    st.pszNom = pszPoint + 1;
    return __bChercheDansContexte(vm, st, szPremier.psz()) || bEchec(pclErreur, 1027, pszNom);
  }
  // The first part names a component. It stays the place of searches, so that the call runs there.
  CContexteVM* const pclDepart = pclGetContexteRecherche(vm, st.nSelecteur);
  CContexteVM* const pclComposant =
      pclDepart ? pclTrouveComposant(vm, szPremier.psz(), *pclDepart, pclErreur) : nullptr;
  if (!pclComposant) return false;
  vm.m_stEtat.pclContexteRecherche = pclComposant;
  st.nSelecteur = kContexteProjet;
  st.pszNom = pszSecond + 1;
  const CXSz szPrefixe(pszPoint + 1, pszSecond - pszPoint - 1);
  return __bChercheDansContexte(vm, st, szPrefixe.psz()) || bEchec(pclErreur, 1027, pszNom);
}

/// Which machine runs what a name without a qualifier has found.
CVM* pclGetVMProcedure(CVM& vm, const STRechercheProcedure& st) {
  if (st.nSelecteur != kContexteProjet || st.bDansComposant) {
    return st.pclContexte->pclGetVMPourCle(vm.m_pclThread);
  }
  if (!(vm.m_nDrapeauxLiaison & 1)) return &vm;
  for (CVM* pclVM = &vm; pclVM; pclVM = pclVM->m_pclParent) {
    if (pclVM->m_pclElementObjet &&
        st.pstBloc->szNomConteneur.bEgalSansCasse(pclVM->m_pclElementObjet->pszGetNom())) {
      return pclVM;
    }
  }
  return &vm;
}

/// The machine and the full name of a window, a page or something in them. Null: the name means none.
CVM* pclGetVMObjetNomme(CVM& vm, const char* pszNom, CXSz& szNomComplet) {
  IObjetModule* const piObjet = nChercheIdentifiant(pszNom, vm, 0, false, true);
  if (!piObjet) return nullptr;
  CVM* const pclVM = piObjet->pclGetVM();
  if (pclVM) ConstruitNomCompletObjet(*piObjet, szNomComplet);
  piObjet->Release();
  return pclVM;
}

/// Whether the code belongs to the context as a whole, not to an element with a machine of its own.
bool bCodeDuContexte(const STBlocCode& bloc, bool bMarque) {
  constexpr uint32_t kClasse = 4, kCollection = 7;
  if (!bloc.pstSource) return true;
  const uint32_t nGenre = bloc.pstSource->nGenreElement;
  return nGenre == kCollection || (nGenre == 0 && bloc.pstSource->szNom.bEstVide()) ||
         (nGenre == kClasse && !bMarque);
}

void __RemplitRefProcedure(CXObjetEnregistre& reference, CVM& vm, const STRechercheProcedure& st) {
  STBlocCode& bloc = *st.pstBloc;
  reference.m_bMarque = bloc.nDrapeaux & kBlocAppelable;
  if (bCodeDuContexte(bloc, reference.m_bMarque)) {
    reference.m_pclVM = st.pclContexte ? st.pclContexte->pclGetVMPourCle(vm.m_pclThread) : nullptr;
  } else {
    CXSz szNom;
    reference.m_pclVM =
        st.pszPrefixe && *st.pszPrefixe ? pclGetVMObjetNomme(vm, st.pszPrefixe, szNom) : nullptr;
    if (!reference.m_pclVM) reference.m_pclVM = &vm;
  }
  reference.m_nObjet = bloc.stCle.nObjet;
  reference.m_nCode = bloc.stCle.nCode;
  reference.m_pArgumentExecution = vm.m_stEtat.pclArgument1;
  reference.m_pstBloc = &bloc;
  if (st.stObjet.nGenre == GR_INSTANCE) {
    reference.SetObjetParent(static_cast<CInstanceClasse*>(st.stObjet.pObjet));
  }
}

}  // namespace

std::pair<void*, void*> ArgumentsExecution(const CVM& vm, const SOptionsAppel& stOptions,
                                           const CXObjetEnregistre& reference) {
  void* const pArgument = stOptions.pclObjet ? stOptions.pclObjet : reference.m_pArgumentExecution;
  if (pArgument) return {pArgument, pArgument};
  return {vm.m_stEtat.pclArgument1, vm.m_stEtat.pclArgument2};
}

bool bInstanceVivante(CInstanceClasse* pclInstance) {
  const auto pfnVerifie = ActionsType(zqInstance).pfnVerifie;
  return pclInstance && (!pfnVerifie || pfnVerifie(pclInstance, nullptr));
}

bool CVM::bChercheProcedure(STRechercheProcedure& stRecherche, CXError* pclErreur) {
  const char* const pszPrefixe = stRecherche.pszPrefixe;
  const uint32_t nSelecteur = stRecherche.nSelecteur;
  const bool bTrouve = bCherche(*this, stRecherche, pclErreur);
  stRecherche.pszPrefixe = pszPrefixe;
  stRecherche.nSelecteur = nSelecteur;
  return bTrouve;
}

int32_t CVM::nChercheProcedureEtVM(const char* pszNom, uint32_t nSelecteur, STRechercheProcedure& stRecherche,
                                   CVM** ppclVM) {
  const auto bTrouve = [&](const char* pszCherche, const char* pszPrefixe) {
    stRecherche.pszNom = pszCherche;
    stRecherche.pszPrefixe = pszPrefixe;
    stRecherche.nSelecteur = nSelecteur;
    return bChercheProcedure(stRecherche, &m_clErreur);
  };
  const char* const pszPoint = strrchr(pszNom, '.');
  if (!pszPoint) {
    if (!bTrouve(pszNom, nullptr)) return kNonTrouvee;
    *ppclVM = pclGetVMProcedure(*this, stRecherche);
    return *ppclVM ? kTrouvee : kRechercheEchouee;
  }

  const CXSz szObjet(pszNom, pszPoint - pszNom);
  CXSz szNomComplet(szObjet);
  *ppclVM = pclGetVMObjetNomme(*this, szObjet.psz(), szNomComplet);
  if (!*ppclVM) {
    CContexteVM* const pclParent = pclGetContexteRecherche(*this, kContexteParent);
    CContexteVM* const pclComposant =
        pclParent ? pclTrouveComposant(*this, szObjet.psz(), *pclParent, nullptr) : nullptr;
    if (pclComposant) *ppclVM = pclComposant->pclGetVMPourCle(m_pclThread);
  }
  if (*ppclVM) {
    CContexteVM* const pclAvant =
        std::exchange(m_stEtat.pclContexteRecherche, (*ppclVM)->pclContexteProjet());
    const bool bFait = bTrouve(pszPoint + 1, szNomComplet.psz());
    m_stEtat.pclContexteRecherche = pclAvant;
    stRecherche.pszPrefixe = nullptr;
    return bFait ? kTrouvee : kNonTrouvee;
  }
  CContexteVM* const pclAvant = m_stEtat.pclContexteRecherche;  // a component's name changes it
  const bool bFait = bTrouve(pszNom, nullptr);
  m_stEtat.pclContexteRecherche = pclAvant;
  if (!bFait) {
    m_clErreur.SetErreur(1027, pszNom);
    m_clErreur.AjouteInfoDev("Impossible de retrouver le contexte VM de l'objet parent : %1", szObjet.psz());
    return kRechercheEchouee;
  }
  *ppclVM = stRecherche.pclContexte->pclGetVMPourCle(m_pclThread);
  return *ppclVM ? kTrouvee : kRechercheEchouee;
}

CXObjetEnregistre* CVM::pclGetProcedureValeur(const STDesignationProcedure& stDesignation, bool bNouvelle,
                                              CXError* pclErreur) {
  // A pointer into the stack stands for the procedure value there: its cell has an empty text at that place.
  constexpr size_t kPlaceNom = 8;
  const auto* const pBase = reinterpret_cast<const char*>(m_pBase);
  if (stDesignation.pszNom > pBase && stDesignation.pszNom < reinterpret_cast<const char*>(pSommet())) {
    const size_t nPlace = stDesignation.pszNom - pBase;
    const SValeurVM& valeur = m_pBase[nPlace / sizeof(SValeurVM)];
    const bool bReference =
        nPlace % sizeof(SValeurVM) == kPlaceNom && valeur.stType.wCodeNu() == zqReferenceProcedure;
    CXObjetEnregistre* const pstSeule = bReference ? pstGetSeuleProcedure(valeur.pContenu()) : nullptr;
    if (!pstSeule) ::bEchec(pclErreur, 1177);
    return pstSeule;
  }
  STRechercheProcedure stRecherche(stDesignation.pszNom, stDesignation.pszPrefixe);
  stRecherche.nSelecteur = stDesignation.nSelecteur;
  CContexteVM* const pclAvant = m_stEtat.pclContexteRecherche;
  CXObjetEnregistre* pstReference = nullptr;
  if (bChercheProcedure(stRecherche, pclErreur)) {
    if (pclErreur) pclErreur->Vide();
    CListeRefProcedures& liste = gpclApplication->m_clProcedures;
    if (bNouvelle) {
      pstReference = liste.pstAjoute();
      if (pstReference) __RemplitRefProcedure(*pstReference, *this, stRecherche);
    } else {
      CXObjetEnregistre modele;
      __RemplitRefProcedure(modele, *this, stRecherche);
      pstReference = liste.pstTrouveOuAjoute(modele);
    }
    if (!pstReference && pclErreur) pclErreur->SetErreur(1063);
  }
  m_stEtat.pclContexteRecherche = pclAvant;
  return pstReference;
}

// What component modules ask

int32_t CVM::bChercheProcedureParNom(const char* pszNom, const char* pszPrefixe, uint64_t* pnObjet,
                                     uint32_t* pnCode, CXError* pclErreur, int32_t* pbMarque) {
  STRechercheProcedure stRecherche(pszNom, pszPrefixe);
  if (!bChercheProcedure(stRecherche, pclErreur)) return false;
  const STBlocCode& bloc = *stRecherche.pstBloc;
  *pnObjet = bloc.stCle.nObjet;
  *pnCode = bloc.stCle.nCode;
  if (pbMarque) *pbMarque = bloc.nDrapeaux & kBlocAppelable;
  return true;
}

int32_t CVM::bGetRefProcedure(const char* pszNom, const char* pszPrefixe, CXObjetEnregistre** ppstReference,
                              CXError* pclErreur, int32_t* pbMarque) {
  *ppstReference = pclGetProcedureValeur({.pszNom = pszNom, .pszPrefixe = pszPrefixe}, false, pclErreur);
  if (*ppstReference && pbMarque) *pbMarque = (*ppstReference)->m_bMarque;
  return *ppstReference != nullptr;
}

CXObjetEnregistre* CVM::pstGetRefProcedure(const char* pszNom, const char* pszPrefixe, CXError* pclErreur) {
  STDesignationProcedure stDesignation{.pszNom = pszNom, .pszPrefixe = pszPrefixe};
  return pstGetRefProcedureDesignee(&stDesignation, pclErreur, 0);
}

CXObjetEnregistre* CVM::pstGetRefProcedureDesignee(STDesignationProcedure* pstDesignation, CXError* pclErreur,
                                                   uint32_t) {
  CXObjetEnregistre* const pstReference = pclGetProcedureValeur(*pstDesignation, false, pclErreur);
  if (pstReference) pstReference->AddRef();
  return pstReference;
}

int32_t CVM::nAppelleRefProcedure(CXObjetEnregistre* pstReference, void* pclObjet, uint32_t nArguments,
                                  uint32_t nDrapeaux) {
  const SOptionsAppel stOptions = std::exchange(m_stOptions, {});
  const auto [pArgument1, pArgument2] = ArgumentsExecution(*this, stOptions, *pstReference);
  const ReferenceVM reference(*this);
  CVM* const pclAppelant = m_pclThread ? m_pclThread->m_pclVM : nullptr;
  if (pclAppelant) pclAppelant->AddRef();
  CVM* const pclAvant = std::exchange(m_pclAutre, pclAppelant);
  const int32_t nReponse =
      __nExecuteCode(stOptions, {pstReference->m_nObjet, pstReference->m_nCode}, pstReference->m_pclInstance,
                     pclObjet, pArgument1, pArgument2, nArguments, nDrapeaux);
  m_pclAutre = pclAvant;
  if (pclAppelant) pclAppelant->Release();
  return nReponse;
}
