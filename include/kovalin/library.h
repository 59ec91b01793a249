#pragma once

#include <cstdint>

// Loading the library starts the engine, unloading it ends it. A thread that called the engine keeps the
// library loaded while it lives, so a host that wants the end at a certain point calls it.

extern "C" {
/// 0: the engine cannot start.
__attribute__((visibility("default"))) int32_t bInitLibrary(void* hInstance);
/// To be called when nothing of the engine runs any more; a second call does nothing.
__attribute__((visibility("default"))) void TermLibrary();
}
