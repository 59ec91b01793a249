/*
 * Feeds altered copies of valid texts to the decoders and parsers and checks rules that hold for
 * any input, such as size limits, equal results from two functions or nothing left after a
 * refusal. Texts with a length go straight to support::damage; readers of C texts go through
 * DamageText, which hands them a terminated copy.
 */
#include "foundation/strings/NomQualifie.h"
#include "foundation/strings/OptionsLancement.h"
#include "foundation/strings/codecs/Base64.h"
#include "foundation/strings/codecs/DateTexte.h"
#include "foundation/strings/codecs/Guid.h"
#include "foundation/strings/codecs/TexteNumerique.h"
#include "support/Damage.h"

namespace {

/// For readers of C texts. These have no header to get past.
void DamageText(const std::string& valid, const std::function<void(const char*)>& read) {
  support::damage(valid, 0, [&](std::string_view bytes) {
    // The copy is just as long as the text and its terminator, so a reader that runs on leaves the
    // allocation.
    std::vector<char> text(bytes.begin(), bytes.end());
    text.push_back(0);
    read(text.data());
    return true;
  });
}

}  // namespace

TEST(AlteredTexts, Base64) {
  support::damage("SGVsbG8sIHdvcmxkIQ==\r\nSGVsbG8=", 0, [](std::string_view text) {
    // Four characters hold at most 3 bytes: the 30 of the sample allow 22.
    EXPECT_LE(Base64Decode(text).size(), text.size() * 3 / 4);
    return true;
  });
}

TEST(AlteredTexts, Names) {
  DamageText("alpha.beta..gamma:delta::epsilon[12][3]", [](const char* text) {
    NomDecoupe parts;
    if (!bDecoupeNomQualifie(text, parts)) {
      // A refused name must not leave the parts found before the fault.
      EXPECT_TRUE(parts.empty());
      return;
    }
    std::string joined, normalised;
    for (auto& part : parts) {
      // Separators are all written as one dot, while subscripts follow directly. The result must
      // match the normalised name, made from the same text by another function.
      if (!joined.empty() && part.nSeparateur != SN_INDICE && part.nSeparateur != SN_FIN) joined += '.';
      joined += part.sTexte;
    }
    nNormaliseNomQualifie(text, normalised);
    EXPECT_EQ(joined, normalised);
  });
  support::damage("a.b.c\tx.y\r\na.b[1]\tz\r\nq\t", 0, [](std::string_view text) {
    std::vector<CXDictionnaireChaines> table;
    // A load that fails must leave the table empty.
    return CXDictionnaireChaines::bChargeTable(table, text, "a.b") || table.empty();
  });
}

TEST(AlteredTexts, Numbers) {
  DamageText("-1234.5678901e+012", [](const char* text) {
    for (const int decimals : {-1, 0, 3}) {
      // The function rewrites its text in place, so each setting starts from a fresh copy.
      std::string number = text;
      FormateTexteNumerique(number, 20, decimals, 6, 0, decimals != 3, true);
      EXPECT_LE(number.size(), 20u);
    }
  });
}

TEST(AlteredTexts, GuidsDatesAndOptions) {
  DamageText("0123456789ABCDEF0011223344556677", [](const char* text) {
    SGuid guid;
    char out[33];
    if (!bTexteVersGuid(text, guid)) return;
    GuidVersTexte(guid, out);
    // Case may differ, since the output has its own. Only 32 characters are compared, so text
    // after them is allowed.
    EXPECT_EQ(strncasecmp(out, text, 32), 0);
  });
  DamageText("20240229", [](const char* text) {
    int32_t year, month, day;
    // A date is accepted only at a length of exactly 8.
    EXPECT_TRUE(!bAnalyseDateAAAAMMJJ(text, year, month, day) || strlen(text) == 8);
  });
  DamageText("/NAME=\"a value\" /NAME=12", [](const char* text) {
    // Too small for "a value", so the copy has to respect the size.
    char value[4];
    int32_t number;
    const char* cursor = text;
    // Each success must move the cursor on, or the loop would not end, and it may never pass the
    // terminator.
    while (bLitOptionTexte("NAME", cursor, value, sizeof value) || bLitOptionEntier("NAME", cursor, number)) {
    }
    EXPECT_LE(cursor, text + strlen(text));
  });
}
