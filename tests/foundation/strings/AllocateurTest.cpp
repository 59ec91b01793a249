/*
 * Checks how string blocks are sized, kept in free lists and given back, by comparing addresses
 * and capacities. The fixtures switch global flags: CachesBlocs turns the free lists on, and
 * CachesThreads adds one cache per thread, found through a slot. Strings hand their blocks back
 * when they die, so many lines create a short-lived string just to fill a list. Addresses of dead
 * blocks are compared and not read.
 */
#include "foundation/strings/Allocateur.h"

#include "foundation/strings/CachesBlocs.h"
#include "foundation/strings/Chaine.h"
#include "platform/modules.h"
#include "platform/threads.h"

namespace {

/// The free lists at work, as outside the checked build.
struct CachesBlocs : testing::Test {
  CachesBlocs() { gbGardeBlocs = true; }
  ~CachesBlocs() override {
    // The lists are emptied before the flag goes off, so no kept block reaches the next test.
    gclAllocateurChaine.Vide();
    gbGardeBlocs = false;
  }
};

uint32_t nCapaciteNouvelle(uint32_t nDemandee) {
  CXChaine chaine;
  EXPECT_EQ(chaine.nAlloue(nDemandee), CR_OK);
  return chaine.nCapacite();
}

TEST_F(CachesBlocs, CapacitiesFollowTheGrowthRule) {
  EXPECT_EQ(nCapaciteNouvelle(1), 104u);
  EXPECT_EQ(nCapaciteNouvelle(104), 104u);
  EXPECT_EQ(nCapaciteNouvelle(105), 1000u);
  EXPECT_EQ(nCapaciteNouvelle(1001), 2002u);
  // Starting from 2002: 2100 gives 2402 (times 1.2, rounded down), 2300 gives 3003 (times 1.5),
  // 2900 gives 4004 (times 2), and 4000 gives 8000, twice the demand. 2300 would also fit in 2402,
  // so the rule is not just the first step that fits.
  const uint32_t croissances[][2] = {{2100, 2402}, {2300, 3003}, {2900, 4004}, {4000, 8000}};
  for (const auto& [nDemandee, nAttendue] : croissances) {
    CXChaine chaine;
    ASSERT_EQ(chaine.nAlloue(1001), CR_OK);
    ASSERT_EQ(chaine.nReserve(nDemandee), CR_OK);
    EXPECT_EQ(chaine.nCapacite(), nAttendue);
  }
}

TEST_F(CachesBlocs, GivesBlocksAgainUpToTwenty) {
  // The temporary dies at the end of this line, and its block goes to the free list for the next
  // string.
  const char* pBloc = CXChaine("abc").pBloc();
  CXChaine chaine("x");
  EXPECT_EQ(chaine.pBloc(), pBloc);
  EXPECT_EQ(chaine.nGenre(), GC_ANSI);
  EXPECT_EQ(chaine.nCapacite(), 104u);

  CXCacheBloc cache;
  std::vector<char*> blocs(21);
  for (char*& pBloc : blocs) ASSERT_EQ(gclAllocateurChaine.nAlloueBloc(&pBloc, 104), CR_OK);
  // The cache keeps 20 blocks of this size. The 21st is refused and still belongs to the caller,
  // who has to free it.
  for (int i = 0; i < 21; ++i) EXPECT_EQ(cache.bRendBloc(blocs[i]), i < 20);
  gclAllocateurChaine.LibereBloc(blocs[20]);
  EXPECT_EQ(cache.pPrendBloc(1000), nullptr);
  EXPECT_EQ(cache.pPrendBloc(500), nullptr);
  // The block given back last comes out first. Once taken, it is again the caller's to free.
  EXPECT_EQ(cache.pPrendBloc(104), blocs[19]);
  gclAllocateurChaine.LibereBloc(blocs[19]);
  cache.Vide();
  EXPECT_EQ(cache.pPrendBloc(104), nullptr);
}

TEST_F(CachesBlocs, AGrowingTextMovesIntoAFreeBlock) {
  // The string dies inside the lambda and leaves its block in the list, ready for the move below.
  const char* pMoyen = [] {
    CXChaine chaine;
    EXPECT_EQ(chaine.nComplete(1000, 'z'), CR_OK);
    return chaine.pBloc();
  }();
  CXChaine chaine("abc");
  const char* pPetit = chaine.pBloc();
  chaine.SetTypeChaine(zqChaîneUnicode);
  ASSERT_EQ(chaine.nReserve(500), CR_OK);
  // The string takes over the waiting block and carries its text along. The small block it leaves
  // goes to the next short string.
  EXPECT_EQ(chaine.pBloc(), pMoyen);
  EXPECT_STREQ(chaine.pszTexte(), "abc");
  EXPECT_EQ(chaine.nGenre(), GC_UNICODE);
  EXPECT_EQ(CXChaine("x").pBloc(), pPetit);
}

TEST(Allocateur, AModuleMakesStringsThroughTheRawTable) {
  platform::Module module = platform::load("foundation_strings.dll");
  ASSERT_NE(module, nullptr);
  const auto parameter = reinterpret_cast<void* (*)(int)>(platform::find(module, "parameter"));
  const auto make_text = reinterpret_cast<int (*)(char**, uint32_t)>(platform::find(module, "make_text"));
  const auto drop_text = reinterpret_cast<void (*)(char*)>(platform::find(module, "drop_text"));

  __EnvoieGeneralParam(module, nullptr, false);
  // The slot is a number that travels in a pointer, not an address.
  EXPECT_EQ(parameter(0), reinterpret_cast<void*>(gnSlotCachesBlocs));
  EXPECT_EQ(parameter(1), &gbMultithread);
  EXPECT_EQ(parameter(2), nullptr);
  __EnvoieGeneralParam(module, nullptr, true);
  // Only with true as last argument does the module receive this allocator; before that its entry
  // is null.
  EXPECT_EQ(parameter(2), &gclAllocateurChaine);

  char* pTexte = nullptr;
  ASSERT_EQ(make_text(&pTexte, 1001), CR_OK);
  {
    // The string lives in its own scope so that it has let go of the text when the module drops
    // it. The capacity 2002 shows the same growth rule inside the module.
    const CXChaine chaine = CXChaine::Dans(&pTexte);
    EXPECT_EQ(chaine.Vue(), "m");
    EXPECT_EQ(chaine.nCapacite(), 2002u);
  }
  drop_text(pTexte);
  EXPECT_TRUE(platform::unload(module));
  // The module is already unloaded here; the call only has to return.
  __EnvoieGeneralParam(module, nullptr, true);
}

/// A module's own allocator; the blocks are counted.
struct AllocateurModule : CXAllocateurChaine {
  void RendBloc(char* pTexte) override {
    ++nRendus;
    CXAllocateurChaine::RendBloc(pTexte);
  }
  int nRendus = 0;
};

TEST_F(CachesBlocs, BlocksReturnToTheAllocatorThatMadeThem) {
  AllocateurModule allocateur;
  char* pTexte = nullptr;
  ASSERT_EQ(allocateur.nAlloueBloc(&pTexte, 3), CR_OK);
  { CXChaine chaine = std::move(CXChaine::Dans(&pTexte)); }
  // The string was destroyed by this program's code, yet its block went back through the module's
  // allocator, exactly once.
  EXPECT_EQ(allocateur.nRendus, 1);
  // The module may be gone tomorrow: nothing of it stays in a free list.
  EXPECT_EQ(allocateur.pPrendBloc(104), nullptr);
}

struct CachesThreads : CachesBlocs {
  CachesThreads() {
    // The flags are set before the caches are set up. On the way out they are reset before
    // TermCachesBlocs, and the base destructor empties the main lists last.
    gbMonoThread = 0;
    gbMultithread = 1;
    EXPECT_TRUE(bInitCachesBlocs());
  }
  ~CachesThreads() override {
    gbMonoThread = 1;
    gbMultithread = 0;
    TermCachesBlocs();
  }
};

// Runs the work on a new thread with a cache of its own and waits for it, so the work may use the
// caller's locals and calls may be nested.
void DansUnThread(const std::function<void()>& travail) {
  std::thread([&] {
    platform::slot_set(gnSlotCachesBlocs, pCreeCacheThread());
    travail();
    // The pointer is fetched while the slot still holds it. The slot is cleared before the cache
    // is destroyed, so the thread cannot find a dead cache.
    CXCacheBloc* const pclCache = gclAllocateurChaine.pclCache();
    platform::slot_set(gnSlotCachesBlocs, nullptr);
    DetruitCacheThread(pclCache);
  }).join();
}

TEST_F(CachesThreads, ABlockJoinsTheCacheOfTheThreadThatDropsIt) {
  CXChaine chaine("abc");
  const char* pBloc = chaine.pBloc();
  DansUnThread([&] {
    chaine.Libere();
    EXPECT_EQ(CXChaine("x").pBloc(), pBloc);
    // The inner thread starts with an empty cache and cannot see the block kept by the outer one.
    DansUnThread([&] { EXPECT_NE(CXChaine("x").pBloc(), pBloc); });
  });
  DetruitCacheThread(nullptr);
}

TEST_F(CachesThreads, ADemandEmptiesEachCacheOnItsOwnThread) {
  CXChaine("abc").Libere();
  DansUnThread([&] {
    CXCacheBloc* const pclAutre = gclAllocateurChaine.pclCache();
    // Both caches must hold a block before the demand, or the null results would prove nothing.
    CXChaine("def").Libere();
    // The demand comes from a thread without a cache and is over before the owners look into
    // theirs.
    std::thread([] { VideCachesBlocs(); }).join();
    EXPECT_EQ(pclAutre->pPrendBloc(CXCacheBloc::kPetite), nullptr);
  });
  EXPECT_EQ(gclAllocateurChaine.pclCache()->pPrendBloc(CXCacheBloc::kPetite), nullptr);
}

TEST_F(CachesThreads, ThreadsShareTextsWhileCachesAreEmptied) {
  const CXChaine commune("commune");
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([&] {
      DansUnThread([&] {
        for (int j = 0; j < 3000; ++j) {
          // The copy starts out sharing the common text; adding to it has to move it to a block of
          // its own, so "commune" never changes. Four threads do this 3000 times each while the
          // demands below arrive.
          CXChaine copie = commune;
          ASSERT_EQ(copie.nAjouteBuffer("!", 1), CR_OK);
          ASSERT_EQ(copie.Vue(), "commune!");
        }
      });
    });
  }
  for (int i = 0; i < 300; ++i) VideCachesBlocs();
  for (std::thread& thread : threads) thread.join();
  // With the copies gone, the common text has a single owner again; a miscounted reference would
  // show here.
  EXPECT_TRUE(commune.bPrivee());
}

}  // namespace
