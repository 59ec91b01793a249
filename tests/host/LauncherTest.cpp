#include <gtest/gtest.h>

#include <fstream>
#include <set>
#include <sstream>

#include "host/Launcher.h"
#include "platform/registry.h"

namespace {

constexpr int kComponent = 54, kOther = 42;
constexpr char kComponentName[] = "KV160TEST.DLL", kOtherName[] = "KV160ZIP.DLL";
enum Function { kSum, kGreet, kFail, kRedirect, kMissing, kWaitForTicks, kNest };

TEST_F(Launcher, RunsAProjectFromItsStartToItsEnd) {
  Programme program, tools;
  tools.procedure("prepare").cle(1, Projet::kInitialisation).conteneur("Tools").code([](Code& c) {
    Print(c, "tools ready");
    c.fin();
  });
  tools.procedure("finish").cle(1, Projet::kTerminaison).conteneur("Tools").code([](Code& c) {
    Print(c, "tools put away");
    c.fin();
  });
  tools.procedure("twice").cle(1, 0x1D0001).conteneur("Tools").parametre("n", kInteger).code([](Code& c) {
    c.lis("n").entier(2).op(136).renvoie();
  });
  program.procedure("start").cle(0, Projet::kDemarrage).code([](Code& c) {
    c.vide().vide().entier(21).entier(1).op(231).u64(1).u32(0x1D0001).u32(2);
    Print(c);
    c.fin();
  });
  AddEnd(program);
  Projet("Main").code(program).collection("Tools", tools).enregistre(Path("Main.KVL"));
  const Result run = Start("Main.KVL");
  EXPECT_EQ(run.output, "tools ready\r\n42\r\ntools put away\r\n");
  EXPECT_EQ(run.status, 7);
}

TEST_F(Launcher, ProgramsUseTheFunctionsAndVariablesOfComponents) {
  Install(kComponentName);
  Install(kOtherName);
  const Result run = Execute([](Code& c) {
    c.vide().vide().entier(40).entier(2).fonction(kComponent, kSum, 0, 2);
    Print(c);
    c.vide().vide().chaine("Ann").fonction(kOther, kGreet, 0, 1);
    Print(c);
    c.vide().vide().entier(3).entier(4).fonction(kComponent, kRedirect, 0, 2);
    Print(c);
    const auto counter = [&](uint8_t next) { c.op(92).u8(kComponent).u16(0).u16(kInteger).op(next); };
    counter(38);
    c.vide();
    counter(36);
    Print(c);
    c.entier(60);
    counter(37);
    c.vide();
    counter(36);
    Print(c);
  });
  EXPECT_EQ(run.output, "42\r\nHello Ann, from KV160ZIP.DLL\r\n7\r\n41\r\n60\r\n");
  EXPECT_EQ(run.status, 7);
}

TEST_F(Launcher, ACallOfAComponentOutlivesTheCallsWithinIt) {
  Install(kComponentName);
  Programme program;
  program.procedure("between").code(
      [](Code& c) { c.vide().entier(0).fonction(kComponent, kNest, 0, 1, false).fin(); });
  program.procedure("start").cle(0, Projet::kDemarrage).code([](Code& c) {
    Print(c.vide().vide().entier(5).fonction(kComponent, kNest, 0, 1));
    c.fin();
  });
  AddEnd(program);
  Projet("Main").code(program).enregistre(Path("Main.KVL"));
  EXPECT_EQ(Start("Main.KVL").output, "5\r\n");
}

TEST_F(Launcher, ErrorsOfComponentsDecideHowTheProgramGoesOn) {
  constexpr int kNotice = 0x10001, kAgain = 0x40000001, kGiveUp = 0x40000003, kEnd = 0x40000004;
  const struct {
    int level;
    const char* output;
    int status;
  } cases[] = {{2, "1\r\nafter\r\n", 7},
               {3, "The component has failed.", 1},
               {kNotice, "The component has failed.", 7},
               {kAgain, "2\r\nafter\r\n", 7},
               {kGiveUp, "", 7},
               {kEnd, "", 1}};
  Install(kComponentName);
  for (const auto& test : cases) {
    SCOPED_TRACE(test.level);
    const Result run = Execute([&](Code& c) {
      c.vide().vide().entier(test.level).fonction(kComponent, kFail, 0, 1);
      Print(c);
      Print(c, "after");
    });
    const bool shown = test.level == 3 || test.level == kNotice;
    EXPECT_TRUE(shown ? run.Tells(test.output) : run.output == test.output) << run.output;
    EXPECT_EQ(run.status, test.status);
  }
}

TEST_F(Launcher, AModuleThatDoesNotFitIsRefused) {
  const struct {
    const char* step;
    const char* error;
  } cases[] = {{"load", "1065"},       {"interfaces", "3003"},
               {"conversion", "3009"}, {"calculation", "3009"},
               {"component", "2003"},  {"version", "3003"},
               {"crash", "1020"},      {"initialise", "The licence has ended."}};
  const auto greet = [](Code& c) {
    c.vide().vide().chaine("Ann").fonction(kComponent, kGreet, 0, 1);
    Print(c);
  };
  EXPECT_TRUE(Execute(greet).Tells("The module KV160TEST.DLL"));
  Install(kComponentName);
  for (const auto& test : cases) {
    SCOPED_TRACE(test.step);
    const Result run = Execute(greet, "COMPONENT_REFUSES=KV160TEST.DLL:" + std::string(test.step));
    EXPECT_TRUE(run.Tells(test.error)) << run.output;
    EXPECT_EQ(run.status, 1);
  }
  EXPECT_EQ(Execute(greet).output, "Hello Ann, from KV160TEST.DLL\r\n");
}

TEST_F(Launcher, TheModuleOfWindowsAndTheEngineMustAcceptEachOther) {
  constexpr int kWindows = 1;
  Install("KV160OBJ.DLL");
  const auto greet = [](Code& c) {
    c.vide().vide().chaine("Ann").fonction(kWindows, kGreet, 0, 1);
    Print(c);
  };
  EXPECT_EQ(Execute(greet).output, "Hello Ann, from KV160OBJ.DLL\r\n");
  EXPECT_TRUE(Execute(greet, "COMPONENT_REFUSES=KV160OBJ.DLL:engine").Tells("17.00"));
  EXPECT_TRUE(Execute(greet, "COMPONENT_REFUSES=KV160OBJ.DLL:new").Tells("15.00Aa"));
}

TEST_F(Launcher, TheModuleOfWindowsShowsTheFirstOne) {
  Install("KV160OBJ.DLL");
  Programme program;
  AddEnd(program);
  Projet("Main").code(program, true).enregistre(Path("Main.KVL"));
  const fs::path journal = m_folder / "journal";
  EXPECT_EQ(Start("Main.KVL", "COMPONENT_JOURNAL=" + journal.string()).status, 7);
  std::string steps;
  std::ifstream file(journal);
  for (std::string line; std::getline(file, line);) steps += line.substr(line.find(": ") + 2) + ", ";
  EXPECT_NE(steps.find("machine, project, greet My.App.Main, closed, no machine, release, end, "),
            std::string::npos)
      << steps;
}

/// Programs with timers, which the module of windows makes tick.
class Timers : public Launcher {
 protected:
  enum { kTimer = 1, kEndTimer = 2 };

