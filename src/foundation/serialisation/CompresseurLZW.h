#pragma once

#include <cstdint>
#include <span>
#include <vector>

/// The compression of stored records: LZW with codes of 9 to 16 bits, in a small frame that holds the data as
/// they are when they do not shrink.
class CXCompresseurLZW {
 public:
  /// The frame is at most 5 bytes longer than the data.
  static std::vector<uint8_t> Compresse(std::span<const uint8_t> donnees);
  /// False for a damaged frame; bytes behind the frame do not count. Memory follows what has been decoded,
  /// not what the frame claims.
  [[nodiscard]] static bool bDecompresse(std::span<const uint8_t> trame, std::vector<uint8_t>& donnees);
};
