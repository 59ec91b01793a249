/*
 * Calls operations of a loaded description, of regional settings and of a screen template through
 * support::call, which takes an object, a number and the arguments in place of a method name. What
 * is expected of the description comes from the stream that Project writes, so the two have to
 * change together.
 */
#include "support/Operations.h"

#include "support/Description.h"

namespace {

using support::call;

TEST(DescriptionOperations, StandWhereModulesCallThem) {
  Project project;
  project.entries = List({Entry("Main", "T:\\App\\Main.kvw", 2)});
  auto* const p = new CDescriptionProjet(0);
  p->AjouteReference();
  ASSERT_TRUE(Load(*p, project.stream()));
  // A void pointer carries no type, so the cast must pick the base first: the object may have
  // another address as CEltDescriptionProjet than as IDescriptionProjet.
  void* const main = static_cast<CEltDescriptionProjet*>(p);
  void* const entry = call<CEntreeElementProjet*>(main, 7, "main");
  EXPECT_STREQ(call<const char*>(entry, 4), "T:\\App\\Main.kvw");
  EXPECT_EQ(call<uint32_t>(entry, 5), 2u);
  EXPECT_EQ(call<uint32_t>(entry, 10), 0u);
  // The stream holds ..\Data\Base.kva and the directory T:\App; the answer is the two joined.
  EXPECT_STREQ(call<const char*>(main, 8), "T:\\Data\\Base.kva");
  EXPECT_EQ(call<int32_t>(main, 21, 6u), 0);
  EXPECT_EQ(call<int32_t>(main, 21, 0u), 1);
  EXPECT_EQ(call<uint32_t>(main, 26), 355u);
  EXPECT_STREQ(call<const char*>(main, 30, "MAIN", nullptr), "Main");
  void* const shared = static_cast<IDescriptionProjet*>(p);
  EXPECT_EQ(call<uint32_t>(shared, 2), 5u);
  EXPECT_EQ(call<uint32_t>(shared, 8), 75u);
  EXPECT_EQ(call<int32_t>(shared, 1), 0);  // the last reference, whichever way it was given

  CParametresRegionaux settings;
  call<void>(&settings, 27, "units");
  EXPECT_STREQ(call<const char*>(&settings, 21), "units");
  call<void>(&settings, 39, 5u);
  EXPECT_EQ(call<uint32_t>(&settings, 20), 5u);
  // Empties the text that call 27 set, so it follows the check of that text.
  call<void>(&settings, 44);
  EXPECT_STREQ(call<const char*>(&settings, 21), "");
  EXPECT_EQ(call<uint32_t>(&settings, 47), 0u);

  const auto screen = CGabaritEcran::pclCree(3);
  EXPECT_EQ(call<uint32_t>(screen.get(), 4), 3u);
  EXPECT_EQ(call<uint32_t>(screen.get(), 21), 56u);
  EXPECT_EQ(call<uint32_t>(screen.get(), 39), 0x141414u);
  EXPECT_EQ(call<uint32_t>(screen.get(), 44), 240u);
  EXPECT_EQ(*call<const uint32_t*>(screen.get(), 45), 480u);
}

}  // namespace
