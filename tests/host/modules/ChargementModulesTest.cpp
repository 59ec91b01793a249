/*
 * Loads copies of one component module through CGestionnaireModules and checks how modules are
 * found, welcomed, compared by version and left. The fixture copies the file under the names the
 * manager looks for and gives the modules a journal through the environment. Journal returns what
 * was written since its last call and deletes it, so the order of these calls matters. The manager
 * is kept in an optional, which lets a test end it early and read the farewell; tests of versions
 * make managers of their own.
 */
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "foundation/ModePlateforme.h"
#include "host/Application.h"
#include "host/modules/ComposantMoteur.h"
#include "host/modules/GestionnaireModules.h"
#include "platform/modules.h"
#include "support/Hote.h"
#include "support/Sandbox.h"

namespace {

namespace fs = std::filesystem;

constexpr uint32_t kData = 7, kDotNet = 20, kZip = 42, kComponent = 54;

/// A manager whose folder holds a component module under several names. The module keeps a journal.
class Modules : public testing::Test {
 protected:
  Modules() {
    InitHote();
    fs::create_directory(m_folder);
    for (const char* const name :
         {"KV160TEST.DLL", "KV160QD.DLL", "KV553QD.DLL", "kv160net1.dll", "kv160net2.dll"}) {
      fs::copy(fs::path(getenv("KOVALIN_TEST_PROGRAMS")) / "host_component.dll", m_folder / name,
               fs::copy_options::overwrite_existing);
    }
    // Must be set before a module is loaded, because the modules look up the path at each step and
    // write nothing without it.
    setenv("COMPONENT_JOURNAL", m_journal.c_str(), 1);
    manager.emplace(kModuleMoteur, nullptr);
    manager->m_dossierModules = "T:\\modules";
  }
  ~Modules() {
    // Ends the manager while the variable is still set, so that the last steps of the modules are
    // written down as well.
    manager.reset();
    unsetenv("COMPONENT_JOURNAL");
  }

  /// What the modules were asked since the last time.
  std::string Journal() {
    std::string text;
    std::ifstream file(m_journal);
    // "KV160TEST.DLL: load" gives "load, ". The module name is cut off, so steps of several
    // modules run together in the order in which they happened.
    for (std::string line; std::getline(file, line);) text += line.substr(line.find(": ") + 2) + ", ";
    fs::remove(m_journal);
    return text;
  }

  std::optional<CGestionnaireModules> manager;
  CXError error;

