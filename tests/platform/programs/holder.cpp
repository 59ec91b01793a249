// Opens a file, locks a range when it has a length, tells its process number and waits to be killed.

#include <unistd.h>

#include <cstdio>
#include <cstdlib>

#include "platform/files.h"

int main(int, char** arguments) {
  const auto value = [&](int i) { return strtoul(arguments[i], nullptr, 10); };
  platform::Ref<platform::File> file =
      platform::open(arguments[1], value(2), value(3), platform::kOpenExisting);
  if (!file || (value(5) && !platform::lock(*file, value(4), value(5), true, false))) return 1;
  printf("%d\n", getpid());
  fflush(stdout);
  pause();
}
