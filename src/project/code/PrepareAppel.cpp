// The variables of a frame: its arguments, its locals, and those that its code declares for everybody.

#include "interpreter/VM.h"
#include "project/code/ContexteExecution.h"

// Binds in a fixed order: the count is checked first, then parameters and locals are bound, then
// the globals. The argument cells are noted before the early return, so a lent frame knows them
// too.
bool CContexteExecution::bPrepareAppel(uint32_t nArguments, bool bListeVariable, bool bDetail) {
  constexpr uint8_t kSansParametres = 255;
  const CModuleCode& module = *m_pclModule;
  m_nArguments = nArguments;
  m_pclArguments = &m_pclVM->Cellule();
  if (module.nGenre() == kSansParametres || eEtat() == kLiee) return true;  // kLiee: lent by another frame
  if (!module.bVerifieNbParametres(nArguments, bListeVariable, bDetail, &m_pclVM->m_clErreur)) return false;
  // Every optional parameter starts as not passed; bLieParametres clears the bits of those that
  // arrive.
  if (module.nParametresMaximum() > module.nParametresMinimum()) m_tabNonPasses.set();
  if ((module.stLocales().nNombre || nArguments) && !bLieParametres()) return false;
  return !module.stGlobales().nNombre || bLieGlobales();
}

// The arguments lie just below the cell noted by bPrepareAppel, so the first is m_nArguments cells
// back. Surplus arguments get room behind the declared locals: with 3 declared and 5 passed, 2
// more places are allocated.
bool CContexteExecution::bLieParametres() {
  const CModuleCode& module = *m_pclModule;
  CVM& vm = *m_pclVM;
  const uint32_t nMinimum = module.nParametresMinimum();
  SValeurVM* const pclPremier = m_pclArguments - m_nArguments;
  const uint32_t nDeclares = module.nParametresMaximum();
  if (!bAlloue(module.stLocales(), vm, m_nArguments > nDeclares ? m_nArguments - nDeclares : 0)) return false;

  for (const STDescripteurVariable& st : module.stLocales()) {
    SValeurVM* pclArgument = nullptr;
    // A local that is no parameter holds 0xFFFF here, fails this test and is bound without an
    // argument.
    if (st.wParametre < m_nArguments) {
      // An argument without a type code counts as left out. That is an error below the minimum;
      // above it the bit stays set. With a minimum of 1, parameter 2 owns bit 1.
      if (pclPremier[st.wParametre].stType.wCodeNu()) {
        pclArgument = &pclPremier[st.wParametre];
        if (st.wParametre >= nMinimum) m_tabNonPasses.reset(st.wParametre - nMinimum);
      } else if (st.wParametre < nMinimum) {
        vm.m_clErreur.SetErreur(1083, st.wParametre + 1);
        return false;
      }
    }
    if (bLieVariable(st.nIndice, pclArgument, vm, m_nModeLiaison)) continue;
    if (pclArgument) vm.m_clErreur.SetMessage(1190, st.wParametre + 1);
    return false;
  }
  for (uint32_t i = nDeclares; i < m_nArguments; ++i) {
    if (!pclPremier[i].stType.wCodeNu()) {
      vm.m_clErreur.SetErreur(1083, i + 1);
      return false;
    }
    // With 3 declared parameters, argument 3 takes the first place after the locals and argument 4
    // the next.
    const uint32_t nPlace = module.stLocales().nNombre + i - nDeclares;
    if (bLieVariable(nPlace, &pclPremier[i], vm, m_nModeLiaison)) continue;
    vm.m_clErreur.SetMessage(1190, i + 1);
    return false;
  }
  TermineLiaison();
  return true;
}

bool CContexteExecution::bLieGlobales() {
  CTableVariables* const pclTable = pclTableGlobales();
  if (!pclTable) {
    m_pclVM->m_clErreur.SetErreur(1016, m_pclModule->pszNomModule());
    return false;
  }
  // Only the first frame to find the table empty fills it; later ones must not bind again, or they
  // would reset values in use.
  if (pclTable->eEtat() != kVide) return true;  // they outlive the code that declares them
  if (!pclTable->bAlloueGlobales(*m_pclModule, *m_pclVM)) return false;
  for (uint32_t i = 0; i < pclTable->nNombre(); ++i) {
    if (!pclTable->bLieVariable(i, nullptr, *m_pclVM, m_nModeLiaison)) return false;
  }
  pclTable->TermineLiaison();
  return true;
}

// The kind in the code's key chooses the table, whereas the module's own kind only tells the two
// class blocks apart. The result can be null, which bLieGlobales reports as 1016.
CTableVariables* CContexteExecution::pclTableGlobales() {
  constexpr uint32_t kGenreCollection = 0xB, kGenreClasse = 0x1D;
  constexpr uint8_t kModuleSecondBloc = 209;
  switch (m_pclModule->stCle().nGenre()) {
    case kGenreCollection:
      return static_cast<CTableVariables*>(pclGetElement());
    case kGenreClasse:
      return static_cast<CTableVariables*>(
          m_pclVM->m_tabBlocsClasse[m_pclModule->nGenre() == kModuleSecondBloc ? 1 : 0]);
    default:
      return m_pclVM->m_pclVariables;
  }
}
