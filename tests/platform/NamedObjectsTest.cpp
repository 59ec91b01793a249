#include <filesystem>
#include <future>

#include "platform/errors.h"
#include "platform/settings.h"
#include "platform/shared.h"
#include "support/Sandbox.h"

namespace {

using namespace platform;

/// Starts another process; its exit code comes when it has ended.
std::future<int> partner(const char* role, bool sliced = false) {
  std::vector<std::string> arguments{role};
  if (sliced) arguments.push_back("sliced");
  return std::async(std::launch::async, [=] { return support::run_program("platform_partner", arguments); });
}

int open_files() {
  const std::filesystem::directory_iterator files("/proc/self/fd");
  return std::distance(begin(files), end(files));
}

int names_in_use() {
  int count = 0;
  for (const auto& entry : std::filesystem::directory_iterator(getenv("KOVALIN_HOME")))
    count += entry.path().filename().string().starts_with("kovalin-");
  return count;
}

TEST(NamedObjects, AProcessMeetsItselfByName) {
  const Ref<Event> first = event(false, true, {"Signal"});
  EXPECT_FALSE(joined(*first));
  const Ref<Event> second = event(true, false, {"Signal"});
  EXPECT_TRUE(joined(*second));
  EXPECT_EQ(state(*second).first, 1u) << "initial values are those of the creator";
  EXPECT_EQ(wait(second, 0), 0u);
  EXPECT_EQ(wait(first, 0), kWaitTimeout);

  EXPECT_FALSE(open_event({"signal"}));
  EXPECT_EQ(last_error(), kFileMissing);
  EXPECT_FALSE(open_event({"Global\\Signal"}));
  EXPECT_FALSE(open_mutex({"Signal"})) << "each kind has its own names";
  EXPECT_FALSE(open_semaphore({"Signal"}));
  EXPECT_FALSE(open_zone({"Signal"}));
  EXPECT_FALSE(joined(*mutex(true, {"Signal"})));
  EXPECT_FALSE(joined(*mutex(true, {"Signal"})))
      << "a name is free without a holder, whoever owned the mutex";

  // Closing ends the waits on this object alone.
  std::thread waiter([&] { EXPECT_EQ(wait(first, kForever), 0u); });
  close(*second);
  EXPECT_EQ(wait(second, 0), kWaitFailed);
  set(*open_event({"Signal"}));
  waiter.join();
}

TEST(NamedObjects, OwnedMutexesThatNobodyRefersToTakeNoRoom) {
  mutex(true, {"left"});
  const int before = open_files();
  for (int i = 0; i < 10; ++i) mutex(true, {"left"});
  EXPECT_EQ(open_files(), before);
}

TEST(NamedObjects, AViewKeepsItsZone) {
  Ref<Zone> zone = create_zone({"zone"}, 10000);
  char* const place = static_cast<char*>(view(*zone, false));
  ASSERT_TRUE(place);
  EXPECT_EQ(place[9999], 0);
  strcpy(place, "kept");
  zone = nullptr;
  zone = create_zone({"zone"}, 1);
  EXPECT_TRUE(joined(*zone));
  EXPECT_EQ(size(*zone), 10000u);
  const char* const again = static_cast<char*>(view(*zone, true));
  EXPECT_STREQ(again, "kept");
  EXPECT_TRUE(unview(place));
  EXPECT_FALSE(unview(place));
  EXPECT_TRUE(unview(const_cast<char*>(again)));
  zone = nullptr;
  EXPECT_FALSE(open_zone({"zone"}));
  EXPECT_EQ(last_error(), kFileMissing);
  EXPECT_EQ(names_in_use(), 0);
}

TEST(NamedObjects, TwoProcessesMeet) {
  for (const bool sliced : {false, true}) {
    const Override<bool> way{settings().sliced_waits, sliced};
    constexpr uint32_t kRounds = 100;
    const Ref<Event> request = event(false, false, {"request"}), reply = event(false, false, {"reply"});
    const Ref<Semaphore> rounds = semaphore(kRounds, kRounds, {"rounds"});
    const Ref<Mutex> lock = mutex(true, {"lock"});
    const Ref<Zone> zone = create_zone({"zone"}, 400 * 1024);
    auto* const counter = static_cast<volatile uint32_t*>(view(*zone, true));
    ASSERT_TRUE(counter);
    std::future<int> other = partner("answer", sliced);
    for (uint32_t i = 1; i <= kRounds; ++i) {
      set(*request);
      ASSERT_EQ(wait(reply, 30000), 0u);
      ASSERT_EQ(*counter, i);
    }
    release(*lock);
    EXPECT_EQ(other.get(), 0);
    EXPECT_TRUE(unview(const_cast<uint32_t*>(counter)));
  }
}

TEST(NamedObjects, AKilledHolderLeavesNothingLocked) {
  const Ref<Event> ready = event(false, false, {"ready"}), die = event(false, false, {"die"});
  std::future<int> other = partner("die");
  ASSERT_EQ(wait(ready, 30000), 0u);
  const Ref<Mutex> lock = open_mutex({"doomed lock"});
  ASSERT_TRUE(lock);
  EXPECT_TRUE(open_event({"doomed event"}));
  EXPECT_TRUE(open_zone({"doomed zone"}));
  EXPECT_EQ(wait(lock, 1), kWaitTimeout);
  EXPECT_EQ(state(*lock).first, 0u);
  set(*die);
  EXPECT_EQ(wait(lock, 30000), kWaitAbandoned);
  EXPECT_TRUE(release(*lock));
  EXPECT_EQ(wait(lock, 0), 0u);
  EXPECT_EQ(other.get(), -1);
  EXPECT_FALSE(open_event({"doomed event"}));
  EXPECT_EQ(last_error(), kFileMissing);
  EXPECT_FALSE(joined(*create_zone({"doomed zone"}, 1)));
}

TEST(NamedObjects, OneOfManyCreatorsIsTheFirst) {
  constexpr int kCreators = 8;
  for (int round = 0; round < 5; ++round) {
    const Ref<Semaphore> ready = semaphore(0, kCreators, {"ready"}),
                         first = semaphore(0, kCreators, {"first"}), made = semaphore(0, kCreators, {"made"});
    const Ref<Event> start = event(true, false, {"start"}), leave = event(true, false, {"leave"});
    std::vector<std::future<int>> creators;
    for (int i = 0; i < kCreators; ++i) creators.push_back(partner("create"));
    for (int i = 0; i < kCreators; ++i) ASSERT_EQ(wait(ready, 30000), 0u);
    set(*start);
    for (int i = 0; i < kCreators; ++i) ASSERT_EQ(wait(made, 30000), 0u);
    EXPECT_EQ(state(*first).first, 1u);
    set(*leave);
    for (std::future<int>& creator : creators) EXPECT_EQ(creator.get(), 0);
  }
  EXPECT_EQ(names_in_use(), 0);
}

}  // namespace
