/*
 * Settles at compile time what a pair of operand types becomes under each operator. nPlace sorts
 * type codes into places, the rule tables name sets of places as bits, and Matrice spreads the
 * rules over a square with a cell for each left and right place. At run time a pair costs two
 * lookups in gtabRangs and one in a matrix, and a cell that no rule filled refuses the pair. The
 * result queries read these matrices, and nOpere in Operandes.h takes one as its argument, so a
 * changed row can alter both the announced type and the computation.
 */
#include "values/operators/Matrices.h"

#include <span>

#include "kovalin/operators.h"
#include "values/Types.h"
#include "values/conversion/Ensembles.h"

namespace {

// The places of two types that no operator takes.
constexpr uint16_t kPlaceInterface = zqBloc;
// Both places can be lent because nPlace sends zqBloc and zqVariant themselves to 0. An operator
// that had to take one of those two would need its place back.
constexpr uint16_t kPlaceObjet = zqVariant;

/// As the sets of types have it, but all strings of 8 bits are one type here.
constexpr uint8_t nPlace(uint8_t nCode) {
  switch (nCode) {
    // Whatever a row says of zqChaîne holds for these five as well. A matrix can't tell them
    // apart, so a query that must do so looks at the original code, as wAjoute does.
    case zqSourceDeDonnées:
    case zqChaînePascal:
    case zqChaîneFixe:
    case zqChaîneASCIIZ:
    case zqVariableComposée:
      return zqChaîne;
    case kInterface:
      return kPlaceInterface;
    case zqTypeAvancé:
      return kPlaceObjet;
    // Without this case a zqBloc would land in the place lent to kInterface and be compared as
    // one, and a zqVariant likewise as a zqTypeAvancé.
    case zqBloc:
    case zqVariant:
      return 0;
    default:
      return nRang(nCode);
  }
}

// Every value of these fits in zqEntier_4, the largest being 65535, so kComparaison needs nothing
// wider among them.
constexpr uint64_t kEntiers12 = Types(zqEntierSansSigne_1, zqEntierSansSigne_2, zqEntier_1, zqEntier_2);
// Apart from the other integers because zqEntier_4 can't hold its upper half: 3000000000 is beyond
// 2147483647. Compared with an integer, it therefore runs in zqEntier_8.
constexpr uint64_t kSansSigne4 = Types(zqEntierSansSigne_4);
// Apart from kGrands because of kMonetaire: with the amount on the left, kComparaison takes this
// type to zqMonétaire but kGrands to zqRéel_8. With the amount on the right, both go to zqRéel_8.
constexpr uint64_t kEntier8 = Types(zqEntier_8);
constexpr uint64_t kGrands = Types(zqEntierSansSigne_8, zqEntierSystème);
// The two sizes of reals are told apart by kComparaison only. An integer goes to the size of the
// real it meets, while two reals of different sizes both stay as they are.
constexpr uint64_t kReel4 = Types(zqRéel_4);
constexpr uint64_t kReel8 = Types(zqRéel_8);
// This holds where a number is added to a duration or compared with one. In a product or a
// quotient the number is a plain factor and becomes zqRéel_8.
constexpr uint64_t kMillisecondes = kEntiers48 | kReels;  // stand for a duration
// kMemo is not among them and is named row by row, since kAddition joins it with a number and
// kComparaison refuses that pair.
constexpr uint64_t kEtroits = kCaractere | kAnsi;
constexpr uint64_t kLarges = kUnicode | kTexteLarge;

// One rule covers every pair of a left type with a right type, in that order only. The swapped
// order needs a row of its own: kAddition has one for kDate with kDuree and one for kDuree with
// kDate.
struct SRegle {
  SOperation stOperation;
  // Bit n stands for place n, as Matrice reads them.
  uint64_t nGauche, nDroite;  // the types on either side
};

// For rows in which operands and result share one type. Others spell the types out: subtracting
// two kDate values converts both to zqDateHeure and gives zqDurée.
constexpr SOperation Meme(uint8_t nCode) {
  return {nCode, nCode, nCode};
}

// For each operator: the types that the operands are converted to and the type of the result, then the types
// on the left and on the right that have it so. What is in no row is refused.

constexpr SRegle kAddition[] = {
    {Meme(zqEntier_8), kBooleen | kEntiers, kBooleen | kEntiers},
    {Meme(zqRéel_8), kEntiers | kMonetaire, kReels},
    {Meme(zqRéel_8), kReels, kNombres & ~kNumerique},
    {Meme(zqMonétaire), kEntiers, kMonetaire},
    {Meme(zqMonétaire), kMonetaire, kBooleen | kEntiers | kMonetaire},
    {Meme(zqNumérique), kNombres & ~kBooleen, kNumerique},
    {Meme(zqNumérique), kNumerique, kNombres & ~kNumerique},

    {Meme(zqChaîne), kNombres, kEtroits | kDate | kHeure | kMemo},
    {Meme(zqChaîne), kHandle, kEtroits | kDate | kHeure | kDateHeure | kMemo},
    {Meme(zqChaîne), kCaractere | kDate | kHeure, kNombres | kHandle | kEtroits | kDate | kHeure | kMemo},
    {Meme(zqChaîne), kAnsi, kNombres | kHandle | kEtroits | kCalendrier | kMemo},
    {Meme(zqChaîne), kDateHeure, kNombres | kHandle | kEtroits | kDate | kHeure | kDateHeure | kMemo},
    {Meme(zqChaîne), kDuree, kEtroits},
    {Meme(zqChaîne), kMemo, kNombres | kHandle | kEtroits | kDate | kHeure},
    {{zqChaîne, zqChaîne, kObjetVariant}, kEtroits | kMemo, kBuffer},
    {{zqChaîne, zqChaîne, kObjetVariant}, kBuffer, kEtroits | kMemo},
    {Meme(zqChaîneUnicode), kNombres | kHandle | kEtroits | kCalendrier | kMemo, kLarges},
    {Meme(zqChaîneUnicode), kLarges, kNombres | kHandle | kEtroits | kLarges | kCalendrier | kMemo},
    {Meme(zqBuffer), (kNombres & ~kBooleen) | kHandle | kLarges | kCalendrier | kBuffer, kBuffer},
    {Meme(zqBuffer), kBuffer, kNombres | kHandle | kLarges | kCalendrier},

    {{zqDate, zqDurée, zqDate}, kDate, kDuree},
    {{zqHeure, zqDurée, zqHeure}, kHeure, kDuree},
    {{zqDateHeure, zqDurée, zqDateHeure}, kDateHeure, kDuree},
    {{zqDurée, zqDate, zqDate}, kDuree, kDate},
    {{zqDurée, zqHeure, zqHeure}, kDuree, kHeure},
    {{zqDurée, zqDateHeure, zqDateHeure}, kDuree, kDateHeure},
    {Meme(zqDurée), kMillisecondes, kDuree},
    {Meme(zqDurée), kDuree, kMillisecondes | kDuree},
};

// A boolean may stand on the right but not on the left. A duration can be taken from a date or an
// hour, never the reverse, and a plain number doesn't count as a duration here as it does in
// kAddition.
constexpr SRegle kSoustraction[] = {
    {Meme(zqEntier_8), kEntiers, kBooleen | kEntiers},
    {Meme(zqRéel_8), kEntiers | kMonetaire, kReels},
    {Meme(zqRéel_8), kReels, kNombres & ~kNumerique},
    {Meme(zqMonétaire), kEntiers, kMonetaire},
    {Meme(zqMonétaire), kMonetaire, kBooleen | kEntiers | kMonetaire},
    {Meme(zqNumérique), kNombres & ~kBooleen, kNumerique},
    {Meme(zqNumérique), kNumerique, kNombres & ~kNumerique},

    {{zqDate, zqDurée, zqDate}, kDate, kDuree},
    {{zqHeure, zqHeure, zqDurée}, kHeure, kHeure},
    {{zqHeure, zqDurée, zqHeure}, kHeure, kDuree},
    {{zqDateHeure, zqDateHeure, zqDurée}, kDate, kDate},
    {{zqDateHeure, zqDateHeure, zqDurée}, kDateHeure, kDateHeure},
    {{zqDateHeure, zqDurée, zqDateHeure}, kDateHeure, kDuree},
    {Meme(zqDurée), kDuree, kDuree},
};

// A real times an amount stays zqMonétaire, where kAddition and kSoustraction turn the same pair
// into zqRéel_8. Of the two zqNumérique rows the second leaves kNumerique out on the right,
// because the first already covers zqNumérique on both sides.
constexpr SRegle kMultiplication[] = {
    {Meme(zqEntier_8), kBooleen | kEntiers, kBooleen | kEntiers},
    {Meme(zqRéel_8), kBooleen | kEntiers, kReels},
    {Meme(zqRéel_8), kReels, kBooleen | kEntiers | kReels},
    {Meme(zqMonétaire), kBooleen | kEntiers | kReels, kMonetaire},
    {Meme(zqMonétaire), kMonetaire, kNombres & ~kNumerique},
    {Meme(zqNumérique), kNombres, kNumerique},
    {Meme(zqNumérique), kNumerique, kNombres & ~kNumerique},

    {{zqRéel_8, zqDurée, zqDurée}, kNombres & ~kBooleen, kDuree},
    {{zqDurée, zqRéel_8, zqDurée}, kDuree, kNombres & ~kBooleen},
};

// No row computes in integers: 7 / 2 runs on 7.0 and 2.0 and gives 3.5. A duration divided by a
// duration is a bare ratio, divided by a number it stays a duration, and a number divided by a
// duration is refused.
constexpr SRegle kDivision[] = {
    {Meme(zqRéel_8), kEntiers | kReels, kBooleen | kEntiers | kReels},
    {Meme(zqMonétaire), kEntiers | kReels, kMonetaire},
    {Meme(zqMonétaire), kMonetaire, kNombres & ~kNumerique},
    {Meme(zqNumérique), kNombres & ~kBooleen, kNumerique},
    {Meme(zqNumérique), kNumerique, kNombres & ~kNumerique},

    {{zqDurée, zqDurée, zqRéel_8}, kDuree, kDuree},
    {{zqDurée, zqRéel_8, zqDurée}, kDuree, kNombres & ~kBooleen},
};

// Reals and amounts become zqEntier_8 before the computation, so it never sees their fractions.
// One zqNumérique on either side moves both operands to that type instead.
constexpr SRegle kModulo[] = {
    {Meme(zqEntier_8), kEntiers | kMonetaire | kReels, kEntiers | kMonetaire | kReels},
    {Meme(zqNumérique), kEntiers | kMonetaire | kReels, kNumerique},
    {Meme(zqNumérique), kNumerique, kNombres & ~kBooleen},
};

// The order of the operands can matter: kEntier4 with kHandle on its right runs in zqEntier_4, the
// reverse in zqEntier_8. Rows with two types leave the third at 0. The last two rows are built
// from the lent places, not from the type codes that end up there.
constexpr SRegle kComparaison[] = {
    {Meme(zqBooléen), kBooleen, kBooleen},
    {Meme(zqEntier_4), kBooleen | kEntiers12, kEntiers12 | kEntier4},
    {Meme(zqEntier_4), kEntier4, kEntiers12 | kEntier4 | kHandle},
    {Meme(zqEntier_8), kBooleen, kSansSigne4 | kEntier8 | kGrands},
    {Meme(zqEntier_8), kEntiers12 | kEntier4, kBooleen | kSansSigne4 | kEntier8 | kGrands},
    {Meme(zqEntier_8), kSansSigne4, kBooleen | kEntiers},
    {Meme(zqEntier_8), kEntier8 | kGrands, kBooleen | kEntiers | kHandle},
    {Meme(zqEntier_8), kHandle, kEntier4 | kEntier8 | kGrands},
    {Meme(zqRéel_4), kEntiers | kMonetaire, kReel4},
    {Meme(zqRéel_4), kReel4, kBooleen | kEntiers | kMonetaire | kReel4},
    {{zqRéel_4, zqRéel_8}, kReel4, kReel8},
    {{zqRéel_8, zqRéel_4}, kReel8, kReel4},
    {Meme(zqRéel_8), kBooleen, kReels},
    {Meme(zqRéel_8), kEntiers | kMonetaire, kReel8},
    {Meme(zqRéel_8), kReel8, kBooleen | kEntiers | kMonetaire | kReel8},
    {Meme(zqRéel_8), kEntier8 | kGrands, kMonetaire},
    {Meme(zqRéel_8), kMonetaire, kGrands},
    {Meme(zqMonétaire), kBooleen | kEntiers12 | kEntier4 | kSansSigne4, kMonetaire},
    {Meme(zqMonétaire), kMonetaire, kBooleen | (kEntiers & ~kGrands) | kMonetaire},
    {Meme(zqNumérique), kNombres, kNumerique},
    {Meme(zqNumérique), kNumerique, kNombres & ~kNumerique},

    {Meme(zqChaîne), kNombres, kEtroits},
    {Meme(zqChaîne), kCaractere, kNombres | kEtroits},
    {Meme(zqChaîne), kTexteAnsi, kNombres | kEtroits | kDate | kHeure | kDuree},
    {Meme(zqChaîne), kChaine, kNombres | kEtroits | kDate | kHeure | kDuree | kMemo},
    {Meme(zqChaîne), kDate | kHeure | kDuree | kMemo, kAnsi},
    {Meme(zqChaîne), kDate, kDate},
    {Meme(zqChaîne), kHeure, kHeure},
    {Meme(zqChaîne), kMemo, kMemo},
    {Meme(zqChaîneUnicode), kNombres | kEtroits | kDate | kHeure | kDuree | kMemo, kLarges},
    {Meme(zqChaîneUnicode), kLarges, kNombres | kEtroits | kLarges | kDate | kHeure | kDuree | kMemo},
    {Meme(zqBuffer), kNombres | kHandle | kEtroits | kLarges | kCalendrier | kMemo, kBuffer},
    {Meme(zqBuffer), kBuffer, kNombres | kHandle | kEtroits | kLarges | kCalendrier | kMemo | kBuffer},

    {{zqChaîne, zqDateHeure}, kAnsi | kLarges, kDateHeure},
    {{zqDate, zqDateHeure}, kDate, kDateHeure},
    {{zqHeure, zqDateHeure}, kHeure, kDateHeure},
    {{zqDateHeure, zqChaîne}, kDateHeure, kAnsi | kLarges},
    {{zqDateHeure, zqDate}, kDateHeure, kDate},
    {{zqDateHeure, zqHeure}, kDateHeure, kHeure},
    {Meme(zqDateHeure), kDateHeure, kDateHeure},
    {Meme(zqDurée), kMillisecondes, kDuree},
    {Meme(zqDurée), kDuree, kMillisecondes | kDuree},

    {Meme(kInterface), Types(kPlaceInterface), Types(kPlaceInterface)},
    {Meme(zqTypeAvancé), Types(kPlaceObjet), Types(kPlaceObjet)},
};

// Cells start out as zeros, which means refused, and each rule fills the cells its two sets cross.
// Place 0 stays refused as long as no set holds bit 0. kRangs can't exceed 64, since shifting a
// uint64_t further is no constant expression and would stop the build.
consteval SMatrice Matrice(std::span<const SRegle> regles) {
  SMatrice matrice;
  for (const SRegle& regle : regles) {
    for (uint32_t nGauche = 0; nGauche < kRangs; ++nGauche) {
      for (uint32_t nDroite = 0; nDroite < kRangs; ++nDroite) {
        // The shifts bind tighter than &, so this tests the lowest bit of both sets at once. With
        // a left set of 0110 and place 2 the shift leaves 01, and the rule applies if the right
        // set agrees.
        if (!(regle.nGauche >> nGauche & regle.nDroite >> nDroite & 1)) continue;
        SOperation& stOperation = matrice.tab[nGauche][nDroite];
        // Nothing is thrown at run time: reaching this makes the build fail. The order of rows
        // therefore never decides anything, and a new row must leave out pairs that another
        // covers, even if both say the same.
        if (stOperation) throw "two types have one operation only";
        stOperation = regle.stOperation;
      }
    }
  }
  return matrice;
}

}  // namespace

