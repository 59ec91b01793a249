/*
 * Translates paths between the engine's form, with drives, shares and backslashes, and the
 * machine's, and answers questions about drives and special folders. On the way in, locate() makes
 * a path absolute and finds the folder behind its root; machine_path then adds the rest and
 * corrects its case against the disk, name by name. engine_path goes the other way. Both depend on
 * any_mapped, which takes the drives from the settings or else from the environment.
 */
#include "platform/paths.h"

#include <dirent.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <new>
#include <string_view>

#include "platform/files/disk.h"
#include "platform/files/names.h"
#include "platform/settings.h"

namespace platform {

namespace {

// "/" becomes empty, so that a name can follow as "/name"; machine_path turns an empty result back
// into "/".
std::string_view without_slash(std::string_view folder) {
  while (folder.ends_with('/')) folder.remove_suffix(1);
  return folder;
}

/// Calls `visit(root, folder)` for each drive and share beside C:, which is always the root of the file
/// system, until one answers true. Without tables of its own, so that paths still work while the process
/// ends.
template <class Visit>
bool any_mapped(Visit visit) {
  const auto& fixed = settings().drives;
  if (!fixed.empty())
    return std::any_of(fixed.begin(), fixed.end(),
                       [&](const auto& drive) { return visit(drive.first, without_slash(drive.second)); });
  // "T:=/some/folder;\\server\share=/other"
  static const char* const environment = getenv("KOVALIN_DRIVES");
  for (std::string_view rest = environment ? environment : ""; !rest.empty();) {
    const std::string_view entry = rest.substr(0, rest.find(';'));
    rest.remove_prefix(std::min(entry.size() + 1, rest.size()));
    const size_t equals = entry.find('=');
    std::string root;
    from_utf8(entry.substr(0, equals), root);
    if (equals != std::string_view::npos && visit(root, without_slash(entry.substr(equals + 1)))) return true;
  }
  return false;
}

/// The machine's folder behind "X:" or "\\server\share", without a final "/".
bool folder_behind(std::string_view root, std::string& folder) {
  folder.clear();
  // C: is tested first and leaves `folder` empty, which stands for the root of the file system; a
  // mapping for C: has no effect here.
  return same(root, "C:") || any_mapped([&](const std::string& name, std::string_view place) {
           if (!same(name, root)) return false;
           folder = place;
           return true;
         }) ||
         fail(kFolderMissing);
}

// Leaves out the backslash behind the root: 2 for "C:\a", 14 for "\\server\share\x", 0 for "\a"
// and "a".
size_t root_length(std::string_view path) {
  if (path.size() >= 2 && path[1] == ':') return 2;
  if (!path.starts_with("\\\\")) return 0;
  const size_t share = path.find('\\', 2);
  return share == std::string_view::npos ? path.size() : std::min(path.find('\\', share + 1), path.size());
}

bool current(std::string& folder) try {
  if (settings().current_folder) {
    folder = *settings().current_folder;
    return true;
  }
  char path[PATH_MAX];
  if (!getcwd(path, sizeof path)) return fail_errno();
  folder = engine_path(path);
  return true;
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

bool absolute(const char* path, std::string& full) try {
  if (!path || !*path) return fail(kFolderMissing);
  std::string text = path;
  std::replace(text.begin(), text.end(), '/', '\\');
  size_t root = root_length(text);
  // For a bare "C:", text[2] is the string's final zero, so it counts as relative to the current
  // folder.
  if (root == 0 || (root == 2 && text[2] != '\\')) {
    std::string base;
    if (!current(base)) return false;
    const size_t base_root = root_length(base);
    if (root == 2 && !same(text.substr(0, 2), base.substr(0, base_root)))
      base = text.substr(0, 2);  // only one drive has a current folder
    else if (text[0] == '\\')
      base.resize(base_root);
    // With "C:\games" current, "b" becomes "C:\games\b", "\b" becomes "C:\\b", whose empty part is
    // dropped below, and "D:b" becomes "D:\b".
    text = base + '\\' + text.substr(root);
    root = root_length(text);
  }

  full = text.substr(0, root);
  // ".." cuts at the last backslash but never into the root: "C:\a\..\.." ends the loop as "C:".
  for (size_t at = root; at < text.size();) {
    const size_t end = std::min(text.find('\\', at), text.size());
    const std::string_view part = std::string_view(text).substr(at, end - at);
    at = end + 1;
    if (part == "..")
      full.resize(std::max(root, std::min(full.rfind('\\'), full.size())));
    else if (!part.empty() && part != ".")
      (full += '\\') += part;
  }
  const bool drive = full.size() == 2;
  // A bare drive needs its backslash; elsewhere a final one is kept if the path had it.
  if (drive || (text.back() == '\\' && full.back() != '\\')) full += '\\';
  return full.size() <= kMaxPath || fail(kNameTooLong);
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

/// The absolute form of a path, the length of its root and the machine's folder behind that.
bool locate(const char* path, std::string& full, size_t& root, std::string& folder) try {
  if (!absolute(path, full)) return false;
  root = root_length(full);
  return folder_behind(std::string_view(full).substr(0, root), folder);
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

/// Replaces the name that ends `path` by the one on disk that differs only in case, the first in byte order.
bool correct_case(std::string& path) {
  const size_t name = path.rfind('/') + 1;
  // The comparison is made in the engine's code page, so the name is converted back from UTF-8.
  // Reading a whole folder is slow, and machine_path asks for it only when lstat did not find the
  // name.
  std::string wanted;
  from_utf8(std::string_view(path).substr(name), wanted);
  wanted = upper(wanted);
  DIR* folder = opendir(path.substr(0, name).c_str());
  if (!folder) return false;
  std::string found;
  while (const dirent* entry = readdir(folder))
    if (is_named(entry->d_name, wanted) && (found.empty() || entry->d_name < found)) found = entry->d_name;
  closedir(folder);
  if (found.empty()) return false;
  path.replace(name, std::string::npos, found);
  return true;
}

// Does not follow links, so a link without a target counts as present. machine_path reads the
// errno that lstat leaves.
bool is_there(const std::string& path) {
  struct stat unused;
  return lstat(path.c_str(), &unused) == 0;
}

struct Home {
  char path[PATH_MAX];  // needs no destructor: it is read until the process ends
  Home();
};

Home::Home() {
  namespace fs = std::filesystem;
  fs::path home;
  if (const char* wish = getenv("KOVALIN_HOME"); wish && *wish) {
    home = wish;
  } else {
    const char* user = getenv("HOME");
    // An unset or empty HOME falls back to the account's folder in the user database.
    const passwd* account = user && *user ? nullptr : getpwuid(getuid());
    home = fs::path(account ? account->pw_dir : user ? user : "/") / ".kovalin";
  }
  std::error_code ignored;  // whoever uses the folder reports what is wrong with it
  home = fs::absolute(home, ignored);
  // Parents get the usual permissions, the folder itself is for its owner only; existing ones stay
  // as they are.
  fs::create_directories(home.parent_path(), ignored);
  mkdir(home.c_str(), 0700);
  snprintf(path, sizeof path, "%s", home.c_str());
}

bool kept_folder(const char* name, char* out, int capacity) try {
  const std::string folder = home_folder() + '/' + name;
  if (mkdir(folder.c_str(), 0700) != 0 && errno != EEXIST) return fail_errno();
  return give(engine_path(folder), out, capacity);
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

}  // namespace

int full_path(const char* path, char* out, int capacity) {
  std::string full;
  if (!absolute(path, full)) return 0;
  const int length = full.size();
  // The length excludes the final zero. For "C:\a" a capacity of 4 returns 5, the size needed, and
  // a capacity of 5 returns 4; 0 means failure.
  if (capacity <= length) return length + 1;
  return give(full, out, capacity) ? length : 0;
}

bool current_folder(char* out, int capacity) {
  std::string folder;
  return current(folder) && give(folder, out, capacity);
}

bool set_current_folder(const char* path) try {
  std::string folder;
  if (!machine_path(path, folder)) return false;
  if (!settings().current_folder) return chdir(folder.c_str()) == 0 || fail_errno();
  settings().current_folder = engine_path(folder);
  return true;
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

uint32_t drive_type(const char* root) {
  std::string full, folder;
  size_t length;
  return !locate(root, full, length, folder) ? kDriveUnknown : full[1] == ':' ? kDriveFixed : kDriveNetwork;
}

int drives(char* out, int capacity) try {
  std::string letters = "C";
  any_mapped([&](const std::string& name, std::string_view) {
    if (name.size() == 2 && name[1] == ':') letters += upper(name.substr(0, 1));
    // False keeps any_mapped going through the remaining drives.
    return false;
  });
  std::sort(letters.begin(), letters.end());
  letters.erase(std::unique(letters.begin(), letters.end()), letters.end());
  // Four bytes a drive, as "C:\" with its zero, then one more zero: C and T have length 8 and need
  // a capacity of 9.
  const int length = 4 * letters.size();
  if (capacity <= length) return length + 1;
  for (char letter : letters) {
    const char root[] = {letter, ':', '\\', '\0'};
    out = std::copy(std::begin(root), std::end(root), out);
  }
  *out = '\0';
  return length;
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

uint32_t volume_serial(const char* root) {
  std::string full, folder;
  size_t length;
  // Depends on the folder behind the root, so two drives on the same folder share a number.
  return locate(root, full, length, folder) ? hash(folder) : 0;
}

bool special_folder(uint32_t number, char* out, int capacity) try {
  if (settings().special_folder) {
    const std::optional<std::string> folder = settings().special_folder(number);
    return folder ? give(*folder, out, capacity) : fail(kFileMissing);
  }
  switch (number) {
    case kFolderUserData:
      return kept_folder("UserData", out, capacity);
    case kFolderCommonData:
      return kept_folder("CommonData", out, capacity);
    case kFolderPrograms:
      return kept_folder("Programs", out, capacity);
    case kFolderCommonPrograms:
      return kept_folder("CommonPrograms", out, capacity);
  }
  return fail(kFileMissing);
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

bool system_folder(char* out, int capacity) {
  return kept_folder("System", out, capacity);
}

// True also when just the last name is missing, so that files and folders can be created; a
// missing folder before it fails with kFolderMissing.
bool machine_path(const char* path, std::string& out) try {
  std::string full;
  size_t root;
  if (!locate(path, full, root, out)) return false;
  // `settled` is the length of the front part whose spelling is final, at first the mapped folder.
  size_t settled = out.size();
  out += to_utf8(std::string_view(full).substr(root));
  std::replace(out.begin() + settled, out.end(), '\\', '/');
  out.resize(without_slash(out).size());
  if (out.empty()) out = "/";
  if (is_there(out)) return true;
  if (settled > 0 && !is_there(out.substr(0, settled)) && errno == ENOENT) return fail(kFolderMissing);

  while (settled < out.size()) {
    const size_t end = std::min(out.find('/', settled + 1), out.size());
    std::string part = out.substr(0, end);
    if (!is_there(part)) {
      if (errno == ENOTDIR) return fail(kFolderMissing);
      if (errno == ENAMETOOLONG) return fail(kNameTooLong);
      if (errno != ENOENT) return true;  // the caller's own request meets the same obstacle and reports it
      // With "/data" settled in "/data/Maps/a.txt", "/data/Maps" is tested first and may become
      // "/data/maps" here.
      if (correct_case(part))
        out.replace(0, end, part);
      else
        return end == out.size() || fail(kFolderMissing);
    }
    // The name on disk may differ in length from the wanted one, as with a short name.
    settled = part.size();
  }
  return true;
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

std::string engine_path(const std::string& path) {
  std::string engine = "C:";
  size_t covered = 0;
  any_mapped([&](const std::string& name, std::string_view folder) {
    const bool within =
        path.starts_with(folder) && (path.size() == folder.size() || path[folder.size()] == '/');
    // The longest folder wins: with T: on "/data" and U: on "/data/maps", "/data/maps/a" becomes
    // "U:\a". The test for "/" above keeps "/database" out of T:.
    if (within && folder.size() > covered && !same(name, "C:")) {
      engine = name;
      covered = folder.size();
    }
    return false;
  });
  for (size_t at = covered; at < path.size();) {
    const size_t end = std::min(path.find('/', at), path.size());
    const std::string_view part = std::string_view(path).substr(at, end - at);
    at = end + 1;
    if (part.empty()) continue;
    // A name that cannot be shown is replaced by its short name, which is_named accepts on the way
    // back.
    std::string name;
    (engine += '\\') += shown_name(part, name) ? name : short_name(part);
  }
  if (engine.size() == 2) engine += '\\';
  return engine;
}

std::string home_folder() {
  // Worked out at the first call; later changes to the environment have no effect.
  static const Home home;
  return home.path;
}

}  // namespace platform
