/*
 * Runs a reader over thousands of damaged inputs and limits the memory and processor time of each
 * round. Rounds makes the input from a generator seeded by the round number, while the allocation
 * hooks keep count in file-level variables that damage resets before each read. At the end more
 * than half of the altered inputs must have got past the header, or the damage would have tested
 * little behind it.
 */
#include "support/Damage.h"

#include <gtest/gtest.h>
#include <sanitizer/common_interface_defs.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <random>
#include <vector>

// The compiler brings no header for these.
extern "C" {
int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t),
                                              void (*)(const volatile void*));
size_t __sanitizer_get_allocated_size(const volatile void*);
}

namespace support {

namespace {

constexpr unsigned kRounds = 4000;
constexpr size_t kMostMemory = 16 << 20;
constexpr double kMostSeconds = 2;

unsigned current_round;
size_t live, most_live;

void count_malloc(const volatile void*, size_t size) {
  most_live = std::max(most_live, live += size);
}
void count_free(const volatile void* block) {
  // Blocks from before the reset are freed during a round as well; without the min the unsigned
  // count would wrap round to a huge value.
  if (block) live -= std::min(live, __sanitizer_get_allocated_size(block));
}
void name_round() {
  fprintf(stderr, "damaged input of round %u\n", current_round);
}

class Rounds {
 public:
  Rounds(const std::string& valid, size_t header)
      : m_valid(valid), m_header(std::min(header, valid.size())) {}

  std::string random_bytes() {
    std::string bytes(below(400), 0);
    for (char& c : bytes) c = m_random();
    return bytes;
  }
  std::string cut() { return m_valid.substr(0, below(m_valid.size())); }
  std::string altered() {
    std::string bytes = m_valid;
    // Erasing may shorten the input down to the header, hence the size check before each edit.
    for (size_t edits = 1 + below(4); edits && bytes.size() > m_header; --edits) {
      const size_t place = m_header + below(bytes.size() - m_header);
      switch (below(5)) {
        case 0:
          bytes[place] ^= 1 << below(8);
          break;
        case 1:
          bytes[place] = m_random();
          break;
        case 2:
          bytes.erase(place, 1 + below(8));
          break;
        case 3:
          bytes.insert(place, bytes.substr(place, 1 + below(8)));
          break;
        case 4: {  // what lengths, counts and offsets go wrong with
          static const uint32_t numbers[] = {0, 1, 3, 4, 255, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFC, 0xFFFFFFFF};
          // Half of the numbers are limits, the others lie below twice the input's size, so that
          // they point inside it about as often as behind it.
          const uint32_t number = below(2) ? numbers[below(std::size(numbers))] : below(2 * bytes.size());
          memcpy(&bytes[place], &number, std::min(sizeof number, bytes.size() - place));
        }
      }
    }
    return bytes;
  }
  // The generator treats seed 0 like seed 1, so without the + 1 rounds 0 and 1 would be the same.
  void start(unsigned round) { m_random.seed(round + 1); }
  size_t below(size_t limit) { return limit ? m_random() % limit : 0; }

 private:
  const std::string& m_valid;
  const size_t m_header;
  std::minstd_rand m_random;
};

}  // namespace

void damage(const std::string& valid, size_t header, const std::function<bool(std::string_view)>& read) {
  // Static, so that the hooks are installed once however many tests call this.
  static const int hooks = __sanitizer_install_malloc_and_free_hooks(count_malloc, count_free);
  ASSERT_NE(hooks, 0);
  __sanitizer_set_death_callback(name_round);
  const char* wish = getenv("KOVALIN_DAMAGE_SECONDS");
  const time_t end = time(nullptr) + (wish ? atoi(wish) : 0);
  Rounds rounds(valid, header);
  size_t altered = 0, past_header = 0;
  for (current_round = 0; current_round < kRounds || time(nullptr) < end; ++current_round) {
    rounds.start(current_round);
    // Of eight kinds one is random, two are cut and five are altered, about 2500 of 4000 rounds.
    const size_t kind = rounds.below(8);
    const std::string bytes = kind == 0 ? rounds.random_bytes() : kind < 3 ? rounds.cut() : rounds.altered();
    const std::vector<char> exact(bytes.begin(), bytes.end());
    // Reset only now, so that building the input doesn't count against the reader.
    live = most_live = 0;
    const clock_t before = clock();
    const bool past = read({exact.data(), exact.size()});
    ASSERT_LT(static_cast<double>(clock() - before) / CLOCKS_PER_SEC, kMostSeconds)
        << "round " << current_round;
    ASSERT_LT(most_live, kMostMemory) << "round " << current_round;
    // Random and cut inputs may lack a whole header, so they stay out of the ratio.
    if (kind >= 3) {
      ++altered;
      past_header += past;
    }
  }
  EXPECT_GT(past_header, altered / 2);
}

}  // namespace support
