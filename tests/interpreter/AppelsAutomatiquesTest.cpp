/*
 * Checks procedures that the interpreter runs by itself: put off until a frame has ended or a
 * later stage is run, started by a timer, or repeated in place. The tests write small procedures
 * as bytecode and call them. Trace enters itself as the global diagnostics and gathers what runs,
 * while Windows enters itself in the host and plays the system's timers. Both withdraw when
 * destroyed, so two of a kind must not overlap.
 */
#include "foundation/records/ObjetEnregistre.h"
#include "host/Application.h"
#include "host/modules/ModulesHote.h"
#include "interpreter/Diagnostics.h"
#include "interpreter/calls/AppelsAutomatiques.h"
#include "interpreter/calls/RechercheProcedure.h"
#include "project/code/ContexteExecution.h"
#include "support/Hote.h"
#include "support/Machine.h"
#include "support/Programme.h"

namespace {

/// Notes which procedures run, with their first argument.
struct Trace final : IDiagnostics {
  Trace() { gpiDiagnostics = this; }
  ~Trace() { gpiDiagnostics = nullptr; }
  IDialogueDBG* pclGetDialogueDBG(const CVM&) override { return nullptr; }
  void* __NotifieDebutExecution(CVM& vm, void*) override {
    const CContexteExecution& frame = vm.Contexte();
    text += frame.Module().pszNomElement();
    // A frame without variables shows as its bare name, like outer; inner0 shows the local i
    // before the first increment.
    if (frame.nNombre()) text += std::to_string(frame.Locale<int32_t>(0));
    text += ' ';
    return nullptr;
  }
  void __NotifieFinExecution(CVM&, void*) override {}
  std::string taken() { return std::exchange(text, {}); }

  std::string text;
};

/// The module of windows, as far as timers need it.
struct Windows final : IModuleFenetres {
  Windows() { InitHote().m_piFenetres = this; }
  ~Windows() { InitHote().m_piFenetres = nullptr; }
  uint32_t nLanceTimerSysteme(uint32_t period, CVM*, STTimer* record, CXError*) override {
    started = {period, record};
    // 0 reports a refusal. Otherwise handles count up from 1, and a refused start uses none up.
    return refuses ? 0 : ++handle;
  }
  uint32_t nLanceTimer(uint32_t period, CVM* machine, STTimer* record, CXError* error) override {
    return nLanceTimerSysteme(period, machine, record, error);
  }
  void FinTimer(uint32_t ended) override { this->ended.push_back(ended); }
  void SetVM(CVM*) override {}
  void FinPremierElement() override {}
  void SetFinInitialisation(void*, void*) override {}
  void SetDescription(IDescriptionProjet*) override {}
  void SetGenrePremierElement(uint32_t) override {}
  void Operation39(uint32_t, uint32_t) override {}

