/*
 * Checks conversions between the numbered value types: which pairs exist, what they give, and who
 * holds the memory afterwards. Data reads a text as the source type and writes the target back as
 * text, so that the tables can hold plain strings. A result of 0 means done, 1 done with a
 * warning, and 100 or more refused. Further tests cover targets that keep part of their old value,
 * string blocks that move instead of being copied, memos that fetch their content from a source,
 * objects that give a text, and modules that call back into the engine.
 */
#include "values/conversion/Conversion.h"

#include <dlfcn.h>

#include <filesystem>
#include <sstream>

#include "foundation/errors/texts/FicheTextes.h"
#include "foundation/strings/locale/Locale.h"
#include "values/conversion/Data.h"
#include "values/conversion/Objets.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

std::string convert(uint16_t source, std::string_view text, uint16_t target, int32_t result) {
  Data from(source, text);
  Data to(target);
  EXPECT_EQ(nConversion(from, source, to, target), result) << source << " \"" << text << "\" to " << target;
  return result < 100 ? to.text() : "";
}

}  // namespace

TEST(Conversion, Pairs) {
  // Each row names one target and the source types it accepts, as single numbers or ranges; a
  // target without a row accepts none.
  static const struct {
    uint16_t target;
    const char* sources;
  } rows[] = {
      {1, "1-14 16-19 28 110"},
      {2, "1-14 16-19 24 25 27 28 110"},
      {3, "1-14 16-19 24 25 27 28 110"},
      {4, "1-19 24 25 27 28 110"},
      {5, "1-19 24 25 27 28 110"},
      {6, "1-14 16-19 24 25 27 28 110"},
      {7, "1-14 16-19 24 25 27 28 110"},
      {8, "1-19 24 25 27 28 110"},
      {9, "1-19 24 25 27 28 110"},
      {10, "1-14 16-19 28 110"},
      {11, "1-14 16-19 27 28 110"},
      {12, "1-14 16-19 27 28 110"},
      {13, "1-14 16-19 110"},
      {14, "1-19 24 25 27 28 110"},
      {15, "5 8 9 14 15"},
      {16, "1-20 24-28 30 69 70 110"},
      {17, "1-14 16-20 24 25 28 110"},
      {18, "1-19 24-28 30 69 70 110"},
      {19, "1-20 24-28 30 69 70 110"},
      {20, "19 20"},
      {24, "8 16 18 19 24 26 28 110"},
      {25, "8 16 18 19 25 26 28 110"},
      {26, "8 16 18 19 24 25 26 28 110"},
      {27, "4 5 8 9 11 12 14 16 18 19 27 28 110"},
      {28, "1-12 14 16-19 24-28 30 110"},
      {30, "30"},
      {110, "1-19 24-28 30 69 70 110"},
  };
  const auto sources_of = [](uint16_t target) {
    std::vector<bool> sources(300);
    for (auto& row : rows) {
      std::istringstream list(row.target == target ? row.sources : "");
      for (std::string range; list >> range;) {
        const int first = std::stoi(range);
        const size_t dash = range.find('-');
        // stoi stops at the dash, so "16-19" gives 16 first and then 19 from the rest; "28" is a
        // range of one.
        const int last = dash == std::string::npos ? first : std::stoi(range.substr(dash + 1));
        for (int source = first; source <= last; ++source) sources[source] = true;
      }
    }
    return sources;
  };
  for (int target = 0; target < 300; ++target) {
    const std::vector<bool> sources = sources_of(target);
    for (int source = 0; source < 300; ++source) {
      // Every type can read this, but a memo must hold bytes to become a buffer, and no object reads as none.
      Data from(source, source == 8 || source == 69 || source == 70 ? "0" : "20240229120000000");
      if (source == 30) from.get<CXFicheTextes*>()->SetTexte1(nullptr);
      if (source == 30) from.get<CXFicheTextes*>()->SetContenu(CXChaine("x"));
      Data to(target);
      // Only 104 counts as a missing pair; 105 or 110 mean that the pair exists but the content
      // does not fit. 104 can also depend on the value: from 8 to 26 a 0 passes and a 1 does not,
      // so 8 has to be read from "0" above.
      EXPECT_EQ(nConversion(from, source, to, target) != 104, sources[source]) << source << " to " << target;
      if (target == 13) {
        EXPECT_NE(to.get<void*>(), nullptr);  // also when it was refused
      }
    }
  }
}

