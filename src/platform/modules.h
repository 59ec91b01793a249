#pragma once

#include <cstdint>

namespace platform {

/// The loader's own handle. Any value may arrive in one: a stale or invented handle is a failure, no crash.
using Module = void*;

/// Names match in any case; without an extension ".DLL" is added. A bare name means a loaded module of that
/// name, else a file beside the program, in the current folder or where the system looks.
///
/// A module may export `int module_entry(Module, int reason)`: called with 1 after its first load, where 0
/// refuses it, and with 0 before its last unload. Like its constructors it runs under the lock of all
/// loading.
Module load(const char* name);  // 126 it or one it needs is missing, 193 no 32-bit module, 1114 refused
bool unload(Module);            // of load()
bool would_load(const char* name);

Module loaded(const char* name);  // null name: the program; adds no count
Module this_module();
void* find(Module, const char* entry);         // entries of that module only; 127
void* find(Module, uint16_t number);           // the exported symbol ordinal_<number>
int file_of(Module, char* out, int capacity);  // the length; 0: it does not fit

}  // namespace platform
