// Starts a test as the editor does: LIBRARY LAUNCH_TEXT. It ends with the project's result, or with 100 when
// nothing ran.

#include <dlfcn.h>

#include "kovalin/launcher.h"

int main(int, char** arguments) {
  void* const library = dlopen(arguments[1], RTLD_NOW | RTLD_LOCAL);
  const auto test = reinterpret_cast<decltype(&ZQ_TestEx)>(dlsym(library, "ZQ_TestEx"));
  int32_t result = 1;
  const bool done = test(arguments[2], &result);
  dlclose(library);
  return done ? result : 100;
}