TEST(Conversion, Values) {
  // Integers keep their low bits: 300 into type 2 leaves 300 - 256 = 44, and the date 20240229,
  // day 81874, leaves 210 in its low byte, which is -46 when signed. The warning depends on the
  // pair as well: -1 from 9 to 5 gives one, -1 from 15 to 5 none.
  static const struct {
    uint16_t source;
    const char* text;
    // For target 1 a real counts as true from 0.000001 on, so 0.0000009 gives 0 with either sign,
    // while a currency of 0.4 gives 0 and -0.5 gives 1. The text "true" gives 0, but "12" gives 1.
    uint16_t target;
    // Null where only the result code is checked, as for 1e300 into type 13.
    const char* converted;
    // For reals the bound applies before the fraction goes: 255.9 into type 2 gives 255 and still
    // a warning. A numeric is cut first, so -2147483648.9 from 13 to 8 passes without one.
    int32_t result;
  } cases[] = {
      // Integers are cut to the target's width, with a warning unless both are unsigned.
      {3, "300", 2, "44", 0},
      {7, "300", 2, "44", 1},
      {6, "-1", 3, "65535", 1},
      {6, "-1", 8, "-1", 0},
      {4, "4294967295", 8, "-1", 1},
      {5, "9223372036854775808", 9, "-9223372036854775808", 1},
      {9, "-1", 5, "18446744073709551615", 1},
      {9, "-2147483648", 14, "-2147483648", 0},
      {9, "-2147483649", 8, "2147483647", 1},
      {1, "7", 1, "7", 0},
      {1, "7", 6, "1", 0},
      {15, "-1", 4, "4294967295", 0},
      {15, "-1", 5, "18446744073709551615", 0},
      {9, "-4294967295", 15, "1", 0},

      // Reals are compared with the bounds as they are.
      {12, "255.0", 2, "255", 0},
      {12, "255.9", 2, "255", 1},
      {12, "256", 2, "0", 1},
      {12, "-0.5", 2, "0", 1},
      {12, "-1.5", 2, "255", 1},
      {11, "4294967296", 4, "0", 0},
      {12, "4294967296", 4, "0", 1},
      {12, "-2147483648", 8, "-2147483648", 0},
      {12, "18446744073709549568", 5, "18446744073709549568", 0},
      {12, "1e300", 9, "9223372036854775807", 1},
      {12, "-1e300", 9, "-9223372036854775808", 1},
      {11, "nan", 8, "0", 1},

      // Currency and numerics
      {10, "-2.7", 8, "-2", 0},
      {10, "-2.7", 5, "18446744073709551613", 0},
      {10, "3000000000.5", 8, "-1294967296", 1},
      {13, "-2147483648.9", 8, "-2147483648", 0},
      {13, "3000000000", 4, "3000000000", 0},
      {13, "18446744073709551615", 5, "18446744073709551615", 0},
      {13, "18446744073709551616", 5, "0", 1},
      {13, "-1", 5, "18446744073709551615", 1},
      {13, "-0.5", 4, "0", 1},
      {13, "300", 6, "44", 1},

      // Texts as integers
      {19, " 42abc", 8, "42", 0},
      {110, "-7", 8, "-7", 0},
      {18, "abc", 8, "0", 0},
      {16, "3000000000", 8, "-1294967296", 1},
      {19, "-1", 5, "18446744073709551615", 0},
      {19, "18446744073709551615", 5, "18446744073709551615", 0},
      {19, "99999999999999999999", 5, "18446744073709551615", 0},
      {17, "7", 8, "7", 0},
      {17, "x", 9, "0", 0},
      {28, "\1\2\3\4", 8, "67305985", 0},
      {28, "abc", 8, "", 105},
      {28, "", 1, "", 105},

      // Booleans
      {17, "0", 1, "1", 0},
      {12, "0.0000009", 1, "0", 0},
      {12, "-0.0000009", 1, "0", 0},
      {12, "0.000001", 1, "1", 0},
      {11, "0.000001", 1, "1", 0},
      {12, "nan", 1, "1", 0},
      {10, "0.4", 1, "0", 0},
      {10, "-0.5", 1, "1", 0},
      {13, "0.5", 1, "1", 0},
      {16, "12", 1, "1", 0},
      {18, "true", 1, "0", 0},

      // Reals
      {5, "18446744073709551615", 12, "18446744073709551616", 0},
      {10, "12345678.25", 12, "12345678.25", 0},
      {13, "0.1", 12, "0.1", 0},
      {12, "1e39", 11, "inf", 1},
      {12, "nan", 11, "nan", 1},
      {11, "0.5", 12, "0.5", 0},
      {19, "1e39", 11, "inf", 1},
      {16, " -2.5e3 kg", 12, "-2500", 0},
      {27, "-1500", 12, "-1500", 0},
      {17, "9", 11, "9", 0},

      // Currency
      {8, "-3", 10, "-3", 0},
      {5, "18446744073709551615", 10, "604462909807314587.353087", 1},
      {12, "0.1234567", 10, "0.123457", 0},
      {12, "inf", 10, "0", 1},
      {13, "12.5", 10, "12.5", 0},
      {110, "12.3456789", 10, "12.345678", 0},

      // Numerics
      {5, "18446744073709551615", 13, "18446744073709551615", 0},
      {10, "-1.25", 13, "-1.250000", 0},
      {11, "0.1", 13, "0.1", 0},
      {12, "0.1", 13, "0.1", 0},
      {12, "-inf", 13, "0", 1},
      {12, "1e300", 13, nullptr, 1},
      {16, "3,50", 13, "3.50", 0},
      {13, "-7.5", 13, "-7.5", 0},

      // Numbers as texts
      {1, "5", 19, "1", 0},
      {3, "65535", 16, "65535", 0},
      {6, "-128", 18, "-128", 0},
      {5, "18446744073709551615", 110, "18446744073709551615", 0},
      {15, "-1", 19, "-1", 0},
      {10, "-1.50", 19, "-1.5", 0},
      {11, "0.1", 19, "0.1", 0},
      {12, "0.1", 19, "0.1", 0},
      {12, "1.0", 16, "1", 0},
      {12, "1e20", 19, "100000000000000000000", 0},
      {12, "-1e-7", 18, "-0.0000001", 0},
      {13, "-12345678901234567890.50", 19, "-12345678901234567890.50", 0},
      {8, "123", 17, "1", 0},

      // Texts among themselves
      {16, "Été €", 19, "Été €", 0},
      {19, "Été €", 110, "Été €", 0},
      {18, "Été", 16, "Été", 0},
      {110, "Été", 18, "Été", 0},
      {16, "Été", 18, "Été", 0},
      {20, "Clients", 16, "Clients", 0},
      {20, "Clients", 17, "C", 0},
      {19, "Clients", 20, "Clients", 0},
      {110, "Été", 17, "É", 0},
      {17, "É", 16, "É", 0},
      {17, "É", 110, "É", 0},
      {16, "", 18, "", 0},
      {19, "", 110, "", 0},
      {28, "", 110, "", 0},
      {28, "", 17, "", 0},
      {18, "abc", 28, "abc", 0},
      {24, "20240229", 17, "2", 0},
      {30, "memo", 16, "memo", 0},
      {30, "memo", 18, "memo", 0},
      {30, "memo", 28, "", 104},

      // Dates and times. Digits are copied as they are.
      {19, "20240229", 24, "20240229", 0},
      {16, "20241399 x", 24, "20241399", 0},
      {18, "2024", 24, "2024", 0},
      {24, "20241399", 8, "", 110},
      {24, "18000101", 14, "1", 0},
      {24, "20240229", 6, "-46", 1},
      {8, "81874", 24, "20240229", 0},
      {8, "2147483647", 24, "", 110},
      {26, "20240229123456789", 24, "20240229", 0},
      {28, "20240229", 24, "20240229", 0},
      {28, "", 24, "", 105},
      {25, "123456789", 8, "4529678", 0},
      {8, "4529678", 25, "123456780", 0},
      {8, "-1", 25, "", 111},
      {110, "1230", 25, "123000000", 0},
      {28, "1230", 25, "123000000", 0},
      {28, "", 25, "", 105},
      {26, "20240229123456789", 25, "123456789", 0},
      {19, "20240229123456789", 26, "20240229123456789", 0},
      {16, "20240229", 26, "20240229000000000", 0},
      {28, "20240229123456789xx", 26, "20240229123456789", 0},
      {8, "0", 26, "00000000000000000", 0},
      {8, "1", 26, "", 104},
      {26, "20240229123456789", 19, "20240229123456789", 0},
      {26, "20240229123456789", 28, "20240229123456789", 0},
      {24, "20240229", 110, "20240229", 0},

      // Durations
      {12, "1500.9", 27, "1500", 0},
      {12, "1e300", 27, "9223372036854775807", 1},
      {4, "4294967295", 27, "4294967295", 0},
      {5, "18446744073709551615", 27, "-1", 0},
      {27, "-1500", 19, "-0000001500", 0},
      {16, "-0000001500", 27, "-1500", 0},
      {28, "1020304005", 27, "93784005", 0},
      {19, "12", 27, "", 112},
      {27, "-1", 5, "18446744073709551615", 1},
  };
  for (auto& c : cases) {
    const std::string converted = convert(c.source, c.text, c.target, c.result);
    if (c.converted) {
      EXPECT_EQ(converted, c.converted) << c.source << " \"" << c.text << "\" to " << c.target;
    }
  }
  // No exponent is written: the first text spells out all 100 zeros, the second 299 after the
  // point before its 1.
  EXPECT_EQ(convert(12, "1e100", 19, 0), "1" + std::string(100, '0'));
  EXPECT_EQ(convert(12, "1e-300", 16, 0), "0." + std::string(299, '0') + "1");
  EXPECT_EQ(convert(28, {"A\0B\0C", 5}, 19, 0), std::string("A\0B\0C", 5));
  // Read as two-byte characters, five bytes hold two whole ones, A and B; the odd last byte is
  // dropped.
  EXPECT_EQ(convert(28, {"A\0B\0C", 5}, 110, 0), "AB");
  EXPECT_EQ(convert(28, {"A\0B\0", 4}, 16, 0), "AB");
  // Two bytes for each character, the low one first, and no terminator: three characters give six
  // bytes.
  EXPECT_EQ(convert(110, "Été", 28, 0), std::string("\xC9\0t\0\xE9\0", 6));
  EXPECT_EQ(convert(16, "A", 28, 0), std::string("A\0", 2));
  // 258 is 0x0102, so its bytes in memory are 2, 1, 0, 0.
  EXPECT_EQ(convert(4, "258", 28, 0), std::string("\2\1\0\0", 4));
  // Type 10 counts millionths in ten bytes: 1 is stored as 1000000, or 0x0F4240. The largest
  // amount in the table above, 604462909807314587.353087, is 2^79 - 1 of them.
  EXPECT_EQ(convert(10, "1", 28, 0), std::string("\x40\x42\x0F\0\0\0\0\0\0\0", 10));
}

