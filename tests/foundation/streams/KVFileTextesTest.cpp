/*
 * Builds files of numbered texts in memory and reads them back through CKVFileTextes, directly and
 * as the alternative source of messages. File lays out header, area, index and data; the tests
 * then look up present, missing and cut texts, and feed damaged copies to the reader. The message
 * tests set a file path for the whole process, so the last step has to undo it.
 */
#include "foundation/streams/container/KVFileTextes.h"

#include "foundation/errors/Messages.h"
#include "foundation/streams/FileStream.h"
#include "foundation/streams/MemStream.h"
#include "foundation/strings/Sz.h"
#include "platform/errors.h"
#include "support/Damage.h"

using namespace std::string_literals;

namespace {

template <class T>
std::string Bytes(T number) {
  // The type decides how many bytes are written, so callers name it where a size_t would give the
  // wrong width.
  return {reinterpret_cast<const char*>(&number), sizeof number};
}

/// A file of numbered texts, by ascending number, with an area before its index.
std::string File(const std::vector<std::pair<uint32_t, std::string>>& texts) {
  std::string index = Bytes<uint32_t>(texts.size()), data;
  for (const auto& [number, text] : texts) {
    // An entry is a number of 4 bytes and an offset of 8, counted from the start of the data. In
    // the first test, "three" takes 1 + 4 + 5 bytes, so text 7 has offset 10 and text 28475 offset
    // 15.
    index += Bytes(number) + Bytes<uint64_t>(data.size());
    data += '\x01' + Bytes<uint32_t>(text.size()) + text;
  }
  return "BRV\0\x14\0\0\0\x01\0\x10\0\0\0\x10\0\0\0\0\0"s + Bytes(1) + Bytes(5) + "area!" + index + data;
}

void Write(const char* path, const std::string& content) {
  CXFileStream stream;
  ASSERT_TRUE(stream.bOuvre(path, platform::kWrite, 3, platform::kCreateAlways, 0, nullptr));
  ASSERT_TRUE(stream.bEcrit(content.data(), content.size(), nullptr));
}

TEST(KVFileTextes, FindsTextsByNumber) {
  // 0x80000000 comes last only if numbers compare as unsigned.
  Write("T:\\texts", File({{3, "three"}, {7, ""}, {28475, "twelve chars"}, {0x80000000, "last"}}));
  CKVFileTextes file;
  EXPECT_TRUE(file.bCharge("T:\\texts"));
  // bCharge does not leave the file open, so the reads below need bOuvre first.
  EXPECT_FALSE(file.bEstOuvert());
  ASSERT_TRUE(file.bOuvre("T:\\texts", platform::kRead, 3, platform::kOpenExisting));
  char text[6] = "xxxxx";
  // The result is the full length, 12, though only 5 characters are copied. The limit leaves out
  // the terminator, so the buffer needs 6.
  EXPECT_EQ(file.nLitTexte(28475, text, 5), 12u);
  EXPECT_STREQ(text, "twelv");
  EXPECT_EQ(file.nLitTexte(4, text, 5), 0u);
  CXSz whole("before");
  // A missing number leaves the string untouched. The empty text 7, by contrast, is found and
  // clears it.
  EXPECT_FALSE(file.bLitTexte(0x80000001, whole));
  EXPECT_STREQ(whole.psz(), "before");
  for (const auto& [number, expected] : {std::pair(3u, "three"), {7u, ""}, {0x80000000u, "last"}}) {
    EXPECT_TRUE(file.bLitTexte(number, whole));
    EXPECT_STREQ(whole.psz(), expected);
  }
  // The object reads another file as it is.
  Write("T:\\other", File({{3, "other"}}));
  ASSERT_TRUE(file.bOuvre("T:\\other", platform::kRead, 3, platform::kOpenExisting));
  EXPECT_TRUE(file.bLitTexte(3, whole));
  EXPECT_STREQ(whole.psz(), "other");
}

TEST(KVFileTextes, SurvivesAnyInput) {
  std::vector<std::pair<uint32_t, std::string>> texts;
  // Text i has i letters, so the lengths 0 to 19 lie on both sides of the 9 that fit in the buffer
  // below.
  for (uint32_t i = 0; i < 20; ++i) texts.emplace_back(i, std::string(i, 'a' + i));
  support::damage(File(texts), 20, [](std::string_view bytes) {
    auto* const memory = new CXMemStream;
    memory->bAttache(const_cast<char*>(bytes.data()), bytes.size());
    CKVFileTextes file;
    file.Attache(*memory);
    if (!file.bOuvre("", platform::kRead, 0, platform::kOpenExisting)) return false;
    for (uint32_t i = 0; i < 20; ++i) {
      char text[10];
      CXSz whole;
      // The results are ignored: a damaged text may be refused or come out changed, but reading it
      // has to end normally.
      file.nLitTexte(i, text, 9);
      file.bLitTexte(i, whole);
    }
    return true;
  });
}

std::string Message(uint32_t number) {
  CXSz text;
  return bChargeMessage(number, text) ? text.psz() : "none";
}
int32_t SetFile(const char* path) {
  // The path travels as a 32-bit number, so this works only where pointers have that size.
  return CommandeComposante(1, reinterpret_cast<uint32_t>(path));
}

TEST(KVFileTextes, MessagesComeFromTheAlternativeFile) {
  Write("T:\\messages", File({{5, "five"}, {995, "%1 %2"}, {28475, "Datum"}}));
  EXPECT_EQ(SetFile("T:\\messages"), 1);
  EXPECT_EQ(Message(5), "five");
  EXPECT_EQ(Message(28475), "Datum");
  EXPECT_EQ(Message(28517), "heure");
  char text[4];
  // Here the size includes the terminator, unlike in nLitTexte: 4 gives 3 characters.
  EXPECT_EQ(nCopieMessage(28475, text, 4), 3u);
  EXPECT_STREQ(text, "Dat");
  CXSz formatted;
  // The file's "%1 %2" is passed over for this call, and the built-in sentence is formatted
  // instead.
  EXPECT_TRUE(bChargeMessageFormate(995, formatted, "x"));
  EXPECT_STREQ(formatted.psz(), "L'objet x n'a pas été alloué.");

  // A file that cannot be opened is passed over, also by the report of its own failure.
  EXPECT_EQ(SetFile("T:\\missing"), 1);
  // Looking up a message while the file is missing must not disturb the caller's error code.
  platform::set_last_error(77);
  EXPECT_EQ(Message(28475), "date");
  EXPECT_EQ(platform::last_error(), 77u);
  Write("T:\\missing", File({{28475, "found"}}));
  // The failed attempt is not remembered: once the file exists, the next lookup uses it.
  EXPECT_EQ(Message(28475), "found");
  EXPECT_EQ(SetFile(""), 1);
  EXPECT_EQ(Message(28475), "date");
}

}  // namespace
