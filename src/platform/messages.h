#pragma once

#include <cstdint>

#include "platform/waits.h"

namespace platform {

/// What one thread tells another. Window 0: the thread itself.
struct Message {
  uint32_t window = 0;
  uint32_t number = 0;
  uint32_t a = 0, b = 0;
};

/// Every thread has a queue from its start to its end. 87: no such thread.
bool post(uint32_t thread, const Message&);
/// The calling thread's first message with a number of that range; 0, 0: the first of all. False: none.
bool take(uint32_t first, uint32_t last, Message&, bool remove = true);
/// Signalled when a message comes to the calling thread; resets itself. Whoever waits looks at the queue
/// afterwards.
Ref<Event> arrival();

/// The same number for a name in every process, never 0.
uint32_t registered(const char* name);

}  // namespace platform
