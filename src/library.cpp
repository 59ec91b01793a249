#include "kovalin/library.h"

#include <atomic>

#include "foundation/errors/Messages.h"
#include "foundation/strings/CachesBlocs.h"
#include "foundation/system/Horloge.h"
#include "interpreter/threads/ContexteThread.h"
#include "interpreter/threads/GestionnaireThreads.h"
#include "platform/modules.h"
#include "platform/processor.h"
#include "platform/threads.h"
#include "project/archives/RegistreKVL.h"
#include "project/code/CacheCode.h"

namespace {

std::atomic<bool> g_started = false;

struct Library {
  Library() { bInitLibrary(platform::this_module()); }
  ~Library() { TermLibrary(); }
} library;

}  // namespace

int32_t bInitLibrary(void*) {
  if (!g_started.exchange(true)) {
    // Without memory for their blocks, threads do without free lists.
    bInitContextesThread();
    bInitCachesBlocs();
    InitHorloge();
    platform::on_threads([] { pstInitContexteThread(); }, LibereContexteThread);
  }
  platform::enter();
  return 1;
}

void TermLibrary() {
  if (!g_started.exchange(false)) return;
  if (!bTermineGestionnaireThreads()) return;
  VideRegistreKVL();
  LibereBlocsMorts();
  SetSourceMessages(nullptr);
  platform::on_threads(nullptr, nullptr);
  if (bTermContextesThread()) TermCachesBlocs();
  platform::detach_current();
  platform::release_fault_handlers();
}
