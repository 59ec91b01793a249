/*
 * Checks the text functions by calling them by name and comparing results, in narrow text and,
 * through Large, in UTF-16. Most tests need no state between calls. The exception is the field
 * walk, which compiles a small procedure because the function must be given the same variable
 * again to go on. Failures show up in two ways: as an Erreur, or as an ordinary value such as 0,
 * an empty text or kEOT.
 */
#include <gtest/gtest.h>

#include "support/Machine.h"
#include "support/Programme.h"

namespace {

class Textes : public testing::Test {
 protected:
  Textes() {
    programme.procedure("rien").code([](Code& c) { c.op(1); });
  }
  Valeur f(const char* nom, const std::vector<Valeur>& arguments) { return machine.fonction(nom, arguments); }

  Programme programme;
  Machine& machine = programme.machine();
};

// The length is given in bytes, two for each unit, so zero bytes inside the text do not end it.
Valeur Large(std::u16string_view texte) {
  return Valeur(16, std::string(reinterpret_cast<const char*>(texte.data()), texte.size() * 2));
}
// Answer of the field extraction when there is no such field, which keeps it apart from a field
// that is empty.
const char* const kEOT = "\x04";
// Ranks with a special meaning, at the very bottom of the integer range and so far from the
// ordinary ones, which start at 1.
constexpr int kFirst = INT32_MIN, kNext = kFirst + 1, kPrevious = kFirst + 2, kLast = kFirst + 3;

}  // namespace

TEST_F(Textes, PartsAreCountedInCharacters) {
  EXPECT_EQ(f("Gauche", {"abcdef", 2}), "ab");
  EXPECT_EQ(f("Left", {"abc", 10}), "abc");
  EXPECT_EQ(f("Droite", {"abcdef", 2}), "ef");
  EXPECT_EQ(f("Milieu", {"abcdef", 3}), "cdef");
  // A start of 0 reads from the beginning. A length past the end is cut, a start past the end
  // gives an empty text, and negative values are errors.
  EXPECT_EQ(f("Milieu", {"abcdef", 0, 2}), "ab");
  EXPECT_EQ(f("Milieu", {"abcdef", 5, 9}), "ef");
  EXPECT_EQ(f("Milieu", {"abc", 7}), "");
  EXPECT_EQ(f("Middle", {Large(u"aébc"), 2, 2}), Large(u"éb"));
  EXPECT_EQ(f("Gauche", {"abc", -1}), Erreur(1100));
  EXPECT_EQ(f("Milieu", {"abc", -1}), Erreur(1101));
}

TEST_F(Textes, AreTrimmedAndFilled) {
  // Without a length the trailing spaces go, but the tab is no space and stops the trimming.
  // Droite does the same to the leading ones.
  EXPECT_EQ(f("Gauche", {"  a b \t "}), "  a b \t");
  EXPECT_EQ(f("Droite", {"  a "}), "a ");
  EXPECT_EQ(f("SansEspace", {"  a b  "}), "a b");
  EXPECT_EQ(f("SansEspace", {"   "}), "");
  EXPECT_EQ(f("SansCaractère", {Large(u"xyabxy"), "yx"}), Large(u"ab"));
  EXPECT_EQ(f("SansCaractère", {"xab", Large(u"x")}), "");
  // A text that is too long is cut. Of several fill characters the first alone is used, and the
  // result keeps the kind of the text, not that of the filler.
  EXPECT_EQ(f("Complète", {"abc", 2}), "ab");
  EXPECT_EQ(f("Complete", {"abc", 5, "*-"}), "abc**");
  EXPECT_EQ(f("Complète", {Large(u"a"), 3, "€"}), Large(u"a\u20AC\u20AC"));
  EXPECT_EQ(f("Complète", {"a", 2, Large(u"\u20AC")}), "a€");
  EXPECT_EQ(f("Répète", {"ab", 3}), "ababab");
  // Outer spaces go before the backslash is added. A slash at the end counts as complete, and an
  // empty text stays empty instead of becoming the root.
  EXPECT_EQ(f("ComplèteRep", {" C:\\dir "}), "C:\\dir\\");
  EXPECT_EQ(f("CompleteDir", {"C:/dir/"}), "C:/dir/");
  EXPECT_EQ(f("ComplèteRep", {""}), "");
  EXPECT_EQ(f("DécomplèteRep", {"C:\\dir\\"}), "C:\\dir");
}

TEST_F(Textes, LettersChange) {
  // Here é and ç become plain capitals while á is left as it is; in the other direction É stays.
  EXPECT_EQ(f("Majuscule", {"aéáç1"}), "AEáC1");
  EXPECT_EQ(f("Minuscule", {"AÉ1"}), "aÉ1");
  EXPECT_EQ(f("SansAccent", {"Élève à Nîmes"}), "Eleve a Nimes");
  EXPECT_EQ(f("SansAccent", {Large(u"Élève")}), Large(u"Eleve"));
  EXPECT_EQ(f("ChaîneFormate", {"a.b c", 2}), "abc");
  // Each bit is flipped: 0x01 becomes 0xFE and 0xF0 becomes 0x0F.
  EXPECT_EQ(f("Inverse", {"\x01\xF0"}), "\xFE\x0F");
  EXPECT_EQ(f("Caract", {233}), "é");
  EXPECT_EQ(f("Caract", {256}), Erreur(2701));
  EXPECT_EQ(f("CaractUnicode", {0x20AC}), Large(u"\u20AC"));
  EXPECT_EQ(f("Asc", {"é"}), 233);
  EXPECT_EQ(f("Asc", {""}), 0);
  EXPECT_EQ(f("ChaîneConstruit", {"%1 of %2: %%", 3, "x"}), "3 of x: %");
}

