#pragma once

// Inside the layer only: what it keeps for each thread.

#include <atomic>
#include <cstdint>
#include <vector>

#include "platform/messages.h"
#include "platform/threads.h"
#include "platform/threads/signal.h"

namespace platform {

/// The messages of one thread; others find it by the thread's number.
struct MessageQueue {
  explicit MessageQueue(uint32_t thread);
  ~MessageQueue() { close(); }
  void close();  // the thread has ended: no more messages

  const uint32_t thread;
  const Ref<Event> arrival;
  std::vector<Message> messages;
  MessageQueue* next = nullptr;
};

struct ThreadState final : Thread {
  ThreadState(void (*entry)(void*), void* argument);

  /// The calling thread's; made at first use. Without memory for it the thread cannot go on.
  static ThreadState& current() noexcept { return t_current ? *t_current : adopt_caller(); }

  /// Parks the thread while it is suspended. True when it shall end and has not heard of it from check() yet.
  bool interrupted();

  // Requests of other threads, watched by all waits of this one.
  static constexpr uint32_t kEndAsked = 0x80000000, kEndHeard = 0x40000000;
  static constexpr uint32_t kSuspended = 0x3FFFFFFF;  // how often
  std::atomic<uint32_t> requests = 0;

  const uint32_t id;
  const uint64_t identity;           // among the threads of all processes
  std::vector<Ref<Signal>> mutexes;  // those that it may own
  MessageQueue queue{id};

  struct Slot {
    uint32_t generation = 0xFFFFFFFF;  // no slot ever has this one
    void* value = nullptr;
  };
  std::vector<Slot> slots;

  void (*const entry)(void*);  // null: not a thread of start()
  void* const argument;
  uintptr_t stack_floor = 0;  // the reserve lies below
  bool greeted = false;       // got the attach call

  // Asked for at every safe point and allocation: found without a call.
  [[gnu::tls_model("initial-exec")]] static thread_local constinit ThreadState* t_current;

 private:
  [[gnu::cold]] static ThreadState& adopt_caller() noexcept;
};

/// Of the calling thread, which guarded() has given it.
void release_fault_stack();

}  // namespace platform