  struct {
    uint32_t period = 0;
    STTimer* record = nullptr;
  } started;
  bool refuses = false;
  uint32_t handle = 0;
  std::vector<uint32_t> ended;
};

void Counts(Procedure& procedure, int automatism) {
  procedure.automatisme(automatism, 50).parametre("n", 8).code([](Code& c) {
    c.op(216).variable("n").fin();
  });
}

TEST(AutomaticProcedures, RunWhenTheCallingFrameHasEnded) {
  Programme p;
  Counts(p.procedure("now"), 0);
  Counts(p.procedure("later"), kAutoFinContexte);
  Counts(p.procedure("last"), kAutoFinTraitement);
  p.procedure("inner").locale("i", 8).code([](Code& c) {
    // i goes up before each call, so last gets 1, later 2, now 3 and later 4. That last 4 also
    // shows that the increment inside now stayed in its own copy.
    for (const char* const name : {"last", "later", "now", "later"}) {
      c.op(216).variable("i").vide().reference("i").appelle(name, 1, false);
    }
    c.fin();
  });
  p.procedure("outer").code(
      [](Code& c) { c.vide().appelle("inner", 0, false).vide().entier(9).appelle("now", 1, false).fin(); });
  Trace trace;
  p.appelle("outer");
  // now runs at its place in the loop. Both calls of later wait until inner ends and then run in
  // the order they were made, before outer goes on to now9. last is still waiting.
  EXPECT_EQ(trace.taken(), "outer inner0 now3 later2 later4 now9 ");
  CVM& vm = p.machine().vm();
  EXPECT_TRUE(vm.bExecuteAppelsDifferes(1));
  EXPECT_EQ(trace.taken(), "last1 ");
  EXPECT_TRUE(vm.bExecuteAppelsDifferes(2));
  EXPECT_EQ(trace.taken(), "");

  // Such a procedure has no result.
  p.appelle("outer");
  CXError error;
  vm.FinAutomatismesProcedure("none", error);
  EXPECT_EQ(error.m_nErreur, 1027u);
  // A call by hand needs three cells in this order: room for the result, the argument, and the
  // number of arguments.
  vm.EmpileScalaire(0, 0);
  vm.EmpileScalaire(8, 1);
  vm.EmpileScalaire(8, 1);
  EXPECT_EQ(vm.nAppelleProcedure(nullptr, &p.bloc("later"), 1, true, 0), kAppelErreur);
  EXPECT_EQ(vm.m_clErreur.m_nErreur, 1005u);
}

TEST(AutomaticProcedures, StartTimersWithCopiesOfTheArguments) {
  Programme p;
  Counts(p.procedure("ticks"), kAutoTimer | kAutoUnSeulTimer);
  p.procedure("f").locale("i", 8).code([](Code& c) {
    c.op(216).variable("i").vide().reference("i").appelle("ticks", 1, false).op(216).variable("i");
    c.vide().lis("i").appelle("ticks", 1, false).fin();
  });
  Windows windows;
  // The refused start must leave nothing behind. If it did, the next run of f would find the
  // single timer taken and its first call would show as ticks1.
  windows.refuses = true;
  EXPECT_EQ(p.appelle("f"), Erreur(1028));
  windows.refuses = false;
  Trace trace;
  p.appelle("f");
  EXPECT_EQ(trace.taken(), "f0 ticks2 ");  // one timer for all: the second call just runs
  EXPECT_EQ(windows.started.period, 500u);

  CVM& vm = p.machine().vm();
  CXError error;
  int32_t done = 0;
  // The record holds the 1 that i had at the first call, although i has since become 2 and the
  // frame of f is gone.
  EXPECT_TRUE(vm.bExecuteTimer(windows.started.record, &error, 0, &done));
  EXPECT_EQ(trace.taken(), "ticks1 ");
  EXPECT_EQ(windows.ended, std::vector{1u});
  EXPECT_TRUE(vm.bExecuteTimer(windows.started.record, &error, 0, &done));
  EXPECT_FALSE(done);
  p.appelle("f");
  // The name is matched without regard to case, and handle 2 from the latest run of f is ended.
  vm.FinAutomatismesProcedure("TICKS", error);
  EXPECT_EQ(windows.ended, (std::vector{1u, 2u}));
}

TEST(Timers, HaveNumbersOfTheirOwn) {
  Programme p;
  p.procedure("f").code([](Code& c) { c.fin(); });
  Windows windows;
  CXError error;
  const auto start = [&](int32_t number, uint32_t period = 15) {
    return nLanceTimer(p.machine().vm(), "f", &error, period, number, 0);
  };
  // A number of -1 asks for a free one. After 5 comes 6, one past the highest, and the gap at 3
  // and 4 is not filled.
  EXPECT_EQ(start(-1), 1u);
  EXPECT_EQ(start(-1), 2u);
  EXPECT_EQ(start(5), 5u);
  EXPECT_EQ(start(-1), 6u);
  FinTimer(2);
  FinTimer(77);
  EXPECT_EQ(start(-1), 2u);  // free again
  EXPECT_EQ(start(5), 5u);   // anew
  // Handles 1 to 4 went to the numbers 1, 2, 5 and 6. FinTimer(2) ended handle 2, the unknown 77
  // ended nothing, and starting 5 again ended its old handle 3.
  EXPECT_EQ(windows.ended, (std::vector{2u, 3u}));
  EXPECT_EQ(windows.started.period, 150u);
  start(5, -1);
  EXPECT_GT(windows.started.period, 4000000000u);
  EXPECT_EQ(start(INT32_MAX), uint32_t{INT32_MAX});
  // No number follows INT32_MAX, so the start fails with 0 instead of wrapping round.
  EXPECT_EQ(start(-1), 0u);
  EXPECT_EQ(nLanceTimer(p.machine().vm(), "nobody", &error, 10, -1, 0), 0u);
  EXPECT_EQ(error.m_nErreur, 1027u);
  windows.ended.clear();
  ArreteTimersVM(p.machine().vm());
  EXPECT_EQ(windows.ended.size(), 5u);
}

TEST(RepeatedProcedures, BeginAgainWithFreshVariables) {
  Programme p;
  // The body runs three times. n lives on while i begins at 0 in each run, so 10 + 1 + 1 + 1 is
  // 13; a kept i would give 10 + 1 + 2 + 3 = 16.
  p.procedure("f").parametre("n", 8).locale("i", 8).code([](Code& c) {
    c.op(7).u8(6).u32(3).ici("again").op(216).variable("i").lis("n").lis("i").op(134).ecris("n");
    c.op(7).u8(7).vers("end").op(7).u8(8).u32(0).op(7).u8(10).vers("again").ici("end").lis("n").renvoie();
  });
  EXPECT_EQ(p.appelle("f", {10}), 13);
  // With the mask at 0 the body runs once, giving 11. The mask is global, so it is set back
  // afterwards for the tests that follow.
  gnMasqueAutomatismes = 0;
  EXPECT_EQ(p.appelle("f", {10}), 11);
  gnMasqueAutomatismes = ~0u;
}

}  // namespace
