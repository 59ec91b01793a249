/*
 * Opens element archives from memory, from disk and from inside a library, and reads their
 * sections through `CEltProjetFile`. `Archive::bytes` builds the input, `Open` attaches it as a
 * memory stream, and `Section` turns a section into text that can be compared. The tests cover the
 * choice of a version and of a language, included files and archives, writing a new archive, and
 * the exact messages for inputs that are cut short or altered.
 */
#include "project/description/EltProjetFile.h"

#include "foundation/errors/Error.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/streams/MemStream.h"
#include "project/archives/KVLElement.h"
#include "support/Description.h"
#include "support/Damage.h"
#include "support/Sandbox.h"

namespace {

constexpr uint32_t kReadWrite = platform::kRead | platform::kWrite;

bool Open(CEltProjetFile& file, std::string_view bytes) {
  auto* const stream = new CXMemStream;
  stream->bAttache(const_cast<char*>(bytes.data()), bytes.size());
  file.Attache(*stream);
  // The bytes come from the attached stream, so no file of this name is needed; the name reappears
  // in the error messages.
  return file.bOuvre("App.kvp", kReadWrite, 3, platform::kOpenExisting);
}

std::string Section(CEltProjetFile& file, uint32_t section, int32_t language = CEltProjetFile::kSansLangue) {
  CXBlocMemoire block;
  // "-" stands for a failed read, which keeps it apart from a section that exists but is empty.
  return file.bLitSection(section, block, language) ? Bytes(block) : "-";
}

/// A section in several languages, whose text is its place and its language.
Image Languages(std::initializer_list<uint16_t> languages) {
  Image section, texts;
  section.u32(0).u16(languages.size());
  // The loop variable must be a reference: its address minus `begin()` gives the place in the
  // list. For {4, 1} the texts are "0:4" and "1:1".
  for (const uint16_t& language : languages) {
    const std::string text = std::to_string(&language - languages.begin()) + ':' + std::to_string(language);
    section.u16(language).u32(text.size());
    texts.append(text);
  }
  section.append(texts);
  return section;
}

Archive::Version OneText(const char* text, uint32_t number = 0xB0000) {
  Image content;
  content.append(text);
  return {{{0x13, Languages({1})}, {1, content}, {2, {}}}, number};
}

// Versions are listed newest first but numbered from the oldest: of three, 3 is "new" and 1 is
// "old", while 0 asks for the newest.
TEST(ProjectArchive, HasVersions) {
  const std::string bytes =
      Archive::bytes({OneText("new"), OneText("middle", 0x20000), OneText("old", 0x10000)});
  for (const auto& [version, text] : {std::pair{0u, "new"}, {3u, "new"}, {2u, "middle"}, {1u, "old"}}) {
    CEltProjetFile file;
    file.SetVersion(version);
    ASSERT_TRUE(Open(file, bytes)) << version;
    EXPECT_EQ(Section(file, 1), text);
    EXPECT_EQ(Section(file, 2), "");  // the last one of the file, at its very end
    EXPECT_STREQ(file.pszGetTampon(), version == 1 || version == 2 ? "" : "01F160036b");
    // This search goes by the section's type and returns its place, so 0x13 is found as 3 at place
    // 0. `bLitSection` takes the place itself, which is why 3 fails below: the places are 0 to 2.
    // That failure must not spoil later reads.
    EXPECT_EQ(file.nChercheSection(3), 0);
    EXPECT_EQ(file.nChercheSection(4), -1);
    EXPECT_EQ(file.nSectionExecution(), 1);
    EXPECT_EQ(Section(file, 3), "-");
    EXPECT_STREQ(file.pclGetErreur()->m_pszMessage, "La partie 3 de l'élément n'a pas pu être lue.");
    EXPECT_EQ(Section(file, 1), text);
  }
  CEltProjetFile file;
  file.SetVersion(4);
  EXPECT_FALSE(Open(file, bytes));
  EXPECT_STREQ(file.pclGetErreur()->m_pszMessage, "La version 4 de l'élément n'existe pas.");
  EXPECT_STREQ(file.pclGetErreur()->m_pszInfoDev,
               "##(CEltProjetFile)-Version demandée=<4>, version max=<3>##");
}

// A language that is missing may fall back on another one, as 6 does on 1, and otherwise on the
// first in the section. If a language occurs twice the last one wins, so 0 gives "3:0". From -2
// down the number picks a place, -2 the first and -4 the third, and -99 is held to the last.
TEST(ProjectArchive, FindsTheLanguage) {
  const std::string bytes = Archive::bytes({{{{0x11, Languages({4, 1, 0, 0})}, {0x12, Languages({35, 3})}}}});
  CEltProjetFile file;
  ASSERT_TRUE(Open(file, bytes));
  const struct {
    uint32_t section;
    int32_t language;
    const char* text;
  } cases[] = {{0, 1, "1:1"},  {0, 4, "0:4"},   {0, 0, "3:0"},   {0, 6, "1:1"},
               {0, 2, "0:4"},  {0, 99, "0:4"},  {0, -1, "0:4"},  {0, -2, "0:4"},
               {0, -4, "2:0"}, {0, -99, "3:0"}, {1, 34, "0:35"}, {1, 1, "0:35"}};
  for (const auto& c : cases) EXPECT_EQ(Section(file, c.section, c.language), c.text) << c.language;
  SPlaceSection place;
  // With `false` here, language 6 no longer falls back on 1 as it did in the table.
  ASSERT_TRUE(file.bPlaceSection(0, 6, false, place));
  EXPECT_EQ(place.nLangue, 4u);  // the first one stands for a language that is missing

  CXSerialBuffer buffer;
  ASSERT_TRUE(file.bLitSectionBuffer(1, buffer, 3));
  EXPECT_EQ(std::string(reinterpret_cast<const char*>(buffer.pContenu()), buffer.nTaille()), "1:3");
}

TEST(ProjectArchive, HoldsFilesAndArchives) {
  const std::string inner = Archive::bytes({OneText("inner")}, 2);
  const std::string bytes =
      Archive::bytes({{{{1, {}}}, 0xB0000, {{"text.txt", "content"}, {"Élément.kvw", inner}}}});
  CEltProjetFile file(1);
  ASSERT_TRUE(Open(file, bytes)) << file.pclGetErreur()->m_pszMessage;
  EXPECT_EQ(file.nChercheFichier("none"), -1);
  EXPECT_EQ(file.pclOuvreFichier("none"), nullptr);
  IXStream* const text = file.pclOuvreFichier("TEXT.TXT");
  ASSERT_NE(text, nullptr);
  char content[8] = "";
  EXPECT_TRUE(text->bLitA(0, content, 7, nullptr));
  EXPECT_STREQ(content, "content");
  // The caller owns the returned stream, and this drops its last reference.
  EXPECT_EQ(text->Release(), 0);

  std::unique_ptr<CEltProjetFile> archive;
  ASSERT_TRUE(file.bOuvreArchiveIncluse(file.nChercheFichier("element.kvw"), archive));
  ASSERT_NE(archive, nullptr);
  EXPECT_EQ(Section(*archive, 1), "inner");
  // A plain file is not an error: the call succeeds and resets `archive` to null. A place past the
  // two included files fails.
  ASSERT_TRUE(file.bOuvreArchiveIncluse(0, archive));
  EXPECT_EQ(archive, nullptr);
  EXPECT_FALSE(file.bOuvreArchiveIncluse(2, archive));
}

TEST(ProjectArchive, IsReadInsideALibrary) {
  CKVL made;
  Must(made.bCree(), "start");
  Add(made, "Main", kFrench, Archive::bytes({OneText("window")}, 2), DE_TYPE_CONTENEUR);
  // An element after the archive makes the end of "Main" differ from the end of the library file.
  Add(made, "Behind", kFrench, "behind");
  Must(made.bEnregistre("T:\\library.kvl"), "save");
  CKVL library;
  ASSERT_TRUE(library.bOuvrePosition("T:\\library.kvl", 0));
  CXError error;
  CXKVLElement* const element =
      library.pclCreeFluxElement(*library.pclChercheElement("Main", nullptr), error);
  CEltProjetFile file(*new CXObjectStream(*element), 2);
  // The archive is still read after this, so the stream has to hold a reference of its own to the
  // element.
  element->Release();
  ASSERT_TRUE(file.bOuvre("Main", platform::kRead, 3, platform::kOpenExisting));
  EXPECT_EQ(Section(file, 1), "window");
  EXPECT_EQ(Section(file, 2), "");  // at the very end, where no stream over an element moves
}

TEST(ProjectArchive, IsWrittenAndReadBack) {
  CEltProjetFile file(2);
  // The number of sections is set before the file is created, because the size checked below
  // already includes 13 bytes for each of the three.
  file.SetNombreSections(3);
  ASSERT_TRUE(file.bOuvre("T:\\new.kvw", kReadWrite, 3, platform::kCreateAlways));
  EXPECT_EQ(file.nGetTaille(), 20 + 4 + 8 + 53 + 13 * 3);
  file.Ferme();
  ASSERT_TRUE(file.bOuvre("T:\\new.kvw", platform::kRead, 3, platform::kOpenExisting));
  EXPECT_EQ(file.nNombreSections(), 3u);
  EXPECT_STREQ(file.pszGetTampon(), "01F160036b");
  EXPECT_EQ(Section(file, 2), "");
}

// The info texts follow from the layout. A 4-byte field starts at 20, so a cut at 22 leaves 2 of
// its bytes; an 8-byte entry starts at 24, so a cut at 30 leaves 6. Overwriting a version number
// with 0xFFFF leaves 0 in its upper half, where 0xB0000 has 11. The intact archive has 143 bytes:
// 124 up to the end of its section table, 15 for the language section and 4 for "text".
TEST(ProjectArchive, RefusesWhatItCannotRead) {
  const std::string good = Archive::bytes({OneText("text")});
  const auto altered = [&](size_t place, uint32_t value) {
    std::string bytes = good;
    memcpy(&bytes[place], &value, sizeof value);
    return bytes;
  };
  const char* const header =
      "L'en-tête d'une version de l'élément n'a pas pu être lu.\r\nElément 'App.kvp' (1, 720896).";
  const char* const versions = "La liste des versions du fichier 'App.kvp' n'a pas pu être lue.";
  const struct {
    std::string bytes, message, info;
  } cases[] = {
      {good.substr(0, 22), "L'en-tête du fichier 'App.kvp' n'a pas pu être lu.",
       "##(CEltProjetFile)-Octet attendu=<4>, octet lu=<2>##"},
      {good.substr(0, 30), versions, "##(CEltProjetFile)-Octet attendu=<8>, octet lu=<6>##"},
      {altered(24, 24 + 8), versions, ""},  // a version before itself
      {altered(24, 4), versions, "##(CEltProjetFile)-Octet attendu=<8>, octet lu=<0>##"},
      {altered(24 + 12, 0xFFFF),
       "L'en-tête d'une version de l'élément n'a pas pu être lu.\r\nElément 'App.kvp' (1, 65535).",
       "##(CEltProjetFile)-Version entete majeure attendu=<11>, Version entete majeure lu=<0>##"},
      {altered(24 + 32, 0xB0001), header,
       "##(CEltProjetFile)-Version entete majeure attendu=<720897>, Version entete majeure lu=<720896>##"},
      {altered(24 + 57, 0), header, ""},
      {good.substr(0, good.size() - 1), header, "##(CEltProjetFile)-Octet attendu=<143>, octet lu=<142>##"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.message + c.info);
    CEltProjetFile file;
    EXPECT_FALSE(Open(file, c.bytes));
    EXPECT_FALSE(file.bEstOuvert());
    EXPECT_EQ(file.pclGetErreur()->m_pszMessage, c.message);
    // The info text may be null, and a `std::string` must not be compared with a null pointer.
    const char* const info = file.pclGetErreur()->m_pszInfoDev;
    EXPECT_EQ(info ? info : "", c.info);
  }
}

TEST(ProjectArchive, SurvivesDamage) {
  const std::string inner = Archive::bytes({OneText("inner")}, 2);
  const std::string valid =
      Archive::bytes({{{{0x11, Languages({1, 2})}, {2, Languages({3})}}, 0xB0000, {{"a", "b"}, {"c", inner}}},
                      OneText("old", 0x10000)});
  support::damage(valid, 24, [&](std::string_view bytes) {
    CEltProjetFile file;
    if (!Open(file, bytes)) {
      EXPECT_TRUE(file.pclGetErreur()->bErreur());
      return bytes.size() > 24;
    }
    std::unique_ptr<CEltProjetFile> archive;
    // The result is ignored because damaged bytes may refuse the archive or leave it null; what
    // counts is that the reads below come to an end.
    file.bOuvreArchiveIncluse(1, archive);
    if (archive) Section(*archive, 0, 1);
    Section(file, 0, 2);
    return true;
  });
}

}  // namespace
