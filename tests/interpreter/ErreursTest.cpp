// What errors do to a running program: who takes them, where it goes on, and what remains of them.

#include "host/AffichageErreurs.h"
#include "host/run/FinProgramme.h"
#include "interpreter/Diagnostics.h"
#include "interpreter/errors/InfoErreur.h"
#include "interpreter/errors/Traitement.h"
#include "platform/display.h"
#include "project/code/ContexteExecution.h"
#include "support/Machine.h"
#include "support/Programme.h"

namespace {

constexpr uint32_t kDivision = 1085;

// Pushes 1 and 0 and divides, which raises kDivision. What a test chains after it is there to
// complete the code and is not reached.
Code& fail(Code& c) {
  return c.entier(1).entier(0).op(73);
}
Code& block(Code& c, int operation) {
  // The operation byte, as the tests use it: 0 opens a protected block and gives its handler's
  // position, 3 closes it, 4 begins a handler, 5 ends it with the error dealt with, and 6 passes
  // the error outwards. 1 and 2 declare handler code that follows at once and is jumped over; with
  // 2 it stays in force after the procedure has ended.
  return c.op(30).u8(operation);
}
/// A handler of exceptions (15) or errors (13), declared by the code.
Code& handler(Code& c, int list, uint32_t kind) {
  // Lists 19 and 18 are the counterparts for exceptions and errors when a procedure decides; its
  // key and a text then follow the kind.
  return c.op(7).u8(list).u32(kind);
}

/// A program whose machine must be as new after every call.
struct Program : Programme {
  explicit Program(int version = 500) : Programme(version) {
    // The 5 and 6 are still on the stack when the error comes, so whoever takes it has cells to
    // clear away.
    procedure("fails").code([](Code& c) { fail(c.entier(5).entier(6)).renvoie().fin(); });
    procedure("seven").code([](Code& c) { c.entier(7).renvoie().fin(); });
  }

  /// A procedure that returns what another one returns.
  std::string through(const std::string& name) {
    // The extra call makes the tested procedure return to running code instead of straight to the
    // test, which shows that its caller goes on with the value.
    procedure("through " + name).code([&](Code& c) { c.vide().appelle(name, 0).renvoie().fin(); });
    return "through " + name;
  }

