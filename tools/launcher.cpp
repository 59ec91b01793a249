// Loads the engine as a launcher does. Running projects is not built yet: it says so and unloads.

#include <dlfcn.h>

#include <cstdio>

int main(int argc, char** argv) {
  if (argc != 2) {
    std::fprintf(stderr, "usage: launcher LIBRARY\n");
    return 2;
  }
  void* engine = dlopen(argv[1], RTLD_NOW | RTLD_LOCAL);
  if (!engine) {
    std::fprintf(stderr, "%s\n", dlerror());
    return 1;
  }
  std::puts("The engine loads.");
  if (dlclose(engine) != 0) {
    std::fprintf(stderr, "%s\n", dlerror());
    return 1;
  }
  std::puts("The engine unloads. It cannot run projects yet.");
  return 0;
}
