// Threads that run code of a program. tests/races runs these under valgrind.

#include <thread>

#include "foundation/Partage.h"
#include "foundation/strings/CachesBlocs.h"
#include "host/Application.h"
#include "interpreter/Diagnostics.h"
#include "interpreter/threads/ContexteThread.h"
#include "interpreter/threads/GestionnaireThreads.h"
#include "interpreter/threads/ThreadsLangage.h"
#include "interpreter/threads/VerrouThread.h"
#include "platform/messages.h"
#include "platform/settings.h"
#include "project/code/ContexteExecution.h"
#include "support/Machine.h"
#include "support/Programme.h"

namespace {

using platform::Event;
using platform::Ref;

/// The engine as the library sets it up, with threads.
class ProgramThreads : public testing::Test {
 protected:
  ProgramThreads() {
    EXPECT_GE(bInitContextesThread(), 0);
    EXPECT_TRUE(bInitCachesBlocs());
    platform::on_threads([] { pstInitContexteThread(); }, LibereContexteThread);
  }
  ~ProgramThreads() {
    EXPECT_TRUE(bTermineGestionnaireThreads());
    EXPECT_TRUE(gbMonoThread);
    EXPECT_FALSE(gbMultithread);
    LibereBlocsMorts();
    platform::on_threads(nullptr, nullptr);
    EXPECT_TRUE(bTermContextesThread());
    TermCachesBlocs();
  }

  CGestionnaireThreads& threads = InitGestionnaireThreads();
};

/// A machine with a thread of its own, from its registration to its end.
class Runner {
 public:
  Runner(Programme& program, std::function<void(Machine&)> work) : m_machine(program) {
    CContexteThreadExec& context = m_machine.thread();
    context.AddRef();  // the machine's own
    m_thread = std::thread([this, &context, work = std::move(work)] {
      platform::enter();
      context.SetThread(platform::current_thread());
      gpclGestionnaireThreads.load()->AjouteThread(context);
      platform::set(*m_started);
      work(m_machine);
      gpclGestionnaireThreads.load()->FinThread(context);
      gpclGestionnaireThreads.load()->ThreadTermine(context);
    });
    platform::wait(m_started, platform::kForever);
  }
  ~Runner() { m_thread.join(); }

  CContexteThreadExec& context() { return m_machine.thread(); }

