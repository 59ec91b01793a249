// What component modules ask of the machine around a call.

#include "elements/ContexteAppel.h"
#include "elements/Element.h"
#include "foundation/strings/Sz.h"
#include "support/Machine.h"
#include "support/Operations.h"
#include "support/Programme.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

using support::call;

/// A result cell and arguments on the stack of a machine.
struct ModuleServices : testing::Test {
  void push(const std::vector<Valeur>& arguments) {
    vm().EmpileScalaire(0, 0);
    for (const Valeur& argument : arguments) {
      argument.EcritDans(*vm().pSommet());
      vm().Empile();
    }
  }
  CVM& vm() { return p.machine().vm(); }

  Programme p;
  CXError error;
};

/// Follows what happens on the machine.
struct Control final : IControleHeberge {
  uint32_t nGetVersion() override { return 3; }
  void ArgumentsPresents(CVM* machine) override { told = machine; }

  CVM* told = nullptr;
};

TEST_F(ModuleServices, ArgumentsCountFromTheFirst) {
  push({"a", 7, Valeur(28, "bytes")});
  EXPECT_EQ(vm().nArgumentMotHaut(2, 3), 0u);
  void* value = nullptr;
  ASSERT_TRUE(vm().bArgumentVersNatif(1, 3, 18, &value, &error));
  EXPECT_STREQ(*static_cast<const char**>(value), "a");
  ASSERT_TRUE(vm().bArgumentVersNatif(2, 3, 12, &value, &error));
  EXPECT_EQ(*static_cast<double*>(value), 7);
  ASSERT_TRUE(vm().bArgumentVersNatif(3, 3, 31, &value, &error));
  EXPECT_EQ(static_cast<CValeurDynamique*>(value)->nType(), 28);
  EXPECT_FALSE(vm().bArgumentVersNatif(2, 3, 62, &value, &error));
  EXPECT_TRUE(error.bErreur());
  EXPECT_FALSE(vm().bArgumentVersNatif(4, 3, 8, &value, &error));
  EXPECT_FALSE(error.bErreur());
  const char* name = nullptr;
  EXPECT_TRUE(vm().pszArgumentNom(1, 3, &name, 0, &error));
  EXPECT_STREQ(name, "a");
  vm().DepileArguments(3);
  EXPECT_EQ(vm().pSommet(), vm().m_pBase);
}

TEST_F(ModuleServices, PatternsTakeArguments) {
  const struct {
    const char *pattern, *text;
  } cases[] = {{"%1 %2%%", "a 5%"}, {"%3%0-%12", "-"}, {"%x %", "%x %"}, {"", ""}};
  push({"unused", "a", 5});
  for (const auto& test : cases) {
    CXSz text;
    EXPECT_TRUE(vm().bFormateArguments(test.pattern, 2, 3, &text, &error));
    EXPECT_STREQ(text.psz(), test.text);
  }
  vm().DepileArguments(3);
}

TEST_F(ModuleServices, ResultsGoBelowTheArguments) {
  push({1, 2});
  const char* text = "done";
  vm().SetResultatNatif(2, &text, 0x112);
  EXPECT_EQ(vm().Cellule(3).stType.wCode, 0x113);
  CValeurDynamique empty;
  vm().SetResultatNatif(2, &empty, 31);
  EXPECT_EQ(vm().Cellule(3).stType.wCode, 0x113) << "an empty holder is no result";
  int32_t number = 3;
  CContexteAppelModule module(&vm());
  module.m_pclResultat = &vm().Cellule(3);
  vm().SetResultatNatifAppel(&module, &number, 8);
  EXPECT_EQ(Valeur(vm().Cellule(3)), 3);
  vm().DepileArguments(2);
}

TEST_F(ModuleServices, ArgumentsMoveToOtherMachines) {
  Programme other;
  CVM& target = other.machine().vm();
  Control control;
  target.m_piControleHeberge = &control;
  push({1, "b", 3});
  EXPECT_EQ(vm().nCopieArgumentsVers(2, 3, &target, 1), 2);
  EXPECT_EQ(control.told, &target);
  EXPECT_EQ(Valeur(target.Cellule(2)), "b");
  EXPECT_EQ(Valeur(target.Cellule(1)), 3);
  EXPECT_TRUE(vm().CopieArgumentVers(1, 3, &target));
  EXPECT_EQ(Valeur(target.Cellule(1)), 1);
  EXPECT_FALSE(vm().CopieArgumentVers(4, 3, &target));
  EXPECT_EQ(vm().nCopieArgumentsVers(1, 3, &vm(), 0), 3);
  vm().Depile(3);
  target.Depile(3);
  vm().DepileArguments(3);
}

TEST_F(ModuleServices, ProceduresWriteIntoTheHoldersOfModules) {
  constexpr int kByReference = 2;
  p.procedure("f").cle(7, 0x50001).parametre("n", 8, kByReference).code([](Code& c) {
    c.lis("n").entier(2).op(136).ecris("n").fin();
  });
  CValeurDynamique holder;
  DynSetEntier(holder, 21);
  int32_t written = -1, ran = 0;
  ASSERT_TRUE(vm().bEmpileParametreDynamique(&holder, 1, &written));
  EXPECT_EQ(written, 0);
  EXPECT_TRUE(vm().bExecuteCode(7, 0, 0x50001, &error, 1, &ran)) << error.m_pszMessage;
  EXPECT_EQ(written, 1);
  int32_t number = 0;
  holder.nLitEntier(number);
  EXPECT_EQ(number, 42);

  ASSERT_TRUE(vm().bEmpileParametreDynamique(&holder, 1, &written));
  auto* const parameter = vm().Cellule().Contenu<CElement*>();
  SValeurVM array;
  array.SetScalaire<void*>(62, nullptr);
  EXPECT_FALSE(parameter->bSetValeur(&array, &vm(), &error, 0));
  EXPECT_EQ(written, 0) << "a value that doesn't fit changes nothing";
  EXPECT_TRUE(parameter->bIncremente(&vm(), &error));
  holder.nLitEntier(number);
  EXPECT_EQ(number, 43);
  vm().Depile();
}

TEST_F(ModuleServices, NativeObjectsMayBeMissing) {
  CValeurDynamique holder;
  void* object = this;
  EXPECT_TRUE(vm().bObjetNatifDeObjet(&object, nullptr, nullptr, 1, &error));
  EXPECT_EQ(object, nullptr);
  EXPECT_FALSE(vm().bObjetNatifDeObjet(&object, nullptr, nullptr, 0, &error));
  EXPECT_FALSE(vm().bObjetNatifDeValeur(&object, &holder, nullptr, 1, &error)) << "of another type";
  push({1});
  EXPECT_FALSE(vm().bObjetNatifDeArgument(&object, 1, 1, nullptr, 1, &error));
  EXPECT_FALSE(vm().bObjetNatifDeArgument(&object, 2, 1, nullptr, 1, &error));
  vm().DepileArguments(1);
}

}  // namespace
