#include "values/calendar/DateHeure.h"

#include "kovalin/codes.h"
#include "platform/settings.h"
#include "values/calendar/TextesDateHeure.h"

// Results that were computed another way: see reference.py.
TEST(DateHeure, Reference) {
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