  // After the call the stack, the saved states, the pending error and the thread's stop record
  // must all be empty. The call of "seven" then shows that the machine still runs code. Tests that
  // look at the error's own details call appelle directly.
  Valeur run(const std::string& name = "f") {
    const Valeur result = appelle(name);
    CVM& vm = machine().vm();
    EXPECT_EQ(vm.pSommet(), vm.m_pBase);
    EXPECT_EQ(vm.m_stEtat.pclContexte, nullptr);
    EXPECT_EQ(vm.m_stEtat.pstSauve, nullptr);
    EXPECT_EQ(vm.m_nGenresEmpiles, 0u);
    EXPECT_EQ(vm.m_nProfondeur, 0);
    EXPECT_EQ(vm.m_nErreurEnAttente, 0u);
    EXPECT_EQ(vm.m_pstInfoErreur, nullptr);
    EXPECT_EQ(machine().thread().m_stArret.nEtat, SFicheArret::kAucun);
    EXPECT_EQ(machine().thread().m_stArret.pclContexteTraitement, nullptr);
    EXPECT_EQ(appelle("seven"), 7);
    return result;
  }
};

/// protected { body } handler { code }
void guarded(Code& c, const std::function<void(Code&)>& body, const std::function<void(Code&)>& code) {
  // The body's normal end jumps over the handler. Both ways meet at "end", so the block is closed
  // once whichever was taken.
  block(c, 0).position("handler");
  body(c);
  c.saute("end").ici("handler");
  block(c, 4);
  code(c);
  block(c, 5);
  c.ici("end");
  block(c, 3);
}

TEST(Errors, AProtectedBlockTakesThemFromAnyDepth) {
  for (const int version : {102, 103, 300, 500}) {
    Program p(version);
    p.procedure("between").code([](Code& c) { c.entier(1).vide().appelle("fails", 0).renvoie().fin(); });
    p.procedure("f").locale("r", 8).code([](Code& c) {
      // A cell from before the block is still there afterwards.
      c.entier(40);
      // When the error comes, the 9 and the 1 of "between" are on the stack above the 40, and two
      // calls are open. All that must go and the 40 must stay, so that 40 + 2 gives 42.
      guarded(
          c, [](Code& c) { c.entier(9).vide().appelle("between", 0).ecris("r"); },
          [](Code& c) { c.entier(2).ecris("r"); });
      c.lis("r").op(134).renvoie().fin();
    });
    EXPECT_EQ(p.run(), 42) << version;
  }
}

TEST(Errors, BlocksTakeThemAgainAndAgainAndGiveTheOuterOneBack) {
  Program p;
  p.procedure("f").locale("i", 8).locale("r", 8).code([](Code& c) {
    c.entier(2000).ecris("i").entier(0).ecris("r");
    block(c, 0).position("outer");
    c.ici("again");
    guarded(
        c, [](Code& c) { c.entier(9).vide().appelle("fails", 0).ecris("r"); },
        [](Code& c) { c.lis("r").entier(1).op(134).ecris("r"); });
    // Operation 21 jumps to "done" once i has come down to 0, after 2000 rounds. Each round leaves
    // a 9 for the error to clear, so anything left over would pile up.
    c.lis("i").entier(1).op(135).ecris("i").lis("i").op(21).vers("done").saute("again").ici("done");
    // Raised after the inner blocks are closed but inside the outer one, which must be in force
    // again. Its handler adds the last one: 2000 + 1 = 2001.
    fail(c).ici("outer");
    block(c, 4);
    c.lis("r").entier(1).op(134).renvoie().fin();
  });
  EXPECT_EQ(p.run(), 2001);
}

TEST(Errors, EndTheProgramWhenNobodyTakesThem) {
  Program p;
  p.procedure("f").code([](Code& c) { c.ligne(3).vide().appelle("fails", 0).renvoie().fin(); });
  // These flags are global and keep what an earlier test left in them.
  gstFinProgramme.bDemandee = gstFinProgramme.bRelance = false;
  EXPECT_EQ(p.appelle("f"), Erreur(kDivision));
  const char* stack = nullptr;
  ASSERT_TRUE(p.machine().erreur().bGetInfo(EIT_PILEZQ, &stack));
  EXPECT_STREQ(stack, "fails (Test), ligne 0\r\nf (Test), ligne 3");
  EXPECT_TRUE(gstFinProgramme.bDemandee);
  EXPECT_FALSE(gstFinProgramme.bRelance);
  EXPECT_EQ(p.run(), Erreur(kDivision));
}

TEST(Errors, LeaveAHandlerForTheNextOneOutwards) {
  Program p;
  p.procedure("inner").locale("r", 8).code([](Code& c) {
    // The handler itself fails. Its own block must not take that second error, or the handler
    // would be entered again without end.
    guarded(
        c, [](Code& c) { fail(c).ecris("r"); }, [](Code& c) { fail(c).ecris("r"); });
    c.entier(1).renvoie().fin();
  });
  p.procedure("passes").locale("r", 8).code([](Code& c) {
    guarded(
        c, [](Code& c) { fail(c).ecris("r"); }, [](Code& c) { block(c, 6); });
    c.entier(1).renvoie().fin();
  });
  for (const std::string name : {"inner", "passes"}) {
    p.procedure("f" + name).locale("r", 8).code([&](Code& c) {
      guarded(
          c, [&](Code& c) { c.vide().appelle(name, 0).ecris("r"); }, [](Code& c) { c.entier(3).ecris("r"); });
      c.lis("r").renvoie().fin();
    });
  }
  EXPECT_EQ(p.run("finner"), 3);
  EXPECT_EQ(p.run("fpasses"), 3);
  // Without a block further out, the error comes back to the test as the result.
  EXPECT_EQ(p.run("inner"), Erreur(kDivision));
  EXPECT_EQ(p.run("passes"), Erreur(kDivision));
}

TEST(Errors, StayWithTheirHandlerWhileItsCodeHandlesOthers) {
  Program p;
  p.procedure("recovers").locale("r", 8).code([](Code& c) {
    guarded(
        c, [](Code& c) { c.vide().appelle("nothing", 0).ecris("r"); },
        [](Code& c) { c.entier(1).ecris("r"); });
    c.fin();
  });
  p.procedure("nothing").code([](Code& c) { c.op(8).fin(); });
  p.procedure("f").locale("r", 8).code([](Code& c) {
    guarded(
        c, [](Code& c) { fail(c).ecris("r"); },
        [](Code& c) { block(c.vide().appelle("recovers", 0, false), 6); });
    c.fin();
  });
  EXPECT_EQ(p.run(), Erreur(kDivision));
}

TEST(Errors, TakeWhatTheHandlerOfTheProcedureSays) {
  Program p;
  p.procedure("nothing").locale("r", 8).code([](Code& c) {
    // The procedure returns without a value and its caller goes on, which gives the 10 of "f".
    handler(c, 15, kEpRetour);
    c.vide().appelle("fails", 0).ecris("r").fin();
  });
  p.procedure("value").code([](Code& c) {
    // The 11 is pushed before the handler is declared; it is the value returned in place of the
    // one that never came.
    handler(c.entier(11), 15, kEpRenvoyer);
    c.vide().appelle("fails", 0).renvoie().fin();
  });
  p.procedure("case").locale("r", 8).code([](Code& c) {
    // The error continues at casException in the same procedure, whose local r can still be
    // written and returned.
    handler(c, 15, kEpGotoCas);
    c.vide().appelle("fails", 0).renvoie().casException();
    block(c, 4);
    c.entier(12).ecris("r");
    block(c, 5);
    c.lis("r").renvoie().fin();
  });
  p.procedure("noted").locale("r", 8).code([](Code& c) {
    // Declares the code that follows as the procedure's handler and jumps over it to the body.
    block(c, 1).vers("body");
    block(c, 4);
    c.entier(13).renvoie().fin();  // leaves the handler with the procedure
    c.ici("body").vide().appelle("fails", 0).renvoie().fin();
  });
  p.procedure("f").code([](Code& c) { c.vide().appelle("nothing", 0, false).entier(10).renvoie().fin(); });
  const std::string value = p.through("value");
  EXPECT_EQ(p.run(), 10);
  EXPECT_EQ(p.run(value), 11);
  EXPECT_EQ(p.run("case"), 12);
  EXPECT_EQ(p.run("noted"), 13);
}

TEST(Errors, AHandlerProcedureDecides) {
  const struct {
    // What "decides" returns, as a number that says what to do with the error. With kEpRetour just
    // "guarded" is left, and "f" goes on to return 21. The others give the error back and differ
    // in whether the program's end or restart is asked for.
    uint32_t answer;
    Valeur result;
    bool end, restart;
  } cases[] = {
      {0x80000000, Erreur(kDivision), true, false},  // again: not for exceptions
      {0x80000001, Erreur(kDivision), true, false}, {0x80000004, Erreur(kDivision), true, false},
      {0x80000008, Erreur(kDivision), true, true},  {0x80000003, Erreur(kDivision), false, false},
      {kEpRetour, Valeur(21), false, false},
  };
  for (const auto& test : cases) {
    Program p;
    p.procedure("decides").code([&](Code& c) { c.entier(test.answer).renvoie().fin(); });
    p.procedure("guarded").locale("r", 8).code([](Code& c) {
      handler(c, 19, kEpExecuteProcedure).cle("decides").texte("");
      c.vide().appelle("fails", 0).ecris("r").fin();
    });
    p.procedure("f").code([](Code& c) { c.vide().appelle("guarded", 0, false).entier(21).renvoie().fin(); });
    gstFinProgramme.bDemandee = gstFinProgramme.bRelance = false;
    EXPECT_EQ(p.run(), test.result) << std::hex << test.answer;
    EXPECT_EQ(gstFinProgramme.bDemandee, test.end) << std::hex << test.answer;
    EXPECT_EQ(gstFinProgramme.bRelance, test.restart) << std::hex << test.answer;
  }
}

TEST(Errors, AreCaughtAfterEndlessRecursion) {
  Program p;
  p.procedure("endless").code([](Code& c) { c.vide().appelle("endless", 0).renvoie().fin(); });
  p.procedure("f").locale("r", 8).code([](Code& c) {
    guarded(
        c, [](Code& c) { c.vide().appelle("endless", 0).ecris("r"); },
        [](Code& c) { c.entier(1).ecris("r"); });
    c.lis("r").renvoie().fin();
  });
  // Three rounds show that the room used by the recursion is given back each time, so the handler
  // finds enough to run in.
  for (int i = 0; i < 3; ++i) EXPECT_EQ(p.run(), 1);
  EXPECT_EQ(p.run("endless"), Erreur(1058));
}

TEST(Errors, AHandlerThatDoesNotBeginAsOneEndsAllTheSame) {
  Program p;
  p.procedure("f").code([](Code& c) {
    block(c, 0).position("handler");
    // The handler lacks the operation 4 that should open it, and jumps back to itself. Each round
    // pushes one more cell, so the loop ends with error 1058 when there is no more room.
    fail(c).ici("handler").vide().saute("handler").fin();
  });
  EXPECT_EQ(p.run(), Erreur(1058));
}

/// The diagnostics of a program: raises errors where the test wants them, and notes what becomes of them.
struct Observer : IDiagnostics {
  // Installs itself as the global diagnostics and the destructor removes it, so only one can be in
  // use at a time.
  explicit Observer(std::function<void(CVM&, const std::string&)> enters = {}) : enters(std::move(enters)) {
    gpiDiagnostics = this;
  }
  ~Observer() { gpiDiagnostics = nullptr; }

