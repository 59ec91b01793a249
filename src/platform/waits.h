#pragma once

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

struct Waitable : Counted {};
struct Event : Waitable {};
struct Mutex : Waitable {};
struct Semaphore : Waitable {};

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
uint32_t wait(std::span<const Ref<Waitable>> objects, uint32_t ms);
uint32_t wait(const Ref<Waitable>& object, uint32_t ms);

bool set(Event&);
bool reset(Event&);
bool pulse(Event&);
bool release(Mutex&);
bool release(Semaphore&, uint32_t count, uint32_t* previous = nullptr);

/// Ends every wait on the object, with all ones and error 6.
void close(Waitable&);

struct State {
  uint32_t first = 0;   // event: 0 manual, 1 automatic; semaphore: count; mutex: 1 free, 0 owned
  uint32_t second = 0;  // event: 1 signalled; semaphore: maximum
};
State state(const Waitable&);

}  // namespace platform
