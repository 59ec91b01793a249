/*
 * Tests the streams that stand on something other than a plain file: a memory block, a window into
 * another stream, and an element of a library. They share rules for short transfers and positions,
 * while errors are read from the stream after a call has failed. A memory stream grows a block of
 * its own but not one the caller attached, and an element stream refuses writing.
 */
#include "foundation/streams/FileStream.h"
#include "foundation/streams/MemStream.h"
#include "foundation/streams/ObjectStream.h"
#include "foundation/streams/SubStream.h"
#include "platform/errors.h"

namespace {

constexpr uint32_t kReadWrite = platform::kRead | platform::kWrite;

TEST(MemStream, ItsOwnBlockGrows) {
  CXMemStream stream;
  int32_t created = 0;
  EXPECT_FALSE(stream.bOuvre("m", platform::kRead, 0, platform::kOpenExisting, 0, &created));
  ASSERT_TRUE(stream.bOuvre("m", kReadWrite, 0, platform::kCreateAlways, 0, &created));
  EXPECT_TRUE(created);
  EXPECT_TRUE(stream.bEcrit("01234567", 8, nullptr));
  // Overwrites from 5 and then grows the block: 5 + 10 = 15 bytes.
  EXPECT_TRUE(stream.bEcritA(5, "abcdefghij", 10, nullptr));
  EXPECT_EQ(stream.nGetTaille(), 15);
  EXPECT_EQ(std::string(static_cast<char*>(stream.pGetDonnees()), 15), "01234abcdefghij");

  char bytes[20] = "";
  uint32_t count;
  ASSERT_TRUE(stream.bPositionne(12, 0));
  // Three bytes are left at 12. Without a count a short read fails and the position stays; with
  // one it succeeds with 3.
  EXPECT_FALSE(stream.bLit(bytes, 4, nullptr));
  // In 32 bits 12 + UINT32_MAX would wrap to 11 and seem to lie inside the block.
  EXPECT_FALSE(stream.bLit(bytes, UINT32_MAX, nullptr));
  EXPECT_EQ(stream.nGetPosition(), 12);
  EXPECT_TRUE(stream.bLit(bytes, 20, &count));
  EXPECT_EQ(count, 3u);

  // From the end the sign of the offset does not matter: both give 15 - 3 = 12.
  for (int64_t offset : {3, -3}) {
    EXPECT_TRUE(stream.bPositionne(offset, 2));
    EXPECT_EQ(stream.nGetPosition(), 12);
  }
  // Cut to 32 bits, the last offset would be 0 and pass for the start.
  for (int64_t offset : {int64_t{16}, int64_t{-1}, INT64_MAX, INT64_MIN, int64_t{1} << 32})
    EXPECT_FALSE(stream.bPositionne(offset, 0)) << offset;
  // Answers with the end but leaves the position where it was.
  EXPECT_EQ(stream.nPositionneFin(), 15);
  EXPECT_EQ(stream.nGetPosition(), 12);
  // A write at 16 would leave a gap behind byte 14.
  EXPECT_FALSE(stream.bEcritA(16, "x", 1, nullptr));
}

TEST(MemStream, AnAttachedBlockStaysTheCallers) {
  char block[] = "line\rlast\r";
  CXMemStream stream;
  ASSERT_TRUE(stream.bOuvre("", kReadWrite, 0, platform::kCreateAlways, 0, nullptr));
  EXPECT_TRUE(stream.bEcrit("own", 3, nullptr));
  // An open stream with a block of its own takes no other until Ferme.
  EXPECT_FALSE(stream.bAttache(block, 10));
  stream.Ferme();
  // The 10 leaves out the array's closing NUL, which the comparisons of block below depend on.
  ASSERT_TRUE(stream.bAttache(block, 10));
  ASSERT_TRUE(stream.bOuvre("", kReadWrite, 0, platform::kOpenExisting, 0, nullptr));
  char line[20];
  int32_t cut;
  EXPECT_TRUE(stream.bLitLigne(line, 20, &cut, 0));
  EXPECT_STREQ(line, "line");
  EXPECT_TRUE(stream.bLitLigne(line, 20, &cut, 0));
  EXPECT_STREQ(line, "last");
  // The last '\r' ends its line and does not begin an empty one.
  EXPECT_FALSE(stream.bLitLigne(line, 20, &cut, 0));

  uint32_t count;
  // Two of the three bytes fit. Without a count the write is refused, with one it is cut to 2.
  EXPECT_FALSE(stream.bEcritA(8, "XYZ", 3, nullptr));
  EXPECT_TRUE(stream.bEcritA(8, "XYZ", 3, &count));
  EXPECT_EQ(count, 2u);
  EXPECT_STREQ(block, "line\rlasXY");

  // A new block of its own leaves the attached one alone.
  stream.Ferme();
  ASSERT_TRUE(stream.bAttache(block, 10));
  ASSERT_TRUE(stream.bOuvre("", kReadWrite, 0, platform::kCreateAlways, 0, nullptr));
  EXPECT_EQ(stream.nGetTaille(), 0);
  EXPECT_TRUE(stream.bEcrit("more than ten bytes", 19, nullptr));
  EXPECT_STREQ(block, "line\rlasXY");
}

TEST(SubStream, CountsFromItsStart) {
  auto* const file = new CXFileStream;
  ASSERT_TRUE(file->bOuvre("T:\\sub", kReadWrite, 3, platform::kCreateAlways, 0, nullptr));
  EXPECT_TRUE(file->bEcrit("0123456789", 10, nullptr));
  // The file has 10 bytes: a window from 4 sees 6 of them, and one from 11 starts behind the end
  // and has no size.
  CXSubStream window(*file, 4), beyond(*file, 11);  // hold the file
  EXPECT_EQ(window.nGetTaille(), 6);
  EXPECT_EQ(beyond.nGetTaille(), -1);
  char bytes[3] = "";
  EXPECT_TRUE(window.bLitA(0, bytes, 2, nullptr));
  EXPECT_STREQ(bytes, "45");
  EXPECT_EQ(window.nGetPosition(), 2);
  EXPECT_TRUE(window.bPositionne(5, 0));
  EXPECT_TRUE(window.bPositionne(-1, 1));
  EXPECT_TRUE(window.bLit(bytes, 2, nullptr));
  EXPECT_STREQ(bytes, "89");
  EXPECT_FALSE(window.bLit(bytes, 1, nullptr));
  EXPECT_STREQ(window.pclGetErreur()->m_pszMessage, "Erreur de lecture du fichier 'T:\\sub'.");
  // Cuts the file at 4 + 2 = 6 bytes. The text "007" then goes to 6, so offset 7 holds "07".
  EXPECT_TRUE(window.bTronque(2, 0));
  EXPECT_TRUE(window.bPrintf("%03d", 7));
  EXPECT_TRUE(file->bLitA(7, bytes, 2, nullptr));
  EXPECT_STREQ(bytes, "07");
}

// An element that counts its references without deleting itself, so the test can still look at the
// count when the stream is gone. It keeps the access it was opened with and counts as open once
// that is not 0.
struct Element final : IElementStream {
  int32_t references = 0;
  uint32_t access = 0;

