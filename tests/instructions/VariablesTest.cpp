/*
 * Runs short pieces of code on locals, references, the stack, constants and jumps, and compares
 * what they return or the error they end in. Tables of cases go through verifie(), which adds the
 * return and hands the code to execute() with its fresh locals, in both instruction sets unless a
 * case is marked as new. Tests that need parameters, globals, a buffer or raw bytes build their
 * own Programme.
 */
#include "instructions/Essai.h"

namespace {

using Ecrit = std::function<void(Code&)>;
// nouveau limits the case to version 500, for instructions that the older set is not asked to run.
struct Cas {
  const char* nom;
  Ecrit code;
  Valeur resultat;
  bool nouveau = false;
};
// The return takes the top cell, so each piece of code must leave its result there. Several error
// cases push a value after the failing instruction: if that instruction passed, the value would
// come back in place of the error.
void verifie(std::initializer_list<Cas> cas) {
  for (const Cas& c : cas) {
    const Ecrit code = [&](Code& ecrit) {
      c.code(ecrit);
      ecrit.renvoie();
    };
    EXPECT_EQ(execute(code, c.nouveau), c.resultat) << c.nom;
  }
}
// Builds the 10 bytes of a currency: 8 of the number of millionths, lowest byte first as in
// memory, then 2 that extend the sign. -7 is -7000000 followed by two bytes of 0xFF.
Valeur monnaie(int64_t millioniemes) {
  std::string octets(reinterpret_cast<const char*>(&millioniemes), 8);
  return {10, octets.append(2, millioniemes < 0 ? '\xFF' : 0)};
}

// 162, 213, 214 and 215 read a local as integer, real, currency and string, converting if need be:
// "12" in s is read as 12. execute() declares six locals, numbered 0 to 5, so 6 is the first
// number that must fail.
TEST(Locals, AreReadAndWritten) {
  verifie({
      {"same type", [](Code& c) { c.entier(7).ecris("i").lis("i"); }, 7},
      {"converted", [](Code& c) { c.chaine("12").ecris("i").op(162).variable("i"); }, 12},
      {"real", [](Code& c) { c.entier(7).ecris("r").op(213).variable("r"); }, 7.0},
      {"string", [](Code& c) { c.entier(7).ecris("s").op(215).variable("s"); }, "7"},
      {"currency", [](Code& c) { c.entier(-7).ecris("m").op(214).variable("m"); }, monnaie(-7000000)},
      {"read as another type", [](Code& c) { c.chaine("12").ecris("s").op(162).variable("s"); }, 12},
      {"copied", [](Code& c) { c.entier(7).ecris("i").op(154).variable("i").variable("s").lis("s"); }, "7"},
      {"refused", [](Code& c) { c.vide().ecris("i").lis("i"); }, Erreur(1021)},
      {"no such local", [](Code& c) { c.op(157).u16(6); }, Erreur(1004)},
      {"nor to write", [](Code& c) { c.entier(1).op(158).u16(99).entier(1); }, Erreur(1004)},
  });
}

// Steps in place keep the type of the variable, so INT32_MAX wraps to INT32_MIN where the operator
// 134 would widen. 159 steps up and 160 down: two up and one down leave 1.
TEST(Locals, StepInPlace) {
  verifie({
      {"integer wraps", [](Code& c) { c.entier(INT32_MAX).ecris("i").op(216).variable("i").lis("i"); },
       INT32_MIN},
      {"down", [](Code& c) { c.op(219).variable("i").lis("i"); }, -1},
      {"element",
       [](Code& c) { c.op(159).variable("i").op(159).variable("i").op(160).variable("i").lis("i"); }, 1},
      {"real", [](Code& c) { c.op(217).variable("r").op(217).variable("r").op(220).variable("r").lis("r"); },
       1.0},
      {"currency up", [](Code& c) { c.op(218).variable("m").lis("m"); }, monnaie(1000000)},
      {"currency down", [](Code& c) { c.op(221).variable("m").lis("m"); }, monnaie(-1000000)},
  });
}

/// An integer local, one more integer and their operator, as in `i < n` and `i + 1`.
TEST(Locals, AreOperandsTogether) {
  // One row for each opcode from 190 to 195, one column for i = -1, 0 and 1 against 0. A 1 means
  // that the comparison holds and the jump is not taken; 191, for i < 0, has it for -1 alone.
  const bool attendus[6][3] = {{1, 0, 1}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 1, 1}, {0, 0, 1}};
  for (int op = 190; op <= 195; ++op) {
    for (int i = -1; i <= 1; ++i) {
      for (const bool constante : {false, true}) {
        const Valeur vrai = execute([&](Code& c) {
          c.entier(i).ecris("i").op(162).variable("i");
          // j is never written and still 0, so the local and the constant must give the same
          // results.
          constante ? c.entier(0) : c.op(162).variable("j");
          c.op(op).vers("faux").entier(1).renvoie().ici("faux").entier(0).renvoie();
        });
        EXPECT_EQ(vrai, int{attendus[op - 190][i + 1]}) << op << " " << i;
      }
    }
  }
  const auto calcule = [](int i, int op, int n) {
    return execute([=](Code& c) { c.entier(i).ecris("i").op(162).variable("i").entier(n).op(op).renvoie(); });
  };
  EXPECT_EQ(calcule(7, 134, 2), 9);
  EXPECT_EQ(calcule(7, 135, 9), -2);
  EXPECT_EQ(calcule(INT32_MAX, 134, 1), 2147483648LL);
  EXPECT_EQ(calcule(INT32_MIN, 135, 1), -2147483649LL);
  EXPECT_EQ(calcule(7, 136, 2), 14);
  // Adds 1 to i, which is still 0, and stores the sum in the named local; in s it becomes the text
  // "1".
  const auto range = [](const char* cible) {
    return execute(
        [=](Code& c) { c.op(162).variable("i").entier(1).op(134).ecris(cible).lis(cible).renvoie(); });
  };
  EXPECT_EQ(range("i"), 1);
  EXPECT_EQ(range("s"), "1");
}

