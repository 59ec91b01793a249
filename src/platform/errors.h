#pragma once

#include <cstdint>
#include <string>

namespace platform {

/// The numbers that callers compare; every other failure of the system is 20000 + errno.
enum Error : uint32_t {
  kFileMissing = 2,
  kFolderMissing = 3,
  kRefused = 5,
  kBadObject = 6,
  kNoMemory = 8,
  kNoMoreFiles = 18,
  kShareConflict = 32,
  kRangeLocked = 33,
  kFileExists = 80,
  kBadArgument = 87,
  kDiskFull = 112,
  kBufferTooSmall = 122,
  kModuleMissing = 126,
  kEntryMissing = 127,
  kNegativePosition = 131,
  kNotLocked = 158,
  kAlreadyExists = 183,
  kBadModule = 193,
  kNameTooLong = 206,
  kMoreData = 234,
  kTimeout = 258,
  kNoMoreEntries = 259,
  kNotOwner = 288,
  kTooManyPosts = 298,
  kModuleRefused = 1114,
  kErrnoBase = 20000,
};

/// The calling thread's last error. Success leaves it alone, except where an operation says otherwise.
uint32_t last_error();
void set_last_error(uint32_t number);

/// The text of an error number, ending with CR LF. An insert %1 becomes `module` when one is given.
/// False: the number has no text.
bool error_text(uint32_t number, std::string& text, const char* module = nullptr);

/// Around a call into outside code: clear before, adopt errno (when it is not 0) after.
void clear_errors();
void adopt_errno();

/// Leaves `number` as the last error and answers false.
inline bool fail(uint32_t number) {
  set_last_error(number);
  return false;
}

}  // namespace platform
