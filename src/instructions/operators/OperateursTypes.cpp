// Operators on operands whose types the compiler knows: integers of 4 bytes, reals of 8 bytes, booleans. The
// null mark does not count here. Whatever else the cells hold goes to the general operators.

#include <concepts>
#include <cstdint>

#include "instructions/Instruction.h"
#include "values/operators/Reels.h"

namespace {

// Computes and compares integers, reals and booleans directly in the cells, once a type check has
// passed. An integer result that outgrows 4 bytes is stored in 8, so the integer instructions also
// accept 8-byte operands, in CalculeLarge and CompareLarges or through nEntier. Other types go to
// the general instruction with the stack and p unchanged. Comparisons and logic end in Conclut,
// which pushes or jumps; divisions end in RangeQuotient. p is the place in the code, handed from
// function to function and returned.
template <uint16_t wType>
bool bDeType(const CVM& vm) {
  // XOR leaves the bits in which a code differs from wType, OR gathers those of both cells, and
  // the mask drops what lies outside the type.
  const int nEcart = (vm.Cellule(1).stType.wCode ^ wType) | (vm.Cellule(2).stType.wCode ^ wType);
  return (nEcart & kMasqueType) == 0;
}
/// Not so where an operator before has given 8 bytes.
bool bCourts(const CVM& vm) {
  return bDeType<zqEntier_4>(vm);
}
bool bEntier(const SValeurVM& cellule) {
  return cellule.stType.wCodeNu() == zqEntier_4 || cellule.stType.wCodeNu() == zqEntier_8;
}
bool bEntiers(const CVM& vm) {
  return bEntier(vm.Cellule(1)) && bEntier(vm.Cellule(2));
}
// Only after bEntier: a code other than zqEntier_8 is read as 4 bytes.
int64_t nEntier(const SValeurVM& cellule) {
  return cellule.stType.wCodeNu() == zqEntier_8 ? cellule.Contenu<int64_t>() : cellule.Contenu<int32_t>();
}

// The type behind p sets the limit: 2147483647 + 1 overflows into an int32_t but not into an
// int64_t.
struct Plus {
  static bool bDeborde(auto a, auto b, auto* p) { return __builtin_add_overflow(a, b, p); }
};
struct Moins {
  static bool bDeborde(auto a, auto b, auto* p) { return __builtin_sub_overflow(a, b, p); }
};
struct Fois {
  static bool bDeborde(auto a, auto b, auto* p) { return __builtin_mul_overflow(a, b, p); }
};

template <class Operation, FormeDirecte* pfnGeneral>
[[gnu::regparm(2), gnu::noinline]] Position CalculeLarge(CVM& vm, Position p) {
  if (!bEntiers(vm)) return pfnGeneral(vm, p);
  SValeurVM& droite = vm.Retire();
  SValeurVM& gauche = vm.Cellule();
  const bool bLarge = gauche.stType.wCodeNu() == zqEntier_8 || droite.stType.wCodeNu() == zqEntier_8;
  int64_t nResultat;
  Operation::bDeborde(nEntier(gauche), nEntier(droite), &nResultat);
  // 2147483648 differs from its 4-byte cast and takes 8 bytes. An 8-byte operand keeps the result
  // at 8 even when it is small.
  if (bLarge || nResultat != static_cast<int32_t>(nResultat)) {
    gauche.SetScalaire(zqEntier_8, nResultat);
  } else {
    gauche.SetContenu(static_cast<int32_t>(nResultat));
  }
  return p;
}

/// A result too large for 4 bytes takes 8.
template <class Operation, FormeDirecte* pfnGeneral>
Position Calcule(CVM& vm, Position p) {
  SValeurVM& gauche = vm.Cellule(2);
  int32_t nResultat;
  // The types come first, so the contents are read as int32_t only when they are. An overflow
  // leaves both cells as they were, and CalculeLarge computes again from them.
  if (!bCourts(vm) || Operation::bDeborde(gauche.Contenu<int32_t>(), vm.Cellule(1).Contenu<int32_t>(),
                                          &nResultat)) [[unlikely]] {
    return CalculeLarge<Operation, pfnGeneral>(vm, p);
  }
  gauche.SetContenu(nResultat);
  vm.Retire();
  return Suite(vm, p);
}

// Reals close to each other are equal; the order is exact.
struct Egal {
  // Since only equality is loose, two near reals can be Egal and Inferieur at once.
  bool operator()(double a, double b) const { return bProches(a, b); }
  bool operator()(std::integral auto a, std::integral auto b) const { return a == b; }
};
struct Different {
  bool operator()(auto a, auto b) const { return !Egal()(a, b); }
};

/// The result of a comparison decides on a jump, or it takes the place of the operands.
template <bool bSaut>
Position Conclut(CVM& vm, Position p, bool bResultat, uint32_t nOperandes = 2) {
  // The top is moved without Depile: the callers have checked that the operands are plain numbers
  // or booleans, which hold nothing to release.
  vm.m_stEtat.pSommet -= nOperandes;
  // p has not moved past the displacement; SauteOuSuite gets it as it came, and jumps when the
  // answer is false.
  if (bSaut) return SauteOuSuite(vm, p, !bResultat);
  vm.m_stEtat.pSommet++->SetScalaire(zqBooléen, uint32_t{bResultat});
  return Suite(vm, p);
}

template <class Comparaison, bool bSaut, FormeSimple* pfnGenerale>
[[gnu::regparm(2), gnu::noinline]] Position CompareLarges(CVM& vm, Position p) {
  if (!bEntiers(vm)) return Passe<pfnGenerale>(vm, p);
  // Here 4 bytes may stand against 8; both are widened, so -1 stays below 2147483648.
  return Conclut<bSaut>(vm, p, Comparaison()(nEntier(vm.Cellule(2)), nEntier(vm.Cellule(1))));
}
template <class Comparaison, bool bSaut, FormeSimple* pfnGenerale>
Position CompareEntiers(CVM& vm, Position p) {
  if (!bCourts(vm)) [[unlikely]]
    return CompareLarges<Comparaison, bSaut, pfnGenerale>(vm, p);
  const auto nGauche = vm.Cellule(2).Contenu<int32_t>();
  return Conclut<bSaut>(vm, p, Comparaison()(nGauche, vm.Cellule(1).Contenu<int32_t>()));
}
template <class Comparaison, bool bSaut, FormeSimple* pfnGenerale>
Position CompareReels(CVM& vm, Position p) {
  if (!bDeType<zqRéel_8>(vm)) [[unlikely]]
    return Passe<pfnGenerale>(vm, p);
  const auto rGauche = vm.Cellule(2).Contenu<double>();
  return Conclut<bSaut>(vm, p, Comparaison()(rGauche, vm.Cellule(1).Contenu<double>()));
}

/// The quotient stands in the left operand. It becomes the result only when the run goes on.
void DivisionParZero(CVM& vm) {
  // Read before the pop. The type of the cell may still be that of an integer, but its content is
  // already a double.
  const double rQuotient = vm.Cellule(2).Contenu<double>();
  vm.Depile(2);
  if (!vm.bEchec(1085)) return;
  vm.EmpileScalaire(zqRéel_8, rQuotient);
}

Position RangeQuotient(CVM& vm, Position p, double rDividende, double rDiviseur) {
  const double rQuotient = rDividende / rDiviseur;
  // Stored before the test, because DivisionParZero receives only vm and finds the quotient there.
  vm.Cellule(2).SetContenu(rQuotient);
  if (bQuotientRefuse(rQuotient)) [[unlikely]] {
    return Passe<DivisionParZero>(vm, p);
  }
  vm.Retire();
  // Integer operands leave their type in the cell: 7 / 2 stores 3.5, which must be marked as a
  // real.
  vm.Cellule().SetTypeScalaire(zqRéel_8);
  return Suite(vm, p);
}

}  // namespace

