/*
 * Starts, adopts, suspends and ends threads, with a ThreadState for each. A started thread comes
 * through run(), a foreign one is adopted when it first asks for its state; both register with a
 * pthread key, whose destructor calls leave() as the thread ends. Other threads steer a thread by
 * changing its request word and waking it, and the thread obeys when it reaches check() or a wait.
 * The attach and detach callbacks run on the thread that they concern.
 */
#include "platform/threads.h"

#include <pthread.h>
#include <sched.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <new>

#include "platform/errors.h"
#include "platform/races.h"
#include "platform/threads/thread_state.h"

namespace platform {

namespace {

// Added to every stack that start() makes, and kept below the stack floor: code that hears of
// exhaustion from check() still has room to clean up.
constexpr size_t kStackReserve = 256 * 1024;
constexpr size_t kSmallestStack = 1024 * 1024;
constexpr size_t kLargestStack = 256 * 1024 * 1024;  // an unlimited one would take all memory before it ended

std::atomic<void (*)()> g_attach = nullptr, g_detach = nullptr;

void leave(ThreadState& thread);

/// Hears of every thread that ends.
class ThreadEnds {
 public:
  static ThreadEnds& get() {
    static ThreadEnds ends;
    return ends;
  }
  void expect(ThreadState* thread) { pthread_setspecific(m_key, thread); }

 private:
  ThreadEnds() { pthread_key_create(&m_key, ended); }
  ~ThreadEnds() {
    if (m_last) pthread_join(m_last, nullptr);
    ThreadState* const unloading = ThreadState::t_current;
    // Deleting the key runs no destructors, so the state of an unloading thread that was not
    // greeted is given up here.
    if (unloading && !unloading->greeted) leave(*unloading);
    pthread_key_delete(m_key);
  }

  // Each thread of ours joins the one that ended before it, the library's end joins the last: then no thread
  // is left in code that is about to go.
  static void ended(void* data) {
    auto& thread = *static_cast<ThreadState*>(data);
    // Read and exchanged before leave(), which may drop the last reference to the state. When A
    // ends and then B, A finds 0 and B finds A, joins it, and is itself joined by the next one or
    // by the library's end.
    const pthread_t former = thread.entry ? get().m_last.exchange(pthread_self()) : 0;
    leave(thread);
    if (former) pthread_join(former, nullptr);
  }

