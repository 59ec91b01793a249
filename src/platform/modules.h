#pragma once

#include <cstdint>

namespace platform {

/// The loader's own handle. Any value may arrive in one: a stale or invented handle is a failure, no crash.
using Module = void*;

Module load(const char* name);  // 126 missing, 193 no 32-bit module, 1114 refused to start
bool unload(Module);
Module loaded(const char* name);        // null name: the program; adds no count
void* find(Module, const char* entry);  // entries of that module only; 127
void* find(Module, uint16_t number);    // the exported symbol ordinal_<number>
Module this_module();
int file_of(Module, char* out, int capacity);
bool would_load(const char* name);

}  // namespace platform
