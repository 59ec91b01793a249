#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "host/Launcher.h"
#include "platform/registry.h"

namespace {

constexpr int kComponent = 54, kOther = 42;
constexpr char kComponentName[] = "KV160TEST.DLL", kOtherName[] = "KV160ZIP.DLL";
enum Function { kSum, kGreet, kFail, kRedirect, kMissing, kNest };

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
               {kNotice, "1\r\nafter\r\n", 7},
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
    EXPECT_TRUE(test.level == 3 ? run.Tells(test.output) : run.output == test.output) << run.output;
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
  EXPECT_TRUE(Execute(greet).Tells("1065"));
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
