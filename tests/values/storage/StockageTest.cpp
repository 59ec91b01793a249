/*
 * Checks how values go into native storage and come out again, type by type. Most tests walk a
 * table: each row gets a Place of its own, a value is written with ecrit, and the storage is then
 * read as a text, a holder, an emptiness or a text for the debugger. The expected numbers are
 * result codes of the write or error numbers left in a CXError. A type is a code plus a
 * description, which for texts is a length and for type 13 a packed precision and scale.
 */
#include "values/storage/Stockage.h"

#include "Place.h"
#include "foundation/errors/Error.h"
#include "values/access/Affichage.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

using std::string_literals::operator""s;

// Packs the digits above the decimals: nNumerique(3, 2) is 0x0302, three digits of which two are
// decimals, so 9.99 fits and 999 does not.
constexpr uint32_t nNumerique(uint32_t nPrecision, uint32_t nEchelle) {
  return nPrecision << 8 | nEchelle;
}

TEST(Stockage, ValuesTakeTheFormOfTheirStorage) {
  const std::string longue(300, 'x');
  // In each row avant is the value already stored and valeur the one written over it. 300 in one
  // byte leaves 300 - 256 = 44 with result 1, a text that is cut gives 2, and the refusals from
  // 104 up leave the old value. The 0.75 of 45351.75 is 18 hours, hence the time 180000000.
  struct {
    STypeVM stType;
    Valeur avant, valeur;
    int resultat;
    std::string texte;
  } const tabCas[] = {
      {{1}, true, false, 0, "0"},
      {{2}, 5, 300, 1, "44"},
      {{7}, 5, "-12", 0, "-12"},
      {{9}, 5, 1.5, 0, "1"},
      {{10}, 5, "12.345678", 0, "12.345678"},
      {{12}, 5, "1e3", 0, "1000"},
      {{13, nNumerique(3, 2)}, 1, "9.99", 0, "9.99"},
      {{13, nNumerique(3, 2)}, 1, 999, 104, "1.00"},
      {{13}, 1, "-123456789012345678901234567890", 0, "-123456789012345678901234567890"},
      {{13, nNumerique(5, 0)}, 7, {26, "12345678"}, 104, "7"},
      {{16}, "old", "abc", 0, "abc"},
      {{16, 2}, "old", "é", 0, "é"},
      {{16, 2}, "old", "abc", 2, "ab"},
      {{17}, "a", "bc", 0, "b"},
      {{19}, "old", 12, 0, "12"},
      {{19}, "old", {54, "1234"}, 104, "old"},
      {{19, 4}, "old", "abcd", 0, "abcd"},
      {{19, 4}, "old", "abcde", 2, "abcd"},
      {{19, 4}, "old", {54, "1234"}, 104, "old"},
      {{20}, "old", "abc", 0, "abc"},
      {{21, 3}, "old", "", 0, ""},
      {{21, 3}, "old", "abcd", 2, "abc"},
      {{21, 300}, "old", longue.c_str(), 2, longue.substr(0, 255)},
      {{22, 6}, "old", "abcdefghij", 2, "abcdef"},
      {{22, 6}, "longer", "abc", 0, "abc   "},
      {{23, 5}, "old", "abcde", 2, "abcd"},
      {{23, 5}, "old", "abcd", 0, "abcd"},
      {{23, 0}, "old", "abc", 2, ""},
      {{24}, "20240229", 1, 0, "18000101"},
      {{24}, "20240229", 45351.75, 0, "20240229"},  // a date of automation
      {{24}, "20240229", 1e9, 110, "20240229"},
      {{25}, "120000000", 45351.75, 0, "180000000"},
      {{25}, "120000000", -1, 111, "120000000"},
      {{26}, "20240229", 45351.75, 0, "20240229180000000"},
      {{26}, "20240229180000000", {24, "20250101"}, 0, "20250101180000000"},  // keeps its time
      {{27}, 5, "0102030405006", 0, "102030405006"},
      {{28}, "old", "abc", 0, "abc"},
      {{28, 4}, "long", "ab", 0, "ab\0\0"s},
      {{28, 4}, "old", "abcde", 2, "abcd"},
      {{31}, "old", 12, 0, "12"},
      {{31}, "old", {0x0108, 0}, 0, "0"},
      {{0x0113, 4}, "old", "abcde", 2, "abcd"},  // the null mark changes no layout
      {{0x010D, nNumerique(3, 2)}, 1, "9.99", 0, "9.99"},
      {{32}, {}, "abc", 104, "?"},
      {{62}, {}, "abc", 104, "?"},
  };
  for (const auto& cas : tabCas) {
    SCOPED_TRACE(std::to_string(cas.stType.wCode) + "(" + std::to_string(cas.stType.nDescription) + ") " +
                 testing::PrintToString(cas.valeur));
    Place place(cas.stType);
    // The result of this first write is not checked. It only puts in place the value that a
    // refused second write must leave alone.
    place.ecrit(cas.avant);
    EXPECT_EQ(place.ecrit(cas.valeur), cas.resultat);
    EXPECT_EQ(place.texte(), cas.texte);
  }
}

