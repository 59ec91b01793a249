/*
 * Pins the bytes that the LZW compressor writes, sends generated data through Compresse and back
 * through bDecompresse, then feeds the decoder altered frames. A frame begins with its method, 4
 * for packed and 0 for stored data. bDecompresse fills its second argument and tells by its result
 * whether the frame held.
 */
#include "foundation/serialisation/CompresseurLZW.h"

#include <random>

#include "support/Damage.h"

namespace {

using Octets = std::vector<uint8_t>;

Octets FromText(const std::string& text) {
  return Octets(text.begin(), text.end());
}

void ExpectRoundTrip(const Octets& data) {
  Octets back;
  ASSERT_TRUE(CXCompresseurLZW::bDecompresse(CXCompresseurLZW::Compresse(data), back));
  EXPECT_TRUE(back == data) << data.size() << " bytes";
}

// A literal is coded as the byte plus one, so 'a' (97) gives 98. Codes 258 to 261 stand for 2 to 5
// letters and 257 ends the data: 1 + 2 + 3 + 4 + 5 + 5 = 20. Codes are packed from the lowest bit
// up.
TEST(LZW, TheFrameIsPartOfTheFileFormats) {
  // Nine-bit codes 98, 258, 259, 260, 261, 261, 257.
  EXPECT_EQ(CXCompresseurLZW::Compresse(Octets(20, 'a')),
            (Octets{4, 8, 0, 0, 0, 20, 0, 0, 0, 0, 0, 0x62, 0x04, 0x0E, 0x24, 0x58, 0xB0, 0x60, 0x40}));
  // Short data, and data that do not shrink, are stored.
  const Octets stored = CXCompresseurLZW::Compresse(Octets(19, 'a'));
  ASSERT_EQ(stored.size(), 24u);
  EXPECT_EQ(Octets(stored.begin(), stored.begin() + 6), (Octets{0, 19, 0, 0, 0, 'a'}));
  EXPECT_EQ(CXCompresseurLZW::Compresse(FromText("abcdefghijklmnopqrst")).size(), 25u);
}

TEST(LZW, EveryKindOfDataComesBack) {
  std::minstd_rand random(1);
  const auto fill = [&](size_t size, unsigned letters) {
    Octets data(size);
    for (uint8_t& byte : data) byte = random() / 64 % letters;
    return data;
  };
  for (size_t size = 0; size < 40; ++size) ExpectRoundTrip(fill(size, 2));
  for (unsigned letters : {1, 3, 60, 256}) ExpectRoundTrip(fill(600'000, letters));  // fills the dictionary
  // Once the dictionary is full, data of another kind make the encoder begin a new one.
  Octets changing = fill(600'000, 3);
  for (uint8_t byte : fill(600'000, 3)) changing.push_back(100 + byte);
  ExpectRoundTrip(changing);
  // The old dictionary has just single-byte codes for 100 to 102, each wider than eight bits, so a
  // frame this small needs the new one.
  EXPECT_LT(CXCompresseurLZW::Compresse(changing).size(), changing.size() / 3);
}

TEST(LZW, DamagedFramesAreRefused) {
  Octets data;
  const Octets good = CXCompresseurLZW::Compresse(Octets(20, 'a'));
  const auto changed = [&](size_t place, uint8_t byte) {
    Octets frame = good;
    frame[place] = byte;
    return frame;
  };
  // Byte 12 holds low bits of the second code: 0x0E turns it into 263 while 258 is the next one to
  // exist. At byte 5, a size of 21 is one more than the codes yield, 19 one less.
  const std::pair<const char*, Octets> frames[] = {
      {"empty", {}},
      {"method of another codec", changed(0, 2)},
      {"unknown method", changed(0, 7)},
      {"payload longer than the input", changed(1, 9)},
      {"ends before the data are whole", changed(5, 21)},
      {"a string passes the end of the data", changed(5, 19)},
      {"a code that does not exist yet", changed(12, 0x0E)},
      {"stored data longer than the input", {0, 2, 0, 0, 0, 'a'}},
  };
  for (const auto& [what, frame] : frames) EXPECT_FALSE(CXCompresseurLZW::bDecompresse(frame, data)) << what;
}

TEST(LZW, SurvivesAnyInput) {
  std::string text;
  for (int i = 0; i < 400; ++i) text += "line " + std::to_string(i * i) + "; ";
  const Octets frame = CXCompresseurLZW::Compresse(FromText(text));
  support::damage({frame.begin(), frame.end()}, 11, [](std::string_view bytes) {
    Octets data;
    const bool whole =
        CXCompresseurLZW::bDecompresse({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()}, data);
    return whole || !data.empty();
  });
}

}  // namespace
