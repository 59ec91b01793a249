#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/modules.h"

namespace platform {

struct Resource {
  const void* data = nullptr;  // null: missing, which is no error
  size_t size = 0;
  explicit operator bool() const { return data != nullptr; }
};

/// The resources of a module file. They lie beside it, in a file named like it with ".res" added: lines of
/// type, name and size separated by TABs, an empty line, then the bytes one after the other.
class ResourceFile {
 public:
  /// Types and names match in any case; one up to 0xFFFF is a number, not a pointer.
  Resource find(const char* type, const char* name) const;

 private:
  friend std::shared_ptr<const ResourceFile> open_data(const char* path);
  friend std::string version_languages(const char* path);
  struct Entry {
    std::string type, name;
    Resource content;
  };
  std::string m_bytes;
  std::vector<Entry> m_entries;
};

std::shared_ptr<const ResourceFile> open_data(const char* path);  // null: no such module file

/// The same for a loaded module; the bytes stay valid while it is loaded.
Resource find(Module, const char* type, const char* name);
void release_resources();  // at the end of the library: what find() has answered goes

/// Version texts; having none is the normal case. `language_and_page` is for example "040C04E4".
bool version_text(const char* path, const char* language_and_page, const char* key, std::string& text);
std::string version_languages(const char* path);  // the first one, or empty

}  // namespace platform
