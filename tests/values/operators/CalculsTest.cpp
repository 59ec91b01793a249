/*
 * Runs the arithmetic, comparison and logical operators on raw type numbers and 12-byte contents,
 * and checks the type, text, code and marks that come back. Table rows go through check to
 * calculate, which builds both operands from text, finds the function by the operator's name and
 * turns the answer into text again. Tests that a row cannot express call the functions directly:
 * one operand, a left text that gives up its block, and pointers to objects. Another test holds
 * the type queries against what calculate really returns for the same pairs.
 */
#include "elements/ObjetNatif.h"
#include "foundation/strings/Chaine.h"
#include "kovalin/conversion.h"
#include "kovalin/operators.h"
#include "values/conversion/Data.h"

namespace {

/// The data of a value as the content of a cell has it.
struct alignas(4) Content {
  // Copies bytes alone, so whatever these bytes refer to still belongs to the Data, which has to
  // outlive the Content. In calculate both live until the end of the call.
  explicit Content(Data& data) { memcpy(bytes, data, sizeof bytes); }
  operator void*() { return bytes; }

  uint8_t bytes[12];
};

// Searched only after kComparisons has no entry, and with at(), so an operator found in neither
// map throws std::out_of_range instead of passing unnoticed.
const std::map<std::string, OperationArithmetique*> kArithmetic = {
    {"+", nAddition}, {"-", nSoustraction}, {"*", nMultiplication}, {"/", nDivision}, {"mod", nModulo},
};
// The logical operators are here because they share the comparison signature: the answer is one
// int32_t and there is no result type to fill in.
const std::map<std::string, OperationComparaison*> kComparisons = {
    {"=", nEgalite},       {">", nSuperieur},          {"<", nInferieur},
    {"<=>", nComparaison}, {"~=", nPresqueEgal},       {"~~", nSoupleEgal},
    {"[=", nCommencePar},  {"[~", nCommenceParSouple}, {"[~~", nCommenceParTresSouple},
    {"and", nETLogique},   {"or", nOULogique},
};

struct Result {
  uint16_t type;  // 0: none
  std::string text;
  int32_t code;
  uint32_t marks;

  // Compares all four members, so a row also fails when the value is right but the code or the
  // marks differ.
  bool operator==(const Result&) const = default;
  // GoogleTest prints through this when a row fails; without it the message would show raw bytes.
  friend std::ostream& operator<<(std::ostream& stream, const Result& r) {
    return stream << r.type << " \"" << r.text << "\", code " << r.code << ", marks " << r.marks;
  }
};

// Gets the result of one operation in a form that rows can state. Comparisons give type 1 and the
// number as text; arithmetic gives the type that the function chose, with its bytes read back
// through Data.
Result calculate(uint16_t left_type, std::string_view left_text, const std::string& operation,
                 uint16_t right_type, std::string_view right_text) {
  Data left(left_type, left_text), right(right_type, right_text);
  Content left_content(left), right_content(right);
  Result result = {0, "", 0, 0};
  const auto compare = kComparisons.find(operation);
  if (compare != kComparisons.end()) {
    // A value that no row expects. If the function leaves it alone, as a failing comparison must,
    // type stays 0 and text stays empty.
    int32_t answer = 77;
    result.code = compare->second(left_content, left_type, right_content, right_type, &answer, &result.marks);
    if (answer != 77) result.type = 1, result.text = std::to_string(answer);
  } else {
    // Zeroed, so the bytes that a shorter result does not write are still defined when all 12 are
    // copied below.
    alignas(4) uint8_t place[12] = {};
    result.code = kArithmetic.at(operation)(left_content, left_type, right_content, right_type, place,
                                            &result.type, &result.marks);
    Data data(result.type);
    memcpy(data, place, sizeof place);
    // Type 0 means no result: the text stays empty, whatever the function wrote to place.
    if (result.type) result.text = data.text();
  }
  // Both memcmp results are joined, so the sum is 0 only if neither operand changed. The functions
  // saw the copies, and the Data objects serve as the reference.
  EXPECT_EQ(memcmp(left, left_content, 12) | memcmp(right, right_content, 12), 0);
  return result;
}

// One row: left operand, operator, right operand, then the expected result. Code and marks are 0
// unless given, so {8, "7", "/", 8, "0", 0, "", 101} reads as no result with code 101, while a
// plain success stops after its text.
struct Case {
  uint16_t left;
  const char* left_text;
  const char* operation;
  uint16_t right;
  const char* right_text;
  uint16_t type;  // of the result; 0: none
  const char* text;
  int32_t code = 0;
  uint32_t marks = 0;
};

void check(std::initializer_list<Case> cases) {
  for (const Case& c : cases) {
    // The parentheses around Result keep the macro from taking the commas inside the braces as
    // separators of its arguments. EXPECT lets the remaining rows run after a failure.
    EXPECT_EQ(calculate(c.left, c.left_text, c.operation, c.right, c.right_text),
              (Result{c.type, c.text, c.code, c.marks}))
        << c.left << " \"" << c.left_text << "\" " << c.operation << " " << c.right << " \"" << c.right_text
        << "\"";
  }
}

}  // namespace

