/*
 * Builds events, semaphores and mutexes on one 64-bit atomic state: the upper half holds the
 * value, the lower counts the changes that may free a waiter. Updates go through change(), after
 * which tell() wakes those who sleep on the count. take() compares the moment() at which a wait
 * began with the present state, so a signal that came and went is not lost. The record lies in the
 * object itself, or for a named signal in a mapped NamedFile that processes share.
 */
#include "platform/threads/signal.h"

#include <sys/mman.h>

#include <algorithm>
#include <bit>

#include "platform/errors.h"
#include "platform/races.h"
#include "platform/threads/thread_state.h"

namespace platform {

namespace {

uint32_t value_of(uint64_t state) {
  return static_cast<uint32_t>(state >> 32);
}
uint32_t count_of(uint64_t state) {
  return static_cast<uint32_t>(state);
}
uint64_t state_of(uint32_t value, uint32_t count) {
  return uint64_t{value} << 32 | count;
}

// Values of a mutex; any other names the owner's process.
constexpr uint32_t kFree = 0, kAbandoned = 1;

// The value of an event is the bit kSignalled and, below it:
// - manual: how often it was set or pulsed. A wait that started with another count is free.
// - automatic: tickets. Bit k frees one wait that started before the last change but k: that change signalled
//   the event, and the next one came before a waiter could see it.
constexpr uint32_t kSignalled = Signal::kSignalled;

// Turns a signal that nobody took into ticket bit 0: 0x80000000 becomes 1.
uint32_t with_ticket(uint32_t value) {
  return (value & ~kSignalled) | value >> 31;
}

// The half that counts the changes.
const std::atomic<uint32_t>& count_word(const SignalRecord& record) {
  // A futex is 32 bits wide and cannot watch the whole state. On a little-endian machine the count
  // lies at the lower address.
  return reinterpret_cast<const std::atomic<uint32_t>&>(record.state);
}

char letter(SignalKind kind) {
  return kind == SignalKind::kMutex ? 'm' : kind == SignalKind::kSemaphore ? 's' : 'e';
}

}  // namespace

Ref<Signal> Signal::create(const Name& name, SignalKind kind, uint32_t value, uint32_t maximum,
                           uint64_t owner) {
  if (name.text.empty()) return Ref(new Signal(kind, value, maximum, owner));
  const SignalRecord record(kind, value, maximum, owner);
  // When the name has a holder already, this content goes unused: value, maximum and owner come
  // from the existing record.
  const NamedFile::Content content{&record, sizeof record, sizeof record};
  return on_file(NamedFile::open(letter(kind), name, &content), kind);
}

Ref<Signal> Signal::open(const Name& name, SignalKind kind) {
  return on_file(NamedFile::open(letter(kind), name, nullptr), kind);
}

Ref<Signal> Signal::on_file(std::unique_ptr<NamedFile> file, SignalKind kind) {
  if (!file) return nullptr;
  auto* record = static_cast<SignalRecord*>(file->map(sizeof(SignalRecord)));
  if (!record) return nullptr;
  // Letters are compared, not kinds: both kinds of event share one, and the record's kind decides
  // how the event behaves.
  if (letter(record->kind) != letter(kind)) {
    munmap(record, sizeof *record);
    set_last_error(kBadObject);
    return nullptr;
  }
  return Ref(new Signal(std::move(file), record));
}

Signal::~Signal() {
  if (m_record != &m_own) munmap(m_record, sizeof *m_record);
}

// Replaces the value by what `change` makes of it; false when it refuses. Counted changes are to be told.
template <class Change>
bool Signal::change(uint32_t counted, Change&& change) {
  uint64_t state = m_record->state.load();
  uint32_t value;
  // `change` may run several times, each on a fresh value, so its side effects must bear
  // repeating. The count wraps within 32 bits and cannot spill into the value.
  do {
    value = value_of(state);
    if (!change(value, count_of(state))) return false;
  } while (!m_record->state.compare_exchange_weak(state, state_of(value, count_of(state) + counted)));
  return true;
}

void Signal::tell() {
  // Must follow the change: a thread about to sleep on the old count is then turned back by the
  // futex itself.
  if (m_record->sleepers.load() != 0) wake(count_word(*m_record), m_file != nullptr);
}

void Signal::stir() {
  change(1, [this](uint32_t& value, uint32_t) {
    // Wakes sleepers without a signal. Tickets still move up one bit, because their position is
    // measured in counted changes.
    if (m_record->kind == SignalKind::kAutomaticEvent)
      value = (value & kSignalled) | (value << 1 & ~kSignalled);
    return true;
  });
  tell();
}

void Signal::set() {
  published(this);
  const bool automatic = m_record->kind == SignalKind::kAutomaticEvent;
  const bool changed = change(1, [automatic](uint32_t& value, uint32_t) {
    // A manual event that is already set lets every wait through, so there is nobody to wake.
    if (!automatic && value & kSignalled) return false;
    // Two sets in a row turn 0 into 0x80000000 and then 0x80000002: the signal and ticket bit 1,
    // so two waits that began before the first set both get through.
    value = kSignalled | (automatic ? with_ticket(value) << 1 : value + 1);
    return true;
  });
  if (changed) tell();
}

void Signal::reset() {
  const bool automatic = m_record->kind == SignalKind::kAutomaticEvent;
  change(0, [automatic](uint32_t& value, uint32_t) {
    // Not counted, since it frees nobody. The ticket, or the count that a manual event keeps,
    // still frees a wait that began before the set.
    value = automatic ? with_ticket(value) : value & ~kSignalled;
    return true;
  });
}

void Signal::pulse() {
  const bool automatic = m_record->kind == SignalKind::kAutomaticEvent;
  change(1, [automatic](uint32_t& value, uint32_t) {
    // From 0 an automatic event gets value 1: a wait that began before the pulse finds ticket bit
    // 0, a later one has missed no change and finds nothing.
    value = (automatic ? with_ticket(value) << 1 | 1 : value + 1) & ~kSignalled;
    return true;
  });
  tell();
}

bool Signal::release_semaphore(uint32_t count, uint32_t* previous) {
  published(this);
  const bool fits = change(1, [&](uint32_t& value, uint32_t) {
    // Subtracting avoids an overflow of value + count. With maximum 5 and value 4, a count of 2
    // exceeds 1 and is refused.
    if (count > m_record->maximum - value) return false;
    if (previous) *previous = value;
    value += count;
    return true;
  });
  if (!fits) return fail(kTooManyPosts);
  tell();
  return true;
}

bool Signal::release_mutex(ThreadState& self) {
  if (m_record->owner.load() != self.identity) return fail(kNotOwner);
  if (--m_record->depth != 0) return true;
  hand_on(kFree);
  // The list may hold the last reference, so nothing of this object may be used afterwards.
  std::erase_if(self.mutexes, [this](const Ref<Signal>& held) { return held.get() == this; });
  return true;
}

void Signal::abandon(ThreadState& self) {
  // The depth does not matter here: the next taker sets it to 1 and learns of the loss through
  // kAbandoned.
  if (m_record->owner.load() == self.identity) hand_on(kAbandoned);
}

void Signal::note_for(ThreadState& self) {
  // Two Signal objects can map the same record, and a release through one leaves the entry of the
  // other behind. Such entries go here.
  std::erase_if(self.mutexes, [&self](const Ref<Signal>& held) {
    return held->m_retired || held->m_record->owner.load() != self.identity;
  });
  self.mutexes.emplace_back(this);
}

void Signal::hand_on(uint32_t left) {
  // Cleared before the value: once that is free, another thread may enter its identity, which a
  // later 0 would wipe out.
  m_record->owner = 0;
  change(1, [left](uint32_t& value, uint32_t) {
    value = left;
    return true;
  });
  tell();
}

uint32_t Signal::moment() const {
  const uint64_t state = m_record->state.load();
  return m_record->kind == SignalKind::kAutomaticEvent ? count_of(state) : value_of(state) & ~kSignalled;
}

Signal::Taken Signal::take(ThreadState& self, uint32_t moment) {
  bool taken = false;
  switch (m_record->kind) {
    case SignalKind::kManualEvent: {
      const uint32_t value = value_of(m_record->state.load());
      taken = value & kSignalled || value != moment;
      break;
    }
    case SignalKind::kAutomaticEvent:
      taken = change(0, [moment](uint32_t& value, uint32_t count) {
        // Capped at the 31 ticket bits, which also keeps the shift below defined. A wait that
        // missed 2 changes may use the bits of (1 << 2) - 1 = 3; one that missed none needs the
        // signal itself.
        const uint32_t missed = std::min(count - moment, 31u);
        const uint32_t tickets = value & ((1u << missed) - 1);
        if (tickets == 0 && !(value & kSignalled)) return false;
        value &= ~(tickets == 0 ? kSignalled : std::bit_floor(tickets));  // the oldest: fewest can take it
        return true;
      });
      break;
    case SignalKind::kSemaphore:
      // Refuses at 0, so the value cannot wrap.
      taken = change(0, [](uint32_t& value, uint32_t) { return value != 0 && value-- != 0; });
      break;
    case SignalKind::kMutex:
      return take_mutex(self);
  }
  if (taken) received(this);
  return taken ? Taken::kYes : Taken::kNo;
}

Signal::Taken Signal::take_mutex(ThreadState& self) {
  if (m_record->owner.load() == self.identity) {
    ++m_record->depth;
    return Taken::kYes;
  }
  note_for(self);  // before taking it: there may be no memory
  uint32_t former = kFree;
  const bool taken = change(0, [&](uint32_t& value, uint32_t) {
    if (owner_lives(value)) return false;
    former = std::exchange(value, process_token());
    return true;
  });
  if (!taken) {
    // note_for() put this mutex last, so the right entry goes.
    self.mutexes.pop_back();
    return Taken::kNo;
  }
  m_record->owner = self.identity;
  m_record->depth = 1;
  // Any other former value is kAbandoned or the token of a process that no longer holds the name;
  // either way the last owner never released the mutex.
  return former == kFree ? Taken::kYes : Taken::kAbandoned;
}

bool Signal::owner_lives(uint32_t value) const {
  if (value == kFree || value == kAbandoned) return false;
  // m_file is null without a name; it is asked just for tokens of other processes.
  return value == process_token() || m_file->held_by(value);
}

bool Signal::owned_elsewhere() const {
  if (!m_file || m_record->kind != SignalKind::kMutex) return false;
  const uint32_t value = value_of(m_record->state.load());
  // Compares tokens alone, so a killed process still counts as owner here, unlike in
  // owner_lives().
  return value != kFree && value != kAbandoned && value != process_token();
}

void Signal::retire() {
  // leave() refuses while another process holds the name; the mutex then stays in its owner's
  // list.
  if (m_record->kind == SignalKind::kMutex && value_of(m_record->state.load()) == process_token())
    m_retired = !m_file || m_file->leave();
}

futex_waitv Signal::watched() const {
  const std::atomic<uint32_t>& word = count_word(*m_record);
  // The count must be read before the last try to take: a change in between then keeps the futex
  // from sleeping.
  return platform::watched(word, word.load(), m_file != nullptr);
}

State Signal::state() const {
  const uint32_t value = value_of(m_record->state.load());
  switch (m_record->kind) {
    case SignalKind::kManualEvent:
      return {0, value >> 31};
    case SignalKind::kAutomaticEvent:
      return {1, value >> 31};
    case SignalKind::kSemaphore:
      return {value, m_record->maximum};
    case SignalKind::kMutex:
      // A mutex whose process died reads 1, as free, although its value still names that process.
      return {owner_lives(value) ? 0u : 1u, 0};
  }
  return {};
}

}  // namespace platform
