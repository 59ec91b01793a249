/*
 * Checks that blocks can be given back in any order, that freed space is used again and that
 * blocks do not overwrite one another.
 */
#include "foundation/PoolMemoire.h"

TEST(PoolMemoire, GivesBackInAnyOrder) {
  CXPoolMemoire pool;
  void* first = pool.pAlloue(100);
  void* second = pool.pAlloue(1);
  void* third = pool.pAlloue(8);
  // The 100 bytes before it are no multiple of 8, so the pool has to round up.
  EXPECT_EQ(reinterpret_cast<uintptr_t>(second) % 8, 0u);
  pool.Libere(second);
  pool.Libere(third);
  EXPECT_EQ(pool.pAlloue(8), second);  // the hole went with the block above it
  pool.Libere(first);
  pool.Libere(second);
  EXPECT_EQ(pool.pAlloue(8), first);
  EXPECT_EQ(pool.pAlloue(0xFFFFFFFF), nullptr);
}

TEST(PoolMemoire, ManyBlocksKeepTheirContent) {
  CXPoolMemoire pool;
  std::vector<std::pair<uint8_t*, uint32_t>> blocks;
  uint32_t seed = 1;
  for (int i = 0; i < 5000; ++i) {
    seed = seed * 1664525 + 1013904223;
    if (blocks.empty() || seed >> 30 != 0) {
      // Sizes go up to 255, or up to 32767 when the top four bits are all set.
      const uint32_t size = seed >> 8 & (seed >> 28 == 15 ? 0x7FFF : 0xFF);
      auto* block = static_cast<uint8_t*>(pool.pAlloue(size));
      // The low byte of the size fills the block, so damage by a neighbour shows when it is freed.
      memset(block, static_cast<int>(size), size);
      blocks.emplace_back(block, size);
    } else {
      // Picks one of the last 20 blocks, which leaves holes near the top.
      const size_t index = blocks.size() - 1 - (seed >> 10) % std::min<size_t>(blocks.size(), 20);
      const auto [block, size] = blocks[index];
      ASSERT_TRUE(
          std::all_of(block, block + size, [&](uint8_t c) { return c == static_cast<uint8_t>(size); }));
      pool.Libere(block);
      blocks.erase(blocks.begin() + index);
    }
  }
}
