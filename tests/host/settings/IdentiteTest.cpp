#include <map>

#include "host/Application.h"
#include "host/settings/Dossiers.h"
#include "platform/folders.h"
#include "platform/settings.h"
#include "project/description/DescriptionProjet.h"
#include "support/Archives.h"
#include "support/Hote.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

/// The host of a program, before a project runs in it.
class Identity : public testing::Test {
 protected:
  Identity() {
    host.m_executable = "T:\\Apps\\Shop.exe";
    host.m_programme = "Shop";
    host.m_clContexte.m_repertoire = "T:\\Apps\\";
  }

  void OpenProject() {
    project = new CDescriptionProjet(0);
    project->szNom = CXSz("Shop project");
    host.m_clContexte.m_pclDescription = platform::Ref(project);
  }

  /// A library in which the project tells about itself; texts are their own numbers.
  void OpenLibrary() {
    CKVL made;
    Must(made.bCree(), "archive");
    for (int i = 1; i <= TK_NOMBRE; ++i)
      made.Entete().tabTextes[i] = CXSz(("text " + std::to_string(i)).c_str());
    made.Entete().guid = {0xABCDEF01, 0x2345, 0x6789, {1, 2, 3, 4, 5, 6, 7, 8}};
    Must(made.bEnregistre("T:\\Shop.kvl"), "archive");
    Must(host.bAjouteKVL("T:\\Shop.kvl"), "library");
  }

  /// The type of an answer and its text.
  std::string Info(uint32_t code) {
    CValeurDynamique info;
    host.m_clContexte.GetInfoProjet(code, info);
    const std::string type = std::to_string(info.nType()) + ' ';
    Must(info.nConvertit(zqTexteAnsi) < 100, "text");
    const char* text = nullptr;
    info.nGetChaineSz(text);
    return type + text;
  }

  CApplication& host = InitHote();
  CDescriptionProjet* project = nullptr;
};

TEST_F(Identity, HasARegistryKey) {
  const auto key = [&](uint32_t mode) {
    host.m_nModeExecution = mode;
    host.m_cleRegistre.clear();
    return std::string(host.pszGetCleRegistre());
  };
  EXPECT_EQ(key(kExecLanceur), "SOFTWARE\\Applications Kovalin\\Shop");
  EXPECT_EQ(key(kExecTest), "SOFTWARE\\Brevant\\Kovalin\\16.0\\ModeTest\\HorsProjet");
  OpenProject();
  host.m_cleTest = "Editor\\17";
  EXPECT_EQ(key(kExecTest | kExecTestAutomatique), "SOFTWARE\\Brevant\\Editor\\17\\ModeTest\\Shop project");

  WriteFile("T:\\Shop.exe", "");
  host.m_executable = "T:\\Shop.exe";
  WriteFile("T:\\Shop.exe.res", "VERSION\t040C04B0\\Other\t1\nVERSION\t040904E4\\CompanyName\t4\n\nxAcme");
  EXPECT_EQ(key(kExecLanceur), "SOFTWARE\\Acme\\Shop");
  host.m_bBoucleMessages = true;
  EXPECT_EQ(key(kExecLanceur), "SOFTWARE\\Applications Kovalin\\Shop");

  host.m_clRegistre.SetCleRegistre("SOFTWARE\\Own");
  host.m_nModeExecution = kExecTest;
  EXPECT_STREQ(host.m_clRegistre.pszGetCleRegistre(), "SOFTWARE\\Own");
}

TEST_F(Identity, HasFolders) {
  const platform::Override folders(platform::settings().special_folder,
                                   [](uint32_t number) -> std::optional<std::string> {
                                     if (number == 0x23) return std::nullopt;
                                     return "T:\\" + std::to_string(number);
                                   });
  char folder[260];
  const auto of = [&](uint32_t kind) {
    const std::string answer = host.bGetDossierApplication(folder, kind, 0) ? "+" : "-";
    return answer + folder;
  };
  EXPECT_EQ(of(1), "+T:\\26\\Applications Kovalin\\Shop");
  EXPECT_EQ(of(2), "+T:\\Apps") << "the system has none";
  EXPECT_EQ(of(3), "+T:\\26");
  EXPECT_EQ(of(4), "+");
  EXPECT_EQ(of(5), "+T:\\38");
  EXPECT_EQ(of(6), "+T:\\Apps\\");
  EXPECT_EQ(of(7), "-");
  EXPECT_EQ(of(8), "-");
  EXPECT_EQ(platform::attributes("T:\\26"), ~0u) << "questions create nothing";
  ASSERT_TRUE(host.bGetDossierParType(1, true, folder));
  EXPECT_EQ(platform::attributes(folder), platform::kAttributeFolder);

  OpenLibrary();
  OpenProject();
  host.m_nModeExecution = kExecTest;
  EXPECT_EQ(of(1), "+T:\\26\\text 2\\Shop project");
  project->szTexteB = CXSz("..\\Data");
  project->SetRepertoire("T:\\Project", false);
  EXPECT_EQ(of(7), "+T:\\Data");
  host.m_nModeExecution = kExecLanceur;
  host.m_programme.assign(247, 'x');
  EXPECT_EQ(of(1), "-") << "no path is cut";

  for (const auto& [text, expanded] : {
           std::pair{"<repdonnéesutilisateur>\\a", "<repdonnéesutilisateur>\\a"},
           {"<RepGlobalUtilisateur>\\a", "T:\\26\\a"},
           {"<globaldiruser>", "T:\\26"},
           {"<RepGlobalCommun>a", "a"},
           {"a<GlobalDirUser>", "a<GlobalDirUser>"},
           {"<GlobalDir", "<GlobalDir"},
           {"", ""},
       }) {
    EXPECT_EQ(RemplaceBaliseDossier(text), expanded);
  }
  host.m_programme = "Shop";
  EXPECT_EQ(RemplaceBaliseDossier("<repdonnéesutilisateur>\\a"), "T:\\26\\text 2\\Shop\\a");
}

