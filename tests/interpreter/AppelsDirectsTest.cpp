// Calls that the run loop makes itself: as the others, only faster.

#include "foundation/Partage.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "interpreter/Diagnostics.h"
#include "project/code/ContexteExecution.h"
#include "support/Machine.h"
#include "support/Programme.h"

namespace {

/// Wants to see each run, so that every call takes the long way.
struct Observer : IDiagnostics {
  IDialogueDBG* pclGetDialogueDBG(const CVM&) override { return nullptr; }
  void* __NotifieDebutExecution(CVM&, void*) override { return nullptr; }
  void __NotifieFinExecution(CVM&, void*) override {}
};

/// Runs a test with frames that are kept, with frames that are not, and with calls of the other kind.
class Calls : public testing::TestWithParam<int> {
 protected:
  void SetUp() override {
    // Both settings are global, so TearDown puts them back whatever the test did. The observer is
    // a member and thus outlives the calls that report to it.
    gbGardeBlocs = GetParam() == 0;
    if (GetParam() == 2) gpiDiagnostics = &m_observer;
  }
  void TearDown() override {
    gbGardeBlocs = false;
    gpiDiagnostics = nullptr;
  }

 private:
  Observer m_observer;
};
INSTANTIATE_TEST_SUITE_P(EachWay, Calls, testing::Values(0, 1, 2));

TEST_P(Calls, Recurse) {
  Programme p;
  p.procedure("fib").parametre("n", 8).code([](Code& c) {
    // Below 2 the argument is returned as it is; otherwise the jump leads to the sum of the two
    // calls before it.
    c.lis("n").entier(2).op(191).vers("sum").lis("n").renvoie();
    c.ici("sum").vide().lis("n").entier(1).op(135).appelle("fib", 1);
    c.vide().lis("n").entier(2).op(135).appelle("fib", 1).op(134).renvoie();
  });
  // Locals begin anew in each call, and another type takes another way.
  p.procedure("fresh").parametre("n", 9).locale("sum", 8).code([](Code& c) {
    // sum becomes 1 in each of the six frames from n = 5 down to 0, and these ones add up to 6. A
    // frame that kept its old sum would give more.
    c.op(216).variable("sum").lis("n").entier(0).op(193).vers("more").lis("sum").renvoie();
    c.ici("more").vide().lis("n").entier(1).op(135).appelle("fresh", 1).lis("sum").op(134).renvoie();
  });
  EXPECT_EQ(p.appelle("fib", {15}), 610);
  EXPECT_EQ(p.appelle("fresh", {5LL}), 6);
  EXPECT_EQ(p.appelle("fresh", {5}), 6);
}

TEST_P(Calls, GoFiveHundredDeepButNotForEver) {
  Programme p;
  p.procedure("deep").parametre("n", 8).code([](Code& c) {
    c.lis("n").entier(0).op(193).vers("more").entier(0).renvoie();
    c.ici("more").vide().lis("n").entier(1).op(135).appelle("deep", 1).entier(1).op(134).renvoie();
  });
  p.procedure("endless").code([](Code& c) { c.vide().appelle("endless", 0).renvoie(); });
  // The second round shows that the error left the machine, and any frames it keeps, fit for use.
  for (const int round : {1, 2}) {
    EXPECT_EQ(p.appelle("deep", {500}), 500) << round;
    EXPECT_EQ(p.appelle("endless"), Erreur(1058)) << round;
    EXPECT_THAT(p.machine().erreur().m_pszInfoDev, testing::HasSubstr("LIMITE_NB_MAX_APPEL_PROCEDURE"));
    CVM& vm = p.machine().vm();
    // An overflow has to unwind all the frames: no depth, no cells and no saved state may remain.
    EXPECT_EQ(vm.m_nProfondeur, 0);
    EXPECT_EQ(vm.pSommet(), vm.m_pBase);
    EXPECT_EQ(vm.m_stEtat.pstSauve, nullptr);
  }
  // The limit lies exactly here: n = 600 needs 601 frames down to 0, and one more is refused.
  EXPECT_EQ(p.appelle("deep", {600}), 600);
  EXPECT_EQ(p.appelle("deep", {601}), Erreur(1058));
}

TEST_P(Calls, LeaveTheStackAsTheirCallerWantsIt) {
  Programme p;
  // The 1 stays below the result and has to be removed with the frame, or the caller's additions
  // would use the wrong cells.
  p.procedure("seven").code([](Code& c) { c.entier(1).entier(7).renvoie(); });
  p.procedure("nothing").code([](Code& c) { c.op(8).fin(); });
  p.procedure("early").code([](Code& c) { c.entier(3).op(85).op(8).fin(); });  // the result comes first
  p.procedure("all").code([](Code& c) {
    // Neither call wants a result, so the 7 is dropped and 100 stays on top. Then 100 + 3 from
    // early + 7 from seven makes 110.
    c.entier(100).vide().appelle("seven", 0, false).vide().appelle("nothing", 0, false);
    c.vide().appelle("early", 0).op(134).vide().appelle("seven", 0).op(134).renvoie();
  });
  p.procedure("wrong").code([](Code& c) { c.vide().appelle("nothing", 0).renvoie(); });
  p.procedure("empty").code([](Code& c) { c.vide().renvoie(); });
  p.procedure("wrong too").code([](Code& c) { c.vide().appelle("empty", 0).renvoie(); });
  // bare returns with nothing pushed. The argument 9 lies just below and must not be taken for the
  // result.
  p.procedure("bare").parametre("n", 8).code([](Code& c) { c.renvoie(); });
  p.procedure("wrong as well").code([](Code& c) { c.vide().entier(9).appelle("bare", 1).renvoie(); });
  EXPECT_EQ(p.appelle("all"), 110);
  EXPECT_EQ(p.appelle("all"), 110);
  EXPECT_EQ(p.appelle("wrong"), Erreur(1005));
  EXPECT_EQ(p.appelle("wrong too"), Erreur(1005));
  EXPECT_EQ(p.appelle("wrong as well"), Erreur(1005));
}

TEST_P(Calls, EndWithTheRunThatStops) {
  Programme p;
  p.procedure("divide").parametre("n", 8).code([](Code& c) { c.entier(1).lis("n").op(73).renvoie(); });
  p.procedure("outer").parametre("n", 8).code(
      [](Code& c) { c.entier(5).vide().lis("n").appelle("divide", 1).op(134).renvoie(); });
  // divide answers 1 for 2, so the sum is 5 + 1.
  EXPECT_EQ(p.appelle("outer", {2}), 6);
  // The failure comes while outer has a 5 on the stack and waits for its callee, so both frames
  // must go.
  EXPECT_EQ(p.appelle("outer", {0}), Erreur(1085));
  EXPECT_EQ(p.machine().vm().m_nProfondeur, 0);
  EXPECT_EQ(p.appelle("outer", {2}), 6);
  // The module's use count is back at 0 although one of the calls ended in an error.
  EXPECT_EQ(p.bloc("divide").pclModule.load()->nUtilisations(), 0);
}

TEST_P(Calls, ReachOlderCode) {
  Programme old(102), recent(500);
  old.procedure("old").cle(2, 29 << 16).code([](Code& c) { c.entier(3).renvoie(); });
  // The callee is named by the two numbers of its key rather than by its name, and 3 + 4 makes 7.
  recent.procedure("f").code(
      [](Code& c) { c.vide().entier(0).op(231).u64(2).u32(29 << 16).u32(2).entier(4).op(134).renvoie(); });
  // The buffer is built over this string's bytes, so the string has to stay alive while it is
  // read.
  const std::string file = old.fichier();
  CXSerialBuffer buffer(file.data(), file.size());
  ASSERT_GE(recent.contexte().m_clCode.nAjouteFichierCode(buffer, "old", false, nullptr), 0);
  // The second run repeats the call once its target has been found.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(recent.appelle("f"), 7);
}

}  // namespace
