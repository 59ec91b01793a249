#include <optional>

#include "foundation/ModePlateforme.h"
#include "foundation/errors/Messages.h"
#include "host/Application.h"
#include "host/modules/GestionnaireModules.h"
#include "host/settings/ElementsProjet.h"
#include "host/settings/FichierParametres.h"
#include "platform/folders.h"
#include "platform/registry.h"
#include "platform/settings.h"
#include "project/contexts/Origine.h"
#include "support/Description.h"
#include "support/Hote.h"
#include "support/Projet.h"

namespace {

/// The host while a run is set up.
class Configuration : public testing::Test {
 protected:
  CApplication& host = InitHote();
  const platform::Override<std::optional<std::string>> m_program{platform::settings().program_path,
                                                                 "T:\\Apps\\Shop.exe"};
  CXError error;
};

struct Second : IDestructible {
  void Detruit(uint32_t flags) override { destroyed += flags; }
  uint32_t destroyed = 0;
};

TEST_F(Configuration, HasAModuleManagerOfItsOwn) {
  const auto entry =
      platform::open_key(nullptr, "SOFTWARE\\Brevant\\Kovalin\\16.0\\Common\\DllList\\a", true);
  EXPECT_FALSE(host.bCreeGestionnaireModules("T:\\Modules", nullptr, true)) << "a damaged list";
  EXPECT_EQ(host.m_clErreur.m_nErreur, 3015u);
  EXPECT_EQ(host.m_pclModules, nullptr);
  EXPECT_EQ(gpclGestionnaireModules, nullptr);

  // The launcher's list takes the place of the installed ones.
  const std::string list("***ZQL list***\0\x58??\1A.DLL\0\4\0\4\0\xFF", 31);
  const void* const block[] = {nullptr, list.data()};
  ASSERT_TRUE(host.bCreeGestionnaireModules("T:\\Modules", block, true));
  EXPECT_NE(host.m_pclModules->pclDeclare(4), nullptr);
  EXPECT_EQ(host.m_pclModules->m_dossierModules, "T:\\Modules");
  ASSERT_TRUE(host.bCreeGestionnaireModules(nullptr, nullptr, true)) << "there is one";

  Second second;
  host.nInfoHote(20, &second, nullptr);
  host.LibereGestionnaireModules(true);
  EXPECT_EQ(second.destroyed, 1u);
  EXPECT_EQ(gpclGestionnaireModules, nullptr);
  EXPECT_FALSE(host.bLitListeModulesDefaut(&error));
  EXPECT_EQ(error.m_nErreur, 3015u);
}

TEST_F(Configuration, HasTheFoldersOfItsKind) {
  ASSERT_TRUE(host.bCreeGestionnaireModules(nullptr, nullptr, false));
  const platform::Override here(platform::settings().current_folder, "T:\\Here");
  const struct {
    uint32_t mode;
    const char *folder, *program, *project, *modules;
  } cases[] = {
      {kExecLanceur, "T:\\Apps\\", "Shop", "T:\\P\\App.kvp", "T:\\Apps\\"},
      {kExecLanceur2, "T:\\Apps\\", "Shop", "T:\\P\\App.kvp", "T:\\Apps\\"},
      {kExecLanceur | kExecLanceur2, "T:\\Second\\", "Host", "T:\\P\\App.kvp", ""},
      {kExecService, "T:\\Here\\", "", "T:\\P\\App.kvp", ""},
      {0x30, "T:\\Second\\", "", "", ""},
      {0x70, "T:\\Second\\", "", "", ""},
      {0x10, "T:\\P\\", "App", "T:\\P\\App.kvp", ""},
      {0x850, "T:\\P\\", "App", "T:\\P\\App.kvp", ""},
      {0x220, "T:\\P\\", "App", "T:\\P\\App.kvp", ""},
      {0, "", "", "", ""},
  };
  for (const auto& c : cases) {
    host.m_clContexte.m_repertoire = host.m_programme = host.m_fichierProjet = "";
    host.m_nModeExecution = c.mode;
    ASSERT_TRUE(host.bInitialiseDossiers("-a", "T:\\P\\App.kvp", "T:\\Second\\Host.exe", "zone", 2));
    EXPECT_EQ(host.m_clContexte.m_repertoire, c.folder) << c.mode;
    EXPECT_EQ(host.m_programme, c.program) << c.mode;
    EXPECT_EQ(host.m_fichierProjet, c.project) << c.mode;
    EXPECT_EQ(host.m_pclModules->m_dossierExecutable, c.modules) << c.mode;
  }
  EXPECT_EQ(host.m_ligneCommande, "-a");
  EXPECT_TRUE(gnModeHote & kHoteLanceur2);
}

TEST_F(Configuration, FollowsTheSettingsOfTheProgram) {
  platform::create_folder("T:\\Apps");
  WriteFile("T:\\Apps\\Shop.yz", "[DOTNET]\nVERSION_CLR=v4.0.30319\n[KVREPORT]\nGLOBAL_DIR=T:\\All\n");
  ASSERT_TRUE(host.bLitListeModulesDefaut(&error));
  host.m_nModeExecution = kExecLanceur;
  ASSERT_TRUE(host.bInitialiseDossiers(nullptr, nullptr, nullptr, nullptr, 0));
  EXPECT_EQ(host.m_pclModules->m_nVersionDotNetDemandee, 4);
  EXPECT_STREQ(static_cast<CFichierParametres*>(host.pclGetFichierParametres())->pszGetChemin(),
               "T:\\Apps\\Shop.yz");
  EXPECT_STREQ(host.pszGetRepertoireEtats(true), "T:\\All");
  EXPECT_STREQ(host.pszGetRepertoireEtats(false), "T:\\Apps\\Etats");
  host.SetRepertoireEtats("", false);
  EXPECT_STREQ(host.pszGetRepertoireEtats(false), "");

  EXPECT_STREQ(host.pszGetDossierEtatsUtilisateur(), "");
  const auto folders =
      platform::open_key(nullptr, "SOFTWARE\\Brevant\\KVEtat Utilisateur\\16.0\\Common\\Folders", true);
  platform::write_value(folders, "Exe", platform::kValueText, "C:\\Editor", 10);
  EXPECT_STREQ(host.pszGetDossierEtatsUtilisateur(), "C:\\Editor");
}

/// A project archive with one section.
std::string File(uint32_t type, uint8_t kind, const std::string& content) {
  Image section;
  section.append(content);
  return Archive::bytes({{{{kind, section}}}}, type);
}

std::string Description() {
  Project project;
  project.entries = List({Entry("Main", "Main.kvw", 2), Entry("Part", "Part.kvw", 8)});
  return project.stream();
}

TEST_F(Configuration, ReadsTheProjectFromItsFiles) {
  ASSERT_TRUE(host.bCreeGestionnaireModules(nullptr, nullptr, false));
  host.m_fichierProjet = "T:\\App.kvp";
  EXPECT_FALSE(host.bLitConfiguration(&error));
  EXPECT_EQ(error.m_nErreur, 2002u);
  WriteFile("T:\\App.kvp", "nonsense");
  EXPECT_FALSE(host.bLitConfiguration(&error));
  WriteFile("T:\\App.kvp", File(0x1001, 1, "nonsense"));
  EXPECT_FALSE(host.bLitConfiguration(&error));
  WriteFile("T:\\App.kvp", File(0x1001, 1, Description()));
  error.Vide();
  EXPECT_FALSE(host.bLitConfiguration(&error));
  EXPECT_EQ(error.m_nErreur, 1082u) << "no code";

  Programme program;
  program.procedure("start");
  WriteFile("T:\\App.kvp.kcp", File(1, 4, BlocCode(program)));
  WriteFile("T:\\App.kvp.ini", "[DotNet]\nVersion=2\n");
  ASSERT_TRUE(host.bLitConfiguration(&error)) << error.m_pszMessage;
  EXPECT_STREQ(host.m_clRegistre.pszGetNomProjet(), "My.App");
  EXPECT_EQ(host.m_pclModules->m_nVersionDotNet, 2);
  EXPECT_FALSE(host.m_nModeExecution & kExecProjetEnKVL);

  void* element = nullptr;
  ASSERT_TRUE(host.m_clRegistre.bElementSuivantProjet(&element));
  EXPECT_STREQ(static_cast<CEntreeElementProjet*>(element)->pszGetNom(), "Main");
  EXPECT_FALSE(host.m_clRegistre.bElementSuivantProjet(&element)) << "only windows";

  struct Below : COrigine {
    void Notifie(uint32_t names, uint32_t kind, uint32_t) override {
      if (kind == 8) reinterpret_cast<std::vector<const char*>*>(names)->push_back("Below");
    }
  };
  host.m_clContexte.m_tabEnfants.push_back(std::make_unique<Below>());
  std::vector<const char*> names;
  ChercheElementsComposants(host.m_clContexte, names, 8, -1);
  EXPECT_THAT(names, testing::ElementsAre(testing::StrEq("Part"), testing::StrEq("Below")));
  host.m_clContexte.m_tabEnfants.clear();

  Image text;
  text.u32(9).text("About this");
  WriteFile("T:\\Other.kvp", File(1, 1, text));
  EXPECT_STREQ(host.m_clRegistre.pszLitTexteProjetFichier("T:\\Other.kvp"), "About this");
  EXPECT_EQ(host.m_clRegistre.pszLitTexteProjetFichier("T:\\Gone.kvp"), nullptr);
}

TEST_F(Configuration, ReadsTheProjectFromItsLibrary) {
  ASSERT_TRUE(host.bCreeGestionnaireModules(nullptr, nullptr, false));
  CKVL made;
  Must(made.bCree(), "archive");
  Add(made, "App", kFrench, Description(), 0, 0x1001);
  Add(made, "Bill", kFrench, File(3, 1, "report"), DE_TYPE_CONTENEUR, 3);
  Must(made.bEnregistre("T:\\App.kvl"), "archive");
  ASSERT_TRUE(host.bAjouteKVL("T:\\App.kvl"));
  host.m_fichierProjet = "T:\\App.kvl";
  ASSERT_TRUE(host.bLitConfiguration(&error)) << error.m_pszMessage;
  EXPECT_STREQ(host.pszGetNomProjet(), "My.App");
  EXPECT_TRUE(host.m_nModeExecution & kExecProjetEnKVL);

  // A copy of a report for the user: that of all users, the user's own, that of the library.
  char path[261];
  struct {
    uint32_t word;
    const char* name;
    uint32_t kind;
    char* path;
  } request{0, "Bill", 3, path};
  host.SetRepertoireEtats("T:\\Mine\\Reports", false);
  ASSERT_TRUE(host.bExtraitFichierProjet(&request, &error)) << error.m_pszMessage;
  EXPECT_STREQ(path, "T:\\Mine\\Reports\\Bill.kvw");
  EXPECT_EQ(ReadFile(path), File(3, 1, "report"));
  WriteFile(path, "changed");
  EXPECT_TRUE(host.bExtraitFichierProjet(&request, &error));
  EXPECT_EQ(ReadFile(path), "changed");
  WriteFile("T:\\Bill.kvw", "everybody's");
  host.SetRepertoireEtats("T:\\", true);
  platform::remove_file(path);
  EXPECT_TRUE(host.bExtraitFichierProjet(&request, &error));
  EXPECT_EQ(ReadFile(path), "everybody's");
  request.name = "Absent";
  EXPECT_FALSE(host.bExtraitFichierProjet(&request, &error));
  EXPECT_EQ(error.m_nErreur, 1025u);
}

}  // namespace
