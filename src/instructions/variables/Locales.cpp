// Locals. The compiler knows the types of many; their values lie in place unless the caller lent a variable.
// Then the element is asked, and its value converted.

#include <utility>

#include "elements/CelluleLocale.h"
#include "foundation/strings/Chaine.h"
#include "instructions/Acces.h"
#include "instructions/Instruction.h"
#include "values/conversion/ConversionObjet.h"
#include "values/numbers/Monetaire.h"

namespace {

/// The type of a value that can be read and written in place; 0: only the element can.
uint16_t wTypeDirect(const CVM& vm, uint16_t nLocale) {
  const CContexteExecution& contexte = vm.Contexte();
  // The index is tested before the context is asked. An index past the end gives 0, like a local
  // without a direct type, so the callers' one comparison of types covers both.
  return nLocale < contexte.nNombre() ? contexte.wTypeDirect(nLocale) : 0;
}

/// The same for texts and amounts.
uint16_t wTypeEnPlace(const CVM& vm, uint16_t nLocale) {
  const CContexteExecution& contexte = vm.Contexte();
  return nLocale < contexte.nNombre() ? contexte.wTypeEnPlace(nLocale) : 0;
}

/// Bytes that a scalar takes in a cell: 4 or 8.
bool bSur8Octets(uint16_t wType) {
  return wType == zqRéel_8 || wType == zqEntier_8;
}

// The long way for every push: the element's value goes into a temporary cell, is converted unless
// wType is 0, and is then moved to the top of the stack.
template <uint16_t wType>
void EmpileParElement(CVM& vm) {
  CElement* const pclLocale = ::pclLocale(vm, vm.Operande<uint16_t>());
  CCelluleLocale valeur(&vm);
  const bool bLue = pclLocale && pclLocale->bGetValeur(&valeur, &vm, &vm.m_clErreur) &&
                    (!wType || pConvertitValeur(valeur, wType, &vm, &vm.m_clErreur));
  // Whatever was read is released first. If the error stops the program nothing is pushed; if it
  // goes on, the released cell is pushed all the same, so the stack has the depth that the next
  // instructions count on.
  if (!bLue) {
    valeur.Libere(&vm);
    if (!vm.__bTraiteErreur(vm.m_clErreur)) return;
  }
  SValeurVM::Deplace(*vm.pSommet(), valeur);
  vm.Empile();
}

void EcritParElement(CVM& vm) {
  CElement* const pclLocale = ::pclLocale(vm, vm.Operande<uint16_t>());
  // The value stays on the stack when the error stops the program. It is popped after a successful
  // write or when the program goes on.
  if ((!pclLocale || !pclLocale->bSetValeur(&vm.Cellule(), &vm, &vm.m_clErreur, 0)) &&
      !vm.__bTraiteErreur(vm.m_clErreur)) {
    return;
  }
  vm.Depile();
}

template <class T, uint16_t wType>
Position EmpileTypee(CVM& vm, Position p) {
  // Lit moves p behind the index. The long way reads the index again, so it must get the position
  // from before.
  const Position pOperande = p;
  const auto nLocale = Lit<uint16_t>(p);
  if (wTypeDirect(vm, nLocale) != wType) [[unlikely]]
    return Passe<EmpileParElement<wType>>(vm, pOperande);
  vm.pSommet()->SetScalaire(wType, vm.Contexte().Locale<T>(nLocale));
  return EmpileEtSuite(vm, p);
}

template <uint16_t wType, class T>
Position Ajoute(CVM& vm, Position p, T valeur) {
  const Position pOperande = p;
  const auto nLocale = Lit<uint16_t>(p);
  if (wTypeDirect(vm, nLocale) != wType) [[unlikely]] {
    // The sign is told by the value: for uint32_t a step of -1 arrives as 4294967295, which is not
    // 1, and so goes to the decrement.
    if (valeur == T(1)) return Passe<InstrIncrementeLocale>(vm, pOperande);
    return Passe<InstrDecrementeLocale>(vm, pOperande);
  }
  vm.Contexte().Locale<T>(nLocale) += valeur;
  return Suite(vm, p);
}

/// One that does not fit is left to the element, which tells.
template <bool (SMonetaire::*pfnPas)(), FormeSimple* pfnElement>
Position FaitPasMonetaire(CVM& vm, Position p) {
  const Position pOperande = p;
  const auto nLocale = Lit<uint16_t>(p);
  // The step is tried only on a local known to be an amount. If it returns false, the element's
  // instruction starts again from the operand.
  if (wTypeEnPlace(vm, nLocale) != zqMonétaire || !(vm.Contexte().Locale<SMonetaire>(nLocale).*pfnPas)())
    return Passe<pfnElement>(vm, pOperande);
  return Suite(vm, p);
}

/// What lies in the cell goes into the variable.
Position EcritEnPlace(CVM& vm, Position p) {
  const Position pOperande = p;
  const auto nLocale = Lit<uint16_t>(p);
  const SValeurVM& valeur = vm.Cellule();
  const uint16_t wType = valeur.stType.wCode;
  // The test on 0 is needed: a cell without a type and a local without a type in place both give 0
  // and would otherwise count as equal.
  if (!wType || wTypeEnPlace(vm, nLocale) != wType) return Passe<EcritParElement>(vm, pOperande);
  if (wType == zqMonétaire) {
    vm.Contexte().Locale<SMonetaire>(nLocale) = valeur.Contenu<SMonetaire>();
    vm.Retire();
    return Suite(vm, p);
  }
  // Only a text whose cell holds a reference, shown by nLiberation, can hand it over. Others, and
  // the remaining types, go through the element.
  if (wType != zqChaîne || !valeur.nLiberation) return Passe<EcritParElement>(vm, pOperande);
  // The cell's reference passes to the variable without being counted again, so nLiberation is
  // cleared to keep the cell from giving it up too. The former text goes last, when the variable
  // already holds the new one.
  char* const pAncien = std::exchange(vm.Contexte().Locale<char*>(nLocale), valeur.Contenu<char*>());
  vm.Retire().nLiberation = 0;
  if (pAncien) CXChaine::__LibereBloc(pAncien);
  return Suite(vm, p);
}

// Codes of the instructions that InstrEmpileLocaleEntier looks for ahead. The six comparisons must
// stay together from 190 to 195 in this order, because the code less 190 is the bit number in
// bCompare.
enum : uint8_t {
  kAdditionEntier = 134,
  kSoustractionEntier = 135,
  kEcritLocale = 158,
  kEmpileLocaleEntier = 162,
  kEmpileEntier = 163,
  kCompareEntiers = 190,  // and jump when false: <>, <, <=, =, >=, >
};

/// Whether the next instruction pushes an integer; then the position moves behind it.
[[gnu::always_inline]] inline bool bLitEntier(CVM& vm, Position& p, int32_t& nEntier) {
  if (*p == kEmpileEntier) {
    ++p;
    nEntier = Lit<int32_t>(p);
    return true;
  }
  if (*p != kEmpileLocaleEntier) return false;
  ++p;
  const auto nLocale = Lit<uint16_t>(p);
  // Here p has already moved although the answer is false. The caller must pass a copy and drop it
  // in that case.
  if (wTypeDirect(vm, nLocale) != zqEntier_4) return false;
  nEntier = vm.Contexte().Locale<int32_t>(nLocale);
  return true;
}

/// The comparisons that are true for each order of the operands; one word, for speed.
bool bCompare(uint32_t nComparaison, int32_t a, int32_t b) {
  // Bit 0 stands for <>, then follow <, <=, =, >= and >. For 3 and 7 the word is 000111: `<=` is
  // bit 2 and gives 1, `>=` is bit 4 and gives 0.
  constexpr uint32_t kInferieur = 0b000111, kEgal = 0b011100, kSuperieur = 0b110001;
  return (a < b ? kInferieur : a == b ? kEgal : kSuperieur) >> nComparaison & 1;
}

// The element makes the step itself. No cell is involved, so nothing is left to put right on the
// stack and the answer of __bTraiteErreur does not matter.
template <auto pfnPas>
void FaitPas(CVM& vm) {
  CElement* const pclLocale = ::pclLocale(vm, vm.Operande<uint16_t>());
  if (pclLocale && (pclLocale->*pfnPas)(&vm, &vm.m_clErreur)) return;
  static_cast<void>(vm.__bTraiteErreur(vm.m_clErreur));
}

}  // namespace

