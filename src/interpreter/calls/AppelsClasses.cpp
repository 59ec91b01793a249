// Constructors, destructors and methods.

#include "composites/NiveauClasse.h"
#include "interpreter/VM.h"
#include "project/contexts/ContexteVM.h"
#include "values/ActionsTypes.h"

namespace {

STNiveauClasse* pstNiveau(const STReferenceObjet& stObjet) {
  return static_cast<STNiveauClasse*>(stObjet.pNiveau);
}

/// Code of a class runs where the class comes from.
void ChoisitContexte(CVM& vm, CDescriptionClasse& classe) {
  // The field is left alone when the class has no context or comes from the machine's own.
  CContexteVM* const pclContexte = pclGetContexteClasse(classe);
  if (pclContexte && pclContexte != vm.pclContexteProjet()) vm.m_stEtat.pclContexteRecherche = pclContexte;
}

/// Counts as a level of calls of its own.
struct Niveau {
  explicit Niveau(CVM& vm) : vm(vm) { ++vm.m_nProfondeur; }
  ~Niveau() { --vm.m_nProfondeur; }
  CVM& vm;
};

/// A destructor that fails keeps nothing else from going.
bool bDetruitNiveau(CVM& vm, STReferenceObjet stObjet) {
  // Own destructor first, then the members, then the bases by recursion, so a destructor still
  // finds its members and bases intact. stObjet is a copy: moving its level to a base does not
  // reach the caller.
  STNiveauClasse& stNiveau = *pstNiveau(stObjet);
  bool bFait = true;
  if (STBlocCode* const pstBloc = pclGetDestructeur(*stNiveau.pclClasse)) {
    ChoisitContexte(vm, *stNiveau.pclClasse);
    vm.EmpileScalaire(zqInconnu, 0);
    vm.EmpileScalaire(zqEntier_4, 0);
    bFait = vm.nAppelleProcedure(&stObjet, pstBloc, 0, false, 0) != kAppelErreur;
  }
  // &= instead of &&, so that this step and the bases are carried out even after a failure.
  bFait &= bLibereReferencesMembres(stObjet, vm);
  for (uint32_t i = 0; i < stNiveau.nBases; ++i) {
    stObjet.pNiveau = &stNiveau.ptabBases[i];
    bFait &= bDetruitNiveau(vm, stObjet);
  }
  return bFait;
}

}  // namespace

// A negative nNiveau means the object's own class, any other the direct base with that index. An
// index past the last base is treated like a class without constructor: the cells are dropped and
// the answer is kAppelSansEffet.
int32_t CVM::nAppelleConstructeur(const STReferenceObjet& stObjet, int32_t nNiveau, uint32_t nArguments) {
  STReferenceObjet stVue = stObjet;
  STNiveauClasse* pst = pstNiveau(stObjet);
  if (pst && nNiveau >= 0)
    pst = static_cast<uint32_t>(nNiveau) < pst->nBases ? &pst->ptabBases[nNiveau] : nullptr;
  STBlocCode* const pstBloc = pst ? pclGetConstructeur(*pst->pclClasse) : nullptr;
  if (!pstBloc) {
    Depile(nArguments + 2);
    return kAppelSansEffet;
  }
  stVue.pNiveau = pst;
  ChoisitContexte(*this, *pst->pclClasse);
  const Niveau niveau(*this);
  // The base context is bound for the object's own class only, not again for its bases.
  const uint32_t nDrapeaux = nNiveau < 0 ? uint32_t{kAppelBaseInstance} : 0;
  const int32_t nReponse = nAppelleProcedure(&stVue, pstBloc, nArguments, false, nDrapeaux);
  return nReponse == kAppelErreur ? kAppelErreur : kAppelFait;  // it may have nothing to do
}

bool CVM::AppelleDestructeurs(const STReferenceObjet& stObjet) {
  if (m_bFermeture || m_nEtat > kVersAutreVM) return true;
  // A machine that is already stopping could not run destructors, so it is set running for them.
  // Afterwards the higher of the two states stands.
  const int32_t nEtat = std::exchange(m_nEtat, kMarche);
  const bool bFait = bDetruitNiveau(*this, stObjet);
  if (m_nEtat < nEtat) m_nEtat = nEtat;  // a stop that a destructor has caused holds
  return bFait;
}

bool CVM::nAppelleMethodeReference(const STReferenceObjet& stObjet, const char* pszNom, uint32_t nSignature,
                                   uint32_t nDrapeaux) {
  // Read before anything else, because the refusals below need it to drop the call's cells.
  const auto nArguments = Cellule().Contenu<uint32_t>();
  if (stObjet.nGenre < GR_VALEUR || stObjet.nGenre >= GR_OBJET_NATIF) {
    if (stObjet.nGenre == GR_OBJET_NATIF || stObjet.nGenre == GR_OBJET_EXTERNE) {
      SignaleAbsence("CVM::nAppelleMethodeReference");
    } else {
      m_clErreur.SetErreur(2403, "");
    }
    Depile(nArguments + 2);
    return false;
  }
  // The search works on a copy, and the class whose context is chosen is then read from the level
  // in that copy.
  STReferenceObjet stVue = stObjet;
  STBlocCode* const pstBloc = pclTrouveMethode(stVue, pszNom, nSignature, &m_clErreur);
  if (!pstBloc) {
    Depile(nArguments + 2);
    return false;
  }
  ChoisitContexte(*this, *pstNiveau(stVue)->pclClasse);
  return nAppelleProcedure(&stVue, pstBloc, nArguments, nDrapeaux & kAppelResultat, nDrapeaux) !=
         kAppelErreur;
}

// True at once for what is no instance and for classes that ask for no base context. Otherwise the
// context must be ready before the instance is bound to it.
bool CVM::__bLieInstanceContexteBase(const STReferenceObjet& stObjet) {
  if (stObjet.nGenre != GR_INSTANCE || !bDemandeContexteBase(*pstNiveau(stObjet)->pclClasse)) return true;
  return bInitContexteBase(1) && bLieInstance(stObjet, *this);
}

bool CVM::__bReferenceInstance(CInstanceClasse* pclInstance, STReferenceObjet& stObjet) {
  const SActionsType& stActions = ActionsType(zqInstance);
  if (!stActions.pfnVerifie || !stActions.pfnReference) {
    SignaleAbsence("CVM::__bReferenceInstance");
    return false;
  }
  // The object is checked before a reference to it is made. __bLanceAppelDiffere relies on this
  // refusal to drop calls whose object is gone.
  if (!stActions.pfnVerifie(pclInstance, &m_clErreur)) return false;
  SValeurVM instance;
  // The cell only carries the instance to pfnReference and is freed at once; the caller later
  // gives back the reference in stObjet with nLibereReference.
  instance.SetInstance(pclInstance);
  stActions.pfnReference(instance, stObjet);
  instance.Libere(this);
  return true;
}
