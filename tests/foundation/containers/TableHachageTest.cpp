/*
 * Checks a hash table that changes size in steps, keeps several entries under one key and can be
 * emptied while it is walked. Lookup and removal by key take the newest entry first, while a walk
 * follows the order of adding. A long random run compares the table with a map of vectors used as
 * stacks.
 */
#include "foundation/containers/TableHachage.h"

#include <map>
#include <random>

#include "foundation/strings/Sz.h"

namespace {

using Numbers = CXTableHachage<uint32_t, uint32_t>;

void Fill(Numbers& table, uint32_t from, uint32_t to) {
  for (uint32_t i = from; i < to; ++i) ASSERT_TRUE(table.bAjoute(i, i * 10));
}

TEST(HashTable, GrowsAndShrinksThroughTheSizes) {
  Numbers table;
  Fill(table, 0, 7);
  EXPECT_EQ(table.nCapacite(), 7u);
  Fill(table, 7, 8);
  EXPECT_EQ(table.nCapacite(), 26u);
  Fill(table, 8, 27);
  EXPECT_EQ(table.nCapacite(), 48u);
  while (table.nNombre() > 13) EXPECT_TRUE(table.bSupprime(27 - table.nNombre()));
  EXPECT_EQ(table.nCapacite(), 48u);
  // 13 entries are half of the smaller size 26 and still keep 48. Removing key 14 leaves 12, and
  // the table shrinks.
  EXPECT_TRUE(table.bSupprime(14u));
  EXPECT_EQ(table.nCapacite(), 26u);
  for (uint32_t i = 15; i < 27; ++i) EXPECT_EQ(*table.pCherche(i), i * 10);

  // A first capacity of exactly half a size must still grow.
  for (uint32_t first : {0, 1, 26, 48, 96}) {
    Numbers exact(first);
    // One entry more than the first capacity forces a growth, which must give a larger size even
    // from 0.
    Fill(exact, 0, first + 1);
    EXPECT_GT(exact.nCapacite(), first);
  }
}

TEST(HashTable, KeysMayRepeat) {
  Numbers table;
  ASSERT_TRUE(table.bAjoute(5, 1));
  ASSERT_TRUE(table.bAjoute(5, 2));
  ASSERT_TRUE(table.bAjoute(5, 3));
  ASSERT_TRUE(table.bAjoute(5 + 17, 4));  // in the same bucket
  uint32_t value;
  std::vector<uint32_t> values;
  for (uint32_t position = 0; table.bChercheCleSuivante(position, 5u, value);) values.push_back(value);
  EXPECT_EQ(values, std::vector({3u, 2u, 1u}));
  // Removing a pair takes out the middle entry, so the removal by key below finds 3 first and then
  // 1. The entry under 22 shares the bucket but must not be touched.
  EXPECT_TRUE(table.bSupprimePaire(5u, 2u));
  EXPECT_FALSE(table.bSupprimePaire(5u, 2u));
  EXPECT_TRUE(table.bSupprime(5u, &value));
  EXPECT_EQ(value, 3u);
  EXPECT_EQ(*table.pCherche(5u), 1u);
  EXPECT_TRUE(table.bSupprime(5u));
  EXPECT_EQ(table.pCherche(5u), nullptr);
}

TEST(HashTable, WalksMayRemove) {
  Numbers table;
  Fill(table, 0, 60);
  const uint32_t capacity = table.nCapacite();
  uint32_t expected = 0;
  for (uint32_t position = 0; const auto* entry = table.pParcourt(position);) {
    EXPECT_EQ(entry->cle, expected++);  // in the order of the additions
    // Removes the entry just handed out and leaves the capacity alone; a resize here could move
    // entries under the walk. The ordinary bSupprime below shrinks the table again.
    table.RetireCourante(position);
  }
  EXPECT_EQ(expected, 60u);
  EXPECT_EQ(table.nNombre(), 0u);
  EXPECT_EQ(table.nCapacite(), capacity);
  Fill(table, 0, 2);
  EXPECT_TRUE(table.bSupprime(0u));
  EXPECT_LT(table.nCapacite(), capacity);
}

TEST(HashTable, AgreesWithAMapWhateverTheOrder) {
  std::minstd_rand random(1);
  Numbers table;
  std::map<uint32_t, std::vector<uint32_t>> map;  // what each key was added with
  for (uint32_t round = 0; round < 60'000; ++round) {
    const uint32_t key = random() % 5000 * 17;  // many share the first buckets
    std::vector<uint32_t>& values = map[key];
    // Phases of 10,000 rounds alternate: eight adds in ten while filling, one in ten while
    // draining, so the table passes through its sizes in both directions.
    const bool filling = round / 10'000 % 2 == 0;
    if (random() % 10 < (filling ? 8 : 1)) {
      ASSERT_TRUE(table.bAjoute(key, round));
      values.push_back(round);
      continue;
    }
    uint32_t value;
    // Removal must fail exactly when the model has nothing left under the key, and otherwise
    // return the value added last.
    ASSERT_EQ(table.bSupprime(key, &value), !values.empty());
    if (values.empty()) continue;
    ASSERT_EQ(value, values.back()) << "round " << round;
    values.pop_back();
  }
  uint32_t count = 0;
  for (const auto& [key, values] : map) {
    const uint32_t* found = table.pCherche(key);
    ASSERT_EQ(found ? *found : 0, values.empty() ? 0 : values.back());
    count += values.size();
  }
  EXPECT_EQ(table.nNombre(), count);
}

TEST(HashTable, NamesIgnoreCaseAndAccents) {
  CXTableHachage<CXSz, int, ClesTexte> table;
  for (const char* name : {"Été", "client", "Œuvre", ""}) {
    // The count is read before the entry goes in, so the names get the values 0 to 3 in order.
    ASSERT_TRUE(table.bAjoute(CXSz(name), table.nNombre()));
  }
  EXPECT_EQ(*table.pCherche("ETE"), 0);
  EXPECT_EQ(*table.pCherche(CXSz("Clïent")), 1);
  EXPECT_EQ(*table.pCherche("œUVRE"), 2);
  EXPECT_EQ(*table.pCherche(""), 3);
  EXPECT_EQ(table.pCherche("clients"), nullptr);
  // A null text hashes to 0 instead of being read.
  EXPECT_EQ(nHacheTexteReplie(nullptr), 0u);
}

}  // namespace
