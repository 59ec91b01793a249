/*
 * Builds the handlers that a frame keeps for errors and exceptions, either from operands in the
 * code or from values that the program passes while it runs. Both ways sort the kind by its low 16
 * bits and then attach what it needs: a value to return, a text to show or a procedure to call. A
 * handler made at run time is filled completely before it becomes the head of the current frame's
 * list, so a failure leaves the list as it was. The search for a handler later looks at that head.
 */
#include "interpreter/errors/Traitement.h"

#include "foundation/strings/Chaine.h"
#include "host/AffichageErreurs.h"
#include "instructions/Instruction.h"
#include "interpreter/calls/RechercheProcedure.h"
#include "project/contexts/components/Composants.h"
#include "project/contexts/ContexteVM.h"
#include "values/access/Lectures.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

// The mask removes bits such as kEpAvecMessage: 0x80000112 becomes 0x112 and is recognised.
bool bRenvoie(uint32_t nGenre) {
  return (nGenre & 0xFFFF) == kEpRenvoyer || (nGenre & 0xFFFF) == kEpRenvoyerErreur;
}
bool bAffiche(uint32_t nGenre) {
  return (nGenre & 0xFFFF) >= kEpAfficheFinTraitement && (nGenre & 0xFFFF) <= kEpAffiche;
}

bool bGardeValeur(STDescripteurTraitement& st, SValeurVM& valeur, CVM& vm, CXError* pclErreur) {
  st.pclValeur = std::make_unique<CValeurDynamique>();
  return bValeurVersDynamique(valeur, *st.pclValeur, &vm, pclErreur);
}

// The operands are 8 bytes, 4 bytes, then a name of 4 or 8, and must be read in this order. All
// are taken before anything can fail. An empty component name leaves the search in the project's
// context.
bool bLitProcedure(CVM& vm, STDescripteurTraitement& st, bool bNomLong) {
  const auto nObjet = vm.Operande<uint64_t>();
  const auto nCode = vm.Operande<uint32_t>();
  const uint64_t nNom = bNomLong ? vm.Operande<uint64_t>() : vm.Operande<uint32_t>();
  const char* const pszComposant = vm.Contexte().Module().pszTexte(nNom);
  CContexteVM* pclContexte = vm.pclContexteProjet();
  if (pclContexte && *pszComposant) {
    pclContexte = pclTrouveComposant(vm, pszComposant, *pclContexte, &vm.m_clErreur);
    if (!pclContexte) return false;
  }
  st.pstProcedure = pclContexte ? pclContexte->pclTrouveBlocCode({nObjet, nCode}) : nullptr;
  if (!st.pstProcedure) {
    vm.m_clErreur.SetErreur(1052);
    return false;
  }
  st.pclContexte = pclContexte;
  return true;
}

}  // namespace

STDescripteurTraitement::STDescripteurTraitement(CVM& vm) : pclVM(&vm) {}
// Defined here because the header only declares CValeurDynamique, and unique_ptr needs the
// complete type to delete it.
STDescripteurTraitement::~STDescripteurTraitement() = default;

bool bLitDescripteurTraitement(CVM& vm, STDescripteurTraitement& st, bool bNomLong) {
  const auto nGenre = vm.Operande<uint32_t>();
  if (bRenvoie(nGenre)) {
    // A type code of 0 means that there is no value: the handler then stays at kEpCode, which is
    // still a success. The cell is removed in each case, even when the conversion fails.
    const bool bValeur = vm.Cellule().stType.wCode != 0;
    const bool bLue = !bValeur || bGardeValeur(st, vm.Cellule(), vm, &vm.m_clErreur);
    if (bValeur && bLue) st.nGenre = nGenre;
    vm.Depile();
    return bLue;
  }
  if ((nGenre & 0xFFFF) == kEpExecuteProcedure && !bLitProcedure(vm, st, bNomLong)) return false;
  // In web mode a display kind is dropped without an error and kEpCode remains.
  // bRemplitDescripteurTraitement refuses the same kind with error 1130.
  if (!bAffiche(nGenre) || !gbModeWeb) st.nGenre = nGenre;
  return true;
}

bool bRemplitDescripteurTraitement(CVM& vm, STDescripteurTraitement& st, uint32_t nGenre,
                                   SValeurVM* pclValeur, CXError* pclErreur) {
  st.nGenre = nGenre;
  if (bRenvoie(nGenre)) return !pclValeur || bGardeValeur(st, *pclValeur, vm, pclErreur);
  if (bAffiche(nGenre) && gbModeWeb) {
    if (pclErreur) pclErreur->SetErreur(1130);
    return false;
  }
  const bool bProcedure = (nGenre & 0xFFFF) == kEpExecuteProcedure;
  CXChaine texte;
  // Without a readable text a procedure has no name to look for, so the handler falls back to
  // kEpCode. The other kinds keep their kind and simply have no text.
  if (!pclValeur || !pclValeur->bLitElement(&vm, nullptr) || !bValeurVersChaine(*pclValeur, texte, nullptr)) {
    if (bProcedure) st.nGenre = kEpCode;
    return true;
  }
  if (!bProcedure) {
    st.szTexte.Affecte(texte.pszTexte());
    return true;
  }
  STRechercheProcedure stRecherche(texte.pszTexte());
  if (!vm.bChercheProcedure(stRecherche, pclErreur)) return false;
  if (stRecherche.stObjet.nGenre != GR_AUCUNE) nLibereReference(stRecherche.stObjet);
  st.pstProcedure = stRecherche.pstBloc;
  st.pclContexte = stRecherche.pclContexte ? stRecherche.pclContexte : vm.pclContexteProjet();
  return true;
}

bool CVM::__bInstalleTraitement(uint32_t nGenre, SValeurVM* pclValeur) {
  auto pst = std::make_unique<STDescripteurTraitement>(*this);
  if (!bRemplitDescripteurTraitement(*this, *pst, nGenre, pclValeur, &m_clErreur)) return false;
  STDescripteurTraitement*& pstPremier = Contexte().m_pstTraitementsException;
  pst->pstSuivant = pstPremier;
  // From here the frame's list owns the handler. Until then the unique_ptr frees it on failure.
  pstPremier = pst.release();
  return true;
}

bool CVM::bChangeTraitementErreur(uint32_t nGenre, SValeurVM* pclValeur, CXError* pclErreur) {
  auto pst = std::make_unique<STDescripteurTraitement>(*this);
  if (!bRemplitDescripteurTraitement(*this, *pst, nGenre, pclValeur, pclErreur)) return false;
  STDescripteurTraitement*& pstPremier = Contexte().m_pstTraitementsErreur;
  pst->pstSuivant = pstPremier;
  pstPremier = pst.release();
  // For modules with this bit the current frame is also retained, so that it outlasts its own end
  // for a later error.
  if (Contexte().Module().nGenre() & 8) __RetientContexteErreur();
  return true;
}