// Code 101 comes with a divisor of zero, also one that is zero only once cut: 1 mod 0.5 fails. The
// remainder keeps the sign of the left side, so -7 mod 2 is -1. Amounts of type 10 stop at
// 604462909807314587.353087, which is 2^79 - 1 millionths; adding 1 leaves that value with code 1.
// Type 13 keeps the low 128 bits instead: 10^40 less 29 times 2^128 is the number in the last row.
TEST(Calculations, Numbers) {
  check({
      // Integers take 8 bytes when 4 are not enough, and wrap.
      {8, "2147483647", "+", 8, "1", 9, "2147483648"},
      {9, "-5", "+", 6, "3", 8, "-2"},
      {8, "-2147483648", "-", 1, "1", 9, "-2147483649"},
      {4, "4294967295", "*", 3, "2", 9, "8589934590"},
      {9, "9223372036854775807", "+", 8, "1", 9, "-9223372036854775808"},
      {5, "18446744073709551615", "+", 8, "1", 8, "0", 1, 1},
      {8, "7", "/", 8, "2", 12, "3.5"},
      {8, "7", "/", 8, "0", 0, "", 101},
      {8, "0", "/", 8, "0", 0, "", 101},
      {12, "1e308", "/", 12, "1e-10", 0, "", 101},
      {12, "1e308", "*", 12, "10", 12, "inf"},
      {8, "-7", "mod", 8, "2", 8, "-1"},
      {12, "7.9", "mod", 8, "2", 8, "1"},
      {8, "7", "mod", 8, "0", 0, "", 101},
      {9, "-9223372036854775808", "mod", 8, "-1", 8, "0"},
      {8, "1", "+", 111, "0", 0, "", 106},

      {10, "123456789012.345678", "+", 8, "1", 10, "123456789013.345678"},
      {10, "0.1", "*", 12, "0.3", 10, "0.03"},
      {8, "1", "/", 10, "0.000003", 10, "333333.333333"},
      {10, "604462909807314587.353087", "+", 10, "1", 10, "604462909807314587.353087", 1, 0x100},
      {10, "604462909807314587.353087", "/", 10, "0.5", 0, "", 101},
      {10, "1", "/", 10, "0", 0, "", 101},

      {13, "0.1", "+", 12, "0.2", 13, "0.3"},
      {8, "1", "-", 13, "99999999999999999999999999999999999999", 13,
       "-99999999999999999999999999999999999998"},
      {13, "1.5", "*", 10, "1.5", 13, "2.2500000"},
      {13, "7.5", "/", 13, "2.5", 13, "3.0000000000000000000000000000000000000"},
      {13, "-7.5", "mod", 8, "2", 13, "-1"},
      {13, "1", "/", 8, "0", 0, "", 101},
      {13, "1", "mod", 13, "0.5", 0, "", 101},
      {13, "100000000000000000000", "*", 13, "100000000000000000000", 13,
       "131811359292784559562136384478721867776", 1},  // cut
  });
}

// The result type follows the wider side: 16 or 110 on either side of a text gives 16, and other
// texts give 19. Type 28 remains only when both sides are 28; with a text it becomes 19. Two dates
// do not add up but are joined as texts, and subtraction of texts has no operation, hence 106.
TEST(Calculations, TextsAndBuffers) {
  check({
      {8, "1", "+", 19, "a", 19, "1a"},
      {19, "", "+", 19, "", 19, ""},
      {19, "a", "+", 12, "1.5", 19, "a1.5"},
      {18, "a", "+", 17, "b", 19, "ab"},
      {24, "20240229", "+", 24, "20240301", 19, "2024022920240301"},
      {30, "memo", "+", 8, "1", 19, "memo1"},
      {16, "é", "+", 19, "à", 16, "éà"},
      {8, "1", "+", 110, "é", 16, "1é"},
      {28, "ab", "+", 28, "cd", 28, "abcd"},
      {28, "ab", "+", 19, "cd", 19, "abcd"},
      {19, "a", "-", 19, "b", 0, "", 106},
  });
}

