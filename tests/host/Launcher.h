#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "support/Projet.h"
#include "support/Sandbox.h"

namespace fs = std::filesystem;

constexpr int kInteger = 8;

struct Result {
  int status;
  std::string output;  // and messages

  bool Tells(const std::string& text) const { return output.find(text) != std::string::npos; }
};

/// A folder as a program is installed in it: its modules lie beside the launcher.
class Launcher : public ::testing::Test {
 protected:
  Launcher() : m_folder(fs::path(support::drive_folder()) / "program") {
    fs::remove_all(m_folder);
    fs::create_directory(m_folder);
    fs::copy(m_programs / "../tools/launcher", m_folder);
  }
  void Install(const char* name) { fs::copy(m_programs / "host_component.dll", m_folder / name); }
  static std::string Path(const std::string& name) { return "T:\\program\\" + name; }

  Result Start(const std::string& project, const std::string& environment = "",
               const std::string& arguments = "") {
    Result run;
    const std::string library = (m_programs / "../src/libkv160vm.so").string();
    run.status =
        support::run_program("/bin/sh",
                             {"-c", environment + " " + (m_folder / "launcher").string() + " " + library +
                                        " " + (m_folder / project).string() + " " + arguments + " 2>&1"},
                             &run.output);
    return run;
  }
  /// A project whose start code does that, and that ends with 7.
  Result Execute(const std::function<void(Code&)>& start, const std::string& environment = "") {
    Programme program;
    program.procedure("start").cle(0, Projet::kDemarrage).locale("n", kInteger).code([&](Code& c) {
      start(c);
      c.fin();
    });
    AddEnd(program);
    Projet("Main").code(program).enregistre(Path("Main.KVL"));
    return Start("Main.KVL", environment);
  }
  static void AddEnd(Programme& program) {
    program.procedure("end").cle(0, Projet::kFermeture).code([](Code& c) { c.entier(7).renvoie(); });
  }

  const fs::path m_programs = getenv("KOVALIN_TEST_PROGRAMS");
  const fs::path m_folder;
};

/// Writes what lies on the stack over an empty cell.
inline void Print(Code& c) {
  c.fonction(0, 99, 0, 1, false);
}
inline void Print(Code& c, const char* text) {
  Print(c.vide().chaine(text));
}