  pthread_key_t m_key;
  std::atomic<pthread_t> m_last = 0;
};

uintptr_t find_stack_floor() {
  pthread_attr_t attributes;
  // With a floor of 0, check() never finds the stack exhausted.
  if (pthread_getattr_np(pthread_self(), &attributes) != 0) return 0;
  void* lowest = nullptr;
  size_t size = 0;
  pthread_attr_getstack(&attributes, &lowest, &size);
  pthread_attr_destroy(&attributes);
  // Only the top 256 MiB and the reserve count of a larger stack. With 8 MiB the floor lies 256
  // KiB above the lowest address; with 512 KiB it is a quarter, 128 KiB.
  const size_t used = std::min(size, kLargestStack + kStackReserve);
  return reinterpret_cast<uintptr_t>(lowest) + (size - used) + std::min(kStackReserve, used / 4);
}

/// A library stays loaded while a thread lives that used such an object: no code vanishes under a thread.
void hold_library() {
  // The destructor is empty but needed: without one, the thread_local object would not be
  // registered for the thread's exit, and it is this registration that holds the library.
  struct Anchor {
    ~Anchor() {}
  };
  thread_local const Anchor anchor;
}

void adopt(ThreadState& thread) {
  // The first one loads the library, and may unload it.
  static std::atomic<bool> loaded = false;
  if (loaded.exchange(true)) hold_library();

  thread.stack_floor = find_stack_floor();
  // This reference belongs to t_current; leave() gives it back.
  thread.retain();
  ThreadState::t_current = &thread;
  ThreadEnds::get().expect(&thread);
}

// The order matters. The detach callback runs first, while the thread still has its slots and
// mutexes. The signal is set late, so that whoever waited for the end finds the mutexes handed on
// and the queue closed. The release comes last, since it may delete the state.
void leave(ThreadState& thread) {
  if (thread.greeted) {
    if (const auto detach = g_detach.load()) detach();
  }
  for (const Ref<Signal>& mutex : thread.mutexes) mutex->abandon(thread);
  thread.mutexes.clear();
  thread.slots.clear();
  thread.queue.close();
  release_fault_stack();
  ThreadState::t_current = nullptr;
  ThreadEnds::get().expect(nullptr);
  thread.signal->set();
  thread.release();
}

void* run(void* data) {
  auto& thread = *static_cast<ThreadState*>(data);
  adopt(thread);
  thread.release();  // start() counted for us
  // A thread that was started suspended parks here, before the attach callback and its entry. The
  // answer is not needed: a request to end stays in the word for check() to report.
  thread.interrupted();
  enter();
  thread.entry(thread.argument);
  return nullptr;
}

uint32_t next_id() {
  static std::atomic<uint32_t> last = 0;
  return ++last;
}

ThreadState& state_of(Thread& thread) {
  return static_cast<ThreadState&>(thread);
}

}  // namespace

// The identity has the process token in its high half and the id in its low half: token 7 and id 3
// give 0x700000003. The signal is a manual event, so it stays set for everyone who asks after the
// end.
ThreadState::ThreadState(void (*entry)(void*), void* argument)
    : Thread(Signal::create({}, SignalKind::kManualEvent, 0)),
      id(next_id()),
      identity(uint64_t{process_token()} << 32 | id),
      entry(entry),
      argument(argument) {}

constinit thread_local ThreadState* ThreadState::t_current = nullptr;

ThreadState& ThreadState::adopt_caller() noexcept {
  adopt(*new ThreadState(nullptr, nullptr));
  return *t_current;
}

bool ThreadState::interrupted() {
  for (;;) {
    const uint32_t asked = requests.load();
    // Looked at before the suspension, so a suspended thread that is asked to end does not stay
    // parked.
    if (asked & kEndAsked) return !(asked & kEndHeard);
    if (!(asked & kSuspended)) {
      received(this);
      return false;
    }
    // The sleep watches for the value just judged; a request that arrives in between changes the
    // word and keeps the thread from sleeping through it.
    futex_waitv word = watched(requests, asked, false);
    sleep_on({&word, 1}, SteadyTime::max());
  }
}

Ref<Thread> start(void (*entry)(void*), void* argument, size_t stack, bool suspended) try {
  const Ref<ThreadState> thread(new ThreadState(entry, argument));
  // Must be set before the thread exists, or run() could pass interrupted() without parking.
  thread->requests = suspended ? 1 : 0;
  pthread_attr_t attributes;
  pthread_attr_init(&attributes);
  // A size of 0 becomes 1 MiB plus the reserve of 256 KiB.
  pthread_attr_setstacksize(&attributes, std::clamp(stack, kSmallestStack, kLargestStack) + kStackReserve);
  // Counted for the new thread, as the caller may drop its reference before run() begins. A
  // refused start gives it back below.
  thread->retain();
  pthread_t handle;
  const int refusal = pthread_create(&handle, &attributes, run, thread.get());
  pthread_attr_destroy(&attributes);
  if (refusal == 0) return thread;
  thread->release();
  // pthread_create returns its error instead of setting errno, where adopt_errno() looks for it.
  errno = refusal;
  adopt_errno();
  return nullptr;
} catch (const std::bad_alloc&) {
  set_last_error(kNoMemory);
  return nullptr;
}

Ref<Thread> current_thread() {
  return Ref<Thread>(&ThreadState::current());
}

uint32_t thread_id() {
  return ThreadState::current().id;
}

uint32_t thread_id(const Thread& thread) {
  return static_cast<const ThreadState&>(thread).id;
}

void enter() {
  ThreadState& self = ThreadState::current();
  if (self.greeted) return;
  if (const auto attach = g_attach.load()) {
    // Set before the call, so that an attach callback that comes back to enter() does not start
    // itself again.
    self.greeted = true;
    attach();
  }
}

void on_threads(void (*attach)(), void (*detach)()) {
  // Detach goes first: a thread that sees the new attach callback will also find its counterpart.
  g_detach = detach;
  g_attach = attach;
}

void detach_current() {
  if (ThreadState::t_current) leave(*ThreadState::t_current);
}

Order check() {
  ThreadState& self = ThreadState::current();
  if (self.requests.load(std::memory_order_relaxed) != 0) {
    self.interrupted();
    if (self.requests.load() & ThreadState::kEndAsked) {
      // From now on interrupted() answers false and waits work again, while later calls of check()
      // still answer kEnd.
      self.requests |= ThreadState::kEndHeard;
      return Order::kEnd;
    }
  }
  return reinterpret_cast<uintptr_t>(__builtin_frame_address(0)) < self.stack_floor ? Order::kStackExhausted
                                                                                    : Order::kGoOn;
}

size_t stack_left() {
  const uintptr_t here = reinterpret_cast<uintptr_t>(__builtin_frame_address(0));
  const uintptr_t floor = ThreadState::current().stack_floor;
  return here > floor ? here - floor : 0;
}

bool suspend(Thread& thread) {
  // The signal of a thread is set once it has ended; there is nothing left to suspend.
  if (state(thread).second) return fail(kRefused);
  // This only asks: the thread may run on until its next check() or wait. Requests add up, and
  // each needs its own resume().
  ++state_of(thread).requests;
  wake(state_of(thread).requests, false);
  return true;
}

bool resume(Thread& thread) {
  published(&state_of(thread));
  std::atomic<uint32_t>& requests = state_of(thread).requests;
  uint32_t asked = requests.load();
  // Lowers the count only while it is above zero. A plain subtraction on a thread that is not
  // suspended would borrow from the end flags: 0x80000000 less 1 loses kEndAsked.
  while (asked & ThreadState::kSuspended && !requests.compare_exchange_weak(asked, asked - 1)) {
  }
  wake(requests, false);
  return true;
}

bool end(Thread& thread) {
  state_of(thread).requests |= ThreadState::kEndAsked;
  wake(state_of(thread).requests, false);
  return true;
}

bool priority(Thread&, int) {
  return true;
}

void sleep(uint32_t ms) {
  // Being a wait, the sleep is a safe point too, and a request to end cuts it short.
  wait(std::span<const Ref<Waitable>>(), ms);
}

void yield() {
  sched_yield();
}

Processors processors() {
  Processors found;
  cpu_set_t set;
  if (sched_getaffinity(0, sizeof set, &set) == 0) {
    for (int i = 0; i < 32; ++i) found.process |= CPU_ISSET(i, &set) ? 1u << i : 0;
  }
  // The lower bound also covers a failed sysconf(), which answers -1, and keeps the shift below
  // 32. Eight processors shift by 24 and give 0xFF.
  const long count = std::clamp(sysconf(_SC_NPROCESSORS_ONLN), 1L, 32L);
  found.system = 0xFFFFFFFF >> (32 - count);
  return found;
}

bool use_processors(uint32_t mask) {
  cpu_set_t set;
  CPU_ZERO(&set);
  for (int i = 0; i < 32; ++i) {
    if (mask >> i & 1) CPU_SET(i, &set);
  }
  if (sched_setaffinity(0, sizeof set, &set) == 0) return true;
  adopt_errno();
  return false;
}

}  // namespace platform
