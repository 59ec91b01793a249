/*
 * Feeds records made by Regional to CParametresRegionaux and checks the fields read, the
 * formatting and masks that follow from them, and the clearing of groups. Tests that need stored
 * values go through Read first; some then change single fields of a group to see the next mask
 * change.
 */
#include "project/description/settings/ParametresRegionaux.h"

#include "project/description/LectureChamps.h"
#include "support/Description.h"

namespace {

bool Read(CParametresRegionaux& settings, const Image& record) {
  CXSerialBuffer buffer(record.data(), record.size());
  CLectureChamps fields(buffer);
  settings.Lit(fields);
  // Bytes left over count as failure too, so a reader that skips a field at the end of a version
  // is noticed.
  return fields.bIntacte() && !buffer.nReste();
}

TEST(RegionalSettings, AreReadInEveryVersion) {
  const char* const days = "Mo;Tu;We;Th;Fr;Sa;Su";
  const char* const jours = "Lundi;Mardi;Mercredi;Jeudi;Vendredi;Samedi;Dimanche";
  // Stored units count from version 3; before that the nation decides, with "o;Ko;Mo;Go;To" for 1
  // and 6. Nation 1 with a value4 of 1 gets French day names and mask in place of the stored ones
  // in versions 2 and 5, but no longer in version 6.
  const struct {
    uint32_t nation, version, value4;
    const char *days, *mask, *units;
  } cases[] = {
      {2, 1, 0, "", "AAAA-MM-JJ", "B;KB;MB;GB;TB"},    {2, 2, 1, days, "AAAA-MM-JJ", "B;KB;MB;GB;TB"},
      {6, 2, 1, days, "AAAA-MM-JJ", "o;Ko;Mo;Go;To"},  {1, 2, 0, days, "AAAA-MM-JJ", "o;Ko;Mo;Go;To"},
      {1, 2, 1, jours, "JJ/MM/AAAA", "o;Ko;Mo;Go;To"}, {1, 5, 1, jours, "JJ/MM/AAAA", "units"},
      {1, 6, 1, days, "AAAA-MM-JJ", "units"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.nation << ' ' << c.version << ' ' << c.value4);
    CParametresRegionaux settings;
    ASSERT_TRUE(Read(settings, Regional(c.nation, c.version, c.value4)));
    EXPECT_EQ(settings.nGetNation(), c.nation);
    EXPECT_EQ(settings.nGetValeurNation2(), 12u);
    EXPECT_EQ(settings.nGetValeur5(), 5u);
    EXPECT_EQ(settings.llGetValeur(), c.version < 5 ? 0u : 55u);
    EXPECT_STREQ(settings.pGetDates()->szNomsJours.psz(), c.days);
    EXPECT_STREQ(settings.pGetDates()->szMasque.psz(), c.mask);
    EXPECT_EQ(settings.pGetDates()->nValeur, c.version < 2 ? 1u : 21u);
    EXPECT_STREQ(settings.pszGetUnitesTaille(), c.units);
    // The record stores L3 ahead of L1 and L2, so reading them in numerical order would show here.
    EXPECT_STREQ(settings.pGetTextes()->szTexte3.psz(), "L3");
    EXPECT_STREQ(settings.pGetDates()->tabTextes2.Element(0).psz(), "second");
  }
}

TEST(RegionalSettings, FormatNumbersAndAmounts) {
  CParametresRegionaux settings;
  ASSERT_TRUE(Read(settings, Regional(1, 6)));
  EXPECT_STREQ(settings.FormateNombre("-1234567.891").psz(), "-1 234 567,89");
  EXPECT_STREQ(settings.FormateMonetaire("1234.5").psz(), "1.234,50 EUR");
  EXPECT_STREQ(settings.FormateMonetaire("-1234.5").psz(), "-1.234,50 EUR");
  EXPECT_STREQ(settings.FormateNombre("text").psz(), "");
  EXPECT_STREQ(settings.FormateNombre(std::string(4000, '9').c_str()).psz(), "");  // too long

  const char* const masks[] = {"(99 999)", "+99 999", "+ 99 999", "99 999+", "99 999 +", "+99 999"};
  // Order 5 lies behind the five distinct masks and gives the same one as order 1.
  for (uint32_t order = 0; order < std::size(masks); ++order) {
    settings.pGetNombre()->nOrdreNegatif = order;
    EXPECT_STREQ(settings.MasqueNombre(2).psz(), masks[order]);
  }
  settings.pGetNombre()->szSeparateurMilliers.Libere();
  // The argument counts digit groups, the first of two digits: 3 gives 2 + 3 + 3 = 8 nines. The
  // plus leads because the loop left order 5 behind.
  EXPECT_STREQ(settings.MasqueNombre(3).psz(), "+99999999");
  CXSz mask;
  settings.GetMasqueMonetaire(mask, 1);
  EXPECT_STREQ(mask.psz(), "99 $;-99 $");
  settings.pGetMonetaire()->nOrdrePositif = 0;
  settings.pGetMonetaire()->nOrdreNegatif = 15;
  EXPECT_STREQ(settings.MasqueMonetaire(2).psz(), "$99.999;(99.999 $)");
}

TEST(RegionalSettings, GroupsAreCleared) {
  const auto cleared = [](uint32_t group) {
    CParametresRegionaux s;
    // EXPECT rather than ASSERT, since ASSERT returns without a value and this lambda returns a
    // string.
    EXPECT_TRUE(Read(s, Regional(2, 6)));
    s.VideGroupe(group);
    std::string left;
    if (s.pGetNombre()->bDefini) left += 'n';
    if (s.pGetMonetaire()->bDefini) left += 'c';
    if (s.pGetTextes()->bDefini) left += 't';
    if (s.pGetDates()->bDefini) left += 'd';
    if (*s.pszGetUnitesTaille()) left += 'u';
    return left;
  };
  // Indexed by group: 0 clears everything, 1 to 3 clear numbers, currency and texts, 4 and 5 both
  // clear the dates, and 6 clears nothing.
  const char* const left[] = {"", "ctdu", "ntdu", "ncdu", "nctu", "nctu", "nctdu"};
  for (uint32_t group = 0; group < std::size(left); ++group) EXPECT_EQ(cleared(group), left[group]) << group;
}

}  // namespace
