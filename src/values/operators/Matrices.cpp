#include "values/operators/Matrices.h"

#include <span>

#include "kovalin/operators.h"
#include "values/Types.h"

namespace {

/// Types below 32 have their code as place. All strings of 8 bits count as one type, and the codes from 32 on
/// take the places that are left.
constexpr uint8_t nRang(uint8_t nCode) {
  switch (nCode) {
    case zqSourceDeDonnées:
    case zqChaînePascal:
    case zqChaîneFixe:
    case zqChaîneASCIIZ:
    case zqVariableComposée:
      return zqChaîne;
    case zqTexteUnicode:
      return 20;
    case kInterface:
      return 21;
    case zqTypeAvancé:
      return 22;
    case zqBloc:
    case zqVariant:
      return 0;
    default:
      return nCode < 32 ? nCode : 0;
  }
}

/// Sets of types, one bit for each place.
template <class... T>
constexpr uint32_t Types(T... codes) {
  return ((1u << nRang(codes)) | ...);
}

constexpr uint32_t kBooleen = Types(zqBooléen);
constexpr uint32_t kEntiers12 = Types(zqEntierSansSigne_1, zqEntierSansSigne_2, zqEntier_1, zqEntier_2);
constexpr uint32_t kEntier4 = Types(zqEntier_4);
constexpr uint32_t kSansSigne4 = Types(zqEntierSansSigne_4);
constexpr uint32_t kEntier8 = Types(zqEntier_8);
constexpr uint32_t kGrands = Types(zqEntierSansSigne_8, zqEntierSystème);
constexpr uint32_t kEntiers48 = kEntier4 | kSansSigne4 | kEntier8 | kGrands;
constexpr uint32_t kEntiers = kEntiers12 | kEntiers48;
constexpr uint32_t kHandle = Types(zqHandle);
constexpr uint32_t kMonetaire = Types(zqMonétaire);
constexpr uint32_t kReel4 = Types(zqRéel_4);
constexpr uint32_t kReel8 = Types(zqRéel_8);
constexpr uint32_t kReels = kReel4 | kReel8;
constexpr uint32_t kNumerique = Types(zqNumérique);
constexpr uint32_t kNombres = kBooleen | kEntiers | kMonetaire | kReels | kNumerique;

constexpr uint32_t kCaractere = Types(zqCaractère);
constexpr uint32_t kTexteAnsi = Types(zqTexteAnsi);
constexpr uint32_t kChaine = Types(zqChaîne);
constexpr uint32_t kChaines = kTexteAnsi | kChaine;
constexpr uint32_t kTextes = kCaractere | kChaines;
constexpr uint32_t kUnicode = Types(zqTexteUnicode, zqChaîneUnicode);
constexpr uint32_t kMemo = Types(zqMémoBinaire);
constexpr uint32_t kBuffer = Types(zqBuffer);

constexpr uint32_t kDate = Types(zqDate);
constexpr uint32_t kHeure = Types(zqHeure);
constexpr uint32_t kDateHeure = Types(zqDateHeure);
constexpr uint32_t kDuree = Types(zqDurée);
constexpr uint32_t kCalendrier = kDate | kHeure | kDateHeure | kDuree;
constexpr uint32_t kMillisecondes = kEntiers48 | kReels;  // stand for a duration

struct SRegle {
  SOperation stOperation;
  uint32_t nGauche, nDroite;  // the types on either side
};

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

    {Meme(zqChaîne), kNombres, kTextes | kDate | kHeure | kMemo},
    {Meme(zqChaîne), kHandle, kTextes | kDate | kHeure | kDateHeure | kMemo},
    {Meme(zqChaîne), kCaractere | kDate | kHeure, kNombres | kHandle | kTextes | kDate | kHeure | kMemo},
    {Meme(zqChaîne), kChaines, kNombres | kHandle | kTextes | kCalendrier | kMemo},
    {Meme(zqChaîne), kDateHeure, kNombres | kHandle | kTextes | kDate | kHeure | kDateHeure | kMemo},
    {Meme(zqChaîne), kDuree, kTextes},
    {Meme(zqChaîne), kMemo, kNombres | kHandle | kTextes | kDate | kHeure},
    {{zqChaîne, zqChaîne, kObjetVariant}, kTextes | kMemo, kBuffer},
    {{zqChaîne, zqChaîne, kObjetVariant}, kBuffer, kTextes | kMemo},
    {Meme(zqChaîneUnicode), kNombres | kHandle | kTextes | kCalendrier | kMemo, kUnicode},
    {Meme(zqChaîneUnicode), kUnicode, kNombres | kHandle | kTextes | kUnicode | kCalendrier | kMemo},
    {Meme(zqBuffer), (kNombres & ~kBooleen) | kHandle | kUnicode | kCalendrier | kBuffer, kBuffer},
    {Meme(zqBuffer), kBuffer, kNombres | kHandle | kUnicode | kCalendrier},

    {{zqDate, zqDurée, zqDate}, kDate, kDuree},
    {{zqHeure, zqDurée, zqHeure}, kHeure, kDuree},
    {{zqDateHeure, zqDurée, zqDateHeure}, kDateHeure, kDuree},
    {{zqDurée, zqDate, zqDate}, kDuree, kDate},
    {{zqDurée, zqHeure, zqHeure}, kDuree, kHeure},
    {{zqDurée, zqDateHeure, zqDateHeure}, kDuree, kDateHeure},
    {Meme(zqDurée), kMillisecondes, kDuree},
    {Meme(zqDurée), kDuree, kMillisecondes | kDuree},
};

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

