/*
 * Checks the errors reported for failed conversions, refused properties and operator results. Each
 * test fills an error object through the reporting functions, then looks at its number and at the
 * parts of its text that name a type, a property or a value. The operator functions also answer
 * whether execution goes on, independently of whether an error object was given.
 */
#include "values/conversion/ErreurConversion.h"

#include "foundation/errors/Error.h"

namespace {

// kNul carries the flag 0x0100 over type 0x18. The developer text checked at the end shows 24
// (0x18), so the flag is dropped there.
const STypeVM kEntier{8}, kBuffer{28}, kNul{0x0118}, kMemo{30};

TEST(ErreurConversion, NamesTheTypesThatItMet) {
  SValeurVM valeur;
  valeur.SetEntier(5);
  CXError erreur;
  SErreurConversion::InitValeurCode(valeur, 28).Signale(&erreur);
  EXPECT_EQ(erreur.m_nErreur, 1021u);
  EXPECT_STREQ(erreur.m_pszMessage, "Une valeur de type 'entier' ne peut pas être convertie en 'buffer'.");
  SErreurConversion::InitOperande(valeur).SignaleOperande(&erreur, 1068, "Nom");
  EXPECT_EQ(erreur.m_nErreur, 1068u);
  EXPECT_NE(strstr(erreur.m_pszMessage, "Nom"), nullptr);

  SErreurConversion memo = SErreurConversion::InitTypes(kMemo, kBuffer);
  memo.Signale(&erreur);
  EXPECT_EQ(erreur.m_nErreur, 1127u);
  // The same pair of types now reports 1143 instead of 1127: the overflow mark takes precedence
  // over the types.
  memo.bDepassement = true;
  memo.Signale(&erreur);
  EXPECT_EQ(erreur.m_nErreur, 1143u);
  // A null receiver is accepted, and nothing is reported.
  memo.Signale(nullptr);
}

TEST(ErreurConversion, NamesThePropertyThatRefuses) {
  CXError erreur;
  ErreurTypeInvalide(&erreur, 1, kEntier);
  EXPECT_EQ(erreur.m_nErreur, 1102u);
  EXPECT_NE(strstr(erreur.m_pszMessage, "Mois"), nullptr);
  ErreurTypeInvalideCode(&erreur, 33, 8);
  EXPECT_NE(strstr(erreur.m_pszMessage, "NbThreadAttente"), nullptr);
  EXPECT_NE(strstr(erreur.m_pszMessage, "entier"), nullptr);
  // The value 13 lies outside 1 to 12, and the message must quote it.
  ErreurHorsBornes(&erreur, 32, 13, 1, 12);
  EXPECT_EQ(erreur.m_nErreur, 1095u);
  EXPECT_NE(strstr(erreur.m_pszMessage, "EnMillisecondes"), nullptr);
  EXPECT_NE(strstr(erreur.m_pszMessage, "13"), nullptr);
  ErreurValeurInvalide(&erreur, "x", &kEntier);
  EXPECT_EQ(erreur.m_nErreur, 1094u);
  ErreurValeurInvalide(&erreur, "", &kEntier);
  EXPECT_EQ(erreur.m_nErreur, 1151u);
  ErreurValeurInvalide(nullptr, "x", &kEntier);
}

TEST(ErreurConversion, ReportsTheResultsOfOperators) {
  // Results 1 and 2 report an error and go on, while those from 100 stop. A 0 in nUnaire means
  // that no error is set: 101 and 108 still stop a unary operator, but silently.
  struct {
    int32_t nResultat;
    uint32_t nBinaire, nUnaire;
    bool bContinue;
  } const tabCas[] = {
      {1, 1026, 1026, true}, {2, 1172, 1172, true},    {100, 1063, 1063, false},
      {101, 1085, 0, false}, {104, 1036, 1163, false}, {106, 1036, 1163, false},
      {108, 1036, 0, false}, {110, 1104, 1104, false}, {111, 1103, 1103, false},
  };
  for (const auto& cas : tabCas) {
    SCOPED_TRACE(cas.nResultat);
    CXError binaire, unaire;
    EXPECT_EQ(bSignaleResultatBinaire(NO_MODULO, cas.nResultat, &binaire, {kEntier}, {kNul}), cas.bContinue);
    EXPECT_EQ(binaire.m_nErreur, cas.nBinaire);
    EXPECT_EQ(bSignaleResultatUnaire(NO_NON, cas.nResultat, &unaire, {kNul}), cas.bContinue);
    EXPECT_EQ(unaire.m_nErreur, cas.nUnaire);
    // Without a receiver the decision to go on must stay the same.
    EXPECT_EQ(bSignaleResultatUnaire(NO_NON, cas.nResultat, nullptr, {kNul}), cas.bContinue);
  }
  CXError erreur;
  bSignaleResultatBinaire(NO_MODULO, 105, &erreur, {kEntier}, {kNul});
  EXPECT_NE(strstr(erreur.m_pszMessage, "modulo"), nullptr);
  EXPECT_STREQ(erreur.m_pszInfoDev, "Type opérande 1 = 8 (0x8)\r\nType opérande 2 = 24 (0x18)");
}

}  // namespace
