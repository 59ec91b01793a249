/*
 * Builds small tables of syntaxes, pushes arguments on the stack of a real VM and checks which
 * syntax bChoisitSyntaxe picks. The cases go from the ranking between several syntaxes, through
 * the error when none fits, to the value types and elements that a single parameter code accepts.
 * They all pass through choisit, which leaves the stack as it found it, so one VM serves a whole
 * test.
 */
#include "builtins/ChoixSyntaxe.h"

#include "builtins/FonctionComposant.h"
#include "elements/Element.h"
#include "foundation/errors/Messages.h"
#include "interpreter/VM.h"
#include "support/Valeur.h"

namespace {

/// A function as a component's tables have it. Each syntax is {parameter codes, further arguments allowed}.
struct Syntaxe {
  // The parameters alone; choisit adds the zero in front and the zero behind that the table format
  // has.
  std::vector<uint32_t> codes;
  bool liste = false;
  // Gives the syntax a null function pointer, which takes it out of the choice even where its
  // codes fit.
  bool absente = false;
};

class ChoixSyntaxe : public testing::Test {
 protected:
  // The VM is counted: this reference is given back in the destructor. The stack has to be
  // reserved before choisit can write arguments to it.
  ChoixSyntaxe() {
    vm.AddRef();
    EXPECT_TRUE(vm.__bReservePile());
  }
  ~ChoixSyntaxe() override { vm.Release(); }

  /// The number of the syntax; -1 for none.
  int choisit(std::vector<Syntaxe> syntaxes, const std::vector<Valeur>& arguments) {
    std::vector<STSyntaxeFonction> table;
    for (Syntaxe& syntaxe : syntaxes) {
      // Taken before the two zeros go in, as the table counts parameters alone. With further
      // arguments allowed, one parameter gives 1 | 0x80 = 0x81. The row keeps a pointer into
      // codes, so the vector must not change after this.
      const uint32_t nNombre = syntaxe.codes.size();
      syntaxe.codes.insert(syntaxe.codes.begin(), 0);
      syntaxe.codes.push_back(0);
      table.push_back(
          {syntaxe.absente ? nullptr : this, 0, syntaxe.codes.data(), nNombre | (syntaxe.liste ? 0x80 : 0)});
    }
    const STFonctionComposant fonction{"Année",     "Year", 0, 7, 31, static_cast<uint8_t>(table.size()),
                                       table.data()};
    for (const Valeur& argument : arguments) {
      // The value goes into the free cell at the top first; Empile then makes that cell part of
      // the stack.
      argument.EcritDans(*vm.pSommet());
      vm.Empile();
    }
    // No table here has 99 syntaxes, so a choice reported without a number written cannot pass for
    // syntax 0.
    uint32_t nSyntaxe = 99;
    const bool bChoisie = bChoisitSyntaxe(fonction, arguments.size(), vm, &vm.m_clErreur, nSyntaxe);
    vm.Depile(arguments.size());
    return bChoisie ? static_cast<int>(nSyntaxe) : -1;
  }

