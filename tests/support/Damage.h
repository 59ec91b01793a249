#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>

namespace support {

/// Hands a reader of stored bytes valid input that was cut short or altered behind its first `header` bytes,
/// and random bytes. `read` answers whether it got past the header, as it must for most of the altered input.
///
/// Each input is a heap block of exactly its size, so that the sanitiser sees a read beyond it. One round may
/// hold at most 16 MB and compute for two seconds. Rounds do not depend on each other; a failure names its
/// round. KOVALIN_DAMAGE_SECONDS=60 goes on for so long.
void damage(const std::string& valid, size_t header, const std::function<bool(std::string_view)>& read);

}  // namespace support
