/*
 * Checks an array of texts that grows when an index beyond its end is asked for, and that shares
 * text blocks between places. The tests follow the capacity and the number of elements through
 * additions, removals and release, and read the content back through the same access method that
 * makes it grow.
 */
#include "foundation/strings/TableauChaines.h"

namespace {

using testing::ElementsAre;

std::vector<std::string> Contenu(CXTableauChaines& tableau) {
  std::vector<std::string> contenu;
  for (int32_t i = 0; i < tableau.nNombre(); ++i) contenu.emplace_back(tableau.ppGetElement(i)->Vue());
  return contenu;
}

TEST(TableauChaines, GrowsByIndex) {
  CXTableauChaines tableau(10, 10);
  *tableau.ppGetElement(25) = CXChaine("x");
  // The new capacity is the wanted index plus the step, 25 + 10. The tenth addition below takes
  // index 35 and so leads to 45.
  EXPECT_EQ(tableau.nCapacite(), 35);
  EXPECT_EQ(tableau.nNombre(), 26);
  for (int i = 0; i < 10; ++i) ASSERT_TRUE(tableau.bAjouteTexte("y"));
  EXPECT_EQ(tableau.nCapacite(), 45);
  // Places skipped by the growth have no block.
  EXPECT_EQ(tableau.ppGetElement(24)->pBloc(), nullptr);
  EXPECT_EQ(tableau.ppGetElement(25)->Vue(), "x");
  EXPECT_EQ(tableau.ppGetElement(INT32_MAX), nullptr);
}

TEST(TableauChaines, RemovalsLeaveEmptyPlacesBehind) {
  CXTableauChaines tableau(2, 3);
  for (const char* pszTexte : {"un", "deux", "trois", "quatre"}) ASSERT_TRUE(tableau.bAjouteTexte(pszTexte));
  tableau.Supprime(1);
  EXPECT_THAT(Contenu(tableau), ElementsAre("un", "trois", "quatre"));
  ASSERT_TRUE(tableau.bAjouteOctets("cinq!", 4));
  EXPECT_THAT(Contenu(tableau), ElementsAre("un", "trois", "quatre", "cinq"));
  // The source lies in the array itself, which must grow to reach index 30, so it has to survive
  // the move.
  ASSERT_TRUE(tableau.PartageElement(30, *tableau.ppGetElement(3)));
  EXPECT_EQ(tableau.ppGetElement(3)->pBloc(), tableau.ppGetElement(30)->pBloc());
  // Places 0 to 29 go, the empty ones included, and the shared text from index 30 remains.
  tableau.SupprimePremiers(30);
  EXPECT_THAT(Contenu(tableau), ElementsAre("cinq"));
  ASSERT_TRUE(tableau.bAjouteTexte(nullptr));
  EXPECT_THAT(Contenu(tableau), ElementsAre("cinq", ""));
  tableau.LibereElements();
  EXPECT_EQ(tableau.nNombre(), 0);
  tableau.Libere();
  ASSERT_TRUE(tableau.bAjouteTexte("six"));
  EXPECT_THAT(Contenu(tableau), ElementsAre("six"));
}

}  // namespace
