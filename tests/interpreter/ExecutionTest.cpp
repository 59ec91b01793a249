// The run loop: what it runs, what stops it, and how it leaves the machine.

#include "host/AffichageErreurs.h"
#include "instructions/Instruction.h"
#include "interpreter/Diagnostics.h"
#include "project/code/ContexteExecution.h"
#include "support/Machine.h"
#include "support/Programme.h"

namespace {

/// A program of one procedure without variables, and one that returns 7.
struct Sample : Programme {
  explicit Sample(const std::function<void(Code&)>& code, int version = 500) : Programme(version) {
    procedure("f").code(code);
    procedure("seven").code([](Code& c) { c.entier(7).renvoie(); });
  }
  Valeur result() { return appelle("f"); }
  CVM& vm() { return machine().vm(); }
};

TEST(RunLoop, LeavesTheMachineAsItWas) {
  Sample run([](Code& c) { c.entier(1).entier(2).entier(42).renvoie(); });
  EXPECT_EQ(run.result(), 42);
  EXPECT_EQ(run.vm().m_nEtat, kMarche);
  EXPECT_EQ(run.vm().pSommet(), run.vm().m_pBase);
  EXPECT_EQ(run.vm().m_stEtat.pclContexte, nullptr);
}

TEST(RunLoop, RefusesAFullStackAndWorksOn) {
  Sample run([](Code& c) { c.ici("again").vide().saute("again").fin(); });
  CVM& vm = run.vm();
  EXPECT_EQ(run.result(), Erreur(1058));
  EXPECT_EQ(vm.m_nPagesRestantes, 0u);
  EXPECT_EQ(run.appelle("seven"), 7);

  // Without room for a single cell the run itself is refused.
  vm.m_stEtat.pSommet = vm.m_pLimite;
  EXPECT_EQ(run.appelle("seven"), Erreur(1058));
  EXPECT_EQ(vm.m_nProfondeur, 0);
  vm.m_stEtat.pSommet = vm.m_pBase;
  EXPECT_EQ(run.appelle("seven"), 7);
}

TEST(RunLoop, HearsOtherThreads) {
  Sample run([](Code& c) { c.ici("again").saute("again").fin(); });
  CVM& vm = run.vm();
  std::thread other([&vm] {
    while (!vm.m_stEtat.pclContexte) std::this_thread::yield();
    vm.DemandeEtat(kArret);
  });
  EXPECT_EQ(run.result().type, -1);
  other.join();
  EXPECT_EQ(run.appelle("seven"), 7);
}

/// A debugger that notes what it is asked. It stands in for the whole of the diagnostics.
struct Debugger : IDialogueDBG, IDiagnostics {
  Debugger() { gpiDiagnostics = this; }
  ~Debugger() { gpiDiagnostics = nullptr; }

  bool bArretEntree(const CContexteThreadExec*) override { return stop_at_entry; }
  bool bArretInstruction(const CContexteThreadExec*) override {
    ++asked;
    return stop_everywhere;
  }
  bool bEspionsActifs() override { return false; }
  bool bVerifieEspions(CVM&) override { return true; }
  void DemandeArretGeneral() override { stop_everywhere = true; }
  int32_t nTraiteArret(CContexteThreadExec*, uint32_t, int32_t, int32_t) override {
    CContexteExecution& frame = machine->Contexte();
    lines.push_back(frame.nGetLigneCourante(false));
    stop_at_entry = stop_everywhere = false;
    at_stop(frame);
    return 1;
  }
  CXError& Erreur() override { return error; }
  bool bOccupe() override { return false; }
  void FinCodeExterne() override {}

  IDialogueDBG* pclGetDialogueDBG(const CVM& vm) override {
    machine = const_cast<CVM*>(&vm);
    return connected ? this : nullptr;
  }
  void* __NotifieDebutExecution(CVM&, void*) override { return observed ? &runs : nullptr; }
  void __NotifieFinExecution(CVM&, void* pSuivi) override { ++*static_cast<int*>(pSuivi); }

