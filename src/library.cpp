// The library's load and unload path.

#include "platform/threads.h"

namespace {

/// Built when the library is loaded, taken down when it is unloaded or the process ends.
struct Library {
  Library() { platform::enter(); }
  ~Library() { platform::detach_current(); }
} library;

}  // namespace
