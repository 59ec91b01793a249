/*
 * Checks, for six operator matrices, into which types the left and right operands are converted,
 * over every pair of type numbers from 0 to 255. The expected answers are strings: a row covers a
 * group of left types, and each character is the answer for the right type at the same place in
 * kTypes. The test spreads the rows into a map, looks up each pair and translates its letter
 * through kPairs. Pairs that no row names must have no operation.
 */
#include "values/operators/Matrices.h"

#include "kovalin/operators.h"

namespace {

// The order fixes the meaning of every string below, and it is not numeric: 14 and 15 come before
// 10. There are 28 types, so each string needs 28 characters; a new type needs one more in all of
// them, at the same place.
constexpr uint8_t kTypes[] = {1,  2,  3,  4,  5,   6,  7,  8,  9,  14, 15, 10, 11,  12,
                              13, 17, 18, 19, 110, 16, 24, 25, 26, 27, 28, 30, 108, 111};

struct Pair {
  char letter;
  uint8_t left, right;  // what the operands become
};
// Every letter used in the rows needs an entry, because the search result is used without a check.
// The entry '.' must stay as well, since unlisted pairs look it up. Case matters: 'F' turns the
// operands into 11 and 12, 'D' into 12 and 11.
constexpr Pair kPairs[] = {
    {'b', 1, 1},     {'i', 8, 8},   {'l', 9, 9},   {'m', 10, 10}, {'f', 11, 11}, {'F', 11, 12},
    {'d', 12, 12},   {'D', 12, 11}, {'n', 13, 13}, {'s', 19, 19}, {'w', 16, 16}, {'x', 28, 28},
    {'h', 25, 25},   {'a', 26, 26}, {'t', 27, 27}, {'1', 24, 27}, {'2', 25, 27}, {'3', 26, 27},
    {'4', 27, 24},   {'5', 27, 25}, {'6', 27, 26}, {'7', 12, 27}, {'8', 27, 12}, {'A', 19, 26},
    {'B', 26, 19},   {'C', 24, 26}, {'H', 26, 24}, {'E', 25, 26}, {'G', 26, 25}, {'o', 108, 108},
    {'O', 111, 111}, {'.', 0, 0},
};

/// For the types on the left, what each type on the right gives, in the order above.
struct Row {
  // Left types with the same answers share one string. For example, in the addition row for 27 the
  // character at index 20 is '4'; kTypes[20] is 24, so the operands become 27 and 24.
  std::vector<int> left;
  const char* pairs;
};
// Holds references, so the test asks the operators' own tables and not copies.
const struct {
  const SMatrice& matrix;
  std::vector<Row> rows;
} kMatrices[] = {
    {gstAddition,
     {
         {{1}, "llllllllll.....ssswwss...s.."},
         {{2, 3, 6, 7}, "llllllllll.mddnssswwss..xs.."},
         {{4, 5, 8, 9, 14}, "llllllllll.mddnssswwss.txs.."},
         {{15}, "...............ssswwsss.xs.."},
         {{10}, "mmmmmmmmmm.mddnssswwss..xs.."},
         {{11, 12}, "dddddddddd.dddnssswwss.txs.."},
         {{13}, "nnnnnnnnnn.nnnnssswwss..xs.."},
         {{17}, "sssssssssssssssssswwss..ss.."},
         {{18, 19}, "sssssssssssssssssswwssssss.."},
         {{110, 16}, "wwwwwwwwwwwwwwwwwwwwwwwwxw.."},
         {{24}, "sssssssssssssssssswwss.1xs.."},
         {{25}, "sssssssssssssssssswwss.2xs.."},
         {{26}, "sssssssssssssssssswwsss3xs.."},
         {{27}, "...tt..ttt..tt.sssww456tx..."},
         {{28}, "xxxxxxxxxxxxxxxsssxxxxxxxs.."},
         {{30}, "sssssssssssssssssswwss..s..."},
     }},
    {gstSoustraction,
     {
         {{2, 3, 4, 5, 6, 7, 8, 9, 14}, "llllllllll.mddn............."},
         {{10}, "mmmmmmmmmm.mddn............."},
         {{11, 12}, "dddddddddd.dddn............."},
         {{13}, "nnnnnnnnnn.nnnn............."},
         {{24}, "....................a..1...."},
         {{25}, ".....................h.2...."},
         {{26}, "......................a3...."},
         {{27}, ".......................t...."},
     }},
    {gstMultiplication,
     {
         {{1}, "llllllllll.mddn............."},
         {{2, 3, 4, 5, 6, 7, 8, 9, 14}, "llllllllll.mddn........7...."},
         {{10}, "mmmmmmmmmm.mmmn........7...."},
         {{11, 12}, "dddddddddd.mddn........7...."},
         {{13}, "nnnnnnnnnn.nnnn........7...."},
         {{27}, ".888888888.8888............."},
     }},
    {gstDivision,
     {
         {{2, 3, 4, 5, 6, 7, 8, 9, 14, 11, 12}, "dddddddddd.mddn............."},
         {{10}, "mmmmmmmmmm.mmmn............."},
         {{13}, "nnnnnnnnnn.nnnn............."},
         {{27}, ".888888888.8888........t...."},
     }},
    {gstModulo,
     {
         {{2, 3, 4, 5, 6, 7, 8, 9, 14, 10, 11, 12}, ".lllllllll.llln............."},
         {{13}, ".nnnnnnnnn.nnnn............."},
     }},
    {gstComparaison,
     {
         {{1}, "biilliiill.mddnsssww....x..."},   {{2, 3, 6, 7}, "liilliiill.mfdnsssww....x..."},
         {{4}, "llllllllll.mfdnsssww...tx..."},   {{5, 9, 14}, "llllllllllldfdnsssww...tx..."},
         {{8}, "liilliiillimfdnsssww...tx..."},   {{15}, "....l..lll..............x..."},
         {{10}, "mmmmdmmmmd.mfdnsssww....x..."},  {{11}, "ffffffffff.ffFnsssww...tx..."},
         {{12}, "dddddddddd.dDdnsssww...tx..."},  {{13}, "nnnnnnnnnn.nnnnsssww....x..."},
         {{17}, "ssssssssss.sssssssww....x..."},  {{18}, "ssssssssss.ssssssswwssAsx..."},
         {{19}, "ssssssssss.ssssssswwssAsxs.."},  {{110, 16}, "wwwwwwwwww.wwwwwwwwwwwAwxw.."},
         {{24}, "................sswws.C.x..."},  {{25}, "................ssww.sE.x..."},
         {{26}, "................BBBBHGa.x..."},  {{27}, "...tt..ttt..tt..ssww...tx..."},
         {{28}, "xxxxxxxxxxxxxxxxxxxxxxxxxx.."},  {{30}, "................ssww....xs.."},
         {{108}, "..........................o."}, {{111}, "...........................O"},
     }},
};

}  // namespace

