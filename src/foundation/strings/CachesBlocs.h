#pragma once

#include <cstdint>

#include "foundation/strings/Allocateur.h"

/// The slot in which each thread finds its CXCacheBloc; component modules are told its number.
extern uint32_t gnSlotCachesBlocs;

/// At library start; gives the calling thread its cache. False: strings then do without free blocks.
bool bInitCachesBlocs();
/// At library end, when no other thread of the engine runs any more.
void TermCachesBlocs();

/// When a thread starts: an empty cache, which the caller puts into the slot. Null when memory is short.
CXCacheBloc* pCreeCacheThread();
/// When a thread ends, after its slot was cleared. Null and strangers are ignored.
void DetruitCacheThread(CXCacheBloc* pclCache);

/// Gives the free blocks back to the heap: at once those of the calling thread, and each other running thread
/// those of its own when it next makes or drops a short string.
void VideCachesBlocs();

/// Tells a component module where the strings of its threads come from: the slot, gbMultithread, and the
/// given allocator, or the engine's own when it is to be shared. Modules without "GeneralParam" need none of
/// it.
void __EnvoieGeneralParam(void* hModule, CXAllocateurChaine* pclAllocateur, bool bPartage);
