// Operators on operands whose types the compiler knows: integers of 4 bytes, reals of 8 bytes, booleans. The
// null mark does not count here.

#include <bit>
#include <cmath>
#include <concepts>
#include <cstdint>

#include "instructions/Instruction.h"

namespace {

constexpr double kTolerance = 1e-6;
constexpr uint64_t kNaNIndefini = 0xFFF8000000000000;  // what the processor makes of 0 / 0

/// An integer operator before may have given 8 bytes.
bool bLarge(const SValeurVM& cellule) {
  return cellule.stType.wCodeNu() == zqEntier_8;
}
int64_t nEntier(const SValeurVM& cellule) {
  return bLarge(cellule) ? cellule.Contenu<int64_t>() : cellule.Contenu<int32_t>();
}

/// The two operands lie below and at the place of the result, which is a scalar like them.
struct Operandes {
  explicit Operandes(CVM& vm) : droite(vm.Retire()), gauche(vm.Cellule()) {}
  SValeurVM& droite;
  SValeurVM& gauche;
};

template <class Operation>
void CalculeLarge(SValeurVM& gauche, const SValeurVM& droite, Operation operation) {
  int64_t nResultat;
  operation(nEntier(gauche), nEntier(droite), &nResultat);
  CVM::EcritScalaire(gauche, zqEntier_8, nResultat);
}

/// A result too large for 4 bytes takes 8.
template <class Operation>
Position Calcule(CVM& vm, Position p, Operation operation) {
  const Operandes operandes(vm);
  int32_t nResultat;
  if (bLarge(operandes.gauche) || bLarge(operandes.droite) ||
      operation(operandes.gauche.Contenu<int32_t>(), operandes.droite.Contenu<int32_t>(), &nResultat))
      [[unlikely]] {
    CalculeLarge(operandes.gauche, operandes.droite, operation);
  } else {
    operandes.gauche.SetContenu(nResultat);
  }
  return Suite(vm, p);
}

constexpr auto Plus = [](auto a, auto b, auto* p) { return __builtin_add_overflow(a, b, p); };
constexpr auto Moins = [](auto a, auto b, auto* p) { return __builtin_sub_overflow(a, b, p); };
constexpr auto Fois = [](auto a, auto b, auto* p) { return __builtin_mul_overflow(a, b, p); };

template <class Comparaison>
bool bCompareEntiers(CVM& vm, Comparaison comparaison) {
  const SValeurVM& droite = vm.Cellule(1);
  const SValeurVM& gauche = vm.Cellule(2);
  if (bLarge(gauche) || bLarge(droite)) [[unlikely]]
    return comparaison(nEntier(gauche), nEntier(droite));
  return comparaison(gauche.Contenu<int32_t>(), droite.Contenu<int32_t>());
}
template <class Comparaison>
bool bCompareReels(CVM& vm, Comparaison comparaison) {
  return comparaison(vm.Cellule(2).Contenu<double>(), vm.Cellule(1).Contenu<double>());
}

// Reals that differ by less than the tolerance are equal; the order is exact.
struct Egal {
  bool operator()(double a, double b) const { return a - b > -kTolerance && a - b < kTolerance; }
  bool operator()(std::integral auto a, std::integral auto b) const { return a == b; }
};
struct Different {
  bool operator()(auto a, auto b) const { return !Egal()(a, b); }
};

/// The result of a comparison takes the place of its operands,
Position Range(CVM& vm, Position p, bool bResultat) {
  vm.Retire();
  CVM::EcritScalaire(vm.Cellule(), zqBooléen, uint32_t{bResultat});
  return Suite(vm, p);
}
/// or decides on a jump.
Position SauteSiFaux(CVM& vm, Position p, bool bResultat, uint32_t nOperandes = 2) {
  vm.m_stEtat.pSommet -= nOperandes;
  const auto nDeplacement = Lit<int32_t>(p);
  return Suite(vm, bResultat ? p : p + nDeplacement);
}

/// The quotient stands in the left operand. It becomes the result only when the run goes on.
void DivisionParZero(CVM& vm) {
  const double rQuotient = vm.Cellule(2).Contenu<double>();
  vm.Depile(2);
  if (!vm.bEchec(1085)) return;
  vm.EmpileScalaire(zqRéel_8, rQuotient);
}

Position RangeQuotient(CVM& vm, Position p, double rDividende, double rDiviseur) {
  const double rQuotient = rDividende / rDiviseur;
  vm.Cellule(2).SetContenu(rQuotient);
  if (std::isinf(rQuotient) || std::bit_cast<uint64_t>(rQuotient) == kNaNIndefini) [[unlikely]] {
    return Passe<DivisionParZero>(vm, p);
  }
  vm.Retire();
  CVM::SetTypeScalaire(vm.Cellule(), zqRéel_8);
  return Suite(vm, p);
}

}  // namespace