TEST(Matrices, TypesOfOperands) {
  for (const auto& [matrix, rows] : kMatrices) {
    // Keyed by left and right type. Order matters, as a matrix need not be symmetric: a comparison
    // of 24 with 26 gives 'C', and 26 with 24 gives 'H'.
    std::map<std::pair<int, int>, char> expected;
    for (const Row& row : rows) {
      for (const int left : row.left) {
        for (size_t i = 0; i < std::size(kTypes); ++i) expected[{left, kTypes[i]}] = row.pairs[i];
      }
    }
    // Types 20 to 23 and 35 behave as 19 on both sides, so 35 with 24 is looked up as 19 with 24.
    // Other types are looked up under their own number.
    const auto column = [](int type) { return (type >= 20 && type <= 23) || type == 35 ? 19 : type; };
    // Goes through all 65536 pairs of each matrix, so an entry for a type that no row mentions is
    // found too.
    for (int left = 0; left < 256; ++left) {
      for (int right = 0; right < 256; ++right) {
        const auto found = expected.find({column(left), column(right)});
        // A pair without a row gets the letter for no operation, and the matrix must then answer 0
        // and 0.
        const char letter = found == expected.end() ? '.' : found->second;
        const Pair& pair = *std::ranges::find(kPairs, letter, &Pair::letter);
        const SOperation operation = matrix.Operation(left, right);
        // The unary plus turns the small fields into ints, so that both pairs have the same type
        // and print as numbers, not characters.
        EXPECT_EQ(std::pair(+operation.nGauche, +operation.nDroite), std::pair(+pair.left, +pair.right))
            << &matrix - &gstAddition << ": " << left << ", " << right;
      }
    }
  }
}
