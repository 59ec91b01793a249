/*
 * Drives CXSerialBuffer as a writer and a reader of records. Values are appended at a position,
 * Encode compresses or scrambles what lies behind a plain prefix, and the first read past that
 * prefix decodes it again. Settings for received content must therefore be in place before that
 * read, not before the bytes arrive. Later tests carry the encoded bytes through copies, streams
 * and damage, where a failed decode must read as the end of the data.
 */
#include "foundation/serialisation/SerialBuffer.h"

#include "foundation/streams/MemStream.h"
#include "foundation/strings/Sz.h"
#include "support/Damage.h"

namespace {

// Gives the bytes as they are held, encoded or plain, without causing a decode. The explicit
// length keeps embedded NULs.
std::string Content(const CXSerialBuffer& buffer) {
  return {reinterpret_cast<const char*>(buffer.pContenu()), buffer.nTaille()};
}

// The reader sets value even when fewer than four bytes are left, to 0, so it needs no start value
// here.
uint32_t ReadU32(CXSerialBuffer& buffer) {
  uint32_t value;
  buffer.__FluxLitU32(value);
  return value;
}

const std::string kText = "the same words again and the same words again, the same words again and again";

TEST(SerialBuffer, ItemsComeBackInOrder) {
  CXSerialBuffer buffer;
  buffer.__FluxEcritU16(0x1234).__FluxEcritU32(0x89ABCDEF).Ecrit64(0x1122334455667788).EcritCXSz(CXSz("Été"));
  buffer.EcritSz(nullptr);
  EXPECT_EQ(Content(buffer).substr(0, 6), "\x34\x12\xEF\xCD\xAB\x89");
  // The 4 is three one-byte letters and their NUL; the last 1 is the lone NUL written for a null
  // string.
  EXPECT_EQ(buffer.Rembobine(), 2u + 4 + 8 + 4 + 1);

  uint16_t n16;
  uint32_t n32;
  uint64_t n64;
  CXSz text;
  buffer.__FluxLitU16(n16).__FluxLitU32(n32).Lit64(n64).LitCXSz(text);
  EXPECT_EQ(n16, 0x1234);
  EXPECT_EQ(n32, 0x89ABCDEF);
  EXPECT_EQ(n64, 0x1122334455667788);
  EXPECT_STREQ(text.psz(), "Été");
  EXPECT_STREQ(buffer.pszLitSz(), "");
  EXPECT_EQ(buffer.nReste(), 0u);
}

TEST(SerialBuffer, ReadingStopsAtTheEnd) {
  CXSerialBuffer buffer("abc", 3);
  char bytes[8] = "-------";
  // An exact read that cannot be met does not move the position, so the next read still gets the
  // three bytes.
  EXPECT_FALSE(buffer.bLitExact(bytes, 4));
  EXPECT_EQ(buffer.nLit(bytes, 8), 3u);
  EXPECT_STREQ(bytes, "abc----");
  buffer.SetPosition(1);
  // Two bytes are too few for a number: the result is 0 and the rest is used up.
  EXPECT_EQ(ReadU32(buffer), 0u);
  EXPECT_EQ(buffer.nReste(), 0u);

  buffer.SetPosition(1);
  EXPECT_EQ(buffer.pszLitSz(), nullptr);  // no NUL
  EXPECT_EQ(buffer.nReste(), 0u);
  buffer.SetPosition(1);
  CXSz text;
  buffer.LitCXSz(text);
  EXPECT_STREQ(text.psz(), "bc");

  CXSerialBuffer part;
  // A length of 3 with its bytes, one stray 'd', then at offset 8 a length of 9 with a single byte
  // behind it.
  CXSerialBuffer source("\x03\0\0\0abcd\x09\0\0\0e", 13);
  EXPECT_TRUE(part.LitBuffer(source));
  EXPECT_EQ(Content(part), "abc");
  source.SetPosition(8);
  EXPECT_FALSE(part.LitBuffer(source));  // announces more than there is
  EXPECT_EQ(part.nTaille(), 0u);
}

TEST(SerialBuffer, MovesAndSizes) {
  CXSerialBuffer buffer("abcde", 5);
  buffer.SetPosition(100);
  EXPECT_EQ(buffer.nPosition(), 5u);
  // The origin comes first here: 0 is the start, 1 the position, 2 the end. Going past the end
  // adds zeros, while SetPosition stops there.
  buffer.Positionne(2, 10);
  EXPECT_EQ(Content(buffer), std::string("abcde") + std::string(10, '\0'));
  buffer.Positionne(0, 4);
  buffer.Positionne(1, -2);
  EXPECT_EQ(buffer.nPosition(), 2u);
  buffer.Ecrit("XY", 2);
  EXPECT_EQ(Content(buffer).substr(0, 5), "abXYe");
  // The position was 4, behind the new end of 3, so it goes back to 0 and not to 3.
  buffer.SetTaille(3);  // what was behind the end begins again
  EXPECT_EQ(buffer.nPosition(), 0u);
  EXPECT_EQ(Content(buffer), "abX");
  buffer.SetTaille(0);
  buffer.Ecrit("z", 1);
  EXPECT_EQ(Content(buffer), "z");
}

TEST(SerialBuffer, BlocksTellWhereTheyEnd) {
  CXSerialBuffer buffer;
  // DebutBloc leaves room for a four-byte size that EcritTailleBloc fills in later. The size
  // counts itself: 4 + 3 * 4 = 16. Writing then goes on behind the block.
  const uint32_t start = buffer.DebutBloc();
  buffer.__FluxEcritU32(1).__FluxEcritU32(2).__FluxEcritU32(3);
  buffer.EcritTailleBloc(start);
  buffer.__FluxEcritU32(77);
  buffer.Rembobine();
  uint32_t size;
  const uint32_t end = buffer.nLitTailleBloc(&size);
  EXPECT_EQ(size, 16u);
  ReadU32(buffer);  // an older reader leaves the rest
  buffer.SetPosition(end);
  EXPECT_EQ(ReadU32(buffer), 77u);

  // A damaged size leads neither back nor outside.
  for (auto [damaged, expected] : {std::pair{0u, 4u}, {3u, 4u}, {0xFFFFFFFFu, 8u}, {100u, 8u}}) {
    CXSerialBuffer block;
    block.__FluxEcritU32(damaged).__FluxEcritU32(0).Rembobine();
    EXPECT_EQ(block.nLitTailleBloc(), expected) << damaged;
  }
}

TEST(SerialBuffer, AVersionedHeaderDecidesWhoMayRead) {
  CXSerialBuffer buffer;
  buffer.SetCompression(true);
  buffer.EcritEnteteVersion(5, 3);
  buffer.EcritSz(kText.c_str());
  buffer.Encode();
  uint32_t version = 0, required = 0;
  // The content is version 5 and asks for a reader of at least 3. Reader 4 may read it, reader 2
  // gets -1, and a reader that takes nothing older than 6 gets -2. Each call starts again at the
  // front.
  EXPECT_EQ(buffer.nLitEnteteVersionDebut(4, 1, &version, &required), 0);
  EXPECT_EQ(version, 5u);
  EXPECT_EQ(required, 3u);
  EXPECT_EQ(buffer.nLitEnteteVersionDebut(2, 1), -1);
  EXPECT_EQ(buffer.nLitEnteteVersionDebut(4, 6), -2);
  EXPECT_TRUE(buffer.bEncode());  // the header was read without decoding
  EXPECT_EQ(buffer.nLitEnteteVersionDebut(4, 1), 0);
  EXPECT_EQ(buffer.pszLitSz(), kText);

  // The first word is the header's size in bytes, normally 12 for three words. A larger one is
  // skipped over, so 16 leads to the 42 in the fifth word. The word behind the header is read only
  // when the header was accepted.
  const auto read = [](std::initializer_list<uint32_t> words) {
    CXSerialBuffer header;
    for (uint32_t word : words) header.__FluxEcritU32(word);
    header.Rembobine();
    const int answer = header.nLitEnteteVersion(1, 1);
    return std::pair(answer, answer ? 0 : ReadU32(header));
  };
  EXPECT_EQ(read({12, 1}).first, 1);
  // A size of 8 is less than the three words take.
  EXPECT_EQ(read({8, 1, 1}).first, 2);
  EXPECT_EQ(read({16, 1, 1, 0}).first, 2);  // nothing behind the longer header
  EXPECT_EQ(read({16, 1, 1, 0, 42}), std::pair(0, 42u));
  EXPECT_EQ(read({0xFFFFFFF0, 1, 1, 0, 42}).first, 2);
}

TEST(SerialBuffer, TransformsLeaveThePrefixPlain) {
  for (bool compressed : {false, true}) {
    for (bool scrambled : {false, true}) {
      SCOPED_TRACE(testing::Message() << compressed << scrambled);
      CXSerialBuffer buffer;
      buffer.SetCompression(compressed);
      if (scrambled) buffer.SetModeBrouillage();
      buffer.SetDebutTransforme(4);
      buffer.__FluxEcritU32(99).EcritSz(kText.c_str());
      const std::string plain = Content(buffer);
      const uint32_t size = buffer.nEncodeEtRembobine();
      // Scrambling keeps the length; compression alone makes the content shorter.
      EXPECT_EQ(size < plain.size(), compressed);
      EXPECT_EQ(Content(buffer) == plain, !compressed && !scrambled);
      EXPECT_EQ(ReadU32(buffer), 99u);
      // Reading the four plain bytes has not set off the decoding.
      EXPECT_EQ(buffer.bEncode(), compressed || scrambled);
      EXPECT_EQ(buffer.pszLitSz(), kText);  // decodes
      EXPECT_EQ(Content(buffer), plain);
    }
  }
}

// Fills a buffer as a file does: with the encoded bytes of another one.
std::string Encoded(const char* key) {
  CXSerialBuffer buffer;
  buffer.SetCompression(true);
  // A key is enough to have the content scrambled, without SetModeBrouillage.
  buffer.SetCle(key);
  buffer.SetDebutTransforme(4);
  buffer.__FluxEcritU32(5).EcritSz(kText.c_str());
  buffer.Encode();
  return Content(buffer);
}

TEST(SerialBuffer, ReceivedContentWaitsForItsSettings) {
  const std::string code = Encoded("a key");
  CXSerialBuffer buffer;
  buffer.SetDebutTransforme(4);
  // EcritCode appends bytes that are already encoded, so they can arrive in pieces of any length
  // and wait undecoded.
  buffer.EcritCode(code.data(), 10);
  buffer.EcritCode(code.data() + 10, code.size() - 10);
  buffer.SetPosition(0);
  EXPECT_EQ(ReadU32(buffer), 5u);
  buffer.SetModeBrouillage();
  buffer.SetCompression(true);
  // While the content is still encoded, the new key is the one used to decode it. After the decode
  // below, the same call affects the next Encode.
  buffer.ChangeCle("a key");
  EXPECT_EQ(buffer.pszLitSz(), kText);

  // From here on a change of the settings changes how the same content will be written.
  buffer.Encode();
  EXPECT_EQ(Content(buffer), code);
  buffer.ChangeCle("another key");
  buffer.ChangeCle("another key");
  buffer.Encode();
  EXPECT_EQ(Content(buffer), Encoded("another key"));
  const uint8_t state[16] = {1, 2, 3};
  buffer.ChangeEtatCle(state);
  buffer.SetCompression(false);
  buffer.SetDebutTransforme(0);
  buffer.Encode();
  // Rembobine is followed by plain content, although Encode came just before.
  EXPECT_EQ(buffer.Rembobine(), 4 + kText.size() + 1);
  EXPECT_EQ(Content(buffer).substr(4), kText + '\0');
}

TEST(SerialBuffer, ContentThatDoesNotDecodeReadsAsNothing) {
  const std::string code = Encoded("a key");
  CXSerialBuffer buffer;
  buffer.SetCompression(true);
  buffer.SetCle("not the key");
  buffer.SetDebutTransforme(4);
  buffer.EcritCode(code.data(), code.size());
  buffer.SetPosition(0);
  EXPECT_EQ(ReadU32(buffer), 5u);
  char byte;
  // Starts non-empty so that the failed read can be seen to clear it.
  CXSz text("x");
  // The first read behind the prefix tries to decode and fails. From then on each kind of read
  // answers as at the end of the data, and the encoded bytes stay untouched.
  EXPECT_FALSE(buffer.bLitExact(&byte, 1));
  EXPECT_EQ(buffer.nLit(&byte, 1), 0u);
  EXPECT_EQ(ReadU32(buffer), 0u);
  EXPECT_EQ(buffer.pszLitSz(), nullptr);
  buffer.LitCXSz(text);
  EXPECT_TRUE(text.bEstVide());
  EXPECT_FALSE(buffer.Decode());
  EXPECT_EQ(Content(buffer), code);  // as it was
  EXPECT_EQ(buffer.nReste(), 0u);
  EXPECT_EQ(buffer.Rembobine(), 0u);

  buffer.SetTaille(0);  // and is ready for other content
  buffer.SetCle("a key");
  buffer.EcritCode(code.data(), code.size());
  buffer.SetPosition(4);
  EXPECT_EQ(buffer.pszLitSz(), kText);
}

TEST(SerialBuffer, CopiesTakeContentOrSettingsToo) {
  CXSerialBuffer source, plain, same;
  source.SetCompression(true);
  source.SetCle("k");
  source.EcritSz(kText.c_str());
  source.Encode();
  const std::string code = Content(source);
  plain.Ecrit("old content", 11);
  // Replaces the old content with the decoded text. No settings come along, so plain reads it
  // without the key.
  plain.CopieContenu(source);
  EXPECT_EQ(plain.pszLitSz(), kText);
  EXPECT_EQ(plain.nReste(), 0u);
  same.Copie(source);
  // Copying a buffer onto itself must not lose its content.
  same.Copie(same);
  same.Encode();
  EXPECT_EQ(Content(same), code);
}

TEST(SerialBuffer, FilesHoldItEncoded) {
  std::string large;  // more than one read takes
  // i * i passes 32 bits here; unsigned arithmetic wraps, which is harmless for filler text.
  for (uint32_t i = 0; large.size() < 3'000'000; ++i) large += std::to_string(i * i) + ";";
  CXMemStream file;
  ASSERT_TRUE(file.bOuvre("", platform::kRead | platform::kWrite, 0, platform::kCreateAlways, 0, nullptr));
  ASSERT_TRUE(file.bEcrit("0123456789", 10, nullptr));
  CXSerialBuffer buffer;
  buffer.SetModeBrouillage();
  buffer.SetDebutTransforme(4);
  buffer.__FluxEcritU32(5).EcritSz(large.c_str());
  uint32_t written = 0;
  ASSERT_TRUE(buffer.bEcritDansStream(file, 10, &written));
  // The 5 is the four-byte number and the closing NUL.
  EXPECT_EQ(written, large.size() + 5);
  EXPECT_EQ(file.nGetTaille(), 10 + written);

  CXSerialBuffer received;
  received.SetDebutTransforme(4);
  const auto expect_content = [&] {
    received.SetPosition(0);
    EXPECT_EQ(ReadU32(received), 5u);
    // Set between the two reads: the number lies in the plain prefix, and the text sets off the
    // decoding.
    received.SetModeBrouillage();
    EXPECT_TRUE(received.pszLitSz() == large);
  };
  ASSERT_TRUE(received.bLitDepuisStream(file, 10, written));
  expect_content();
  uint32_t read = 0;
  // With a count to fill in, a request beyond the end takes what is there. Without one, as below,
  // it fails and leaves the buffer empty.
  ASSERT_TRUE(received.bLitDepuisStream(file, 10, 0xFFFFFFF0, &read));
  EXPECT_EQ(read, written);
  expect_content();
  EXPECT_FALSE(received.bLitDepuisStream(file, 10, written + 1));
  EXPECT_EQ(received.nTaille(), 0u);

  EXPECT_TRUE(file.bPositionne(10, 0));
  ASSERT_TRUE(received.bLitCodeDepuisStream(file, 4));  // piece by piece
  ASSERT_TRUE(received.bLitCodeDepuisStream(file, 50));
  // The failed piece adds nothing: the buffer keeps its 4 + 50 bytes. The next read therefore
  // starts at 10 + 54 = 64.
  EXPECT_FALSE(received.bLitCodeDepuisStream(file, written));
  EXPECT_EQ(received.nTaille(), 54u);
  EXPECT_TRUE(file.bPositionne(64, 0));
  ASSERT_TRUE(received.bLitCodeDepuisStream(file, written, &read));
  EXPECT_EQ(read, written - 54);
  expect_content();
}

TEST(SerialBuffer, SurvivesAnyInput) {
  // The readers of records do what this one does.
  const auto record = [](CXSerialBuffer& buffer, bool read) -> bool {
    if (!read) {
      buffer.EcritEnteteVersion(2, 1);
      for (int i = 0; i < 20; ++i) {
        const uint32_t block = buffer.DebutBloc();
        buffer.Ecrit64(i).EcritSz(("item " + std::to_string(i)).c_str());
        // A length and its bytes, written by hand in the form that LitBuffer reads.
        buffer.__FluxEcritU32(6).Ecrit("nested", 6);
        buffer.EcritTailleBloc(block);
      }
      return true;
    }
    if (buffer.nLitEnteteVersionDebut(2, 1) != 0) return false;
    while (buffer.nReste()) {
      const uint32_t end = buffer.nLitTailleBloc();
      uint64_t number;
      CXSz text;
      CXSerialBuffer nested;
      buffer.Lit64(number).LitCXSz(text);
      nested.LitBuffer(buffer);
      // Skips whatever the reads above left or overran. The end lies behind the size field even
      // when the size is damaged, so the loop moves on.
      buffer.SetPosition(end);
    }
    return true;
  };
  using Settings = void (*)(CXSerialBuffer&);
  // Lambdas each have a type of their own; the casts give the list a single one.
  for (Settings set : {Settings([](CXSerialBuffer&) {}),
                       Settings([](CXSerialBuffer& buffer) { buffer.SetCompression(true); }),
                       Settings([](CXSerialBuffer& buffer) { buffer.SetModeBrouillage(); })}) {
    CXSerialBuffer buffer;
    set(buffer);
    record(buffer, false);
    buffer.Encode();
    support::damage(Content(buffer), 12, [&](std::string_view bytes) {
      CXSerialBuffer received;
      set(received);
      received.EcritCode(bytes.data(), bytes.size());
      return record(received, true);
    });
  }
}

}  // namespace
