#pragma once

#include <cstdint>
#include <string>

#include "platform/ref.h"

namespace platform {

/// An open file. One thread uses it at a time; it closes with its last Ref.
struct File : Counted {};

constexpr uint32_t kRead = 0x80000000, kWrite = 0x40000000;
constexpr uint32_t kShareRead = 1, kShareWrite = 2;
enum How : uint32_t { kCreateNew = 1, kCreateAlways = 2, kOpenExisting = 3, kOpenAlways = 4, kTruncate = 5 };

/// With kOpenAlways the last error tells what happened, decided in one step: 183 the file was there, 0 it was
/// created. A conflict of share modes is 32, also between two handles of this process.
Ref<File> open(const char* path, uint32_t access, uint32_t share, uint32_t how, uint32_t hints = 0);

bool read(File&, void* data, uint32_t count, uint32_t& done);  // 0 bytes at the end is a success
/// All or failure; after a failure the position is where it was, but a part may have been written there.
bool write(File&, const void* data, uint32_t count);
bool seek(File&, int64_t offset, int origin, uint64_t& position);  // 0 start, 1 current, 2 end
bool cut(File&);    // ends the file at the current position, growing it with zeros
bool flush(File&);  // returns when the data is on the disk
/// False when the system could not keep what was written; the file is closed all the same.
bool close(Ref<File>&);

/// Without waiting a refusal is 33, and so is a wait for this handle itself. A lock never stops reads or
/// writes; closing releases all.
bool lock(File&, uint64_t offset, uint64_t length, bool exclusive, bool wait);
bool unlock(File&, uint64_t offset, uint64_t length);  // exactly a locked range, else 158

uint32_t number(const Ref<File>&);  // the handle number that reports print; all ones when closed
std::string path_of(const File&);   // X:\...
bool file_time(const File&, uint64_t& written);
uint32_t volume_serial(const File&);

}  // namespace platform
