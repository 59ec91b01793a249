/*
 * Checks a linked list that is edited through a cursor, and a ring of nodes that link themselves.
 * Adding puts the element after the cursor, or before it when asked, and moves the cursor onto it.
 * Removing takes the element under the cursor. A cursor of -1 means that the list is empty.
 */
#include "foundation/containers/Liste.h"

namespace {

using testing::ElementsAre;

std::vector<int32_t> Contenu(const CXListe& liste) {
  std::vector<int32_t> contenu;
  for (CXListe::Noeud* pNoeud = liste.pPremier(); pNoeud; pNoeud = pNoeud->pSuivant) {
    contenu.push_back(*static_cast<int32_t*>(pNoeud->pElement()));
  }
  return contenu;
}

struct ListeDeDix : testing::Test {
  ListeDeDix() {
    for (int32_t i = 0; i < 10; ++i) liste.Ajoute(&i);
  }
  CXListe liste{4};
};

TEST_F(ListeDeDix, TheCursorReachesEveryIndexFromEveryPlace) {
  for (int32_t nDepuis = 0; nDepuis < 10; ++nDepuis) {
    for (int32_t nVers = 0; nVers < 10; ++nVers) {
      // Tries the 100 pairs of start and target, since the starting place must not affect the
      // result.
      liste.pPositionne(nDepuis);
      EXPECT_EQ(*static_cast<int32_t*>(liste.pPositionne(nVers)), nVers);
      EXPECT_EQ(liste.nCurseur(), nVers);
    }
  }
}

TEST_F(ListeDeDix, AddsBesideTheCursorAndRemovesUnderIt) {
  const int32_t nAvant = 20, nApres = 21;
  liste.pPositionne(0);
  liste.Ajoute(&nAvant, true);
  EXPECT_EQ(liste.nCurseur(), 0);
  liste.Ajoute(&nApres);
  EXPECT_EQ(liste.nCurseur(), 1);
  EXPECT_THAT(Contenu(liste), ElementsAre(20, 21, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9));

  // Removing 21 moves the cursor back to 20. Removing 20, which has nothing before it, leaves the
  // cursor on the new first element.
  EXPECT_EQ(liste.SupprimeCourant(), 11);
  EXPECT_EQ(liste.nCurseur(), 0);
  EXPECT_EQ(liste.SupprimeCourant(), 10);
  EXPECT_EQ(liste.nCurseur(), 0);
  EXPECT_EQ(*static_cast<int32_t*>(liste.pPositionne(9)), 9);
  while (liste.SupprimeCourant()) EXPECT_EQ(liste.nCurseur(), liste.nNombre() - 1);
  EXPECT_EQ(liste.nCurseur(), -1);
  EXPECT_EQ(liste.pPositionne(0), nullptr);
  liste.Ajoute(&nAvant, true);
  EXPECT_EQ(liste.nCurseur(), 0);
}

TEST_F(ListeDeDix, ACopyHasACursorOfItsOwnOverTheSameNodes) {
  liste.pPositionne(3);
  {
    // The inner scope destroys the copy before the checks, which shows that it does not take the
    // shared nodes with it.
    CXListeCopie copie(liste);
    *static_cast<int32_t*>(copie.pPositionne(7)) = 70;
  }
  EXPECT_EQ(liste.nCurseur(), 3);
  EXPECT_EQ(*static_cast<int32_t*>(liste.pPositionne(7)), 70);
}

TEST(NoeudListe, NodesLeaveTheirRingWhenDestroyed) {
  CXNoeudListe ancre, premier;
  premier.Attache(ancre);
  {
    CXNoeudListe dernier;
    // Attaching to the anchor inserts just before it, at the end of the ring. A node on its own
    // points to itself both ways.
    dernier.Attache(ancre);
    EXPECT_EQ(ancre.pclSuivant(), &premier);
    EXPECT_EQ(premier.pclSuivant(), &dernier);
    EXPECT_EQ(ancre.pclPrecedent(), &dernier);
  }
  EXPECT_EQ(premier.pclSuivant(), &ancre);
  EXPECT_EQ(ancre.pclPrecedent(), &premier);
  premier.Detache();
  EXPECT_EQ(ancre.pclSuivant(), &ancre);
  EXPECT_EQ(premier.pclPrecedent(), &premier);
}

}  // namespace
