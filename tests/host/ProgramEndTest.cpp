/*
 * Checks what happens when a program ends: which text is reported and shown, and with which
 * arguments the program is started again. Requests are made through ArreteProgramme and
 * gstFinProgramme, and the host then acts on them. Screen and the overridden settings stand in for
 * the platform, so no real box appears and no program starts.
 */
#include "host/Application.h"
#include "platform/display.h"
#include "platform/settings.h"
#include "support/Hote.h"

namespace {

// Is the installed display for as long as it lives, and withdraws itself so that no pointer to a
// dead object remains.
struct Screen final : platform::Display {
  Screen() { platform::install(this); }
  ~Screen() { platform::install(nullptr); }
  platform::Answer message_box(const platform::Box& shown) override {
    return box = shown, platform::kAnswerOk;
  }

  platform::Box box;
};

TEST(ProgramEnd, ShowsTheTextOfTheFirstRequest) {
  CApplication& host = InitHote();
  Screen screen;
  std::vector<std::string> told;
  // The lambda captures nothing; the list reaches it through the user pointer.
  gstFinProgramme.pfnRappelTexte = [](const char* text, void* user, uint32_t) {
    static_cast<std::vector<std::string>*>(user)->push_back(text);
  };
  gstFinProgramme.pUtilisateurTexte = &told;
  ArreteProgramme("first", true, false);
  ArreteProgramme("second", false, false);
  EXPECT_TRUE(gstFinProgramme.bCodeFermeture);
  ASSERT_EQ(told.size(), 1u);
  EXPECT_TRUE(told[0].ends_with("first")) << told[0];

  host.m_fichierProjet = "T:\\Apps\\Shop.kvp";
  host.AfficheTexteFin();
  EXPECT_EQ(screen.box.text, "first");
  EXPECT_EQ(screen.box.caption, "Shop");
  // The 300 letters go in behind "T:\", so it is the folder that grows. The path is then too long
  // and the caption stays empty.
  host.m_fichierProjet.insert(3, 300, 'x');
  host.AfficheTexteFin();
  EXPECT_EQ(screen.box.caption, "");
}

TEST(ProgramEnd, StartsTheProgramAgainWithItsArguments) {
  CApplication& host = InitHote();
  std::string started;
  const platform::Override start(platform::settings().start_program,
                                 [&](const std::string& program, const std::string& arguments) {
                                   started = program + "|" + arguments;
                                   return true;
                                 });
  host.m_executable = "T:\\My apps\\Shop.exe";
  host.RedemarreSiDemande();
  EXPECT_EQ(started, "") << "nobody asked";
  gstFinProgramme.bRelance = true;
  // process is the whole command line, run the arguments this run received. If the line ends with
  // them, what stands behind the program name is repeated, engine and library included; "other" is
  // not in the line and replaces "one".
  const struct {
    const char *process, *run, *arguments;
  } cases[] = {{"Shop.exe /A=1 b", "/A=1 b", "/A=1 b"},
               {"\"T:\\My apps\\Shop.exe\" engine.so Shop.kvl \"a b\"", "a b", " engine.so Shop.kvl \"a b\""},
               {"Shop.exe one", "", "one"},
               {"Shop.exe one", "other", "other"},
               {"Shop.exe", "", ""}};
  for (const auto& test : cases) {
    const platform::Override line(platform::settings().command_line, test.process);
    host.m_ligneCommande = test.run;
    host.RedemarreSiDemande();
    EXPECT_EQ(started, host.m_executable + "|" + test.arguments);
  }
}

}  // namespace
