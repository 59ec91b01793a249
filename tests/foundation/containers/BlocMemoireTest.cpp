/*
 * Checks containers that own their memory: a block that can be refilled from itself, a chain of
 * nodes freed from its head, and two tables that grow when an entry past their end is asked for.
 * In the tables, asking for an entry also marks it as used, and the count is the highest used
 * index plus one.
 */
#include "foundation/containers/BlocMemoire.h"

#include "foundation/containers/TableauMarque.h"
#include "values/Valeur.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

TEST(BlocMemoire, TakesAPartOfItself) {
  CXBlocMemoire bloc;
  ASSERT_TRUE(bloc.SetContenu("abcdef", 6));
  const uint8_t* pDonnees = bloc.pDonnees();
  EXPECT_TRUE(bloc.SetTaille(6));
  EXPECT_EQ(bloc.pDonnees(), pDonnees);
  // The new content lies inside the old, so it must be copied before the old memory is released or
  // overwritten.
  ASSERT_TRUE(bloc.SetContenu(bloc.pDonnees() + 2, 3));
  EXPECT_EQ(memcmp(bloc.pDonnees(), "cde", bloc.nTaille()), 0);
  ASSERT_TRUE(bloc.SetContenu(nullptr, 0));
  EXPECT_EQ(bloc.pDonnees(), nullptr);
}

TEST(BlocMemoire, FreesAChain) {
  void* pTete = nullptr;
  for (int i = 0; i < 3; ++i) {
    // A node begins with the pointer to the next one, the part that freeing the chain relies on.
    void** pNoeud = static_cast<void**>(malloc(12));
    *pNoeud = std::exchange(pTete, pNoeud);
  }
  LibereListeChainee(&pTete);
  EXPECT_EQ(pTete, nullptr);
}

TEST(TableauMarque, KnowsTheEntriesThatWereHandedOut) {
  CXTableauMarque tableau(10, 10);
  *tableau.pGetElement(3) = 33;
  EXPECT_EQ(tableau.nNombre(), 4);
  *tableau.pGetElement(25) = 7;
  // Growth leaves room past the requested index: 25 + 10 = 35.
  EXPECT_EQ(tableau.nCapacite(), 35);
  EXPECT_EQ(*tableau.pGetElement(3), 33u);
  // Indices from 35 on lie past the capacity and must simply count as unused.
  for (int32_t i = 0; i < 40; ++i) EXPECT_EQ(tableau.bUtilise(i), i == 3 || i == 25);
  tableau.Vide();
  *tableau.pGetElement(3) = 1;
  EXPECT_EQ(tableau.nNombre(), 4);
  EXPECT_EQ(tableau.pGetElement(INT32_MAX), nullptr);
}

TEST(TableauPool, OwnsItsValues) {
  SValeurVM cellule;
  // The cell takes over the table, so its Libere below also has to free the text inside.
  cellule.Set(82, new CXTableauPool(10, 10));
  CXTableauPool& tableau = *cellule.Contenu<CXTableauPool*>();
  tableau.pGetElement(3)->SetChaineSz("a text that has to be freed");
  EXPECT_TRUE(tableau.pGetElement(25)->bVide());
  EXPECT_EQ(tableau.nCapacite(), 35);
  EXPECT_EQ(tableau.nNombre(), 26);
  const char* text;
  EXPECT_EQ(tableau.pGetElement(3)->nGetChaineSz(text), 0);
  EXPECT_STREQ(text, "a text that has to be freed");
  cellule.Libere(nullptr);
}

}  // namespace
