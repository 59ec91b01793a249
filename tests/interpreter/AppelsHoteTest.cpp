/*
 * Checks that code declared by a test procedure can stand in for a host function. Each case enters
 * the frame of test by hand, reads its declarations, and runs tested with the provider set, so
 * that its function call meets the declared action.
 */
#include "interpreter/calls/AppelsHote.h"

#include "project/code/ContexteExecution.h"
#include "support/Machine.h"
#include "support/Programme.h"
#include "support/Provider.h"

namespace {

TEST(AutomatedTest, CodeStandsInForFunctions) {
  constexpr int kComponent = 3, kFunction = 500;
  const struct {
    int action;
    bool result;
    Valeur answer;
  } cases[] = {{1, false, 1}, {1, true, Erreur(1005)}, {2, true, 5}, {2, false, 1},
               {3, true, 5},  {9, false, Erreur(1050)}};
  Provider tester;
  for (const auto& test : cases) {
    Programme p;
    p.procedure("test").code([&](Code& c) {
      c.op(131).u8(2).bloc(
          [&](Code& b) { b.u8(kComponent).u16(kFunction).u8(test.action).entier(5).renvoie(); });
      c.fin();
    });
    p.procedure("tested").code([&](Code& c) {
      c.vide().entier(8).fonction(kComponent, kFunction, 0, 1, test.result);
      // Without a result from the function, tested needs some value to return.
      if (!test.result) c.entier(1);
      c.renvoie();
    });
    CVM& vm = p.machine().vm();
    CContexteExecution* frame = nullptr;
    ASSERT_EQ(nCreeContexteExecution(&p.bloc("test"), &frame, &vm.m_clErreur), kCodeTrouve);
    vm.EmpileScalaire(zqInconnu, 0);
    vm.EmpileScalaire(zqEntier_4, 0);
    ASSERT_TRUE(vm.__bEntreContexte(nullptr, *frame, 0, false, false));
    FileTraitements saved;
    ASSERT_EQ(frame->nLitDeclarationsTraitements(saved), 2);
    vm.m_piFournisseurTraitements = &tester;
    EXPECT_EQ(p.appelle("tested"), test.answer) << test.action;
    EXPECT_EQ(frame->pclPremierTraitement(), nullptr);
    vm.m_piFournisseurTraitements = nullptr;
    vm.__SortContexte();
    // Removes the two cells pushed before the frame was entered.
    vm.Depile(2);
  }
}

}  // namespace