  IDialogueDBG* pclGetDialogueDBG(const CVM&) override { return nullptr; }
  void* __NotifieDebutExecution(CVM& vm, void*) override {
    // Runs as a procedure is entered, before its own code. The tests use this moment to act on the
    // machine by the procedure's name.
    if (enters) enters(vm, vm.Contexte().pszGetNomElement());
    return nullptr;
  }
  void __NotifieFinExecution(CVM&, void*) override {}
  void __NotifieErreur(CVM&, const stInfoErreur& info) override {
    kinds.push_back(info.nGenre);
    taken.push_back(info.bPrise);
    // Holds the depth of the latest error alone, so a test must read it before raising another.
    frames = info.tabPile.size();
  }

  std::function<void(CVM&, const std::string&)> enters;
  std::vector<uint32_t> kinds;
  std::vector<bool> taken;
  size_t frames = 0;
};

TEST(NonFatalErrors, WaitForTheEndOfTheCall) {
  Observer observer([](CVM& vm, const std::string& name) {
    if (name == "raises") {
      // Raising it here does not stop "raises", which still returns its 5. The error is looked at
      // when that call ends, in the caller.
      EXPECT_TRUE(vm.bDeclencheErreur(nullptr, 1000, "told"));
    }
  });
  Program p;
  p.procedure("raises").code([](Code& c) { c.entier(5).renvoie().fin(); });
  const auto caller = [&](const char* name, uint32_t kind, bool value = false) {
    p.procedure(name).locale("r", 8).code([&](Code& c) {
      // Pushed before the handler is declared, this is the value that kEpRenvoyer returns.
      if (value) c.entier(30);
      handler(c, 13, kind);
      c.vide()
          .appelle("raises", 0)
          .ecris("r")
          .lis("r")
          .entier(1)
          .op(134)
          .renvoie()
          .casErreur()
          .entier(31)
          .renvoie()
          .fin();
    });
  };
  caller("tests", kEpCode);
  caller("value", kEpRenvoyer, true);
  caller("case", kEpGotoCas);
  caller("shows", kEpAfficheFinTraitement);  // without windows the code goes on
  const std::string value = p.through("value");
  // The code goes on after the call: 5 + 1 = 6. The handlers of "value" and "case" lead away from
  // that sum, to 30 and 31.
  EXPECT_EQ(p.run("tests"), 6);
  EXPECT_EQ(p.run(value), 30);
  EXPECT_EQ(p.run("case"), 31);
  EXPECT_EQ(p.run("shows"), 6);
  EXPECT_EQ(observer.kinds, std::vector<uint32_t>(5, stInfoErreur::kNiveau2));

  CVM& vm = p.machine().vm();
  EXPECT_STREQ(vm.m_clErreurNonFatale.m_pszMessage, "told");
  CXError refusal;
  // Just outside the range accepted: 1 and 1000 are raised without trouble in these tests, while 0
  // and 1001 are refused.
  for (const uint32_t number : {0, 1001}) {
    EXPECT_FALSE(vm.bDeclencheErreur(&refusal, number, nullptr));
    EXPECT_EQ(refusal.m_nErreur, 1128u);
  }
}

TEST(NonFatalErrors, CanLeaveTheProcedureForItsCaller) {
  Observer observer([](CVM& vm, const std::string& name) {
    if (name == "raises") {
      EXPECT_TRUE(vm.bDeclencheErreur(nullptr, 1, nullptr));
    }
  });
  Program p;
  p.procedure("raises").code([](Code& c) { c.op(8).fin(); });
  p.procedure("passes").code([](Code& c) {
    handler(c, 13, kEpRetourErreur);
    // The error leaves with the procedure, so the division after the call is not reached. The
    // handler of "f" then answers with 32 instead of the 1 that its code would return.
    fail(c.vide().appelle("raises", 0, false)).fin();
  });
  p.procedure("f").code([](Code& c) {
    handler(c.entier(32), 13, kEpRenvoyer);
    c.vide().appelle("passes", 0, false).entier(1).renvoie().fin();
  });
  EXPECT_EQ(p.run(p.through("f")), 32);
}

TEST(Errors, AreReportedWithTheirCallStack) {
  Observer observer;
  Program p;
  p.procedure("f").locale("r", 8).code([](Code& c) {
    guarded(
        c, [](Code& c) { c.vide().appelle("fails", 0).ecris("r"); }, [](Code& c) { c.entier(1).ecris("r"); });
    c.lis("r").renvoie().fin();
  });
  EXPECT_EQ(p.run(), 1);
  // The two frames are "fails" and "f". This is read before the next run, which would overwrite
  // it.
  EXPECT_EQ(observer.frames, 2u);
  EXPECT_EQ(p.run("fails"), Erreur(kDivision));
  EXPECT_EQ(observer.kinds, std::vector<uint32_t>(2, stInfoErreur::kNiveau3));
  // Tells whether somebody took the error: the protected block did in the first run, nobody in the
  // second.
  EXPECT_EQ(observer.taken, (std::vector{true, false}));
}

TEST(Errors, ShowBothEndsOfALongCallStack) {
  Program p;
  p.procedure("deep").parametre("n", 8).code([](Code& c) {
    // Jumps once n is 0, so a call with n opens n + 1 frames before the error comes.
    c.lis("n").op(21).vers("bottom");
    c.vide().lis("n").entier(1).op(135).appelle("deep", 1).renvoie();
    fail(c.ici("bottom")).renvoie().fin();
  });
  // 39 opens 40 frames, and each has its line. 44 opens 45 frames, of which 40 are shown, with a
  // line of dots in the middle to make 41.
  for (const auto& [calls, lines] : {std::pair{39, 40}, std::pair{44, 41}}) {
    EXPECT_EQ(p.appelle("deep", {calls}), Erreur(kDivision));
    const char* stack = nullptr;
    ASSERT_TRUE(p.machine().erreur().bGetInfo(EIT_PILEZQ, &stack));
    const std::string text = stack;
    EXPECT_EQ(std::count(text.begin(), text.end(), '\n') + 1, lines);
    EXPECT_EQ(text.find("\r\n...\r\n") != std::string::npos, lines == 41);
  }
}

TEST(Errors, CloseTheLoopsThatEndWithThem) {
  // Starts at a value that no count can have, so a "counts" that never ran would be noticed.
  int after = -1;
  Observer observer([&](CVM& vm, const std::string& name) {
    CContexteExecution* const caller = vm.pclGetContexteProfondeur(1);
    // Entry 1 is the caller of the procedure being entered. There may be none, and the reference
    // has to be released.
    if (name == "opens") caller->EmpileSauvegarde({});
    if (name == "raises") {
      EXPECT_TRUE(vm.bDeclencheErreur(nullptr, 7, nullptr));
    }
    if (name == "counts") after = caller->nBoucles();
    if (caller) caller->Release();
  });
  Program p;
  p.procedure("opens").code([](Code& c) { c.op(8).fin(); });
  p.procedure("counts").code([](Code& c) { c.op(8).fin(); });
  p.procedure("f").locale("r", 8).code([](Code& c) {
    c.vide().appelle("opens", 0, false);
    guarded(
        c,
        [](Code& c) {
          c.vide().appelle("opens", 0, false).vide().appelle("opens", 0, false);
          // Three loops are open at this point, one from before the block and two from inside it.
          // The error closes the two inner ones, so "counts" finds 1.
          c.vide().appelle("fails", 0).ecris("r");
        },
        [](Code& c) { c.vide().appelle("counts", 0, false); });
    c.entier(1).renvoie().fin();
  });
  p.procedure("raises").code([](Code& c) { c.op(8).fin(); });
  p.procedure("error case").code([](Code& c) {
    handler(c, 13, kEpGotoCas);
    c.vide().appelle("opens", 0, false).vide().appelle("raises", 0, false).fin();
    // Here the handler belongs to the procedure and not to a block, so the one open loop is closed
    // too and the count is 0.
    c.casErreur().vide().appelle("counts", 0, false).entier(2).renvoie().fin();
  });
  EXPECT_EQ(p.run(), 1);
  EXPECT_EQ(after, 1);
  EXPECT_EQ(p.run("error case"), 2);
  EXPECT_EQ(after, 0);
}

/// A second machine of the program's thread, as a window has one.
struct Child {
  explicit Child(Program& p) : program(p) {
    auto* const link = new STLienExecution;
    link->pclOrigine = &p.contexte().m_origine;
    // Shares the thread with the program's machine and has it as parent, which is the way an error
    // can take to reach handlers further out.
    vm = new CVM({.pclParent = &p.machine().vm(), .pclThread = &p.machine().thread(), .pstLien = link});
    // Held by this reference until the destructor releases it.
    vm->AddRef();
    EXPECT_TRUE(vm->__bReservePile());
  }
  ~Child() { vm->Release(); }

