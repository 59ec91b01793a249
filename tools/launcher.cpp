// Loads the engine as a launcher does. Running projects is not built yet: it says so and ends the engine.

#include <dlfcn.h>

#include <cstdio>

int main(int argc, char** argv) {
  if (argc != 2) {
    std::fprintf(stderr, "usage: launcher LIBRARY\n");
    return 2;
  }
  void* const engine = dlopen(argv[1], RTLD_NOW | RTLD_LOCAL);
  void* const end = engine ? dlsym(engine, "TermLibrary") : nullptr;
  if (!end) {
    std::fprintf(stderr, "%s\n", dlerror());
    return 1;
  }
  std::puts("The engine is loaded. It cannot run projects yet.");
  reinterpret_cast<void (*)()>(end)();
  dlclose(engine);
  std::puts("The engine has ended.");
  return 0;
}
