/*
 * Checks the codecs for Base64, GUIDs and eight-digit dates against fixed texts, including damaged
 * input. Base64 decoding returns the bytes it can recover, whereas the GUID and date parsers
 * answer with a bool. A refused GUID text must leave the caller's structure as it was.
 */
#include "foundation/strings/codecs/Base64.h"
#include "foundation/strings/codecs/DateTexte.h"
#include "foundation/strings/codecs/Guid.h"

TEST(Base64, KnownTexts) {
  const std::pair<std::string, std::string> cases[] = {
      {"", ""},        {"f", "Zg=="},        {"fo", "Zm8="},
      {"foo", "Zm9v"}, {"foob", "Zm9vYg=="}, {"\xFB\xFF\xFE", "+//+"}};
  for (auto& [bytes, text] : cases) {
    EXPECT_EQ(Base64Encode(bytes, true), text);
    EXPECT_EQ(Base64Decode(text), bytes);
  }
}

TEST(Base64, Lines) {
  std::string bytes;
  for (int i = 0; i < 130; ++i) bytes += static_cast<char>(i * 7);
  const std::string text = Base64Encode(bytes, true);
  // 130 bytes make 44 groups, or 176 characters, and two line breaks follow the two full lines of
  // 72. A last line that is exactly full gets its break too: 54 bytes give 72 + 2.
  EXPECT_EQ(text.size(), 176u + 4);
  EXPECT_EQ(text.substr(72, 2), "\r\n");
  EXPECT_EQ(Base64Encode(bytes.substr(0, 54), true).size(), 74u);
  EXPECT_EQ(Base64Decode(text), bytes);
  EXPECT_EQ(Base64Decode("Zm 9\nvY\r\ng=="), "foob");  // a group may run over the end of a line
  EXPECT_EQ(Base64Decode("Zg==\r\nZg=="), "ff");
}

TEST(Base64, DamagedTexts) {
  EXPECT_EQ(Base64Decode("===\r\n=\r\n"), "");
  // One leftover character holds just 6 bits and is dropped, while two give a byte.
  EXPECT_EQ(Base64Decode("Zm9vY"), "foo");
  EXPECT_EQ(Base64Decode("Zm9vYg"), "foob");
  EXPECT_EQ(Base64Decode("Zm9v*mF").size(), 5u);
}

TEST(Guid, Texts) {
  const char* text = "0123456789ABCDEF0011223344556677";
  SGuid guid;
  ASSERT_TRUE(bTexteVersGuid(text, guid));
  EXPECT_EQ(guid, (SGuid{0x01234567, 0x89AB, 0xCDEF, {0, 0x11, 0x22, 0x33, 0x44, 0x55, 0x66, 0x77}}));
  char out[33];
  EXPECT_EQ(GuidVersTexte(guid, out), 32);
  EXPECT_STREQ(out, text);

  const SGuid before = guid;
  // The bad texts are empty, one digit short, and wrong in the last digit, after the other fields
  // could already have been read.
  for (const char* bad : {"", "0123456789abcdef001122334455667", "0123456789abcdef001122334455667g"}) {
    EXPECT_FALSE(bTexteVersGuid(bad, guid));
    EXPECT_EQ(guid, before);
  }
  EXPECT_TRUE(bEstTexteGuid("0123456789abcdef0011223344556677 and more"));
}

TEST(DateTexte, Days) {
  // Years before the change of October 1582 follow the Julian rule, so 1500 is a leap year and
  // 1900 is not. The ten skipped days, 5 to 14, are refused.
  const std::pair<const char*, bool> cases[] = {
      {"20000229", true},  {"19000229", false}, {"15000229", true},  {"15821004", true}, {"15821005", false},
      {"15821014", false}, {"15821015", true},  {"00000101", false}, {"00010101", true}, {"20240431", false},
      {"20241301", false}, {"20240001", false}, {"20240100", false}, {"2024010", false}, {"202401011", false},
      {"2024 101", false}, {"", false},         {"20241231", true}};
  for (auto& [text, valid] : cases) {
    int32_t year = 0, month = 0, day = 0;
    EXPECT_EQ(bAnalyseDateAAAAMMJJ(text, year, month, day), valid) << text;
    if (valid) {
      EXPECT_EQ(year * 10000 + month * 100 + day, atoi(text));
    }
  }
}
