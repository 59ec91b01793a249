#include "platform/memory.h"

#include <linux/futex.h>
#include <sys/mman.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <fstream>
#include <memory>
#include <new>
#include <utility>

#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/settings.h"

namespace platform {

namespace {

struct Reservation {
  uintptr_t start, end;
  Reservation* next;
};
constinit std::mutex g_lock;
constinit Reservation* g_reservations = nullptr;

/// Takes a test's order to refuse the next request.
bool refused(bool& order) {
  return std::exchange(order, false) && !fail(kNoMemory);
}

void* map(size_t bytes, int protection) {
  void* const start = mmap(nullptr, bytes, protection, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
  if (start != MAP_FAILED) return start;
  adopt_errno();
  return nullptr;
}

/// Lets the kernel touch a word of each page: it answers an error where we would fault. One operation on the
/// word compares it, the other is an atomic "or 0", harmless while other threads write. Nobody waits there.
bool every_page(const void* address, size_t bytes, int operation, uint32_t argument) {
  const auto start = reinterpret_cast<uintptr_t>(address);
  if (bytes == 0) return true;
  if (start + bytes < start) return false;
  for (uintptr_t page = start & -page_size(); page < start + bytes; page += page_size()) {
    if (syscall(SYS_futex, page, operation, 0, 0, page, argument) < 0 && errno == EFAULT) return false;
  }
  return true;
}

size_t round_up(size_t bytes, size_t unit) {
  return (bytes + unit - 1) & -unit;
}

}  // namespace

uint32_t page_size() {
  return 4096;  // the processor has no other
}

void* reserve(size_t bytes) {
  if (refused(settings().refuse_reserve)) return nullptr;
  std::unique_ptr<Reservation> entry(new (std::nothrow) Reservation);
  if (!entry) {
    set_last_error(kNoMemory);
    return nullptr;
  }
  void* const base = map(bytes, PROT_NONE);
  if (!base) return nullptr;
  entry->start = reinterpret_cast<uintptr_t>(base);
  entry->end = entry->start + bytes;
  std::lock_guard lock(g_lock);
  entry->next = g_reservations;
  g_reservations = entry.release();
  return base;
}

bool commit(void* address, size_t bytes) {
  if (refused(settings().refuse_commit)) return false;
  if (mprotect(address, bytes, PROT_READ | PROT_WRITE) == 0) return true;
  adopt_errno();
  return false;
}

bool release(void* base) {
  std::unique_ptr<Reservation> entry;
  {
    std::lock_guard lock(g_lock);
    for (Reservation** link = &g_reservations; *link; link = &(*link)->next) {
      if ((*link)->start != reinterpret_cast<uintptr_t>(base)) continue;
      entry.reset(*link);
      *link = entry->next;
      break;
    }
  }
  if (!entry) return fail(kBadArgument);
  munmap(base, entry->end - entry->start);
  return true;
}

constexpr size_t kArena = 64 * 1024;  // at least

struct ExecutableHeap::Arena {
  Arena* next;
  size_t bytes;
};

/// Lies before each block's memory, used or free.
struct alignas(16) ExecutableHeap::Block {
  size_t bytes;  // with this header
  Block* next;   // free ones only

  Block* end() { return reinterpret_cast<Block*>(reinterpret_cast<char*>(this) + bytes); }
};

ExecutableHeap::~ExecutableHeap() {
  while (Arena* const arena = m_arenas) {
    m_arenas = arena->next;
    munmap(arena, arena->bytes);
  }
}

void* ExecutableHeap::allocate(size_t bytes) {
  if (refused(settings().refuse_executable)) return nullptr;
  if (bytes > PTRDIFF_MAX - kArena) {
    set_last_error(kNoMemory);
    return nullptr;
  }
  const size_t needed = round_up(bytes, sizeof(Block)) + sizeof(Block);
  std::lock_guard lock(m_lock);
  Block** link = &m_free;
  while (!*link || (*link)->bytes < needed) {
    if (*link) {
      link = &(*link)->next;
    } else if (grow(needed)) {
      link = &m_free;
    } else {
      return nullptr;
    }
  }
  Block* const block = *link;
  *link = block->next;
  if (block->bytes > needed + sizeof(Block)) {
    const size_t rest = block->bytes - needed;
    block->bytes = needed;
    *link = new (block->end()) Block{rest, block->next};
  }
  return block + 1;
}

void ExecutableHeap::free(void* block) {
  if (!block) return;
  std::lock_guard lock(m_lock);
  put_back(static_cast<Block*>(block) - 1);
}

bool ExecutableHeap::grow(size_t bytes) {
  const size_t size = round_up(std::max(bytes + sizeof(Block), kArena), page_size());
  void* const start = map(size, PROT_READ | PROT_WRITE | PROT_EXEC);
  if (!start) return false;
  m_arenas = new (start) Arena{m_arenas, size};
  put_back(new (static_cast<Block*>(start) + 1) Block{size - sizeof(Block), nullptr});
  return true;
}

/// Free neighbours become one.
void ExecutableHeap::put_back(Block* block) {
  Block* before = nullptr;
  Block* after = m_free;
  while (after && after < block) before = std::exchange(after, after->next);
  block->next = after;
  if (after && block->end() == after) {
    block->bytes += after->bytes;
    block->next = after->next;
  }
  if (!before) {
    m_free = block;
  } else if (before->end() == block) {
    before->bytes += block->bytes;
    before->next = block->next;
  } else {
    before->next = block;
  }
}

bool region(const void* address, Region& out) {
  const auto wanted = reinterpret_cast<uintptr_t>(address);
  std::ifstream maps("/proc/self/maps");
  std::string line, former;
  uintptr_t start = 0, end = 0, allocation = 0;
  while (std::getline(maps, line)) {
    const uintptr_t gap = end;
    char access[5] = "";
    int file = 0;
    if (sscanf(line.c_str(), "%x-%x %4s %*s %*s %*s %n", &start, &end, access, &file) != 3) break;
    if (wanted < start) {
      out = {gap, start - gap, 0, 0, {}};
      return true;
    }
    line.erase(0, line[file] == '/' ? file : line.size());
    if (start != gap || line.empty() || line != former) allocation = start;
    if (wanted < end) {
      std::lock_guard lock(g_lock);
      for (const Reservation* r = g_reservations; r; r = r->next) {
        if (wanted < r->start || wanted >= r->end) continue;
        allocation = r->start;
        start = std::max(start, r->start);
        end = std::min(end, r->end);
      }
      out = {start, end - start, allocation, std::string_view(access, 3) == "rwx" ? kProtectionAll : 0, {}};
      if (!line.empty()) out.file = engine_path(line);
      return true;
    }
    former.swap(line);
  }
  return fail(kBadArgument);
}

bool make_executable(const Region& region) {
  if (mprotect(reinterpret_cast<void*>(region.start), region.size, PROT_READ | PROT_WRITE | PROT_EXEC) == 0) {
    return true;
  }
  adopt_errno();
  return false;
}

bool readable(const void* address, size_t bytes) {
  return every_page(address, bytes, FUTEX_CMP_REQUEUE_PRIVATE, 0);
}

bool writable(const void* address, size_t bytes) {
  return every_page(address, bytes, FUTEX_WAKE_OP_PRIVATE, FUTEX_OP(FUTEX_OP_OR, 0, FUTEX_OP_CMP_EQ, 0));
}

}  // namespace platform