// A day is 86400000, so 129600000 is a day and a half and moves a date by one day; type 26 uses
// the full amount. Times wrap at midnight: 235959999 plus 86400001 is a day and one step on,
// 000000000. Code 110 stands for dates that are invalid or leave the range, 111 for such times.
// Durations wrap when subtracted, as 10 less the smallest gives -9223372036854775798, but stop at
// the limit when multiplied.
TEST(Calculations, DatesAndDurations) {
  check({
      {24, "20240228", "+", 27, "129600000", 24, "20240229"},  // whole days count
      {27, "-129600000", "+", 24, "20240301", 24, "20240229"},
      {24, "20240301", "-", 27, "129600000", 24, "20240229"},
      {24, "99991231", "+", 27, "86400000", 0, "", 110},
      {24, "20241301", "+", 27, "0", 0, "", 110},
      {24, "", "+", 27, "86400000", 24, ""},
      {24, "20240301", "-", 24, "20240228", 27, "172800000"},
      {24, "20240301", "-", 24, "", 0, "", 110},

      {25, "235959999", "+", 27, "86400001", 25, "000000000"},
      {25, "1200", "-", 27, "-1", 25, "120000001"},
      {25, "240000000", "+", 27, "1", 0, "", 111},
      {25, "100000000", "-", 25, "110000000", 27, "-3600000"},

      {26, "20240228235959999", "+", 27, "1", 26, "20240229000000000"},
      {26, "20240301000000000", "-", 27, "1", 26, "20240229235959999"},
      {26, "99991231000000000", "+", 27, "86400000", 0, "", 110},
      {26, "20240301000000000", "-", 26, "20240228120000000", 27, "129600000"},

      {27, "10", "+", 8, "5", 27, "15"},
      {12, "1.9", "+", 27, "10", 27, "11", 0, 0},
      {27, "10", "-", 27, "-9223372036854775808", 27, "-9223372036854775798"},
      {27, "-3600001", "*", 12, "0.5", 27, "-1800000"},
      {8, "2", "*", 27, "5", 27, "10"},
      {27, "9223372036854775807", "*", 8, "-2", 27, "-9223372036854775808"},
      {27, "10", "/", 27, "4", 12, "2.5"},
      {27, "10", "/", 27, "0", 0, "", 101},
      {27, "-10", "/", 12, "4", 27, "-2"},
      {27, "10", "/", 12, "0", 0, "", 101},
  });
}

// The tolerance for reals holds for "=" and "<=>" but not for ">", so 1.0000005 is both equal to 1
// and greater. 16777217 is 2^24 + 1, which has no exact single-precision form, so it equals
// 16777216 of type 11. A number beside a text is compared as text: "10" comes before "9". "and"
// converts both sides before it decides, so 0 and a date fails with 104 although the left side
// would settle it.
TEST(Calculations, Comparisons) {
  check({
      {1, "2", "=", 1, "1", 1, "0"},
      {8, "-1", "<", 4, "1", 1, "1"},
      {9, "-9223372036854775808", "<=>", 8, "0", 1, "-1"},
      {10, "1.5", "<=>", 8, "1", 1, "1"},
      {10, "1.5", ">", 9, "700000000000000000", 1, "0", 1, 2},  // beyond all amounts
      {13, "0.10", "=", 8, "0", 1, "0"},
      {13, "1.0", "=", 10, "1", 1, "1"},
      {15, "1", "=", 12, "1", 0, "", 106},

      // Reals that differ by less than a millionth are equal, but not in order.
      {12, "1.0000005", "=", 12, "1", 1, "1"},
      {12, "1.0000005", ">", 12, "1", 1, "1"},
      {12, "1.0000005", "<=>", 12, "1", 1, "0"},
      {12, "1.000002", "<=>", 12, "1", 1, "1"},
      {11, "1.5", "=", 12, "1e39", 1, "0"},
      {12, "16777217", "=", 11, "16777216", 1, "1"},
      {12, "16777217", ">", 11, "16777216", 1, "1"},
      {12, "nan", "=", 12, "nan", 1, "0"},

      {19, "ab", "<", 19, "abc", 1, "1"},
      {19, "é", ">", 19, "z", 1, "1"},
      {19, "10", "<", 8, "9", 1, "1"},
      {16, "b", "<=>", 19, "a", 1, "1"},
      {28, "ab", "=", 19, "ab", 1, "1"},

      // A text equals a date or time that it begins.
      {19, "2020", "=", 26, "20200501100000000", 1, "1"},
      {19, "2021", ">", 26, "20200501100000000", 1, "1"},
      {26, "20200501100000000", ">", 16, "", 1, "1"},
      {24, "20200501", "=", 26, "20200501235900000", 1, "1"},
      {26, "20200501235900000", "<", 25, "235900001", 1, "1"},
      {26, "20200501000000000", "<=>", 26, "20200430235959999", 1, "1"},
      {24, "20200501", "=", 25, "10", 0, "", 106},
      {27, "5", ">", 12, "4.9", 1, "1"},

      {19, " École ", "~=", 19, "ecole", 1, "1"},
      {8, "12", "~=", 19, " 12", 1, "1"},
      {19, "L'école", "~~", 19, "lecole", 1, "1"},
      {28, "Ab", "~=", 28, "aB", 1, "1"},
      {16, "a", "~=", 16, "a", 0, "", 105},
      {8, "1", "~~", 8, "1", 0, "", 105},
      {19, "abc", "[=", 19, "", 1, "1"},
      {19, "abc", "[=", 19, "Ab", 1, "0"},
      {16, "abc", "[=", 19, "ab", 1, "1"},
      {19, "École", "[~", 19, "eco", 1, "1"},
      {16, " École", "[~", 19, "eco", 1, "1"},
      {16, "L'École", "[~~", 16, "leco", 1, "1"},
      {16, "abc", "[~~", 16, "b", 1, "0"},
      {28, "abc", "[~", 28, "AB", 1, "0"},  // buffers as a whole

      {8, "2", "and", 19, "1", 1, "1"},
      {8, "0", "and", 24, "20240101", 0, "", 104, 2},
      {8, "0", "or", 12, "0.5", 1, "1"},
      {1, "0", "or", 19, "x", 1, "0"},
  });
}