// The third argument is where the search starts, the fourth adds up options: 1 searches backwards,
// 2 wants whole words, 4 ignores case and accents. Thus 5 from position 10 in "Été, été, ÉTÉ"
// passes over the match at 11 and finds the one at 6. With option 2, "catalogue" and "cats" are
// skipped and the word at 20 is found.
TEST_F(Textes, AreFound) {
  const struct {
    std::vector<Valeur> arguments;
    int nPosition;
  } cases[] = {
      {{"the cat and the dog", "the"}, 1},       {{"the cat and the dog", "the", 2}, 13},
      {{"the cat and the dog", "the", 0, 1}, 13}, {{"the cat and the dog", "the", 12, 1}, 1},
      {{"catalogue of cats, cat", "cat", 0, 2}, 20}, {{"L'ÉTÉ", "ete", 0, 4}, 3},
      {{"abc", "x"}, 0},                          {{"abc", ""}, 0},
      {{Large(u"l'été"), "ETE", 0, 4}, 3},        {{Large(u"aéb"), "b"}, 3},
      {{"cat", "cat", 0, 3}, 1},                  {{"Été, été, ÉTÉ", "ete", 10, 5}, 6},
      {{"Été, été", "ete", 0, 5}, 6},             {{"Été, été", "ete", 2, 4}, 6},
      {{Large(u"Été, été"), "ETE", 5, 5}, 1},     {{"ab", "ABC", 0, 5}, 0}};
  for (const auto& test : cases) {
    EXPECT_EQ(f("Position", test.arguments), test.nPosition) << test.nPosition;
  }
  // Matches may overlap when they are counted: "aa" is in "aaaa" at 1, 2 and 3. Replacing goes on
  // behind each match, so the same text gives just two.
  EXPECT_EQ(f("PositionOccurrence", {"aaaa", "aa", 3}), 3);
  EXPECT_EQ(f("PositionOccurrence", {"aaaa", "aa", 2, 1}), 2);
  EXPECT_EQ(f("PositionOccurrence", {"aaaa", "aa", 4}), 0);
  EXPECT_EQ(f("ChaîneOccurrence", {"aaaa", "aa"}), 3);
  EXPECT_EQ(f("Remplace", {"aaaa", "aa", "b"}), "bb");
  // 6 is 2 + 4: "CAT" matches the word in small letters, but not the start of "catalogue".
  EXPECT_EQ(f("Remplace", {"a cat, a catalogue", "CAT", "dog", 6}), "a dog, a catalogue");
  EXPECT_EQ(f("Remplace", {"abc", "x", "y"}), "abc");
}

TEST_F(Textes, FieldsAreExtracted) {
  EXPECT_EQ(f("ExtraitChaîne", {"a\tb\t\tc", 2}), "b");
  // Two tabs in a row enclose an empty field, which is not the same as the missing field further
  // down.
  EXPECT_EQ(f("ExtraitChaîne", {"a\tb\t\tc", 3}), "");
  // The last argument counts the fields from the end.
  EXPECT_EQ(f("ExtraitChaîne", {"a;b;c", 1, ";", 1}), "c");
  EXPECT_EQ(f("ExtraitChaîne", {"abc", 1}), "abc");
  EXPECT_EQ(f("ExtraitChaîne", {"abc", 2}), kEOT);
  EXPECT_EQ(f("ExtraitChaîne", {"abc", 0}), kEOT);
}

/// One walk goes on from call to call, as long as the program names the same source.
TEST(TextesEnumeres, FieldsAreWalkedThrough) {
  Programme programme;
  programme.procedure("joins").parametre("first", 8).parametre("next", 8).locale("s", 19).locale("all", 19).code(
      [](Code& c) {
        constexpr int kExtract = 28;
        c.chaine("a;b;c").ecris("s");
        const auto extract = [&](const char* rank) {
          // The source is passed by reference, as the walk is tied to the variable and not to its
          // text. Each field is appended to "all", so the procedure's result shows the order of
          // the fields.
          c.vide().reference("s").lis(rank).chaine(";").fonction(0, kExtract, 1, 3).reference("all").op(12);
        };
        extract("first");
        // Three steps after the first call: two reach the remaining fields and the last runs past
        // the end, which adds the \x04.
        for (int i = 0; i < 3; ++i) extract("next");
        c.lis("all").renvoie();
      });
  EXPECT_EQ(programme.appelle("joins", {kFirst, kNext}), "abc\x04");
  EXPECT_EQ(programme.appelle("joins", {kLast, kPrevious}), "cba\x04");
  // A walk begun at the first field cannot be turned round.
  EXPECT_EQ(programme.appelle("joins", {kFirst, kPrevious}), Erreur(1115));
}