  int32_t start(const char* procedure) {
    return vm->__nExecuteCode({}, program.bloc(procedure).stCle, nullptr, nullptr, nullptr, nullptr, 0, 0);
  }
  void expect_idle() {
    EXPECT_EQ(vm->m_nEtat, kMarche);
    EXPECT_EQ(vm->pSommet(), vm->m_pBase);
    EXPECT_EQ(vm->m_stEtat.pstSauve, nullptr);
    EXPECT_EQ(vm->m_nGenresEmpiles, 0u);
  }

  Program& program;
  CVM* vm;
};

TEST(Errors, ReachTheHandlersOfOuterMachines) {
  Program p;
  p.procedure("event").locale("r", 8).code([](Code& c) { c.vide().appelle("fails", 0).ecris("r").fin(); });
  p.procedure("opens").code([](Code& c) { fail(c).renvoie().fin(); });
  p.procedure("f").locale("r", 8).code([](Code& c) {
    guarded(
        c, [](Code& c) { c.vide().appelle("opens", 0).ecris("r"); }, [](Code& c) { c.entier(8).ecris("r"); });
    c.lis("r").renvoie().fin();
  });
  Child child(p);
  Observer observer([&](CVM& vm, const std::string& name) {
    // Starts the child's event while "opens" is being entered in the main machine, so the error is
    // raised in the child with the block of "f" waiting in its parent.
    if (name == "opens" && &vm != child.vm) child.start("event");
  });
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(p.run(), 8);
    child.expect_idle();
  }
  // One report for each run: the error from the child ended "opens" before its own division could
  // raise another.
  EXPECT_EQ(observer.taken, (std::vector{true, true}));
}