// Negation widens only when the type asks for it: 4294967295 of type 4 becomes type 9, while the
// smallest value of type 8 wraps to itself. Types 1 and 19 have no opposite and give 105, yet the
// logical inverse exists for every row; the text "x" counts as false, so its inverse is 1.
TEST(Calculations, OneOperand) {
  static const struct {
    uint16_t source;
    const char* text;
    uint16_t type;
    const char* opposite;
    int32_t code;
    const char* inverse;
  } cases[] = {
      {2, "200", 8, "-200", 0, "0"},
      {8, "-2147483648", 8, "-2147483648", 0, "0"},
      {4, "4294967295", 9, "-4294967295", 0, "0"},
      {11, "1.5", 12, "-1.5", 0, "0"},
      {10, "-1.5", 10, "1.5", 0, "0"},
      {13, "-0.5", 13, "0.5", 0, "0"},
      {1, "0", 0, "", 105, "1"},
      {19, "x", 0, "", 105, "1"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.source << " " << c.text);
    Data operand(c.source, c.text);
    uint16_t type = 0;
    alignas(4) uint8_t place[12] = {};
    EXPECT_EQ(nNegation(operand, c.source, place, &type, nullptr), c.code);
    // An assertion, because the bytes are next read as this type; with another type they would be
    // misread.
    ASSERT_EQ(type, c.type);
    Data result(type);
    memcpy(result, place, sizeof place);
    EXPECT_EQ(type ? result.text() : "", c.opposite);
    int32_t inverse = 77;
    // Gets the same operand that negation was given, so it also depends on negation having left it
    // unchanged.
    EXPECT_EQ(nNONLogique(operand, c.source, &inverse, nullptr), 0);
    EXPECT_EQ(std::to_string(inverse), c.inverse);
  }
}