TEST_F(Textes, AreCompared) {
  constexpr int kSpaces = 1, kSymbols = 2, kCase = 0x10;
  EXPECT_EQ(f("ChaîneCompare", {"b", "a"}), 1);
  EXPECT_EQ(f("ChaîneCompare", {" Abc", "abc ", kSpaces | kCase}), 0);
  // The result is the length matched in the first text, skipped characters included: "a-b" is 3
  // long although "ab" has two letters. In the same way "b--c-" gives 5 below.
  EXPECT_EQ(f("ChaîneCommencePar", {"a-b-c", "ab", kSymbols}), 3);
  EXPECT_EQ(f("ChaîneCommencePar", {"abc", "b"}), 0);
  EXPECT_EQ(f("ChaîneCommencePar", {"   abc", "abc", kSpaces}), 6);
  EXPECT_EQ(f("ChaîneCommencePar", {"a-----c", "ab", kSymbols}), 0);
  EXPECT_EQ(f("ChaîneFinitPar", {"a-b--c-", "bc", kSymbols}), 5);
  EXPECT_EQ(f("ChaîneFinitPar", {"file.TXT", ".txt", kCase}), 4);
  EXPECT_EQ(f("TailleCommune", {"the cat", "the cow"}), 5);
  // TailleCommune has option values of its own, like those of Position: 2 stops at whole words,
  // leaving "the", 4 ignores case and accents, and 1 compares from the end, where ".txt" is
  // shared.
  EXPECT_EQ(f("TailleCommune", {"the cat", "the cow", 2}), 3);
  EXPECT_EQ(f("TailleCommune", {"Été 1", "ete 2", 4}), 4);
  EXPECT_EQ(f("TailleCommune", {"a.txt", "b.txt", 1}), 4);
}

TEST_F(Textes, ChangeTheirEncoding) {
  EXPECT_EQ(f("AnsiVersOem", {"é"}), "\x82");
  EXPECT_EQ(f("OemVersAnsi", {"\x82"}), "é");
  EXPECT_EQ(f("AnsiVersUnicode", {"é€"}), Large(u"é\u20AC"));
  // The number may be a code page, as 65001 for UTF-8, or a Windows character set, as 204 for
  // Russian, in which 0xE9 is U+0439.
  EXPECT_EQ(f("AnsiToUnicode", {"\xC3\xA9", 65001}), Large(u"é"));
  EXPECT_EQ(f("AnsiVersUnicode", {"\xE9", 204}), Large(u"\u0439"));
  // What the target set lacks becomes a question mark unless the caller names another replacement.
  EXPECT_EQ(f("UnicodeVersAnsi", {Large(u"é\u0439")}), "é?");
  EXPECT_EQ(f("UnicodeVersAnsi", {Large(u"\u0439"), 255, "-"}), "-");
  EXPECT_EQ(f("ChaîneVersUTF8", {"é"}), "\xC3\xA9");
  EXPECT_EQ(f("ChaîneVersUTF8", {"aÿ"}), "a\xC3\xBF");
  EXPECT_EQ(f("ChaîneVersUTF8", {Large(u"é")}), "\xC3\xA9");
  EXPECT_EQ(f("UTF8VersChaîne", {"\xC3\xA9"}), "é");
  const char16_t text[] = u"été";
  // The function gets a bare address as an integer, which fits 32 bits here; the array must live
  // through both calls. The second argument then chooses a narrow or a wide result.
  const Valeur address(15, int64_t{reinterpret_cast<int32_t>(text)});
  EXPECT_EQ(f("ChaîneRécupère", {address, 1}), "été");
  EXPECT_EQ(f("ChaîneRécupère", {address, 2}), Large(u"été"));
}

// A text that is an integer from end to end gives a 64-bit integer; anything left over or
// unreadable gives a real, as in "abc" and " 12 km".
TEST_F(Textes, NumbersAreRead) {
  EXPECT_EQ(f("Val", {"12"}), 12LL);
  EXPECT_EQ(f("Val", {"-12"}), -12LL);
  EXPECT_EQ(f("Val", {"1.5x"}), 1.5);
  EXPECT_EQ(f("Val", {"abc"}), 0.0);
  EXPECT_EQ(f("Val", {" 12 km"}), 12.0);
  EXPECT_EQ(f("Val", {"-1.5e2"}), -150.0);
  EXPECT_EQ(f("Val", {"9223372036854775807"}), 9223372036854775807LL);
  // One above the largest signed 64-bit integer, so the value changes its type.
  EXPECT_EQ(f("Val", {"9223372036854775808"}).type, 5);
  // Reading stops at the first character that is no digit of the base: "ff" is 255. In base 36,
  // "zz" is 35 * 36 + 35 = 1295.
  EXPECT_EQ(f("Val", {"ffg", "x"}), 255);
  EXPECT_EQ(f("Val", {"zz", 36}), 1295);
  EXPECT_EQ(f("Val", {"100000000", 16}), 4294967296LL);
}