// Loops are made of an integer local, one more integer and an operator on both: `i < n`, `i = i + 1`. Where
// these stand together they need no cells. The code can be read that far beyond its end.
Position InstrEmpileLocaleEntier(CVM& vm, Position p) {
  const Position pOperande = p;
  const auto nLocale = Lit<uint16_t>(p);
  if (wTypeDirect(vm, nLocale) != zqEntier_4) [[unlikely]]
    return Passe<EmpileParElement<zqEntier_4>>(vm, pOperande);
  const int32_t nGauche = vm.Contexte().Locale<int32_t>(nLocale);

  // A second position looks ahead while p stays behind this instruction. When the pattern does not
  // match, the plain push at the end goes on from p and the following instructions run one by one.
  Position pSuite = p;
  int32_t nDroite;
  if (bLitEntier(vm, pSuite, nDroite)) {
    const auto nOperateur = Lit<uint8_t>(pSuite);
    // Unsigned on purpose: a code below 190 wraps to a large number, so one test finds the range.
    // 134 gives 4294967240, 191 gives 1.
    const uint32_t nComparaison = nOperateur - kCompareEntiers;
    // The jump is taken when the comparison is false. With i = 3 and n = 7, `i < n` is true and
    // the code behind the jump runs on.
    if (nComparaison < 6) return SauteOuSuite(vm, pSuite, !bCompare(nComparaison, nGauche, nDroite));
    int32_t nResultat;
    // A result that overflows is not used. The left operand is then pushed alone, and the
    // operator's own instruction deals with the case.
    if (((nOperateur == kAdditionEntier && !__builtin_add_overflow(nGauche, nDroite, &nResultat)) ||
         (nOperateur == kSoustractionEntier && !__builtin_sub_overflow(nGauche, nDroite, &nResultat))) &&
        bSautPermis(vm, pSuite, 0)) {
      // For `i = i + 1` the write follows directly, and the sum goes into the target without
      // touching a cell. If the target is no direct integer, pSuite still points at the write,
      // which then finds the sum on the stack.
      if (*pSuite == kEcritLocale) {
        Position pApres = pSuite + 1;
        const auto nCible = Lit<uint16_t>(pApres);
        if (wTypeDirect(vm, nCible) == zqEntier_4) {
          vm.Contexte().Locale<int32_t>(nCible) = nResultat;
          return Suite(vm, pApres);
        }
      }
      vm.pSommet()->SetScalaire(zqEntier_4, nResultat);
      return EmpileEtSuite(vm, pSuite);
    }
  }
  vm.pSommet()->SetScalaire(zqEntier_4, nGauche);
  return EmpileEtSuite(vm, p);
}
Position InstrEmpileLocaleReel(CVM& vm, Position p) {
  return EmpileTypee<double, zqRéel_8>(vm, p);
}
Position InstrEmpileLocaleMonetaire(CVM& vm, Position p) {
  const Position pOperande = p;
  const auto nLocale = Lit<uint16_t>(p);
  if (wTypeEnPlace(vm, nLocale) != zqMonétaire) [[unlikely]]
    return Passe<EmpileParElement<zqMonétaire>>(vm, pOperande);
  vm.pSommet()->SetScalaire(zqMonétaire, vm.Contexte().Locale<SMonetaire>(nLocale));
  return EmpileEtSuite(vm, p);
}
Position InstrEmpileLocaleChaine(CVM& vm, Position p) {
  const Position pOperande = p;
  const auto nLocale = Lit<uint16_t>(p);
  if (wTypeEnPlace(vm, nLocale) != zqChaîne) [[unlikely]]
    return Passe<EmpileParElement<zqChaîne>>(vm, pOperande);
  SValeurVM& cellule = *vm.pSommet();
  cellule.SetScalaire(zqChaîne, vm.Contexte().Locale<char*>(nLocale));
  // The cell and the variable now share one text, so the cell needs a counted reference of its own
  // and the mark to give it up later. The pointer must be set before Chaine() can reach it.
  cellule.nLiberation = 1;
  cellule.Chaine().AjouteReference();
  return EmpileEtSuite(vm, p);
}

