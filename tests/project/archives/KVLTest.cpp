#include "project/archives/KVL.h"

#include "foundation/streams/FileStream.h"
#include "foundation/streams/MemStream.h"
#include "project/archives/Archives.h"
#include "support/Sandbox.h"

namespace {

std::string File(const char* path) {
  CXFileStream file;
  EXPECT_TRUE(file.bOuvre(path, platform::kRead, 3, platform::kOpenExisting, 0, nullptr)) << path;
  std::string bytes(file.nGetTaille(), 0);
  EXPECT_TRUE(file.bLit(bytes.data(), bytes.size(), nullptr));
  return bytes;
}

void Write(const char* path, std::string_view bytes) {
  CXFileStream file;
  ASSERT_TRUE(file.bOuvre(path, platform::kWrite, 3, platform::kCreateAlways, 0, nullptr));
  ASSERT_TRUE(file.bEcrit(bytes.data(), bytes.size(), nullptr));
}

void Check(CKVL& archive, int elements) {
  ASSERT_EQ(archive.nGetNombre(), uint32_t(elements));
  for (int i = 0; i < elements; ++i) {
    SCOPED_TRACE(i);
    const std::string name = Name(i);
    ASSERT_EQ(Read(archive, name.c_str(), kFrench), Content(i, kFrench));
    ASSERT_EQ(Read(archive, name.c_str(), kEnglish), Content(i, kEnglish));
    ASSERT_EQ(Read(archive, name.c_str(), kGerman), Content(i, i % 7 == 6 ? kEnglish : kGerman));
    ASSERT_EQ(Read(archive, name.c_str(), kCanadian), Content(i, kFrench));
  }
}

TEST(Archive, IsWrittenByOneProcessAndReadByAnother) {
  constexpr int kElements = 400;
  ASSERT_EQ(support::run_program("project_archive_writer", {"T:\\App.kvl", std::to_string(kElements)}), 0);
  CKVL archive;
  ASSERT_TRUE(archive.bOuvrePosition("T:\\App.kvl", 0)) << archive.pclGetErreur()->m_pszMessage;
  Check(archive, kElements);

  // At the end of a program file.
  const std::string program(12345, 'x'), bytes = File("T:\\App.kvl");
  Write("T:\\App.exe", program + bytes);
  CKVL appended;
  ASSERT_TRUE(appended.bOuvrePosition("T:\\App.exe", program.size()));
  Check(appended, kElements);

  // From memory.
  std::string memory = program + bytes;
  auto* const stream = new CXMemStream;
  ASSERT_TRUE(stream->bAttache(memory.data() + program.size(), bytes.size()));
  CKVL over_stream;
  ASSERT_TRUE(over_stream.bOuvreFlux(stream));
  Check(over_stream, kElements);
}

}  // namespace
