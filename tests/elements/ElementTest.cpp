/*
 * Runs the operations that the base element class builds on reading, writing, cloning and lookup
 * by subscript, against a small element that overrides just these. The value sits in a public
 * field, so a test can set it directly and see there what an operation wrote back. Two flags send
 * reading or writing to the base class, which refuses, so that both failure paths can be reached
 * separately. A part handed out is the element itself with one more reference, which lets the
 * final count show whether the operations gave back what they took.
 */
#include "elements/Element.h"

#include "elements/Variable.h"
#include "foundation/errors/Error.h"
#include "foundation/strings/Chaine.h"
#include "interpreter/Indices.h"
#include "support/Valeur.h"
#include "values/Valeur.h"
#include "values/dynamic/Objets.h"

namespace {

/// An element that only has a value, of any type.
class CElementEssai final : public CElement {
 public:
  explicit CElementEssai(const Valeur& valeur) : m_valeur(valeur) {}

  int32_t eGetGenreElement() override { return GE_VALEUR; }
  uint16_t wGetTypeValeur() override { return m_valeur.type; }
  int32_t bGetValeur(SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur) override {
    // With the flag off the refusal comes from the base class itself, and the tests see how the
    // calling operation passes it on.
    if (!m_bLisible) return CElement::bGetValeur(pclValeur, pclVM, pclErreur);
    m_valeur.EcritDans(*pclValeur);
    return 1;
  }
  int32_t bSetValeur(const SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur, uint32_t nOption) override {
    if (!m_bInscriptible) return CElement::bSetValeur(pclValeur, pclVM, pclErreur, nOption);
    // The type is replaced along with the value, so an operation that writes back another type
    // shows up in the comparison.
    m_valeur = Valeur(*pclValeur);
    return 1;
  }
  // A clone is the same object with one more reference, so whoever receives it owes one Release.
  CElement* pclClone() override {
    AddRef();
    return this;
  }
  // Just the last subscript counts, 7 for "[2,7]", and there must be at least one. Zero gives null
  // without setting an error, which lets a test tell a part that does not exist from a reported
  // failure.
  CElement* pclGetSousElementIndice(stIndicesTableau* pstIndices, CVM*, CXError*) override {
    m_nIndice = pstIndices->tabIndices[pstIndices->nNombre - 1];
    return m_nIndice ? pclClone() : nullptr;
  }
  // Notes the end instead of deleting: the tests keep the element on the stack and read this flag
  // after the last Release.
  void Detruit(uint32_t) override { m_bDetruit = true; }

