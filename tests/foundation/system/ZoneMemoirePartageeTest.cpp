/*
 * Checks the reading of a shared memory zone that hands over two lists of values and one of texts.
 * The tests build the zone as raw bytes, open it by name and compare what comes out, including cut
 * and damaged content. The handle to a zone is held in a local variable while the reader works,
 * since the reader finds the zone by its name.
 */
#include "foundation/system/ZoneMemoirePartagee.h"

#include "foundation/strings/Sz.h"
#include "foundation/system/VueMappee.h"
#include "support/Damage.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

using namespace std::string_literals;
using platform::Ref;
using platform::Zone;

// The number's four bytes as they lie in memory, without conversion.
std::string Number(uint32_t number) {
  return {reinterpret_cast<char*>(&number), sizeof number};
}
// A block is its identifier, the length of its content, then the content.
std::string Block(uint32_t identifier, const std::string& bytes) {
  return Number(identifier) + Number(bytes.size()) + bytes;
}

Ref<Zone> MakeZone(const std::string& name, const std::string& bytes) {
  const Ref<Zone> zone = platform::create_zone({name}, bytes.size());
  const CXVueMappee view(zone, true);
  memcpy(view.pVue(), bytes.data(), bytes.size());
  return zone;
}

// Two leading bytes, then three lists, each behind its number of blocks: 2, 4 and 3. The first
// identifier is 8 with the mark 0x100 added. The third list holds two blocks numbered 7 and one
// text without a closing zero, to test which one wins and where a text ends.
const std::string kLaunch = "??" + Number(2) + Block(0x108, "\x05\0\0\0"s) + Block(0, "") + Number(4) +
                            Block(19, "abc") + Block(19, "abc\0"s) + Block(29, "a\0"s) +
                            Block(111, "\x01\0\0\0"s) + Number(3) + Block(7, "MaProcédure\0rest"s) +
                            Block(2, "no end") + Block(7, "second");

TEST(SharedZone, GivesItsThreeLists) {
  const Ref<Zone> editor = MakeZone("launch", kLaunch);
  CXZoneMemoirePartagee zone("launch");
  ASSERT_TRUE(zone.bOuvre());
  ASSERT_EQ(zone.Valeurs(0).size(), 2u);
  ASSERT_EQ(zone.Valeurs(1).size(), 4u);
  CValeurDynamique value;
  zone.ChargeValeurZone(0, 0, value);
  int32_t number;
  EXPECT_EQ(value->m_wCode, 8);  // without the null mark
  EXPECT_EQ(value.nLitEntier(number), 0);
  EXPECT_EQ(number, 5);
  zone.ChargeValeurZone(0, 1, value);
  EXPECT_TRUE(value.bVide());
  // "abc" with and without its closing zero gives the same three characters.
  for (uint32_t index : {0, 1}) {
    zone.ChargeValeurZone(1, index, value);
    uint32_t size;
    EXPECT_EQ(value->nGetTailleContenu(size), 0);
    EXPECT_EQ(size, 3u);
  }
  zone.ChargeValeurZone(1, 2, value);
  EXPECT_EQ(value.nType(), 28);
  zone.ChargeValeurZone(1, 3, value);
  const void* object;
  EXPECT_EQ(value->nLitNative(&object), 0);
  EXPECT_EQ(object, nullptr);  // no address from outside

  CXSz text("before");
  // No block has the number 3, so the text stays as it was.
  EXPECT_FALSE(zone.bLitTexteZone(3, text));
  EXPECT_STREQ(text.psz(), "before");
  EXPECT_TRUE(zone.bLitTexteZone(TZ_CODE, text));
  // The first of the two blocks numbered 7 counts, and its text ends at the zero inside it.
  EXPECT_STREQ(text.psz(), "MaProcédure");
  EXPECT_TRUE(zone.bLitTexteZone(TZ_ETAT, text));
  // Without a closing zero, the length of the block ends the text.
  EXPECT_STREQ(text.psz(), "no end");

  ASSERT_TRUE(zone.bOuvre());  // anew, not once more
  EXPECT_EQ(zone.Valeurs(0).size(), 2u);
}

TEST(SharedZone, FailsWithoutAZoneOrAWholeOne) {
  EXPECT_FALSE(CXZoneMemoirePartagee("nobody's").bOuvre());
  // One byte is missing from the last block. The zone is refused as a whole, so the first list is
  // empty although its bytes are intact.
  const Ref<Zone> editor = MakeZone("cut", kLaunch.substr(0, kLaunch.size() - 1));
  CXZoneMemoirePartagee zone("cut");
  EXPECT_FALSE(zone.bOuvre());
  EXPECT_TRUE(zone.Valeurs(0).empty());
}

TEST(SharedZone, ChoosesAFreeName) {
  // Both names must stay taken while the new zone looks for its own, so the handles are kept. The
  // search tries the plain name, then 0, then 1 behind it.
  const Ref<Zone> first = platform::create_zone({"KovalinMemoryZoneTst"}, 14);
  const Ref<Zone> second = platform::create_zone({"KovalinMemoryZoneTst0"}, 14);
  EXPECT_EQ(CXZoneMemoirePartagee().Nom(), "KovalinMemoryZoneTst1");
}

TEST(SharedZone, SurvivesAnyContent) {
  // Damaged bytes may be refused or accepted. Nothing is compared: what counts is that opening and
  // reading get through whatever lengths and counts they meet.
  support::damage(kLaunch, 2, [](std::string_view bytes) {
    if (bytes.empty()) return false;
    const Ref<Zone> editor = MakeZone("damaged", std::string(bytes));
    CXZoneMemoirePartagee zone("damaged");
    if (!zone.bOuvre()) return true;
    CXSz text;
    CValeurDynamique value;
    zone.bLitTexteZone(TZ_CODE, text);
    for (uint32_t i = 0; i < zone.Valeurs(1).size(); ++i) zone.ChargeValeurZone(1, i, value);
    return true;
  });
}

}  // namespace
