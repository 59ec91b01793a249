/*
 * Drives CXFileStream through real files on T: and compares bytes, positions, counts and error
 * reports. The fixture holds one stream; create fills T:\test.txt and rewinds it, and content
 * reads it all back. The position is shared state: positioned reads and writes move it, so many
 * expectations depend on the call before. The line readers are fed texts whose separators fall on
 * the edges of their blocks, and the last tests bring in a second stream for copies and locks.
 */
#include "foundation/streams/FileStream.h"

#include "platform/errors.h"
#include "platform/folders.h"

using namespace std::string_literals;

namespace {

constexpr uint32_t kReadWrite = platform::kRead | platform::kWrite, kShareAll = 3;

/// A file T:\test.txt with this content, open and at its start.
struct FileStream : testing::Test {
  CXFileStream stream;

  int32_t create(std::string_view content) {
    // The write leaves the position at the end, so the last step takes it back to 0. The chain
    // stops at the first call that fails.
    return stream.bOuvre("T:\\test.txt", kReadWrite, kShareAll, platform::kCreateAlways, 0, nullptr) &&
           stream.bEcrit(content.data(), content.size(), nullptr) && stream.bPositionne(0, 0);
  }
  // Reading the whole file also leaves the position at its end, which matters to callers that go
  // on relative to it.
  std::string content() {
    std::string content(stream.nGetTaille(), 0);
    EXPECT_TRUE(stream.bLitA(0, content.data(), content.size(), nullptr));
    return content;
  }
};

TEST_F(FileStream, ReadsAndWritesAtPositions) {
  ASSERT_TRUE(create("0123456789"));
  uint32_t count = 99;
  char bytes[20] = "";
  // With a count to fill, a read that meets the end is a success: 4 of the 20 bytes are there.
  // Without one, the same shortfall is an error.
  EXPECT_TRUE(stream.bLitA(6, bytes, 20, &count));
  EXPECT_EQ(count, 4u);
  EXPECT_STREQ(bytes, "6789");
  EXPECT_TRUE(stream.bEcritA(2, "ab", 2, &count));
  EXPECT_EQ(count, 2u);
  // The write of 2 bytes at place 2 has moved the position to 4.
  EXPECT_EQ(stream.nGetPosition(), 4);
  // Writing no bytes neither cuts the file nor moves the position.
  EXPECT_TRUE(stream.bEcrit("cd", 0, &count));
  EXPECT_EQ(count, 0u);
  EXPECT_EQ(stream.nGetTaille(), 10);
  EXPECT_EQ(stream.nGetPosition(), 4);
  EXPECT_EQ(content(), "01ab456789");

  // Origin 1 is the current position, which content has left at 10: 10 - 2 cuts the file to 8
  // bytes. bAgrandit then adds 3 zero bytes, for 11 in all.
  EXPECT_TRUE(stream.bTronque(-2, 1));
  EXPECT_TRUE(stream.bAgrandit(3));
  EXPECT_EQ(content(), "01ab4567\0\0\0"s);
  EXPECT_TRUE(stream.bTronque(1, 0));
  // Origin 2 is refused by the return value alone, without a report.
  EXPECT_FALSE(stream.bTronque(0, 2));
  EXPECT_FALSE(stream.pclGetErreur()->bErreur());
  // The file held the character 0 and now holds four zero bytes, so bReserve keeps nothing of the
  // old content.
  EXPECT_TRUE(stream.bReserve(4));
  EXPECT_EQ(content(), "0\0\0\0"s);
  EXPECT_FALSE(stream.bReserve(0));
  EXPECT_EQ(stream.nPositionneFin(), 0);
  // The text is cut after 1025 characters, 2 + 1023, and the call still returns true.
  EXPECT_TRUE(stream.bPrintf("%d-%s", 5, std::string(2000, 'x').c_str()));
  EXPECT_EQ(content(), "5-" + std::string(1023, 'x'));
}

TEST_F(FileStream, TellsWhetherItCreated) {
  const auto open = [&](uint32_t how) {
    // 7 is neither answer, so a call that left the flag unset would show.
    int32_t created = 7;
    const int32_t opened = stream.bOuvre("T:\\test.txt", kReadWrite, kShareAll, how, 0, &created);
    return std::pair(opened, created);
  };
  platform::remove_file("T:\\test.txt");
  EXPECT_EQ(open(platform::kOpenExisting), std::pair(0, 0));
  EXPECT_EQ(open(platform::kOpenAlways), std::pair(1, 1));
  EXPECT_EQ(open(platform::kOpenAlways), std::pair(1, 0));
  // The opening succeeded, but last_error holds 183 because the file was already there.
  EXPECT_EQ(platform::last_error(), 183u);
  // kCreateAlways counts as a creation even when it replaces an existing file.
  EXPECT_EQ(open(platform::kCreateAlways), std::pair(1, 1));
  EXPECT_EQ(stream.nGetModeAcces(), kReadWrite);
  stream.Ferme();
  EXPECT_FALSE(stream.bEstOuvert());
  EXPECT_EQ(stream.nGetModeAcces(), 0u);
  // The name outlives Ferme, and bReouvre, which takes no path, depends on that.
  EXPECT_STREQ(stream.pszGetNom(), "T:\\test.txt");
  EXPECT_TRUE(stream.bReouvre(platform::kRead, kShareAll, platform::kOpenExisting, 0));
}

TEST_F(FileStream, ATooLongPathTouchesNoFile) {
  ASSERT_TRUE(create("kept"));
  stream.Ferme();
  // 303 characters. The refusal must come before kCreateAlways can empty anything and must not
  // replace the remembered name, so the next opening still finds "kept".
  const std::string path = "T:\\" + std::string(300, 'x');
  EXPECT_FALSE(stream.bOuvre(path.c_str(), kReadWrite, kShareAll, platform::kCreateAlways, 0, nullptr));
  EXPECT_EQ(platform::last_error(), 206u);
  ASSERT_TRUE(stream.bOuvre("", kReadWrite, kShareAll, platform::kOpenExisting, 0, nullptr));  // the last one
  EXPECT_EQ(content(), "kept");
}

TEST_F(FileStream, FailuresLeaveAReport) {
  ASSERT_TRUE(create("12345"));
  char bytes[10];
  EXPECT_TRUE(stream.bSetNom("my file"));
  // With no count to fill, the read has to be exact: 5 bytes of 10 are a failure. The system
  // itself reported nothing, hence the code 0.
  EXPECT_FALSE(stream.bLit(bytes, 10, nullptr));
  // The reference stays in use to the end of the test, so the stream must go on writing its
  // reports into this same object.
  const CXError& error = *stream.pclGetErreur();
  EXPECT_EQ(error.m_nNiveau, NE_ERREUR);
  EXPECT_EQ(error.m_nErreurSysteme, 0u);
  EXPECT_STREQ(error.m_pszMessage, "Erreur de lecture du fichier 'my file'.");
  EXPECT_THAT(error.m_pszInfoDev, testing::EndsWith("##\r\n##(IXStream)-bExact=<1>##\r\n"
                                                    "##(IXStream)-A lire=<10>, lu=<5>##"));
  const char* file = nullptr;
  EXPECT_TRUE(error.bGetInfo(EIT_SRCFILE, &file));
  EXPECT_STREQ(file, "my file");

  EXPECT_FALSE(stream.bPositionne(-1, 0));
  EXPECT_EQ(error.m_nErreurSysteme, 131u);
  EXPECT_TRUE(stream.bPositionne(0, 0));
  // A call that succeeds clears the report of the one before.
  EXPECT_FALSE(error.bErreur());

  stream.Ferme();
  EXPECT_FALSE(stream.bEcrit("x", 1, nullptr));
  EXPECT_EQ(error.m_nErreurSysteme, 6u);
  // The whole text is compared: the new report replaces the old one and is not added to it.
  EXPECT_STREQ(error.m_pszInfoDev, "##(IXStream)-Handle=<FFFFFFFF>##\r\n##(IXStream)-Access=<0>##");

  EXPECT_TRUE(stream.bSetNom("another"));
  // The message shows the name given by bSetNom, not the path that was tried.
  EXPECT_FALSE(stream.bOuvre("T:\\no\\file", platform::kRead, 3, platform::kOpenExisting, 0, nullptr));
  EXPECT_EQ(platform::last_error(), 3u);
  EXPECT_EQ(error.m_nErreurSysteme, 3u);
  EXPECT_STREQ(error.m_pszMessage, "Le fichier 'another' n'a pas pu être ouvert.");
}

std::vector<std::string> Lines(IXStream& stream, uint32_t capacity, uint32_t options) {
  std::vector<std::string> lines;
  // The filler makes text that the reader failed to write or to end stand out. A line cut for lack
  // of room gets a "+" in the result.
  std::string line(capacity, '?');
  for (int32_t cut = 0; stream.bLitLigne(line.data(), capacity, &cut, options);)
    lines.push_back(line.c_str() + std::string(cut ? "+" : ""));
  return lines;
}

// With option 0, CR, LF and CR LF each end a line; with option 1 only CR LF does, and lone
// characters stay in the text. A separator at the very end opens no further line. The lengths 78
// to 80 put the separator before, across and after the edge of a block.
TEST_F(FileStream, LinesEndWhereTheyShould) {
  using Expected = std::vector<std::string>;
  const std::string x78(78, 'x'), x79(79, 'x'), x80(80, 'x');
  const struct {
    std::string content;
    Expected lines, crlf_only;
  } cases[] = {
      {"ab\r\ncd", {"ab", "cd"}, {"ab", "cd"}},
      {"a\rb\nc\n\r\nd\r", {"a", "b", "c", "", "d"}, {"a\rb\nc\n", "d\r"}},
      {x79 + "\r\ny", {x79, "y"}, {x79, "y"}},  // a block of 80 ends between CR and LF
      {x79 + "\ry", {x79, "y"}, {x79 + "\ry"}},
      {x79 + "\r", {x79}, {x79 + "\r"}},
      {x78 + "\r\ny", {x78, "y"}, {x78, "y"}},
      {x80 + x80, {x80 + x80}, {x80 + x80}},
      {"", {}, {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.content);
    ASSERT_TRUE(create(c.content));
    EXPECT_EQ(Lines(stream, 200, 0), c.lines);
    EXPECT_TRUE(stream.bPositionne(0, 0));
    EXPECT_EQ(Lines(stream, 200, 1), c.crlf_only);
  }
  ASSERT_TRUE(create("0123456789\n" + x80 + "\nabc"));
  // A capacity of 4 leaves 3 characters and the terminator. The 10 digits take 4 pieces, the 80
  // letters 27 (26 of 3 and one of 2), and "abc" fits in 1.
  EXPECT_EQ(Lines(stream, 4, 0).size(), 4 + 27 + 1u);
  EXPECT_TRUE(stream.bPositionne(0, 0));
  // 81 is just enough for 80 letters and the terminator. With 80, the line breaks into 79 letters,
  // marked as cut, and 1.
  EXPECT_EQ(Lines(stream, 81, 0), (Expected{"0123456789", x80, "abc"}));
  EXPECT_TRUE(stream.bPositionne(0, 0));
  EXPECT_EQ(Lines(stream, 80, 0), (Expected{"0123456789", x79 + "+", "x", "abc"}));
}

TEST_F(FileStream, ReadsLinesOf16Bits) {
  const std::u16string text = u"Été\r\n" + std::u16string(100, u'€') + u"\nend";
  ASSERT_TRUE(create({reinterpret_cast<const char*>(text.data()), text.size() * 2}));
  char16_t line[200];
  int32_t cut;
  for (const std::u16string& expected : {u"Été"s, std::u16string(100, u'€'), u"end"s}) {
    // The capacity counts characters, not bytes: 200 bytes would leave no room for a terminator
    // after 100 characters of 16 bits.
    ASSERT_TRUE(stream.bLitLigneUnicode(line, 200, &cut, 0));
    EXPECT_EQ(line, expected);
  }
  EXPECT_FALSE(stream.bLitLigneUnicode(line, 200, &cut, 0));
}

TEST_F(FileStream, ReadsLinesAhead) {
  const auto read = [&](const char* separator) {
    std::vector<std::string> lines;
    char line[8];
    CXSz long_line;
    while (const char* text = stream.pszLitLigneTamponnee(line, sizeof line, &long_line, separator)) {
      // A text of up to 7 characters is returned in line itself; a longer one lies elsewhere, so
      // callers must use the returned pointer and not their own buffer.
      EXPECT_EQ(text == line, strlen(text) < sizeof line);
      lines.push_back(text);
    }
    return lines;
  };
  using Expected = std::vector<std::string>;
  ASSERT_TRUE(create("\na\r\nb\r\rlonger than 8\nc"));
  EXPECT_EQ(read(nullptr), (Expected{"", "a", "b", "", "longer than 8", "c"}));
  EXPECT_TRUE(stream.bPositionne(0, 0));
  // A given separator is matched as a whole and replaces the usual line ends: "longer" splits at
  // "er", and CR and LF remain in the text.
  EXPECT_EQ(read("er"), (Expected{"\na\r\nb\r\rlong", " than 8\nc"}));

  // Separators that the end of a block cuts.
  const std::string most(65535, 'x');
  ASSERT_TRUE(create(most + "\r\n" + "y"));
  EXPECT_EQ(read(nullptr), (Expected{most, "y"}));
  // The second line is 131070 characters long, so it has to be put together from several blocks.
  ASSERT_TRUE(create(most + "<>" + most + most));
  EXPECT_EQ(read("<>"), (Expected{most, most + most}));

  // What was read ahead of one file is no part of the next.
  ASSERT_TRUE(create("1\n2\n3"));
  char line[8];
  CXSz long_line;
  EXPECT_STREQ(stream.pszLitLigneTamponnee(line, sizeof line, &long_line, nullptr), "1");
  ASSERT_TRUE(create("new"));
  EXPECT_EQ(read(nullptr), Expected{"new"});
}

TEST_F(FileStream, CopiesAndSavesRanges) {
  const std::string content = std::string(70000, 'a') + "0123456789";
  ASSERT_TRUE(create(content));
  CXFileStream target;
  ASSERT_TRUE(target.bOuvre("T:\\copy", kReadWrite, 3, platform::kCreateAlways, 0, nullptr));
  EXPECT_TRUE(stream.bCopieVers(&target, 69990));
  EXPECT_EQ(target.nGetPosition(), 69990);
  EXPECT_EQ(stream.nGetPosition(), 69990);
  // -1 copies up to the end: the 20 bytes left bring the target to 70010.
  EXPECT_TRUE(stream.bCopieVers(&target, -1));
  EXPECT_EQ(target.nGetTaille(), 70010);
  EXPECT_TRUE(stream.bPositionne(70008, 0));
  // Only 2 bytes remain after 70008. Asking for more than there is copies what is left and
  // succeeds.
  EXPECT_TRUE(stream.bCopieVers(&target, 1000));
  EXPECT_EQ(target.nGetTaille(), 70012);

  // Bytes 70003 to 70006 are "3456". Taking them back from offset 1, with up to 100 allowed, gives
  // "456".
  EXPECT_TRUE(stream.bSauvePartie(70003, "T:\\part", 4));
  EXPECT_TRUE(target.bTronque(0, 0));
  EXPECT_TRUE(target.bAjouteDepuisFichier("T:\\part", 1, 100));
  char bytes[4] = "";
  EXPECT_TRUE(target.bLitA(0, bytes, 3, nullptr));
  EXPECT_STREQ(bytes, "456");
  EXPECT_FALSE(target.bAjouteDepuisFichier("T:\\none", 0, 1));
  // The report is the target's, but it names the file that could not be opened.
  EXPECT_STREQ(target.pclGetErreur()->m_pszMessage, "Le fichier 'T:\\none' n'a pas pu être ouvert.");
}

TEST_F(FileStream, LocksHoldOffOthers) {
  ASSERT_TRUE(create("0123456789"));
  CXFileStream other;
  ASSERT_TRUE(other.bOuvre("T:\\test.txt", kReadWrite, kShareAll, platform::kOpenExisting, 0, nullptr));
  EXPECT_TRUE(stream.bVerrouille(4, 2));
  // Bytes 5 to 12 overlap the locked 4 and 5. The range may reach beyond the 10 bytes of the file.
  EXPECT_FALSE(other.bVerrouille(5, 8));
  EXPECT_STREQ(other.pclGetErreur()->m_pszMessage,
               "Le fichier 'T:\\test.txt' n'a pas pu être verrouillé (position 5, longueur 8).");
  // A lock is released only with the range it was taken with; a part of it gives code 158, not
  // locked.
  EXPECT_FALSE(stream.bDeverrouille(4, 1));
  EXPECT_EQ(stream.pclGetErreur()->m_nErreurSysteme, 158u);
  EXPECT_TRUE(stream.bDeverrouille(4, 2));
  EXPECT_TRUE(other.bVerrouilleSansErreur(5, 8));

  EXPECT_TRUE(stream.bVerrouilleFichier(true, false));
  // With false as second flag, both streams hold the file at once, yet a range at its start is
  // refused. With true, one stream keeps the other out. Each must release its own lock first.
  EXPECT_TRUE(other.bVerrouilleFichier(true, false));
  EXPECT_FALSE(other.bVerrouilleSansErreur(0, 2));
  EXPECT_TRUE(stream.bVerrouilleFichier(false, false));
  EXPECT_TRUE(other.bVerrouilleFichier(false, false));
  EXPECT_TRUE(other.bVerrouilleFichier(true, true));
  EXPECT_FALSE(stream.bVerrouilleSansErreur(0, 1));

  char path[260];
  EXPECT_TRUE(stream.bGetCheminVolume(path));
  EXPECT_STREQ(path, "T:\\test.txt");
}

}  // namespace
