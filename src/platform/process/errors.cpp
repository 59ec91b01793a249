#include "platform/errors.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <iterator>

namespace platform {

namespace {

[[gnu::tls_model("initial-exec")]] constinit thread_local uint32_t t_last = 0;

struct Text {
  uint32_t number;
  const char* text;
};

// By ascending number.
constexpr Text kTexts[] = {
    {0, "No error."},
    {kFileMissing, "The file or name does not exist."},
    {kFolderMissing, "The folder or drive does not exist."},
    {kRefused, "Access is refused."},
    {kBadObject, "The object is closed or not valid."},
    {kNoMemory, "There is not enough memory."},
    {kNoMoreFiles, "There are no more files."},
    {kShareConflict, "The file is in use and its users do not share it this way."},
    {kRangeLocked, "Another user has locked this part of the file."},
    {kFileExists, "The file exists already."},
    {kBadArgument, "An argument is not valid."},
    {kDiskFull, "The disk is full."},
    {kBufferTooSmall, "The space for the result is too small."},
    {kModuleMissing, "The module %1 or one that it needs is missing."},
    {kEntryMissing, "The module does not have this entry."},
    {kNegativePosition, "The position lies before the start of the file."},
    {kNotLocked, "This part of the file is not locked."},
    {kAlreadyExists, "An object of this name exists already."},
    {188, "%1 cannot be run: its start address is not valid."},
    {189, "%1 cannot be run: its stack is not valid."},
    {190, "%1 cannot be run: its kind is not known."},
    {191, "%1 cannot be run: its signature is not valid."},
    {192, "%1 cannot be run: it is marked as not valid."},
    {kBadModule, "%1 is not a 32-bit module of this machine."},
    {194, "%1 cannot be run: a segment is too large."},
    {195, "%1 cannot be run: it has too many segments."},
    {198, "%1 cannot be run: a segment is missing."},
    {201, "%1 cannot be run: a relocation is not valid."},
    {202, "%1 cannot be run: a segment cannot be relocated."},
    {kNameTooLong, "The file name is too long."},
    {kMoreData, "There is more data."},
    {kTimeout, "The time allowed has passed."},
    {kNoMoreEntries, "There are no more entries."},
    {kNotOwner, "The mutex belongs to another thread."},
    {kTooManyPosts, "The semaphore has reached its maximum."},
    {kModuleRefused, "The module %1 refused to start."},
};
static_assert(std::ranges::is_sorted(kTexts, {}, &Text::number));

uint32_t from_errno(int error) {
  switch (error) {
    case ENOENT:
      return kFileMissing;
    case ENOTDIR:
      return kFolderMissing;
    case EACCES:
    case EPERM:
    case EISDIR:
    case EROFS:
    case ETXTBSY:
      return kRefused;
    case EBADF:
      return kBadObject;
    case ENOMEM:
      return kNoMemory;
    case EEXIST:
      return kAlreadyExists;
    case EINVAL:
      return kBadArgument;
    case ENOSPC:
    case EDQUOT:
    case EFBIG:
      return kDiskFull;
    case ENAMETOOLONG:
      return kNameTooLong;
    default:
      return kErrnoBase + static_cast<uint32_t>(error);
  }
}

}  // namespace

uint32_t last_error() {
  return t_last;
}

void set_last_error(uint32_t number) {
  t_last = number;
}

bool error_text(uint32_t number, std::string& text, const char* module) {
  const char* found = nullptr;
  if (const Text* own = std::ranges::lower_bound(kTexts, number, {}, &Text::number);
      own != std::end(kTexts) && own->number == number)
    found = own->text;
  else if (number > kErrnoBase)
    found = strerrordesc_np(static_cast<int>(number - kErrnoBase));
  if (!found) return false;

  text = found;
  if (const size_t insert = text.find("%1"); module && insert != std::string::npos)
    text.replace(insert, 2, module);
  text += "\r\n";
  return true;
}

void clear_errors() {
  t_last = 0;
  errno = 0;
}

void adopt_errno() {
  if (errno != 0) t_last = from_errno(errno);
}

}  // namespace platform
