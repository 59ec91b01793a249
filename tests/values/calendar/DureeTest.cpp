/*
 * Checks how durations, signed 64-bit counts of milliseconds, turn into texts and back. Three text
 * forms are covered: plain digits with the days in front of nine digits for the time, ISO 8601
 * such as P1DT2H3M4.005S, and texts read through a display mask. The last test does the same for
 * ISO dates and times, where a zone is skipped rather than applied.
 */
#include "values/calendar/Duree.h"

#include "foundation/errors/Messages.h"
#include "kovalin/codes.h"
#include "values/calendar/TextesISO.h"

TEST(Duree, Texts) {
  // 93784005 is 86400000 + 7200000 + 180000 + 4005, so 1 day 02:03:04.005. INT64_MIN matters
  // because its amount has no positive 64-bit counterpart, so it cannot simply be negated first.
  const struct {
    int64_t duration;
    const char *digits, *iso;
  } cases[] = {
      {0, "0000000000", "PT"},
      {-5000, "-0000005000", "-PT5S"},
      {86400000, "1000000000", "P1DT"},
      {93784005, "1020304005", "P1DT2H3M4.005S"},
      {1500, "0000001500", "PT1.5S"},
      {-500, "-0000000500", "-PT0.5S"},
      {3723000, "0010203000", "PT1H2M3S"},
      {INT64_MIN, "-106751991167071255808", "-P106751991167DT7H12M55.808S"},
  };
  for (auto& c : cases) {
    char digits[kTailleDureeTexte], iso[kTailleTexteISO];
    FormateDureeTexte(c.duration, digits);
    EXPECT_STREQ(digits, c.digits);
    FormateDureeISO(iso, c.duration);
    EXPECT_STREQ(iso, c.iso);
    // 1 occurs nowhere in the table, so a reader that leaves back untouched is noticed.
    int64_t back = 1;
    EXPECT_EQ(nLitDureeTexte(digits, back), 0) << digits;
    EXPECT_EQ(back, c.duration);
    back = 1;
    EXPECT_TRUE(bLitDureeISO(iso, back)) << iso;
    EXPECT_EQ(back, c.duration);
  }

  int64_t duration = 7;
  EXPECT_EQ(nLitDureeTexte("+1000000000", duration), 0);
  EXPECT_EQ(duration, 86400000);
  // At least ten digits are needed, and 106751991168 days no longer fit in 64 bits. Too long and
  // too short give the same code, and duration keeps its value.
  for (const char* text : {"-123456789", "", "106751991168000000000", "99999999999999999999000000000"}) {
    EXPECT_EQ(nLitDureeTexte(text, duration), CR_DUREE_TROP_COURTE) << text;
  }
  EXPECT_EQ(duration, 86400000);
}

TEST(Duree, ReadsIso) {
  const struct {
    const char* text;
    int64_t expected;
  } cases[] = {{"P2DT3H", 183600000},
               {"P30D", 2592000000},
               {"PT36H", 129600000},
               {"PT0.1239S", 123},
               {"P0Y0M1D", 86400000}};
  for (auto& c : cases) {
    int64_t duration = 0;
    EXPECT_TRUE(bLitDureeISO(c.text, duration)) << c.text;
    EXPECT_EQ(duration, c.expected) << c.text;
  }
  // Years and months have no set length, so they pass only when zero, as in P0Y0M1D above. Units
  // in the wrong half, repeated or missing units, inner signs and weeks are refused too.
  for (const char* text : {"", "1D", "P1Y", "P1M", "PT1D", "P1H", "PT1S2S", "PT1TT", "PT5", "PT1.5", "PT-1S",
                           "P1W", "P106751991168D", "P99999999999999999999D"}) {
    int64_t duration = 7;
    EXPECT_FALSE(bLitDureeISO(text, duration)) << text;
    EXPECT_EQ(duration, 7);
  }
}

TEST(Duree, DisplayMasks) {
  // The letter for days depends on this global, so it is restored at the end; the checks between
  // are EXPECT, which do not leave the test early.
  const int32_t language = std::exchange(gnLangue, kLangueFrancais);
  const struct {
    const char *mask, *text;
    int64_t expected;
  } cases[] = {
      {"JHHMMSSLLL", "1020304005", 93784005},
      {"+J HH:MM:SS", "-12 02:03:04", -1044184000},
      {"HH:MM", "36:15", 130500000},
      {"SS.LL", "07.25", 7250},
      {"SS.L", "07.2", 7200},
      {"HHMM", "5", 0},
  };
  for (auto& c : cases) {
    int64_t duration = 1;
    EXPECT_EQ(nLitDureeMasque(duration, c.text, c.mask), 0);
    EXPECT_EQ(duration, c.expected) << c.mask;
  }
  gnLangue = kLangueFrancais + 1;  // the days are "D"
  int64_t duration = 0;
  EXPECT_EQ(nLitDureeMasque(duration, "2", "D"), 0);
  EXPECT_EQ(duration, 2 * kMillisecondesJour);
  gnLangue = language;
}

TEST(TextesISO, DatesAndTimes) {
  char text[kTailleTexteISO];
  FormateDateISO(text, "20240229");
  EXPECT_STREQ(text, "2024-02-29");
  FormateDateISO(text, "");
  EXPECT_STREQ(text, "0000-00-00");

  const struct {
    const char *time, *iso;
  } times[] = {
      {"123000500", "12:30:00.5"}, {"1230", "12:30:00"}, {"235959999", "23:59:59.999"}, {"", "00:00:00"}};
  for (auto& c : times) {
    FormateHeureISO(text, c.time);
    EXPECT_STREQ(text, c.iso);
  }
  char time[10];
  LitHeureISO("12:30:45.5+02:00", time);
  EXPECT_STREQ(time, "123045500");
  LitHeureISO("12:30:45Z", time, 4);
  EXPECT_STREQ(time, "1230");

  const struct {
    const char *iso, *digits, *back;
  } cases[] = {
      {"2001-02-03T04:05:06.7", "20010203040506700", "2001-02-03T04:05:06.7"},
      {"2001-02-03T04:05:06.789", "20010203040506789", "2001-02-03T04:05:06.789"},
      {"2001-02-03T04:05:06.123Z", "20010203040506123", "2001-02-03T04:05:06.123"},
      {"2001-02-03T04:05:06+02:00", "20010203040506000", "2001-02-03T04:05:06"},
      {"2001-02-03", "20010203000000000", "2001-02-03T00:00:00"},
  };
  for (auto& c : cases) {
    // Starting from 1 everywhere shows that a date without a time sets the time to 0.
    SDateHeure st{1, 1, 1, 1};
    LitDateHeureISO(c.iso, st);
    st.FormateTexte(text);
    EXPECT_STREQ(text, c.digits);
    FormateDateHeureISO(text, st);
    EXPECT_STREQ(text, c.back);
  }
}