TEST(Conversion, ADateOrATimeReplacesItsHalf) {
  // The target is not cleared first: a 24 overwrites its first eight digits and a 25 its last
  // nine, so its old content takes part in the result.
  Data to(26, "20240229123456789");
  Data date(24, "19991231");
  EXPECT_EQ(nConversion(date, 24, to, 26), 0);
  EXPECT_EQ(to.text(), "19991231123456789");
  Data time(25, "235959999");
  EXPECT_EQ(nConversion(time, 25, to, 26), 0);
  EXPECT_EQ(to.text(), "19991231235959999");
}

TEST(Conversion, TextsMeetInTheCurrentCharacterSet) {
  SetLocaleCourante(204, nullptr);  // Cyrillic
  const std::string converted = convert(18, "\xC4\xE0", 28, 0);
  // In the Cyrillic character set these two bytes are the letters U+0414 and U+0430; under another
  // set they would give other characters.
  Data text(19, "\xC4\xE0");
  Data unicode(16);
  EXPECT_EQ(nConversion(text, 19, unicode, 16), 0);
  // The character set is global, so it goes back to 0 for the tests that follow.
  SetLocaleCourante(0, nullptr);
  EXPECT_EQ(std::u16string_view(unicode.get<char16_t*>()), u"\u0414\u0430");
}

