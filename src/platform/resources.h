#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

#include "platform/modules.h"

namespace platform {

struct Resource {
  const void* data = nullptr;  // null: missing, which is no error
  size_t size = 0;
  explicit operator bool() const { return data != nullptr; }
};

/// Types and names match in any case; a name up to 0xFFFF is a number, not a pointer. Valid while the module
/// is loaded.
Resource find(Module, const char* type, const char* name);

/// The resources of a module file that is not loaded.
class ResourceFile {
 public:
  Resource find(const char* type, const char* name) const;

 private:
  friend std::shared_ptr<const ResourceFile> open_data(const char* path);
  struct Store;
  std::shared_ptr<const Store> m_store;
};
std::shared_ptr<const ResourceFile> open_data(const char* path);  // null: no such module file

/// Version texts; having none is the normal case. `language_and_page` is for example "040C04E4".
bool version_text(const char* path, const char* language_and_page, const char* key, std::string& text);
std::string version_languages(const char* path);  // the first one, or empty

}  // namespace platform
