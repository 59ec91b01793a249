// The serialisation buffer and its transforms, in megabytes a second.

#include <chrono>
#include <cstdio>
#include <string>

#include "foundation/serialisation/SerialBuffer.h"

namespace {

// Writes records into one buffer, reads them back, then encodes and decodes the same bytes, first
// with compression and then scrambled. The order matters: read needs what write left, and each
// Decode undoes the Encode before it under the same setting. All rates are reckoned on the plain
// size.
constexpr uint32_t kRecords = 500'000;

template <class Action>
void measure(const char* what, double megabytes, Action action) {
  const auto start = std::chrono::steady_clock::now();
  action();
  const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
  printf("%-12s %6.0f MB/s\n", what, megabytes / time.count());
}

}  // namespace

int main() {
  CXSerialBuffer buffer;
  const auto write = [&] {
    for (uint32_t i = 0; i < kRecords; ++i) {
      // Kept until the fields are written, because only then is the size of the block known.
      const uint32_t block = buffer.DebutBloc();
      buffer.__FluxEcritU32(i).Ecrit64(i * 7919ull).EcritSz("a name of middling length");
      buffer.EcritTailleBloc(block);
    }
  };
  uint64_t sum = 0;
  const auto read = [&] {
    buffer.SetPosition(0);
    for (uint32_t i = 0; i < kRecords; ++i) {
      const uint32_t end = buffer.nLitTailleBloc();
      uint32_t number;
      uint64_t value;
      buffer.__FluxLitU32(number).Lit64(value);
      sum += number + value + *buffer.pszLitSz();
      // Goes on from the end that the block's size gave, wherever the fields stopped.
      buffer.SetPosition(end);
    }
  };
  // A record takes 42 bytes: 4 for the size, 4 and 8 for the numbers, 25 characters and a NUL. All
  // of them make 21 MB.
  const double megabytes = kRecords * 42 / 1e6;
  measure("write", megabytes, write);
  measure("read", megabytes, read);
  buffer.SetCompression(true);
  measure("compress", megabytes, [&] { buffer.Encode(); });
  // Must stand before Decode, while the buffer still holds the compressed bytes.
  printf("%-12s %6.2f of the size\n", "", buffer.nTaille() / 1e6 / megabytes);
  measure("decompress", megabytes, [&] { buffer.Decode(); });
  buffer.SetCompression(false);
  buffer.SetModeBrouillage();
  measure("scramble", megabytes, [&] { buffer.Encode(); });
  measure("unscramble", megabytes, [&] { buffer.Decode(); });
  // Each record adds at least 97 for its letter a, so 0 means failure; using the sum also keeps
  // the reads from being dropped.
  return sum == 0;
}
