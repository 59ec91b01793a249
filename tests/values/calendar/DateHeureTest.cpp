/*
 * Checks calendar arithmetic on date texts of eight digits, time texts of up to nine, and the
 * record SDateHeure that holds both a date and a time. Day numbers run without a gap from 00010101
 * to 99991231, although the calendar jumps from 4 to 15 October 1582. Most tests change a local
 * copy of a text in place, then look at both the return value and the text, because a refused
 * change must leave its input as it was. The last one replaces the system clocks to get known
 * answers.
 */
#include "values/calendar/DateHeure.h"

#include "kovalin/codes.h"
#include "platform/settings.h"
#include "values/calendar/TextesDateHeure.h"

// Results that were computed another way: see reference.py.
TEST(DateHeure, Reference) {
  // Operation 'd' adds count days to date, any other letter adds count months; number is the day
  // number of date before the change.
  static const struct {
    char operation;
    const char* date;
    int number, count;
    const char* result;
  } cases[] = {
#include "dates.inc"
  };
  for (auto& c : cases) {
    char text[9];
    strcpy(text, c.date);
    int number = 0;
    EXPECT_EQ(nNumeroJourTexte(text, number), 0) << c.date;
    EXPECT_EQ(number, c.number) << c.date;
    EXPECT_TRUE(c.operation == 'd' ? bAjouteJoursDateTexte(text, c.count)
                                   : bAjouteMoisDateTexte(text, c.count));
    EXPECT_STREQ(text, c.result) << c.date << ' ' << c.operation << ' ' << c.count;
  }
}

TEST(DateHeure, DayNumbersHaveNoGap) {
  // Day 1 is 18000101. That makes 2994989 the first number after 99991231 and -657073 the last
  // before 00010101, and both are refused.
  EXPECT_EQ(nNumeroJourVersDateTexte(2994989, std::array<char, 9>().data()), CR_DATE_INVALIDE);
  EXPECT_EQ(nNumeroJourVersDateTexte(-657073, std::array<char, 9>().data()), CR_DATE_INVALIDE);
  SDateHeure previous;
  ASSERT_TRUE(previous.bSetNumeroJour(-80000));
  // Each date must come after the one before it and convert back to its own number, so neither a
  // repeat nor a step backwards can hide here.
  for (int number = -79999; number < -79000; ++number) {  // around October 1582
    SDateHeure date;
    ASSERT_TRUE(date.bSetNumeroJour(number));
    EXPECT_EQ(SDateHeure::nCompare(previous, date), -1);
    int32_t back;
    ASSERT_TRUE(date.bNumeroJour(back));
    ASSERT_EQ(back, number);
    previous = date;
  }
  char text[9];
  EXPECT_EQ(nNumeroJourVersDateTexte(-79336, text), 0);
  EXPECT_STREQ(text, "15821004");
  EXPECT_EQ(nNumeroJourVersDateTexte(-79335, text), 0);
  EXPECT_STREQ(text, "15821015");
}

// Years, months and days of date texts; a refused change leaves the text.
TEST(DateHeure, PartsOfDates) {
  const auto years = [](char* date, int n) { return bAjouteAnneesDateTexte(date, n); };
  const auto months = [](char* date, int n) { return bAjouteMoisDateTexte(date, n); };
  const auto days = [](char* date, int n) { return bAjouteJoursDateTexte(date, n); };
  const auto year = [](char* date, int n) { return bSetAnneeDateTexte(n, date); };
  const auto month = [](char* date, int n) { return bSetMoisDateTexte(n, date); };
  const auto day = [](char* date, int n) { return bSetJourDateTexte(n, date); };
  // A day that the target month lacks is pulled back to its last day: 20010131 plus a month gives
  // 20010228. Setting day 31 in April gives 30 as well, but 32, which no month has, is refused.
  // Adding days to an empty or all-zero date succeeds without changing it.
  const struct {
    std::function<bool(char*, int)> change;
    const char* date;
    int count;
    const char* expected;  // null: refused
  } cases[] = {
      {years, "20040229", 1, "20050228"},
      {years, "99991231", 1, nullptr},
      {years, "00010101", -1, nullptr},
      {years, "20241301", 1, nullptr},
      {years, "", 1, nullptr},
      {months, "20010131", 1, "20010228"},
      {months, "20010115", -1, "20001215"},
      {months, "20040229", 12, "20050228"},
      {months, "99991231", 1, nullptr},
      {months, "00010131", -1, nullptr},
      {months, "20240101", INT32_MIN, nullptr},
      {months, "15820910", 1, "15821004"},  // the ten dropped days are none
      {days, "99991231", 1, nullptr},
      {days, "20230229", 1, nullptr},
      {days, "15821010", 1, nullptr},
      {days, "20240101", INT32_MAX, nullptr},
      {days, "", 5, ""},
      {days, "00000000", 5, "00000000"},
      {year, "20240229", 2023, "20230228"},
      {year, "20240229", 10000, nullptr},
      {month, "20240131", 4, "20240430"},
      {month, "20240131", 13, nullptr},
      {month, "20240131", 0, nullptr},
      {day, "20240415", 31, "20240430"},
      {day, "20240415", 32, nullptr},
      {day, "", 12, "00000012"},
  };
  for (auto& c : cases) {
    char text[9] = {};
    strcpy(text, c.date);
    EXPECT_EQ(c.change(text, c.count), c.expected != nullptr) << c.date << ' ' << c.count;
    EXPECT_STREQ(text, c.expected ? c.expected : c.date) << c.date << ' ' << c.count;
  }
}

