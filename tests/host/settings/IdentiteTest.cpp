#include <map>

#include "host/Application.h"
#include "host/settings/Dossiers.h"
#include "platform/folders.h"
#include "platform/settings.h"
#include "project/archives/Archives.h"
#include "project/description/DescriptionProjet.h"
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

  const bool m_made = (InitHote(), true);
  CApplication& host = *gpclApplication;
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

}  // namespace
