#include "platform/resources.h"

#include <algorithm>
#include <charconv>
#include <mutex>
#include <new>
#include <string_view>

#include "platform/files/disk.h"
#include "platform/files/names.h"
#include "platform/folders.h"
#include "platform/paths.h"

namespace platform {

namespace {

constexpr const char* kVersion = "VERSION";

std::string text_of(const char* name) {
  const uintptr_t number = reinterpret_cast<uintptr_t>(name);
  return number <= 0xFFFF ? std::to_string(number) : name;
}

/// Takes the text up to a mark off the front.
std::string_view take(std::string_view& text, char mark) {
  const std::string_view part = text.substr(0, text.find(mark));
  text.remove_prefix(std::min(part.size() + 1, text.size()));
  return part;
}

}  // namespace

Resource ResourceFile::find(const char* type, const char* name) const try {
  const std::string wanted_type = text_of(type), wanted_name = text_of(name);
  for (const Entry& entry : m_entries)
    if (same(entry.name, wanted_name) && same(entry.type, wanted_type)) return entry.content;
  return {};
} catch (const std::bad_alloc&) {
  set_last_error(kNoMemory);
  return {};
}

std::shared_ptr<const ResourceFile> open_data(const char* path) try {
  const uint32_t bits = attributes(path);
  if (bits == 0xFFFFFFFF || bits & kAttributeFolder) return nullptr;
  const KeptError kept;
  const auto file = std::make_shared<ResourceFile>();
  std::string store;
  if (!machine_path((std::string(path) + ".res").c_str(), store) || !read_file(store, file->m_bytes))
    return file;

  std::string_view rest = file->m_bytes;
  for (std::string_view line; !(line = take(rest, '\n')).empty();) {
    const std::string type(take(line, '\t')), name(take(line, '\t'));
    size_t size = 0;
    std::from_chars(line.data(), line.data() + line.size(), size);
    file->m_entries.push_back({type, name, {nullptr, size}});
  }
  for (ResourceFile::Entry& entry : file->m_entries) {
    if (entry.content.size > rest.size()) break;  // cut short: what is not whole is missing
    entry.content.data = rest.data();
    rest.remove_prefix(entry.content.size);
  }
  return file;
} catch (const std::bad_alloc&) {
  set_last_error(kNoMemory);
  return {};
}

namespace {

/// Files that callers hold pointers into.
struct KeptFiles {
  struct File {
    std::string path;
    uint64_t written;
    std::shared_ptr<const ResourceFile> file;
  };
  std::mutex guard;
  std::vector<File> all;
};

KeptFiles& kept_files() {
  // Never destroyed: they are in use until the process ends, or the library.
  alignas(KeptFiles) static std::byte room[sizeof(KeptFiles)];
  static KeptFiles& files = *new (room) KeptFiles;
  return files;
}

}  // namespace

void release_resources() {
  std::lock_guard turn(kept_files().guard);
  kept_files().all = {};
}

Resource find(Module module, const char* type, const char* name) try {
  const KeptError none;
  char path[kMaxPath + 1];
  FolderEntry store;
  if (!file_of(module, path, sizeof path) || !Search((std::string(path) + ".res").c_str()).next(store))
    return {};

  std::lock_guard turn(kept_files().guard);
  std::vector<KeptFiles::File>& all = kept_files().all;
  auto kept = std::find_if(all.begin(), all.end(), [&](const KeptFiles::File& other) {
    return other.path == path && other.written == store.written;
  });
  if (kept == all.end()) kept = all.insert(kept, {path, store.written, open_data(path)});
  return kept->file ? kept->file->find(type, name) : Resource{};
} catch (const std::bad_alloc&) {
  set_last_error(kNoMemory);
  return {};
}

bool version_text(const char* path, const char* language_and_page, const char* key, std::string& text) try {
  const KeptError none;
  const auto file = open_data(path);
  const std::string name = std::string(language_and_page) + '\\' + key;
  const Resource found = file ? file->find(kVersion, name.c_str()) : Resource{};
  if (found) text.assign(static_cast<const char*>(found.data), found.size);
  return static_cast<bool>(found);
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

std::string version_languages(const char* path) try {
  const KeptError none;
  if (const auto file = open_data(path))
    for (const ResourceFile::Entry& entry : file->m_entries)
      if (same(entry.type, kVersion)) return entry.name.substr(0, entry.name.find('\\'));
  return {};
} catch (const std::bad_alloc&) {
  return {};
}

}  // namespace platform
