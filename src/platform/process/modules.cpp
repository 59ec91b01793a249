#include "platform/modules.h"

#include <dlfcn.h>
#include <elf.h>
#include <fcntl.h>
#include <link.h>

#include <climits>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <memory>
#include <mutex>
#include <new>
#include <string>
#include <string_view>

#include "platform/errors.h"
#include "platform/files/disk.h"
#include "platform/files/names.h"
#include "platform/paths.h"

namespace platform {

namespace {

/// A module of load().
struct Loaded {
  Module module;
  uint32_t count;
  Loaded* next;
};
constinit std::recursive_mutex g_loading;
constinit Loaded* g_loaded = nullptr;

Loaded** place_of(Module module) {
  Loaded** link = &g_loaded;
  while (*link && (*link)->module != module) link = &(*link)->next;
  return link;
}

/// The first module of the loader's list that fits; the list stands still meanwhile.
template <class Fits>
link_map* first_module(Fits fits) {
  struct Search {
    Fits& fits;
    link_map* found;
  } search{fits, nullptr};
  const auto look = [](dl_phdr_info*, size_t, void* data) {
    auto& search = *static_cast<Search*>(data);
    search.found = _r_debug.r_map;
    while (search.found && !search.fits(*search.found)) search.found = search.found->l_next;
    return 1;
  };
  dl_iterate_phdr(look, &search);
  return search.found;
}

/// Keeps a module loaded during one call. Empty, with error 126, for anything but a module's handle: the
/// loader itself believes every handle, and crashes on that of a library which was never opened by hand.
class Held {
 public:
  explicit Held(Module module) {
    const auto is_it = [&](const link_map& map) {
      return &map == module && snprintf(m_path, sizeof m_path, "%s", map.l_name) >= 0;
    };
    if (first_module(is_it)) m_handle.reset(dlopen(m_path, RTLD_LAZY | RTLD_NOLOAD));
    if (m_handle.get() != module) m_handle.reset();
    if (!m_handle) fail(kModuleMissing);
  }
  explicit operator bool() const { return m_handle != nullptr; }
  const char* path() const { return m_path; }  // as the loader has it; empty for the program

 private:
  struct Close {
    void operator()(void* handle) const { dlclose(handle); }
  };
  std::unique_ptr<void, Close> m_handle;
  char m_path[PATH_MAX];
};

Module module_of(const void* address) {
  Dl_info info;
  void* map = nullptr;
  return dladdr1(address, &info, &map, RTLD_DL_LINKMAP) ? map : nullptr;
}

std::string with_extension(std::string name) {
  const size_t file = name.find_last_of("\\/:") + 1;
  return name.find('.', file) == std::string::npos ? name + ".DLL" : name;
}

bool is_bare(const std::string& name) {
  return name.find_first_of("\\/:") == std::string::npos;
}

/// Whether a file is a shared object for this processor; the loader's own answer would only be a sentence.
bool is_module_file(const std::string& path) {
  const Descriptor file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
  if (!file) return fail_errno();
  Elf32_Ehdr header{};
  uint32_t size = 0;
  read_all(file.get(), &header, sizeof header, size);
  return (memcmp(header.e_ident, "\177ELF\1", 5) == 0 && header.e_type == ET_DYN &&
          header.e_machine == EM_386) ||
         fail(kBadModule);
}

std::filesystem::path program() {
  std::error_code ignored;
  return std::filesystem::read_symlink("/proc/self/exe", ignored);
}

/// What the loader must be given to load a module: the machine's path of its file, or a bare name that only
/// the system may know.
bool locate(const char* wanted, std::string& path) {
  const std::string name = with_extension(wanted);
  if (is_bare(name)) {
    if (const Held known(loaded(name.c_str())); known) {
      path = known.path();
      return true;
    }
  }
  std::error_code ignored;
  const auto is_file = [&](const std::string& place) {
    return machine_path(place.c_str(), path) && std::filesystem::is_regular_file(path, ignored);
  };
  if ((is_bare(name) && is_file(engine_path(program().parent_path()) + '\\' + name)) || is_file(name))
    return is_module_file(path);
  path = to_utf8(name);
  return is_bare(name) || fail(kModuleMissing);
}

bool notify(Module module, int reason) {
  const uint32_t error = last_error();
  const auto entry = reinterpret_cast<int (*)(Module, int)>(find(module, "module_entry"));
  set_last_error(error);
  return !entry || entry(module, reason) != 0;
}

bool drop(Loaded*& entry) {
  const std::unique_ptr<Loaded> gone(entry);
  entry = gone->next;
  return dlclose(gone->module) == 0;
}

}  // namespace

Module load(const char* name) try {
  std::lock_guard lock(g_loading);
  auto fresh = std::make_unique<Loaded>();
  const uint32_t error = last_error();
  std::string path;
  if (!locate(name, path)) return nullptr;
  const Module module = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
  set_last_error(module ? error : kModuleMissing);
  if (!module) return nullptr;
  if (Loaded* const known = *place_of(module)) {
    ++known->count;
    return module;
  }
  *fresh = {module, 1, g_loaded};
  g_loaded = fresh.release();
  if (notify(module, 1)) return module;
  drop(*place_of(module));
  fail(kModuleRefused);
  return nullptr;
} catch (const std::bad_alloc&) {
  fail(kNoMemory);
  return nullptr;
}

bool unload(Module module) {
  std::lock_guard lock(g_loading);
  Loaded* const entry = *place_of(module);
  if (!entry) return fail(kModuleMissing);
  if (--entry->count > 0) return dlclose(module) == 0;
  notify(module, 0);
  return drop(*place_of(module));
}

bool would_load(const char* name) try {
  const uint32_t error = last_error();
  std::string path;
  if (!locate(name, path)) return false;
  if (is_bare(path)) {
    void* const module = dlopen(path.c_str(), RTLD_LAZY | RTLD_LOCAL);
    if (!module) return fail(kModuleMissing);
    dlclose(module);
  }
  set_last_error(error);
  return true;
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

Module loaded(const char* name) try {
  if (!name) return _r_debug.r_map;
  const std::string wanted = with_extension(name);
  Module found = nullptr;
  if (is_bare(wanted)) {
    found = first_module([&](const link_map& map) {
      const std::string_view path = map.l_name;
      std::string file;
      from_utf8(path.substr(path.rfind('/') + 1), file);
      return same(file, wanted);
    });
  } else if (std::string path; machine_path(wanted.c_str(), path)) {
    found = dlopen(path.c_str(), RTLD_LAZY | RTLD_NOLOAD);
    if (found) dlclose(found);
  }
  if (!found) fail(kModuleMissing);
  return found;
} catch (const std::bad_alloc&) {
  fail(kNoMemory);
  return nullptr;
}

Module this_module() {
  return module_of(reinterpret_cast<void*>(this_module));
}

void* find(Module module, const char* entry) {
  const Held held(module);
  if (!held) return nullptr;
  // The loader also looks in the modules that this one needs.
  void* const found = dlsym(module, entry);
  if (found && module_of(found) == module) return found;
  fail(kEntryMissing);
  return nullptr;
}

void* find(Module module, uint16_t number) {
  char name[16];
  snprintf(name, sizeof name, "ordinal_%u", number);
  return find(module, name);
}

int file_of(Module module, char* out, int capacity) try {
  const Held held(module);
  if (!held) return 0;
  const std::string path =
      engine_path(*held.path() ? std::filesystem::absolute(held.path()).lexically_normal() : program());
  return give(path, out, capacity) ? path.size() : 0;
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

}  // namespace platform
