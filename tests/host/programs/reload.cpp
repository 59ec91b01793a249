// Runs a project again and again as a host would that loads the library each time: LIBRARY PROJECT.KVL
// ROUNDS. Tells what a round leaves in the process.

#include <dlfcn.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "kovalin/launcher.h"

// The sanitiser's. It finds all that a round has left, since the library that knew of it is gone.
extern "C" int __lsan_do_recoverable_leak_check();

namespace {

namespace fs = std::filesystem;

template <class Entry>
Entry* Find(void* library, const char* name) {
  return reinterpret_cast<Entry*>(dlsym(library, name));
}

int Entries(const char* folder) {
  return std::distance(fs::directory_iterator(folder), {});
}

/// False: the project did not run to its end.
bool Run(const char* file, const char* project, bool told) {
  void* const library = dlopen(file, RTLD_NOW | RTLD_LOCAL);
  int32_t result = 0;
  const bool done = library && Find<decltype(ZQ_DonneKVL)>(library, "ZQ_DonneKVL")(project, 0, 0) &&
                    Find<decltype(ZQ_Run_Res)>(library, "ZQ_Run_Res")(project, "", &result);
  if (done && told) Find<void()>(library, "TermLibrary")();
  dlclose(library);
  if (dlopen(file, RTLD_NOW | RTLD_NOLOAD)) std::printf("the library stays\n");
  return done && result == 7;
}

}  // namespace

int main(int, char** arguments) {
  const int rounds = atoi(arguments[3]), threads = Entries("/proc/self/task"),
            files = Entries("/proc/self/fd");
  for (int i = 0; i < rounds; ++i) {
    if (!Run(arguments[1], arguments[2], i % 2)) std::printf("round %d did not end\n", i);
  }
  std::printf("%d threads, %d files\n", Entries("/proc/self/task") - threads,
              Entries("/proc/self/fd") - files);
  if (__lsan_do_recoverable_leak_check()) std::printf("leaks\n");
}
