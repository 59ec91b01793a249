#include "platform/threads/named_file.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/random.h>

#include <cerrno>
#include <cinttypes>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "platform/errors.h"
#include "platform/paths.h"

namespace platform {

namespace {

// Locks lie far behind the content: one byte for each process that holds the name, and one that is taken
// for a moment by whoever becomes a holder or removes the file.
constexpr int64_t kHolders = int64_t{1} << 40, kGate = int64_t{1} << 41;

bool lock(int descriptor, int command, int16_t type, int64_t start, int64_t length,
          int16_t* found = nullptr) {
  struct flock range {};
  range.l_type = type;
  range.l_whence = SEEK_SET;
  range.l_start = start;
  range.l_len = length;
  int answer;
  do answer = fcntl(descriptor, command, &range);
  while (answer != 0 && errno == EINTR);
  if (found) *found = range.l_type;
  return answer == 0;
}

bool held(int descriptor, int64_t start, int64_t length) {
  int16_t found = F_UNLCK;
  return lock(descriptor, F_OFD_GETLK, F_WRLCK, start, length, &found) && found != F_UNLCK;
}

bool held_by_others(int descriptor) {
  return held(descriptor, kHolders, int64_t{1} << 32);
}

bool hold(int descriptor) {
  return lock(descriptor, F_OFD_SETLK, F_RDLCK, kHolders + process_token(), 1);
}

/// Keeps others from becoming holders and from removing the file.
class Gate {
 public:
  explicit Gate(int descriptor) : m_descriptor(descriptor) {
    lock(descriptor, F_OFD_SETLKW, F_WRLCK, kGate, 1);
  }
  ~Gate() { lock(m_descriptor, F_OFD_SETLK, F_UNLCK, kGate, 1); }
  Gate(const Gate&) = delete;
  Gate& operator=(const Gate&) = delete;