 private:
  Machine m_machine;
  const Ref<Event> m_started = platform::event(true, false);
  std::thread m_thread;
};

/// Waits for what another thread is about to do.
void until(const std::function<bool()>& holds) {
  while (!holds()) platform::sleep(1);
}

TEST_F(ProgramThreads, RunTheSameModuleAtOnce) {
  for (const int mode : {1, 2}) {
    threads.nModeThread(mode);
    Programme p;
    p.procedure("fib").parametre("n", 8).code([](Code& c) {
      c.lis("n").entier(1).op(195).vers("end");
      c.vide().lis("n").entier(1).op(135).appelle("fib", 1);
      c.vide().lis("n").entier(2).op(135).appelle("fib", 1);
      c.op(134).renvoie().ici("end").lis("n").renvoie();
    });
    p.procedure("text").parametre("a", 19).locale("b", 19).locale("i", 8).code([](Code& c) {
      c.chaine("shared ").ecris("b");
      c.ici("again").lis("a").reference("b").op(12);
      c.op(216).variable("i").entier(5).lis("i").op(195).vers("end").saute("again");
      c.ici("end").lis("b").chaine("!").op(45).renvoie();
    });
    p.procedure("fails").locale("v", 31).code(
        [](Code& c) { c.entier(1).ecris("v").lis("v").entier(0).op(48).renvoie(); });
    for (const auto& [name, other] : {std::pair{"ping", "pong"}, {"pong", "ping"}}) {
      p.procedure(name).parametre("n", 8).code([other](Code& c) {
        c.lis("n").entier(0).op(195).vers("end");
        c.vide().lis("n").entier(1).op(135).appelle(other, 1).entier(1).op(134).renvoie();
        c.ici("end").lis("n").renvoie();
      });
    }
    std::list<Runner> runners;
    for (int i = 0; i < 8; ++i) {
      runners.emplace_back(p, [i](Machine& machine) {
        for (int n = 0; n < 3; ++n) {
          EXPECT_EQ(machine.appelle(i % 2 ? "ping" : "pong", {20}), 20);
          EXPECT_EQ(machine.appelle("fib", {10}), 55);
          EXPECT_EQ(machine.appelle("text", {"own "}), "shared own own own own own !");
          EXPECT_EQ(machine.appelle("fails"), Erreur(1085));
        }
      });
    }
    EXPECT_TRUE(gbMultithread);
    EXPECT_FALSE(gbMonoThread);
    runners.clear();
    threads.LibereHandlesThreadsTermines();
    EXPECT_TRUE(gbMonoThread);
  }
}

/// Runs until it is told to stop, and counts its calls.
void Count(Machine& machine, std::atomic<int>& calls) {
  while (machine.appelle("one") == 1) ++calls;
}

TEST_F(ProgramThreads, StopForASuspensionAndForGood) {
  Programme p;
  p.procedure("one").code([](Code& c) { c.entier(1).renvoie(); });
  p.procedure("endless").code([](Code& c) { c.ici("again").saute("again"); });
  std::atomic<int> calls = 0;
  Runner counting(p, [&](Machine& machine) { Count(machine, calls); });
  until([&] { return calls > 0; });
  CContexteThreadExec& context = counting.context();
  for (int i = 0; i < 2; ++i) {
    EXPECT_TRUE(context.bSuspend(nullptr));
    EXPECT_TRUE(context.bSuspend(nullptr));
    EXPECT_EQ(context.eEtat(), CContexteThreadExec::kSuspendu);
    int standing = -1;
    until([&] {
      const int before = std::exchange(standing, calls);
      platform::sleep(20);
      return standing == before;
    });
    EXPECT_TRUE(context.bReprend(nullptr));
    EXPECT_TRUE(context.bReprend(nullptr));
    until([&] { return calls > standing; });
  }
  EXPECT_TRUE(context.bSuspend(nullptr));
  context.DemandeArret();  // a command also ends a suspension

  Runner looping(p, [](Machine& machine) { machine.appelle("endless"); });
  platform::sleep(1);
  looping.context().DemandeArret();
  looping.context().DemandeArret();
}

TEST_F(ProgramThreads, HearCommandsWhileTheyWait) {
  Programme p;
  const Ref<Event> first = platform::event(false, false), second = platform::event(false, false);
  std::vector<uint32_t> answers;
  std::atomic<size_t> answered = 0;
  {
    Runner runner(p, [&](Machine& machine) {
      CContexteThreadExec& context = machine.thread();
      const Ref<platform::Waitable> objects[] = {first, second};
      const auto note = [&](uint32_t answer) {
        answers.push_back(answer);
        ++answered;
      };
      note(context.nAttendObjetsSync(0, objects));
      note(context.nAttendObjetsSync(1, objects));
      note(context.nAttendObjetsSync(platform::kForever, objects));
      note(context.nAttendObjetsSync(platform::kForever, objects));
      note(context.nAttendCommande());
      note(context.nAttendCommande());
      context.PosteCommande();  // to itself: nothing happens
      note(context.PompeMessagesThread());
    });
    CContexteThreadExec& context = runner.context();
    const auto reaches = [&](size_t count, CContexteThreadExec::Etat state) {
      until([&] { return answered == count && context.eEtat() == state; });
    };
    reaches(2, CContexteThreadExec::kAttend);
    platform::set(*second);
    reaches(3, CContexteThreadExec::kAttend);
    context.Reveille(5);  // it does not pause
    context.PosteCommande();
    reaches(4, CContexteThreadExec::kPause);
    context.Reveille(7);
    reaches(5, CContexteThreadExec::kPause);
    context.PosteCommande();
  }
  EXPECT_EQ(answers, (std::vector<uint32_t>{0, 0, 2, 0, 7, 0, 0}));
}

TEST_F(ProgramThreads, RunAutomaticProceduresAndEndWithThem) {
  Programme p;
  p.procedure("background").parametre("n", 8).parametre("s", 19).automatisme(1).code([](Code& c) {
    c.ici("again").lis("n").entier(5).op(195).vers("end").saute("again").ici("end").fin();
  });
  p.procedure("start").parametre("n", 8).locale("s", 19).code([](Code& c) {
    c.chaine("copied").ecris("s");
    c.vide().lis("n").reference("s").appelle("background", 2, false).entier(1).renvoie();
  });
  p.procedure("wrong").code([](Code& c) { c.vide().appelle("background", 0, false).entier(1).renvoie(); });
  const auto running = [&] {
    const std::lock_guard lock(threads.m_clVerrou);
    return threads.m_tabThreads.size();
  };
  p.procedure("one").code([](Code& c) { c.entier(1).renvoie(); });
  const auto ended = [&] {  // the main thread finds out by itself
    EXPECT_EQ(p.appelle("one"), 1);
    return !gbMultithread;
  };
  EXPECT_EQ(p.appelle("start", {1}), 1);
  until(ended);
  EXPECT_EQ(p.appelle("wrong"), Erreur(1003));  // arguments are missing: nothing starts
  EXPECT_FALSE(gbMultithread);
  for (int i = 0; i < 3; ++i) EXPECT_EQ(p.appelle("start", {9}), 1);
  EXPECT_EQ(running(), 3u);
  ArreteThreadProcedure(p.machine().vm(), p.bloc("start"));
  EXPECT_EQ(running(), 3u);
  ArreteThreadProcedure(p.machine().vm(), p.bloc("background"));
  until(ended);
}

/// Counts the runs of "handles"; "opens" starts code on another machine, as a window would.
struct Watch : IDiagnostics {
  explicit Watch(const SCleCode& opened) : opened(opened) { gpiDiagnostics = this; }
  ~Watch() { gpiDiagnostics = nullptr; }

