/*
 * Checks waiting on events, semaphores and mutexes, alone and in lists, with each test run once
 * per value of `sliced_waits`. A wait answers with the index of the object that was signalled, or
 * with a code for timeout, failure or abandonment. `Waiters` puts threads to sleep in a wait
 * first, so that a signal sent afterwards finds them there. What a signal does for those asleep
 * and for those who come later is tested apart.
 */
#include "platform/waits.h"

#include <unistd.h>

#include <fstream>

#include "platform/errors.h"
#include "platform/settings.h"
#include "platform/threads.h"

namespace {

using namespace platform;

/// Each test runs on a machine that can wait for several things at once, and on one that cannot.
class Waits : public testing::TestWithParam<bool> {
  Override<bool> m_sliced{settings().sliced_waits, GetParam()};
};
INSTANTIATE_TEST_SUITE_P(, Waits, testing::Bool(),
                         [](const auto& way) { return way.param ? "InSlices" : "AtOnce"; });

// Taking a vector by value lets callers write a braced list that mixes kinds of objects.
uint32_t wait_any(std::vector<Ref<Waitable>> objects, uint32_t ms) {
  return wait(objects, ms);
}

/// Threads that each do one wait and keep its answer. They are asleep when the constructor returns.
class Waiters {
 public:
  // Call `freed` before a `Waiters` goes away, because destroying a `std::thread` that was not
  // joined ends the program.
  Waiters(int count, const Ref<Waitable>& object) {
    for (int i = 0; i < count; ++i) {
      // The thread writes to this local by reference. That holds because the loop below is not
      // left before the thread sleeps, which comes after the write.
      std::atomic<pid_t> thread = 0;
      m_threads.emplace_back([this, &thread, object] {
        enter();  // from here on it sleeps in its wait alone
        thread = gettid();
        // Answers from 3 upwards, such as timeout or failure, share the last counter; index 0
        // counts the successes.
        ++m_answers[std::min(wait(object, kForever), 3u)];
      });
      std::string before, state;
      while (state != "S") {
        yield();
        // The third field of `stat` is the state, and `S` means asleep. Until the thread has told
        // its number the path names no task, the read fails and the loop goes on.
        std::ifstream("/proc/self/task/" + std::to_string(thread) + "/stat") >> before >> before >> state;
      }
    }
  }
  /// How many found the object signalled, when all have ended.
  int freed() {
    for (std::thread& thread : m_threads) thread.join();
    m_threads.clear();
    return m_answers[0];
  }
  // A look in passing, without joining: threads still asleep are not counted.
  int freed_by_now() const { return m_answers[0]; }

