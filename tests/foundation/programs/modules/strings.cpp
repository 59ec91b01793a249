// A component module that makes strings with the engine's allocator, knowing only its raw operation table.

#include <cstdint>

#define EXPORTED extern "C" [[gnu::visibility("default")]]

static void* parameters[3];

// Keeps the pointers of three codes in slots 0 to 2 and ignores other codes.
EXPORTED void GeneralParam(uint32_t code, void* value) {
  if (code == 2005) parameters[0] = value;
  if (code == 2006) parameters[1] = value;
  if (code == 2008) parameters[2] = value;
}

EXPORTED void* parameter(int index) {
  return parameters[index];
}

template <class... Arguments>
static int call(int operation, Arguments... arguments) {
  // The first word of the allocator object is the address of its table; each operation gets the
  // object itself as first argument.
  void** const table = *static_cast<void***>(parameters[2]);
  return reinterpret_cast<int (*)(void*, Arguments...)>(table[operation])(parameters[2], arguments...);
}

EXPORTED int make_text(char** text, uint32_t room) {
  // A result other than 0 is a failure and goes straight back, before the text is touched.
  if (const int result = call(5, text, uint32_t{1})) return result;
  (*text)[0] = 'm';
  reinterpret_cast<uint32_t*>(*text)[-1] = 1;
  return call(6, text, room);
}

EXPORTED void drop_text(char* text) {
  call(7, text);
}
