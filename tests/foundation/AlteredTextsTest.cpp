/*
 * Feeds damaged texts to the parsers and checks what must hold whether or not a text is accepted:
 * results stay within their bounds, and a refusal leaves nothing half filled. Alter derives 5000
 * variants from one well-formed sample and passes each to the lambda of the test, which parses it
 * and checks the outcome.
 */
#include <random>

#include "foundation/strings/NomQualifie.h"
#include "foundation/strings/OptionsLancement.h"
#include "foundation/strings/codecs/Base64.h"
#include "foundation/strings/codecs/DateTexte.h"
#include "foundation/strings/codecs/Guid.h"
#include "foundation/strings/codecs/TexteNumerique.h"

namespace {

/// Hands out a text cut and altered in many ways, in memory that ends with it.
void Alter(const std::string& source, const std::function<void(const std::vector<char>&)>& read) {
  // These characters mean something to the parsers. The explicit length is needed because the list
  // begins with a zero, which would otherwise end it at once.
  constexpr std::string_view telling("\0 .:[]=-+e9/\"\t\r\n,\xFF", 18);
  // The fixed seed gives the same sequence on each run, so a failing text comes back.
  std::mt19937 random(1);
  for (int i = 0; i < 5000; ++i) {
    std::vector<char> text(source.begin(), source.end());
    for (int changes = random() % 4; changes > 0; --changes) {
      // Three changes in four take a character from the list and the rest take an arbitrary byte.
      // The source must not be empty, since its size is the divisor.
      text[random() % text.size()] =
          random() % 4 ? telling[random() % telling.size()] : static_cast<char>(random());
    }
    // About one text in three is cut, possibly to nothing. The zero added next is the last element
    // of the vector.
    text.resize(random() % 3 ? text.size() : random() % text.size());
    text.push_back(0);
    read(text);
  }
}

}  // namespace

TEST(AlteredTexts, Base64) {
  Alter("SGVsbG8sIHdvcmxkIQ==\r\nSGVsbG8=", [](const std::vector<char>& text) {
    EXPECT_LE(Base64Decode({text.data(), text.size() - 1}).size(), text.size() * 3 / 4);
  });
}

TEST(AlteredTexts, Names) {
  Alter("alpha.beta..gamma:delta::epsilon[12][3]", [](const std::vector<char>& text) {
    NomDecoupe parts;
    if (!bDecoupeNomQualifie(text.data(), parts)) {
      EXPECT_TRUE(parts.empty());
      return;
    }
    std::string joined, normalised;
    for (auto& part : parts) {
      // Index and end parts get no dot before them, which is how the normalised name is written.
      if (!joined.empty() && part.nSeparateur != SN_INDICE && part.nSeparateur != SN_FIN) joined += '.';
      joined += part.sTexte;
    }
    nNormaliseNomQualifie(text.data(), normalised);
    EXPECT_EQ(joined, normalised);
  });
  Alter("a.b.c\tx.y\r\na.b[1]\tz\r\nq\t", [](const std::vector<char>& text) {
    std::vector<CXDictionnaireChaines> table;
    EXPECT_TRUE(CXDictionnaireChaines::bChargeTable(table, {text.data(), text.size() - 1}, "a.b") ||
                table.empty());
  });
}

TEST(AlteredTexts, Numbers) {
  Alter("-1234.5678901e+012", [](const std::vector<char>& text) {
    for (const int decimals : {-1, 0, 3}) {
      std::string number = text.data();
      FormateTexteNumerique(number, 20, decimals, 6, 0, decimals != 3, true);
      EXPECT_LE(number.size(), 20u);
    }
  });
}

TEST(AlteredTexts, GuidsDatesAndOptions) {
  Alter("0123456789ABCDEF0011223344556677", [](const std::vector<char>& text) {
    SGuid guid;
    char out[33];
    if (bTexteVersGuid(text.data(), guid)) {
      GuidVersTexte(guid, out);
      // Case is ignored because an altered text may hold a lower-case e, which is a valid digit
      // but may be written back as E.
      EXPECT_EQ(strncasecmp(out, text.data(), 32), 0);
    }
  });
  Alter("20240229", [](const std::vector<char>& text) {
    int32_t year, month, day;
    EXPECT_TRUE(!bAnalyseDateAAAAMMJJ(text.data(), year, month, day) || strlen(text.data()) == 8);
  });
  Alter("/NAME=\"a value\" /NAME=12", [](const std::vector<char>& text) {
    // Room for three characters and the zero, less than "a value" needs, so the reader has to
    // respect the size.
    char value[4];
    int32_t number;
    const char* cursor = text.data();
    // Each successful read must move the cursor on, or the loop would not end.
    while (bLitOptionTexte("NAME", cursor, value, sizeof value) || bLitOptionEntier("NAME", cursor, number)) {
    }
    EXPECT_LE(cursor, text.data() + text.size() - 1);
  });
}
