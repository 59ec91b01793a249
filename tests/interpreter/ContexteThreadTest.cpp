/*
 * Checks how freed blocks are kept for reuse in lists that belong to a thread's context. Each test
 * allocates blocks, frees them and counts what the lists hold, in one-thread mode or with
 * gbMultithread set. The contexts and block caches are set up before a test and ended after it.
 */
#include "interpreter/threads/ContexteThread.h"

#include "foundation/Partage.h"
#include "foundation/strings/Allocateur.h"
#include "foundation/strings/CachesBlocs.h"
#include "platform/settings.h"

namespace {

using platform::Override;

class ThreadPools : public testing::Test {
 protected:
  ThreadPools() {
    EXPECT_GE(bInitContextesThread(), 0);
    EXPECT_TRUE(bInitCachesBlocs());
  }
  ~ThreadPools() {
    EXPECT_TRUE(bTermContextesThread());
    TermCachesBlocs();
  }
  // As a member it is set before the constructor's body and undone after the destructor's, so it
  // covers both the setup and the end of the pools.
  const Override<bool> m_keep{gbGardeBlocs, true};
};

int32_t Spare(PoolObjets pool) {
  return pstInitContexteThread()->tabListes[pool].nNombre;
}

void Release(PoolObjets pool, int count) {
  std::vector<void*> blocks;
  // Takes the whole batch before freeing, since a block freed in between could be handed out again
  // and fewer would reach the list.
  for (int i = 0; i < count; ++i) blocks.push_back(pAlloueBlocPool(pool, 40));
  for (void* block : blocks) LibereBlocPool(pool, block);
}

TEST_F(ThreadPools, KeepTenBlocksOfAClass) {
  Release(POOL_VARIABLE, 11);
  EXPECT_EQ(Spare(POOL_VARIABLE), 10);
  EXPECT_EQ(Spare(POOL_BITS), 0);
  void* const block = pAlloueBlocPool(POOL_VARIABLE, 40);
  EXPECT_EQ(Spare(POOL_VARIABLE), 9);
  LibereBlocPool(POOL_VARIABLE, block);
  // The block freed last comes back first.
  EXPECT_EQ(pAlloueBlocPool(POOL_VARIABLE, 40), block);
  LibereBlocPool(POOL_VARIABLE, block);
  VidePools();
  EXPECT_EQ(Spare(POOL_VARIABLE), 0);
}

TEST_F(ThreadPools, OneThreadModeSharesTheFirstOnes) {
  std::thread([] {
    EXPECT_NE(pstInitContexteThread(), nullptr);
    EXPECT_EQ(pstInitContexteThread(), pstInitContexteThread());
    Release(POOL_VARIABLE, 3);
    // The three blocks went to the first thread's lists, so this thread counts 0 and the main
    // thread counts 3 after the join.
    EXPECT_EQ(Spare(POOL_VARIABLE), 0);
    LibereContexteThread();
  }).join();
  EXPECT_EQ(Spare(POOL_VARIABLE), 3);
}

TEST_F(ThreadPools, ThreadsHaveTheirOwn) {
  const Override threads(gbMultithread, 1);
  std::thread([] {
    Release(POOL_VARIABLE, 3);  // not prepared yet: no lists
    EXPECT_EQ(gclAllocateurChaine.pclCache(), nullptr);
    pstInitContexteThread();
    EXPECT_NE(gclAllocateurChaine.pclCache(), nullptr);
    Release(POOL_VARIABLE, 3);
    EXPECT_EQ(Spare(POOL_VARIABLE), 3);
    LibereContexteThread();
    // Freeing a context a second time must do no harm.
    LibereContexteThread();
    EXPECT_EQ(gclAllocateurChaine.pclCache(), nullptr);
  }).join();
  EXPECT_EQ(Spare(POOL_VARIABLE), 0);
}

TEST_F(ThreadPools, TheFirstOnesOutliveTheirThread) {
  Release(POOL_VARIABLE, 3);
  LibereContexteThread();
  Release(POOL_VARIABLE, 2);
  void* const block = pAlloueBlocPool(POOL_VARIABLE, 40);
  LibereBlocPool(POOL_VARIABLE, block);
}

}  // namespace
