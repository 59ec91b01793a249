/*
 * Makes events, mutexes and semaphores on top of Signal and lets a thread wait for several of them
 * at once. A wait notes the moment of each object, then looks at them in order and takes the first
 * that is free. If none is, it sleeps on the futex words of all objects and on the thread's own
 * request word, and looks again when woken. Signals, closing, suspension and requests to end thus
 * all pass through one loop.
 */
#include "platform/waits.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <chrono>
#include <climits>
#include <new>
#include <optional>

#include "platform/errors.h"
#include "platform/threads/thread_state.h"

namespace platform {

namespace {

using std::chrono::milliseconds;
using std::chrono::steady_clock;

constexpr size_t kMostObjects = 60;
constexpr milliseconds kDeathWatch{50};  // how often a wait looks after owners in other processes

template <class T, class Make>
Ref<T> made(Make&& make) {
  try {
    Ref<Signal> signal = make();
    // A null from make passes through with the error number that was set there. If the new object
    // finds no memory, the reference drops the signal again.
    return signal ? Ref<T>(new T(std::move(signal))) : nullptr;
  } catch (const std::bad_alloc&) {
    set_last_error(kNoMemory);
    return nullptr;
  }
}

uint32_t failed(uint32_t error) {
  set_last_error(error);
  return kWaitFailed;
}

/// Counts a wait among the sleepers of its objects, so that changes wake it.
class Sleeper {
 public:
  explicit Sleeper(std::span<const Ref<Waitable>> objects) : m_objects(objects) { add(1); }
  ~Sleeper() { add(-1); }
  Sleeper(const Sleeper&) = delete;
  Sleeper& operator=(const Sleeper&) = delete;

