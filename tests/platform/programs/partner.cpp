// The other process in the tests of names. Its exit code is 0 when all went as that role expects.

#include <csignal>
#include <cstdlib>
#include <cstring>

#include "platform/errors.h"
#include "platform/settings.h"
#include "platform/shared.h"

using namespace platform;

namespace {

/// Answers each request, and passes a counter in the zone on.
int answer() {
  const Ref<Event> request = open_event({"request"}), reply = open_event({"reply"});
  const Ref<Semaphore> rounds = open_semaphore({"rounds"});
  const Ref<Mutex> lock = open_mutex({"lock"});
  const Ref<Zone> zone = open_zone({"zone"});
  if (!request || !reply || !rounds || !lock || !zone || !owner_trusted(*zone)) return 1;
  auto* counter = static_cast<volatile uint32_t*>(view(*zone, false));
  if (!counter || wait(lock, 0) != kWaitTimeout) return 2;
  while (wait(rounds, 0) == 0) {
    if (wait(request, kForever) != 0) return 3;
    *counter = *counter + 1;
    set(*reply);
  }
  // The tester holds the lock until now.
  return wait(lock, kForever) == 0 && release(*lock) ? 0 : 4;
}

/// Dies with a mutex taken, a name of its own and a view of a zone.
int die() {
  const Ref<Mutex> lock = mutex(true, {"doomed lock"});
  const Ref<Event> own = event(true, true, {"doomed event"});
  void* const place = view(*create_zone({"doomed zone"}, 5000), false);
  if (!place || !own || !set(*open_event({"ready"}))) return 1;
  wait(open_event({"die"}), kForever);
  return raise(SIGKILL);
}

/// Creates the same name as others at the same time.
int create() {
  const Ref<Semaphore> ready = open_semaphore({"ready"}), first = open_semaphore({"first"}),
                       made = open_semaphore({"made"});
  const Ref<Event> start = open_event({"start"}), leave = open_event({"leave"});
  release(*ready, 1);
  wait(start, kForever);
  const Ref<Semaphore> one = semaphore(7, 9, {"one"});
  if (!one) return 1;
  if (!joined(*one)) release(*first, 1);
  release(*made, 1);
  wait(leave, kForever);
  return state(*one).first == 7 ? 0 : 2;
}

}  // namespace

int main(int count, char** arguments) {
  settings().sliced_waits = count > 2;
  const char* role = count > 1 ? arguments[1] : "";
  if (strcmp(role, "answer") == 0) return answer();
  if (strcmp(role, "die") == 0) return die();
  if (strcmp(role, "create") == 0) return create();
  return 99;
}
