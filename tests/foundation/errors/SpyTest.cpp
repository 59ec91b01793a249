/*
 * Tests three diagnostic aids: a spy that appends lines to a file, flags read from named shared
 * memory, and a help viewer that finds its folder in the registry. The spy takes its target and
 * the watched process from XASSERT.INI, which Regle writes. The drive T: is the sandbox folder, so
 * a file written there by the code can be read back through drive_folder.
 */
#include "foundation/errors/texts/Spy.h"

#include <filesystem>
#include <fstream>

#include "foundation/errors/texts/RepertoiresAide.h"
#include "platform/display.h"
#include "platform/paths.h"
#include "platform/processes.h"
#include "platform/profiles.h"
#include "platform/registry.h"
#include "platform/settings.h"
#include "platform/shared.h"
#include "support/Sandbox.h"

namespace {

void Regle(const char* pszCle, const std::string& valeur) {
  ASSERT_TRUE(platform::write_text("Spy", pszCle, valeur.c_str(), "XASSERT.INI"));
}

std::string Contenu() {
  std::ifstream fichier(support::drive_folder() + "/spy.txt");
  // Takes the bytes as they are, CR LF included; a missing file gives an empty string.
  return {std::istreambuf_iterator<char>(fichier), {}};
}

TEST(Spy, WritesOnlyForTheWatchedProcess) {
  EXPECT_FALSE(XAssert("none", "/", "\\"));
  Regle("CurrentSpy", "T:\\spy.txt");
  // Process 1 is not this one, so the spy stays silent until IGNORE_PID lifts the comparison.
  Regle("PID", "1");
  EXPECT_FALSE(XAssert("other", "/", "\\"));
  Regle("IGNORE_PID", "1");
  EXPECT_TRUE(XAssert("a", "/", "\\"));
  Regle("IGNORE_PID", "0");
  Regle("PID", std::to_string(platform::process_id()));
  EXPECT_TRUE(XAssert("b", "/", "\\"));
  // A line is the second argument, the first, the third, then CR LF. The refused "other" must not
  // appear.
  EXPECT_EQ(Contenu(), "/a\\\r\n/b\\\r\n");
}

TEST(Spy, AsksAgainWhenItsFileCannotBeOpened) {
  struct CEcran : platform::Display {
    platform::Answer message_box(const platform::Box& box) override {
      textes.push_back(box.caption + "|" + box.text);
      // Retry once, then ignore: the first answer makes the spy try and ask again, the second ends
      // it with a failure. That accounts for the two boxes.
      return textes.size() == 1 ? platform::kAnswerRetry : platform::kAnswerIgnore;
    }
    std::vector<std::string> textes;
  } ecran;
  platform::install(&ecran);
  Regle("IGNORE_PID", "1");
  Regle("CurrentSpy", "T:\\none\\spy.txt");
  EXPECT_FALSE(XAssert("a", "/", "\\"));
  // Comes before the assertion, which can leave the test early while the display is a local object
  // about to go.
  platform::install(nullptr);
  ASSERT_EQ(ecran.textes.size(), 2u);
  EXPECT_EQ(ecran.textes[0],
            "Problème détecté|ZUDA - XAssert: Impossible d'ouvrir T:\\none\\spy.txt, erreur 3");
}

TEST(Spy, ReadsTheFlagsOfItsZone) {
  EXPECT_EQ(nGetDrapeauxSpy(0x40), 0u);
  // The flags lie in the second word of the zone. The caller must keep the returned reference for
  // as long as the zone is to be found.
  const auto Cree = [](const std::string& nom, uint32_t nBits) {
    platform::Ref<platform::Zone> zone = platform::create_zone({nom}, 8);
    auto* pMots = static_cast<uint32_t*>(platform::view(*zone, false));
    pMots[1] = nBits;
    platform::unview(pMots);
    return zone;
  };
  const auto commune = Cree("xassert_global", 0x12);
  EXPECT_EQ(nGetDrapeauxSpy(0), 2u);
  EXPECT_EQ(nGetDrapeauxSpy(0x40), 3u);
  // The zone of the process itself takes precedence: 0x44 gives 4, with nothing left of the 2 from
  // the common zone.
  const auto propre = Cree("xassert_" + std::to_string(platform::process_id()), 0x44);
  EXPECT_EQ(nGetDrapeauxSpy(0), 4u);
}

struct CAide : CXRepertoiresAide {
  void AjouteActionLance(const char*) override {}
  void AjouteActionAide(const char*) override {}
};

TEST(HelpFolders, ComeFromTheInstalledEnvironment) {
  char szRepertoire[260] = "";
  EXPECT_FALSE(CAide().bGetRepertoireRecherche(szRepertoire, sizeof szRepertoire));
  EXPECT_FALSE(CAide().bAfficheAide("x", 0));  // no help control on this machine

  const auto cle = platform::open_key(nullptr, "SOFTWARE\\Brevant\\Kovalin\\16.0\\Common\\Folders", true);
  for (const char* pszNom : {"Program", "Help"}) {
    // Eleven bytes are the ten characters of the path and its terminator.
    ASSERT_TRUE(platform::write_value(cle, pszNom, platform::kValueText, "C:\\Kovalin", 11));
  }
  EXPECT_TRUE(CAide().bGetRepertoireRecherche(szRepertoire, sizeof szRepertoire));
  EXPECT_STREQ(szRepertoire, "C:\\Kovalin");
  EXPECT_FALSE(CAide().bGetRepertoireRecherche(szRepertoire, 5));

  std::filesystem::copy(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "foundation_help.dll",
                        support::drive_folder() + "/hhctrl.ocx");
  platform::Override dossier{platform::settings().current_folder, "T:\\"};
  // This handle keeps the module loaded after aide is gone, so its record of calls can still be
  // read.
  const platform::Module hAide = platform::load("T:\\hhctrl.ocx");
  ASSERT_TRUE(hAide);
  {
    CAide aide;
    EXPECT_TRUE(aide.bAfficheAide("topic", 7));
    EXPECT_TRUE(aide.bAfficheAide("next", 7));
  }
  const auto pfnAppels = reinterpret_cast<const char* (*)()>(platform::find(hAide, "record"));
  // Two topics were shown but 28 appears once: the control is set up on first use. The closing 29,
  // with the cookie, comes when aide is destroyed, hence the inner scope.
  EXPECT_STREQ(
      pfnAppels(),
      "28 13 C:\\Kovalin\\PRESENTATION.CHM topic 7 13 C:\\Kovalin\\PRESENTATION.CHM next 7 29 cookie");
  platform::unload(hAide);
}

}  // namespace
