/*
 * Hands out numbered slots in which each thread keeps a pointer of its own. One atomic generation
 * per slot, shared by all threads, tells whether it is taken; the values lie in the calling
 * thread's own vector and need no lock. Freeing a slot raises its generation, which makes the
 * values that threads left there stale at once.
 */
#include <array>
#include <new>

#include "platform/errors.h"
#include "platform/threads/thread_state.h"

namespace platform {

namespace {

constexpr uint32_t kSlots = 1088;

// Odd while a slot is taken. A thread's value counts only with the generation that it was set in.
std::array<std::atomic<uint32_t>, kSlots> g_generations;

/// 0: not a taken slot.
uint32_t generation(uint32_t slot) {
  const uint32_t found = slot < kSlots ? g_generations[slot].load() : 0;
  return found & 1 ? found : 0;
}

}  // namespace

uint32_t slot_allocate() {
  for (uint32_t i = 0; i < kSlots; ++i) {
    uint32_t free = g_generations[i].load();
    // Taking turns an even generation odd, say 4 into 5; who loses the exchange tries the next
    // slot.
    if (!(free & 1) && g_generations[i].compare_exchange_strong(free, free + 1)) return i;
  }
  set_last_error(kNoMemory);
  return kNoSlot;
}

void* slot(uint32_t slot) {
  const std::vector<ThreadState::Slot>& slots = ThreadState::current().slots;
  if (slot < slots.size() && slots[slot].generation == g_generations[slot].load()) return slots[slot].value;
  // A taken slot that this thread has not set yet gives null without an error.
  if (generation(slot) == 0) set_last_error(kBadArgument);
  return nullptr;
}

bool slot_set(uint32_t slot, void* value) try {
  const uint32_t now = generation(slot);
  if (now == 0) return fail(kBadArgument);
  std::vector<ThreadState::Slot>& slots = ThreadState::current().slots;
  if (slot >= slots.size()) slots.resize(slot + 1);
  slots[slot] = {now, value};
  return true;
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

bool slot_free(uint32_t slot) {
  uint32_t now = generation(slot);
  return (now != 0 && g_generations[slot].compare_exchange_strong(now, now + 1)) || fail(kBadArgument);
}

}  // namespace platform
