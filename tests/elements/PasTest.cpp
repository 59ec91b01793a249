/*
 * Steps variables of many types up and down by one, then adds and subtracts values, from tables
 * that give the result for both directions. Each direction starts from a fresh variable holding
 * the same value. A property, where there is one, chooses the unit and is set just for the
 * operation, then reset before the whole value is read. When an operation fails, the variable must
 * still hold what it had before.
 */
#include "Essai.h"
#include "elements/variables/Increments.h"
#include "values/calendar/DateHeure.h"

namespace {

// Milliseconds in a day: 24 * 60 * 60 * 1000.
constexpr int64_t kJour = 86400000;
constexpr int kSans = -1;

/// A variable of a value, for a property.
struct Cas {
  STypeVM stType;
  int nPropriete;
  // Both results start from the first value; the second is not the first one undone.
  Valeur avant, apresPlus, apresMoins;
};

Valeur Date(const char* psz) {
  return {24, psz};
}
Valeur Heure(const char* psz) {
  return {25, psz};
}
// The time is in milliseconds since midnight, so noon is kJour / 2.
Valeur DateHeure(int nAnnee, int nMois, int nJour, uint32_t nTemps = 0) {
  const SDateHeure st{uint8_t(nJour), uint8_t(nMois), uint16_t(nAnnee), nTemps};
  return {26, std::string(reinterpret_cast<const char*>(&st), sizeof st)};
}
Valeur Duree(int64_t n) {
  return {27, std::string(reinterpret_cast<const char*>(&n), sizeof n)};
}

TEST(Pas, StepsByOneUnit) {
  // Times, dates with a time and durations need a property to know their unit and refuse without
  // one. A plain date then steps by a day.
  const Valeur kRefusPlus = Erreur(1014), kRefusMoins = Erreur(1013);
  // Integers wrap at the ends of their storage: 255 becomes 0 and 127 becomes -128. A month later
  // than 31 January 2024 is 29 February, the last day there is, and no date goes past the year
  // 9999. A time wraps at midnight, 23:30 plus an hour being 00:30, whereas a date with a time
  // carries into the day: a minute before 29 February is 23:59 on the 28th.
  const Cas tabCas[] = {
      {{2}, kSans, 255, 0, 254},
      {{6}, kSans, 127, -128, 126},
      {{3}, kSans, 0, 1, 65535},
      {{8}, kSans, INT32_MAX, INT32_MIN, INT32_MAX - 1},
      {{9}, kSans, 0LL, 1LL, -1LL},
      {{12}, kSans, 1.5, 2.5, 0.5},
      {{24}, kSans, Date("20240228"), Date("20240229"), Date("20240227")},
      {{24}, 1, Date("20240131"), Date("20240229"), Date("20231231")},
      {{24}, 0, Date("99990101"), Erreur(1104), Date("99980101")},
      {{25}, 3, Heure("233000000"), Heure("003000000"), Heure("223000000")},
      {{25}, 6, Heure("000000000"), Heure("000000001"), Heure("235959999")},
      {{25}, kSans, Heure("120000000"), kRefusPlus, kRefusMoins},
      {{26}, 2, DateHeure(2024, 2, 29, 5), DateHeure(2024, 3, 1, 5), DateHeure(2024, 2, 28, 5)},
      {{26}, 4, DateHeure(2024, 2, 29), DateHeure(2024, 2, 29, 60000), DateHeure(2024, 2, 28, kJour - 60000)},
      {{26}, kSans, DateHeure(2024, 2, 29), kRefusPlus, kRefusMoins},
      {{27}, 28, Duree(5), Duree(kJour + 5), Duree(5 - kJour)},
      {{27}, 5, Duree(0), Duree(1000), Duree(-1000)},
      {{27}, kSans, Duree(0), kRefusPlus, kRefusMoins},
      {{19}, kSans, "abc", kRefusPlus, kRefusMoins},
      {{28}, kSans, {28, "a"}, kRefusPlus, kRefusMoins},
  };
  for (const Cas& cas : tabCas) {
    for (const bool plus : {true, false}) {
      Essai essai(cas.stType);
      ASSERT_EQ(essai.ecris(cas.avant), 0u);
      const Valeur apres = essai.apres([&](CXError* e) {
        essai.v.m_nPropriete = cas.nPropriete;
        const int fait = plus ? essai.v.bIncremente(nullptr, e) : essai.v.bDecremente(nullptr, e);
        // Reset inside the operation, because apres reads the variable as soon as this returns.
        essai.v.m_nPropriete = kSans;
        return fait;
      });
      EXPECT_EQ(apres, plus ? cas.apresPlus : cas.apresMoins)
          << +cas.stType.wCode << ".." << cas.nPropriete << (plus ? "++" : "--");
      // An error is told by the type -1.
      if (apres.type == -1) {
        EXPECT_EQ(essai.lis(), cas.avant);
      }
    }
  }
}

TEST(Pas, NumericsStayInTheirStorage) {
  Essai numerique({13, 2 << 8 | 1}), monetaire({10});
  const auto plus = [](Essai& essai) {
    essai.apres([&](CXError* e) { return essai.v.bIncremente(nullptr, e); });
    SValeurVM cellule;
    EXPECT_TRUE(essai.v.bGetValeur(&cellule, nullptr, nullptr));
    // Brings both storages to a double so that they can be compared with one.
    EXPECT_TRUE(cellule.bConvertitSimple(12, nullptr, nullptr));
    return cellule.Contenu<double>();
  };
  numerique.ecris(11.5);  // one byte, in tenths
  monetaire.ecris(-0.5);
  EXPECT_EQ(plus(numerique), 12.5);
  // 12.5 is held as 125, and another step would need 135, beyond the 127 of a signed byte.
  // Numerics refuse here where the integers wrap, and the value stays.
  EXPECT_EQ(numerique.apres([&](CXError* e) { return numerique.v.bIncremente(nullptr, e); }), Erreur(1014));
  EXPECT_EQ(plus(numerique), 12.5);
  EXPECT_EQ(plus(monetaire), 0.5);
}

// 250 + 10 is 260, which leaves 4 in one byte. A text reports success and stays as it was, while
// an integer refuses a fraction.
TEST(Pas, AddsNumbersWhereTheTypeIsKnown) {
  struct {
    STypeVM stType;
    Valeur avant, nombre, apres;
  } const tabCas[] = {
      {{2}, 250, 10, 4},    {{9}, 1LL, 10, 11LL},          {{12}, 0.5, 10, 10.5},
      {{19}, "a", 10, "a"}, {{11}, 0.5, 0.25, {11, 0.75}}, {{8}, 1, 0.5, Erreur(1014)},
  };
  for (const auto& cas : tabCas) {
    Essai essai(cas.stType);
    essai.ecris(cas.avant);
    SValeurVM nombre;
    cas.nombre.EcritDans(nombre);
    EXPECT_EQ(essai.apres([&](CXError* e) { return essai.v.bAjouteNombre(nombre, nullptr, e); }), cas.apres);
  }
}

// A fraction is cut after the calculation and not before: 5 - 2.9 is 2.1 and gives 2, where
// cutting 2.9 first would give 3. Texts are joined and cut to the size of their type, and cannot
// be subtracted.
TEST(Pas, AddsAndSubtractsValues) {
  // For a plain date 36 hours count as one whole day, but with a time they lead from 28 February
  // to noon on the 29th. Thirteen months after 31 January 2024 is 28 February 2025. With property
  // 29 a duration takes 1.5 as 1.5 * 3600000 = 5400000, and an amount such as 1e300, too large for
  // 64 bits, is refused.
  struct {
    STypeVM stType;
    int nPropriete;
    Valeur avant, operande, plus, moins;
  } const tabCas[] = {
      {{8}, kSans, 5, 3, 8, 2},
      {{8}, kSans, 5, 2.9, 7, 2},
      {{8}, kSans, INT32_MAX, 1, INT32_MIN, INT32_MAX - 1},
      {{9}, kSans, 5LL, 3, 8LL, 2LL},
      {{12}, kSans, 1.5, 0.5, 2.0, 1.0},
      {{12}, kSans, 1.5, 1, 2.5, 0.5},
      {{19}, kSans, "ab", "cd", "abcd", Erreur(1036)},
      {{19}, kSans, "ab", 5, "ab5", Erreur(1036)},
      {{19, 5}, kSans, "abc", "defgh", "abcde", Erreur(1036)},
      {{28, 4}, kSans, {28, "abcd"}, {28, "e"}, {28, "abcd"}, Erreur(1036)},
      {{24}, kSans, Date("20240228"), Duree(36 * 3600000), Date("20240229"), Date("20240227")},
      {{24}, kSans, Date("20240228"), 2, Date("20240301"), Date("20240226")},
      {{24}, 1, Date("20240131"), 13, Date("20250228"), Date("20221231")},
      {{24}, 3, Date("20240131"), 1, Erreur(1014), Erreur(1013)},
      {{24}, 2, Date("00010101"), 1, Date("00010102"), Erreur(1104)},
      {{25}, 4, Heure("120000000"), 90, Heure("133000000"), Heure("103000000")},
      {{25}, kSans, Heure("120000000"), Duree(1), Heure("120000001"), Heure("115959999")},
      {{25}, kSans, Heure("120000000"), 1, Erreur(1014), Erreur(1013)},
      {{26},
       kSans,
       DateHeure(2024, 2, 28),
       Duree(36 * 3600000),
       DateHeure(2024, 2, 29, kJour / 2),
       DateHeure(2024, 2, 26, kJour / 2)},
      {{27}, kSans, Duree(10), Duree(3), Duree(13), Duree(7)},
      {{27}, 29, Duree(0), 1.5, Duree(5400000), Duree(-5400000)},
      {{27}, 28, Duree(0), 1e300, Erreur(1014), Erreur(1013)},
      {{27}, 3, Duree(0), 2, Duree(7200000), Duree(-7200000)},
      {{27}, 1, Duree(0), 2, Erreur(1014), Erreur(1013)},
  };
  for (const auto& cas : tabCas) {
    for (const bool plus : {true, false}) {
      Essai essai(cas.stType);
      ASSERT_EQ(essai.ecris(cas.avant), 0u);
      // Set after the first value has been written, since that value is a whole one and not a
      // part.
      essai.v.m_nPropriete = cas.nPropriete;
      SValeurVM operande;
      cas.operande.EcritDans(operande);
      CXError erreur;
      const int32_t fait = plus ? essai.v.bAjoute(&operande, nullptr, &erreur)
                                : essai.v.bSoustrait(&operande, nullptr, &erreur);
      operande.Libere(nullptr);
      essai.v.m_nPropriete = kSans;
      const Valeur apres = fait ? essai.lis() : Erreur(erreur.m_nErreur);
      EXPECT_EQ(apres, plus ? cas.plus : cas.moins) << +cas.stType.wCode << ".." << cas.nPropriete;
      if (!fait) {
        EXPECT_EQ(essai.lis(), cas.avant);
      }
    }
  }
  Essai texte({19});
  texte.ecris("ab");
  EXPECT_EQ(texte.plus("cd"), "abcd");
}

TEST(Pas, ATimeWithoutSecondsIgnoresThem) {
  char szHeure[] = "1200";
  SValeurVM dix;
  dix.SetEntier(10);
  // Ten seconds cannot be shown in four digits, so the call succeeds without changing the text.
  // Ten minutes back do change it.
  EXPECT_EQ(nIncrementeHeure(&dix, 5, szHeure, 4, 1), RI_FAIT);
  EXPECT_STREQ(szHeure, "1200");
  EXPECT_EQ(nIncrementeHeure(&dix, 4, szHeure, 4, -1), RI_FAIT);
  EXPECT_STREQ(szHeure, "1150");
}

}  // namespace