  IDialogueDBG* pclGetDialogueDBG(const CVM&) override { return nullptr; }
  void* __NotifieDebutExecution(CVM& vm, void*) override {
    const std::string name = vm.Contexte().pszGetNomElement();
    if (name == "handles") ++handled;
    if (name != "opens") return nullptr;
    CVM* const window = pclCreeVMThread(vm, *vm.m_pclThread);
    window->__nExecuteCode({}, opened, nullptr, nullptr, nullptr, nullptr, 0, 0);
    window->Release();
    return nullptr;
  }
  void __NotifieFinExecution(CVM&, void*) override {}

  const SCleCode opened;
  std::atomic<int> handled = 0;
};

TEST_F(ProgramThreads, HandleErrorsAndDeferredCallsLikeOthers) {
  Programme p;
  p.procedure("fails").code([](Code& c) { c.entier(1).entier(0).op(73).renvoie(); });
  p.procedure("opens").code([](Code& c) { c.op(8).fin(); });
  p.procedure("handles").code([](Code& c) { c.op(8).fin(); });
  p.procedure("handles later").automatisme(4).code([](Code& c) {
    c.vide().appelle("handles", 0, false).fin();
  });
  const auto handler = [](Code& c) { c.op(30).u8(4).vide().appelle("handles", 0, false).op(30).u8(5).fin(); };
  p.procedure("protected block").code([&](Code& c) {
    c.op(30).u8(0).position("handler").vide().appelle("opens", 0, false).fin().ici("handler");
    handler(c);
  });
  p.procedure("exception case").code([&](Code& c) {
    c.op(30).u8(2).vers("body");
    handler(c);
    c.ici("body").vide().appelle("fails", 0, false).fin();
  });
  p.procedure("deferred call").code([](Code& c) { c.vide().appelle("handles later", 0, false).fin(); });

  CVM& vm = p.machine().vm();
  Watch watch(p.bloc("fails").stCle);
  for (const char* const name : {"protected block", "exception case", "deferred call"}) {
    watch.handled = 0;
    ASSERT_TRUE(nThreadExecuteNomAuto(vm, 0, p.bloc(name), nullptr, 0));
    until([&] {
      threads.LibereHandlesThreadsTermines();
      return !gbMultithread;
    });
    EXPECT_EQ(watch.handled, 1) << name;
  }
}

class ThreadLocks : public ProgramThreads {
 protected:
  static bool Waits(Runner& runner) { return runner.context().eEtat() == CContexteThreadExec::kAttend; }