// The value is pushed before the reference it goes to. 12 adds and 13 subtracts, so 7 and then 2
// leave 5 in i. 40 and 41 convert the text to an integer or a real before adding, and 41 refuses
// an integer variable with 1014.
TEST(Elements, AreChangedThroughReferences) {
  verifie({
      {"read", [](Code& c) { c.entier(7).ecris("i").reference("i").op(36); }, 7},
      {"stored", [](Code& c) { c.entier(7).reference("s").op(37).lis("s"); }, "7"},
      {"added", [](Code& c) { c.entier(7).reference("i").op(12).entier(2).reference("i").op(13).lis("i"); },
       5},
      {"text added",
       [](Code& c) { c.chaine("x").reference("s").op(12).chaine("y").reference("s").op(12).lis("s"); }, "xy"},
      {"stepped",
       [](Code& c) { c.reference("i").op(38).reference("i").op(38).reference("i").op(39).lis("i"); }, 1},
      {"integer added", [](Code& c) { c.chaine("7").reference("r").op(40).lis("r"); }, 7.0},
      {"real added", [](Code& c) { c.chaine("0.5").reference("r").op(41).lis("r"); }, 0.5},
      {"real into an integer", [](Code& c) { c.entier(1).reference("i").op(41).lis("i"); }, Erreur(1014)},
      {"exchanged",
       [](Code& c) {
         // Each variable keeps its own type and takes the other's value converted: s becomes "7"
         // and i becomes 8, which joined give "78".
         c.entier(7)
             .ecris("i")
             .chaine("8")
             .ecris("s")
             .reference("i")
             .reference("s")
             .op(249)
             .lis("s")
             .lis("i")
             .op(45);
       },
       "78"},
      {"no object to free", [](Code& c) { c.entier(7).op(63).entier(1); }, Erreur(1041)},
      {"no property", [](Code& c) { c.entier(7).op(33).u16(1); }, Erreur(1056)},
      {"no reference", [](Code& c) { c.entier(7).entier(8).op(37).entier(1); }, Erreur(1004)},
  });
}

/// An integer takes no buffer; the buffer has taken the integer by then.
TEST(Elements, AFailedExchangeChangesNothing) {
  Programme p;
  // The exchange goes to "handler", which returns b; it must be empty again. The 0 would come back
  // only if the exchange did not fail.
  p.procedure("f").locale("n", 8).locale("b", 28).code([](Code& c) {
    c.entier(7).ecris("n").op(30).u8(0).position("handler").reference("n").reference("b").op(249);
    c.entier(0).renvoie().ici("handler").op(30).u8(4).op(30).u8(5).lis("b").renvoie();
  });
  EXPECT_EQ(p.appelle("f"), Valeur(28, ""));
}