// The block moves only when the caller gives it up and nobody else has it.
TEST(Conversion, StringBlocks) {
  // Option 1 lets the conversion take the block out of the source. Between 28 and 19 or 16 it then
  // moves and the source ends up null, unless somebody else shares it; without the option the
  // target gets a copy. For equal types, and from 20 to 19, both sides end with the same block.
  static const struct {
    uint16_t source, target;
    uint32_t options;
    bool shared, same_block, source_empty;
  } cases[] = {
      {19, 28, 1, false, true, true},   {16, 28, 1, false, true, true},   {28, 19, 1, false, true, true},
      {28, 16, 1, false, true, true},   {19, 28, 1, true, false, false},  {28, 16, 1, true, false, false},
      {19, 28, 0, false, false, false}, {28, 19, 0, false, false, false}, {19, 19, 1, false, true, false},
      {16, 16, 0, false, true, false},  {28, 28, 0, false, true, false},  {20, 19, 0, false, true, false},
  };
  for (auto& c : cases) {
    Data from(c.source, "abcd");
    Data other(c.source);
    if (c.shared) {
      // Converting to the same type makes other a second holder of the block, which is what shared
      // stands for.
      EXPECT_EQ(nConversion(from, c.source, other, c.source), 0);
    }
    char* const block = from.get<char*>();
    Data to(c.target);
    EXPECT_EQ(nConversionDepassementEx(from, c.source, to, c.target, c.options), 0);
    EXPECT_EQ(to.get<char*>() == block, c.same_block) << c.source << " to " << c.target;
    EXPECT_EQ(from.get<char*>() == nullptr, c.source_empty) << c.source << " to " << c.target;
    // block is still valid in each row: either to has it now, or from kept it.
    EXPECT_EQ(memcmp(to.get<char*>(), block, 4), 0);
    FinConversion(to, c.target);
    EXPECT_EQ(to.get<char*>(), nullptr);
  }
}