TEST(Errors, GoToCodeThatHasEndedAndWaitsForThem) {
  Program p;
  p.procedure("handles").code([](Code& c) { c.op(8).fin(); });
  p.procedure("prepares").code([](Code& c) {
    // Notes the handler and goes straight to the body. The procedure then ends, but the handler
    // remains for later events of this machine.
    block(c, 2).vers("body");
    block(c, 4);
    c.vide().appelle("handles", 0, false);
    block(c, 5);
    c.fin().ici("body").op(8).fin();
  });
  p.procedure("event").code(
      [](Code& c) { c.vide().appelle("fails", 0, false).vide().appelle("handles", 0, false).fin(); });
  int handled = 0;
  Observer observer([&](CVM&, const std::string& name) { handled += name == "handles"; });
  Child child(p);
  child.start("prepares");
  EXPECT_EQ(handled, 0);
  child.start("event");
  // Exactly 1: the handler called "handles" once, and the event did not go on to its own call
  // after the error.
  EXPECT_EQ(handled, 1);
  child.expect_idle();
  EXPECT_EQ(p.machine().thread().m_stArret.nEtat, SFicheArret::kAucun);
}

TEST(NonFatalErrors, GoToCodeThatHasEndedAndWaitsForThem) {
  int handled = 0, went_on = 0;
  Observer observer([&](CVM& vm, const std::string& name) {
    handled += name == "handles";
    went_on += name == "goes on";
    if (name == "raises") {
      EXPECT_TRUE(vm.bDeclencheErreur(nullptr, 7, nullptr));
    }
  });
  Program p;
  p.procedure("raises").code([](Code& c) { c.op(8).fin(); });
  p.procedure("handles").code([](Code& c) { c.op(8).fin(); });
  p.procedure("goes on").code([](Code& c) { c.op(8).fin(); });
  p.procedure("prepares").genre(8).code([](Code& c) {
    handler(c, 13, kEpGotoCas | kEpAvecMessage).fin().casErreur().vide().appelle("handles", 0, false).fin();
  });
  p.procedure("event").code([](Code& c) {
    // Hands the error on to whoever waits outside the procedure, here the case that "prepares"
    // left behind when it ended.
    handler(c, 13, kEpAppelant);
    c.vide().appelle("raises", 0, false).vide().appelle("goes on", 0, false).fin();
  });
  Child child(p);
  child.start("prepares");
  child.start("event");
  EXPECT_EQ(handled, 1);
  EXPECT_EQ(went_on, 0);
  child.expect_idle();

  // Machines that call one another: nobody there waits for the error.
  Child other(p), inner(p);
  child.vm->m_pclAutre = other.vm;
  // Child and other now point at each other, and inner leads into that circle. A search that just
  // followed these links would not come to an end.
  inner.vm->m_pclAutre = other.vm->m_pclAutre = child.vm;
  inner.start("event");
  // Cut before the machines are released, so that none is left pointing at one that is gone.
  child.vm->m_pclAutre = other.vm->m_pclAutre = inner.vm->m_pclAutre = nullptr;
  EXPECT_EQ(went_on, 1);
}