/// What the queries tell of two types is what the operators do with them.
TEST(Calculations, QueriesKeepTheirWord) {
  // Joins the operator name that calculate expects with the query that foretells its result type.
  const std::pair<const char*, uint16_t (*)(uint16_t, uint16_t)> queries[] = {
      {"+", wAjoute}, {"-", wSoustrait}, {"*", wMultiplie}, {"/", wDivise}, {"mod", wModulo}};
  // With the loop below this makes 26 types, so 676 ordered pairs, each with five operations and
  // one comparison. 20 to 23 are left out; type 35 is asked about separately at the end.
  std::vector<int> types = {110, 30, 28};
  for (int type = 1; type < 28; ++type) {
    if (type < 20 || type > 23) types.push_back(type);
  }
  // Each type gets a text that is valid for it and not zero, so a failure comes from the pair of
  // types and not from a bad date or a zero divisor.
  const auto text = [](int type) {
    return type == 24 || type == 26 ? "20240229" : type == 25 ? "120000000" : "1";
  };
  for (const int left : types) {
    for (const int right : types) {
      SCOPED_TRACE(testing::Message() << left << ", " << right);
      for (const auto& [operation, query] : queries) {
        const Result result = calculate(left, text(left), operation, right, text(right));
        const uint16_t type = query(left, right);
        // Must hold both ways: a query gives 0 exactly when the operator answers 106.
        EXPECT_EQ(result.code == 106, type == 0) << operation;
        EXPECT_NE(result.code, 105) << operation;
        // The query can only name the widest type. It says 9 for a sum of integers, but 1 + 1 fits
        // in 4 bytes and comes back as 8. In the same way 50 comes back as 19.
        const uint16_t given = type == 9 ? 8 : type == 50 ? 19 : type;
        // Codes under 100 still carry a result, such as 1 after a wrap; from 100 on the type has
        // to be 0.
        EXPECT_EQ(result.type, result.code < 100 ? given : 0) << operation;
      }
      const int32_t code = calculate(left, text(left), "=", right, text(right)).code;
      EXPECT_EQ(code == 106, bCanCompare(left, right) == 0);
    }
  }
  // Type 35 is not in the list above, so its sums are asked for here. The other queries are each
  // tried on both sides of a limit, such as 15 and 16 for bIsBoolean.
  EXPECT_EQ(wAjoute(35, 19), 50);
  EXPECT_EQ(wAjoute(35, 111), 0);
  EXPECT_EQ(bIsBoolean(16), 0);
  EXPECT_EQ(bIsBoolean(15), 1);
  EXPECT_EQ(bNegatif(15), 0);
  EXPECT_EQ(bNegatif(14), 1);
  EXPECT_EQ(bIsString(25), 1);
  EXPECT_EQ(bIsString(26), 0);
}

/// A text that is given up keeps its block and grows in place.
TEST(Calculations, AdditionMayUseItsLeftOperand) {
  CXChaine left;
  ASSERT_EQ(left.nSetBuffer("abc", 3), 0);
  // Leaves room for "def", so that the sum needs no new block and the comparison of addresses
  // below means something.
  ASSERT_EQ(left.nReserve(100), 0);
  const void* const block = left.pBloc();
  const CXChaine right("def");
  uint16_t type;
  CXChaine result;
  // The 1 before the last argument gives up the left operand.
  EXPECT_EQ(nAdditionEx(&left, 19, &right, 19, &result, &type, 1, nullptr), 0);
  EXPECT_EQ(result.pBloc(), block);
  EXPECT_EQ(result.Vue(), "abcdef");
  // The block has moved to the result; if left kept it too, both would own it.
  EXPECT_EQ(left.pBloc(), nullptr);

  // A second holder of the same text. The next sum may again use up its left operand, but must not
  // write "def" into what shared still reads.
  const CXChaine shared = result;
  CXChaine longer;
  EXPECT_EQ(nAdditionEx(&result, 19, &right, 28, &longer, &type, 1, nullptr), 0);
  EXPECT_EQ(longer.Vue(), "abcdefdef");
  EXPECT_EQ(shared.Vue(), "abcdef");
}

namespace {

struct Object final : IObjetDynamique {
  // The objects live in an array on the stack, so nothing is counted or deleted.
  int32_t AddRef() override { return 1; }
  int32_t Release() override { return 1; }
  IObjetDynamique* piGetObjetPrincipal() override { return this; }
  IObjetNatif* piGetObjetNatif() override { return nullptr; }
  int32_t bEstMemeObjet(IObjetDynamique* other) override { return other == this; }
};

}  // namespace

TEST(Calculations, ObjectsAreOnlyEqual) {
  Object objects[2];
  IObjetDynamique* const a = &objects[0];
  IObjetDynamique* const b = &objects[1];
  IObjetDynamique* const none = nullptr;
  // Folds code and answer into one number. This is unambiguous because the codes expected here are
  // 106 and the answers 0 or 1.
  const auto compare = [](OperationComparaison* operation, IObjetDynamique* x, IObjetDynamique* y) {
    int32_t answer = 77;
    // An operand is the address of the cell that holds the pointer, not the pointer itself.
    const int32_t code = operation(&x, 108, &y, 108, &answer, nullptr);
    return code ? code : answer;
  };
  EXPECT_EQ(compare(nEgalite, a, a), 1);
  EXPECT_EQ(compare(nEgalite, a, b), 0);
  // Two null objects are not equal here, although an object equals itself. Ordering fails with 106
  // even for one object with itself.
  EXPECT_EQ(compare(nEgalite, none, none), 0);
  EXPECT_EQ(compare(nSuperieur, a, b), 106);
  EXPECT_EQ(compare(nComparaison, a, a), 106);
}