namespace {

// Plays the place a memo fetches its content from. type picks what it delivers, a buffer, a number
// or a block, and 0 makes it refuse; keys records what it was asked for.
struct Source final : ISourceMemo {
  int32_t bLitMemo(const char* pszCle1, const char* pszCle2, int32_t nCle3, int32_t nCle4,
                   CValeurDynamique* pclContenu) override {
    keys = pszCle1 + std::string(pszCle2) + std::to_string(nCle3) + std::to_string(nCle4);
    if (type == zqBuffer) pclContenu->SetBufferTaille("a\0b", 3);
    if (type == zqEntier_4) pclContenu->SetNative(zqEntier_4, &type);
    if (type == zqBloc) {
      pclContenu->SetType(zqBloc);
      (*pclContenu)->nEcritC("a\0b", 3);
    }
    return type != 0;
  }
  const CXError* pclDerniereErreur() override { return nullptr; }

  int32_t type = 0;
  std::string keys;
};

struct Named final : IObjetTexte {
  const char* pszTexte() override { return "Été"; }
};

}  // namespace

TEST(Conversion, MemosGiveTheirContent) {
  const std::string bytes("a\0b", 3);
  Source source;
  Data from(30);
  auto* const memo = new CXFicheTextes;
  memo->AjouteReference();
  from.set(memo);
  const auto read = [&](uint16_t target, int32_t result) {
    Data to(target);
    EXPECT_EQ(nConversion(from, 30, to, target), result) << target;
    return result ? "" : to.text();
  };
  // Without content a memo still reads as an empty text, while a buffer is refused with 104.
  EXPECT_EQ(read(19, 0), "");
  EXPECT_EQ(read(18, 0), "");
  read(28, 104);
  CXChaine content;
  ASSERT_EQ(content.nSetOctets(bytes.data(), bytes.size()), 0);
  memo->SetContenu(content);
  EXPECT_EQ(read(19, 0), bytes);
  // A text of type 18 ends at the first zero byte, while 19 and 28 keep all three bytes.
  EXPECT_EQ(read(18, 0), "a");
  EXPECT_EQ(read(28, 0), bytes);
  EXPECT_EQ(read(16, 0), "");  // these take its text only

  memo->SetContenu(CXChaine("own"));
  memo->SetTexte2("k");
  memo->SetTexte3("l");
  memo->SetPaire(3, 4);
  // The memo takes the address as a plain number, so the cast to ISourceMemo has to come first: it
  // is that interface's address that will be used.
  memo->SetValeur3(reinterpret_cast<uintptr_t>(static_cast<ISourceMemo*>(&source)));
  // type is still 0, so the source refuses, and the memo's own content does not stand in for it.
  for (const uint16_t target : {18, 19, 28}) read(target, 114);
  for (const int32_t type : {zqBuffer, zqBloc}) {
    source.type = type;
    EXPECT_EQ(read(19, 0), bytes);
    EXPECT_EQ(read(28, 0), bytes);
  }
  EXPECT_EQ(source.keys, "kl34");
  source.type = zqEntier_4;
  // A number is neither buffer nor block, so the memo falls back on its own content.
  EXPECT_EQ(read(28, 0), "own");

  Data second(30);
  EXPECT_EQ(nConversion(from, 30, second, 30), 0);
  // A memo converted to 30 is shared, not copied: from and second each hold one reference.
  EXPECT_EQ(memo->m_nReferences, 2);
}