// Holds all 256 codes, so a low byte is a valid index without a check. The counter is wider than a
// byte because it has to reach 256 for the loop to end.
constinit const std::array<uint8_t, 256> gtabRangs = [] {
  std::array<uint8_t, 256> tab;
  for (uint32_t nCode = 0; nCode < 256; ++nCode) tab[nCode] = nPlace(nCode);
  return tab;
}();

// constinit has these filled before any code runs, so initializers of other globals may use them.
constinit const SMatrice gstAddition = Matrice(kAddition);
constinit const SMatrice gstSoustraction = Matrice(kSoustraction);
constinit const SMatrice gstMultiplication = Matrice(kMultiplication);
constinit const SMatrice gstDivision = Matrice(kDivision);
constinit const SMatrice gstModulo = Matrice(kModulo);
constinit const SMatrice gstComparaison = Matrice(kComparaison);

// Rests on the numeric order of the codes: a type put between the two ends belongs to the group at
// once. The high byte is ignored.
int32_t bIsBoolean(uint16_t wCode) {
  const uint8_t nCode = wCode & 0xFF;
  return nCode >= zqBooléen && nCode <= zqHandle;
}
// Compares the whole code, unlike bIsBoolean and bIsString, so a code with flags in its high byte
// answers 0.
int32_t bNegatif(uint16_t wCode) {
  return wCode >= zqEntierSansSigne_1 && wCode <= zqEntierSystème;
}
int32_t bIsString(uint16_t wCode) {
  const uint8_t nCode = wCode & 0xFF;
  return nCode >= zqCaractère && nCode <= zqHeure;
}
int32_t bCanCompare(uint16_t wGauche, uint16_t wDroite) {
  return bool{gstComparaison.Operation(wGauche, wDroite)};
}

// The matrix sees zqVariableComposée as zqChaîne, so the result is corrected here from the
// original codes. A refused pair keeps its 0 and is not turned into kObjetVariant.
uint16_t wAjoute(uint16_t wGauche, uint16_t wDroite) {
  const uint16_t wResultat = gstAddition.Operation(wGauche, wDroite).nResultat;
  const bool bComposee = wGauche == zqVariableComposée || wDroite == zqVariableComposée;
  return wResultat && bComposee ? kObjetVariant : wResultat;
}
// Answers 0 for a refused pair, as do the queries below.
uint16_t wSoustrait(uint16_t wGauche, uint16_t wDroite) {
  return gstSoustraction.Operation(wGauche, wDroite).nResultat;
}
uint16_t wMultiplie(uint16_t wGauche, uint16_t wDroite) {
  return gstMultiplication.Operation(wGauche, wDroite).nResultat;
}
uint16_t wDivise(uint16_t wGauche, uint16_t wDroite) {
  return gstDivision.Operation(wGauche, wDroite).nResultat;
}
uint16_t wModulo(uint16_t wGauche, uint16_t wDroite) {
  return gstModulo.Operation(wGauche, wDroite).nResultat;
}