  Timers() {
    Install("KV160OBJ.DLL");
    program.procedure("tick").code([](Code& c) {
      Print(c, "tick");
      c.fin();
    });
  }
  static void Wait(Code& c, int ticks) { c.vide().entier(ticks).fonction(1, kWaitForTicks, 0, 1, false); }
  static void StartTimer(Code& c, const char* procedure) {
    c.vide().vide().chaine(procedure).entier(5).fonction(0, kTimer, 1, 2);
    Print(c);
  }
  /// Its output; whatever was started must have ended.
  std::string Execute(const std::function<void(Code&)>& start) {
    program.procedure("start").cle(0, Projet::kDemarrage).code([&](Code& c) {
      start(c);
      c.fin();
    });
    AddEnd(program);
    Projet("Main").code(program).enregistre(Path("Main.KVL"));
    const fs::path journal = m_folder / "journal";
    const Result run = Start("Main.KVL", "COMPONENT_JOURNAL=" + journal.string());
    EXPECT_EQ(run.status, 7) << run.output;
    int running = 0;
    std::ifstream file(journal);
    for (std::string line; std::getline(file, line) && line.find("no machine") == line.npos;) {
      running += line.find("timer ended") != line.npos ? -1 : line.find("timer ") != line.npos;
    }
    EXPECT_EQ(running, 0);
    return run.output;
  }

