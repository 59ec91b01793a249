/*
 * Runs operators, comparisons and conditional jumps on pushed constants, each through execute()
 * and so on both instruction sets, which must agree. applique() pushes the operands and returns
 * what the operator leaves. For jumps, the code returns one value behind the jump and another at
 * its label, so the result tells which way it went. A failing operator gives an Erreur with its
 * number, compared like any other value.
 */
#include "instructions/Essai.h"

namespace {

// The left operand is pushed first, so the right one is on top when the operator runs.
Valeur applique(const Valeur& gauche, int op, const Valeur& droite) {
  return execute([&](Code& c) { pousse(pousse(c, gauche), droite).op(op).renvoie(); });
}
Valeur applique(int op, const Valeur& operande) {
  return execute([&](Code& c) { pousse(c, operande).op(op).renvoie(); });
}
const Valeur kBooleenNul{0x101, int64_t{0}};

TEST(Operators, TakeValuesOfAnyTypes) {
  // Integers that leave 32 bits widen: INT32_MAX + 1 is 2147483648. The remainder takes the sign
  // of the dividend, so -7 by 2 leaves -1. A zero divisor is error 1085 for the quotient and the
  // remainder alike, and null plus 3 stays null.
  const struct {
    Valeur gauche;
    int op;
    Valeur droite, resultat;
  } cas[] = {
      {2, 45, 3, 5},
      {INT32_MAX, 45, 1, 2147483648LL},
      {2, 45, 0.5, 2.5},
      {"ab", 45, "cd", "abcd"},
      {"12", 46, 2, Erreur(1036)},
      {2, 46, 3, -1},
      {65536, 47, 65536, 4294967296LL},
      {7, 48, 2, 3.5},
      {7, 48, 0, Erreur(1085)},
      {-7, 55, 2, -1},
      {7, 55, 0, Erreur(1085)},
      {kNul, 45, 3, kNul},
      {1, 42, 0, false},
      {1, 43, 0, true},
  };
  for (const auto& c : cas) EXPECT_EQ(applique(c.gauche, c.op, c.droite), c.resultat) << c.op;

  EXPECT_EQ(applique(44, 3), -3);
  // The negation turns null into a plain 0, whereas the logical not below keeps the null mark.
  EXPECT_EQ(applique(44, kNul), 0);
  EXPECT_EQ(applique(57, 3), false);
  EXPECT_EQ(applique(57, kNul), kBooleenNul);
  EXPECT_EQ(applique(22, 0), true);
  EXPECT_EQ(applique(65, 0), false);
  EXPECT_EQ(applique(22, ""), false);  // only a null text is empty
}

/// Each comparison as a value, and as a jump that is taken when it is false.
TEST(Comparisons, DecideValuesAndJumpsAlike) {
  // The three results are for small against large, equal operands, and large against small.
  const struct {
    int valeur, saut;
    bool petitGrand, egaux, grandPetit;
  } cas[] = {
      {49, 204, true, false, true},  {50, 205, true, false, false}, {51, 206, true, true, false},
      {52, 207, false, true, false}, {53, 208, false, true, true},  {54, 209, false, false, true},
  };
  // Typed forms follow in the same order.
  const struct {
    // Each row names the first opcode of a family of six, and petit must be less than grand. The
    // row 3 and "4" has mixed types, so the general form must convert.
    int valeur, saut;
    Valeur petit, grand;
  } types[] = {
      {49, 204, 3, "4"},        {142, 190, -1, 1},     {142, 190, 2, 2147483648LL},
      {148, 196, 0.5, 0.50001}, {167, 182, "a", "ab"},
  };
  // Returns true when the jump is not taken, that is when the comparison holds, so one table of
  // results serves both forms.
  const auto saute = [](const Valeur& a, int op, const Valeur& b) {
    return execute([&](Code& c) {
      pousse(pousse(c, a), b).op(op).vers("faux");
      pousse(c, true).renvoie().ici("faux");
      pousse(c, false).renvoie();
    });
  };
  for (const auto& t : types) {
    for (const auto& c : cas) {
      // Moves the opcode by its place in the general family: for the integers, 52 becomes 142 + 52
      // - 49 = 145, and its jump 207 becomes 190 + 207 - 204 = 193.
      const int valeur = t.valeur + c.valeur - 49, saut = t.saut + c.saut - 204;
      EXPECT_EQ(applique(t.petit, valeur, t.grand), c.petitGrand) << valeur;
      EXPECT_EQ(applique(t.grand, valeur, t.petit), c.grandPetit) << valeur;
      EXPECT_EQ(applique(t.grand, valeur, t.grand), c.egaux) << valeur;
      EXPECT_EQ(saute(t.petit, saut, t.grand), c.petitGrand) << saut;
      EXPECT_EQ(saute(t.grand, saut, t.petit), c.grandPetit) << saut;
      EXPECT_EQ(saute(t.grand, saut, t.grand), c.egaux) << saut;
    }
  }
  // Compared with null, the value is a null boolean; only its type is checked.
  EXPECT_EQ(applique(kNul, 49, 5).type, 0x101);
  EXPECT_EQ(saute(kNul, 207, 5), true);  // null never jumps
}

TEST(Comparisons, OfTexts) {
  // 56 and 210 ignore case, accents and the leading space; 133 and 211 also let "-" match a space.
  // 127 and 202 ask whether the left text begins with the right one, so "bc" fails for "abc" and
  // an empty text matches.
  const struct {
    const char *gauche, *droite;
    int valeur, saut;
    bool resultat;
  } cas[] = {
      {" Été", "ETE", 56, 210, true}, {"Été", "ETA", 174, 188, false}, {"a-b", "A B", 133, 211, true},
      {"a-b", "A B", 175, 189, true}, {"abc", "ab", 127, 212, true},   {"abc", "bc", 202, 203, false},
      {"abc", "", 202, 203, true},
  };
  for (const auto& t : cas) {
    EXPECT_EQ(applique(t.gauche, t.valeur, t.droite), t.resultat) << t.valeur;
    const Valeur saut = execute([&](Code& c) {
      c.chaine(t.gauche)
          .chaine(t.droite)
          .op(t.saut)
          .vers("faux")
          .entier(1)
          .renvoie()
          .ici("faux")
          .entier(0)
          .renvoie();
    });
    EXPECT_EQ(saut, int{t.resultat}) << t.saut;
  }
  EXPECT_EQ(applique("ab", 173, "cd"), "abcd");
  EXPECT_EQ(applique("", 173, "cd"), "cd");
}

TEST(Comparisons, OfThreeInARow) {
  // Both comparisons must hold: 1 < 2 and 2 < 2 is false. The two bytes after 241 are opcodes, and
  // one that is no comparison is refused with 1004.
  const auto suite = [](int a, int op1, int b, int op2, int c) {
    return execute([&](Code& code) { code.entier(a).entier(b).entier(c).op(241).u8(op1).u8(op2).renvoie(); });
  };
  EXPECT_EQ(suite(1, 50, 2, 50, 3), true);
  EXPECT_EQ(suite(1, 143, 2, 143, 2), false);
  EXPECT_EQ(suite(2, 50, 1, 50, 3), false);
  EXPECT_EQ(suite(1, 50, 2, 45, 3), Erreur(1004));  // an addition
}

TEST(Comparisons, WithAList) {
  // The value goes below the list, and the operand after 247 gives the number of list cells. A
  // null in the list matches nothing, not even 0, which is its content.
  const auto dans = [](const Valeur& valeur, const std::vector<Valeur>& liste) {
    return execute([&](Code& c) {
      pousse(c, valeur);
      for (const Valeur& v : liste) pousse(c, v);
      c.op(247).u32(liste.size()).renvoie();
    });
  };
  EXPECT_EQ(dans(2, {1, 2, 3}), true);
  EXPECT_EQ(dans(2, {1, kNul}), false);
  EXPECT_EQ(dans(0, {kNul}), false);
  EXPECT_EQ(dans(2, {}), false);
  // The count claims a million cells while one is on the stack, which has to end in an error and
  // not in a read below the base.
  EXPECT_EQ(execute([](Code& c) { c.entier(1).op(247).u32(1000000).renvoie(); }), Erreur(1004));
}

TEST(Logic, JumpsWhenFalse) {
  // 176 jumps unless both operands are true, 177 only when both are false. 21 jumps for 0, 0.0 and
  // "", and 23 for the opposite; neither 21 nor 178 jumps for null.
  const struct {
    Valeur gauche, droite;
    int op;
    bool saute;
  } cas[] = {
      {1, 0, 176, true},
      {1, "1", 176, false},
      {0, 0, 177, true},
      {0, 1, 177, false},
      {true, false, 179, true},
      {true, false, 180, false},
      // With one operand; the other stays.
      {9, 1, 178, true},
      {9, 0, 178, false},
      {9, kNul, 178, false},
      {9, true, 181, true},
      {9, 0, 66, true},
      {9, 5, 66, false},
      {9, 0, 23, false},
      {9, 5, 23, true},
      {9, 0, 21, true},
      {9, "", 21, true},
      {9, "1", 21, false},
      {9, 0.0, 21, true},
      {9, kNul, 21, false},
      {9, false, 156, true},
      {9, false, 161, false},
      {9, true, 161, true},
  };
  for (const auto& t : cas) {
    const Valeur resultat = execute([&](Code& c) {
      pousse(pousse(c, t.gauche), t.droite)
          .op(t.op)
          .vers("saut")
          .entier(0)
          .renvoie()
          .ici("saut")
          .entier(1)
          .renvoie();
    });
    EXPECT_EQ(resultat, int{t.saute}) << t.op;
  }
}

}  // namespace
