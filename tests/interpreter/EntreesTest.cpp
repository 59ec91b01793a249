// Entering a machine from outside.

#include "interpreter/EntreeVM.h"
#include "project/code/ContexteExecution.h"
#include "support/Machine.h"
#include "support/Programme.h"

namespace {

TEST(Entries, AreLimitedAndNamed) {
  Programme p;
  p.procedure("inner").code([](Code& c) { c.entier(7).renvoie(); });
  CVM& vm = p.machine().vm();
  CContexteExecution* frame = nullptr;
  ASSERT_EQ(nCreeContexteExecution(&p.bloc("inner"), &frame, nullptr), kCodeTrouve);
  ASSERT_TRUE(vm.__EmpileExecution(kExecutionExterne, nullptr));
  for (int i = 1; i < 400; ++i) ASSERT_TRUE(vm.__EmpileExecution(kExecutionAppelZQ, nullptr)) << i;

  EXPECT_FALSE(vm.__EmpileExecution(kExecutionCode, frame));
  EXPECT_EQ(vm.m_clErreur.m_nErreur, 1058u);
  std::string details = vm.m_clErreur.m_pszInfoDev;
  EXPECT_NE(details.find("Execution code : inner"), std::string::npos) << details;
  size_t named = 0;
  for (size_t at = 0; (at = details.find("Appel ZQ", at)) != std::string::npos; ++at) ++named;
  EXPECT_EQ(named, 20u);
  EXPECT_EQ(details.find("Execution externe"), std::string::npos);

  vm.__DepileExecution();
  EXPECT_TRUE(vm.__EmpileExecution(kExecutionCode, frame));
  while (vm.m_stEtat.pstExecution) vm.__DepileExecution();
  frame->Release();
  EXPECT_EQ(p.appelle("inner"), 7);
}

TEST(Entries, PutBackTheWholeState) {
  Programme p;
  p.procedure("f").code([](Code& c) { c.fin(); });
  CVM& vm = p.machine().vm();
  CVM other({});
  p.machine().thread().m_pclVM = &other;
  vm.EmpileScalaire(zqEntier_4, 1);
  const SValeurVM* const top = vm.pSommet();
  int object;
  vm.m_stEtat.pclObjetCourant = &object;

  ASSERT_TRUE(vm.__EmpileExecution(kExecutionExterne, nullptr));
  EXPECT_EQ(p.machine().thread().m_pclVM, &vm);
  vm.m_stEtat.pclObjetCourant = nullptr;
  vm.EmpileScalaire(zqEntier_4, 2);
  vm.SetEtatExecution(kAbandon);
  vm.__DepileExecution();
  EXPECT_EQ(p.machine().thread().m_pclVM, &other);
  EXPECT_EQ(vm.m_stEtat.pclObjetCourant, &object);
  EXPECT_EQ(vm.pSommet(), top);
  EXPECT_EQ(vm.m_nEtat, kMarche);
  vm.Depile();
}

/// What a component module does to run an event.
int32_t start(CVM& vm, const STBlocCode& block, uint32_t arguments = 0, SOptionsAppel options = {}) {
  return vm.__nExecuteCode(options, block.stCle, nullptr, nullptr, nullptr, nullptr, arguments, 0);
}

TEST(Entries, RefuseWhileTheMachineCannotRun) {
  Programme p;
  p.procedure("f").code([](Code& c) { c.op(2).fin(); });
  CVM& vm = p.machine().vm();
  const STBlocCode& block = p.bloc("f");
  const struct {
    std::function<void()> forbid, allow;
  } cases[] = {
      {[&] { vm.SetEtatExecution(kArret); }, [&] { vm.SetEtatExecution(kMarche); }},
      {[&] { vm.m_bFermeture = true; }, [&] { vm.m_bFermeture = false; }},
      {[&] { p.machine().thread().m_nEtat = CContexteThreadExec::kAttend; },
       [&] { p.machine().thread().m_nEtat = CContexteThreadExec::kMarche; }},
  };
  for (const auto& test : cases) {
    test.forbid();
    vm.EmpileScalaire(zqEntier_4, 1);
    vm.EmpileScalaire(zqEntier_4, 2);
    EXPECT_EQ(start(vm, block, 2), 1);
    EXPECT_EQ(vm.pSommet(), vm.m_pBase);
    test.allow();
  }
  EXPECT_EQ(vm.m_clErreur.m_nErreur, 0u);
  vm.EmpileScalaire(zqEntier_4, 1);
  EXPECT_EQ(vm.__nExecuteCode({}, {1, 2}, nullptr, nullptr, nullptr, nullptr, 1, 0), kCodeAbsent);
  EXPECT_EQ(vm.pSommet(), vm.m_pBase);
}

}  // namespace
