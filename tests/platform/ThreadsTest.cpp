/*
 * Checks threads of the layer: suspending, resuming and ending them, reports of an exhausted
 * stack, hooks, slots and processor masks. Orders to a thread take effect at safe points, which
 * are its calls of `check` and its waits. Several tests run the same work on threads of the layer
 * and on plain `std::thread`s, which must behave alike.
 */
#include "platform/threads.h"

#include "platform/errors.h"

namespace {

using namespace platform;

/// Runs the work on a thread of the layer.
Ref<Thread> start_with(std::function<void()>& work, bool suspended = false) {
  // The thread gets the address of `work`, not a copy, so the caller must keep it alive until
  // `finish` returns.
  return start([](void* data) { (*static_cast<std::function<void()>*>(data))(); }, &work, 0x10000, suspended);
}

void finish(const Ref<Thread>& thread) {
  ASSERT_EQ(wait(thread, kForever), 0u);
}

TEST(Threads, ASuspendedThreadRunsOnceItWasResumedAsOften) {
  const Ref<Event> ran = event(true, false);
  uint32_t id = 0;
  std::function<void()> work = [&] {
    id = thread_id();
    set(*ran);
  };
  const Ref<Thread> thread = start_with(work, true);
  ASSERT_TRUE(thread);
  // Suspensions add up: the start counts 1 and this makes 2, so the first `resume` leaves 1 and
  // the thread still does not run.
  EXPECT_TRUE(suspend(*thread));
  EXPECT_TRUE(resume(*thread));
  EXPECT_EQ(wait(ran, 10), kWaitTimeout);
  EXPECT_TRUE(resume(*thread));
  finish(thread);
  EXPECT_EQ(id, thread_id(*thread));
  EXPECT_NE(id, thread_id());
  EXPECT_FALSE(suspend(*thread));
  EXPECT_EQ(last_error(), kRefused);
}

TEST(Threads, SuspendAndEndReachAThreadThatWaitsOrRuns) {
  for (const bool waits : {true, false}) {
    const Ref<Semaphore> steps = semaphore(0, 1000000);
    std::atomic<uint32_t> done = 0;
    uint32_t answer_at_end = 0, error = 0;
    Order heard = Order::kGoOn;
    std::function<void()> work = [&] {
      // In the waiting case `check` is not called here, so orders have to reach the thread inside
      // its wait. In the other case the wait returns at once and `check` picks them up.
      while (waits || (heard = check()) == Order::kGoOn) {
        answer_at_end = wait(steps, waits ? kForever : 0);
        // Kept at once, since later calls may change the error.
        error = last_error();
        if (waits && answer_at_end == kWaitFailed) break;
        if (answer_at_end == 0) ++done;
      }
      if (waits) heard = check();
      // The clean-up can wait as ever.
      EXPECT_EQ(wait(event(true, true), kForever), 0u);
      EXPECT_EQ(wait(event(true, false), 1), kWaitTimeout);
      // The order to end stays in force after it was first heard.
      EXPECT_EQ(check(), Order::kEnd);
    };
    const Ref<Thread> thread = start_with(work);
    release(*steps, 5);
    while (done < 5) yield();
    suspend(*thread);
    release(*steps, 10);
    platform::sleep(20);
    // Five steps were done before the suspension, and a step already under way may still finish,
    // hence 6 and not 5.
    EXPECT_LE(done, 6u);  // one may have been on its way
    resume(*thread);
    while (done < 15) yield();
    suspend(*thread);
    // The thread is still suspended here, and `end` must get through without a `resume`.
    end(*thread);
    finish(thread);
    EXPECT_EQ(heard, Order::kEnd);
    if (waits) {
      EXPECT_EQ(answer_at_end, kWaitFailed);
      EXPECT_EQ(error, kErrnoBase + ECANCELED);
    }
  }
}

// A call of the language: a safe point, some stack, the next call.
int descend(int depth, int& unwound) {
  struct Count {
    ~Count() { ++count; }
    int& count;
  } counted{unwound};
  // Makes each call use at least 4 KB of real stack; `volatile` keeps the array from being
  // dropped.
  volatile char frame[4096];
  frame[0] = 1;
  switch (check()) {
    case Order::kStackExhausted:
      // What lies between two safe points still has its room.
      [] {
        volatile char room[200 * 1024];
        for (size_t i = 0; i < sizeof room; i += 1024) room[i] = 1;
      }();
      throw depth;
    default:
      // Adding `frame[0]` after the call keeps it from becoming a tail call, which would reuse one
      // frame and never exhaust the stack.
      return descend(depth + 1, unwound) + frame[0];
  }
}

TEST(Threads, AnExhaustedStackIsReportedAndTheThreadWorksOn) {
  std::function<void()> work = [] {
    // More than one round shows that the report works again after the stack was unwound.
    for (int round = 0; round < 5; ++round) {
      int unwound = 0, depth = 0;
      try {
        descend(1, unwound);
      } catch (int reached) {
        depth = reached;
      }
      EXPECT_GT(depth, 100);
      // Calls 1 to `depth` each hold one `Count`, so equal numbers prove that the exception ran
      // each destructor.
      EXPECT_EQ(unwound, depth);
      EXPECT_EQ(check(), Order::kGoOn);
      EXPECT_GT(stack_left(), 500'000u);
    }
  };
  work();
  finish(start_with(work));
  std::thread(work).join();
}

// The hooks capture nothing, so what they record has to be global.
std::atomic<int> g_attached = 0, g_detached = 0;
uint32_t g_slot = 0;
std::atomic<void*> g_seen_at_the_end = nullptr;

TEST(Threads, EveryThreadGetsItsHooksAndItsSlots) {
  g_attached = g_detached = 0;
  g_slot = slot_allocate();
  ASSERT_NE(g_slot, kNoSlot);
  slot_set(g_slot, &g_slot);
  on_threads([] { ++g_attached; },
             [] {
               ++g_detached;
               // The slot must still hold its value while the hook for the thread's end runs.
               g_seen_at_the_end = slot(g_slot);
             });
  int mine = 0;
  std::function<void()> work = [&] {
    // Entering again must not run the hook a second time, which the count of 1 below checks.
    enter();
    enter();
    EXPECT_EQ(slot(g_slot), nullptr);
    EXPECT_TRUE(slot_set(g_slot, &mine));
  };
  finish(start_with(work));
  EXPECT_EQ(g_attached, 1);
  EXPECT_EQ(g_detached, 1);
  EXPECT_EQ(g_seen_at_the_end, &mine);
  std::thread(work).join();
  EXPECT_EQ(g_attached, 2);
  EXPECT_EQ(g_detached, 2);
  // Without this, threads of later tests would go on calling these hooks.
  on_threads(nullptr, nullptr);

  EXPECT_EQ(slot(g_slot), &g_slot);
  EXPECT_TRUE(slot_free(g_slot));
  EXPECT_FALSE(slot_set(g_slot, &mine));
  EXPECT_EQ(slot_allocate(), g_slot);
  EXPECT_EQ(slot(g_slot), nullptr) << "a slot starts empty for its next owner";
  EXPECT_TRUE(slot_free(g_slot));
  EXPECT_FALSE(slot_free(g_slot));
}

TEST(Threads, ProcessorsAreInheritedByNewThreads) {
  const Processors all = processors();
  ASSERT_NE(all.process, 0u);
  EXPECT_FALSE(use_processors(0));
  // Keeps the lowest set bit: a mask of 1100 in binary gives 0100.
  const uint32_t one = all.process & -all.process;
  ASSERT_TRUE(use_processors(one));
  uint32_t inherited = 0;
  std::function<void()> work = [&] { inherited = processors().process; };
  finish(start_with(work));
  EXPECT_EQ(inherited, one);
  // The mask belongs to the whole process here, so later tests need it back.
  EXPECT_TRUE(use_processors(all.process));
}

}  // namespace
