#include "project/archives/KVLElement.h"

#include "foundation/streams/MemStream.h"
#include "support/Archives.h"
#include "support/Sandbox.h"

namespace {

constexpr char kText[] = "first\r\nsecond, and the last";  // 27 bytes

/// The element lies between two others.
std::string Save() {
  CKVL made;
  Must(made.bCree(), "start");
  Add(made, "Before", kFrench, "before\n");
  Add(made, "Middle", kFrench, kText);
  Add(made, "Behind", kFrench, " line goes on\n");
  Must(made.bEnregistre("T:\\stream.kvl"), "save");
  return ReadFile("T:\\stream.kvl");
}

std::string ReadStream(IElementStream& stream, uint32_t count) {
  std::string bytes(count, 0);
  uint32_t read = 0;
  if (!stream.bRead(nullptr, bytes.data(), count, &read)) return "-";
  bytes.resize(read);
  return bytes;
}

void CheckStream(CKVL& archive) {
  CXError error;
  CXKVLElement* const stream =
      archive.pclCreeFluxElement(*archive.pclChercheElement("Middle", nullptr), error);
  ASSERT_TRUE(stream->bOuvre(&error, "name", 0, 0, 0, 0, nullptr)) << error.m_pszMessage;
  EXPECT_EQ(stream->nGetTaille(&error), 27);
  EXPECT_EQ(ReadStream(*stream, 5), "first");

  // A count takes what is left, without one all must be there.
  const struct {
    int64_t offset;
    uint32_t origin;
    int64_t position;  // -1: refused
  } moves[] = {{22, 0, 22}, {-2, 1, 20}, {1, 2, 26},  {0, 2, -1},         {27, 0, -1},
               {-1, 0, -1}, {1, 1, -1},  {28, 2, -1}, {INT64_MAX, 1, -1}, {INT64_MIN, 2, -1}};
  for (const auto& m : moves) {
    const int64_t reached = stream->bSeek(&error, m.offset, m.origin) ? stream->nGetPosition() : -1;
    EXPECT_EQ(reached, m.position) << m.offset << ' ' << m.origin;
  }
  EXPECT_STREQ(error.m_pszInfoDev,
               "CXKVLElement::bSeek -> position dans un élément de KVL\r\n"
               " - nom physique : C:\\Projet\\src\\Middle.kvw\r\n - nom logique : Middle\r\n"
               " - taille de l'élément : 27\r\n - offset de position : 0");
  char bytes[10] = "untouched";
  ASSERT_TRUE(stream->bSeek(&error, 5, 2));
  EXPECT_FALSE(stream->bRead(&error, bytes, 6, nullptr));
  EXPECT_STREQ(bytes, "untouched");
  EXPECT_STREQ(error.m_pszMessage, "Erreur de lecture du fichier 'name'.");
  EXPECT_THAT(error.m_pszInfoDev, testing::EndsWith(" - offset de lecture : 22\r\n - taille à lire : 6"));
  EXPECT_EQ(ReadStream(*stream, 9), " last");
  EXPECT_EQ(ReadStream(*stream, 9), "");
  EXPECT_TRUE(stream->bRead(&error, bytes, 0, nullptr)) << "nothing to read at the end";
  EXPECT_TRUE(stream->bReadAt(&error, 7, bytes, 6, nullptr));
  EXPECT_EQ(std::string(bytes, 6), "second");

  // Lines end with the element.
  char line[40];
  int32_t cut;
  ASSERT_TRUE(stream->bSeek(&error, 0, 0));
  ASSERT_TRUE(stream->bLitLigne(&error, line, sizeof line, &cut, 0));
  EXPECT_STREQ(line, "first");
  ASSERT_TRUE(stream->bLitLigne(&error, line, sizeof line, &cut, 0));
  EXPECT_STREQ(line, "second, and the last");
  EXPECT_FALSE(stream->bLitLigne(&error, line, sizeof line, &cut, 0));

  archive.Ferme();
  EXPECT_EQ(ReadStream(*stream, 5), "-");
  EXPECT_EQ(stream->nGetTaille(&error), -1);
  EXPECT_EQ(error.m_nErreur, 1109u);
  EXPECT_EQ(stream->Release(), 0);
}

TEST(ElementStream, SeesOneElement) {
  std::string bytes = Save();
  CKVL file, memory;
  ASSERT_TRUE(file.bOuvrePosition("T:\\stream.kvl", 0));
  CheckStream(file);
  auto* const stream = new CXMemStream;
  ASSERT_TRUE(stream->bAttache(bytes.data(), bytes.size()));
  ASSERT_TRUE(memory.bOuvreFlux(stream));
  CheckStream(memory);
  CXMemStream including;
  CXError error;
  ASSERT_TRUE(including.bAttache(bytes.data(), bytes.size()));
  ASSERT_TRUE(memory.bOuvreInclus(including, 0, error));
  CheckStream(memory);
}

TEST(ElementStream, SeveralAreReadSideBySide) {
  Save();
  CKVL archive;
  ASSERT_TRUE(archive.bOuvrePosition("T:\\stream.kvl", 0));
  CXKVLElement* streams[2];
  CXError error;
  for (int i = 0; i < 2; ++i) {
    streams[i] =
        archive.pclCreeFluxElement(*archive.pclChercheElement(i ? "Behind" : "Before", nullptr), error);
    ASSERT_TRUE(streams[i]->bOuvre(nullptr, "", 0, 0, 0, 0, nullptr));
  }
  EXPECT_EQ(ReadStream(*streams[0], 3), "bef");
  EXPECT_EQ(ReadStream(*streams[1], 5), " line");
  EXPECT_EQ(ReadStream(*streams[0], 3), "ore");
  EXPECT_EQ(Read(archive, "Middle", kFrench), kText);
  EXPECT_EQ(ReadStream(*streams[1], 5), " goes");
  for (CXKVLElement* stream : streams) stream->Release();
}

}  // namespace
