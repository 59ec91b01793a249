/*
 * Tests a cache of the ten most recently used searches, keyed by two texts and a number. It covers
 * which entry gives way when the cache is full, how keys are compared, and how all entries expire
 * at once.
 */
#include "foundation/records/CacheRecent.h"

namespace {

const char* const kNames[] = {"p0", "p1", "p2", "p3", "p4", "p5", "p6", "p7", "p8", "p9", "p10", "p11"};

STCacheRecent::Trouvee Found(int number) {
  // Adding 1 keeps number 0 from becoming a null pointer; the address is compared but not
  // followed.
  return {reinterpret_cast<STBlocCode*>(number + 1), nullptr};
}

/// Which names are there; looking does not change their order, since it asks for all.
std::string Names(STCacheRecent cache) {
  std::string names;
  STCacheRecent::Trouvee found;
  for (int i = 0; i < 12; ++i) {
    if (!cache.bChercheCacheRecent(kNames[i], "e", 1, found)) continue;
    EXPECT_EQ(found.pstBloc, Found(i).pstBloc);
    names += kNames[i];
  }
  return names;
}

TEST(RecentSearches, KeepsTheTenLatestUsed) {
  STCacheRecent cache;
  STCacheRecent::Trouvee found;
  for (int i = 0; i < 10; ++i) cache.AjouteCacheRecent(kNames[i], "e", 1, Found(i));
  // The lookup leaves p1 and p2 as the oldest, so p10 pushes out p1 and p11 pushes out p2.
  EXPECT_TRUE(cache.bChercheCacheRecent("p0", "e", 1, found));  // now the latest
  cache.AjouteCacheRecent("p10", "e", 1, Found(10));
  cache.AjouteCacheRecent("p11", "e", 1, Found(11));
  EXPECT_EQ(Names(cache), "p0p3p4p5p6p7p8p9p10p11");
}

TEST(RecentSearches, MatchNamesInAnyCaseButTheirContextExactly) {
  STCacheRecent cache;
  STCacheRecent::Trouvee found;
  cache.AjouteCacheRecent("Calcule", "Fenêtre", 2, Found(0));
  // Case is ignored in both texts, accented letters included, while the number must be equal.
  EXPECT_TRUE(cache.bChercheCacheRecent("CALCULE", "FENÊTRE", 2, found));
  EXPECT_FALSE(cache.bChercheCacheRecent("Calcule", "Fenêtre", 1, found));
  EXPECT_FALSE(cache.bChercheCacheRecent("Calcule", "", 2, found));
  EXPECT_FALSE(cache.bChercheCacheRecent("Calcul", "Fenêtre", 2, found));
}

TEST(RecentSearches, AreForgottenTogether) {
  STCacheRecent cache;
  STCacheRecent::Trouvee found;
  cache.AjouteCacheRecent("p", "", 1, Found(0));
  // Works on the class, without an instance: entries stored earlier stop matching, later ones are
  // found again.
  STCacheRecent::PerimeTous();
  EXPECT_FALSE(cache.bChercheCacheRecent("p", "", 1, found));
  cache.AjouteCacheRecent("p", "", 1, Found(0));
  EXPECT_TRUE(cache.bChercheCacheRecent("p", "", 1, found));
}

}  // namespace
