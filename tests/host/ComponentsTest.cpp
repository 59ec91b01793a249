#include "host/Launcher.h"
#include "platform/profiles.h"
#include "support/Archives.h"

namespace {

enum Function {
  kLoadLibrary = 3,
  kUnloadLibrary,
  kInfo = 111,
  kList = 141,
  kLoad = 154,
  kLocate = 156,
  kLoadAll = 232
};
constexpr uint32_t kMerged = 0x400, kShared = 0x1000000;  // header flags
constexpr int kVersion = 4, kCompatible = 6;              // header texts

/// Projects that use components, as they are installed.
class Components : public Launcher {
 protected:
  static void Say(Programme& program, uint32_t code, const std::string& text) {
    program.procedure("say").cle(0, code).code([=](Code& c) {
      Print(c, text.c_str());
      c.fin();
    });
  }
  /// A component that tells of its start and end and offers Tools.twice.
  static void Install(const std::string& name, const std::function<void(Projet&)>& change = nullptr) {
    Programme program, tools;
    Say(program, Projet::kDemarrage, name + " starts");
    Say(program, Projet::kFermeture, name + " ends");
    tools.procedure("prepare").cle(1, Projet::kInitialisation).conteneur("Tools").code([=](Code& c) {
      Print(c, (name + " tools").c_str());
      c.fin();
    });
    tools.procedure("twice").cle(1, 0x1D0001).conteneur("Tools").parametre("n", kInteger).code([](Code& c) {
      c.vide().lis("n").lis("n").appelle("sum", 2).renvoie();
    });
    tools.procedure("sum")
        .cle(1, 0x1D0002)
        .conteneur("Tools")
        .parametre("a", kInteger)
        .parametre("b", kInteger)
        .code([](Code& c) { c.lis("a").lis("b").op(134).renvoie(); });
    Projet project(name);
    project.code(program).collection("Tools", tools);
    if (change) change(project);
    project.enregistre(Path(name + ".KVL"));
  }
  /// Prints the double of a number, as a component computes it.
  static void Twice(Code& c, int number, const char* component) {
    c.vide().vide().entier(number).entier(1).op(62).texte(component).op(231).u64(1).u32(0x1D0001).u32(2);
    Print(c);
  }
  Result Use(const std::vector<Projet::Composant>& components, const std::function<void(Code&)>& start) {
    Programme program;
    program.procedure("start").cle(0, Projet::kDemarrage).code([&](Code& c) {
      start(c);
      c.fin();
    });
    Say(program, Projet::kFermeture, "project ends");
    Projet project("Main");
    project.code(program).utilise(components);
    if (!m_included.first.empty())
      Add(project.kvl(), m_included.first.c_str(), 0, m_included.second, 0, 0xD0001);
    project.enregistre(Path("Main.KVL"));
    return Start("Main.KVL");
  }

