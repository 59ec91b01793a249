/*
 * Passes messages between threads through queues in one linked list. post() finds a queue by its
 * thread number, appends a copy and sets the queue's event; take() searches the caller's own
 * queue. g_lock guards both the list and the messages in it.
 */
#include "platform/messages.h"

#include <algorithm>
#include <mutex>
#include <new>

#include "platform/errors.h"
#include "platform/threads/thread_state.h"

namespace platform {

namespace {

constinit std::mutex g_lock;  // of all queues
constinit MessageQueue* g_queues = nullptr;

}  // namespace

MessageQueue::MessageQueue(uint32_t thread) : thread(thread), arrival(event(false, false)) {
  if (!arrival) throw std::bad_alloc();
  const std::lock_guard lock(g_lock);
  next = g_queues;
  g_queues = this;
}

// Has to run before the queue's memory goes, or the list keeps a dangling pointer.
void MessageQueue::close() {
  const std::lock_guard lock(g_lock);
  for (MessageQueue** link = &g_queues; *link; link = &(*link)->next) {
    if (*link != this) continue;
    *link = next;
    break;
  }
  messages.clear();
}

bool post(uint32_t thread, const Message& message) try {
  Ref<Event> arrival;
  {
    const std::lock_guard lock(g_lock);
    MessageQueue* queue = g_queues;
    while (queue && queue->thread != thread) queue = queue->next;
    if (!queue) return fail(kBadArgument);
    queue->messages.push_back(message);
    // This reference keeps the event alive should the queue go once the lock is free. Set outside
    // the lock, it wakes a thread that can enter take() at once.
    arrival = queue->arrival;
  }
  set(*arrival);
  return true;
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

bool take(uint32_t first, uint32_t last, Message& message, bool remove) {
  std::vector<Message>& messages = ThreadState::current().queue.messages;
  const std::lock_guard lock(g_lock);
  // Both limits are included, and 0, 0 accepts every number. The oldest match wins.
  const auto found = std::find_if(messages.begin(), messages.end(), [&](const Message& candidate) {
    return (first == 0 && last == 0) || (candidate.number >= first && candidate.number <= last);
  });
  if (found == messages.end()) return false;
  message = *found;
  if (remove) messages.erase(found);
  return true;
}

Ref<Event> arrival() {
  return ThreadState::current().queue.arrival;
}

uint32_t registered(const char* name) {
  // FNV-1a folded to 14 bits: a name gives the same number from 0xC000 to 0xFFFF in every process,
  // but two names can share one.
  uint32_t hash = 2166136261;
  for (; *name; ++name) hash = (hash ^ static_cast<uint8_t>(*name)) * 16777619;
  return 0xC000 | ((hash >> 14 ^ hash) & 0x3FFF);
}

}  // namespace platform
