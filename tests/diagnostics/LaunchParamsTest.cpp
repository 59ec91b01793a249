/*
 * Checks how the launch options are parsed into STLaunchParams and how the configuration's folder
 * is then worked out from them. The folder tests build on each other, since they create folders
 * and a settings file that change later answers.
 */
#include "diagnostics/LaunchParams.h"

#include "platform/folders.h"
#include "support/Archives.h"

namespace {

STLaunchParams Parse(const char* options) {
  STLaunchParams launch;
  ParseLaunchOptions(launch, options);
  return launch;
}

TEST(LaunchOptions, AreReadInTheOrderOfTheirKeywords) {
  STLaunchParams launch = Parse("  /prjtest=x /PRJ=\"C:\\my a.kvp\"  /GO=Start /AUDIT /LNG=5 /LC=/a b=1");
  EXPECT_EQ(launch.projetTeste, "x");
  EXPECT_EQ(launch.projet, "C:\\my a.kvp");
  EXPECT_EQ(launch.premierElement, "Start");
  EXPECT_TRUE(launch.bAudit);
  EXPECT_EQ(launch.nLangue, 5);
  // /LC takes the rest of the line, further slashes included.
  EXPECT_EQ(launch.ligneCommande, "/a b=1");
  ApplyProjectUnderTest(launch);
  // The project under test replaces the project and drops the first element, which belonged to the
  // other one.
  EXPECT_EQ(launch.projet, "x");
  EXPECT_EQ(launch.premierElement, "");

  launch = Parse("/REPWEB=a /REPQD=b");  // a keyword takes what begins with it
  EXPECT_EQ(launch.dossierWeb, "a");
  EXPECT_EQ(launch.dossier, "b");
  launch = Parse("/GO /PRJ=a");
  EXPECT_EQ(launch.premierElement, "a");
  EXPECT_EQ(launch.projet, "");
  // With /COMPO the number of /CFGTEST stands; without it /CFG wins.
  EXPECT_EQ(Parse("/COMPO=c /CFGTEST=3 /CFG=5").nConfiguration, 3);
  EXPECT_EQ(Parse("/CFGTEST=3 /CFG=5").nConfiguration, 5);
  EXPECT_EQ(Parse("/AUDIT=1 /GO=a").premierElement, "");
  EXPECT_EQ(Parse("/GO=\"open").premierElement, "");
  EXPECT_EQ(Parse(("/GO=" + std::string(300, 'a')).c_str()).premierElement.size(), 260u);
}

TEST(LaunchOptions, NameTheFolderOfTheConfiguration) {
  STLaunchParams launch = Parse("/PRJ=T:\\p.kvp /CFG=26");
  ComputeCPLFolder(launch, false, nullptr);
  // 26 is written as eight hexadecimal digits, and "anonyme" is used as no user is set.
  EXPECT_EQ(launch.cheminConfiguration, "T:\\p.cpl\\anonyme\\0000001A\\p.kvp");
  // While the numbered folder does not exist, the user's folder above it is used. The loop creates
  // it, parents first.
  SelectConfigIdFolder(launch, -1);
  EXPECT_EQ(FichierCodeLancement(launch, "p"), "T:\\p.cpl\\anonyme\\p");
  for (const char* const folder : {"T:\\p.cpl", "T:\\p.cpl\\anonyme", "T:\\p.cpl\\anonyme\\0000001A"}) {
    platform::create_folder(folder);
  }
  SelectConfigIdFolder(launch, -1);
  EXPECT_EQ(FichierCodeLancement(launch, "p"), "T:\\p.cpl\\anonyme\\0000001A\\p");

  WriteFile("T:\\p.ENV", "[CPL_ann]\nLocalCPL=T:\\local\n");
  launch.utilisateur = "ann";
  ComputeCPLFolder(launch, false, "x");
  // The section is found by the user's name; the suffix "x" is joined to the folder alone.
  EXPECT_EQ(launch.dossierConfiguration, "T:\\local\\p.cpl\\annx\\");
  launch.baseConfiguration = "T:\\base";
  ComputeCPLFolder(launch, true, nullptr);
  EXPECT_EQ(launch.dossierConfiguration, "T:\\base\\ann\\");
}

}  // namespace
