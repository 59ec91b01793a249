/*
 * Sends numbered parameters to the host through ZQ_SetParam and checks the returned value together
 * with the fields and global variables that change. The first test goes through folders, mode bits
 * and the engine version on a host from InitHote. The second saves a library, declares it with
 * 1013 and then asks with 1017 for the text of one of its elements, which comes back inside the
 * request structure.
 */
#include "host/AffichageErreurs.h"
#include "host/Application.h"
#include "kovalin/launcher.h"
#include "support/Archives.h"
#include "support/Description.h"
#include "support/Hote.h"

namespace {

uint32_t Set(uint32_t code, const char* text) {
  return ZQ_SetParam(code, const_cast<char*>(text));
}
// The number travels in the pointer itself and is no address that could be followed.
uint32_t Set(uint32_t code, uint32_t number) {
  return ZQ_SetParam(code, reinterpret_cast<void*>(number));
}

TEST(LauncherParameters, AreKeptByTheHost) {
  CApplication& host = InitHote();
  for (const uint32_t unknown : {0, 1001, 1006, 1008, 1019, 1022, 1032}) EXPECT_EQ(Set(unknown, 1u), 0u);
  EXPECT_STREQ(reinterpret_cast<const char*>(Set(1014, 50u)), "01F160036b");
  EXPECT_EQ(Set(1014, 49u), 0u);

  // A reference, so the checks below see what later calls store.
  std::string& folder = host.m_clContexte.m_repertoire;
  Set(1002, "T:\\Apps");
  EXPECT_EQ(folder, "T:\\Apps\\");
  Set(1002, ("T:\\" + std::string(300, 'x')).c_str());
  EXPECT_EQ(folder, "T:\\Apps\\") << "too long";
  EXPECT_EQ(Set(1003, "T:\\Data\\"), 1u);
  EXPECT_EQ(host.m_dossierEmbarque, "T:\\Data\\");
  Set(1003, 0u);
  EXPECT_EQ(host.m_dossierEmbarque, folder);
  Set(1002, "");
  EXPECT_EQ(folder, "");

  EXPECT_EQ(Set(1015, 2u), 1u);
  EXPECT_TRUE(gbTraitementsAppelExterne);
  const uint32_t mode = gnModeHote;
  // 2 is answered with 1 but changes nothing, whereas 1 adds the bit 8 to the mode.
  EXPECT_EQ(Set(1021, 2u), 1u);
  EXPECT_EQ(gnModeHote, mode);
  Set(1021, 1u);
  EXPECT_EQ(gnModeHote, mode | 8);
  Set(1028, 12u);
  EXPECT_EQ(gnVersionMoteur, 16);
  Set(1028, 20u);
  EXPECT_EQ(gnVersionMoteur, 20);
  EXPECT_EQ(Set(1009, 0u), 1u);
}

TEST(LauncherParameters, AnswerTheBeginningOfAnElement) {
  CKVL library;
  Must(library.bCree(), "archive");
  Add(library, "Bill", kFrench, "What it holds is longer than the place for it", 0, 17);
  Must(library.bEnregistre("T:\\App.kvl"), "archive");
  InitHote();
  ASSERT_EQ(Set(1013, "T:\\App.kvl"), 1u);
  // The place has 29 bytes: 28 characters, up to "than", and the terminator. The next byte,
  // behind, would show a write that goes too far.
  struct {
    const char *library, *element;
    char text[29], behind = '!';
  } request{nullptr, "Bill", "before"};
  EXPECT_EQ(ZQ_SetParam(1017, &request), 0u);
  EXPECT_STREQ(request.text, "What it holds is longer than");
  EXPECT_EQ(request.behind, '!');
  for (const char* const library : {"Gone", static_cast<const char*>(nullptr)}) {
    request = {library, "Other", "before"};
    ZQ_SetParam(1017, &request);
    EXPECT_STREQ(request.text, "before");
  }
}

}  // namespace
