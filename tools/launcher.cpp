// Runs a project as launchers do: LIBRARY PROJECT.KVL [COMMAND LINE]. It ends with the value that the
// project's closing code gives, or with 1 when the project did not come so far.

#include <dlfcn.h>
#include <iconv.h>

#include <climits>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "kovalin/launcher.h"

namespace {

/// As the engine writes paths: code page 1252, and the root is a drive.
std::string EnginePath(const char* path) {
  char full[PATH_MAX];
  if (!realpath(path, full)) return "";
  std::string name(PATH_MAX, '\0');
  char *in = full, *out = name.data();
  size_t left = std::string(full).size(), room = name.size();
  const iconv_t converter = iconv_open("CP1252", "UTF-8");
  const bool done = iconv(converter, &in, &left, &out, &room) != size_t(-1);
  iconv_close(converter);
  if (!done) return "";
  name.resize(name.size() - room);
  for (char& c : name) {
    if (c == '/') c = '\\';
  }
  return "C:" + name;
}

template <class Entry>
Entry* Find(void* engine, const char* name) {
  void* const entry = dlsym(engine, name);
  if (!entry) {
    std::fprintf(stderr, "%s\n", dlerror());
    std::exit(2);
  }
  return reinterpret_cast<Entry*>(entry);
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 3) {
    std::fprintf(stderr, "usage: launcher LIBRARY PROJECT.KVL [COMMAND LINE]\n");
    return 2;
  }
  const std::string project = EnginePath(argv[2]);
  if (project.empty()) {
    std::perror(argv[2]);
    return 2;
  }
  std::string arguments;
  for (int i = 3; i < argc; ++i) arguments += (i > 3 ? " " : "") + std::string(argv[i]);

  void* const engine = dlopen(argv[1], RTLD_NOW | RTLD_LOCAL);
  if (!engine) {
    std::fprintf(stderr, "%s\n", dlerror());
    return 2;
  }
  int32_t result = INT32_MIN;
  if (Find<decltype(ZQ_DonneKVL)>(engine, "ZQ_DonneKVL")(project.c_str(), 0, 0)) {
    Find<decltype(ZQ_Run_Res)>(engine, "ZQ_Run_Res")(project.c_str(), arguments.c_str(), &result);
  }
  Find<void()>(engine, "TermLibrary")();
  dlclose(engine);
  return result == INT32_MIN ? 1 : result;
}