TEST(Stockage, CutsAndRefusalsAreReported) {
  CXError erreur;
  SValeurVM valeur;
  valeur.SetEntier(999);
  // The temporary Place lives until the end of the whole expression, so its storage is still there
  // during the call.
  EXPECT_EQ(EcritStockage(Place({13, nNumerique(3, 2)}), {13, nNumerique(3, 2)}, valeur, nullptr, &erreur),
            104);
  EXPECT_EQ(erreur.m_nErreur, 1143u);
  EXPECT_EQ(EcritStockage(Place({65}), {65}, valeur, nullptr, &erreur), 104);
  EXPECT_EQ(erreur.m_nErreur, 1021u);
}

TEST(Stockage, HoldersKeepTheTypeOfTheStorage) {
  // Maps the type of the storage to that of the holder. Two differ: 22 is held as 19, and 31 shows
  // the type of its content, 8 for the integer 5. 0x0106 keeps its mark.
  const std::map<int, int> tabTypes = {{2, 2},   {7, 7},   {13, 13}, {16, 16}, {17, 17}, {19, 19},
                                       {22, 19}, {24, 24}, {26, 26}, {28, 28}, {31, 8},  {0x0106, 0x0106}};
  for (const auto& [type, attendu] : tabTypes) {
    Place place({static_cast<uint16_t>(type), type == 22 ? 5u : 0});
    place.ecrit(5);
    // A new holder for each type, so that a type left by the row before cannot pass for the right
    // one.
    CValeurDynamique porteur;
    EXPECT_TRUE(bRemplitValeurDynamique(place, place.m_stType, porteur, nullptr, nullptr)) << type;
    EXPECT_EQ(porteur->m_wCode, attendu);
  }
  CXError erreur;
  CValeurDynamique porteur;
  EXPECT_FALSE(bRemplitValeurDynamique(Place({53}), {53}, porteur, nullptr, &erreur));
  EXPECT_EQ(erreur.m_nErreur, 1053u);
}

