#include "foundation/records/ObjetEnregistre.h"
#include "host/Timers.h"
#include "interpreter/Diagnostics.h"
#include "interpreter/calls/AppelsAutomatiques.h"
#include "interpreter/calls/RechercheProcedure.h"
#include "project/code/ContexteExecution.h"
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
    if (frame.nNombre()) text += std::to_string(frame.Locale<int32_t>(0));
    text += ' ';
    return nullptr;
  }
  void __NotifieFinExecution(CVM&, void*) override {}
  std::string taken() { return std::exchange(text, {}); }

  std::string text;
};

struct Started {
  CXObjetEnregistre* timer = nullptr;
  uint32_t period = 0;
  bool refused = false;
} started;

}  // namespace

// The host, as far as calls need it.
[[gnu::weak]] uint32_t nCreeTimer(CVM&, CXObjetEnregistre* procedure, uint32_t period, int32_t, uint32_t) {
  if (started.refused) return procedure->Release();
  started.timer = procedure;
  started.period = period;
  return 7;
}
[[gnu::weak]] void ArreteTimersProcedure(CVM&, const STBlocCode&) {
  std::exchange(started.timer, nullptr)->Release();
}

namespace {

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
    for (const char* const name : {"last", "later", "now", "later"}) {
      c.op(216).variable("i").vide().reference("i").appelle(name, 1, false);
    }
    c.fin();
  });
  p.procedure("outer").code(
      [](Code& c) { c.vide().appelle("inner", 0, false).vide().entier(9).appelle("now", 1, false).fin(); });
  Trace trace;
  p.appelle("outer");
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
  started.refused = true;
  EXPECT_EQ(p.appelle("f"), Erreur(1028));
  started.refused = false;
  Trace trace;
  p.appelle("f");
  EXPECT_EQ(trace.taken(), "f0 ticks2 ");  // one timer for all: the second call just runs
  ASSERT_NE(started.timer, nullptr);
  EXPECT_EQ(started.period, 50u);

  CVM& vm = p.machine().vm();
  for (int i = 0; i < 2; ++i) {
    ASSERT_TRUE(nEmpileArgumentsDifferes(vm, *started.timer));
    EXPECT_EQ(Valeur(vm.Cellule()), 1);
    vm.Depile();
  }
  CXError error;
  vm.FinAutomatismesProcedure("TICKS", error);
  EXPECT_EQ(started.timer, nullptr);
  EXPECT_EQ(nLanceTimer(vm, "nobody", &error, 10, -1, 0), 0u);
  EXPECT_EQ(error.m_nErreur, 1027u);
  EXPECT_EQ(nLanceTimer(vm, "ticks", &error, 10, -1, 0), 7u);
  started.timer->Release();
}

}  // namespace
