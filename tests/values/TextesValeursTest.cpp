/*
 * Checks both directions between dynamic values and their readable text, each in a standard and a
 * hexadecimal form. The holder functions build values from raw bytes, and the fixture pins the
 * language to French, which the expected words vrai and faux need. The first test renders values
 * and compares both texts; the second parses texts into a value whose earlier type steers the
 * result.
 */
#include "foundation/errors/Messages.h"
#include "foundation/strings/Chaine.h"
#include "values/access/Affichage.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

using std::string_literals::operator""s;

CValeurDynamique holder(uint16_t type, const std::string& bytes) {
  CValeurDynamique holder;
  holder.SetC(type, bytes.data(), bytes.size());
  return holder;
}
template <class T>
requires std::is_arithmetic_v<T> CValeurDynamique holder(uint16_t type, T value) {
  // Takes the bytes of the number as they lie in memory, so the size of T has to suit the code:
  // 1.5 brings the 8 bytes of code 12, while codes 6 and 5 need int8_t and uint64_t spelled out.
  return holder(type, std::string(reinterpret_cast<const char*>(&value), sizeof value));
}

class ValueTexts : public testing::Test {
 protected:
  ~ValueTexts() override { gnLangue = m_language; }

 private:
  // Switches to French before the test body runs and keeps the former language for the destructor
  // to put back.
  const int32_t m_language = std::exchange(gnLangue, kLangueFrancais);
};

TEST_F(ValueTexts, AreWhatPeopleRead) {
  CValeurDynamique null = holder(8, 0);
  null->m_wCode |= kTypeNull;
  CValeurDynamique nullText = holder(19, "a");
  nullText->m_wCode |= kTypeNull;
  const struct {
    CValeurDynamique value;
    std::string standard, hexadecimal;  // "?": none
  } cases[] = {
      {holder(1, 1), "vrai", "vrai"},
      {holder(1, 0), "faux", "faux"},
      {holder<int8_t>(6, -1), "-1", "0xFF"},
      {holder(8, 10), "10", "0x0000000A"},
      {holder<uint64_t>(5, 0x123456789), "4886718345", "0x0000000123456789"},
      {holder(12, 1.5), "1.5", "1.5"},
      {holder(19, "A\tB\r\n\x01"), "\"A<TAB>B<CRLF><1>\"", "\"4109420D0A01\""},
      {holder(16, "\xE9\0\x1B\0"s), "\"é<ESC>\"", "\"E9001B00\""},
      {holder(28, "a\0b"s), "a<0>b", "610062"},
      {holder(18, "abc"), "\"abc\"", "\"abc\""},
      {holder(24, "20240229"), "20240229", "20240229"},
      {null, "Null", "Null"},
      {nullText, "?", "?"},
      {{}, "?", "?"},
  };
  for (const auto& c : cases) {
    // Both texts start as "?", so a refused value passes only if the call leaves its output
    // untouched.
    CXSz standard("?"), hexadecimal("?");
    EXPECT_EQ(bValeurVersTexteStandard(c.value, standard, 0), c.standard != "?");
    EXPECT_EQ(bValeurVersTexteHexa(c.value, hexadecimal, 0), c.hexadecimal != "?");
    EXPECT_EQ(standard.Vue(), c.standard);
    EXPECT_EQ(hexadecimal.Vue(), c.hexadecimal);
  }
  CXSz cut;
  // The limit counts the opening quote too: 4 leaves "abc and loses the closing quote.
  EXPECT_TRUE(bValeurVersTexteStandard(holder(19, "abcdef"), cut, 4));
  EXPECT_EQ(cut.Vue(), "\"abc");
}

TEST_F(ValueTexts, AreReadForTheTypeOfTheValue) {
  const struct {
    const char* text;
    uint16_t before;
    int standard, hexadecimal;  // the type that comes out, 0 for a refusal
    int64_t value;
  } cases[] = {
      {"FAUX", 1, 1, 1, 0},
      {"0", 1, 1, 1, 0},
      {"vrai", 1, 1, 1, 1},
      {"0x1f", 8, 8, 8, 31},
      {"0XFFFFFFFF", 2, 8, 8, 0xFFFFFFFF},
      {"0x123456789", 8, 9, 9, 0x123456789},
      {"0x", 8, 0, 0, 0},
      {"0x1g", 9, 0, 0, 0},
      {"0x12345678901234567", 9, 0, 0, 0},
      {"12", 8, 18, 18, 0},
      {"0x1f", 12, 18, 18, 0},
      {"abc", 19, 18, 0, 0},
      {"abc", 28, 18, 0, 0},
  };
  for (const auto& c : cases) {
    for (const bool hexadecimal : {false, true}) {
      SCOPED_TRACE(c.text);
      CValeurDynamique value;
      // The null flag is set beforehand; the exact code compared below shows that a successful
      // read clears it.
      value.SetType(c.before | kTypeNull);
      const int expected = hexadecimal ? c.hexadecimal : c.standard;
      const auto read = hexadecimal ? bTexteVersValeurHexa : bTexteVersValeurStandard;
      EXPECT_EQ(read(c.text, value), expected != 0);
      if (!expected) continue;
      EXPECT_EQ(value->m_wCode, expected);
      const char* text;
      if (expected == 18) {
        EXPECT_EQ(value.nGetChaineSz(text), CR_OK);
        EXPECT_STREQ(text, c.text);
      } else {
        int64_t n = 0;
        EXPECT_EQ(value->nLitC(&n), CR_OK);
        // Compared as an unsigned bit pattern: 0XFFFFFFFF comes out under code 8 as 4294967295,
        // not as -1.
        EXPECT_EQ(n, c.value);
      }
    }
  }
}

}  // namespace