  CVM& vm = *new CVM({});
};

TEST_F(ChoixSyntaxe, TakesWhatNeedsTheFewestConversions) {
  EXPECT_EQ(choisit({{{8}}, {{19}}}, {"abc"}), 1);
  // The first syntax is passed over for having no function, and the second takes the text.
  EXPECT_EQ(choisit({{{19}, false, true}, {{50}}}, {"abc"}), 1);
  EXPECT_EQ(choisit({{{8, 1}}, {{9, 12}}, {{12, 12}}}, {1, 1}), 1);  // two near ones before a far one
  EXPECT_EQ(choisit({{{1, 9}}, {{1, 8}}, {{1, 8}}}, {1, 1}), 1);     // then the fewest near ones, the first
  // The first matches the 1 exactly and takes the 2 as a further argument, yet the later syntax
  // with two exact parameters wins.
  EXPECT_EQ(choisit({{{8}, true}, {{8, 9}}, {{8, 8}}}, {1, 2}), 2);  // exact, after one that is as good
  EXPECT_EQ(choisit({{{8}, true}, {{19}, true}}, {"a", 1, 2}), 1);
  EXPECT_EQ(choisit({{{14}}, {{9}}}, {{14, 5}}), 0);
  EXPECT_EQ(choisit({{{31}}}, {{62, "1234"}}), -1);
}

TEST_F(ChoixSyntaxe, ReportsTheFunctionThatNothingFits) {
  gnLangue = kLangueFrancais;
  // The first syntax has the right count but refuses a text, the second wants two arguments.
  EXPECT_EQ(choisit({{{8}}, {{8, 8}}}, {"abc"}), -1);
  EXPECT_EQ(vm.m_clErreur.m_nErreur, 1037u);
  EXPECT_THAT(vm.m_clErreur.m_pszMessage, testing::HasSubstr("Année"));
  // These are the 31 and the 7 that choisit puts into the function's record.
  EXPECT_THAT(vm.m_clErreur.m_pszInfoDev, testing::HasSubstr("Fonction (31,7)"));
  gnLangue = 0;
  // A function without a single syntax is reported in the same way, now under its other name
  // because the language is 0.
  EXPECT_EQ(choisit({}, {}), -1);
  EXPECT_THAT(vm.m_clErreur.m_pszMessage, testing::HasSubstr("Year"));
}

// Each code is tried alone against one argument of each type. The pairs show what the high bit may
// add: 0x8008 takes the types 17 to 19 and 24 to 27 that 8 refuses, while 0x8001 takes no more
// than 1.
TEST_F(ChoixSyntaxe, EachParameterKnowsItsArguments) {
  // Of the arguments 0 to 31, 34, 62, 70, 73 and 83 those that fit.
  const std::pair<uint32_t, std::string> tabCas[] = {
      {1, "1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 "},
      {0x8001, "1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 "},
      {8, "1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 "},
      {0x8008, "1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 17 18 19 24 25 26 27 "},
      {19, "16 17 18 19 20 24 25 26 27 28 "},
      {0x804D, "1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 20 24 25 26 27 28 "},
      {24, "24 "},
      {28, "28 "},
      {30, "19 30 "},
      {73, "1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 20 21 22 23 24 25 26 27 28 29 30 31 73 "},
      {15, "15 19 "},
      {38, "19 "},
      {39, "17 18 19 20 21 22 23 "},
      {47, "2 3 4 5 6 7 8 9 14 17 18 19 20 21 22 23 "},
      {58, "34 83 "},
      {62,
       "0 1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 20 21 22 23 24 25 26 27 28 29 30 31 34 62 70 73 "
       "83 "},
      {69, "17 18 19 20 21 22 23 70 "},
      {70, "70 "},
      {104, "1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 "},
  };
  for (const auto& [nCode, attendus] : tabCas) {
    std::string trouves;
    for (int type = 0; type <= 83; ++type) {
      if (type > 31 && type != 34 && type != 62 && type != 70 && type != 73 && type != 83) continue;
      // These two types are given a floating-point content, the rest an integer zero.
      const bool bReel = type == 11 || type == 12;
      const Valeur argument(type, bReel ? Valeur::Contenu(0.0) : Valeur::Contenu(int64_t{0}));
      if (choisit({{{nCode}}}, {argument}) == 0) trouves += std::to_string(type) + " ";
    }
    EXPECT_EQ(trouves, attendus) << nCode;
  }
}

/// An element of one kind with a value of one type.
class CElementTest final : public CElement {
 public:
  CElementTest(int32_t eGenre, uint16_t wType) : eGenre(eGenre), wType(wType) {}
  int32_t eGetGenreElement() override { return eGenre; }
  uint16_t wGetTypeValeur() override { return wType; }
  int32_t bGetValeur(SValeurVM* pclValeur, CVM*, CXError*) override { return pclValeur->Set(wType, 0), 1; }
  CElement* pclClone() override { return nullptr; }
  // The elements are local variables of the test, so nothing may be freed here.
  void Detruit(uint32_t) override {}

 private:
  int32_t eGenre;
  uint16_t wType;
};

// Some codes look at the kind of the element and others at its value as well: with value type 8,
// code 38 takes kind 2 and refuses kind 1, while code 65 refuses kind 2 until the value type is 65
// too.
TEST_F(ChoixSyntaxe, ElementsStandForWhatTheyAreAndHold) {
  struct {
    int32_t eGenre;
    uint16_t wType;
    uint32_t nCode;
    bool bAccepte;
  } const tabCas[] = {
      {1, 8, 9, true},    {1, 19, 9, false}, {2, 8, 38, true},  {1, 8, 38, false},
      {3, 8, 66, true},   {2, 8, 45, true},  {1, 8, 45, false}, {1, 53, 53, true},
      {2, 53, 53, false}, {2, 65, 65, true}, {2, 8, 65, false}, {7, 8, 44, true},
  };
  for (const auto& cas : tabCas) {
    CElementTest element(cas.eGenre, cas.wType);
    // The cell's content is the element's address, four bytes on this 32-bit platform. The string
    // copies them, so the temporary pointer may end with the statement, but the element must
    // outlive the call.
    const Valeur argument(
        0xFE00, std::string(reinterpret_cast<const char*>(&*std::make_unique<CElement*>(&element)), 4));
    EXPECT_EQ(choisit({{{cas.nCode}}}, {argument}) == 0, cas.bAccepte) << cas.eGenre << " " << cas.nCode;
  }
}

}  // namespace
