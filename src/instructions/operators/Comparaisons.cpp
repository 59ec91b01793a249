// Comparisons of values of any type, of three in a row, and with a list.

#include "instructions/Instruction.h"
#include "values/operators/Operateurs.h"

namespace {

// Compares the top cells of the stack and either pushes a boolean or jumps when the answer is
// false. A descriptor pairs an operator function with an optional inversion, so that six functions
// serve nine comparisons. The plain and jumping instructions bind a descriptor at compile time
// through templates, while the double comparison finds its two by opcode at run time. Cellule(1)
// is the top and so the right operand. Operands are popped before an error is processed.
struct SComparaison {
  uint8_t nOpcode;
  OperateurComparaison* pfn;
  const char* pszTexte;
  bool bInverse = false;

  /// The cells keep their values, but an object may become what it stands for.
  bool bCompare(CVM& vm, SValeurVM& gauche, SValeurVM& droite, bool& bResultat, bool& bNul) const {
    bResultat = bNul = false;
    if (!pfn(gauche, droite, pszTexte, bResultat, bNul, &vm, &vm.m_clErreur)) return false;
    // 3 <= 3 runs bOpSuperieur, gets false and turns it into true. A failure returns earlier, so
    // it is not inverted.
    bResultat ^= bInverse;
    return true;
  }
};

constexpr SComparaison kDifferent{49, bOpEgalite, "<>", true};
constexpr SComparaison kInferieur{50, bOpInferieur, "<"};
constexpr SComparaison kInferieurEgal{51, bOpSuperieur, "<=", true};
constexpr SComparaison kEgal{52, bOpEgalite, "="};
constexpr SComparaison kSuperieurEgal{53, bOpInferieur, ">=", true};
constexpr SComparaison kSuperieur{54, bOpSuperieur, ">"};
constexpr SComparaison kPresqueEgal{56, bOpPresqueEgal, "~="};
constexpr SComparaison kCommence{127, bOpCommencePar, "[="};
constexpr SComparaison kSoupleEgal{133, bOpSoupleEgal, "~~"};

/// The typed forms compare what has their types as the general ones do. Null: no comparison.
const SComparaison* pstComparaison(uint8_t nOpcode) {
  // The first six must stay in opcode order, since the typed opcodes index them: 144 - 142 = 2
  // gives kInferieurEgal.
  constexpr const SComparaison* kToutes[] = {&kDifferent,   &kInferieur,     &kInferieurEgal,
                                             &kEgal,        &kSuperieurEgal, &kSuperieur,
                                             &kPresqueEgal, &kCommence,      &kSoupleEgal};
  for (const int nPremier : {142, 148, 167}) {  // integers, reals, strings
    if (nOpcode >= nPremier && nOpcode < nPremier + 6) return kToutes[nOpcode - nPremier];
  }
  // These typed forms lie outside the runs of six.
  switch (nOpcode) {
    case 174:
      return &kPresqueEgal;
    case 175:
      return &kSoupleEgal;
    case 202:
      return &kCommence;
  }
  for (const SComparaison* const pst : kToutes) {
    if (pst->nOpcode == nOpcode) return pst;
  }
  return nullptr;
}

template <const SComparaison& stComparaison>
void Compare(CVM& vm) {
  bool bResultat, bNul;
  const bool bFait = stComparaison.bCompare(vm, vm.Cellule(2), vm.Cellule(1), bResultat, bNul);
  vm.Depile(2);
  // When the run goes on after a failure, a cell is still pushed, so the depth is that of a
  // success.
  if (!bFait && !vm.__bTraiteErreur(vm.m_clErreur)) return;
  vm.EmpileScalaire(bNul ? zqBooléen | kTypeNull : zqBooléen, int32_t{bResultat});
}

// A comparison with null does not jump.
template <const SComparaison& stComparaison>
void CompareEtSaute(CVM& vm) {
  // Read first, so that the position stands past the operand when no jump follows.
  const auto nDeplacement = vm.Operande<int32_t>();
  bool bResultat, bNul;
  const bool bFait = stComparaison.bCompare(vm, vm.Cellule(2), vm.Cellule(1), bResultat, bNul);
  vm.Depile(2);
  if (!bFait) return static_cast<void>(vm.__bTraiteErreur(vm.m_clErreur));
  if (!bNul && !bResultat) Saute(vm, nDeplacement);
}

}  // namespace

#define COMPARE(Nom)               \
  void Instr##Nom(CVM& vm) {       \
    Compare<k##Nom>(vm);           \
  }                                \
  void Instr##Nom##Saut(CVM& vm) { \
    CompareEtSaute<k##Nom>(vm);    \
  }
COMPARE(Different)
COMPARE(Inferieur)
COMPARE(InferieurEgal)
COMPARE(Egal)
COMPARE(SuperieurEgal)
COMPARE(Superieur)
COMPARE(PresqueEgal)
COMPARE(Commence)
COMPARE(SoupleEgal)

// a < b < c: the second comparison is made only when the first one is true.
void InstrComparaisonDouble(CVM& vm) {
  const SComparaison* const pstPremiere = pstComparaison(vm.Operande<uint8_t>());
  const SComparaison* const pstSeconde = pstComparaison(vm.Operande<uint8_t>());
  if (!pstPremiere || !pstSeconde) return RefuseCode(vm);
  bool bResultat, bNul;
  bool bFait = pstPremiere->bCompare(vm, vm.Cellule(3), vm.Cellule(2), bResultat, bNul);
  // For 1 < 5 < 3 the first is true and the second gives false; for 5 < 1 < 9 the false of the
  // first already is the answer.
  if (bFait && bResultat) bFait = pstSeconde->bCompare(vm, vm.Cellule(2), vm.Cellule(1), bResultat, bNul);
  vm.Depile(3);
  if (!bFait && !vm.__bTraiteErreur(vm.m_clErreur)) return;
  vm.EmpileScalaire(zqBooléen, int32_t{bResultat});
}

void InstrDansListe(CVM& vm) {
  const auto nValeurs = vm.Operande<uint32_t>();
  // The list and the value under it need nValeurs + 1 cells: with 3 values, 3 cells are refused
  // and 4 pass.
  if (nValeurs >= static_cast<uint32_t>(vm.pSommet() - vm.m_pBase)) return RefuseCode(vm);
  bool bTrouvee = false, bFait = true;
  // From the deepest value up to the top, ending at the first match or failure. An empty list
  // leaves false.
  for (uint32_t nRang = nValeurs; bFait && !bTrouvee && nRang > 0; --nRang) {
    bool bEgale, bNul;
    bFait = kEgal.bCompare(vm, vm.Cellule(nValeurs + 1), vm.Cellule(nRang), bEgale, bNul);
    bTrouvee = bEgale && !bNul;
  }
  vm.Depile(nValeurs + 1);
  if (!bFait && !vm.__bTraiteErreur(vm.m_clErreur)) return;
  vm.EmpileScalaire(zqBooléen, int32_t{bTrouvee});
}