  Valeur m_valeur;
  bool m_bLisible = true, m_bInscriptible = true, m_bDetruit = false;
  int32_t m_nIndice = 0;
};

TEST(Element, StepsAndAddsThroughItsValue) {
  CElementEssai element(5);
  CXError erreur;
  EXPECT_TRUE(element.bIncremente(nullptr, &erreur));
  EXPECT_EQ(element.m_valeur, 6);
  // The error is optional when the step succeeds.
  EXPECT_TRUE(element.bDecremente(nullptr, nullptr));
  SValeurVM deux;
  deux.SetEntier(2);
  EXPECT_TRUE(element.bAjoute(&deux, nullptr, &erreur));
  EXPECT_EQ(element.m_valeur, 7);
  EXPECT_TRUE(element.bSoustrait(&deux, nullptr, &erreur));
  EXPECT_EQ(element.m_valeur, 5);

  // A refusal of reading or writing is told as one of the step.
  for (bool* const pb : {&element.m_bLisible, &element.m_bInscriptible}) {
    *pb = false;
    EXPECT_FALSE(element.bIncremente(nullptr, &erreur));
    EXPECT_EQ(erreur.m_nErreur, 1014u);
    EXPECT_FALSE(element.bDecremente(nullptr, &erreur));
    EXPECT_EQ(erreur.m_nErreur, 1013u);
    EXPECT_FALSE(element.bAjoute(&deux, nullptr, &erreur));
    // Unlike the steps, an addition tells the two refusals apart: 1150 when the value cannot be
    // read, 1149 when it cannot be written.
    EXPECT_EQ(erreur.m_nErreur, pb == &element.m_bLisible ? 1150u : 1149u);
    *pb = true;
  }
  element.m_valeur = "abc";
  // The text can be read and written, but it is no number, so the step itself fails with the same
  // error.
  EXPECT_FALSE(element.bIncremente(nullptr, &erreur));
  EXPECT_EQ(erreur.m_nErreur, 1014u);
}

TEST(Element, GivesItsValueInOtherTypes) {
  CElementEssai element("2.5");
  double rValeur = 9;
  CXChaine texte("x");
  EXPECT_TRUE(element.bGetReel(&rValeur, nullptr, nullptr));
  EXPECT_EQ(rValeur, 2.5);
  element.m_valeur = 12;
  EXPECT_TRUE(element.bGetChaine(&texte, nullptr, nullptr));
  EXPECT_EQ(texte.Vue(), "12");
  // This form gives the bytes of the value and not its digits: 12 is 0C 00 00 00 with the lowest
  // byte first. The expected length is explicit because the literal contains zeros.
  EXPECT_TRUE(element.bGetChaineT28(&texte, nullptr, nullptr));
  EXPECT_EQ(texte.Vue(), std::string_view("\x0C\0\0\0", 4));

  // The destination still holds 2.5 from the first call. A value with this flag is a success that
  // leaves the destination as it was.
  element.m_valeur = {8 | 0x100, int64_t{0}};
  EXPECT_TRUE(element.bGetReel(&rValeur, nullptr, nullptr));
  EXPECT_EQ(rValeur, 2.5);
  element.m_bLisible = false;
  EXPECT_FALSE(element.bGetReel(&rValeur, nullptr, nullptr));
}

TEST(Element, AnUnreadableOneIsNotEmpty) {
  CElementEssai element(0);
  int32_t bVide = 0;
  EXPECT_TRUE(element.bEstVide(&bVide, nullptr, nullptr));
  EXPECT_TRUE(bVide);
  element.m_bLisible = false;
  CXError erreur;
  // The flag is 1 from the call before, so the 0 below proves that it was written. The refused
  // read counts as "not empty" and leaves no error behind.
  EXPECT_TRUE(element.bEstVide(&bVide, nullptr, &erreur));
  EXPECT_FALSE(bVide);
  EXPECT_FALSE(erreur.bErreur());
}

TEST(Element, ReachesItsParts) {
  CElementEssai element(5);
  CXError erreur;
  EXPECT_EQ(element.pclGetSousElement("[2,7]", 4, nullptr, &erreur), &element);
  EXPECT_EQ(element.m_nIndice, 7);
  // Gives back the reference of the part; otherwise the last Release of this test would not reach
  // 0.
  element.Release();
  EXPECT_EQ(element.pclGetSousElement("name", 4, nullptr, &erreur), nullptr);
  EXPECT_EQ(element.pclGetSousElement("name", 1, nullptr, &erreur), nullptr);
  EXPECT_EQ(erreur.m_nErreur, 1068u);
  EXPECT_EQ(element.pclGetElementPropriete(3, &erreur), nullptr);
  EXPECT_EQ(erreur.m_nErreur, 1056u);

  stIndicesTableau stIndices{1, {4}};
  SValeurVM valeur;
  EXPECT_TRUE(element.bGetValeurIndice(&valeur, &stIndices, nullptr, nullptr));
  EXPECT_EQ(Valeur(valeur), 5);
  valeur.SetEntier(8);
  EXPECT_TRUE(element.bSetValeurIndice(&valeur, &stIndices, nullptr, nullptr));
  EXPECT_EQ(element.m_valeur, 8);
  stIndices.tabIndices[0] = 0;
  // The error still holds 1056 from above. Once emptied, it shows that a null part makes the call
  // fail without an error of its own.
  erreur.Vide();
  EXPECT_FALSE(element.bSetValeurIndice(&valeur, &stIndices, nullptr, &erreur));
  EXPECT_FALSE(erreur.bErreur());

  EXPECT_FALSE(element.m_bDetruit);
  // Reaching 0 here also proves that the reads and writes by subscript released the parts that
  // they fetched.
  EXPECT_EQ(element.Release(), 0);
  EXPECT_TRUE(element.m_bDetruit);
}

// The result is the number of characters up to and including the closing bracket, or -1. Text
// after the bracket is ignored, and an empty list or a comma at the end is accepted, while signs
// and spaces are not. Nine subscripts fit, at 2 brackets + 9 digits + 8 commas = 19 characters; a
// tenth is refused.
TEST(Element, ReadsSubscriptsInTexts) {
  const std::pair<const char*, int32_t> tabCas[] = {{"[2,5]", 5},
                                                    {"[2,5]..x", 5},
                                                    {"[]", 2},
                                                    {"[1,]", 4},
                                                    {"x[2]", -1},
                                                    {"[2", -1},
                                                    {"[2,", -1},
                                                    {"[-1]", -1},
                                                    {"[ 1]", -1},
                                                    {"", -1},
                                                    {"[1,2,3,4,5,6,7,8,9]", 19},
                                                    {"[1,2,3,4,5,6,7,8,9,10]", -1}};
  for (const auto& [pszTexte, nLongueur] : tabCas) {
    stIndicesTableau stIndices;
    EXPECT_EQ(nAnalyseIndices(pszTexte, stIndices), nLongueur) << pszTexte;
  }
}

}  // namespace