 private:
  const int m_descriptor;
};

bool fill(int descriptor, const NamedFile::Content& content) {
  // Taking the room now: a full memory file system would fault at the first touch.
  if (ftruncate(descriptor, 0) != 0) return false;
  errno = posix_fallocate(descriptor, 0, static_cast<int64_t>(content.size));
  return errno == 0 &&
         pwrite(descriptor, content.data, content.length, 0) == static_cast<ssize_t>(content.length);
}

constexpr char kPrefix[] = "kovalin-";
constexpr char kCommon[] = "Global\\";

/// False: the file was removed, and another one may have its name. Ask behind the gate.
bool still_named(int descriptor, const std::string& path) {
  struct stat own, named;
  return fstat(descriptor, &own) == 0 && stat(path.c_str(), &named) == 0 && own.st_ino == named.st_ino;
}

bool owned_by(int descriptor, uid_t account) {
  struct stat about;
  return fstat(descriptor, &about) == 0 && about.st_uid == account;
}

/// Removes what killed processes of this account left in the folder.
void tidy(const std::string& folder) {
  std::error_code ignored;
  for (std::filesystem::directory_iterator entry(folder, ignored), end; entry != end;
       entry.increment(ignored)) {
    const std::string path = entry->path().string();
    if (!entry->path().filename().string().starts_with(kPrefix)) continue;
    const Descriptor file(::open(path.c_str(), O_RDWR | O_CLOEXEC | O_NOFOLLOW));
    if (!file || !owned_by(file.get(), geteuid())) continue;
    const Gate gate(file.get());
    if (still_named(file.get(), path) && !held_by_others(file.get())) unlink(path.c_str());
  }
}

std::string folder() {
  // Without a destructor: threads may still ask while the process ends.
  struct Place {
    Place() {
      const char* const home = getenv("KOVALIN_HOME");
      const std::string found = home && *home ? home_folder() : "/dev/shm";
      tidy(found);
      found.copy(path, sizeof path - 1);
    }
    char path[PATH_MAX] = {};
  };
  static const Place place;
  return place.path;
}

std::string path_of(char kind, const std::string& name) {
  uint64_t hash = 0xCBF29CE484222325;
  for (const char c : name) hash = (hash ^ static_cast<uint8_t>(c)) * 0x100000001B3;
  const std::string audience = name.starts_with(kCommon) ? "all" : std::to_string(geteuid());
  char file[32];
  std::snprintf(file, sizeof file, "-%c%016" PRIx64, kind, hash);
  return folder() + '/' + kPrefix + audience + file;
}

std::nullptr_t failed(uint32_t error) {
  set_last_error(error);
  return nullptr;
}

std::nullptr_t failed() {
  adopt_errno();
  return nullptr;
}

}  // namespace

uint32_t process_token() {
  static const uint32_t token = [] {
    uint32_t number = 0;
    while (number < 2) getrandom(&number, sizeof number, 0);
    return number;
  }();
  return token;
}

std::unique_ptr<NamedFile> NamedFile::open(char kind, const Name& name, const Content* initial) {
  const std::string path = path_of(kind, name.text);
  for (;;) {
    Descriptor found(::open(path.c_str(), O_RDWR | O_CLOEXEC | O_NOFOLLOW));
    if (!found) {
      if (errno != ENOENT) return failed();
      if (!initial) return failed(kFileMissing);
      if (auto file = create(path, name.audience, *initial)) return file;
      if (errno != EEXIST) return failed();
      continue;
    }
    std::unique_ptr<NamedFile> file(new NamedFile(path, std::move(found)));
    const int descriptor = file->m_file.get();
    if (!owned_by(descriptor, geteuid()) && !name.text.starts_with(kCommon)) return failed(kRefused);
    const Gate gate(descriptor);
    if (!still_named(descriptor, path)) continue;
    if (!held_by_others(descriptor)) {
      const bool removed = unlink(path.c_str()) == 0;
      if (!initial) return failed(kFileMissing);
      if (removed) continue;
      // Another account's process died and left its file, which only that account can remove.
      if (name.audience == Audience::kOwner) return failed(kRefused);
      if (!fill(descriptor, *initial)) return failed();
      file->m_created = true;
    }
    if (!hold(descriptor)) return failed();
    file->m_holds = true;
    return file;
  }
}

std::unique_ptr<NamedFile> NamedFile::create(const std::string& path, Audience audience,
                                             const Content& content) {
  std::string fresh;
  std::unique_ptr<NamedFile> file(new NamedFile(path, create_fresh(path + '.', "", 0600, fresh)));
  const int descriptor = file->m_file.get();
  if (descriptor < 0) return nullptr;
  // The name appears with everything in place: rights, content and holder.
  const bool ready = fchmod(descriptor, audience == Audience::kEveryone ? 0666 : 0600) == 0 &&
                     fill(descriptor, content) && hold(descriptor);
  const bool first = ready && link(fresh.c_str(), path.c_str()) == 0;
  const int reason = ready && errno == ENOENT ? EEXIST : errno;  // tidied away by another process: once more
  unlink(fresh.c_str());
  file->m_created = file->m_holds = first;
  if (first) return file;
  file.reset();
  errno = reason;
  return nullptr;
}

NamedFile::~NamedFile() {
  // A program that starts meanwhile has a copy of the descriptor for a moment, and the lock with it.
  if (!leave()) lock(m_file.get(), F_OFD_SETLK, F_UNLCK, 0, 0);
}

bool NamedFile::leave() {
  if (!m_holds) return true;
  const Gate gate(m_file.get());
  if (held_by_others(m_file.get())) return false;
  unlink(m_path.c_str());
  m_holds = false;
  return true;
}

bool NamedFile::held_by(uint32_t process) const {
  return held(m_file.get(), kHolders + process, 1);
}

uint64_t NamedFile::size() const {
  struct stat about;
  return fstat(m_file.get(), &about) == 0 ? static_cast<uint64_t>(about.st_size) : 0;
}

bool NamedFile::owner_trusted() const {
  return owned_by(m_file.get(), geteuid()) || owned_by(m_file.get(), 0);
}

void* NamedFile::map(size_t length, bool read_only) const {
  if (length == 0 || size() < length) return failed(kBadObject);
  void* view =
      mmap(nullptr, length, read_only ? PROT_READ : PROT_READ | PROT_WRITE, MAP_SHARED, m_file.get(), 0);
  return view == MAP_FAILED ? failed() : view;
}

}  // namespace platform
