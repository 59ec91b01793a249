// Entering a machine from outside.

#include "interpreter/EntreeVM.h"
#include "project/code/ContexteExecution.h"
#include "support/Machine.h"
#include "support/Programme.h"
#include "support/Provider.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

TEST(Entries, AreLimitedAndNamed) {
  Programme p;
  p.procedure("inner").code([](Code& c) { c.entier(7).renvoie(); });
  CVM& vm = p.machine().vm();
  CContexteExecution* frame = nullptr;
  ASSERT_EQ(nCreeContexteExecution(&p.bloc("inner"), &frame, nullptr), kCodeTrouve);
  ASSERT_TRUE(vm.__EmpileExecution(kExecutionExterne, nullptr));
  // With the outside entry above, this makes 400 entries, the most the machine takes. The next one
  // is refused with error 1058.
  for (int i = 1; i < 400; ++i) ASSERT_TRUE(vm.__EmpileExecution(kExecutionAppelZQ, nullptr)) << i;

  EXPECT_FALSE(vm.__EmpileExecution(kExecutionCode, frame));
  EXPECT_EQ(vm.m_clErreur.m_nErreur, 1058u);
  std::string details = vm.m_clErreur.m_pszInfoDev;
  // The report names the refused entry too, although it was never added.
  EXPECT_NE(details.find("Execution code : inner"), std::string::npos) << details;
  size_t named = 0;
  for (size_t at = 0; (at = details.find("Appel ZQ", at)) != std::string::npos; ++at) ++named;
  // Of the 399 calls only 20 are named, and the outside entry at the bottom is left out.
  EXPECT_EQ(named, 20u);
  EXPECT_EQ(details.find("Execution externe"), std::string::npos);

  // Removing a single entry is enough for the refused one to fit.
  vm.__DepileExecution();
  EXPECT_TRUE(vm.__EmpileExecution(kExecutionCode, frame));
  while (vm.m_stEtat.pstExecution) vm.__DepileExecution();
  // Gives back the reference that nCreeContexteExecution handed to the test.
  frame->Release();
  EXPECT_EQ(p.appelle("inner"), 7);
}

TEST(Entries, PutBackTheWholeState) {
  Programme p;
  p.procedure("f").code([](Code& c) { c.fin(); });
  CVM& vm = p.machine().vm();
  CVM other({});
  // Another machine is current on the thread, so entering must make vm current and leaving must
  // bring the other one back.
  p.machine().thread().m_pclVM = &other;
  vm.EmpileScalaire(zqEntier_4, 1);
  const SValeurVM* const top = vm.pSommet();
  // Only its address matters, as a mark to recognise after the entry has ended.
  int object;
  vm.m_stEtat.pclObjetCourant = &object;

  for (const EtatVM state : {kAbandon, kVersAutreVM}) {
    ASSERT_TRUE(vm.__EmpileExecution(kExecutionExterne, nullptr));
    EXPECT_EQ(p.machine().thread().m_pclVM, &vm);
    vm.m_stEtat.pclObjetCourant = nullptr;
    vm.EmpileScalaire(zqEntier_4, 2);
    // Both states concern the entry they were set in: once it is removed, the machine is running
    // again.
    vm.SetEtatExecution(state);
    vm.__DepileExecution();
    EXPECT_EQ(p.machine().thread().m_pclVM, &other);
    EXPECT_EQ(vm.m_stEtat.pclObjetCourant, &object);
    EXPECT_EQ(vm.pSommet(), top);
    EXPECT_EQ(vm.m_nEtat, kMarche);
  }
  vm.Depile();
}

/// What a component module does to run an event.
int32_t start(CVM& vm, const STBlocCode& block, uint32_t arguments = 0, SOptionsAppel options = {}) {
  // Arguments must already be on the stack; the last but one parameter is their count. In these
  // tests 0 means that the code ran, 1 that the machine refused, 2 that an error was raised, and
  // kCodeAbsent that the key has no code.
  return vm.__nExecuteCode(options, block.stCle, nullptr, nullptr, nullptr, nullptr, arguments, 0);
}

TEST(Entries, RefuseWhileTheMachineCannotRun) {
  Programme p;
  p.procedure("f").code([](Code& c) { c.op(2).fin(); });
  CVM& vm = p.machine().vm();
  const STBlocCode& block = p.bloc("f");
  // Each row puts the machine or its thread in a state that forbids running, then undoes it so
  // that the next row tests its own cause alone.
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
    // A refused call takes its two arguments off the stack all the same, so the caller has nothing
    // to clean up.
    EXPECT_EQ(vm.pSommet(), vm.m_pBase);
    test.allow();
  }
  // Refusing is not an error: none has been recorded.
  EXPECT_EQ(vm.m_clErreur.m_nErreur, 0u);
  vm.EmpileScalaire(zqEntier_4, 1);
  EXPECT_EQ(vm.__nExecuteCode({}, {1, 2}, nullptr, nullptr, nullptr, nullptr, 1, 0), kCodeAbsent);
  EXPECT_EQ(vm.pSommet(), vm.m_pBase);
}