TEST(Conversion, ObjectsGiveTheirText) {
  Named named;
  for (const uint16_t source : {69, 70}) {
    Data from(source);
    from.set<IObjetTexte*>(&named);
    for (const uint16_t target : {16, 18, 19, 110}) {
      Data to(target);
      EXPECT_EQ(nConversion(from, source, to, target), 0);
      EXPECT_EQ(to.text(), "Été") << target;
    }
  }
}

TEST(Conversion, ModulesAreGivenTheEngine) {
  const platform::Module module = platform::load("values_binding.dll");
  ASSERT_NE(module, nullptr);
  // The path starts from the executable and goes up past its folder, so the engine library is
  // found whatever the working directory is.
  const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
  void* const engine = dlopen((folder / "src/libkv160vm.so").c_str(), RTLD_NOW);
  ASSERT_NE(engine, nullptr) << dlerror();
  // The answers of the module, converted and calculated through the engine's entries.
  EXPECT_EQ(nLieConversionModule(module, engine), 42);
  EXPECT_EQ(nLieCalculModule(module, engine), 42);
  // With the engine passed as the module too, the answer has to be 1 and not the module's 42.
  EXPECT_EQ(nLieConversionModule(engine, engine), 1);
  // The module was given the engine's entries, so it is unloaded before the engine is closed.
  platform::unload(module);
  dlclose(engine);
}