Position InstrAdditionEntier(CVM& vm, Position p) {
  return Calcule<Plus, InstrAddition>(vm, p);
}
Position InstrSoustractionEntier(CVM& vm, Position p) {
  return Calcule<Moins, InstrSoustraction>(vm, p);
}
Position InstrMultiplicationEntier(CVM& vm, Position p) {
  return Calcule<Fois, InstrMultiplication>(vm, p);
}

Position InstrDivisionEntier(CVM& vm, Position p) {
  if (!bEntiers(vm)) return Passe<InstrDivision>(vm, p);
  // The conversion to double is exact up to 2^53 in size; larger integers may be rounded.
  return RangeQuotient(vm, p, nEntier(vm.Cellule(2)), nEntier(vm.Cellule(1)));
}
Position InstrDivisionReel(CVM& vm, Position p) {
  if (!bDeType<zqRéel_8>(vm)) return Passe<InstrDivision>(vm, p);
  return RangeQuotient(vm, p, vm.Cellule(2).Contenu<double>(), vm.Cellule(1).Contenu<double>());
}
Position InstrModuloEntier(CVM& vm, Position p) {
  if (!bEntiers(vm)) return Passe<InstrModulo>(vm, p);
  const int64_t nDiviseur = nEntier(vm.Cellule(1));
  if (nDiviseur == 0) [[unlikely]] {
    // The % below must not meet a zero. This 0.0 stands for the quotient that DivisionParZero
    // takes over.
    vm.Cellule(2).SetScalaire(zqRéel_8, 0.0);
    return Passe<DivisionParZero>(vm, p);
  }
  // The smallest int64_t % -1 would overflow, and the rest by -1 is 0 in any case. The sign
  // follows the dividend: -7 % 3 gives -1.
  const int64_t nReste = nDiviseur == -1 ? 0 : nEntier(vm.Cellule(2)) % nDiviseur;
  vm.Retire();
  // Unlike in Calcule, 8-byte operands give 4 bytes again when the rest fits.
  vm.Cellule().SetScalaire(nReste == static_cast<int32_t>(nReste) ? zqEntier_4 : zqEntier_8, nReste);
  return Suite(vm, p);
}

