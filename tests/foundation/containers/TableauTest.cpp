/*
 * Pins down the growth, shrinking and editing of an array that stores elements of any size as raw
 * bytes. The constructor takes the element size, the growth step and the slack tolerated before
 * the block shrinks; the expected capacities follow from these three. Contenu reads the elements
 * back for comparison and Remplit appends integers.
 */
#include "foundation/containers/Tableau.h"

namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;

template <class T = int32_t>
std::vector<T> Contenu(const CXTableau& tableau) {
  std::vector<T> contenu;
  for (int32_t i = 0; i < tableau.nNombre(); ++i) contenu.push_back(tableau.Element<T>(i));
  return contenu;
}

void Remplit(CXTableau& tableau, std::initializer_list<int32_t> valeurs) {
  for (int32_t n : valeurs) tableau.Ajoute(&n);
}

TEST(Tableau, GrowsByItsStepAndByTwentyBeyondAHundred) {
  CXTableau tableau(4, 1, 30);
  for (int32_t i = 1; i <= 102; ++i) {
    ASSERT_EQ(tableau.Ajoute(&i), i);
    // With a step of 1 the capacity follows the count up to 101. The 102nd addition finds a
    // capacity beyond 100 and grows it by 20: 101 + 20 = 121.
    EXPECT_EQ(tableau.nCapacite(), i < 102 ? i : 121);
  }
  CXTableau larges(260, 1, 30);
  larges.Reserve(101);
  // Elements of 260 bytes keep the step of 1 even beyond 100.
  EXPECT_EQ(larges.Agrandit(), 102);

  CXTableau reserve(4, 20, 30);
  Remplit(reserve, {1});
  EXPECT_TRUE(reserve.Reserve(19));
  EXPECT_EQ(reserve.nCapacite(), 20);
  // Reserving rounds up to the step of 20, so 41 gives 60.
  EXPECT_TRUE(reserve.Reserve(41));
  EXPECT_EQ(reserve.nCapacite(), 60);
  EXPECT_EQ(reserve.Agrandit(), 80);
}

TEST(Tableau, ARemovalBeyondTheSlackShrinksTheBlock) {
  CXTableau tableau(4, 40, 30);
  for (int32_t i = 0; i < 11; ++i) tableau.Ajoute(&i);
  EXPECT_EQ(tableau.SupprimeUn(0), 10);
  EXPECT_EQ(tableau.nCapacite(), 40);
  // Ten elements in 40 places leave a slack of 30, which is tolerated. Nine leave 31, so the block
  // shrinks to the exact count.
  EXPECT_EQ(tableau.SupprimeUn(8), 9);
  EXPECT_EQ(tableau.nCapacite(), 9);
  EXPECT_THAT(Contenu(tableau), ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 10));
  tableau.Supprime(1, 8);
  EXPECT_EQ(tableau.nCapacite(), 9);
  EXPECT_THAT(Contenu(tableau), ElementsAre(1));
}

TEST(Tableau, SetElementFillsTheGap) {
  CXTableau tableau(4, 10, 30);
  const int32_t nValeur = 7, nVide = -1;
  EXPECT_EQ(tableau.SetElement(5, &nValeur, &nVide), 6);
  // Index 5 plus the step of 10 gives 15.
  EXPECT_EQ(tableau.nCapacite(), 15);
  EXPECT_THAT(Contenu(tableau), ElementsAre(-1, -1, -1, -1, -1, 7));
  EXPECT_EQ(tableau.SetElement(1, &nValeur, &nVide), 6);
  EXPECT_EQ(tableau.SetElement(6, &nValeur, &nVide), 7);
  EXPECT_THAT(Contenu(tableau), ElementsAre(-1, 7, -1, -1, -1, 7, 7));
}

TEST(Tableau, SourcesMayBeElementsOfTheArray) {
  CXTableau tableau(4, 1, 30);
  Remplit(tableau, {1, 2, 3});
  // The source lies in the block that the call may reallocate or shift, so its value must survive
  // that. The calls give {1, 2, 3, 2}, then {3, 1, 2, 3, 2}, then ones up to index 199 and a 2 at
  // index 200.
  tableau.Ajoute(tableau.pElement(1));
  tableau.Insere(0, tableau.pElement(2));
  tableau.SetElement(200, tableau.pElement(4), tableau.pElement(1));
  std::vector<int32_t> attendu{3, 1, 2, 3, 2};
  attendu.resize(200, 1);
  attendu.push_back(2);
  EXPECT_THAT(Contenu(tableau), ElementsAreArray(attendu));
  tableau.Copie(tableau.pElement(1), 3);
  EXPECT_THAT(Contenu(tableau), ElementsAre(1, 2, 3));
  EXPECT_EQ(tableau.nCapacite(), 3);
}

TEST(Tableau, MovesAndSwapsElementsOfAnySize) {
  using Grand = std::array<int16_t, 301>;
  CXTableau tableau(sizeof(Grand), 4, 30);
  const auto ordre = [&] {
    std::vector<int> premiers;
    for (const Grand& grand : Contenu<Grand>(tableau)) {
      // Equal values throughout an element show that it was moved whole.
      for (int16_t n : grand) EXPECT_EQ(n, grand[0]);
      premiers.push_back(grand[0]);
    }
    return premiers;
  };
  for (int16_t i = 0; i < 5; ++i) {
    Grand grand;
    grand.fill(i);
    // The indices are 0, 0, 1, 1, 2, which gives 0; 1 0; 1 2 0; 1 3 2 0; 1 3 4 2 0.
    tableau.Insere(i / 2, &grand);
  }
  EXPECT_THAT(ordre(), ElementsAre(1, 3, 4, 2, 0));
  // The second argument is the index after the move: the 1 ends at index 3 and those between shift
  // down.
  tableau.Deplace(0, 3);
  EXPECT_THAT(ordre(), ElementsAre(3, 4, 2, 1, 0));
  tableau.Deplace(4, 1);
  EXPECT_THAT(ordre(), ElementsAre(3, 0, 4, 2, 1));
  tableau.Echange(0, 4);
  EXPECT_THAT(ordre(), ElementsAre(1, 0, 4, 2, 3));
}

TEST(Tableau, FindsPointersByAKey) {
  CXTableau tableau;
  tableau.InitPointeurs(20, 30);
  std::string textes[] = {"un", "deux", "trois"};
  for (std::string& texte : textes) {
    std::string* pTexte = &texte;
    tableau.Ajoute(&pTexte);
  }
  const auto compare = [](const void* pCle, const void* pElement) -> int32_t {
    // The comparison receives the stored pointer itself, not the address of its slot.
    return static_cast<const std::string*>(pElement)->compare(static_cast<const char*>(pCle));
  };
  EXPECT_EQ(tableau.pCherche("deux", compare), &textes[1]);
  EXPECT_EQ(tableau.pCherche("quatre", compare), nullptr);
}

TEST(Tableau, AnAdditionWithoutMemoryLeavesTheArray) {
  // A step of 8 elements needs 8 * 0x10000000 = 0x80000000 bytes, one more than INT32_MAX.
  CXTableau tableau(0x10000000, 8, 30);
  const int32_t n = 1;
  EXPECT_EQ(tableau.Ajoute(&n), 0);
  EXPECT_FALSE(tableau.Reserve(INT32_MAX));
  EXPECT_EQ(tableau.SetElement(INT32_MAX, &n, &n), 0);
  EXPECT_EQ(tableau.nNombre(), 0);
  EXPECT_EQ(tableau.nCapacite(), 0);
}

}  // namespace
