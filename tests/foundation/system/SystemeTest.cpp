/*
 * Checks small system services: version texts of a program file, unique identifiers, the product's
 * registry keys and the font description. Files and keys are made through the sandbox and the
 * platform layer, and the clock is replaced by a fixed one. Several cases check that a failed
 * reading leaves the caller's output as it was.
 */
#include "foundation/system/Systeme.h"

#include <fstream>
#include <set>

#include "foundation/strings/Sz.h"
#include "foundation/system/CleRegistre.h"
#include "foundation/system/DescriptionPolice.h"
#include "platform/settings.h"
#include "support/Sandbox.h"

namespace {

TEST(System, VersionTextsOfAFile) {
  std::ofstream(support::drive_folder() + "/app.exe") << "x";
  // The resources stand in a file beside the program: lines with type, name and size, an empty
  // line, then the bytes in the same order. CompanyName takes the first 7 bytes and Version the
  // next 3. They lie under 040C and 0409, so the reader has to try more than one language.
  std::ofstream(support::drive_folder() + "/app.exe.res") << "VERSION\t040C04E4\\CompanyName\t7\n"
                                                             "VERSION\t040904E4\\Version\t3\n\nBrevant1.2";
  CXSz text("before");
  EXPECT_TRUE(bLitInfoVersion("T:\\app.exe", "CompanyName", text));
  EXPECT_STREQ(text.psz(), "Brevant");
  EXPECT_TRUE(bLitInfoVersion("T:\\app.exe", "Version", text));  // only in English
  EXPECT_STREQ(text.psz(), "1.2");
  EXPECT_FALSE(bLitInfoVersion("T:\\app.exe", "Copyright", text));
  EXPECT_FALSE(bLitInfoVersion("T:\\none.exe", "Version", text));
  EXPECT_STREQ(text.psz(), "1.2");
}

TEST(System, IdentifiersDifferWithinOneTick) {
  // With the clock standing still, the low 16 bits stay 0x2345, and the upper bits alone must keep
  // a thousand identifiers apart.
  const platform::Override ticks(platform::settings().ticks, [] { return 0x12345u; });
  std::set<uint64_t> seen;
  for (int i = 0; i < 1000; ++i) {
    const uint64_t identifier = nGenereIdentifiantUnique();
    EXPECT_EQ(identifier & 0xFFFF, 0x2345u);
    EXPECT_TRUE(seen.insert(identifier).second);
  }
}

TEST(ProductKey, WalksItsSubKeys) {
  CCleRegistre key;
  EXPECT_FALSE(key.bOuvre("Kovalin", "16.0", "DllList", false));
  // Walking a key that was not opened ends at once.
  EXPECT_FALSE(key.__bSousCleSuivante());
  ASSERT_TRUE(key.bOuvre("Kovalin", "16.0", "DllList", true));
  for (uint32_t number : {4, 5}) {
    const auto sub = platform::open_key(key.Courante(), std::to_string(number).c_str(), true);
    platform::write_value(sub, "DllNum", platform::kValueNumber, &number, sizeof number);
    platform::write_value(sub, "Long", platform::kValueBytes, "12345", 5);
  }
  uint32_t number = 0, sum = 0;
  while (key.__bSousCleSuivante()) {
    EXPECT_TRUE(key.__bLitValeurDWORD("DllNum", number));
    sum = sum * 10 + number;
    EXPECT_FALSE(key.__bLitValeurDWORD("Long", number));
    EXPECT_FALSE(key.__bLitValeurDWORD("none", number));
  }
  // The digits 4 and 5 show that both sub-keys were visited once and in order. The failed readings
  // in the loop must leave the number alone, or the check after this one would not find 5.
  EXPECT_EQ(sum, 45u);
  EXPECT_EQ(number, 5u);
  EXPECT_TRUE(key.bOuvre("Kovalin", "16.0", "", true));
  // An empty section name is stored under the key "(empty)".
  EXPECT_TRUE(platform::open_key(nullptr, "Software\\Brevant\\Kovalin\\16.0\\Common\\(empty)", false));
}

TEST(Font, CopiesAllButItsCount) {
  CXDescriptionPolice* font = new CXDescriptionPolice;
  CXDescriptionPolice source;
  EXPECT_EQ(std::tuple(source.m_nStyle, source.m_nTaille, source.m_nCouleur), std::tuple(1u, 12, -3));
  // The name field holds 31 characters and the closing zero.
  source.SetNom("a name of more than 31 characters, cut");
  EXPECT_EQ(std::string(source.m_szNom), "a name of more than 31 characte");
  source.SetNom("Été");
  source.m_nAlphabet = 2;
  source.AjouteReference();
  font->AjouteReference();
  font->AjouteReference();
  // The font has two references and the source one. Had the count been copied too, the first
  // Release would give 0 instead of 1.
  font->Copie(source);
  EXPECT_STREQ(font->m_szNom, "Été");
  EXPECT_EQ(font->m_nAlphabet, 2u);
  EXPECT_EQ(font->Release(), 1);
  EXPECT_EQ(font->Release(), 0);
}

}  // namespace
