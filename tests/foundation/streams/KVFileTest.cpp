/*
 * Checks the 20-byte header that CKVFile puts before its content, byte by byte when written and
 * field by field when read back. Other tests place the same class over a memory stream and read an
 * error report that another program stored. Positions count from the start of the file, header
 * included, so content begins at 20. Most cases work on the same path and begin by replacing that
 * file.
 */
#include "foundation/streams/container/KVFile.h"

#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/streams/FileStream.h"
#include "foundation/streams/MemStream.h"
#include "foundation/streams/container/GenresFichier.h"
#include "foundation/strings/Sz.h"
#include "platform/settings.h"
#include "support/Sandbox.h"

using namespace std::string_literals;

namespace {

constexpr char kPath[] = "T:\\file.kv";
constexpr uint32_t kReadWrite = platform::kRead | platform::kWrite;

void Write(std::string_view content) {
  CXFileStream stream;
  ASSERT_TRUE(stream.bOuvre(kPath, platform::kWrite, 3, platform::kCreateAlways, 0, nullptr));
  ASSERT_TRUE(stream.bEcrit(content.data(), content.size(), nullptr));
}

std::string Content() {
  CXFileStream stream;
  char bytes[100];
  uint32_t count = 0;
  EXPECT_TRUE(stream.bOuvre(kPath, platform::kRead, 3, platform::kOpenExisting, 0, nullptr));
  // Passing a count lets the read stop at the end of the file. Only the first 100 bytes are seen,
  // which is enough for these files.
  EXPECT_TRUE(stream.bLit(bytes, sizeof bytes, &count));
  return {bytes, count};
}

TEST(KVFile, WritesItsHeader) {
  CKVFile file(0xD0001);
  // The global is taken up when the header is written, so it is set just around the opening. It
  // ends up as the byte at place 15.
  gnVersionMineureEntete = 5;
  ASSERT_TRUE(file.bOuvre(kPath, kReadWrite, 3, platform::kCreateAlways, 0, 0x1234));
  gnVersionMineureEntete = 0;
  EXPECT_EQ(file.nGetPosition(), 20);
  EXPECT_TRUE(file.bPrintf("%s", "content"));
  // The language is not fixed by the test, so its two bytes are taken from the object.
  const std::string language(reinterpret_cast<const char*>(&file.Entete().wLangue), 2);
  const std::string start = "BRV\0\x14\0\0\0\x01\0\x0D\0\0\0\x10"s;
  EXPECT_EQ(Content(), start + "\x05\x34\x12" + language + "content");
  EXPECT_EQ(nGetTypeFichier(kPath), 0xD0001);

  // An existing file keeps its header, unless a new one is asked for.
  ASSERT_TRUE(file.bOuvre(kPath, kReadWrite, 3, platform::kOpenAlways, 0, 0x7777));
  EXPECT_EQ(file.Entete().wMot, 0x1234);
  // The last argument asks for a new header over the old one. The minor version is 0 again and the
  // word 0x7777, while the content behind the header stays.
  ASSERT_TRUE(file.bOuvre(kPath, kReadWrite, 3, platform::kOpenExisting, 0, 0x7777, true));
  EXPECT_EQ(Content(), start + "\0\x77\x77"s + language + "content");
}

TEST(KVFile, RefusesOtherFiles) {
  // By place: signature at 0, header size 20 at 4, type 7 at 8, version 16 at 14. The cases below
  // each change one of these or cut the header short.
  const std::string good = "BRV\0\x14\0\0\0\x07\0\0\0\0\0\x10\0\0\0\0\0body"s;
  const auto altered = [&](size_t place, char byte) {
    std::string bytes = good;
    bytes[place] = byte;
    return bytes;
  };
  // The signature is shown as a little-endian number: BRV and a zero byte give 5657154, and X for
  // B adds 22. At 19 bytes the signature is right but the header is incomplete, so both numbers
  // agree and the file is still refused.
  const struct {
    std::string content, message, info;
  } cases[] = {
      {altered(0, 'X'),
       "Le fichier 'T:\\file.kv' n'est pas un fichier de la version 16.0 ou il est endommagé.",
       "##(CKVFile)-Signature gérée=<5657154>, signature lue=<5657176>##"},
      {good.substr(0, 19),
       "Le fichier 'T:\\file.kv' n'est pas un fichier de la version 16.0 ou il est endommagé.",
       "##(CKVFile)-Signature gérée=<5657154>, signature lue=<5657154>##"},
      {altered(14, 17),
       "Le fichier 'T:\\file.kv' n'est pas un fichier de la version 16.0 ou il est endommagé.",
       "##(CKVFile)-Version gérée=<16>, version lue=<17>##"},
      {altered(8, 8), "Le fichier 'T:\\file.kv' n'est pas du type attendu.",
       "##(CKVFile)-Type demandé=<7>, type lu=<8>##"},
      {altered(4, 19), "L'en-tête du fichier 'T:\\file.kv' n'est pas valide.",
       "##(CKVFile)-Taille entête attendue=<20>, Taille entête lue=<19>##"},
  };
  for (const auto& c : cases) {
    Write(c.content);
    CKVFile file(7);
    EXPECT_FALSE(file.bOuvre(kPath, platform::kRead, 3, platform::kOpenExisting));
    // A refused file is closed again, but its report can still be read.
    EXPECT_FALSE(file.bEstOuvert());
    EXPECT_STREQ(file.pclGetErreur()->m_pszMessage, c.message.c_str());
    EXPECT_STREQ(file.pclGetErreur()->m_pszInfoDev, c.info.c_str());
  }
  // -1 means that the file could not be read at all, 0 that it has another format.
  EXPECT_EQ(nGetTypeFichier("T:\\none"), -1);
  Write("another format, and long enough");
  EXPECT_EQ(nGetTypeFichier(kPath), 0);

  // An older version and a longer header are read.
  std::string newer = altered(4, 24);
  newer[14] = 15;
  Write(newer + "!");
  CKVFile any;
  ASSERT_TRUE(any.bOuvre(kPath, platform::kRead, 3, platform::kOpenExisting));
  EXPECT_EQ(any.nGetType(), 7u);
  char byte = 0;
  EXPECT_TRUE(any.bLitA(24, &byte, 1, nullptr));
  EXPECT_EQ(byte, '!');
}

TEST(KVFile, WorksOverAnAttachedStream) {
  auto* const memory = new CXMemStream;
  // This reference belongs to the test and keeps the memory stream alive when the file lets go of
  // it.
  memory->AjouteReference();
  CKVFile file(7), copy(7);
  EXPECT_EQ(file.pszGetNom(), nullptr);
  EXPECT_EQ(file.pclGetErreur(), nullptr);
  file.Attache(*memory);
  ASSERT_TRUE(file.bOuvre("", kReadWrite, 0, platform::kCreateAlways));
  EXPECT_TRUE(file.bEcrit("0123456789", 10, nullptr));
  // Position 23 is 3 bytes into the content, so the copy receives "3456789" behind a header of its
  // own.
  EXPECT_TRUE(file.bPositionne(23, 0));
  ASSERT_TRUE(copy.bOuvre(kPath, kReadWrite, 0, platform::kCreateAlways));
  EXPECT_TRUE(file.bCopieVers(copy, -1));
  file.Ferme();
  copy.Ferme();
  EXPECT_EQ(Content().substr(20), "3456789");
  EXPECT_EQ(memory->nGetTaille(), 30);

  // The report of a failed opening stays, though the stream has gone.
  char block[30] = "";
  // Only 10 of the 30 bytes are offered, so the 20-byte header cannot be written whole.
  ASSERT_TRUE(memory->bAttache(block, 10));
  file.Attache(*memory);
  EXPECT_FALSE(file.bOuvre("name", kReadWrite, 0, platform::kOpenExisting, 0, 0, true));
  // A result of 0 shows that the failed opening has already given back the file's own reference.
  EXPECT_EQ(memory->Release(), 0);
  EXPECT_STREQ(file.pclGetErreur()->m_pszMessage, "L'en-tête du fichier 'name' n'a pas pu être écrit.");
  EXPECT_STREQ(file.pclGetErreur()->m_pszInfoDev, "##(IXStream)-A écrire=<20>, écrit=<10>##");
  EXPECT_TRUE(file.bOuvre(kPath, platform::kRead, 0, platform::kOpenExisting));  // a file of its own again
}

TEST(KVFile, CarriesAnErrorToAnotherProcess) {
  std::string report;
  ASSERT_EQ(support::run_program("foundation_error_writer", {kPath, "a key"}, &report), 0);
  EXPECT_THAT(report, testing::HasSubstr("T:\\missing.kvw"));

  CKVFile file(0x110005);
  ASSERT_TRUE(file.bOuvre(kPath, platform::kRead, 3, platform::kOpenExisting));
  const uint32_t size = file.nGetTaille() - file.nGetPosition();
  // The stored form is shorter than the printed report only because it is compressed.
  EXPECT_LT(size, report.size());
  const auto read = [&](const char* key, CXError& error) {
    CXSerialBuffer buffer;
    // Each attempt loads the bytes again from place 20, so the wrong key leaves nothing behind for
    // the right one. Compression and key must be set before the error is decoded.
    EXPECT_TRUE(buffer.bLitDepuisStream(file.Stream(), 20, size));
    buffer.SetCompression(true);
    buffer.SetCle(key);
    return error.bLitDepuisStream(buffer);
  };
  CXError error;
  EXPECT_FALSE(read("another key", error));
  ASSERT_TRUE(read("a key", error));
  CXSz text;
  error.GetRapport(text);
  EXPECT_EQ(text.psz(), report);
}

TEST(KVFile, KnowsTheKindsOfElements) {
  EXPECT_STREQ(pszExtensionElement(2), ".kvw");
  EXPECT_STREQ(pszExtensionElement(0x10006), ".kwh");
  // Without an extension the result is an empty text, but without a family name it is null, so
  // only the second needs a null test.
  EXPECT_STREQ(pszExtensionElement(6), "");
  EXPECT_STREQ(pszNomFamilleProduit(30), "Pelmora");
  EXPECT_EQ(pszNomFamilleProduit(1), nullptr);
}

}  // namespace
