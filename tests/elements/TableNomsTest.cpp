/*
 * Checks that a table finds names whatever their case and accents, and in which order it is
 * walked. Names that compare as equal must also have equal hashes, or a search would look in the
 * wrong bucket.
 */
#include "elements/TableNoms.h"

namespace {

using Names = CTableNoms<int>;

TEST(NameTable, FindsNamesWhateverTheirCaseAndAccents) {
  Names names;
  names.Ajoute("Année", 1);
  names.Ajoute("", 2);
  for (const char* name : {"Année", "annee", "ANNÉE"}) {
    const Names::Noeud* node = names.pclCherche(name);
    ASSERT_TRUE(node) << name;
    EXPECT_EQ(node->valeur, 1);
    EXPECT_EQ(nHacheNom(name), nHacheNom("Année"));
  }
  EXPECT_EQ(names.pclCherche("Annees"), nullptr);
  EXPECT_EQ(names.pclCherche("Anne"), nullptr);
  EXPECT_EQ(names.pclCherche(""), nullptr);
  EXPECT_TRUE(bMemeNom("ÀÆÇÈÌÐÑÒØÙÝÿ", "aacEiDnoOuyY"));
  EXPECT_TRUE(bMemeNom("àæçèìðñòøùýY", "AACEIDNOOUYÿ"));
  // In Latin-1 these signs lie 32 apart, just like a letter and its capital, yet they must not
  // match.
  EXPECT_FALSE(bMemeNom("×", "÷"));
  EXPECT_FALSE(bMemeNom("Þ", "þ"));
}

TEST(NameTable, WalksBucketByBucket) {
  Names names;
  EXPECT_EQ(names.pclPremier(), nullptr);
  // "A" and "B" are buckets 65 and 66; "AN" is 65 * 63 + 78 = 4173, bucket 31; "An" is the same name.
  names.Ajoute("B", 1);
  names.Ajoute("A", 2);
  names.Ajoute("AN", 3);
  // The older node stays, and the newer one comes first within the bucket.
  names.Ajoute("An", 4);
  std::string walk;
  for (Names::Noeud* node = names.pclPremier(); node; node = names.pclSuivant()) walk += node->nom + " ";
  EXPECT_EQ(walk, "An AN A B ");
}

}  // namespace
