#include "kovalin/library.h"

#include <atomic>

#include "foundation/errors/Messages.h"
#include "platform/modules.h"
#include "platform/processor.h"
#include "platform/threads.h"
#include "project/archives/RegistreKVL.h"

namespace {

std::atomic<bool> g_started = false;

struct Library {
  Library() { bInitLibrary(platform::this_module()); }
  ~Library() { TermLibrary(); }
} library;

}  // namespace

int32_t bInitLibrary(void*) {
  platform::enter();
  g_started = true;
  return 1;
}

void TermLibrary() {
  if (!g_started.exchange(false)) return;
  VideRegistreKVL();
  SetSourceMessages(nullptr);
  platform::detach_current();
  platform::release_fault_handlers();
}