  int32_t Release() override { return --references; }
  int32_t AddRef() override { return ++references; }
  int32_t bOuvre(CXError*, const char*, uint32_t nAcces, uint32_t, uint32_t, uint32_t, int32_t*) override {
    access = nAcces;
    return true;
  }
  void Ferme() override {}
  int32_t bRouvre(CXError*, uint32_t, uint32_t, uint32_t, uint32_t) override { return true; }
  int32_t bRead(CXError* pclErreur, void*, uint32_t, uint32_t*) override {
    pclErreur->SetErreur(1109, "archive");
    return false;
  }
  int32_t bReadAt(CXError*, uint64_t, void*, uint32_t, uint32_t*) override { return false; }
  int32_t bSeek(CXError*, int64_t, uint32_t) override { return false; }
  int64_t nGetTaille(CXError*) override { return 5; }
  int64_t nPositionneFin(CXError*) override { return 5; }
  int32_t bLitLigne(CXError*, char*, uint32_t, int32_t*, uint32_t) override { return false; }
  const char* pszGetNom() override { return "WIN_Test"; }
  int64_t nGetPosition() override { return 3; }
  CXError* pclGetErreur() override { return nullptr; }
  int32_t bEstOuvert() override { return access != 0; }
};

TEST(ObjectStream, ElementsCanOnlyBeRead) {
  Element element;
  {
    CXObjectStream stream(element);
    const CXError& error = *stream.pclGetErreur();
    EXPECT_EQ(element.references, 1);
    // Refused before the element is asked: its access stays 0, so it is still not open.
    EXPECT_FALSE(stream.bOuvre("e", platform::kWrite, 0, platform::kOpenExisting, 0, nullptr));
    EXPECT_STREQ(error.m_pszMessage,
                 "L'élément 'e' ne peut être ouvert qu'en lecture : il fait partie d'une bibliothèque.");
    EXPECT_FALSE(stream.bEstOuvert());
    EXPECT_TRUE(stream.bOuvre("e", platform::kRead, 0, platform::kOpenAlways, 0, nullptr));
    // 183 is the Windows code for a file that already exists, which kOpenAlways reports on
    // success.
    EXPECT_EQ(platform::last_error(), 183u);
    EXPECT_EQ(element.access, platform::kRead);
    EXPECT_FALSE(stream.bPrintf("x"));
    EXPECT_STREQ(error.m_pszMessage,
                 "L'élément 'WIN_Test' ne peut pas être modifié : il fait partie d'une bibliothèque.");
    char byte;
    EXPECT_FALSE(stream.bLit(&byte, 1, nullptr));
    // The element wrote this into the error object that the stream handed to it; its own
    // pclGetErreur gives null.
    EXPECT_EQ(error.m_nErreur, 1109u);
    EXPECT_EQ(stream.nGetTaille(), 5);
  }
  EXPECT_EQ(element.references, 0);
}

}  // namespace
