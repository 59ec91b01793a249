#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace platform {

constexpr uint32_t kAttributeReadOnly = 1, kAttributeFolder = 0x10, kAttributePlain = 0x80;

struct FolderEntry {
  std::string name;
  std::string short_name;  // only when `name` cannot open the entry
  uint32_t attributes = 0;
  uint64_t size = 0;
  uint64_t written = 0;  // file time
};

/// The entries of a folder that fit a pattern in its last part (`*` and `?`, any case), sorted by name.
class Search {
 public:
  explicit Search(const char* pattern);
  /// First call: false with 2 nothing fits, 3 folder missing. Later: 18 over.
  bool next(FolderEntry& entry);

 private:
  bool list(const char* pattern);

  std::string m_folder;                                        // the machine's
  std::vector<std::pair<std::string, std::string>> m_entries;  // in upper case, on disk
  size_t m_position = 0;
  uint32_t m_error = 0;
};

uint32_t attributes(const char* path);  // all ones: unreadable
bool create_folder(const char* path);   // one level; 183 exists
bool remove_folder(const char* path);
/// A file that is open can be removed or replaced; open handles keep the old content.
bool remove_file(const char* path);
bool copy_file(const char* from, const char* to);  // overwrites; a failure leaves the former file
bool move_file(const char* from, const char* to);  // replaces an existing file in one step

bool temporary_folder(char* out, int capacity);  // ends with "\"
/// Creates an empty file of a fresh name that begins with the first three letters of the prefix.
bool temporary_file(const char* folder, const char* prefix, char* out, int capacity);

}  // namespace platform