  std::pair<std::string, std::string> m_included;  // a component inside the project's library
};

TEST_F(Components, AreLoadedOnFirstUseOrWithTheProject) {
  Install("Lib");
  for (const uint32_t on_demand : {1, 0}) {
    const Result run = Use({{.nom = "Lib", .chemin = "Lib.KVL", .nSurDemande = on_demand}}, [](Code& c) {
      Print(c, "project starts");
      Twice(c, 21, "Lib");
      Twice(c, 4, "LIB");
    });
    const std::string load = "Lib tools\r\nLib starts\r\n", start = "project starts\r\n";
    EXPECT_EQ(run.output,
              (on_demand ? start + load : load + start) + "42\r\n8\r\nproject ends\r\nLib ends\r\n");
  }
}

TEST_F(Components, CanJoinTheProjectOrServeOthers) {
  const auto with = [](uint32_t flags) {
    return [=](Projet& project) {
      project.kvl().Entete().nDrapeaux |= flags;
      project.utilise({{"Inner", "Inner.KVL"}});
    };
  };
  const auto share = [](Projet& project) { project.kvl().Entete().nDrapeaux |= kShared; };
  Install("Inner", share);
  Install("Merged", with(kMerged));
  Install("Other", with(0));
  const Result run = Use({{"Merged", "Merged.KVL"}, {"Other", "Other.KVL"}}, [](Code& c) {
    Twice(c, 1, "Merged");
    Twice(c, 2, "Inner");  // the merged component has brought it
    Twice(c, 3, "Other.Inner");
    Twice(c, 4, "Merged.Inner");
  });
  EXPECT_EQ(
      run.output,
      "Merged tools\r\n2\r\nInner tools\r\nInner starts\r\n4\r\nOther tools\r\nOther starts\r\n6\r\n8\r\n"
      "project ends\r\nOther ends\r\nInner ends\r\n");
}

TEST_F(Components, AreLoadedTogetherWithTheirOwnOrWithout) {
  const auto uses = [](const char* other) {
    return [=](Projet& project) {
      project.kvl().Entete().nDrapeaux |= kShared;
      project.utilise({{other, (std::string(other) + ".KVL").c_str()}});
    };
  };
  Install("Outer", uses("Inner"));
  Install("Inner", uses("Outer"));
  const std::string outer = "Outer tools\r\nOuter starts\r\n", inner = "Inner tools\r\nInner starts\r\n";
  for (const int option : {-1, 0, 1}) {  // -1: none given
    const Result run = Use({{"Outer", "Outer.KVL"}}, [=](Code& c) {
      c.vide().vide();
      if (option >= 0) c.entier(option);
      Print(c.fonction(0, kLoadAll, option >= 0, option >= 0));
    });
    EXPECT_EQ(run.output, outer + (option ? inner : "") + "1\r\nproject ends\r\n" +
                              (option ? "Inner ends\r\n" : "") + "Outer ends\r\n");
  }
}

TEST_F(Components, OfAnotherVersionAreRefused) {
  const auto version = [](const char* own, const char* compatible) {
    return [=](Projet& project) {
      project.kvl().Entete().tabTextes[kVersion] = CXSz(own);
      project.kvl().Entete().tabTextes[kCompatible] = CXSz(compatible);
    };
  };
  Install("Old", version("1.9", ""));
  Install("Fit", version("2.10", "2.2"));
  Install("New", version("4.0", "3.0"));
  const Result run = Use({{"Old", "Old.KVL", "2.2"},
                          {"Fit", "Fit.KVL", "2.2"},
                          {"New", "New.KVL", "2.2"},
                          {"Lost", "Lost.KVL", "2.2"}},
                         [](Code& c) {
                           const auto ask = [&](int function, const char* name) {
                             c.vide().vide().chaine(name);
                             if (function == kInfo) c.entier(10);
                             c.fonction(0, function, 0, 1 + (function == kInfo));
                             Print(c);
                           };
                           for (const char* name : {"Old", "Fit", "New", "Lost", "Nobody"}) ask(kInfo, name);
                           for (const char* name : {"Old", "Fit", "New", "Lost"}) ask(kLoad, name);
                           ask(kInfo, "Fit");
                         });
  EXPECT_EQ(run.output,
            "2\r\n4\r\n3\r\n1\r\n6\r\n2\r\nFit tools\r\nFit starts\r\n5\r\n3\r\n1\r\n5\r\nproject "
            "ends\r\nFit ends\r\n");
  EXPECT_TRUE(Use({{"Old", "Old.KVL", "2.2"}}, [](Code& c) { Twice(c, 1, "Old"); }).Tells("3101"));
  EXPECT_TRUE(Use({{"Lost", "Lost.KVL"}}, [](Code& c) { Twice(c, 1, "Lost"); }).Tells("1029"));
  EXPECT_TRUE(Use({}, [](Code& c) { Twice(c, 1, "Nobody"); }).Tells("3103"));
}

TEST_F(Components, AreWhereTheSettingsTellOrInTheProjectItself) {
  Install("Lib");
  fs::create_directory(m_folder / "moved");
  fs::rename(m_folder / "Lib.KVL", m_folder / "moved" / "Lib.KVL");
  platform::write_text("General", "Localisation", Path("moved").c_str(), Path("Lib.ini").c_str());
  const auto use = [](Code& c) { Twice(c, 5, "Lib"); };
  const std::string output = "Lib tools\r\nLib starts\r\n10\r\nproject ends\r\nLib ends\r\n";
  EXPECT_EQ(Use({{"Lib", "C:\\Build\\Lib.KVL"}}, use).output, output);

  m_included = {"Lib", ReadFile(Path("moved\\Lib.KVL").c_str())};
  fs::remove_all(m_folder / "moved");
  EXPECT_EQ(Use({{.nom = "Lib", .chemin = "Lib.KVL", .nDrapeaux = 1}}, use).output, output);
}

TEST_F(Components, ThatDoNotStartEndTheProgram) {
  Programme program;
  program.procedure("start").cle(0, Projet::kDemarrage).code([](Code& c) {
    Print(c, "Bad starts");
    c.vide().entier(0).op(231).u64(9).u32(9).u32(2).fin();
  });
  Projet("Bad").code(program).enregistre(Path("Bad.KVL"));
  Install("Empty", [](Projet& project) { Add(project.kvl(), "Nothing", 0, "", 0, 7); });
  const Result bad = Use({{"Bad", "Bad.KVL"}}, [](Code& c) { Twice(c, 1, "Bad"); });
  EXPECT_TRUE(bad.Tells("Bad starts\r\n") && bad.Tells("1134")) << bad.output;
  EXPECT_EQ(bad.status, 1);
  for (const uint32_t on_demand : {1, 0}) {
    const Result empty = Use({{"Empty", "Empty.KVL", "", on_demand}}, [](Code& c) { Twice(c, 1, "Empty"); });
    EXPECT_TRUE(empty.Tells("1082") && !empty.Tells("Empty starts")) << empty.output;
    EXPECT_EQ(empty.status, 1);
  }
}

TEST_F(Components, ProjectsThatAProjectUsesHaveContextsOfTheirOwn) {
  Programme program(102), own, other;
  const auto say = [](Programme& tools, const std::string& name) {
    tools.procedure("prepare").cle(1, Projet::kInitialisation).conteneur(name).code([=](Code& c) {
      Print(c, (name + " ready").c_str());
      c.fin();
    });
    tools.procedure("finish").cle(1, Projet::kTerminaison).conteneur(name).code([=](Code& c) {
      Print(c, (name + " put away").c_str());
      c.fin();
    });
  };
  say(own, "Own");
  say(other, "Other");
  other.procedure("twice").cle(2, 0x1D0001).conteneur("Other").parametre("n", kInteger).code([](Code& c) {
    c.lis("n").entier(2).op(136).renvoie();
  });
  program.procedure("start").cle(0, Projet::kDemarrage).code([](Code& c) {
    Print(c.vide().vide().entier(21).entier(1).op(69).texte("Other.twice"));
    c.fin();
  });
  Projet("Main")
      .utiliseProjet("Lib")
      .code(program)
      .collection("Own", own)
      .collection("Other", other, "Lib")
      .enregistre(Path("Main.KVL"));
  EXPECT_EQ(Start("Main.KVL").output, "Other ready\r\nOwn ready\r\n42\r\nOwn put away\r\nOther put away\r\n");
}

TEST_F(Components, AreLoadedOnceForAllThreads) {
  Install("Lib");
  Programme program;
  program.procedure("work").automatisme(1).code([](Code& c) {
    Twice(c, 4, "Lib");
    c.fin();
  });
  program.procedure("start").cle(0, Projet::kDemarrage).locale("i", kInteger).code([](Code& c) {
    for (int i = 0; i < 4; ++i) c.vide().appelle("work", 0, false);
    c.ici("again").op(216).variable("i").lis("i").entier(100000).op(191).vers("end").saute("again").ici(
        "end");
    Twice(c, 5, "Lib");
    c.fin();
  });
  Projet("Main").code(program).utilise({{"Lib", "Lib.KVL"}}).enregistre(Path("Main.KVL"));
  const Result run = Start("Main.KVL");
  const size_t load = run.output.find("Lib starts");
  EXPECT_TRUE(run.Tells("8\r\n") && run.Tells("10\r\n") && run.Tells("Lib ends")) << run.output;
  EXPECT_EQ(run.output.find("Lib starts", load + 1), std::string::npos) << run.output;
}

TEST_F(Components, CanBeLoadedAsPlainLibraries) {
  Install("Lib");
  const Result run = Use({}, [](Code& c) {
    for (int i = 0; i < 2; ++i) {
      for (const char* name : {"Lib.KVL", "lib.kvl", "Lost.KVL"}) {
        Print(c.vide().vide().chaine(name).fonction(0, kLoadLibrary, 0, 1));
      }
      Print(c.vide().vide().entier(4).entier(1).op(231).u64(1).u32(0x1D0001).u32(2));
      c.vide().entier(1).fonction(0, kUnloadLibrary, 0, 1, false);
    }
  });
  const std::string once = "Lib tools\r\n1\r\n1\r\n-1\r\n8\r\n";
  EXPECT_EQ(run.output, once + once + "project ends\r\n");
}

/// A project with all that it can call: two libraries, and a module's functions and variables.
TEST_F(Components, WorkTogetherWithModules) {
  constexpr int kModule = 54, kSum = 0, kFail = 2, kAgain = 0x40000001;
  Install("Lib");
  Install("Other");
  Launcher::Install("KV160TEST.DLL");
  const Result run = Use({{.nom = "Lib", .chemin = "Lib.KVL", .nSurDemande = 1},
                          {.nom = "Other", .chemin = "Other.KVL", .nSurDemande = 1}},
                         [](Code& c) {
                           Twice(c, 21, "Lib");
                           Twice(c, 4, "Other");
                           c.vide().vide().entier(40).op(92).u8(kModule).u16(0).u16(kInteger).op(36);
                           Print(c.fonction(kModule, kSum, 0, 2));
                           Print(c.vide().vide().entier(kAgain).fonction(kModule, kFail, 0, 1));
                         });
  EXPECT_EQ(run.output,
            "Lib tools\r\nLib starts\r\n42\r\nOther tools\r\nOther starts\r\n8\r\n80\r\n2\r\n"
            "project ends\r\nOther ends\r\nLib ends\r\n");
}

}  // namespace