Position InstrAdditionEntier(CVM& vm, Position p) {
  return Calcule(vm, p, Plus);
}
Position InstrSoustractionEntier(CVM& vm, Position p) {
  return Calcule(vm, p, Moins);
}
Position InstrMultiplicationEntier(CVM& vm, Position p) {
  return Calcule(vm, p, Fois);
}

Position InstrDivisionEntier(CVM& vm, Position p) {
  return RangeQuotient(vm, p, nEntier(vm.Cellule(2)), nEntier(vm.Cellule(1)));
}
Position InstrDivisionReel(CVM& vm, Position p) {
  return RangeQuotient(vm, p, vm.Cellule(2).Contenu<double>(), vm.Cellule(1).Contenu<double>());
}
Position InstrModuloEntier(CVM& vm, Position p) {
  const int64_t nDiviseur = nEntier(vm.Cellule(1));
  if (nDiviseur == 0) [[unlikely]] {
    CVM::EcritScalaire(vm.Cellule(2), zqRéel_8, 0.0);
    return Passe<DivisionParZero>(vm, p);
  }
  const int64_t nReste = nDiviseur == -1 ? 0 : nEntier(vm.Cellule(2)) % nDiviseur;
  vm.Retire();
  CVM::EcritScalaire(vm.Cellule(), zqEntier_4, static_cast<int32_t>(nReste));
  return Suite(vm, p);
}

#define REEL(Nom, Operateur)                                                       \
  Position Instr##Nom##Reel(CVM& vm, Position p) {                                 \
    const Operandes operandes(vm);                                                 \
    operandes.gauche.SetContenu(operandes.gauche.Contenu<double>()                 \
                                    Operateur operandes.droite.Contenu<double>()); \
    return Suite(vm, p);                                                           \
  }
REEL(Addition, +)
REEL(Soustraction, -)
REEL(Multiplication, *)

#define COMPARE(Nom, Comparaison)                                \
  Position Instr##Nom##Entier(CVM& vm, Position p) {             \
    return Range(vm, p, bCompareEntiers(vm, Comparaison));       \
  }                                                              \
  Position Instr##Nom##Reel(CVM& vm, Position p) {               \
    return Range(vm, p, bCompareReels(vm, Comparaison));         \
  }                                                              \
  Position Instr##Nom##EntierSaut(CVM& vm, Position p) {         \
    return SauteSiFaux(vm, p, bCompareEntiers(vm, Comparaison)); \
  }                                                              \
  Position Instr##Nom##ReelSaut(CVM& vm, Position p) {           \
    return SauteSiFaux(vm, p, bCompareReels(vm, Comparaison));   \
  }
COMPARE(Different, Different())
COMPARE(Inferieur, std::less())
COMPARE(InferieurEgal, std::less_equal())
COMPARE(Egal, Egal())
COMPARE(SuperieurEgal, std::greater_equal())
COMPARE(Superieur, std::greater())

namespace {
bool bVrai(const SValeurVM& cellule) {
  return cellule.Contenu<uint32_t>() != 0;
}
bool bEt(const CVM& vm) {
  return bVrai(vm.Cellule(2)) && bVrai(vm.Cellule(1));
}
bool bOu(const CVM& vm) {
  return bVrai(vm.Cellule(2)) || bVrai(vm.Cellule(1));
}
}  // namespace

Position InstrEtBooleen(CVM& vm, Position p) {
  return Range(vm, p, bEt(vm));
}
Position InstrOuBooleen(CVM& vm, Position p) {
  return Range(vm, p, bOu(vm));
}
Position InstrNonBooleen(CVM& vm, Position p) {
  vm.Cellule().SetContenu(uint32_t{!bVrai(vm.Cellule())});
  return Suite(vm, p);
}
Position InstrEtBooleenSaut(CVM& vm, Position p) {
  return SauteSiFaux(vm, p, bEt(vm));
}
Position InstrOuBooleenSaut(CVM& vm, Position p) {
  return SauteSiFaux(vm, p, bOu(vm));
}
Position InstrNonBooleenSaut(CVM& vm, Position p) {
  return SauteSiFaux(vm, p, !bVrai(vm.Cellule()), 1);
}