 private:
  // m_folder has to come first, because m_journal is built from it.
  const fs::path m_folder = fs::path(support::drive_folder()) / "modules", m_journal = m_folder / "journal";
};

TEST_F(Modules, AreWelcomedAndLeftInOrder) {
  // Neither the question whether the module is there nor hGetModule loads it, which the empty
  // journal proves.
  EXPECT_TRUE(manager->bModulePresent(kComponent, 0));
  EXPECT_EQ(manager->hGetModule(kComponent), nullptr);
  EXPECT_EQ(Journal(), "");
  EXPECT_NE(manager->hGetModuleCharge(kComponent, &error), nullptr);
  EXPECT_EQ(Journal(),
            "load, interfaces, hand-shake, message 4877, conversion, crash, calculation, parameter 2005, "
            "parameter 2006, component, version, initialise, ");
  // With 1 the caller receives a component object of its own and has to release it; with 0 it gets
  // a different one, which this test leaves to the manager.
  IComposantVM* const own = manager->piGetInterfaceBibliotheque(kComponent, 1, 0, &error);
  EXPECT_NE(own, manager->piGetInterfaceBibliotheque(kComponent, 0, 0, &error));
  own->Release();
  Journal();
  manager->SetLangue(9);
  EXPECT_EQ(Journal(), "message 5123, ");
  // The component is ended and released before its module gets message 4875; the reverse order
  // would call into a module that has already been told to stop.
  manager.reset();
  EXPECT_EQ(Journal(), "end, release, message 4875, ");
}

TEST_F(Modules, OfTheDatabaseKnowEachOther) {
  EXPECT_NE(manager->hGetModuleCharge(kData, &error), nullptr);
  EXPECT_NE(
      Journal().find("parameter 2006, manager, second module T:\\modules\\KV553QD.DLL, release, component, "),
      std::string::npos);
}

TEST_F(Modules, ThatLoadTheEngineAreWelcomedToo) {
  // Loaded past the manager, as by a program that uses the engine. The journal is then emptied to
  // drop the step of loading.
  void* const module = platform::load("T:\\modules\\KV160TEST.DLL");
  Journal();
  EXPECT_TRUE(InitDLL(module));
  EXPECT_EQ(Journal(),
            "hand-shake, message 4877, conversion, crash, calculation, parameter 2005, parameter 2006, ");
  // With these flags the hand-shake and message 4877 are missing, and parameter 2008 is added at
  // the end.
  EXPECT_TRUE(InitDLLEx(module, 4 | 0x10));
  EXPECT_EQ(Journal(), "conversion, crash, calculation, parameter 2005, parameter 2006, parameter 2008, ");
  TermDLL(module);
  EXPECT_EQ(Journal(), "message 4875, ");

  // The manager uses such a module, and leaves it to its owner.
  EXPECT_TRUE(manager->bDeclareModuleHandle("own", true, kZip, module, &error));
  EXPECT_EQ(manager->hGetModuleCharge(kZip, &error), module);
  EXPECT_NE(manager->piGetInterfaceBibliotheque(kZip, 0, 0, &error), nullptr);
  manager.reset();
  EXPECT_FALSE(InitDLL(module)) << "no manager";
  // Unloading still succeeds after the manager has gone, so the manager did not unload a module
  // that was declared by its handle.
  EXPECT_TRUE(platform::unload(module));
}

TEST_F(Modules, AreLookedForInTheirFolders) {
  // No copy is named KV160ZIP.DLL, so the search fails and the error tells the last name that was
  // tried: a full path with a module folder, and the bare name when that folder is empty.
  EXPECT_EQ(manager->hGetModuleCharge(kZip, &error), nullptr);
  EXPECT_NE(strstr(error.m_pszInfoDev, "DLL chargée : T:\\modules\\KV160ZIP.DLL"), nullptr);
  manager->m_dossierExecutable = "T:\\modules";
  manager->m_dossierModules.clear();
  EXPECT_EQ(manager->hGetModuleCharge(kZip, &error), nullptr);
  EXPECT_NE(strstr(error.m_pszInfoDev, "DLL chargée : KV160ZIP.DLL"), nullptr) << "where the system looks";
  // A folder set for one module replaces the usual search: KV160TEST.DLL does lie in T:\modules,
  // yet it is no longer found.
  EXPECT_TRUE(manager->SetDossierModule(kComponent, "T:\\elsewhere", &error));
  EXPECT_FALSE(manager->bModulePresent(kComponent, 0));
  EXPECT_EQ(manager->hGetModuleCharge(kComponent, &error), nullptr);
  EXPECT_EQ(error.m_nErreur, 1065u);
}

TEST_F(Modules, OfDotNetFitTheVersion) {
  // The version selects the file: 0 takes kv160net2.dll and 1 takes kv160net1.dll. Version 3 gives
  // no module and no error, while 4 gives no module and error 1065.
  const struct {
    int32_t version;
    const char* file;  // null: none
    uint32_t error;
  } cases[] = {{0, "kv160net2.dll", 0}, {1, "kv160net1.dll", 0}, {3, nullptr, 0}, {4, nullptr, 1065}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.version);
    // A new manager for each case, so that a module loaded for one version cannot answer for the
    // next.
    CGestionnaireModules modules(0, nullptr);
    modules.m_dossierModules = "T:\\modules";
    modules.m_nVersionDotNet = test.version;
    error.Vide();
    void* const module = modules.hGetModuleCharge(kDotNet, &error);
    char path[261] = "";
    if (module) platform::file_of(module, path, sizeof path);
    EXPECT_EQ(std::string(path), test.file ? std::string("T:\\modules\\") + test.file : "");
    EXPECT_EQ(error.m_nErreur, test.error);
  }
}