 private:
  void add(int32_t count) {
    for (const Ref<Waitable>& object : m_objects) object->signal->add_sleepers(count);
  }
  // Refers to the caller's references without copying them: they must name the same objects at the
  // end, or the counts would be lowered on others than were raised.
  const std::span<const Ref<Waitable>> m_objects;
};

/// One look at all objects, in order; kWaitTimeout: none is signalled. Takes note of what a sleep has to
/// watch.
uint32_t look(std::span<const Ref<Waitable>> objects, ThreadState& self, const uint32_t* moments,
              futex_waitv* watched) {
  for (size_t i = 0; i < objects.size(); ++i) {
    // Noted before take(), so that a change after a failed take no longer matches the noted word
    // and the sleep does not miss it.
    watched[i] = objects[i]->signal->watched();
    if (objects[i]->closed) return failed(kBadObject);
    const Signal::Taken taken = objects[i]->signal->take(self, moments[i]);
    // For the third object the answer is 2, or 0x82 when its former owner died.
    if (taken != Signal::Taken::kNo) return i + (taken == Signal::Taken::kAbandoned ? kWaitAbandoned : 0);
  }
  return kWaitTimeout;
}

}  // namespace

Waitable::Waitable(Ref<Signal> state) : signal(std::move(state)) {}

Waitable::~Waitable() {
  // A thread's list of mutexes may still hold the signal, so the name is given up here and not
  // left to the signal's own end.
  signal->retire();
}

Ref<Event> event(bool manual, bool signalled, const Name& name) {
  return made<Event>([&] {
    return Signal::create(name, manual ? SignalKind::kManualEvent : SignalKind::kAutomaticEvent,
                          signalled ? Signal::kSignalled : 0);
  });
}

Ref<Mutex> mutex(bool owned, const Name& name) {
  return made<Mutex>([&] {
    if (!owned) return Signal::create(name, SignalKind::kMutex, 0);
    ThreadState& self = ThreadState::current();
    Ref<Signal> signal = Signal::create(name, SignalKind::kMutex, process_token(), 0, self.identity);
    // Whoever joined an existing mutex does not own it, whatever was asked for, so only a newly
    // made one is noted for the thread.
    if (signal && !signal->joined()) signal->note_for(self);
    return signal;
  });
}

Ref<Semaphore> semaphore(uint32_t count, uint32_t maximum, const Name& name) {
  if (maximum == 0 || maximum > INT_MAX || count > maximum) {
    set_last_error(kBadArgument);
    return nullptr;
  }
  return made<Semaphore>([&] { return Signal::create(name, SignalKind::kSemaphore, count, maximum); });
}

Ref<Event> open_event(const Name& name) {
  return made<Event>([&] { return Signal::open(name, SignalKind::kManualEvent); });
}

Ref<Mutex> open_mutex(const Name& name) {
  return made<Mutex>([&] { return Signal::open(name, SignalKind::kMutex); });
}

Ref<Semaphore> open_semaphore(const Name& name) {
  return made<Semaphore>([&] { return Signal::open(name, SignalKind::kSemaphore); });
}

bool joined(const Waitable& object) {
  return object.signal->joined();
}

uint32_t wait(std::span<const Ref<Waitable>> objects, uint32_t ms) try {
  if (objects.size() > kMostObjects) return failed(kBadArgument);
  std::array<uint32_t, kMostObjects> moments;
  for (size_t i = 0; i < objects.size(); ++i) {
    if (!objects[i]) return failed(kBadObject);
    // Taken once, ahead of the first look, and kept for the whole wait: this is how an event that
    // changes between two looks still counts for it.
    moments[i] = objects[i]->signal->moment();
  }
  ThreadState& self = ThreadState::current();
  std::array<futex_waitv, kMostObjects + 1> words;
  std::optional<Sleeper> sleeper;
  SteadyTime end = SteadyTime::max();
  for (;;) {
    // The word is read before interrupted() judges it, so a request that arrives later ends the
    // sleep below.
    words[objects.size()] = watched(self.requests, self.requests.load(), false);
    if (self.interrupted()) return failed(kErrnoBase + ECANCELED);
    const uint32_t answer = look(objects, self, moments.data(), words.data());
    // With 0 ms there is a single look, and the wait is never counted among the sleepers.
    if (answer != kWaitTimeout || ms == 0) return answer;
    const SteadyTime now = steady_clock::now();
    if (!sleeper) {
      // The end is fixed once, after the first look in vain; being woken early does not extend the
      // wait.
      if (ms != kForever) end = now + milliseconds(ms);
      sleeper.emplace(objects);  // a change before this woke nobody, hence another look
      continue;
    }
    // Tested after the look, so an object that became free at the last moment is still taken.
    if (now >= end) return kWaitTimeout;
    const bool death_watch = std::any_of(objects.begin(), objects.end(), [](const Ref<Waitable>& object) {
      return object->signal->owned_elsewhere();
    });
    // A killed owner changes no word, so the sleep is cut into pieces of 50 ms. With 1000 ms left
    // it lasts 50, with 20 left it lasts 20.
    sleep_on({words.data(), objects.size() + 1}, death_watch ? std::min(end, now + kDeathWatch) : end);
  }
} catch (const std::bad_alloc&) {
  return failed(kNoMemory);
}

uint32_t wait(const Ref<Waitable>& object, uint32_t ms) {
  return wait(std::span(&object, 1), ms);
}

bool set(Event& event) {
  event.signal->set();
  return true;
}

bool reset(Event& event) {
  event.signal->reset();
  return true;
}

bool pulse(Event& event) {
  event.signal->pulse();
  return true;
}

bool release(Mutex& mutex) {
  return mutex.signal->release_mutex(ThreadState::current());
}

bool release(Semaphore& semaphore, uint32_t count, uint32_t* previous) {
  return count == 0 ? fail(kBadArgument) : semaphore.signal->release_semaphore(count, previous);
}

void close(Waitable& object) {
  // The flag goes first. The other way round, a woken wait could find the object still open and go
  // back to sleep for good.
  object.closed = true;
  object.signal->stir();
}

State state(const Waitable& object) {
  return object.signal->state();
}

}  // namespace platform
