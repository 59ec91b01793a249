/*
 * Starts host_tester as a process of its own on a small project and compares its exit status, its
 * output and the calls that reached the component modules. The fixture builds the project folder
 * anew, Zone prepares the named zone with the arguments for the element, and Run starts the
 * program and condenses the journal of the modules into m_calls. One test stays in this process
 * and asks the host directly for the compiled code of an element.
 */
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "diagnostics/LaunchParams.h"
#include "foundation/system/VueMappee.h"
#include "host/Application.h"
#include "host/LienExecution.h"
#include "support/Archives.h"
#include "support/Description.h"
#include "support/Hote.h"
#include "support/Projet.h"
#include "support/Sandbox.h"

namespace {

namespace fs = std::filesystem;
using namespace std::string_literals;

// The length is given explicitly because the bytes of a number contain zeros, at which a plain C
// string would end.
std::string Number(uint32_t number) {
  return {reinterpret_cast<char*>(&number), sizeof number};
}
// Identifier and length take four bytes each, so Block(19, "Ann") has 4 + 4 + 3 = 11 bytes.
std::string Block(uint32_t identifier, const std::string& bytes) {
  return Number(identifier) + Number(bytes.size()) + bytes;
}

/// A project of files, as the editor keeps it, with what it has compiled for the user "ann".
class TestRun : public ::testing::Test {
 protected:
  // The folder is emptied first, so that nothing an earlier test compiled or left behind can be
  // found.
  TestRun() : m_folder(fs::path(support::drive_folder()) / "test") {
    fs::remove_all(m_folder);
    fs::create_directories(m_folder / "Shop.cpl/ann");
    fs::copy(m_programs / "host_tester", m_folder);
    // The same file plays four modules. It tells them apart by the name under which it was loaded,
    // and that name stands in the journal.
    for (const char* const module : {"KV160OBJ.DLL", "KV160QD.DLL", "KV160ETAT.DLL", "KV160PRN.DLL"}) {
      fs::copy(m_programs / "host_component.dll", m_folder / module);
    }
    Programme program;
    program.procedure("start").cle(0, Projet::kDemarrage).code([](Code& c) {
      c.vide().chaine("started").fonction(0, 99, 0, 1, false).fin();
    });
    // The parameter types 8 and 19 match the blocks 8 and 19 that Zone writes. The name is printed
    // before the number, in the opposite order of the parameters, so a mix-up would show in the
    // output.
    program.procedure("Show").parametre("n", 8).parametre("name", 19).code([](Code& c) {
      c.vide().lis("name").fonction(0, 99, 0, 1, false);
      c.vide().lis("n").fonction(0, 99, 0, 1, false).fin();
    });
    // The 7 returned here becomes the exit status, by which the tests recognise a run that reached
    // its closing code.
    program.procedure("end").cle(0, Projet::kFermeture).code([](Code& c) { c.entier(7).renvoie(); });
    for (const char* const library : {"T:\\one.txt", "T:\\two.txt"}) {  // that the project names
      CKVL empty;
      Must(empty.bCree() && empty.bEnregistre(library), library);
    }
    Project project;
    project.marked = false;
    WriteFile("T:\\test\\Shop.kvp", File(0x1001, 1, project.stream()));
    WriteFile("T:\\test\\Shop.cpl\\ann\\Shop.kvp.kcp", File(1, 4, BlocCode(program)));
  }
  static std::string File(uint32_t type, uint8_t kind, const std::string& content) {
    Image section;
    section.append(content);
    return Archive::bytes({{{{kind, section}}}}, type);
  }

  /// The arguments 21 and "Ann" for the first element, and the numbered texts.
  static platform::Ref<platform::Zone> Zone(const std::string& texts, uint32_t count) {
    // Behind two filler bytes come the number of arguments, their blocks, a zero, the number of
    // texts and the texts. count must agree with the blocks in texts, since nothing here checks
    // it.
    const std::string bytes =
        "??" + Number(2) + Block(8, Number(21)) + Block(19, "Ann") + Number(0) + Number(count) + texts;
    const platform::Ref<platform::Zone> zone = platform::create_zone({"test zone"}, bytes.size());
    const CXVueMappee view(zone, true);
    memcpy(view.pVue(), bytes.data(), bytes.size());
    return zone;
  }

