/*
 * Runs procedures from outside the interpreter in five ways: by key, by handle, by name, through a
 * counted reference and as a delegate. The fixture builds one small program, and the tests enter
 * its machine with arguments pushed on the stack or laid out in cells. Results come back in a
 * holder set in the machine's options or in the first cell. A count of what ran is reported apart
 * from the success of the call.
 */
#include "interpreter/calls/CodeExterne.h"

#include <thread>

#include "foundation/records/ObjetEnregistre.h"
#include "interpreter/calls/RechercheProcedure.h"
#include "support/Machine.h"
#include "support/Operations.h"
#include "support/Programme.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

using support::call;

/// f(n) gives n + 1; g fails; "none" has no code.
struct CodeFromOutside : testing::Test {
  CodeFromOutside() {
    p.procedure("f").cle(7, 0x50001).parametre("n", 8).code([](Code& c) {
      c.lis("n").entier(1).op(134).renvoie();
    });
    p.procedure("fails").cle(7, 0x50002).code([](Code& c) { c.entier(1).entier(0).op(137).renvoie(); });
    p.procedure("W").conteneur("Element").cle(8, 0x50001).code([](Code& c) { c.entier(5).renvoie(); });
  }
  CVM& vm() { return p.machine().vm(); }

  Programme p;
  CXError error;
};

TEST_F(CodeFromOutside, RunsByItsKey) {
  // Taken before the argument is pushed, so the later comparison shows that the call took its
  // argument off the stack.
  const SValeurVM* const top = vm().pSommet();
  CValeurDynamique result;
  vm().m_stOptions.pclResultat = &result;
  vm().EmpileScalaire(8, 41);
  int32_t ran = -1;
  EXPECT_TRUE(vm().bExecuteCode(7, 0, 0x50001, &error, 1, &ran));
  EXPECT_EQ(ran, 1);
  int32_t number = 0;
  EXPECT_LT(result.nConvertit(8), 100);
  result.nLitEntier(number);
  EXPECT_EQ(number, 42);

  // The key differs from that of f in its second part alone. Nothing runs, yet the call returns
  // true, so a caller has to look at ran to tell the difference.
  EXPECT_TRUE(vm().bExecuteCode(7, 1, 0x50001, &error, 0, &ran));
  EXPECT_EQ(ran, 0);
  EXPECT_EQ(vm().pSommet(), top);
  EXPECT_TRUE(vm().bExisteCode(7, 0, 0x50001));
  EXPECT_FALSE(vm().bExisteCode(9, 0, 0x50001));
}

TEST_F(CodeFromOutside, TellsModulesOfItsParameters) {
  void* const handle = vm().pclGetCodeCle(7, 0, 0x50001, &error);
  ASSERT_TRUE(handle);
  const uint32_t answers[] = {1, 1, 1};
  for (int position : {2, 3, 4})
    EXPECT_EQ(call<uint32_t>(handle, position), answers[position - 2]) << position;
  call<void>(handle, 1, 1);
  // An unknown key still gives a handle, which answers 0 at position 2 and takes the same last
  // call as a good one.
  void* const none = vm().pclGetCodeCle(9, 0, 1, &error);
  ASSERT_TRUE(none);
  EXPECT_EQ(call<uint32_t>(none, 2), 0u);
  call<void>(none, 1, 1);
}

TEST_F(CodeFromOutside, IsFoundByItsName) {
  struct {
    const char *name, *prefix;
    uint32_t object, error;
  } const cases[] = {
      {"f", nullptr, 7, 0},           {"F", "", 7, 0},           {"Element.W", nullptr, 8, 0},
      {"W", "Element", 8, 0},         {"W", nullptr, 0, 1027},   {"", nullptr, 0, 1027},
      {":f", nullptr, 0, 2413},       {"::f", nullptr, 0, 2413}, {"X:f", nullptr, 0, 2412},
      {"None.E.f", nullptr, 0, 3103},
  };
  for (const auto& c : cases) {
    // Starts at 0 because the failing rows expect the object to be 0 as well.
    uint64_t object = 0;
    uint32_t code = 0;
    error.Vide();
    EXPECT_EQ(vm().bChercheProcedureParNom(c.name, c.prefix, &object, &code, &error, nullptr), !c.error)
        << c.name;
    EXPECT_EQ(object, c.object) << c.name;
    EXPECT_EQ(error.m_nErreur, c.error) << c.name;
  }
}

TEST_F(CodeFromOutside, RunsThroughAReference) {
  CXObjetEnregistre* const reference = vm().pstGetRefProcedure("f", nullptr, &error);
  ASSERT_TRUE(reference);
  // Letter case does not matter, and a second request gives the same object again.
  EXPECT_EQ(vm().pstGetRefProcedure("F", nullptr, &error), reference);
  CValeurDynamique result;
  vm().m_stOptions.pclResultat = &result;
  vm().EmpileScalaire(8, 1);
  int32_t ran = 0;
  EXPECT_TRUE(vm().bExecuteRefProcedure(reference, nullptr, 1, &error, &ran));
  EXPECT_EQ(ran, 1);
  EXPECT_FALSE(result.bVide());
  // One Release for each of the two requests above, although both gave the same pointer.
  reference->Release();
  reference->Release();
  EXPECT_TRUE(vm().bExecuteRefProcedure(nullptr, nullptr, 0, &error, &ran));
  EXPECT_EQ(ran, 0);
}

TEST_F(CodeFromOutside, TakesADelegatesCellsOnAnyThread) {
  const auto run = [this] {
    // The argument goes in cells[1] and the result comes back in cells[0]: 9 + 1 = 10.
    SValeurVM cells[2] = {};
    cells[1].SetScalaire(8, 9);
    CXError problem;
    EXPECT_TRUE(bAppelDelegue(vm(), p.bloc("f"), nullptr, cells, &problem));
    EXPECT_EQ(Valeur(cells[0]), 10);
  };
  run();
  std::thread(run).join();
}

}  // namespace
