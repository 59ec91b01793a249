#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/waits.h"

namespace platform {

struct Thread : Waitable {};

/// A refused start answers null and leaves an error number. The stack wish is a minimum.
Ref<Thread> start(void (*entry)(void*), void* argument, size_t stack = 0, bool suspended = false);
Ref<Thread> current_thread();
uint32_t thread_id();  // never 0, never used twice in a process
uint32_t thread_id(const Thread&);

/// First line of every exported entry: makes the calling thread known to the layer.
void enter();
/// The calls that every thread gets when the engine first sees it and when it ends. The main thread gets no
/// detach: library end detaches its caller itself.
void on_threads(void (*attach)(), void (*detach)());
void detach_current();

enum class Order { kGoOn, kEnd, kStackExhausted };

/// The safe point: parks the thread while it is suspended, then tells it what to do.
Order check();
size_t stack_left();

bool suspend(Thread&);  // takes effect at the thread's next safe point
bool resume(Thread&);
bool end(Thread&);                  // check() answers kEnd there
bool priority(Thread&, int level);  // recorded, without effect

constexpr uint32_t kNoSlot = 0xFFFFFFFF;
uint32_t slot_allocate();
void* slot(uint32_t);
bool slot_set(uint32_t, void*);
bool slot_free(uint32_t);

void sleep(uint32_t ms);
void yield();

struct Processors {
  uint32_t process = 0, system = 0;  // masks
};
Processors processors();
bool use_processors(uint32_t mask);

}  // namespace platform