  std::atomic<bool> connected = true;
  bool stop_at_entry = false, stop_everywhere = false, observed = false;
  std::function<void(CContexteExecution&)> at_stop = [](CContexteExecution&) {};
  CVM* machine = nullptr;
  std::vector<int> lines;  // where the program stood
  int asked = 0, runs = 0;
  CXError error;
};

TEST(RunLoop, StepsFromLineToLine) {
  Debugger debugger;
  Sample run([](Code& c) {
    c.ligne(1).entier(1).entier(2).ligne(2).op(134).ligne(4).entier(3).op(134).ligne(5).renvoie();
  });
  debugger.stop_at_entry = true;
  debugger.at_stop = [](CContexteExecution& frame) {
    frame.m_bArretLigneSuivante = true;
    frame.m_wLigneDepart = frame.nGetLigneCourante(false);
  };
  EXPECT_EQ(run.result(), 6);
  EXPECT_EQ(debugger.lines, (std::vector{1, 2, 4}));  // the last byte of the code has no line

  // Out of the procedure: the next instruction of whoever goes on.
  debugger.stop_at_entry = true;
  debugger.at_stop = [](CContexteExecution& frame) { frame.m_bArretSortie = true; };
  EXPECT_EQ(run.result(), 6);
  EXPECT_TRUE(debugger.stop_everywhere);
}

TEST(RunLoop, AsksTheDebuggerBeforeEachInstructionButABreakpoint) {
  Debugger debugger;
  Sample run([](Code& c) { c.op(8).op(8).op(76).fin(); });
  run.result();
  EXPECT_EQ(debugger.asked, 2);
}

TEST(RunLoop, TakesUpADebuggerWhileItRuns) {
  Debugger debugger;
  debugger.connected = false;
  Sample run([](Code& c) { c.ici("again").ligne(1).saute("again").fin(); });
  CVM& vm = run.vm();
  std::thread editor([&] {
    while (!debugger.machine) std::this_thread::yield();
    debugger.stop_everywhere = debugger.connected = true;
    vm.__DemandeReprise();
  });
  debugger.at_stop = [&vm](CContexteExecution&) { vm.SetEtatExecution(kArret); };
  EXPECT_EQ(run.result().type, -1);
  editor.join();
  EXPECT_EQ(debugger.lines, std::vector{1});
}

TEST(RunLoop, ChoosesTheTableByTheFormat) {
  Debugger observer;
  for (const int version : {100, 102, 103, 300, 500}) {
    Sample run([version](Code& c) { c.entier(version).renvoie(); }, version);
    const TableInstructions* table = nullptr;
    observer.at_stop = [&](CContexteExecution&) { table = observer.machine->m_stEtat.ptabInstructions; };
    observer.stop_at_entry = true;
    EXPECT_EQ(run.result(), version);
    EXPECT_EQ(table, version > 102 ? &gtabInstructionsV8 : &gtabInstructionsV7) << version;
  }
}

TEST(RunLoop, TellsObserversOfEachRun) {
  Debugger observer;
  observer.connected = false;
  Sample run([](Code& c) { c.entier(1).renvoie(); });
  EXPECT_EQ(run.result(), 1);
  EXPECT_EQ(observer.runs, 0);
  observer.observed = true;
  EXPECT_EQ(run.result(), 1);
  EXPECT_EQ(observer.runs, 1);
}

TEST(RunLoop, AFrameCanOutliveAStop) {
  Debugger debugger;
  Sample run([](Code& c) { c.op(8).op(8).entier(5).renvoie(); });
  debugger.stop_at_entry = true;
  // The stop came from a frame further in, which is gone.
  debugger.at_stop = [&](CContexteExecution& frame) {
    frame.m_bRepriseApresArret = true;
    run.vm().m_nEtat = kArret;
  };
  EXPECT_EQ(run.result(), 5);
}

TEST(RunLoop, TakesWhatWasThrownAsAnError) {
  Debugger debugger;
  Sample run([](Code& c) { c.entier(5).renvoie(); });
  CVM& vm = run.vm();
  struct {
    std::function<void()> raise;
    uint32_t error;
  } cases[] = {
      {[] { throw CXError(1052); }, 1052},
      {[] { throw std::bad_alloc(); }, 1063},
      {[] { throw 0xC0000094u; }, 1085},
  };
  for (const auto& test : cases) {
    // Thrown two entries further in.
    debugger.stop_at_entry = true;
    debugger.at_stop = [&](CContexteExecution& frame) {
      ASSERT_TRUE(vm.__EmpileExecution(kExecutionExterne, nullptr));
      vm.__SauveEtat();
      frame.AddRef();
      test.raise();
    };
    EXPECT_EQ(run.result(), Erreur(test.error));
    EXPECT_EQ(vm.m_nGenresEmpiles, 0u);
    EXPECT_EQ(vm.m_stEtat.pstSauve, nullptr);
  }
  EXPECT_EQ(run.appelle("seven"), 7);
}

TEST(RunLoop, StopsWhenNotEvenAnErrorCanBeProcessed) {
  struct Display final : IAffichageErreurs {
    Display() { gpiAffichageErreurs = this; }
    ~Display() {
      gpiAffichageErreurs = nullptr;
      gbSansAffichage = true;
    }
    int32_t nAfficheException(CVM&, const CXError&, bool, bool, bool) override { throw std::bad_alloc(); }
    int32_t nAfficheErreurNonFatale(CVM&, const CXError&) override { return 0; }
    int32_t nQuestionErreur(CVM&, const CXError&) override { return 0; }
    int32_t nDialogue(uint32_t, CVM&, const CXError&) override { return 0; }
  } display;
  Sample run([](Code& c) { c.vide().appelle("nothing", 0).renvoie(); });
  run.procedure("nothing").code([](Code& c) { c.op(8).fin(); });
  run.machine();
  gbSansAffichage = false;
  EXPECT_EQ(run.result().type, Erreur(0).type);
  EXPECT_EQ(run.vm().m_nProfondeur, 0);
  EXPECT_EQ(run.vm().m_stEtat.pstSauve, nullptr);
  EXPECT_EQ(run.appelle("seven"), 7);
}

}  // namespace