TEST(NonFatalErrors, AskAHandlerProcedure) {
  // With kEpCode "guarded" goes on and writes 6. With kEpRetour it is left before the write, so
  // the caller's variable keeps its 9.
  for (const auto& [answer, result] : {std::pair{int(kEpCode), 6}, std::pair{int(kEpRetour), 9}}) {
    Observer observer([](CVM& vm, const std::string& name) {
      if (name == "raises") {
        EXPECT_TRUE(vm.bDeclencheErreur(nullptr, 7, nullptr));
      }
    });
    Program p;
    p.procedure("raises").code([](Code& c) { c.op(8).fin(); });
    p.procedure("decides").code([&](Code& c) { c.entier(answer).renvoie().fin(); });
    p.procedure("guarded").parametre("r", 8, Procedure::kParReference).code([](Code& c) {
      handler(c, 18, kEpExecuteProcedure).cle("decides").texte("");
      c.vide().appelle("raises", 0, false).entier(6).ecris("r").fin();
    });
    p.procedure("f").locale("r", 8).code([](Code& c) {
      c.entier(9).ecris("r").vide().reference("r").appelle("guarded", 1, false).lis("r").renvoie().fin();
    });
    EXPECT_EQ(p.run(), result);
  }
}

TEST(Errors, TakeAHandlerThatTheProgramHasInstalled) {
  Observer observer([](CVM& vm, const std::string& name) {
    SValeurVM value;
    value.SetEntier(17);
    if (name == "guarded") {
      // Installed as the procedure is entered, so it is in place before "fails" is called. The
      // value passed with it becomes the result.
      EXPECT_TRUE(vm.__bInstalleTraitement(kEpRenvoyer, &value));
    }
  });
  Program p;
  p.procedure("guarded").code([](Code& c) { c.vide().appelle("fails", 0).renvoie().fin(); });
  EXPECT_EQ(p.run(p.through("guarded")), 17);
}

