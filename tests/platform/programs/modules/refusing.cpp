// Refuses to start as long as the environment says so.

#include <cstdlib>

#define EXPORTED extern "C" [[gnu::visibility("default")]]

EXPORTED int module_entry(void*, int) {
  return getenv("REFUSE_MODULE") == nullptr;
}

EXPORTED const char* name() {
  return "refusing";
}
