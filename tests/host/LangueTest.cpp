#include "foundation/errors/Messages.h"
#include "foundation/strings/locale/Locale.h"
#include "host/Application.h"
#include "host/VersionCode.h"
#include "host/modules/GestionnaireModules.h"
#include "support/Description.h"
#include "support/Hote.h"

namespace {

/// The host with its modules.
class Language : public testing::Test {
 protected:
  Language() { Must(host.bCreeGestionnaireModules(nullptr, nullptr, false), "modules"); }

  CApplication& host = InitHote();
};

std::string Message(uint32_t number) {
  CXSz text;
  return bChargeMessage(number, text) ? text.psz() : "none";
}

TEST_F(Language, BringsTheMessagesOfTheProject) {
  constexpr uint32_t kDate = 28475, kTime = 28517;
  Image messages;
  messages.u32(0x565242).u32(20).u32(0x100001).u32(0x100000).u32(0).u32(1).u32(0);
  messages.u32(1).u32(kDate).u64(0).number('\1').u32(5).append("Datum");
  WriteFile("T:\\german", messages);

  CTraceApplication& trace = host.m_clTrace;
  EXPECT_TRUE(trace.bSetLangueExecution(kGerman)) << "without a project";
  EXPECT_FALSE(trace.bSetLangueExecution(kGerman));
  trace.m_bLangueForcee = true;
  EXPECT_TRUE(trace.bSetLangueExecution(kGerman));
  EXPECT_EQ(host.m_pclModules->m_nOptionHote, int32_t{kGerman});

  const platform::Ref project(new CDescriptionProjet(0));
  host.m_clContexte.m_pclDescription = project;
  project->tabTextesCles.SetTexte(kGerman, "T:\\german");
  project->tabTextesCles.SetTexte(kEnglish, "T:\\absent");
  EXPECT_TRUE(trace.bSetLangueExecution(kFrench));
  EXPECT_EQ(Message(kDate), "date");
  EXPECT_TRUE(trace.bSetLangueExecution(kGerman));
  EXPECT_EQ(Message(kDate), "Datum");

  // Modules read from that file alone, they have texts of their own.
  const auto read =
      reinterpret_cast<uint32_t (*)(uint32_t, char*, uint32_t)>(host.m_pclModules->m_pfnRappelHote);
  char text[4] = "";
  EXPECT_EQ(read(kDate, text, sizeof text), 3u);
  EXPECT_STREQ(text, "Dat");
  EXPECT_EQ(read(kTime, text, sizeof text), 0u);

  EXPECT_TRUE(trace.bSetLangueExecution(kFrench));
  EXPECT_EQ(Message(kDate), "date") << "it has no file";
}

TEST_F(Language, BringsTheCharactersOfTheRegion) {
  constexpr uint32_t kGreekCharset = 161, kGreek = 8;
  EXPECT_TRUE(host.bSetParametresRegionaux(kGreekCharset, 0));
  EXPECT_FALSE(host.bSetParametresRegionaux(kGreekCharset, kGreek)) << "the language of the character set";
  EXPECT_EQ(LocaleCourante().nLCID, kGreek);
  EXPECT_EQ(host.m_pclModules->m_stParametres.pstLocale, &LocaleCourante());
  EXPECT_TRUE(host.bSetParametresRegionaux(kGreekCharset, 0x409));
  EXPECT_EQ(LocaleCourante().nLCID, 0x409u);
}

TEST_F(Language, OfTheCodeMustFitTheEngine) {
  const struct {
    uint32_t mode;
    RaisonVersion reason;
    int32_t instruction, word;
    uint32_t error;
    const char* lines;
  } cases[] = {
      {0, kVersionRecente, -1, -1, 1050,
       "Code trop récent\r\n - version du code compilé à exécuter : 600\r\n"
       " - version actuelle du moteur d'exécution : 500\r\n"
       " - version compatible du moteur d'éxécution : 100\r\nUEL = 7"},
      {kExecTest, kNouveauType, 8, -1, 1007,
       "Nouveau type : 258\r\n - version actuelle du moteur d'exécution : 500\r\n"
       " - version compatible du moteur d'éxécution : 100\r\nUEL = 7\r\nINS = 8"},
      {0, kNouveauMessage, -1, 9, 1050, "Nouveau message C/S QD : 258\r\nUEL = 7\r\nCSI = 9"},
      {0, RaisonVersion(6), -1, -1, 1050, "UEL = 7"},
  };
  for (const auto& c : cases) {
    host.m_nModeExecution = c.mode;
    CXError error;
    SignaleCodeTropRecent(&error, c.reason, 600, 7, c.instruction, c.word);
    EXPECT_EQ(error.m_nErreur, c.error);
    EXPECT_STREQ(error.m_pszInfoDev, c.lines);
  }
  host.m_nModeExecution = kExecTest;
  CXError error;
  SignaleCodeTropAncien(&error, 99);
  EXPECT_EQ(error.m_nErreur, 1006u);
  EXPECT_THAT(error.m_pszMessage, testing::HasSubstr("KV160VM.DLL"));
}

}  // namespace
