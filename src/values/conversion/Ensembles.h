/*
 * Describes sets of types as 64-bit masks, with one bit for each place that nRang gives out, and
 * names the sets used to fill the conversion table. wCodeRang leads back from a place to a code.
 * The two must agree with each other and with kRangs, which also sizes the table, and places have
 * to stay below 64.
 */
#pragma once

#include <cstdint>

#include "kovalin/codes.h"
#include "values/conversion/Objets.h"

// Sets of the types that conversions know, to be joined with "|".

constexpr uint32_t kRangs = 34;

/// The place of a type in sets and tables; 0 for those that no conversion knows.
constexpr uint32_t nRang(uint32_t wCode) {
  // Codes below 32 are their own place. kObjetTexte and zqConnexion share place 33, for which
  // wCodeRang answers kObjetTexte, so connections take the ways made for that type.
  if (wCode < 32) return wCode;
  return wCode == zqTexteUnicode ? 32 : wCode == kObjetTexte || wCode == zqConnexion ? 33 : 0;
}
constexpr uint16_t wCodeRang(uint32_t nRang) {
  return nRang < 32 ? nRang : nRang == 32 ? uint16_t{zqTexteUnicode} : kObjetTexte;
}

// A code of 13 sets bit 13, the mask 8192. An unknown code would set bit 0, the place that the
// table's check for double pairs needs free.
template <class... Codes>
constexpr uint64_t Types(Codes... codes) {
  return (... | (uint64_t{1} << nRang(codes)));
}

constexpr uint64_t kBooleen = Types(zqBooléen);
constexpr uint64_t kEntier4 = Types(zqEntier_4);
constexpr uint64_t kEntiersHandle = Types(zqEntierSansSigne_8, zqEntier_4, zqEntier_8, zqEntierSystème);
constexpr uint64_t kEntiers48 = Types(zqEntierSansSigne_4) | kEntiersHandle;
constexpr uint64_t kEntiers =
    Types(zqEntierSansSigne_1, zqEntierSansSigne_2, zqEntier_1, zqEntier_2) | kEntiers48;
constexpr uint64_t kMonetaire = Types(zqMonétaire);
constexpr uint64_t kReels = Types(zqRéel_4, zqRéel_8);
constexpr uint64_t kNumerique = Types(zqNumérique);
// Numbers whose data is the value itself; a zqNumérique cell holds a pointer instead.
constexpr uint64_t kBruts = kBooleen | kEntiers | kMonetaire | kReels;
constexpr uint64_t kNombres = kBruts | kNumerique;
constexpr uint64_t kHandle = Types(zqHandle);

constexpr uint64_t kDate = Types(zqDate);
constexpr uint64_t kHeure = Types(zqHeure);
constexpr uint64_t kDateHeure = Types(zqDateHeure);
constexpr uint64_t kDuree = Types(zqDurée);
constexpr uint64_t kCalendrier = kDate | kHeure | kDateHeure | kDuree;

constexpr uint64_t kCaractere = Types(zqCaractère);
constexpr uint64_t kChaine = Types(zqChaîne);
constexpr uint64_t kSource = Types(zqSourceDeDonnées);
constexpr uint64_t kTexteAnsi = Types(zqTexteAnsi);
constexpr uint64_t kUnicode = Types(zqChaîneUnicode);
constexpr uint64_t kTexteLarge = Types(zqTexteUnicode);
constexpr uint64_t kAnsi = kChaine | kTexteAnsi;
constexpr uint64_t kTextes = kAnsi | kUnicode | kTexteLarge;
constexpr uint64_t kLisibles = kNombres | kTextes | kCaractere;  // as numbers
constexpr uint64_t kBuffer = Types(zqBuffer);
constexpr uint64_t kMemo = Types(zqMémoBinaire);
constexpr uint64_t kObjets = Types(kObjetTexte);  // and connections