/// The code names the property by a number for each family of elements; all of them are read.
TEST(Elements, ChooseTheirProperty) {
  constexpr int kRubriques = 1, kVariables = 2;
  // After 74 come the number of entries and 6 bytes for each. The instruction must step over all
  // of them, even when an early one fits, or the remaining bytes would run as code. The property
  // itself is popped; the 1 shows that the code went on at the right place.
  const auto choisit = [](std::initializer_list<std::pair<int, int>> entrees) {
    return execute([&](Code& c) {
      c.reference("i").op(74).u8(entrees.size());
      for (const auto& [famille, propriete] : entrees) c.u16(famille).u16(propriete).u16(0);
      c.op(70).entier(1).renvoie();
    });
  };
  EXPECT_EQ(choisit({{kRubriques, 5}, {kVariables, 25}, {kVariables, 0}, {kVariables, 1}}), 1);
  // i is a variable and the only entry is for the other family, so no property can be chosen.
  EXPECT_EQ(choisit({{kRubriques, 5}}), Erreur(1056));
}

// 246 copies the cell that lies as many places below the top as its operand says: with 1, "x" and
// "y" become x, y, x, and two joins give "xyx". 98 converts the top cell, while 82 converts the
// one below it.
TEST(Stack, CellsMoveAndConvert) {
  verifie({
      {"popped", [](Code& c) { c.entier(1).chaine("x").op(70); }, 1},
      {"duplicated", [](Code& c) { c.chaine("x").chaine("y").op(246).u8(1).op(45).op(45); }, "xyx"},
      {"not that deep", [](Code& c) { c.op(246).u8(200); }, Erreur(1004)},
      {"converted", [](Code& c) { c.entier(1).op(98).u16(19); }, "1", true},
      {"converted below", [](Code& c) { c.entier(1).entier(2).op(82).u16(12).op(70); }, 1.0},
      {"a variant takes all", [](Code& c) { c.entier(1).op(98).u16(31); }, 1, true},
      {"not possible", [](Code& c) { c.chaine("x").op(98).u16(37); }, Erreur(1021), true},
  });
}

// 9 carries a type and its plain bytes, 114 a whole cell, 75 a form chosen by type. The numeric
// has 1250 with 2 decimals and so reads 12.5. Raw bytes cannot stand for a string or an object,
// and a length that exceeds the code is refused.
TEST(Constants, LieInTheCode) {
  verifie({
      {"text", [](Code& c) { c.chaine("Été"); }, "Été"},
      {"native", [](Code& c) { c.op(9).u16(3).u16(65535); }, 65535},
      {"native, null", [](Code& c) { c.op(9).u16(0x108).u32(5); }, kNul},
      {"character", [](Code& c) { c.op(9).u16(17).u8('a').ecris("s").lis("s"); }, "a"},
      {"cell", [](Code& c) { c.op(114).reel(1.5).u32(0).u16(12).u32(0xDEAD).u16(0xBEEF); }, 1.5},
      {"raw", [](Code& c) { c.op(75).u16(8).u16(1).u32(5).u32(0).u16(0); }, 5},
      {"buffer",
       [](Code& c) {
         // The explicit length 3 keeps the zero byte and what follows it; a plain literal would
         // end at "a".
         c.op(75).u16(28).u16(0).u32(3).octets({"a\0b", 3});
       },
       Valeur(28, std::string("a\0b", 3))},
      {"empty buffer", [](Code& c) { c.op(75).u16(28).u16(0).u32(0); }, Valeur(28, "")},
      {"marker", [](Code& c) { c.op(75).u16(51).u16(0); }, "\xFF"},
      {"zero byte", [](Code& c) { c.op(75).u16(52).u16(0); }, Valeur(19, std::string(1, 0))},
      {"numeric", [](Code& c) { c.op(75).u16(13).u16(0).u8(5).u8(2).u64(1250).u64(0).op(98).u16(12); }, 12.5,
       true},
      {"unknown type", [](Code& c) { c.op(75).u16(12).u16(0); }, Erreur(1050)},
      {"unknown form", [](Code& c) { c.op(75).u16(8).u16(2); }, Erreur(1050)},
      {"bytes are no text", [](Code& c) { c.op(9).u16(19).u32(0x12345678); }, Erreur(1004)},
      {"nor an object", [](Code& c) { c.op(114).u64(0x12345678).u32(0).u16(111).u32(0).u16(0); },
       Erreur(1004)},
      {"buffer beyond the code", [](Code& c) { c.op(75).u16(28).u16(0).u32(1 << 30).octets("abc"); },
       Erreur(1004)},
  });
}

