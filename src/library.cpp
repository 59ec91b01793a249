/*
 * Sets up and takes down the state the engine shares across the process. A static object does both
 * with the module's own lifetime, but callers may also use the two functions directly. The flag
 * lets one call do the setup, while each successful call of bInitLibrary also passes through
 * platform::enter.
 */
#include "kovalin/library.h"

#include <atomic>

#include "foundation/errors/Messages.h"
#include "foundation/strings/CachesBlocs.h"
#include "foundation/system/Horloge.h"
#include "host/Application.h"
#include "interpreter/threads/ContexteThread.h"
#include "interpreter/threads/GestionnaireThreads.h"
#include "platform/modules.h"
#include "platform/processor.h"
#include "platform/resources.h"
#include "platform/threads.h"
#include "project/archives/RegistreKVL.h"
#include "project/code/CacheCode.h"
#include "values/DefinitionsTypes.h"

namespace {

std::atomic<bool> g_started = false;

struct Library {
  Library() { bInitLibrary(platform::this_module()); }
  ~Library() { TermLibrary(); }
} library;

}  // namespace

int32_t bInitLibrary(void* hInstance) try {
  if (!g_started.exchange(true)) {
    // Without memory for their blocks, threads do without free lists.
    bInitContextesThread();
    bInitCachesBlocs();
    InitHorloge();
    platform::on_threads([] { pstInitContexteThread(); }, LibereContexteThread);
    gpclParametresMoteur = new CParametresMoteur;
    gpclParametresMoteur->hModule = hInstance;
    gpclApplication = new CApplication(hInstance);
  }
  platform::enter();
  return 1;
} catch (const std::bad_alloc&) {
  // The flag is already set when setup throws, so this call does clean up; gpclApplication may
  // still be null then.
  TermLibrary();
  return 0;
}

// One caller gets through per start: the static object's destructor returns at once after an
// explicit call.
void TermLibrary() {
  if (!g_started.exchange(false) || !bArreteThreadsProgramme()) return;
  // The project first: its end runs code of the program.
  if (gpclApplication) gpclApplication->m_clContexte.Detruit(1);
  if (!bTermineGestionnaireThreads()) return;
  // The global is null before the destructor runs.
  delete std::exchange(gpclParametresMoteur, nullptr);
  VideRegistreKVL();
  platform::release_resources();
  LibereDescriptionsTypes();
  LibereBlocsMorts();
  SetSourceMessages(nullptr);
  platform::on_threads(nullptr, nullptr);
  if (bTermContextesThread()) TermCachesBlocs();
  platform::detach_current();
  platform::release_fault_handlers();
}
