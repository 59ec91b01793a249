#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/waits.h"

namespace platform {

/// Signalled once the thread has ended. Dropping it does not end the thread.
struct Thread : Waitable {
  using Waitable::Waitable;
};

/// A refused start answers null and leaves an error number. The stack wish is a minimum.
Ref<Thread> start(void (*entry)(void*), void* argument, size_t stack = 0, bool suspended = false);
Ref<Thread> current_thread();
uint32_t thread_id();  // never 0, never used twice in a process
uint32_t thread_id(const Thread&);

/// First line of every exported entry: makes the calling thread known to the layer.
void enter();
/// The calls that every thread gets at its first enter() after this, and when it ends; its slots can still be
/// read then. The main thread gets no detach: library end detaches its caller itself. Null: no more calls.
void on_threads(void (*attach)(), void (*detach)());
void detach_current();

enum class Order { kGoOn, kEnd, kStackExhausted };

/// The safe point: parks the thread while it is suspended, then tells it what to do. From one to the next, a
/// thread of start() has 256 KB of stack for certain.
Order check();
size_t stack_left();  // until check() answers kStackExhausted

/// These take effect at the thread's next safe point. As many resumes as suspends let it go on; an end does
/// so at once.
bool suspend(Thread&);  // 5: it has ended
bool resume(Thread&);
bool end(Thread&);                  // check() answers kEnd from then on
bool priority(Thread&, int level);  // succeeds without effect: most accounts could never raise it again

/// A slot holds one pointer for each thread: null until the thread sets it.
constexpr uint32_t kNoSlot = 0xFFFFFFFF;
uint32_t slot_allocate();
void* slot(uint32_t);
bool slot_set(uint32_t, void*);
bool slot_free(uint32_t);

void sleep(uint32_t ms);  // a safe point
void yield();

struct Processors {
  uint32_t process = 0, system = 0;  // masks
};
Processors processors();
bool use_processors(uint32_t mask);  // for the calling thread and those it starts

}  // namespace platform