// Distances count from the end of the operand, so 0 goes on with the next instruction. The jump
// takes 5 bytes, which makes -5 its own start and -6 the byte before the code.
TEST(Jumps, StayInTheCode) {
  verifie({
      {"back and forth",
       [](Code& c) { c.saute("b").ici("a").entier(1).saute("c").ici("b").saute("a").ici("c"); }, 1},
      {"over nothing", [](Code& c) { c.op(20).u32(0).entier(1); }, 1},
      {"beyond", [](Code& c) { c.op(20).u32(1000); }, Erreur(1004)},
      {"before", [](Code& c) { c.op(20).u32(-6); }, Erreur(1004)},
      {"far before", [](Code& c) { c.entier(0).op(21).u32(INT32_MIN); }, Erreur(1004)},
      {"by variant", [](Code& c) { c.op(131).u8(2).vers("a").entier(1).ici("a").entier(2); }, 2, true},
      {"unknown variant", [](Code& c) { c.op(131).u8(4).vers("a").ici("a").entier(2); }, Erreur(1050), true},
  });
  // What stands behind the code refuses to run.
  EXPECT_EQ(execute([](Code& c) { c.op(163).u8(1); }).type, Erreur(0).type);
}

// 100 leaves a local that has its value alone, so i is still 5, while 84 sets it anew to 0.
// Numbers of variables that do not exist end in 1004, an unknown kind in 1050.
TEST(Variables, AreInitialisedOnDemand) {
  verifie({
      {"locals have their values", [](Code& c) { c.entier(5).ecris("i").op(100).variable("i").lis("i"); }, 5},
      {"again", [](Code& c) { c.op(84).u8(1).variable("i").lis("i"); }, 0, true},
      {"no such local", [](Code& c) { c.op(100).u16(99).entier(1); }, Erreur(1004)},
      {"no such global", [](Code& c) { c.op(99).u16(9).entier(1); }, Erreur(1004)},
      {"nor to read", [](Code& c) { c.op(29).u16(9).op(36); }, Erreur(1004)},
      {"no such window variable", [](Code& c) { c.op(26).u16(9).op(36); }, Erreur(1004)},
      {"unknown kind", [](Code& c) { c.op(84).u8(4); }, Erreur(1050), true},
      {"eleven dimensions", [](Code& c) { c.op(104).variable("i").u8(11); }, Erreur(1004)},
  });
}

/// A global of the machine keeps its value from call to call.
TEST(Variables, GlobalsOutliveTheirCode) {
  Programme p;
  // 99 runs in every call but must initialise g only in the first: were g reset each time, the
  // second call would return 1 again and not 2.
  p.procedure("f").cle(1, 0x10001).secondaire("g", 8).code([](Code& c) {
    c.op(99).u16(0).op(29).u16(0).op(38).op(29).u16(0).op(36).renvoie();
  });
  EXPECT_EQ(p.appelle("f"), 1);
  EXPECT_EQ(p.appelle("f"), 2);
}

TEST(Variables, OptionalParametersSkipTheirDefaults) {
  Programme p;
  // 4 jumps when the argument was passed. With 1 alone, b gets its default and the sum is 1 + 10 =
  // 11; with 1 and 2 it is 3.
  p.procedure("f").parametre("a", 8).optionnel("b", 8).code(
      [](Code& c) { c.op(4).vers("b").entier(10).ecris("b").ici("b").lis("a").lis("b").op(134).renvoie(); });
  EXPECT_EQ(p.appelle("f", {1}), 11);
  EXPECT_EQ(p.appelle("f", {1, 2}), 3);
}

/// What the engine does not know, or what the end of the code cuts.
TEST(Instructions, FailVisibly) {
  // Writes each number as one byte of code, operands included, and returns only the type of the
  // result.
  const auto erreur = [](int version, std::initializer_list<int> octets) {
    Programme p(version);
    p.procedure("f").code([&](Code& c) {
      for (const int n : octets) c.op(n);
    });
    return p.appelle("f").type;
  };
  for (const int version : {102, 103, 300, 500}) {
    EXPECT_EQ(erreur(version, {2}), -1);
    EXPECT_EQ(erreur(version, {}), -1);
    EXPECT_EQ(erreur(version, {163, 1}), -1);
    // A buffer constant whose 4-byte length is cut: after the type and the form only two bytes are
    // left.
    EXPECT_EQ(erreur(version, {75, 28, 0, 0, 0, 255, 255}), -1);
  }
}

}  // namespace
