/*
 * Checks the variables of a procedure's frame: search by name, types settled by a first value,
 * surplus arguments, and variables that outlive the frame or are shared with other code. Each of
 * these tests declares a small program and enters its procedure through Frame without running it,
 * so parameters have their values and nothing else has happened. The last test reaches separate
 * tables through numbered calls on the machine.
 */
#include "elements/TableVariablesAutonome.h"

#include "instructions/Acces.h"
#include "interpreter/VM.h"
#include "project/code/ContexteExecution.h"
#include "support/Machine.h"
#include "support/Operations.h"
#include "support/Programme.h"

namespace {

/// The frame of a procedure that has been entered and not run.
struct Frame {
  Frame(Programme& p, const std::vector<Valeur>& arguments) : vm(p.machine().vm()) {
    EXPECT_EQ(nCreeContexteExecution(&p.bloc("f"), &frame, nullptr), kCodeTrouve);
    for (const Valeur& argument : arguments) {
      // The value is written into the free cell at the top, and Empile then makes it part of the
      // stack.
      argument.EcritDans(*vm.pSommet());
      vm.Empile();
    }
    vm.EmpileScalaire(8, arguments.size());
    EXPECT_TRUE(vm.__bEntreContexte(nullptr, *frame, arguments.size(), true, false));
    // The count of the arguments lies on the stack as well, hence one cell more.
    cells = arguments.size() + 1;
  }
  // Undoes the constructor backwards: the context was entered over the cells, so it is left before
  // they are removed.
  ~Frame() {
    vm.__SortContexte();
    vm.Depile(cells);
  }
  CContexteExecution* operator->() const { return frame; }
  Valeur read(uint32_t local) const { return read(frame->pclLocale(local)); }
  Valeur read(CElement* element) const {
    // Keeps a missing variable apart from one that has a value.
    if (!element) return Erreur(0);
    SValeurVM cell;
    EXPECT_TRUE(element->bGetValeur(&cell, &vm, nullptr));
    const Valeur value(cell);
    cell.Libere(&vm);
    return value;
  }

  CVM& vm;
  CContexteExecution* frame = nullptr;
  uint32_t cells;
};

TEST(VariableTable, FindsLocalsByName) {
  Programme p;
  p.procedure("f").parametre("Été", 8).locale("texte", 19).locale("untyped", 50, 1).code([](Code& c) {
    c.vide().fin();
  });
  const Frame frame(p, {3});
  // The search must give the same answers with the index of names and without it.
  for (const bool indexed : {false, true}) {
    if (indexed) frame->CreeIndexNoms();
    const ElementPris found(frame->pclChercheLocale("ETE"));
    EXPECT_EQ(frame.read(found.get()), 3);
    EXPECT_EQ(frame->pclChercheLocale("untyped"), nullptr);  // no value yet
    EXPECT_EQ(frame->pclChercheLocale("other"), nullptr);
  }
  // After the null the walk starts again from the first name. The untyped local is passed over
  // because it has no value yet.
  for (int i = 0; i < 2; ++i) {
    EXPECT_STREQ(frame->pszLocaleSuivante(), "Été");
    EXPECT_STREQ(frame->pszLocaleSuivante(), "texte");
    EXPECT_EQ(frame->pszLocaleSuivante(), nullptr);
  }
}

TEST(VariableTable, GivesUntypedLocalsTheTypeOfTheirFirstValue) {
  Programme p;
  p.procedure("f").locale("a", 50, 1).locale("b", 50, 1).locale("c", 8).code([](Code& c) { c.vide().fin(); });
  const Frame frame(p, {});
  // An untyped local has no element at all until it is given a value.
  EXPECT_EQ(frame->pclLocale(0), nullptr);
  // The second value carries the flag 0x100 on type 8, and the local becomes a variant instead of
  // an integer.
  const Valeur values[] = {"text", {0x108, int64_t{0}}, 5};
  for (uint32_t i = 0; i < 3; ++i) {
    SValeurVM cell;
    values[i].EcritDans(cell);
    EXPECT_TRUE(frame->bAffecteLocale(i, cell, frame.vm));
    cell.Libere(&frame.vm);
  }
  EXPECT_EQ(frame.read(0u), "text");
  EXPECT_EQ(frame->pclLocale(1)->wGetTypeValeur(), zqVariant);
  EXPECT_EQ(frame.read(2u), 5);
  EXPECT_TRUE(frame->pclLocale(2)->bEstLocale());
}

TEST(VariableTable, TakesArgumentsBeyondTheDeclaredOnes) {
  Programme p;
  p.procedure("f").genre(4).parametre("a", 8).locale("b", 8).code([](Code& c) { c.vide().fin(); });
  const Frame frame(p, {1, "two", 3.0});
  // Two declared variables and two surplus arguments. The surplus ones are numbered after the
  // locals, so "two" is 2 and not 1.
  EXPECT_EQ(frame->nNombre(), 4u);
  EXPECT_EQ(frame.read(2u), "two");
  EXPECT_EQ(frame.read(3u), 3.0);
}

TEST(VariableTable, AVariableThatOutlivesItsFrameHasNoValue) {
  Programme p;
  p.procedure("f").parametre("a", 19).locale("b", 8).code([](Code& c) { c.vide().fin(); });
  CElement* elements[2];
  {
    const Frame frame(p, {"kept"});
    // These references keep the elements alive after the frame has gone.
    for (uint32_t i = 0; i < 2; ++i) (elements[i] = frame->pclLocale(i))->AddRef();
  }
  for (CElement* const element : elements) {
    // The frame takes the storage away as it ends, so the element remains without a value and the
    // test's reference is the last.
    EXPECT_FALSE(element->bAStockage());
    EXPECT_EQ(element->Release(), 0);
  }
}

TEST(VariableTable, HandlerCodeSharesTheVariables) {
  Programme p;
  p.procedure("f").parametre("a", 19).locale("b", 8).code([](Code& c) { c.vide().fin(); });
  const Frame frame(p, {"text"});
  {
    CTableVariables copy;
    ASSERT_TRUE(copy.bCopieDisposition(*frame.frame, frame.vm));
    // Written straight into the storage, which both tables use: the frame reads this 9 below.
    copy.Locale<int32_t>(1) = 9;
    EXPECT_EQ(frame.read(copy.pclLocale(0)), "text");
  }
  // The copy has ended by now, and the text is still there: it did not free what belongs to the
  // frame.
  EXPECT_EQ(frame.read(0u), "text");
  EXPECT_EQ(frame.read(1u), 9);
}

TEST(VariableTable, ModulesHaveTablesOfTheirOwn) {
  Programme p;
  void* const vm = &p.machine().vm();
  void* const table = support::call<void*>(vm, 170, 77u);
  EXPECT_EQ(support::call<uint32_t>(table, 0), 2u);
  EXPECT_EQ(support::call<uint32_t>(table, 8), 77u);
  EXPECT_EQ(support::call<int32_t>(vm, 202, table, 0u), 1);
  // Null is accepted in place of a table.
  EXPECT_EQ(support::call<int32_t>(vm, 202, nullptr, 0u), 1);
  support::call<void>(table, 7, table);
}

}  // namespace