TEST_F(Modules, MustFitWhatTheListTells) {
  // The pair 5 and -1 is accepted although the module has version 1, so a limit of -1 switches the
  // comparison off. 0 and 0 end in 3009, 2 and 2 in 3010.
  const struct {
    int32_t version, compatible;  // of the list; the module has 1 and 1
    uint32_t error;
  } cases[] = {{1, 1, 0}, {5, -1, 0}, {0, 0, 3009}, {2, 2, 3010}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.version);
    CGestionnaireModules modules(0, nullptr);
    modules.m_dossierModules = "T:\\modules";
    // Changes the manager's own record before anything is loaded; the comparison happens when the
    // interface is requested.
    CModuleDeclare& module = *modules.pclGetModule(kComponent, &error);
    module.nVersion = test.version;
    module.nVersionCompatible = test.compatible;
    error.Vide();
    EXPECT_EQ(modules.piGetInterfaceBibliotheque(kComponent, 0, 0, &error) != nullptr, !test.error);
    EXPECT_EQ(error.m_nErreur, test.error);
    EXPECT_EQ(modules.hGetModule(kComponent) != nullptr, !test.error) << "nothing is left of a refused one";
  }
}

TEST_F(Modules, OfferInterfacesOfVersions) {
  struct Offered final : IInterfaceModule {
    uint32_t nGetVersion() override { return 0x10005; }
    uint32_t nGetVersionCompatible() override { return 0x10003; }
    uint32_t nGetModule() override { return kComponent; }
  } offered;
  // The object fits requests from 0x10003 to 0x10005: below is 3002, above is 3003. If whole is 0,
  // the lower halves alone are compared, so 5 lies between 3 and 5 and passes, whereas with whole
  // at 1 the same 5 is far too low.
  const struct {
    uint32_t version, whole, error;
  } cases[] = {{0x10003, 1, 0}, {0x10005, 1, 0}, {0x10002, 1, 3002}, {0x10006, 1, 3003},
               {5, 1, 3002},    {5, 0, 0},       {2, 0, 3002},       {6, 0, 3003}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.version);
    error.Vide();
    EXPECT_EQ(manager->piVerifieInterface(&offered, kZip, test.version, test.whole, "Parts", &error),
              test.error ? nullptr : &offered);
    EXPECT_EQ(error.m_nErreur, test.error);
    if (test.error) {
      EXPECT_NE(strstr(error.m_pszMessage, "<inconnue>"), nullptr);
      EXPECT_STREQ(error.m_pszInfoDev,
                   "Récupération de l'interface Parts\r\nDLL qui utilise l'interface : 42");
    }
  }
}

TEST_F(Modules, AreThoseOfThePlatform) {
  // The known modules depend on the platform and on the host flags: 1 is unknown on the web until
  // kHoteFenetresWeb is set, 31 is known there alone, and 23 is missing on platform 0.
  const struct {
    uint32_t module;
    int32_t platform;
    uint32_t flags;
    bool known;
  } cases[] = {{1, 0, 0, true},         {1, kModeWeb, 0, false}, {1, kModeWeb, kHoteFenetresWeb, true},
               {31, 0, 0, false},       {31, kModeWeb, 0, true}, {23, 0, 0, false},
               {100, kModeWeb, 0, true}};
  for (const auto& test : cases) {
    gnModeHote = test.flags;
    EXPECT_EQ(pstGetModuleConnu(test.module, test.platform) != nullptr, test.known) << test.module;
  }
  // The mode is global, so it is put back before the manager is asked and before other tests run.
  gnModeHote = 0;
  EXPECT_EQ(manager->pclGetModule(23, &error), nullptr);
  EXPECT_EQ(error.m_nErreur, 3005u);
  error.Vide();
  EXPECT_EQ(manager->pclGetModuleIndice(63, 0, &error), nullptr) << "it has no functions";
  EXPECT_EQ(error.m_nErreur, 3005u);
}

}  // namespace
