/*
 * Offers memory that processes share by name. A zone wraps a NamedFile; view() maps all of it and
 * notes address, length and a reference to the zone, so unview() needs just the address and a zone
 * outlives its last handle while mapped. The lock in Views guards this table, not the shared
 * memory.
 */
#include "platform/shared.h"

#include <sys/mman.h>

#include <map>
#include <mutex>
#include <new>

#include "platform/errors.h"
#include "platform/threads/named_file.h"

namespace platform {

namespace {

// Keeps zones apart from signals, whose files use the letters m, s and e.
constexpr char kKind = 'z';

struct NamedZone final : Zone {
  explicit NamedZone(std::unique_ptr<NamedFile> file) : file(std::move(file)) {}
  const std::unique_ptr<NamedFile> file;
};

// The cast is unchecked: it relies on zone() making nothing but NamedZone objects.
const NamedFile& file_of(const Zone& zone) {
  return *static_cast<const NamedZone&>(zone).file;
}

Ref<Zone> zone(const Name& name, const NamedFile::Content* initial) try {
  auto file = NamedFile::open(kKind, name, initial);
  return file ? Ref<Zone>(new NamedZone(std::move(file))) : nullptr;
} catch (const std::bad_alloc&) {
  set_last_error(kNoMemory);
  return nullptr;
}

/// The views of this process. Each keeps its zone, and so the name.
struct Views {
  struct View {
    Ref<Zone> zone;
    size_t size;
  };
  std::mutex lock;
  std::map<void*, View> places;
};

Views& views() {
  // Never destroyed: threads may still use it while the process ends.
  alignas(Views) static std::byte room[sizeof(Views)];
  static Views& all = *new (room) Views;
  return all;
}

}  // namespace

Ref<Zone> create_zone(const Name& name, size_t size) {
  if (name.text.empty() || size == 0) {
    set_last_error(kBadArgument);
    return nullptr;
  }
  // If the name already has a holder, its file is joined and this size goes unused; joined() and
  // size() tell.
  const NamedFile::Content zeros{nullptr, 0, size};
  return zone(name, &zeros);
}

Ref<Zone> open_zone(const Name& name) {
  return zone(name, nullptr);
}

bool joined(const Zone& zone) {
  return !file_of(zone).created();
}

size_t size(const Zone& zone) {
  return file_of(zone).size();
}

bool owner_trusted(const Zone& zone) {
  return file_of(zone).owner_trusted();
}

void* view(Zone& zone, bool read_only) {
  const size_t length = size(zone);
  void* const place = file_of(zone).map(length, read_only);
  if (!place) return nullptr;
  try {
    const std::lock_guard guard(views().lock);
    views().places.emplace(place, Views::View{Ref<Zone>(&zone), length});
    return place;
  } catch (const std::bad_alloc&) {
    // Without an entry in the table, unview() could not find this mapping again.
    munmap(place, length);
    set_last_error(kNoMemory);
    return nullptr;
  }
}

bool unview(void* address) {
  Ref<Zone> last;  // goes after the lock
  const std::lock_guard guard(views().lock);
  const auto found = views().places.find(address);
  if (found == views().places.end()) return fail(kBadArgument);
  // Unmapping and erasing share one lock. The system may hand out the address again at once, and
  // emplace() in view() would then meet the old entry and add nothing.
  munmap(address, found->second.size);
  last = std::move(found->second.zone);
  views().places.erase(found);
  return true;
}

}  // namespace platform