  // The options are put between single quotes for the shell. They may contain double quotes and
  // spaces, but no single quote.
  int Run(const std::string& options) {
    const std::string library = (m_programs / "../src/libkv160vm.so").string();
    // The modules append to their journal, so an old one would mix earlier calls into this run.
    fs::remove(m_folder / "journal");
    const int status = support::run_program(
        "/bin/sh",
        {"-c", "COMPONENT_RECORDS=1 COMPONENT_JOURNAL=" + (m_folder / "journal").string() + " " +
                   (m_folder / "host_tester").string() + " " + library + " '" + options + "' 2>&1"},
        &m_output);
    m_calls.clear();
    std::ifstream journal(m_folder / "journal");
    for (std::string line; std::getline(journal, line);) {
      const size_t function = line.find(": function ");
      // "KV160OBJ.DLL: function 1/0 Main" becomes "OBJ 1/0 Main": three letters from position 5,
      // then the rest from the blank that ends ": function ". Lines about other steps, such as
      // loading, are left out.
      if (function != line.npos) m_calls += line.substr(5, 3) + line.substr(function + 10) + "\n";
    }
    return status;
  }

  // The variable must be set, as a path cannot be made from a null pointer.
  const fs::path m_programs = getenv("KOVALIN_TEST_PROGRAMS");
  const fs::path m_folder;
  std::string m_output, m_calls;
};

constexpr char kShop[] = "/PRJ=T:\\test\\Shop.kvp /USER=ann ";

TEST_F(TestRun, OpensTheElementWithItsArguments) {
  // Kept in a local variable so that the zone still exists when the other process looks for it by
  // name.
  const auto zone = Zone("", 0);
  EXPECT_EQ(Run(kShop + "/GO=Main /KVFILE=2 /OPT=\"test zone\""s), 7) << m_output;
  EXPECT_EQ(m_output, "started\r\n");
  EXPECT_EQ(m_calls, "OBJ 1/0 Main 21 Ann\n");
  EXPECT_EQ(Run(kShop + "/GO=Main /KVFILE=2 /OPT=gone"s), 1);
  EXPECT_NE(m_output.find("bFirstWindow"), m_output.npos) << m_output;
  EXPECT_EQ(Run("/GO=Main /KVFILE=2"), 1) << "no project: no closing code";
  EXPECT_EQ(m_output, "");
  EXPECT_EQ(m_calls, "OBJ 1/0 Main\n");
}

TEST_F(TestRun, PrintsAReport) {
  WriteFile("T:\\test\\values", "first\r\nsecond\n");
  // The text consists of "FR" and the path of a file. The two lines of the file arrive as
  // arguments of the report, without their different line ends, and the file is gone after the
  // run.
  const auto zone = Zone(Block(2, "FRT:\\test\\values"), 1);
  EXPECT_EQ(Run(kShop + "/GO=Bill /KVFILE=3 /OPT=\"test zone\""s), 7) << m_output;
  EXPECT_EQ(m_calls, "PRN 19/1 7\nETA 4/0 Bill first second\nETA 0/0 Bill 21 Ann\nPRN 39/0\n");
  EXPECT_FALSE(fs::exists(m_folder / "values"));
}

TEST_F(TestRun, RunsAProcedure) {
  const auto zone = Zone(Block(7, "Show"), 1);
  EXPECT_EQ(Run(kShop + "/GO=Code /KVFILE=7 /OPT=\"test zone\""s), 7);
  EXPECT_EQ(m_output, "started\r\nAnn\r\n21\r\n");
}

TEST_F(TestRun, FindsWhatTheEditorHasCompiledForAnElement) {
  CApplication& host = InitHote();
  CContexteVM& context = host.m_clContexte;
  // Gives the link back at once, so that load can be called repeatedly and yields just the code.
  const auto load = [&] {
    STLienExecution* link = nullptr;
    const int32_t code = context.nChargeCodeTest("Main", 2, *context.m_pclOrigine, &link);
    if (link) SupprimeLienExecution(link);
    return code;
  };
  // The three answers follow the state of the test: -2 without launch parameters, -1 when the
  // folder has no compiled file for the element, and 0 or more once Main.kvw.kcw is there.
  EXPECT_EQ(load(), -2) << "no test";
  host.m_pstLancement = std::make_unique<STLaunchParams>();
  host.m_pstLancement->dossierConfiguration = "T:\\test\\Shop.cpl\\ann\\";
  EXPECT_EQ(load(), -1);
  Programme window;
  window.procedure("opened").code([](Code& c) { c.fin(); });
  WriteFile("T:\\test\\Shop.cpl\\ann\\Main.kvw.kcw", File(2, 4, BlocCode(window)));
  EXPECT_GE(load(), 0);
  // Takes the launch away again, so that the host does not go on believing that it runs a test.
  host.m_pstLancement = nullptr;
}

TEST_F(TestRun, RefusesWhatItCannotDo) {
  EXPECT_EQ(Run(""), 100);
  EXPECT_EQ(Run(kShop + "/DBG=channel"s), 100);
  EXPECT_NE(m_output.find("bConnecteDebogueur"), m_output.npos) << m_output;
  EXPECT_EQ(Run("/PRJ=T:\\test\\Shop.kvp"), 1) << "nothing is compiled for this user";
  EXPECT_NE(m_output.find("2004"), m_output.npos) << m_output;
}

}  // namespace