constexpr SRegle kDivision[] = {
    {Meme(zqRéel_8), kEntiers | kReels, kBooleen | kEntiers | kReels},
    {Meme(zqMonétaire), kEntiers | kReels, kMonetaire},
    {Meme(zqMonétaire), kMonetaire, kNombres & ~kNumerique},
    {Meme(zqNumérique), kNombres & ~kBooleen, kNumerique},
    {Meme(zqNumérique), kNumerique, kNombres & ~kNumerique},

    {{zqDurée, zqDurée, zqRéel_8}, kDuree, kDuree},
    {{zqDurée, zqRéel_8, zqDurée}, kDuree, kNombres & ~kBooleen},
};

constexpr SRegle kModulo[] = {
    {Meme(zqEntier_8), kEntiers | kMonetaire | kReels, kEntiers | kMonetaire | kReels},
    {Meme(zqNumérique), kEntiers | kMonetaire | kReels, kNumerique},
    {Meme(zqNumérique), kNumerique, kNombres & ~kBooleen},
};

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

    {Meme(zqChaîne), kNombres, kTextes},
    {Meme(zqChaîne), kCaractere, kNombres | kTextes},
    {Meme(zqChaîne), kTexteAnsi, kNombres | kTextes | kDate | kHeure | kDuree},
    {Meme(zqChaîne), kChaine, kNombres | kTextes | kDate | kHeure | kDuree | kMemo},
    {Meme(zqChaîne), kDate | kHeure | kDuree | kMemo, kChaines},
    {Meme(zqChaîne), kDate, kDate},
    {Meme(zqChaîne), kHeure, kHeure},
    {Meme(zqChaîne), kMemo, kMemo},
    {Meme(zqChaîneUnicode), kNombres | kTextes | kDate | kHeure | kDuree | kMemo, kUnicode},
    {Meme(zqChaîneUnicode), kUnicode, kNombres | kTextes | kUnicode | kDate | kHeure | kDuree | kMemo},
    {Meme(zqBuffer), kNombres | kHandle | kTextes | kUnicode | kCalendrier | kMemo, kBuffer},
    {Meme(zqBuffer), kBuffer, kNombres | kHandle | kTextes | kUnicode | kCalendrier | kMemo | kBuffer},

    {{zqChaîne, zqDateHeure}, kChaines | kUnicode, kDateHeure},
    {{zqDate, zqDateHeure}, kDate, kDateHeure},
    {{zqHeure, zqDateHeure}, kHeure, kDateHeure},
    {{zqDateHeure, zqChaîne}, kDateHeure, kChaines | kUnicode},
    {{zqDateHeure, zqDate}, kDateHeure, kDate},
    {{zqDateHeure, zqHeure}, kDateHeure, kHeure},
    {Meme(zqDateHeure), kDateHeure, kDateHeure},
    {Meme(zqDurée), kMillisecondes, kDuree},
    {Meme(zqDurée), kDuree, kMillisecondes | kDuree},

    {Meme(kInterface), Types(kInterface), Types(kInterface)},
    {Meme(zqTypeAvancé), Types(zqTypeAvancé), Types(zqTypeAvancé)},
};

consteval SMatrice Matrice(std::span<const SRegle> regles) {
  SMatrice matrice;
  for (const SRegle& regle : regles) {
    for (uint32_t nGauche = 0; nGauche < 32; ++nGauche) {
      for (uint32_t nDroite = 0; nDroite < 32; ++nDroite) {
        if (!(regle.nGauche >> nGauche & regle.nDroite >> nDroite & 1)) continue;
        SOperation& stOperation = matrice.tab[nGauche][nDroite];
        if (stOperation) throw "two types have one operation only";
        stOperation = regle.stOperation;
      }
    }
  }
  return matrice;
}

}  // namespace

constinit const std::array<uint8_t, 256> gtabRangs = [] {
  std::array<uint8_t, 256> tab;
  for (uint32_t nCode = 0; nCode < 256; ++nCode) tab[nCode] = nRang(nCode);
  return tab;
}();

constinit const SMatrice gstAddition = Matrice(kAddition);
constinit const SMatrice gstSoustraction = Matrice(kSoustraction);
constinit const SMatrice gstMultiplication = Matrice(kMultiplication);
constinit const SMatrice gstDivision = Matrice(kDivision);
constinit const SMatrice gstModulo = Matrice(kModulo);
constinit const SMatrice gstComparaison = Matrice(kComparaison);

int32_t bIsBoolean(uint16_t wCode) {
  const uint8_t nCode = wCode & 0xFF;
  return nCode >= zqBooléen && nCode <= zqHandle;
}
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

uint16_t wAjoute(uint16_t wGauche, uint16_t wDroite) {
  const uint16_t wResultat = gstAddition.Operation(wGauche, wDroite).nResultat;
  const bool bComposee = wGauche == zqVariableComposée || wDroite == zqVariableComposée;
  return wResultat && bComposee ? kObjetVariant : wResultat;
}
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
