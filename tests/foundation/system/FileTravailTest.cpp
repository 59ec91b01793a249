/*
 * Checks a worker thread that is started with a function, woken by posted signals and asked to
 * stop. The function runs its own loop, waiting for signals until a stop is requested, and reports
 * through the atomic counters of Work, on which the tests wait.
 */
#include "foundation/system/FileTravail.h"

#include <atomic>

namespace {

struct Work {
  std::atomic<int> starts = 0, done = 0;
  std::atomic<bool> ended = false;
};

void DoWork(CXFileTravail& worker) {
  Work& work = *static_cast<Work*>(worker.pParametre());
  ++work.starts;
  while (!worker.bArretDemande()) {
    // The wait can end because a stop was asked meanwhile. The second look keeps that from
    // counting as work.
    if (worker.bAttendTravail(10000) && !worker.bArretDemande()) ++work.done;
  }
  // The delay makes it show if a stop that should wait returns too early.
  std::this_thread::sleep_for(std::chrono::milliseconds(20));
  work.ended = true;
  throw 1;  // is lost
}

void WaitFor(const std::atomic<int>& number, int value) {
  while (number != value) std::this_thread::yield();
}

TEST(Worker, StopsAndStartsAgain) {
  Work work;
  CXFileTravail worker;
  worker.Arrete(true);  // nothing to stop
  for (int round = 1; round <= 2; ++round) {
    work.ended = false;
    worker.Demarre(DoWork, &work);
    // If this start took effect, DoWork would work on a null parameter.
    worker.Demarre(DoWork, nullptr);  // runs already
    worker.Poste();
    worker.Poste();
    WaitFor(work.done, 2 * round);
    // The first round waits for the thread to end. The second does not, which leaves that wait to
    // the next start.
    worker.Arrete(round == 1);
    EXPECT_TRUE(work.ended || round == 2);
  }
  worker.Demarre(DoWork, &work);  // waits for the end of the second round
  EXPECT_TRUE(work.ended);
  worker.Arrete(true);
  EXPECT_EQ(work.starts, 3);
}

TEST(Worker, CanBeHeldBack) {
  Work work;
  CXFileTravail worker;
  worker.Demarre(DoWork, &work, true);
  std::this_thread::sleep_for(std::chrono::milliseconds(20));
  EXPECT_EQ(work.starts, 0);
  worker.LibereSignal();
  WaitFor(work.starts, 1);
}

TEST(Worker, WaitsOnlySoLong) {
  CXFileTravail worker;
  EXPECT_FALSE(worker.bAttendTravail(1));
  // One signal satisfies one wait, so the second look finds nothing.
  worker.Poste();
  EXPECT_TRUE(worker.bAttendTravail(0));
  EXPECT_FALSE(worker.bAttendTravail(0));
}

}  // namespace