TEST_F(Identity, IsToldToThePrograms) {
  for (uint32_t code = 0; code < 20; ++code) {
    const char* const expected = code == 1    ? "19 HKEY_CURRENT_USER\\SOFTWARE\\Applications Kovalin\\Shop"
                                 : code == 11 ? "8 0"
                                 : code == 12 ? "18 Shop"
                                 : code == 13 ? "19 "
                                              : "18 ";
    EXPECT_EQ(Info(code), expected) << code;
  }
  OpenLibrary();
  OpenProject();
  project->szTexteI = CXSz("Small");
  project->tabCouples = {{CXSz("news.chm"), 1}, {CXSz("neues.chm"), 3}};
  project->nValeurE = 24;
  host.m_clTrace.m_nLangue = 3;
  for (const auto& [code, expected] :
       std::map<uint32_t, const char*>{{0, "18 Shop project"},
                                       {2, "18 Small"},
                                       {4, "18 text 9"},
                                       {7, "18 text 10"},
                                       {8, "18 text 11"},
                                       {10, "18 neues.chm"},
                                       {11, "8 24"},
                                       {13, "19 text 2"},
                                       {14, "18 text 3"},
                                       {15, "18 text 5"},
                                       {0x87654321, "19 ABCDEF01234567890102030405060708"}}) {
    EXPECT_EQ(Info(code), expected) << code;
  }
}

TEST_F(Identity, OfALibraryIsAsked) {
#pragma pack(push, 1)
  struct {
    uint32_t size;
    const char* file;
    uint32_t kind;
    char text[33];
  } request{44, "T:\\Shop.exe", 1, ""};
#pragma pack(pop)
  const auto ask = [&](const char* file) {
    request.file = file;
    *request.text = 0;
    return host.nGetGUIDBibliotheque(&request);
  };
  EXPECT_EQ(ask("T:\\Shop.kvl"), 1u);
  request.size = 45;
  request.kind = 2;
  EXPECT_EQ(ask("T:\\Shop.kvl"), 2u);
  request.kind = 1;
  EXPECT_EQ(ask("T:\\Shop.kvl"), 3u);
  OpenLibrary();
  EXPECT_EQ(ask("T:\\Shop.kvl"), 0u);
  EXPECT_STREQ(request.text, "ABCDEF01234567890102030405060708");

  // A program file tells where its library lies.
  WriteFile("T:\\Shop.exe", "0123456789" + ReadFile("T:\\Shop.kvl"));
  EXPECT_EQ(ask("T:\\Shop.exe"), 3u);
  std::string info(0x31F, 0);
  const auto tell = [&](std::string_view name, char position, size_t size) {
    info.replace(0x212, name.size(), name);
    info[0x317] = position;
    WriteFile("T:\\Shop.exe.res", "INFOEXE\t124\t" + std::to_string(size) + "\n\n" + info.substr(0, size));
    return ask("T:\\Shop.exe");
  };
  EXPECT_EQ(tell("Shop.kvl", 0, 0x31F), 0u);
  EXPECT_EQ(tell("Shop.kvl", 10, 0x31F), 0u);
  EXPECT_STREQ(request.text, "ABCDEF01234567890102030405060708");
  EXPECT_EQ(tell("Shop.kvl", 11, 0x31F), 4u);
  EXPECT_EQ(tell("Gone.kvl", 0, 0x31F), 3u);
  EXPECT_EQ(tell("Shop.kvl", 10, 0x31E), 3u) << "a record that is cut";
}

TEST_F(Identity, BringsFurtherLibraries) {
  OpenLibrary();
  OpenProject();
  platform::copy_file("T:\\Shop.kvl", "T:\\Other.kvl");
  auto& libraries = host.m_clContexte.m_tabKVL;
  CXError error;
  host.m_clContexte.m_tabKVLExternes = {CXSz("T:\\Other.kvl"), CXSz("T:\\Gone.kvl")};
  EXPECT_FALSE(host.m_clContexte.bChargeKVLExterne(&error));
  EXPECT_THAT(error.m_pszInfoDev, testing::HasSubstr("Chargement de la KVL externe : T:\\Gone.kvl"));
  EXPECT_EQ(libraries.size(), 2u) << "those before stay";

  // An editor's test has them from the project.
  platform::copy_file("T:\\Shop.kvl", "T:\\Third.kvl");
  host.m_nModeExecution = kExecTest;
  host.m_fichierProjet = "T:\\Sources\\Shop.kvp";
  project->lstTextesProjet = {{CXSz("..\\Third.kvl"), 0}};
  EXPECT_TRUE(host.m_clContexte.bChargeKVLExterne(&error));
  EXPECT_EQ(libraries.size(), 3u);
}

}  // namespace