Position InstrEmpileLocale(CVM& vm, Position p) {
  const Position pOperande = p;
  const auto nLocale = Lit<uint16_t>(p);
  const uint16_t wType = wTypeDirect(vm, nLocale);
  // Texts and amounts are asked for only when there is no direct type. Their instructions read the
  // index themselves and so get pOperande.
  if (!wType) {
    switch (wTypeEnPlace(vm, nLocale)) {
      case zqChaîne:
        return InstrEmpileLocaleChaine(vm, pOperande);
      case zqMonétaire:
        return InstrEmpileLocaleMonetaire(vm, pOperande);
      default:
        return Passe<EmpileParElement<0>>(vm, pOperande);
    }
  }
  // Only the width matters for the copy: the bits go over unchanged as an unsigned number, and
  // wType tells how to read them.
  if (bSur8Octets(wType)) {
    vm.pSommet()->SetScalaire(wType, vm.Contexte().Locale<uint64_t>(nLocale));
  } else {
    vm.pSommet()->SetScalaire(wType, vm.Contexte().Locale<uint32_t>(nLocale));
  }
  return EmpileEtSuite(vm, p);
}

Position InstrEcritLocale(CVM& vm, Position p) {
  const Position pOperande = p;
  const auto nLocale = Lit<uint16_t>(p);
  const SValeurVM& valeur = vm.Cellule();
  const uint16_t wType = valeur.stType.wCode;
  // Only equal types are copied as bits. Any other pair leaves with the operand unread, and the
  // element may have to convert.
  if (!wType || wTypeDirect(vm, nLocale) != wType) return EcritEnPlace(vm, pOperande);
  if (bSur8Octets(wType)) {
    vm.Contexte().Locale<uint64_t>(nLocale) = valeur.Contenu<uint64_t>();
  } else {
    vm.Contexte().Locale<uint32_t>(nLocale) = valeur.Contenu<uint32_t>();
  }
  vm.Retire();
  return Suite(vm, p);
}

