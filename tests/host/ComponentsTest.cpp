#include "host/Launcher.h"

namespace {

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
      c.lis("n").entier(2).op(136).renvoie();
    });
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
    Projet("Main").code(program).utilise(components).enregistre(Path("Main.KVL"));
    return Start("Main.KVL");
  }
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

}  // namespace
