#pragma once

#include <cstddef>
#include <cstdint>
#include <mutex>
#include <string>

namespace platform {

uint32_t page_size();

void* reserve(size_t bytes);               // address space without access; null when refused
bool commit(void* address, size_t bytes);  // whole pages: zeroed and writable; refused: changes nothing
bool release(void* base);                  // the whole reservation

/// Blocks of readable, writable and executable memory. They never move, and all go with the heap.
class ExecutableHeap {
 public:
  ExecutableHeap() = default;
  ~ExecutableHeap();
  ExecutableHeap(const ExecutableHeap&) = delete;
  ExecutableHeap& operator=(const ExecutableHeap&) = delete;
  void* allocate(size_t bytes);  // null is no error: the code stays interpreted
  void free(void* block);

 private:
  struct Block;
  struct Arena;
  bool grow(size_t bytes);
  void put_back(Block*);

  std::mutex m_lock;
  Block* m_free = nullptr;  // by address
  Arena* m_arenas = nullptr;
};

constexpr uint32_t kProtectionAll = 0x40;  // read, write and execute

struct Region {
  uintptr_t start = 0;
  size_t size = 0;
  uintptr_t allocation = 0;  // start of the allocation it belongs to; 0: free address space
  uint32_t protection = 0;   // kProtectionAll or less
  std::string file;
};
bool region(const void* address, Region& out);  // false past the last region
bool make_executable(const Region&);

/// Neither faults. 0 bytes: true. A range that wraps: false.
bool readable(const void* address, size_t bytes);
bool writable(const void* address, size_t bytes);

}  // namespace platform