  Programme program;
};

TEST_F(Timers, RunTheirProcedureUntilTheyAreEnded) {
  program.procedure("once").code([](Code& c) {
    Print(c, "once");
    c.vide().fonction(0, kEndTimer, 0, 0, false).fin();
  });
  EXPECT_EQ(Execute([](Code& c) {
              StartTimer(c, "tick");
              Wait(c, 2);
              c.vide().entier(1).fonction(0, kEndTimer, 1, 1, false);
              StartTimer(c, "once");
              Wait(c, 3);
              StartTimer(c, "tick");
              StartTimer(c, "tick");  // both run when the program ends
              Wait(c, 4);
            }),
            "1\r\ntick\r\ntick\r\n1\r\nonce\r\n1\r\n2\r\ntick\r\n");
}

TEST_F(Timers, BelongToTheThreadThatStartsThem) {
  program.procedure("work").automatisme(1).code([](Code& c) {
    StartTimer(c, "tick");
    Wait(c, 2);
    c.fin();
  });
  EXPECT_EQ(Execute([](Code& c) {
              c.vide().appelle("work", 0, false);
              Wait(c, 2);
            }),
            "1\r\ntick\r\ntick\r\n");
}

TEST_F(Timers, RepeatProceduresByTheirDeclaration) {
  program.procedure("thrice").automatisme(2, 5).parametre("n", kInteger).code([](Code& c) {
    c.op(7).u8(6).u32(3).vide().lis("n");
    Print(c);
    c.op(7).u8(7).vers("end").lis("n").entier(1).op(134).entier(1).op(7).u8(9).u32(5).ici("end").fin();
  });
  EXPECT_EQ(Execute([](Code& c) {
              c.vide().entier(7).appelle("thrice", 1, false);
              Print(c, "later");
              Wait(c, 3);
            }),
            "later\r\n7\r\n8\r\n9\r\n");
}

TEST_F(Launcher, InstalledModulesAreThoseOfTheList) {
  constexpr uint32_t kFramework = 1, kOwn = 200;
  Install("SHOP.DLL");
  const auto greet = [](Code& c) {
    c.vide().vide().chaine("Ann").fonction(kOwn, kGreet, 0, 1);
    Print(c);
  };
  const auto entry =
      platform::open_key(nullptr, "SOFTWARE\\Brevant\\Kovalin\\16.0\\Common\\DllList\\Shop", true);
  platform::write_value(entry, "Name", platform::kValueText, "SHOP.DLL", 9);
  const Result damaged = Execute(greet);
  EXPECT_TRUE(damaged.Tells("3015")) << damaged.output;
  EXPECT_EQ(damaged.status, 1);
  platform::write_value(entry, "Flags", platform::kValueNumber, &kFramework, 4);
  platform::write_value(entry, "DllNum", platform::kValueNumber, &kOwn, 4);
  EXPECT_EQ(Execute(greet).output, "Hello Ann, from SHOP.DLL\r\n");
}

/// A project that uses a component and ends while its threads run.
class LauncherLeaves : public Launcher {
 protected:
  LauncherLeaves() {
    constexpr int kThread = 1, kText = 19;
    Install(kComponentName);
    Programme program;
    program.procedure("worker").automatisme(kThread).code([](Code& c) { c.ici("again").saute("again"); });
    program.procedure("start").cle(0, Projet::kDemarrage).locale("text", kText).code([](Code& c) {
      c.vide().vide().chaine("Ann").fonction(kComponent, kGreet, 0, 1).ecris("text");
      c.vide().appelle("worker", 0, false).vide().appelle("worker", 0, false).fin();
    });
    AddEnd(program);
    Projet("Main").code(program).enregistre(Path("Main.KVL"));
  }
};

TEST_F(LauncherLeaves, NothingInAProcessThatLoadsTheLibraryAgain) {
  fs::copy(m_programs / "host_reload", m_folder);
  std::string output;
  EXPECT_EQ(
      support::run_program(m_folder / "host_reload",
                           {(m_programs / "../src/libkv160vm.so").string(), Path("Main.KVL"), "20"}, &output),
      0);
  EXPECT_EQ(output, "0 threads, 0 files\n");
}

TEST_F(LauncherLeaves, NoFiles) {
  const auto files = [] {
    std::set<fs::path> found;
    for (const char* const folder : {getenv("KOVALIN_HOME"), getenv("TMPDIR")}) {
      for (const auto& entry : fs::recursive_directory_iterator(folder)) found.insert(entry.path());
    }
    return found;
  };
  Start("Main.KVL");  // the folders of the home are made once
  const auto before = files();
  const std::string run = (m_folder / "launcher").string() + " " +
                          (m_programs / "../src/libkv160vm.so").string() + " " +
                          (m_folder / "Main.KVL").string();
  std::string output;
  support::run_program("/bin/sh", {"-c", "for i in $(seq 20); do " + run + " || echo $?; done | uniq -c"},
                       &output);
  EXPECT_EQ(output, "     20 7\n");
  EXPECT_EQ(files(), before);
}

TEST_F(Launcher, RefusesWhatIsNoProject) {
  Execute([](Code& c) { Print(c, "fine"); });
  std::ifstream file(m_folder / "Main.KVL", std::ios::binary);
  const std::string bytes = (std::stringstream() << file.rdbuf()).str();
  const auto write = [&](const std::string& content) {
    std::ofstream(m_folder / "Main.KVL", std::ios::binary) << content;
  };
  for (const std::string& damaged :
       {std::string(), std::string("no archive"), bytes.substr(0, bytes.size() / 2),
        bytes.substr(0, 60) + std::string(bytes.size() - 60, '\xFF')}) {
    write(damaged);
    const Result run = Start("Main.KVL");
    EXPECT_EQ(run.status, 1) << run.output;
    EXPECT_TRUE(run.Tells("KV160VM.DLL")) << run.output;
  }
  write(bytes);
  EXPECT_EQ(Start("Main.KVL").output, "fine\r\n");
}

}  // namespace