 private:
  std::atomic<int> m_answers[4] = {};
  std::vector<std::thread> m_threads;
};

TEST_P(Waits, TheFirstSignalledObjectAnswers) {
  const Ref<Event> manual = event(true, false), automatic = event(false, true);
  const Ref<Semaphore> places = semaphore(2, 3);
  const std::vector<Ref<Waitable>> all{manual, automatic, places};
  // The automatic event answers first and is used up by it. The two places of the semaphore serve
  // the next two waits, and then nothing is left.
  EXPECT_EQ(wait(all, kForever), 1u);
  EXPECT_EQ(wait(all, kForever), 2u);
  EXPECT_EQ(wait(all, 0), 2u);
  EXPECT_EQ(wait(all, 0), kWaitTimeout);
  EXPECT_EQ(wait(all, 2), kWaitTimeout);
  set(*manual);
  EXPECT_EQ(wait(all, 0), 0u);
  // A manual event stays set, so it answers again, and as the first in the list it would win over
  // later ones.
  EXPECT_EQ(wait(all, 0), 0u);
  reset(*manual);
  EXPECT_EQ(wait(all, 0), kWaitTimeout);

  EXPECT_EQ(wait_any({manual, nullptr}, 0), kWaitFailed);
  EXPECT_EQ(last_error(), kBadObject);
  // A list may hold 60 objects at most, and the same object may stand in it repeatedly.
  EXPECT_EQ(wait(std::vector<Ref<Waitable>>(61, manual), 0), kWaitFailed);
  EXPECT_EQ(last_error(), kBadArgument);
  EXPECT_EQ(wait(std::vector<Ref<Waitable>>(60, manual), 1), kWaitTimeout);
}

TEST_P(Waits, EachSetOrPulseOfAnAutomaticEventFreesOneWaiter) {
  const Ref<Event> signal = event(false, false);
  Waiters waiters(12, signal);
  for (int i = 0; i < 12; ++i) {
    // Twelve signals in three forms meet twelve sleepers. Each has to free exactly one, even when
    // the next signal follows before the freed thread has run.
    i % 3 == 0 ? pulse(*signal) : set(*signal);
    if (i % 3 == 1) reset(*signal);  // takes nothing from those who waited
  }
  EXPECT_EQ(waiters.freed(), 12);
  EXPECT_EQ(state(*signal).second, 0u);
  pulse(*signal);
  EXPECT_EQ(wait(signal, 0), kWaitTimeout) << "a pulse is not for those who come later";
  set(*signal);
  set(*signal);
  // Two sets without a waiter leave one signal, not two.
  EXPECT_EQ(wait(signal, 0), 0u);
  EXPECT_EQ(wait(signal, 0), kWaitTimeout);
}

TEST_P(Waits, AManualEventFreesAllWhoWait) {
  const Ref<Event> signal = event(true, false);
  Waiters first(4, signal);
  pulse(*signal);
  EXPECT_EQ(first.freed(), 4);
  EXPECT_EQ(wait(signal, 0), kWaitTimeout);
  Waiters second(4, signal);
  set(*signal);
  // The reset comes right after the set, yet all who were already waiting must get through.
  reset(*signal);
  EXPECT_EQ(second.freed(), 4);
}

TEST_P(Waits, SemaphoresKeepTheirBounds) {
  EXPECT_FALSE(semaphore(2, 1));
  EXPECT_EQ(last_error(), kBadArgument);
  EXPECT_FALSE(semaphore(0, 0));
  const Ref<Semaphore> places = semaphore(1, 3);
  uint32_t before = 9;
  // 1 + 3 would exceed the maximum of 3, so nothing is added and `before` stays as it was. Adding
  // 2 fits exactly.
  EXPECT_FALSE(release(*places, 3, &before));
  EXPECT_EQ(last_error(), kTooManyPosts);
  EXPECT_EQ(before, 9u);
  EXPECT_TRUE(release(*places, 2, &before));
  EXPECT_EQ(before, 1u);
  EXPECT_EQ(state(*places).first, 3u);
  EXPECT_EQ(state(*places).second, 3u);
}

TEST_P(Waits, AMutexBelongsToItsOwner) {
  const Ref<Mutex> lock = mutex(true);
  // The owner may take the mutex again; it now has to release it twice.
  EXPECT_EQ(wait(lock, 0), 0u);
  std::thread([&] {
    EXPECT_EQ(wait(lock, 1), kWaitTimeout);
    EXPECT_FALSE(release(*lock));
    EXPECT_EQ(last_error(), kNotOwner);
  }).join();
  Waiters next(1, lock);
  EXPECT_TRUE(release(*lock));
  EXPECT_EQ(state(*lock).first, 0u);
  // One of two holds is still left, so the sleeper must not have got in.
  EXPECT_EQ(next.freed_by_now(), 0);
  EXPECT_TRUE(release(*lock));
  EXPECT_FALSE(release(*lock));
  EXPECT_EQ(next.freed(), 1);

  // That thread ended without releasing it.
  EXPECT_EQ(state(*lock).first, 1u);
  // The list index is added to the code, and the mutex is the second object. The abandoned mutex
  // is still handed over, so it can be released as usual.
  EXPECT_EQ(wait_any({event(true, false), lock}, kForever), kWaitAbandoned + 1);
  EXPECT_TRUE(release(*lock));
  // Abandonment is reported once; this wait gives the plain answer.
  EXPECT_EQ(wait(lock, 0), 0u);
}

TEST_P(Waits, CloseEndsTheWaits) {
  for (const Ref<Waitable>& object :
       std::vector<Ref<Waitable>>{event(true, false), event(false, false), semaphore(0, 1), mutex(true)}) {
    std::thread waiter([object] {
      EXPECT_EQ(wait_any({event(false, false), object}, kForever), kWaitFailed);
      EXPECT_EQ(last_error(), kBadObject);
    });
    yield();
    // The waiter may or may not be asleep yet, since `yield` promises nothing. Both orders must
    // lead to the same failure.
    close(*object);
    waiter.join();
  }
}

TEST_P(Waits, NothingIsLostAmongManyThreads) {
  constexpr int kRounds = 300, kThreads = 6;
  const Ref<Semaphore> work = semaphore(0, kRounds * kThreads);
  const Ref<Event> stop = event(true, false), done = event(false, false);
  const Ref<Mutex> lock = mutex(false);
  int counted = 0;  // guarded by `lock`
  std::vector<std::thread> threads;
  for (int i = 0; i < kThreads; ++i)
    threads.emplace_back([&] {
      // Index 0 is work and index 1 is `stop`, which ends the loop.
      while (wait_any({work, stop}, kForever) == 0) {
        EXPECT_EQ(wait(lock, kForever), 0u);
        // A round adds 6 units, so the count reaches a multiple of 6 once per round, whichever
        // threads took them. A lost signal would leave the test waiting.
        if (++counted % kThreads == 0) set(*done);
        release(*lock);
      }
    });
  for (int round = 0; round < kRounds; ++round) {
    release(*work, kThreads);
    ASSERT_EQ(wait(done, kForever), 0u);
  }
  set(*stop);
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(counted, kRounds * kThreads);
}

}  // namespace