/// Windows that answer what the test wants.
struct Windows : IAffichageErreurs {
  Windows() {
    gpiAffichageErreurs = this;
    // The tests otherwise run without display, and the destructor goes back to that.
    gbSansAffichage = false;
  }
  ~Windows() {
    gpiAffichageErreurs = nullptr;
    gbSansAffichage = true;
  }
  int32_t nAfficheException(CVM&, const CXError& error, bool, bool, bool process) override {
    messages.push_back(error.m_pszMessage);
    only_process = process;
    return kContinue;
  }
  int32_t nAfficheErreurNonFatale(CVM&, const CXError&) override { return kContinue; }
  int32_t nQuestionErreur(CVM&, const CXError&) override { return kContinue; }
  int32_t nDialogue(uint32_t kind, CVM&, const CXError&) override {
    kinds.push_back(kind);
    return button;
  }

  std::vector<std::string> messages;
  std::vector<uint32_t> kinds;
  bool only_process = false;
  int32_t button = kAnnule;
};

TEST(Errors, OfAProcessEndJustTheProcess) {
  Program p;
  // The second part of this key makes the procedure a process, for which the error ends the
  // process and not the program.
  p.procedure("process").cle(1, 23 << 16).code([](Code& c) {
    handler(c, 15, kEpRetour);  // is not asked
    fail(c).renvoie().fin();
  });
  p.machine();
  Windows windows;
  gstFinProgramme.bDemandee = gstFinProgramme.bRelance = false;
  EXPECT_EQ(p.appelle("process").type, -1);
  ASSERT_EQ(windows.messages.size(), 1u);
  EXPECT_EQ(windows.messages[0].find("L'erreur s'est produite dans un traitement"), 0u);
  EXPECT_TRUE(windows.only_process);
  EXPECT_FALSE(gstFinProgramme.bDemandee);
  EXPECT_EQ(p.run("seven"), 7);
}

