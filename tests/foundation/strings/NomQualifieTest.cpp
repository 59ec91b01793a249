/*
 * Checks how qualified names are split into parts, brought to one spelling, given another prefix
 * and read in pairs from a table. Splitting is the base: the table stores its names and values as
 * split parts, closed by an empty SN_FIN part. The cases also fix what happens to the output when
 * a name is refused.
 */
#include "foundation/strings/NomQualifie.h"

#include "foundation/strings/Sz.h"

TEST(NomQualifie, Split) {
  NomDecoupe parts;
  ASSERT_TRUE(bDecoupeNomQualifie("a.b..c:d::e[1]", parts));
  // A part carries the separator in front of it, and the first one counts as SN_POINT. "::" gives
  // SN_POINT too, while a single ":" keeps a kind of its own.
  EXPECT_EQ(parts, (NomDecoupe{{"a", SN_POINT},
                               {"b", SN_POINT},
                               {"c", SN_POINTS},
                               {"d", SN_DEUXPOINTS},
                               {"e", SN_POINT},
                               {"[1]", SN_INDICE},
                               {"", SN_FIN}}));
  // One part is left in place so that the loop can see that a refused name does not touch the
  // output.
  parts.resize(1);
  for (const char* bad : {"", ".a", "a.", "a.[1]", "a...b", "a:", "::a", "[1]"}) {
    EXPECT_FALSE(bDecoupeNomQualifie(bad, parts)) << bad;
    EXPECT_EQ(parts.size(), 1u);
  }
  EXPECT_TRUE(bDecoupeNomQualifie(":a[1][2]", parts));
  EXPECT_EQ(parts.back().nSeparateur, SN_FIN);
  // New parts are added behind those present: the one left over plus a, [1], [2] and the end make
  // five. Hence the clear before the next split.
  EXPECT_EQ(parts.size(), 5u);
  parts.clear();
  EXPECT_TRUE(bDecoupeNomQualifie("a[1.b", parts));  // whoever reads the subscript refuses it
  EXPECT_EQ(parts, (NomDecoupe{{"a", SN_POINT}, {"[1", SN_INDICE}, {"b", SN_POINT}, {"", SN_FIN}}));
}

TEST(NomQualifie, Normalise) {
  std::string name;
  // The result counts a, b and c but not the subscript.
  EXPECT_EQ(nNormaliseNomQualifie(":a::b..c[2]", name), 3);
  EXPECT_EQ(name, "a.b.c[2]");
  // Unlike the split, a refusal here empties the output.
  EXPECT_EQ(nNormaliseNomQualifie("", name), -1);
  EXPECT_EQ(name, "");
}

TEST(NomQualifie, ReplacePrefix) {
  // The prefix matches whole parts, whatever their case or separators, so "module.subx" stays as
  // it is. A subscript right behind the prefix also prevents the replacement.
  struct {
    const char *name, *prefix, *expected;
  } const cases[] = {{"module.sub.x", "Module.Sub", "New.x"},
                     {"MODULE::sub", "module.sub", "New"},
                     {"module.subx", "module.sub", "module.subx"},
                     {"module::sub", "", "module::sub"},
                     {"module.sub[1]", "module.sub", "module.sub[1]"},
                     {"mod", "module", "mod"},
                     {"", "a", ""}};
  for (auto& c : cases) {
    CXSz result(c.name);
    RemplacePrefixe(result, result.psz(), c.prefix, "New");
    EXPECT_STREQ(result.psz(), c.expected);
  }
}

TEST(NomQualifie, TableOfPairs) {
  std::vector<CXDictionnaireChaines> table;
  // The prefix "A.B" is taken off the names: a.b.c leaves c, and A::B leaves just the end. a.bc
  // lies outside it and is dropped, while z, a name without a qualifier, is kept. A third column
  // is ignored.
  ASSERT_TRUE(CXDictionnaireChaines::bChargeTable(
      table, "a.b.c\tx.y\tignored\r\na.bc\tx\r\nz\tx\r\nA::B\t\r\n", "A.B"));
  ASSERT_EQ(table.size(), 3u);
  EXPECT_EQ(table[0].sNom, "a.b.c");
  EXPECT_EQ(table[0].partiesNom, (NomDecoupe{{"c", SN_POINT}, {"", SN_FIN}}));
  EXPECT_EQ(table[0].partiesValeur, (NomDecoupe{{"x", SN_POINT}, {"y", SN_POINT}, {"", SN_FIN}}));
  EXPECT_EQ(table[1].partiesNom, (NomDecoupe{{"z", SN_POINT}, {"", SN_FIN}}));
  EXPECT_EQ(table[2].partiesNom, (NomDecoupe{{"", SN_FIN}}));
  EXPECT_EQ(table[2].partiesValeur, (NomDecoupe{{"", SN_FIN}}));

  // One bad line refuses the whole text, even after a good one, and the table keeps its three
  // entries.
  EXPECT_FALSE(CXDictionnaireChaines::bChargeTable(table, "a\tb\r\na..\tb", ""));
  EXPECT_FALSE(CXDictionnaireChaines::bChargeTable(table, "a\t.b", ""));
  EXPECT_EQ(table.size(), 3u);

  // Without a prefix, the first part becomes sTete and the rest go to partiesNom. A successful
  // load replaces the former entries.
  ASSERT_TRUE(CXDictionnaireChaines::bChargeTable(table, "a.b\tx\r\n\ty", ""));
  ASSERT_EQ(table.size(), 2u);
  EXPECT_EQ(table[0].sTete, "a");
  EXPECT_EQ(table[0].partiesNom, (NomDecoupe{{"b", SN_POINT}, {"", SN_FIN}}));
  EXPECT_EQ(table[1].sTete, "");
  EXPECT_EQ(table[1].partiesNom, (NomDecoupe{{"", SN_FIN}}));
}