TEST(Entries, NeedRoomForACell) {
  Programme p;
  p.procedure("f").code([](Code& c) { c.op(8).fin(); });
  CVM& vm = p.machine().vm();
  // Grows the stack until it can grow no more, so that moving the top to the limit leaves no room
  // for even one cell.
  while (vm.__nAgranditPile(1) == 0) {
  }
  vm.m_stEtat.pSommet = vm.m_pLimite;
  EXPECT_EQ(start(vm, p.bloc("f")), 2);
  EXPECT_EQ(vm.m_clErreur.m_nErreur, 1058u);
  EXPECT_EQ(vm.m_nEtat, kMarche);  // the caller says what the error means
  // The test moved the top by hand and has to put it back by hand.
  vm.m_stEtat.pSommet = vm.m_pBase;
}

TEST(Entries, LeaveNoSearchesOfTheirFrameBehind) {
  Programme p;
  p.procedure("f").code([](Code& c) { c.op(8).fin(); });
  CVM& vm = p.machine().vm();
  Provider provider;
  vm.m_piFournisseurTraitements = &provider;
  SOptionsAppel options;
  options.nRepriseApresArret = 1;
  EXPECT_EQ(start(vm, p.bloc("f"), 0, options), 0);
  // Two exchanges with nothing current afterwards: what the call put in place has been taken out
  // again.
  EXPECT_EQ(provider.exchanges, 2);
  EXPECT_EQ(provider.current, nullptr);
}

TEST(Entries, GiveTheResultToTheCallersHolder) {
  Programme p;
  // Operation 216 adds one to the variable itself, so the 41 passed in is read back as 42.
  p.procedure("f").parametre("n", 8).code([](Code& c) { c.op(216).variable("n").lis("n").renvoie().fin(); });
  CVM& vm = p.machine().vm();
  CValeurDynamique result;
  SOptionsAppel options;
  options.pclResultat = &result;
  vm.EmpileScalaire(zqEntier_4, 41);
  EXPECT_EQ(start(vm, p.bloc("f"), 1, options), 0);
  EXPECT_EQ(vm.pSommet(), vm.m_pBase);
  int32_t n = 0;
  ASSERT_EQ(result.nType(), zqEntier_4);
  result->nLitNative(&n);
  EXPECT_EQ(n, 42);
}

TEST(Entries, OfNativeCodeReadItsArguments) {
  Programme p;
  // Twice the real, less the integer of one byte, is the number of 8 bytes; the text stands between them.
  p.procedure("f")
      .parametre("real", zqRéel_4)
      .parametre("small", zqEntier_1)
      .parametre("text", zqChaîne)
      .parametre("large", zqEntier_8)
      .code([](Code& c) {
        // With the values below: 1.5 + 1.5 = 3, and 3 - (-2) = 5, which equals large. Only then is
        // the text compared, so the answer 1 needs all four arguments to be read from the right
        // place.
        c.lis("real").lis("real").op(45).lis("small").op(46).lis("large").op(52).sauteSiFaux("no");
        c.lis("text").chaine("abc").op(52).renvoie().ici("no").fin();
      });
  // Leaves a text on the stack without returning it. The answer must be 0 and the stack empty
  // afterwards.
  p.procedure("nothing").code([](Code& c) { c.chaine("left").fin(); });
  CVM& vm = p.machine().vm();
  const auto run = [&](const char* name, const void* arguments) {
    CContexteExecution* frame = nullptr;
    EXPECT_EQ(nCreeContexteExecution(&p.bloc(name), &frame, nullptr), kCodeTrouve);
    const uint32_t result = vm.__nExecuteCallback(frame->Module(), arguments);
    frame->Release();
    EXPECT_EQ(vm.pSommet(), vm.m_pBase);
    EXPECT_EQ(vm.m_stEtat.pstExecution, nullptr);
    return result;
  };
  // Packed, so the fields follow one another without gaps. The one-byte integer still fills four
  // bytes, which puts the text at offset 8 and large right after the pointer.
  struct [[gnu::packed]] {
    float real = 1.5;
    int8_t small = -2;
    uint8_t unused[3] = {0xFF, 0xFF, 0xFF};
    const char* text = "abc";
    int64_t large = 5;
  } arguments;
  EXPECT_EQ(run("f", &arguments), 1u);
  arguments.text = "abd";
  EXPECT_EQ(run("f", &arguments), 0u);
  EXPECT_EQ(run("nothing", nullptr), 0u);
  vm.SetEtatExecution(kArret);  // foreign code goes on calling while the machine stops
  arguments.text = "abc";
  EXPECT_EQ(run("f", &arguments), 1u);
  // The call ran, but it did not set the machine going again.
  EXPECT_EQ(vm.m_nEtat, kArret);
}

}  // namespace
