#include "platform/memory.h"

#include <sys/mman.h>
#include <sys/resource.h>

#include "platform/errors.h"
#include "platform/settings.h"

namespace {

using namespace platform;

TEST(Memory, AReservationIsCommittedPageByPage) {
  const size_t page = page_size();
  auto* const base = static_cast<uint8_t*>(reserve(4 * page));
  ASSERT_NE(base, nullptr);
  EXPECT_FALSE(readable(base, 1));
  ASSERT_TRUE(commit(base, page));
  ASSERT_TRUE(commit(base + page, page));
  base[page] = 7;
  base[0] = base[page - 1] + base[2 * page - 1] + 1;
  EXPECT_EQ(base[0], 1);
  EXPECT_TRUE(writable(base, 2 * page));
  EXPECT_FALSE(writable(base, 2 * page + 1));

  Region closed;
  ASSERT_TRUE(region(base + 3 * page, closed));
  EXPECT_EQ(closed.start, reinterpret_cast<uintptr_t>(base + 2 * page));
  EXPECT_EQ(closed.size, 2 * page);
  EXPECT_EQ(closed.allocation, reinterpret_cast<uintptr_t>(base));

  EXPECT_FALSE(release(base + page));
  EXPECT_EQ(last_error(), kBadArgument);
  EXPECT_TRUE(release(base));
  EXPECT_FALSE(readable(base, 1));
  EXPECT_FALSE(release(base));
}

TEST(Memory, ARefusedCommitChangesNothing) {
  const size_t size = 64 << 20;
  void* const base = reserve(size);
  ASSERT_NE(base, nullptr);
  rlimit former;
  getrlimit(RLIMIT_DATA, &former);
  const rlimit tight{1 << 20, former.rlim_max};
  setrlimit(RLIMIT_DATA, &tight);
  set_last_error(0);
  const bool committed = commit(base, size);
  const uint32_t error = last_error();
  setrlimit(RLIMIT_DATA, &former);
  EXPECT_FALSE(committed);
  EXPECT_EQ(error, kNoMemory);
  EXPECT_FALSE(readable(base, 1));

  settings().refuse_commit = true;
  EXPECT_FALSE(commit(base, size));
  EXPECT_TRUE(commit(base, size));
  EXPECT_TRUE(release(base));
}

TEST(Memory, ProbesNeitherFaultNorWrite) {
  const size_t page = page_size();
  auto* const block =
      static_cast<char*>(mmap(nullptr, 3 * page, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0));
  mprotect(block + page, page, PROT_READ);
  mprotect(block + 2 * page, page, PROT_NONE);
  block[1] = 'x';
  struct {
    const void* address;
    size_t bytes;
    bool readable, writable;
  } const cases[] = {{block + 1, page - 1, true, true},
                     {block + 1, page, true, false},
                     {block + page, page, true, false},
                     {block + page, page + 1, false, false},
                     {block + 2 * page, 1, false, false},
                     {block + 2 * page + 1, 0, true, true},
                     {block + 1, SIZE_MAX, false, false},
                     {nullptr, 1, false, false},
                     {nullptr, 0, true, true},
                     {reinterpret_cast<void*>(0xFFFFFFF0), 8, false, false}};
  for (const auto& c : cases) {
    EXPECT_EQ(readable(c.address, c.bytes), c.readable) << &c - cases;
    EXPECT_EQ(writable(c.address, c.bytes), c.writable) << &c - cases;
  }
  EXPECT_EQ(block[1], 'x');
  munmap(block, 3 * page);
}

// mov eax, n; ret
using Code = int (*)();
void assemble(void* block, int n) {
  auto* const code = static_cast<uint8_t*>(block);
  code[0] = 0xB8;
  memcpy(code + 1, &n, 4);
  code[5] = 0xC3;
}

TEST(Memory, ExecutableBlocksRunStayAndAreUsedAgain) {
  ExecutableHeap heap;
  std::vector<void*> blocks;
  for (int i = 0; i < 3000; ++i) {
    blocks.push_back(heap.allocate(40 + i % 100));
    ASSERT_NE(blocks.back(), nullptr);
    assemble(blocks.back(), i);
  }
  for (int i = 0; i < 3000; i += 2) heap.free(blocks[i]);
  for (int i = 0; i < 3000; i += 2) assemble(blocks[i] = heap.allocate(40), i);
  for (int i = 0; i < 3000; ++i) ASSERT_EQ(reinterpret_cast<Code>(blocks[i])(), i);

  Region place;
  ASSERT_TRUE(region(blocks[0], place));
  EXPECT_EQ(place.protection, kProtectionAll);

  void* const first = heap.allocate(50000);
  heap.free(first);
  EXPECT_EQ(heap.allocate(50000), first);
  EXPECT_EQ(heap.allocate(SIZE_MAX - 8), nullptr);
  EXPECT_EQ(heap.allocate(0x7FFFFFFF), nullptr);
  settings().refuse_executable = true;
  EXPECT_EQ(heap.allocate(8), nullptr);
  EXPECT_NE(heap.allocate(8), nullptr);
}

TEST(Memory, RegionsTellTheFileAndCanBecomeExecutable) {
  Region own;
  ASSERT_TRUE(region(reinterpret_cast<void*>(&assemble), own));
  EXPECT_THAT(own.file, testing::MatchesRegex(R"(C:\\.*\\test_platform)"));
  EXPECT_LT(own.allocation, own.start);
  Region first;
  ASSERT_TRUE(region(reinterpret_cast<void*>(own.allocation), first));
  EXPECT_EQ(first.file, own.file);
  EXPECT_EQ(memcmp(reinterpret_cast<void*>(own.allocation), "\177ELF", 4), 0);

  ASSERT_TRUE(region(nullptr, first));
  EXPECT_EQ(first.allocation, 0u);
  EXPECT_FALSE(region(reinterpret_cast<void*>(0xFFFFFFFF), first));

  void* const block = reserve(page_size());
  commit(block, page_size());
  ASSERT_TRUE(region(block, own));
  EXPECT_NE(own.protection, kProtectionAll);
  ASSERT_TRUE(make_executable(own));
  assemble(block, 5);
  EXPECT_EQ(reinterpret_cast<Code>(block)(), 5);
  ASSERT_TRUE(region(block, own));
  EXPECT_EQ(own.protection, kProtectionAll);
  release(block);
}

}  // namespace
