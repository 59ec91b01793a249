#pragma once

#include <atomic>
#include <cstdint>
#include <span>
#include <string>

#include "platform/ref.h"

namespace platform {

enum class Audience { kOwner, kEveryone };

/// A name that other processes may meet. Empty: none. "Global\x" is common to all accounts.
struct Name {
  std::string text;
  Audience audience = Audience::kOwner;
};

class Signal;  // the state behind a waitable object, known inside the layer only

struct Waitable : Counted {
  explicit Waitable(Ref<Signal> state);
  ~Waitable() override;

  const Ref<Signal> signal;
  std::atomic<bool> closed = false;
};
struct Event : Waitable {
  using Waitable::Waitable;
};
struct Mutex : Waitable {
  using Waitable::Waitable;
};
struct Semaphore : Waitable {
  using Waitable::Waitable;
};

/// Creating a name that exists joins it and ignores the initial values; joined() tells.
Ref<Event> event(bool manual, bool signalled, const Name& = {});
Ref<Mutex> mutex(bool owned, const Name& = {});
Ref<Semaphore> semaphore(uint32_t count, uint32_t maximum, const Name& = {});
Ref<Event> open_event(const Name&);  // these three: null with error 2 when nobody holds the name
Ref<Mutex> open_mutex(const Name&);
Ref<Semaphore> open_semaphore(const Name&);
bool joined(const Waitable&);

constexpr uint32_t kForever = 0xFFFFFFFF;
constexpr uint32_t kWaitAbandoned = 0x80;
constexpr uint32_t kWaitTimeout = 258;
constexpr uint32_t kWaitFailed = 0xFFFFFFFF;

/// Answers i for the first signalled object, 0x80 + i for a mutex whose owner died (the caller owns it now),
/// 258 on time-out, all ones on failure. No objects: a sleep. Up to 60 objects.
/// The references must stay as they are during the wait: pass copies, never members that others may change.
/// A wait is a safe point. Asked to end, the thread finds its waits failing with 20000 + ECANCELED until it
/// has heard of it from check(); in the clean-up that follows they work again.
uint32_t wait(std::span<const Ref<Waitable>> objects, uint32_t ms);
uint32_t wait(const Ref<Waitable>& object, uint32_t ms);

bool set(Event&);
bool reset(Event&);
bool pulse(Event&);    // frees the waiters of this moment (one, for an automatic event) and nobody later
bool release(Mutex&);  // 288: the caller is not the owner
bool release(Semaphore&, uint32_t count, uint32_t* previous = nullptr);  // 298: above the maximum

/// Ends every wait on the object, with all ones and error 6.
void close(Waitable&);

struct State {
  uint32_t first = 0;   // event: 0 manual, 1 automatic; semaphore: count; mutex: 1 free, 0 owned
  uint32_t second = 0;  // event: 1 signalled; semaphore: maximum
};
State state(const Waitable&);

}  // namespace platform
