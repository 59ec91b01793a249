// A help control: keeps a record of its calls.

#include <cstdint>
#include <string>

#define EXPORTED extern "C" [[gnu::visibility("default")]]

static std::string calls;

EXPORTED const char* record() {
  return calls.c_str();
}

// Command 28 hands out the cookie 0x1234 through data, and 29 must bring the same value back.
EXPORTED uint32_t ordinal_14(uint32_t window, const char* file, uint32_t command, const void* data) {
  calls += std::to_string(command) + " ";
  if (command == 28) *static_cast<uint32_t*>(const_cast<void*>(data)) = 0x1234;
  if (command == 29) calls += data == reinterpret_cast<void*>(0x1234) ? "cookie" : "?";
  if (command != 13) return 0;
  const auto* link = static_cast<const uint32_t*>(data);
  calls +=
      std::string(file) + " " + reinterpret_cast<const char*>(link[2]) + " " + std::to_string(window) + " ";
  // Accepts a block that gives its size as 32 bytes, which is eight words, and whose last word is
  // 1.
  return link[0] == 32 && link[7] == 1;
}
