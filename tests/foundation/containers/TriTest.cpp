/*
 * Checks a sort and two searches that reach their data through interfaces, by index alone. Liste
 * serves both interfaces over a vector, counts the comparisons and can make a chosen one fail.
 * TriParDizaine sorts indices and leaves its values in place, which shows whether equal elements
 * keep their order.
 */
#include "foundation/containers/Tri.h"

#include <algorithm>
#include <random>

namespace {

using testing::ElementsAre;

struct Liste : IXTriable, IXRecherchable {
  explicit Liste(std::vector<int> valeurs) : valeurs(std::move(valeurs)) {}
  // A count set by the test hides the real size, so that a negative one can be tried.
  int32_t nGetNombre() override { return nNombre.value_or(static_cast<int32_t>(valeurs.size())); }
  bool bCompare(int32_t i, int32_t j, int32_t& nOrdre) override {
    nOrdre = valeurs.at(i) - valeurs.at(j);
    // The comparison whose number is nEchec fails. The default of -1 is not reached, as the count
    // rises from 0.
    return ++nComparaisons != nEchec;
  }
  bool bEchange(int32_t i, int32_t j) override {
    std::swap(valeurs.at(i), valeurs.at(j));
    return true;
  }
  bool bCompareCle(int32_t i, int32_t& nOrdre) override {
    // A positive order means that the key lies after the element.
    nOrdre = nCle - valeurs.at(i);
    return ++nComparaisons != nEchec;
  }

  std::vector<int> valeurs;
  std::optional<int32_t> nNombre;
  int nCle = 0;
  int nComparaisons = 0;
  int nEchec = -1;
};

TEST(Tri, SortsAnyOrder) {
  // The fixed seed gives the same values on each run.
  std::mt19937 hasard(7);
  for (const int nTaille : {0, 1, 2, 8, 9, 100, 3000}) {
    // A single value makes all elements equal, and five make many duplicates.
    for (const int nValeurs : {1, 5, 100000}) {
      Liste liste(std::vector<int>(nTaille, 0));
      for (int& n : liste.valeurs) n = hasard() % nValeurs;
      std::vector<int> attendu = liste.valeurs;
      std::sort(attendu.begin(), attendu.end());
      ASSERT_TRUE(TrieInterfaceIndexee(liste));
      EXPECT_EQ(liste.valeurs, attendu);
      liste.nComparaisons = 0;
      ASSERT_TRUE(TrieInterfaceIndexee(liste));
      // Sorted input must stay cheap: 3000 elements may take 60000 comparisons, where comparing
      // each pair would take about 4.5 million.
      EXPECT_LE(liste.nComparaisons, nTaille * 20);
    }
  }
}

TEST(Tri, StopsAtTheFirstFailure) {
  Liste liste({3, 2, 1});
  liste.nEchec = 2;
  EXPECT_FALSE(TrieInterfaceIndexee(liste));
  EXPECT_EQ(liste.nComparaisons, 2);
  liste.nNombre = -1;
  EXPECT_FALSE(TrieInterfaceIndexee(liste));
  // A negative count is refused before any comparison, so the counter has not moved.
  EXPECT_EQ(liste.nComparaisons, 2);
}

struct TriParDizaine : CXTriIndexe {
  // The base is built first, so the size is read before the vector is moved from.
  explicit TriParDizaine(std::vector<int> valeurs)
      : CXTriIndexe(valeurs.size()), valeurs(std::move(valeurs)) {}
  bool bCompareElements(int32_t i, int32_t j, int32_t& nOrdre) override {
    ++nComparaisons;
    nOrdre = valeurs.at(i) / 10 - valeurs.at(j) / 10;
    return true;
  }
  std::vector<int> valeurs;
  int nComparaisons = 0;
};

TEST(Tri, AnIndexedSortKeepsTheOrderOfEqualElements) {
  TriParDizaine tri({25, 14, 21, 10, 13, 39, 20, 11, 12, 5, 17});
  ASSERT_TRUE(TrieInterfaceIndexee(tri));
  // The 5 at index 9 comes first, then the tens at 1, 3, 4, 7, 8 and 10, the twenties at 0, 2 and
  // 6, and the 39 at 5.
  EXPECT_THAT(tri.indices(), ElementsAre(9, 1, 3, 4, 7, 8, 10, 0, 2, 6, 5));

  TriParDizaine egaux(std::vector<int>(2000, 1));
  ASSERT_TRUE(TrieInterfaceIndexee(egaux));
  EXPECT_TRUE(std::is_sorted(egaux.indices().begin(), egaux.indices().end()));
  EXPECT_LT(egaux.nComparaisons, 2000 * 20);
}

TEST(Tri, BinarySearch) {
  Liste liste({10, 20, 30, 40, 50, 60});
  int32_t nIndice = 7;
  for (int nCle = 5; nCle <= 65; nCle += 5) {
    liste.nCle = nCle;
    EXPECT_EQ(nChercheDichotomie(liste, nIndice, true), 0);
    // Key 30 is found at 30 / 10 - 1 = 2. Keys such as 15 or 65 set the index to -1, and the
    // search still returns 0.
    EXPECT_EQ(nIndice, nCle % 10 || nCle > 60 ? -1 : nCle / 10 - 1);
  }
  Liste desordre({3, 1}), vide({});
  // The result tells a search carried out (0) from elements found out of order (1) and a failed
  // comparison (2).
  EXPECT_EQ(nChercheDichotomie(desordre, nIndice, true), 1);
  EXPECT_EQ(nChercheDichotomie(vide, nIndice, true), 0);
  liste.nEchec = liste.nComparaisons + 1;
  EXPECT_EQ(nChercheDichotomie(liste, nIndice, false), 2);
  EXPECT_EQ(nIndice, -1);
}

TEST(Tri, LinearSearchInBothDirections) {
  Liste liste({1, 2, 1});
  liste.nCle = 1;
  const struct {
    int32_t nDebut;
    bool bEnAvant;
    int32_t nAttendu;
  } cas[] = {{0, true, 0}, {1, true, 2}, {3, true, -1}, {2, false, 2}, {1, false, 0}, {-1, false, -1}};
  // The start itself is examined, and a start beyond either end finds nothing without being an
  // error.
  for (const auto& c : cas) {
    int32_t nIndice = 9;
    EXPECT_TRUE(bChercheSequentiel(liste, c.nDebut, c.bEnAvant, nIndice));
    EXPECT_EQ(nIndice, c.nAttendu);
  }
  int32_t nIndice = 0;
  liste.nEchec = liste.nComparaisons + 1;
  EXPECT_FALSE(bChercheSequentiel(liste, 0, true, nIndice));
}

}  // namespace
