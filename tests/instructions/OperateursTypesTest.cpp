/*
 * Runs operators meant for operands of known type, on the default instruction set alone.
 * calculate() pushes two integers and returns what the operators leave on top. An integer overflow
 * must come back as a wider number and not wrap, and a zero divisor must come back as an error.
 * For null operands the code returns 1 if its jump is taken and 0 if not.
 */
#include "support/Programme.h"

namespace {

/// Pushes both numbers, runs the code on them and returns the result.
Valeur calculate(int left, int right, const std::function<void(Code&)>& operators) {
  Programme p;
  p.procedure("f").code([&](Code& c) {
    c.entier(left).entier(right);
    operators(c);
    c.renvoie();
  });
  return p.appelle("f");
}

TEST(TypedOperators, WidenIntegersThatOverflow) {
  // 65536 * 65536 gives 4294967296, beyond 32 bits. The remainder of INT32_MIN by -1 must be 0,
  // although the same division overflows in C++. With one wide operand, as 1 << 40, the remainder
  // is taken in 64 bits.
  const struct {
    int left, right;
    std::function<void(Code&)> operators;
    Valeur result;
  } cases[] = {
      {2, 3, [](Code& c) { c.op(134); }, 5},
      {INT32_MAX, 1, [](Code& c) { c.op(134); }, 2147483648LL},
      {INT32_MIN, 1, [](Code& c) { c.op(135); }, -2147483649LL},
      {65536, 65536, [](Code& c) { c.op(136); }, 4294967296LL},
      // What is wide stays so: it is above 0, also when it would fit again.
      {INT32_MAX, 1, [](Code& c) { c.op(134).entier(0).op(147); }, true},
      {INT32_MAX, 1, [](Code& c) { c.op(134).entier(1).op(135); }, 2147483647LL},
      {-7, 2, [](Code& c) { c.op(73); }, -1},
      {INT32_MIN, -1, [](Code& c) { c.op(73); }, 0},
      {INT32_MAX, 1, [](Code& c) { c.op(134).op(9).u16(9).u64(1LL << 40).op(73); }, 2147483648LL},
      {1, 2, [](Code& c) { c.op(143); }, true},
      {1, 2, [](Code& c) { c.op(195).vers("not above").entier(9).ici("not above").entier(4); }, 4},
  };
  for (const auto& test : cases) EXPECT_EQ(calculate(test.left, test.right, test.operators), test.result);
}

// Even 0 / 0 is error 1085, not the NaN that a division of reals would give.
TEST(TypedOperators, DivideIntoReals) {
  const auto division = [](Code& c) { c.op(137); };
  const auto modulo = [](Code& c) { c.op(73); };
  EXPECT_EQ(calculate(7, 2, division), 3.5);
  EXPECT_EQ(calculate(7, 0, division), Erreur(1085));
  EXPECT_EQ(calculate(0, 0, division), Erreur(1085));
  EXPECT_EQ(calculate(7, 0, modulo), Erreur(1085));
}

/// The compiler knows the types; whether a value is null does not count for it.
TEST(TypedOperators, DoNotLookAtTheNullMark) {
  const auto jumps = [](const std::function<void(Code&)>& condition) {
    Programme p;
    p.procedure("f").code([&](Code& c) {
      condition(c);
      c.vers("jump").entier(0).renvoie().ici("jump").entier(1).renvoie();
    });
    return p.appelle("f");
  };
  // Sets the mark 0x100 but keeps the given bytes as content. A boolean takes 4 bytes, while the
  // other types passed here take 8.
  const auto null = [](Code& c, int type, uint64_t bytes) -> Code& {
    c.op(9).u16(type | 0x100);
    return type == 1 ? c.u32(bytes) : c.u64(bytes);
  };
  // Only the content decides: a null boolean of 0 jumps as false, one of 1 as true, and two null
  // reals of 0.0 count as equal, so the jump of "differs" is taken.
  EXPECT_EQ(jumps([&](Code& c) { null(c, 1, 0).op(156); }), 1);
  EXPECT_EQ(jumps([&](Code& c) { null(c, 1, 0).op(161); }), 0);
  EXPECT_EQ(jumps([&](Code& c) { null(c, 1, 1).op(181); }), 1);
  EXPECT_EQ(jumps([&](Code& c) { null(null(c, 1, 1), 1, 0).op(179); }), 1);
  EXPECT_EQ(jumps([&](Code& c) { null(null(c, 12, 0), 12, 0).op(196); }), 1);
}

}  // namespace