TEST(Errors, OfAnOutsideCallGoBackToTheCaller) {
  Program p;
  p.procedure("passes").locale("r", 8).code([](Code& c) {
    guarded(
        c, [](Code& c) { fail(c).ecris("r"); }, [](Code& c) { block(c, 6); });
    c.fin();
  });
  CVM& vm = p.machine().vm();
  Windows windows;
  SErreurAppelExterne told;
  gpstErreurAppelExterne = &told;
  gstFinProgramme.bDemandee = gstFinProgramme.bRelance = false;
  gbTraitementsAppelExterne = true;
  // Flag 1 alone reports the error without a window; with 5 one window is shown as well. Both are
  // tried for an error that no block takes and for one that a block has passed on.
  for (const auto& [flags, shown] : {std::pair{1, 0u}, {5, 1u}}) {
    for (const char* const procedure : {"fails", "passes"}) {
      told = {};
      windows.messages.clear();
      vm.m_nDrapeauxAppel = flags;
      EXPECT_EQ(p.appelle(procedure).type, -1);
      EXPECT_EQ(told.nErreur, kDivision);
      EXPECT_FALSE(told.szRapport.bEstVide());
      EXPECT_EQ(windows.messages.size(), shown) << procedure;
    }
  }
  gbTraitementsAppelExterne = false;
  // Points at a local of this test and must not outlive it; the other two settings would change
  // later outside calls.
  gpstErreurAppelExterne = nullptr;
  vm.m_nDrapeauxAppel = 0;
  EXPECT_FALSE(gstFinProgramme.bDemandee);
}

TEST(Errors, CanAskForTheEndOfTheProgram) {
  Program p;
  for (const bool restart : {false, true}) {
    gstFinProgramme.bDemandee = gstFinProgramme.bRelance = false;
    Observer observer([&](CVM& vm, const std::string&) {
      // The level carries the answer: the bit 8 asks for a restart, the bit 4 for a plain end.
      // Either way the machine is stopped before "seven" runs, which therefore gives no value.
      vm.m_clErreur.m_nNiveau = restart ? 0x40000008 : 0x40000004;
      EXPECT_TRUE(vm.__bTraiteErreur(vm.m_clErreur));
      EXPECT_EQ(vm.m_nEtat, kArret);
    });
    EXPECT_EQ(p.appelle("seven").type, -1);
    EXPECT_TRUE(gstFinProgramme.bDemandee);
    EXPECT_EQ(gstFinProgramme.bRelance, restart);
  }
}

TEST(NonFatalErrors, AskTheUser) {
  // Each row gives a kind of handler and the button pressed, then the dialogue expected, the
  // answer of __TraiteErreurNonFatale and the state of the machine. Only the retry button answers
  // 1.
  const struct {
    uint32_t handler;
    int32_t button;
    uint32_t dialogue;
    int32_t again, state;
  } cases[] = {
      {kEpAffiche, IAffichageErreurs::kReessaye, 2, 1, kMarche},
      {kEpAffiche, IAffichageErreurs::kAnnule, 2, 0, kMarche},
      {kEpAfficheFinTraitement, IAffichageErreurs::kFinTraitement, 3, 0, kAbandon},
      {kEpAfficheFinProgramme, IAffichageErreurs::kFinProgramme, 4, 0, kArret},
      {kEpAfficheRelance, IAffichageErreurs::kAnnule, 5, 0, kMarche},
  };
  Program p;
  p.procedure("f").code([](Code& c) { c.op(8).fin(); });
  CVM& vm = p.machine().vm();
  Windows windows;
  for (const auto& test : cases) {
    windows.kinds.clear();
    windows.button = test.button;
    Observer observer([&](CVM& vm, const std::string&) {
      EXPECT_TRUE(vm.bDeclencheErreur(nullptr, 5, "five"));
      // The test handles the error itself two lines further down. Left pending, it would be
      // handled once more when the call ends.
      vm.m_nErreurEnAttente = 0;
      EXPECT_TRUE(vm.bChangeTraitementErreur(test.handler, nullptr, nullptr));
      EXPECT_EQ(vm.__TraiteErreurNonFatale(), test.again);
      EXPECT_EQ(vm.m_nEtat, test.state);
    });
    p.appelle("f");
    EXPECT_EQ(windows.kinds, std::vector{test.dialogue});
  }
  gbSansAffichage = true;
  EXPECT_EQ(nDialogueErreur(2, vm, CXError()), IAffichageErreurs::kAnnule);
  // Still the one dialogue of the last row: without display the answer is kAnnule and no window is
  // asked.
  EXPECT_EQ(windows.kinds.size(), 1u);
  gbSansAffichage = false;
  gbModeWeb = true;
  Observer observer([](CVM& vm, const std::string&) {
    CXError error;
    // A handler that needs a window cannot be chosen in web mode, and the error says so with 1130.
    EXPECT_FALSE(vm.bChangeTraitementErreur(kEpAffiche, nullptr, &error));
    EXPECT_EQ(error.m_nErreur, 1130u);
  });
  p.appelle("f");
  gbModeWeb = false;
}

}  // namespace