void InstrCopieLocale(CVM& vm) {
  // Both operands are read before anything can fail, so the position lies behind the whole
  // instruction in each case.
  const auto nSource = vm.Operande<uint16_t>();
  const auto nCible = vm.Operande<uint16_t>();
  CElement* const pclSource = pclLocale(vm, nSource);
  // The target is not looked up when the source is missing, so the error reported is that of the
  // first failure.
  CElement* const pclCible = pclSource ? pclLocale(vm, nCible) : nullptr;
  CCelluleLocale valeur(&vm);
  if (pclCible && pclSource->bGetValeur(&valeur, &vm, &vm.m_clErreur) &&
      pclCible->bSetValeur(&valeur, &vm, &vm.m_clErreur, 0)) {
    return;
  }
  static_cast<void>(vm.__bTraiteErreur(vm.m_clErreur));
}

// Integers wrap.
Position InstrIncrementeLocaleEntier(CVM& vm, Position p) {
  // Counted as uint32_t because signed overflow is undefined in C++: 2147483647 becomes
  // -2147483648.
  return Ajoute<zqEntier_4, uint32_t>(vm, p, 1);
}
Position InstrDecrementeLocaleEntier(CVM& vm, Position p) {
  // The -1 becomes 4294967295, and adding it takes one away modulo 2^32: 5 becomes 4.
  return Ajoute<zqEntier_4, uint32_t>(vm, p, -1);
}
Position InstrIncrementeLocaleReel(CVM& vm, Position p) {
  return Ajoute<zqRéel_8>(vm, p, 1.0);
}
Position InstrDecrementeLocaleReel(CVM& vm, Position p) {
  return Ajoute<zqRéel_8>(vm, p, -1.0);
}
Position InstrIncrementeLocaleMonetaire(CVM& vm, Position p) {
  return FaitPasMonetaire<&SMonetaire::bIncremente, InstrIncrementeLocale>(vm, p);
}
Position InstrDecrementeLocaleMonetaire(CVM& vm, Position p) {
  return FaitPasMonetaire<&SMonetaire::bDecremente, InstrDecrementeLocale>(vm, p);
}
void InstrIncrementeLocale(CVM& vm) {
  FaitPas<&CElement::bIncremente>(vm);
}
void InstrDecrementeLocale(CVM& vm) {
  FaitPas<&CElement::bDecremente>(vm);
}
