/*
 * Checks how error texts and actions supplied in .ERR files are found, read and offered. The
 * fixture writes such files on a test drive and places the program at its root, while CTextes
 * stands in for the window that shows the result. ChargeFichierErreurPerso picks the file from the
 * module name and the section from the error number, then fills CTextes, whose recorded labels and
 * help calls the tests compare.
 */
#include <filesystem>
#include <fstream>

#include "foundation/errors/texts/TextesErreurPerso.h"
#include "platform/settings.h"
#include "support/Sandbox.h"

namespace {

struct CTextes : CXTextesErreurPerso {
  bool bGetRepertoireRecherche(char* pszRepertoire, uint32_t) override {
    strcpy(pszRepertoire, "T:\\install");
    return true;
  }
  void AjouteActionLance(const char* pszLibelle) override { libelles.push_back(pszLibelle); }
  void AjouteActionAide(const char* pszLibelle) override { libelles.push_back(pszLibelle); }
  bool bAfficheAide(const char* pszSujet, uint32_t hFenetre) override {
    aide = pszSujet + std::to_string(hFenetre);
    return true;
  }
  // Calls the action as a click on its label would. The window handle 5 ends up at the end of the
  // recorded help text.
  void Lance(int32_t nIndice) { Action(nIndice).pfnLance(*this, Action(nIndice).szTexte.psz(), 5); }

  std::vector<std::string> libelles;
  std::string aide;
};

class CustomErrorTexts : public testing::Test {
 protected:
  void Ecrit(const std::string& nom, const std::string& contenu) {
    std::filesystem::create_directory(support::drive_folder() + "/install");
    // The temporary stream closes at the end of the statement, so the file is complete before it
    // is loaded.
    std::ofstream(support::drive_folder() + "/" + nom) << contenu;
  }
  CTextes m_textes;

 private:
  platform::Override<std::optional<std::string>> m_programme{platform::settings().program_path,
                                                             "T:\\app.exe"};
};

TEST_F(CustomErrorTexts, GivesLinesUpToTheFirstGap) {
  // The empty MSG3 ends the list, so MSG4 is not read although it has a text.
  Ecrit("KV160VM.ERR", "[1007]\nMSG1=one\nMSG2=two\nMSG3=\nMSG4=four\n[1008]\nACTION1=aide,x\n");
  ChargeFichierErreurPerso(m_textes, "KV160VM.DLL", 1007);
  EXPECT_STREQ(m_textes.m_szMessage.psz(), "one\r\ntwo\r\n");
  EXPECT_TRUE(m_textes.m_bMessages && !m_textes.m_bActions);
  CXSz szTexte("x");
  ComposeMessagePerso(szTexte, m_textes);
  EXPECT_STREQ(szTexte.psz(), "x\r\n\r\nAide sur l'erreur :\r\n\r\none\r\ntwo\r\n\r\n");

  ChargeFichierErreurPerso(m_textes, "KV160VM.DLL", 1008);  // no keyword, yet an action line
  EXPECT_TRUE(m_textes.m_bActions);
  // The keyword must be in capitals: "aide" gives no action, unlike "AIDE" in the next test.
  EXPECT_EQ(m_textes.nActions(), 0);
}

TEST_F(CustomErrorTexts, OffersHelpAndPrograms) {
  Ecrit("KV160QD.ERR", "[7]\nACTION1=AIDE,\"Open\",close\nACTION2=LANCE,tool.exe a,b\nACTION3=AIDE,\"\n");
  // The file name need not follow the module name: kvsqlsrv.dll reads KV160QD.ERR.
  ChargeFichierErreurPerso(m_textes, "kvsqlsrv.dll", 7);
  // AIDE makes one action of each item, here two. LANCE takes its first item and drops "b", and
  // the lone quote makes the fourth action.
  ASSERT_EQ(m_textes.nActions(), 4);
  EXPECT_EQ(m_textes.libelles,
            (std::vector<std::string>{"Aide : \"Open\"", "Aide : close", "Lancer tool.exe a", "Aide : \""}));
  m_textes.Lance(0);
  // The quotes stay in the label but are taken off the subject. The lone quote leaves an empty
  // subject, hence just "5" below.
  EXPECT_EQ(m_textes.aide, "Open5");
  m_textes.Lance(3);
  EXPECT_EQ(m_textes.aide, "5");

  std::string commande;
  // Records the command instead of starting a process. The lambda holds commande by reference, so
  // commande is declared first and outlives the override.
  platform::Override lancement{platform::settings().start_program,
                               [&](const std::string& programme, const std::string& arguments) {
                                 commande = programme + "|" + arguments;
                                 return true;
                               }};
  m_textes.Lance(2);
  EXPECT_EQ(commande, "tool.exe|a");
}

TEST_F(CustomErrorTexts, LookBesideTheProgramThenWhereItWasInstalled) {
  Ecrit("install/OTHER.ERR", "[1]\nMSG1=installed\n");
  // The folder is dropped from the module path, and the file is found in the installation
  // directory because there is none beside the program yet.
  ChargeFichierErreurPerso(m_textes, "..\\install\\OTHER.DLL", 1);
  EXPECT_STREQ(m_textes.m_szMessage.psz(), "installed\r\n");
  Ecrit("OTHER.ERR", "[1]\nMSG1=beside\n");
  ChargeFichierErreurPerso(m_textes, "install\\OTHER.DLL", 1);  // a path from outside does not count
  // The file beside the program now wins, although the given path would lead to the installed one.
  // A second load adds to the message already there.
  EXPECT_STREQ(m_textes.m_szMessage.psz(), "installed\r\nbeside\r\n");
  // OTHER.ERR exists, but a module name without an extension does not lead to it.
  for (const char* pszModule : {"", "OTHER", "MISSING.DLL"}) {
    CTextes textes;
    ChargeFichierErreurPerso(textes, pszModule, 1);
    EXPECT_FALSE(textes.m_bMessages) << pszModule;
  }
}

}  // namespace
