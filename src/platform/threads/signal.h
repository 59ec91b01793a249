#pragma once

// Inside the layer only: the state behind events, mutexes, semaphores and threads.

#include <atomic>
#include <cstdint>
#include <memory>

#include "platform/threads/futex.h"
#include "platform/threads/named_file.h"
#include "platform/waits.h"

namespace platform {

struct ThreadState;

enum class SignalKind : uint32_t { kAutomaticEvent, kManualEvent, kSemaphore, kMutex };

/// What every process that shares an object sees of it. Value and count of changes are one atomic word: a
/// killed process leaves nothing half done. Sleepers watch the count.
struct SignalRecord {
  SignalRecord(SignalKind kind, uint32_t value, uint32_t maximum, uint64_t owner)
      : state(uint64_t{value} << 32), owner(owner), depth(owner ? 1 : 0), kind(kind), maximum(maximum) {}

  std::atomic<uint64_t> state;         // high half: the value; low half: the count
  std::atomic<uint64_t> owner;         // mutex: process and thread; the value names the process alone
  uint32_t depth;                      // mutex: how often the owner took it
  std::atomic<uint32_t> sleepers = 0;  // 0: a change needs to wake nobody; killed processes leave it too high
  const SignalKind kind;
  const uint32_t maximum;  // semaphore
};
static_assert(std::atomic<uint64_t>::is_always_lock_free);
static_assert(sizeof(SignalRecord) == 32);

class Signal : public Counted {
 public:
  enum class Taken { kNo, kYes, kAbandoned };
  static constexpr uint32_t kSignalled = 0x80000000;  // value of an event

  /// Without a name, or joining or creating one. Null with an error number on failure.
  static Ref<Signal> create(const Name& name, SignalKind kind, uint32_t value, uint32_t maximum = 0,
                            uint64_t owner = 0);
  static Ref<Signal> open(const Name& name, SignalKind kind);

  bool joined() const { return m_file && !m_file->created(); }
  State state() const;

  void set();
  void reset();
  void pulse();
  bool release_semaphore(uint32_t count, uint32_t* previous);
  bool release_mutex(ThreadState& self);
  void note_for(ThreadState& self);  // keeps a mutex among those of its owner; forgets what it lost since
  void abandon(ThreadState& self);   // hands the mutex on when the ending thread owns it
  void stir();                       // makes all sleepers look again

  /// An event knows by the moment at which a wait started whether a change frees it.
  uint32_t moment() const;
  Taken take(ThreadState& self, uint32_t moment);
  futex_waitv watched() const;
  void add_sleepers(int32_t count) { m_record->sleepers += count; }
  /// A mutex of another process, whose death wakes nobody.
  bool owned_elsewhere() const;

  /// The program's last reference is gone. The name becomes free even when a thread of ours still owns the
  /// mutex.
  void retire();

 private:
  Signal(SignalKind kind, uint32_t value, uint32_t maximum, uint64_t owner)
      : m_own(kind, value, maximum, owner), m_record(&m_own) {}
  Signal(std::unique_ptr<NamedFile> file, SignalRecord* record)
      : m_file(std::move(file)), m_own(record->kind, 0, 0, 0), m_record(record) {}
  ~Signal() override;

  static Ref<Signal> on_file(std::unique_ptr<NamedFile> file, SignalKind kind);
  template <class Change>
  bool change(uint32_t counted, Change&& change);
  void tell();
  Taken take_mutex(ThreadState& self);
  void hand_on(uint32_t left);
  bool owner_lives(uint32_t value) const;

  const std::unique_ptr<NamedFile> m_file;
  SignalRecord m_own;
  SignalRecord* const m_record;  // m_own, or a view of the file
  std::atomic<bool> m_retired = false;
};

}  // namespace platform
