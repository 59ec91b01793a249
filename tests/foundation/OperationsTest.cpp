/*
 * Calls operations by their raw position and checks their effect through the ordinary methods, so
 * a virtual method added, removed or moved in the classes makes these tests fail. Arrays and
 * memory streams are covered, including destruction with and without freeing the memory.
 */
#include "foundation/Operations.h"

#include "foundation/containers/Tableau.h"
#include "foundation/streams/MemStream.h"
#include "support/Operations.h"

namespace {

using support::call;

int g_destroyed;
struct Watched final : CXTableau {
  using CXTableau::CXTableau;
  ~Watched() { ++g_destroyed; }
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }
};

TEST(Operations, RawPositionsReachTheRightOperations) {
  const int32_t values[] = {1, 2, 3};
  auto* const array = new Watched(4, 5, 0);
  EXPECT_EQ(call<int32_t>(array, 0), 5);
  EXPECT_EQ(call<int32_t>(array, 2, values, 3), 3);
  EXPECT_EQ(array->Element<int32_t>(2), 3);
  array->Reserve(10);
  // Position 3 trims the capacity from the reserved 10 down to the 3 elements in use.
  EXPECT_EQ(call<int32_t>(array, 3), 3);
  EXPECT_EQ(array->nCapacite(), 3);
  // Position 4 replaces the content, so the first element is now 2.
  EXPECT_EQ(call<int32_t>(array, 4, values + 1, 1), 1);
  EXPECT_EQ(array->Element<int32_t>(0), 2);
  g_destroyed = 0;
  call<void>(array, 1, 1u);
  EXPECT_EQ(g_destroyed, 1);

  alignas(Watched) char place[sizeof(Watched)];
  call<void>(new (place) Watched(4, 5, 0), 1, 0u);  // without bit 0 the memory is the caller's
  EXPECT_EQ(g_destroyed, 2);
}

TEST(Operations, StreamsHaveTheirOwnWhereModulesCallThem) {
  constexpr uint32_t kReadWrite = 0xC0000000;
  int32_t created = 0;
  CXMemStream stream;
  EXPECT_TRUE(call<int32_t>(&stream, 2, "name", kReadWrite, 0u, 2u, 0u, &created));
  EXPECT_TRUE(call<int32_t>(&stream, 5, "abc", 3u, nullptr));
  // A position carries no prototype to convert arguments, so the 64-bit width must be spelled out.
  // Seeking to 1 leaves the length at 3.
  EXPECT_TRUE(call<int32_t>(&stream, 9, int64_t{1}, 0u));
  EXPECT_EQ(call<int64_t>(&stream, 10), 3);
  EXPECT_STREQ(call<const char*>(&stream, 23), "name");
  EXPECT_EQ(call<int64_t>(&stream, 24), 1);
  EXPECT_EQ(call<CXError*>(&stream, 27), stream.pclGetErreur());
  EXPECT_EQ(call<uint32_t>(&stream, 30), kReadWrite);
  EXPECT_TRUE(call<int32_t>(&stream, 34, uint64_t{0}));
  EXPECT_EQ(call<void*>(&stream, 43), stream.pGetDonnees());
}

}  // namespace