// The general forms of these three take p themselves, so no Passe is needed. The type is already
// right and only the content changes.
#define REEL(Nom, Operateur)                                                   \
  Position Instr##Nom##Reel(CVM& vm, Position p) {                             \
    if (!bDeType<zqRéel_8>(vm)) [[unlikely]]                                   \
      return Instr##Nom(vm, p);                                                \
    const double rDroite = vm.Retire().Contenu<double>();                      \
    vm.Cellule().SetContenu(vm.Cellule().Contenu<double>() Operateur rDroite); \
    return Suite(vm, p);                                                       \
  }
REEL(Addition, +)
REEL(Soustraction, -)
REEL(Multiplication, *)

#define COMPARE(Nom, Comparaison)                                      \
  Position Instr##Nom##Entier(CVM& vm, Position p) {                   \
    return CompareEntiers<Comparaison, false, Instr##Nom>(vm, p);      \
  }                                                                    \
  Position Instr##Nom##EntierSaut(CVM& vm, Position p) {               \
    return CompareEntiers<Comparaison, true, Instr##Nom##Saut>(vm, p); \
  }                                                                    \
  Position Instr##Nom##Reel(CVM& vm, Position p) {                     \
    return CompareReels<Comparaison, false, Instr##Nom>(vm, p);        \
  }                                                                    \
  Position Instr##Nom##ReelSaut(CVM& vm, Position p) {                 \
    return CompareReels<Comparaison, true, Instr##Nom##Saut>(vm, p);   \
  }
COMPARE(Different, Different)
COMPARE(Inferieur, std::less<>)
COMPARE(InferieurEgal, std::less_equal<>)
COMPARE(Egal, Egal)
COMPARE(SuperieurEgal, std::greater_equal<>)
COMPARE(Superieur, std::greater<>)

namespace {

bool bVrai(const SValeurVM& cellule) {
  return cellule.Contenu<uint32_t>() != 0;
}

template <class Operation, bool bSaut, FormeSimple* pfnGenerale>
Position Joint(CVM& vm, Position p) {
  if (!bDeType<zqBooléen>(vm)) [[unlikely]]
    return Passe<pfnGenerale>(vm, p);
  return Conclut<bSaut>(vm, p, Operation()(bVrai(vm.Cellule(2)), bVrai(vm.Cellule(1))));
}
template <bool bSaut, FormeSimple* pfnGenerale>
Position Inverse(CVM& vm, Position p) {
  if (vm.Cellule().stType.wCodeNu() != zqBooléen) [[unlikely]]
    return Passe<pfnGenerale>(vm, p);
  return Conclut<bSaut>(vm, p, !bVrai(vm.Cellule()), 1);
}

}  // namespace

Position InstrEtBooleen(CVM& vm, Position p) {
  return Joint<std::logical_and<>, false, InstrEt>(vm, p);
}
Position InstrOuBooleen(CVM& vm, Position p) {
  return Joint<std::logical_or<>, false, InstrOu>(vm, p);
}
Position InstrNonBooleen(CVM& vm, Position p) {
  return Inverse<false, InstrNon>(vm, p);
}
// The fallback must be the jumping form, which reads the displacement; InstrEt would leave it to
// be run as an instruction.
Position InstrEtBooleenSaut(CVM& vm, Position p) {
  return Joint<std::logical_and<>, true, InstrEtSaut>(vm, p);
}
Position InstrOuBooleenSaut(CVM& vm, Position p) {
  return Joint<std::logical_or<>, true, InstrOuSaut>(vm, p);
}
Position InstrNonBooleenSaut(CVM& vm, Position p) {
  return Inverse<true, InstrNonSaut>(vm, p);
}