TEST(Stockage, EmptinessDependsOnTheType) {
  // The null mark counts for more than the content, so 0x0108 is empty even with 5 in it. For 31
  // the holder's own mark decides: a null integer is empty, a plain 0 is not. Contents that are no
  // date or time are errors, such as month 13 (1104) or hour 25 (1103).
  struct {
    STypeVM stType;
    Valeur valeur;
    bool bVide;
    uint32_t nErreur = 0;
  } const tabCas[] = {
      {{6}, 0, true},
      {{6}, -1, false},
      {{0x0108}, 5, true},
      {{10}, "0.000001", false},
      {{12}, -0.0, true},
      {{13, nNumerique(5, 2)}, "0.00", true},
      {{13, nNumerique(5, 2)}, "0.01", false},
      {{19}, {}, false},
      {{24}, "", true},
      {{24}, "00000000", true},
      {{24}, "20240229", false},
      {{24}, "20241329", false, 1104},
      {{25}, "000000000", true},
      {{25}, "000000001", false},
      {{25}, "250000000", false, 1103},
      {{26}, "20240229", false},
      {{27}, 0, true},
      {{31}, {0x0108, 0}, true},
      {{31}, 0, false},
      {{17}, "a", false, 1098},
      {{37}, {}, true},
      {{111}, {}, true},
      {{4130, 0}, {}, true},
      {{4132, 0}, {}, true},
      {{61}, {}, true},
      {{62}, {}, false},
  };
  for (const auto& cas : tabCas) {
    SCOPED_TRACE(std::to_string(cas.stType.wCode) + " " + testing::PrintToString(cas.valeur));
    Place place(cas.stType);
    place.ecrit(cas.valeur);
    CXError erreur;
    // Starts as the opposite of what is expected, so a call that succeeds without setting it is
    // noticed.
    bool bVide = !cas.bVide;
    EXPECT_EQ(bValeurEstVide(place, cas.stType, bVide, nullptr, &erreur), cas.nErreur == 0);
    EXPECT_EQ(erreur.m_nErreur, cas.nErreur);
    // After an error only the return value and the error number count, not bVide.
    EXPECT_TRUE(cas.nErreur || bVide == cas.bVide);
  }
}

TEST(Stockage, TextsForTheDebugger) {
  // A capacity of 2 is too small for "abc" and turns the answer from 1 to 5. Type 28 then gives
  // only "ab", while {16, 5} still gives the whole text. With no request, or for the integer type
  // 8, the call returns false and leaves the text empty.
  struct {
    STypeVM stType;
    Valeur valeur;
    uint32_t nDemandes, nCapacite;
    bool bRempli;
    std::string texte;
    uint32_t nReponses;
  } const tabCas[] = {
      {{19}, "abc", 1, 0, true, "abc", 1}, {{16, 5}, "abc", 1, 2, true, "abc", 5},
      {{28}, "abc", 1, 2, true, "ab", 5},  {{19}, "abc", 0, 0, false, "", 0},
      {{36}, {}, 1, 0, true, "<>", 1},     {{37}, {}, 1, 0, true, "", 1},
      {{34}, {}, 1, 0, true, "", 3},       {{4130}, {}, 1, 0, true, "", 1},
      {{8}, 5, 1, 0, false, "", 0},
  };
  for (const auto& cas : tabCas) {
    Place place(cas.stType);
    place.ecrit(cas.valeur);
    STTexteAffichage stAffichage;
    stAffichage.nDemandes = cas.nDemandes;
    stAffichage.nCapacite = cas.nCapacite;
    EXPECT_EQ(bRemplitTexteAffichage(place, cas.stType, stAffichage, nullptr, nullptr), cas.bRempli);
    EXPECT_EQ(stAffichage.szTexte.Vue(), cas.texte) << cas.stType.wCode;
    EXPECT_EQ(stAffichage.nReponses, cas.nReponses) << cas.stType.wCode;
  }
}

TEST(Stockage, CategoriesForTexts) {
  const std::map<int, std::string> attendus = {
      {CT_PAR_VALEUR, "13 21 22 23 "},
      {CT_DIRECTE, "1 2 3 4 5 6 7 8 9 10 11 12 14 15 16 17 19 24 25 26 27 28 "},
      {CT_STRUCTURE, "36 "}};
  std::map<int, std::string> categories;
  // Codes are added in rising order, each followed by a space, which is why the expected lists end
  // with one. The description is 0 here.
  for (uint16_t w = 1; w < 256; ++w) categories[nCategorieType({w})] += std::to_string(w) + " ";
  // Only the three listed categories are compared, so a code that falls into another one shows up
  // only by its absence from these lists.
  for (const auto& [categorie, types] : attendus) EXPECT_EQ(categories[categorie], types);
  // A length moves these three from the direct category to the one by value.
  for (const uint16_t w : {16, 19, 28}) EXPECT_EQ(nCategorieType({w, 10}), CT_PAR_VALEUR);
}

}  // namespace