  Programme p;
  CModuleCode* Module(const char* name) {
    CModuleCode* module = nullptr;
    EXPECT_EQ(nGetCodeElement(&p.bloc(name), &module, nullptr), kCodeTrouve);
    return module;
  }
};

TEST_F(ThreadLocks, AreHandedOnInTheOrderOfAsking) {
  CVM& vm = p.machine().vm();
  p.machine().thread().SetThread(platform::current_thread());
  std::string order;
  std::atomic<int> served = 0;
  DeverrouilleAppelComposant(vm);
  EXPECT_TRUE(bVerrouilleAppelComposant(vm));
  EXPECT_TRUE(bVerrouilleAppelComposant(vm));
  {
    std::list<Runner> runners;
    const auto add = [&](char name) -> CContexteThreadExec& {
      Runner& runner = runners.emplace_back(p, [&order, &served, name](Machine& machine) {
        if (!bVerrouilleAppelComposant(machine.vm())) return;
        order += name;
        ++served;
        DeverrouilleAppelComposant(machine.vm());
      });
      until([&] { return Waits(runner); });
      return runner.context();
    };
    CContexteThreadExec& called = add('A');
    CContexteThreadExec& suspended = add('B');
    CContexteThreadExec& stopped = add('C');
    add('D');
    DeverrouilleAppelComposant(vm);
    called.PosteCommande();  // it keeps its place
    EXPECT_TRUE(suspended.bSuspend(nullptr));
    stopped.DemandeArret();
    until([&] { return stopped.eEtat() == CContexteThreadExec::kTermine; });
    EXPECT_EQ(served, 0);
    DeverrouilleAppelComposant(vm);
    until([&] { return served == 2; });
    EXPECT_TRUE(suspended.bReprend(nullptr));
  }
  EXPECT_EQ(order, "ADB");
}

TEST_F(ThreadLocks, AreGivenBackInWhateverMode) {
  CVM& vm = p.machine().vm();
  p.machine().thread().SetThread(platform::current_thread());
  for (const bool first : {true, false}) {
    const platform::Override mode(gbMultithread, int32_t{first});
    EXPECT_TRUE(vm.bPrendVerrouComposant());
    gbMultithread = !first;
    EXPECT_TRUE(vm.bPrendVerrouComposant());
    vm.QuitteVerrouComposant();
    EXPECT_EQ(nNiveauAppelComposant(vm), first);
    vm.QuitteVerrouComposant();
    EXPECT_EQ(nNiveauAppelComposant(vm), 0u);
  }
}

TEST_F(ThreadLocks, LetOneThreadInAtATime) {
  int count = 0;
  {
    std::list<Runner> runners;
    for (int i = 0; i < 4; ++i) {
      runners.emplace_back(p, [&](Machine& machine) {
        for (int n = 0; n < 500; ++n) {
          ASSERT_TRUE(bVerrouilleAppelComposant(machine.vm()));
          ++count;
          DeverrouilleAppelComposant(machine.vm());
        }
      });
    }
  }
  EXPECT_EQ(count, 2000);
}

TEST_F(ThreadLocks, NeverWaitForOneAnother) {
  p.procedure("a").code([](Code& c) { c.entier(1).renvoie(); });
  p.procedure("b").code([](Code& c) { c.entier(2).renvoie(); });
  CModuleCode* const a = Module("a");
  CModuleCode* const b = Module("b");
  CVM& vm = p.machine().vm();
  p.machine().thread().SetThread(platform::current_thread());

  ASSERT_TRUE(bAttendVerrouCode(vm, *a));
  ASSERT_TRUE(bAttendVerrouCode(vm, *a));
  LibereVerrou(a->m_stVerrou);
  {
    Runner runner(p, [&](Machine& machine) {
      ASSERT_TRUE(bAttendVerrouCode(machine.vm(), *b));
      ASSERT_TRUE(bAttendVerrouCode(machine.vm(), *a));
      LibereVerrou(a->m_stVerrou);
      LibereVerrou(b->m_stVerrou);
    });
    until([&] { return Waits(runner); });
    EXPECT_FALSE(bAttendVerrouCode(vm, *b));
    threads.nModeThread(2);
    EXPECT_FALSE(bAttendVerrouCode(vm, *a));  // no locks where threads run in parallel
    LibereVerrou(a->m_stVerrou);              // but those taken before are given back
  }
  EXPECT_EQ(a->m_stVerrou.nProprietaire, 0u);
  EXPECT_EQ(b->m_stVerrou.nProprietaire, 0u);
  a->Release();
  b->Release();
}

TEST_F(ProgramThreads, ForeignOnesAttachByKindAndKey) {
  Programme p;
  CVM& vm = p.machine().vm();
  EXPECT_EQ(threads.pclGetVMAttachee(vm, 3), nullptr);
  CContexteThreadExec* const context = threads.pclAttacheThread(3, 0);
  ASSERT_NE(context, nullptr);
  EXPECT_TRUE(gbMultithread);
  EXPECT_EQ(threads.pclAttacheThread(3, 0), context);
  EXPECT_NE(threads.pclAttacheThread(3, 1), context);
  EXPECT_EQ(threads.pclAttacheThread(CGestionnaireThreads::kGenresAttache, 0), nullptr);

  CVM* const child = threads.pclGetVMAttachee(vm, 3);
  ASSERT_NE(child, nullptr);
  EXPECT_EQ(child->m_pclThread, context);
  EXPECT_EQ(threads.pclGetVMAttachee(vm, 3), child);
  gpclApplication->m_clContexte.AjouteVMPourCle(*child, *context);

  threads.DetacheThread(3, 1);
  threads.DetacheThread(3, 0);
  EXPECT_EQ(threads.pclAttacheThread(3, 0), context);
  threads.DetacheThread(3, 0);
  EXPECT_TRUE(gbMultithread);
  threads.DetacheThread(3, 0);
  threads.DetacheThread(3, 0);
  EXPECT_FALSE(gbMultithread);
  EXPECT_EQ(child->m_nEtat, kArret);  // its thread is gone
  child->AddRef();
  EXPECT_EQ(child->Release(), 1);  // the contexts have forgotten it
  ArreteVMAttachees(vm);
}

TEST_F(ProgramThreads, TellTheirModeAsItIsSet) {
  const struct {
    int32_t request;
    uint32_t answer;
  } cases[] = {{-1, 1 | 4}, {2, 1 | 4}, {-1, 2 | 4}, {8, 2 | 4}, {2 | 8, 2 | 8}, {1 | 4, 2 | 8}, {-1, 1 | 4}};
  for (const auto& test : cases) EXPECT_EQ(threads.nModeThread(test.request), test.answer) << test.request;
}

TEST_F(ProgramThreads, AreKnownUntilTheirChildrenAreGone) {
  auto* const parent = new CContexteThreadExec("Père", nullptr);
  EXPECT_STREQ(parent->m_szNomReplie.psz(), "PERE");
  const Ref<Event> end = parent->m_hArret;
  auto* const child = new CContexteThreadExec("", parent);
  EXPECT_EQ(child->m_wNumero, parent->m_wNumero + 1);
  parent->Termine();
  EXPECT_EQ(child->m_pclParent->eEtat(), CContexteThreadExec::kTermine);
  for (int i = 0; i < 2; ++i) EXPECT_EQ(platform::wait(end, 0), 0u);  // for all who wait
  child->Termine();
}

}  // namespace
