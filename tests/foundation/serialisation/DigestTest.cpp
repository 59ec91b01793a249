/*
 * Checks the scrambler and the MD5 digest against fixed results. The scrambler works in place from
 * a 16-byte state, derived from a key or set directly, and undoing it needs the same state. MD5
 * collects a message through Update and gives the digest in Final.
 */
#include "foundation/serialisation/Brouilleur.h"
#include "foundation/serialisation/MD5.h"

namespace {

using Octets = std::vector<uint8_t>;

TEST(Scrambler, GivesEveryLengthBack) {
  CXBrouilleur scrambler;
  scrambler.DeriveEtatPropre("key");
  for (size_t size : {0, 1, 2, 3, 16, 17, 1000}) {
    Octets data(size);
    for (size_t i = 0; i < size; ++i) data[i] = i * 7;
    Octets scrambled = data;
    scrambler.Brouille(scrambled.data(), size);
    // Without this check a scrambler that changed nothing would pass the round trip.
    EXPECT_EQ(scrambled == data, size == 0) << size;
    scrambler.Debrouille(scrambled.data(), size, scrambler.pEtat());
    EXPECT_EQ(scrambled, data) << size;
  }
}

TEST(Scrambler, FilesOfEveryBuildUseTheSameKeys) {
  const auto derive = [](const char* key) {
    Octets state(16);
    CXBrouilleur().DeriveEtat(state.data(), key);
    return state;
  };
  EXPECT_EQ(derive("hello world"), (Octets{0x2A, 0x57, 0xE7, 0x1F, 0x59, 0x8A, 0x85, 0x7F, 0x5E, 0xB6, 0x7D,
                                           0xD7, 0x82, 0x49, 0x0F, 0xA1}));
  // Both keys share their first sixteen characters, so the later ones must count too.
  EXPECT_NE(derive("a key of more than sixteen characters"), derive("a key of more than sixteen letters"));
  CXBrouilleur scrambler;
  scrambler.SetEtatOctets("12345678901234567890", 20);
  // The shorter state must clear what the longer one left behind its five bytes.
  scrambler.SetEtatOctets("abcde", 5);
  EXPECT_EQ(memcmp(scrambler.pEtat(), "abcde\0\0\0\0\0\0\0\0\0\0\0", 16), 0);
}

TEST(MD5, DigestsWhateverThePieces) {
  const auto digest = [](const std::string& message, size_t piece) {
    static CXMD5 md5;  // ready again after each message
    for (size_t i = 0; i < message.size(); i += piece) {
      md5.Update(message.data() + i, std::min(piece, message.size() - i));
    }
    uint8_t bytes[16];
    md5.Final(bytes);
    std::string text;
    for (uint8_t byte : bytes) text += "0123456789abcdef"[byte / 16], text += "0123456789abcdef"[byte % 16];
    return text;
  };
  // MD5 pads with one byte and an eight-byte length: 55 + 1 + 8 fills a 64-byte block exactly,
  // while 56 needs a second block.
  const std::pair<std::string, const char*> messages[] = {
      {"", "d41d8cd98f00b204e9800998ecf8427e"},
      {"abc", "900150983cd24fb0d6963f7d28e17f72"},
      {std::string(55, 'x'), "04364420e25c512fd958a70738aa8f72"},
      {std::string(56, 'x'), "668a72d5ba17f08e62dabcafad6db14b"},
      {std::string(64, 'x'), "c1bb4f81d892b2d57947682aeb252456"},
      {std::string(200, 'x'), "30a83621ce5422fbdfdd539777458c78"},
  };
  for (const auto& [message, expected] : messages) {
    for (size_t piece : {1, 7, 64, 1000}) EXPECT_EQ(digest(message, piece), expected) << piece;
  }
}

}  // namespace
