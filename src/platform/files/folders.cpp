/*
 * Searches folders and creates, copies, moves and removes the files and folders that engine paths
 * name. A path is first turned into the machine's own by machine_path, then handed to the system.
 * Search collects and sorts the matching names once, in its constructor; next() then looks up the
 * status of one name at a time.
 */
#include "platform/folders.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/sendfile.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <memory>
#include <new>
#include <string_view>

#include "platform/files.h"
#include "platform/files/disk.h"
#include "platform/files/names.h"
#include "platform/paths.h"

namespace platform {

namespace {

// Without a separator npos + 1 wraps to 0 and the whole path is the name. The result points into
// `path`, which Search::list needs to cut off the folder.
std::string_view last_name(std::string_view path) {
  return path.substr(path.find_last_of("\\/:") + 1);
}

/// `*` stands for any text, `?` for one character.
bool fits(std::string_view mask, std::string_view name) {
  // On a mismatch the last `*` takes one more character and matching resumes behind it. Mask "*AB"
  // on "AAB": B fails against the second A, so the star takes the first A and "AB" fits the rest.
  size_t m = 0, n = 0, star = std::string_view::npos, resume = 0;
  while (n < name.size()) {
    if (m < mask.size() && mask[m] == '*') {
      star = m++;
      resume = n;
    } else if (m < mask.size() && (mask[m] == '?' || mask[m] == name[n])) {
      ++m;
      ++n;
    } else if (star != std::string_view::npos) {
      m = star + 1;
      n = ++resume;
    } else {
      return false;
    }
  }
  return mask.find_first_not_of('*', m) == std::string_view::npos;
}

uint32_t attributes(const struct stat& status) {
  const uint32_t bits =
      (S_ISDIR(status.st_mode) ? kAttributeFolder : 0) | (status.st_mode & 0222 ? 0 : kAttributeReadOnly);
  return bits ? bits : kAttributePlain;
}

}  // namespace

Search::Search(const char* pattern) {
  if (!list(pattern)) m_error = last_error();
}

bool Search::list(const char* pattern) try {
  const std::string_view name = last_name(pattern);
  std::string folder(pattern, name.data());
  if (folder.empty()) folder = ".";
  // Without wildcards the folder is not listed. machine_path also accepts a last name that is
  // missing, so next() finds out whether it exists.
  if (name.find_first_of("*?") == std::string_view::npos) {
    if (!machine_path(pattern, m_folder)) return false;
    const size_t start = m_folder.rfind('/') + 1;
    if (!name.empty()) m_entries.emplace_back(std::string(), m_folder.substr(start));
    m_folder.resize(start);
    return true;
  }

  if (!machine_path(folder.c_str(), m_folder)) return false;
  m_folder += '/';
  const std::unique_ptr<DIR, int (*)(DIR*)> entries{opendir(m_folder.c_str()), closedir};
  if (!entries) return errno == ENOENT ? fail(kFolderMissing) : fail_errno();
  const std::string mask = upper(std::string(name));
  // "README.*" also has to find "README", and "*.*" names without a dot, so a mask that ends in
  // ".*" is tried without it as well.
  const std::string_view stem = std::string_view(mask).substr(0, mask.size() - 2 * mask.ends_with(".*"));
  while (const dirent* entry = readdir(entries.get())) {
    std::string shown;
    shown_name(entry->d_name, shown);
    shown = upper(std::move(shown));
    if (fits(mask, shown) || fits(stem, shown)) m_entries.emplace_back(std::move(shown), entry->d_name);
  }
  // readdir promises no order; this one goes by upper-case shown name, then by name on disk.
  std::sort(m_entries.begin(), m_entries.end());
  return true;
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

bool Search::next(FolderEntry& entry) try {
  while (m_position < m_entries.size()) {
    const std::string& disk = m_entries[m_position++].second;
    const std::string path = m_folder + disk;
    struct stat status;
    // stat follows links; lstat lets a link whose target is gone be listed as itself.
    if (stat(path.c_str(), &status) != 0 && lstat(path.c_str(), &status) != 0) continue;  // removed meanwhile
    entry.short_name = shown_name(disk, entry.name) ? std::string() : short_name(disk);
    entry.attributes = attributes(status);
    entry.size = S_ISDIR(status.st_mode) ? 0 : status.st_size;
    entry.written = file_time(status.st_mtim);
    m_error = kNoMoreFiles;
    return true;
  }
  // Once an entry was given, the end is kNoMoreFiles; before that it is the constructor's error or
  // kFileMissing.
  return fail(m_error ? m_error : +kFileMissing);
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

uint32_t attributes(const char* path) {
  std::string place;
  struct stat status;
  if (!machine_path(path, place)) return -1;
  if (stat(place.c_str(), &status) == 0) return attributes(status);
  adopt_errno();
  return -1;
}

bool create_folder(const char* path) {
  std::string place;
  return machine_path(path, place) && (mkdir(place.c_str(), 0777) == 0 || fail_errno());
}

bool remove_folder(const char* path) {
  std::string place;
  return machine_path(path, place) && (rmdir(place.c_str()) == 0 || fail_errno());
}

bool remove_file(const char* path) {
  std::string place;
  return machine_path(path, place) && (unlink(place.c_str()) == 0 || fail_errno());
}

bool copy_file(const char* from, const char* to) try {
  const Ref<File> source = open(from, kRead, kShareRead | kShareWrite, kOpenExisting);
  std::string place;
  struct stat status;
  if (!source || !machine_path(to, place)) return false;
  const int input = descriptor(*source);
  if (fstat(input, &status) != 0) return fail_errno();
  Replacement target(place, status.st_mode & 0777);
  if (!target) return false;
  ssize_t part;
  // With no offset given, sendfile advances the input's own position, so each round continues
  // where the last one ended; 0 means the end of the file.
  do part = sendfile(target.descriptor(), input, nullptr, 1 << 30);
  while (part > 0 || (part < 0 && errno == EINTR));
  // The times are set after the data, since writing would change them again.
  const timespec times[] = {status.st_atim, status.st_mtim};
  if (part < 0 || futimens(target.descriptor(), times) != 0) return fail_errno();
  return target.finish();
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

bool move_file(const char* from, const char* to) try {
  std::string source, target;
  if (!machine_path(from, source) || !machine_path(to, target)) return false;
  // machine_path gave both names the spelling on disk, so renaming "readme" to "README" would
  // change nothing unless the wanted spelling is put back.
  if (source == target)  // the new name differs only in case
    target.replace(target.rfind('/') + 1, std::string::npos, to_utf8(last_name(to)));
  if (rename(source.c_str(), target.c_str()) == 0) return true;
  // rename cannot cross file systems; the source is removed only once the copy has succeeded.
  return errno == EXDEV ? copy_file(from, to) && remove_file(from) : fail_errno();
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

bool temporary_folder(char* out, int capacity) try {
  std::error_code error;
  std::string folder = engine_path(std::filesystem::temp_directory_path(error));
  if (!folder.ends_with('\\')) folder += '\\';
  return error ? fail(kFolderMissing) : give(folder, out, capacity);
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

bool temporary_file(const char* folder, const char* prefix, char* out, int capacity) try {
  const std::string start(prefix, strnlen(prefix, 3));
  // A separator in the prefix would lead out of the folder.
  if (last_name(start) != start) return fail(kBadArgument);
  std::string place, created;
  if (!machine_path(folder, place)) return false;
  if (!create_fresh(place + '/' + to_utf8(start), ".tmp", 0600, created))
    return errno == ENOENT ? fail(kFolderMissing) : fail_errno();
  std::string path = folder;
  if (!path.ends_with('\\')) path += '\\';
  path += start + created.substr(created.size() - 9);
  if (give(path, out, capacity)) return true;
  // The caller never learns the name, so the file must not stay.
  unlink(created.c_str());
  return false;
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

}  // namespace platform