TEST(DateHeure, Record) {
  SDateHeure st;
  char text[18];
  st.nSetTexte("20010101000000000");
  EXPECT_TRUE(st.bAjouteMillisecondes(-1));
  st.FormateTexte(text);
  EXPECT_STREQ(text, "20001231235959999");
  EXPECT_TRUE(st.bSetHeure(5) && st.bSetMinute(0) && st.bSetSeconde(7) && st.bSetMilliseconde(0));
  // Each setter has to return false, so the chain runs through all four, and the text below shows
  // that none of them changed the record.
  EXPECT_FALSE(st.bSetHeure(24) || st.bSetMinute(60) || st.bSetSeconde(-1) || st.bSetMilliseconde(1000));
  st.FormateTexte(text);
  EXPECT_STREQ(text, "20001231050007000");
  // Only as many digits as the text has are compared, so 2000 equals a day in December 2000; an
  // empty text comes before the record instead of matching it.
  EXPECT_EQ(nCompareDateHeureTexte(st, "2000"), 0);
  EXPECT_EQ(nCompareDateHeureTexte(st, "2001"), -1);
  EXPECT_EQ(nCompareDateHeureTexte(st, ""), 1);

  SDateHeure last;
  last.nSetTexte("99991231235959999");
  EXPECT_FALSE(last.bAjouteMillisecondes(1));
  EXPECT_FALSE(last.bAjouteMillisecondes(INT64_MAX));
  EXPECT_FALSE(last.bAjouteMillisecondes(INT64_MIN));
  EXPECT_EQ(last.nTemps, 86399999u);
  int64_t duration = 5;
  EXPECT_EQ(SDateHeure::nDifference(last, st, duration), 0);
  // 2921574 days of 86400000 ms plus 68392999 ms, the 18:59:52.999 between 05:00:07.000 and
  // 23:59:59.999.
  EXPECT_EQ(duration, 252424061992999);
  EXPECT_EQ(SDateHeure::nDifference(last, {31, 4, 2024, 0}, duration), CR_DATE_INVALIDE);

  SDateHeure time;
  EXPECT_TRUE(time.bAjouteMillisecondes(kMillisecondesJour + 5));  // no date: it stays empty
  EXPECT_TRUE(time.bDateVide());
  EXPECT_EQ(time.nTemps, 5u);
}

TEST(DateHeure, TimeTexts) {
  const struct {
    const char* time;
    int64_t count;
    int length;
    const char* expected;  // null: refused
  } cases[] = {
      {"233000000", 3600000, 9, "003000000"},
      {"000000000", -1, 9, "235959999"},
      {"1230", 60000, 4, "1231"},
      {"12304550", 10, 8, "12304551"},
      {"12", 1, 9, "120000001"},
      {"240000000", 1, 9, nullptr},
      {"126000000", 1, 9, nullptr},
      {"120000000", INT64_MIN, 9, "044704192"},
  };
  // Times wrap at midnight, and length sets the digits written: "12" with 9 becomes 120000001.
  // INT64_MIN goes back whole days and 07:12:55.808, hence 12:00 becomes 04:47:04.192.
  for (auto& c : cases) {
    char text[10];
    strcpy(text, c.time);
    EXPECT_EQ(nAjouteMillisecondesHeureTexte(text, c.count, c.length), c.expected != nullptr) << c.time;
    EXPECT_STREQ(text, c.expected ? c.expected : c.time);
  }

  SDateHeure st;
  st.bSetHeureTexte("1230454");
  EXPECT_EQ(st.nTemps, 45045400u);
  // 12:34:56.78 is 4320000 + 204000 + 5600 + 78 hundredths; the final 9 is lost, so the way back
  // ends in 0.
  EXPECT_EQ(nHeureTexteEnCentiemes("123456789"), 4529678);
  char text[10];
  EXPECT_EQ(nCentiemesVersHeureTexte(4529678, text), 0);
  EXPECT_STREQ(text, "123456780");
  EXPECT_EQ(nCentiemesVersHeureTexte(-1, text), CR_CENTIEMES_NEGATIFS);
  CopieHeureTexte(text, "0930", 9);
  EXPECT_STREQ(text, "093000000");
  CopieHeureTexte(text, "093015", 4);
  EXPECT_STREQ(text, "0930");
  char date[9];
  // The filling shows that CopieDateTexte clears the rest of the nine characters; a string with an
  // explicit length compares those zeros too.
  memset(date, 'x', sizeof date);
  CopieDateTexte(date, "2024");
  EXPECT_EQ(std::string(date, 9), std::string("2024\0\0\0\0\0", 9));
}

TEST(DateHeure, Now) {
  // The third field is the weekday, 4 for Thursday, and enters no text. The two clocks differ by
  // an hour so that local and universal time cannot be confused.
  const platform::Override local(platform::settings().now,
                                 [] { return platform::Time{2024, 2, 4, 29, 23, 5, 6, 7}; });
  const platform::Override universal(platform::settings().universal_now,
                                     [] { return platform::Time{2024, 2, 4, 29, 22, 5, 6, 7}; });
  char text[18];
  SDateHeure st{31, 12, 1999, 1};
  st.SetMaintenant();
  st.FormateTexte(text);
  EXPECT_STREQ(text, "20240229230506007");
  st.SetMaintenantUTC();
  st.FormateTexte(text);
  EXPECT_STREQ(text, "20240229220506007");
  DateDuJourTexte(text);
  EXPECT_STREQ(text, "20240229");
  HeureCouranteTexte(text);
  EXPECT_STREQ(text, "230506007");
}
