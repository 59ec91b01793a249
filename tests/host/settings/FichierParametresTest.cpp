#include "host/settings/FichierParametres.h"

#include <fstream>

#include "support/Sandbox.h"

namespace {

std::string content() {
  std::ifstream file(support::drive_folder() + "/app.yz");
  return {std::istreambuf_iterator<char>(file), {}};
}

TEST(SettingsFile, IsNamedAfterItsProgram) {
  const std::string longest = "C:\\" + std::string(257, 'x');  // 260 characters, no room for an extension
  const struct {
    std::string program;
    const char *path, *name, *reduced;
  } cases[] = {
      {"C:\\Apps\\Été & co-2.0.exe", "C:\\Apps\\Été & co-2.0.yz", "Été & co-2.0", "ETECO20"},
      {"C:\\a.b\\œuvre_Ñ×ÿ", "C:\\a.b\\œuvre_Ñ×ÿ.yz", "œuvre_Ñ×ÿ", "ŒUVRENY"},
      {"", "", "", ""},
      {longest, "", nullptr, nullptr},
  };
  for (const auto& c : cases) {
    CFichierParametres settings(c.program.c_str(), "GUID");
    EXPECT_STREQ(settings.pszGetChemin(), c.path);
    if (!c.name) continue;
    EXPECT_STREQ(settings.pszGetNomSimple(), c.name);
    EXPECT_STREQ(settings.pszGetNomReduit(), c.reduced);
    EXPECT_STREQ(settings.pszGetGUIDBibliotheque(), "GUID");
  }
}

TEST(SettingsFile, IsReadAndWritten) {
  CFichierParametres settings("T:\\app.exe", "");
  EXPECT_FALSE(settings.bExiste());
  std::ofstream(support::drive_folder() + "/app.yz")
      << "nonsense\n[\n=\n[LOG]\nENABLED=1\nFILE=C:\\log\nEMPTY=\n"
         "MARK=-1886417009\nBAD=x\n[other]\nENABLED = 7\n";
  EXPECT_TRUE(settings.bExiste());
  char text[8] = "";
  EXPECT_EQ(settings.nLitChaineRepli("LOG", "FICHIER", "log", "file", "none", text, sizeof text), 6);
  EXPECT_STREQ(text, "C:\\log");
  EXPECT_EQ(settings.nLitChaineRepli("LOG", "EMPTY", "LOG", "ABSENT", "a long default", text, sizeof text),
            7);
  EXPECT_STREQ(text, "a long ");
  EXPECT_EQ(settings.nLitChaine("LOG", "FILE", "", text, 0), 0);
  EXPECT_EQ(settings.nLitEntierRepli("LOG", "ACTIF", "LOG", "ENABLED", 5), 1);
  EXPECT_EQ(settings.nLitEntierRepli("other", "ENABLED", "LOG", "ENABLED", 5), 7);
  EXPECT_EQ(settings.nLitEntierRepli("LOG", "MARK", "LOG", "ABSENT", 5), 5) << "the mark of an absent key";
  EXPECT_EQ(settings.nLitEntier("LOG", "BAD", 5), 0);

  EXPECT_TRUE(settings.bEcritEntier("LOG", "ENABLED", -1));
  EXPECT_TRUE(settings.bEcritEntierSansSection("PLAIN", 3));
  EXPECT_EQ(settings.nLitEntierSansSection("PLAIN", 0), 3);
  EXPECT_FALSE(settings.bEcritChaine("LOG", "FILE", "two\nlines"));
  EXPECT_NE(content().find("[LOG]\nENABLED=-1\nFILE=C:\\log\n"), std::string::npos);
}

TEST(SettingsFile, WithoutAPathHasNothing) {
  CFichierParametres settings("", "");
  char text[] = "kept";
  EXPECT_EQ(settings.nLitChaineRepliSansSection("A", "B", "default", text, sizeof text), 0);
  EXPECT_EQ(settings.nLitEntierRepliSansSection("A", "B", 5), 0);
  EXPECT_STREQ(text, "kept");
  EXPECT_FALSE(settings.bEcritChaineSansSection("A", "B"));
  EXPECT_FALSE(settings.bExiste());
}

}  // namespace
