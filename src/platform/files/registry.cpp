#include "platform/registry.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <map>
#include <new>
#include <string_view>
#include <utility>

#include "platform/errors.h"
#include "platform/files/disk.h"
#include "platform/files/names.h"
#include "platform/paths.h"

namespace platform {

namespace {

struct Value {
  std::string name;
  uint32_t type = 0;
  std::string data;
};
struct Folder {
  std::string path;
  std::map<std::string, Value> values;  // by upper-case name
};
using Tree = std::map<std::string, Folder>;  // by upper-case path

struct OpenKey : Key {
  OpenKey(const char* root, std::string key) : file(root), path(std::move(key)) {}
  const char* const file;  // of its root
  const std::string path;
};

const OpenKey& opened(const Key& key) {
  return static_cast<const OpenKey&>(key);
}

// Each root is a file of lines: "[path]" for a key, then "name<TAB>type<TAB>value" for each of its values.

constexpr char kHex[] = "0123456789ABCDEF";

/// Control characters and "%" become "%0A", so that everything stays on its line.
std::string escaped(std::string_view bytes) {
  std::string text;
  for (const uint8_t c : bytes) {
    if (c == '%' || c < ' ') {
      text.append({'%', kHex[c >> 4], kHex[c & 15]});
    } else {
      text += static_cast<char>(c);
    }
  }
  return text;
}

std::string unescaped(std::string_view text) {
  const auto digit = [](char c) { return std::min<size_t>(std::string_view(kHex).find(c), 15); };
  std::string bytes;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '%' && i + 2 < text.size()) {
      bytes += static_cast<char>(digit(text[i + 1]) << 4 | digit(text[i + 2]));
      i += 2;
    } else {
      bytes += text[i];
    }
  }
  return bytes;
}

std::string_view take(std::string_view& text, char end) {
  const std::string_view part = text.substr(0, text.find(end));
  text.remove_prefix(std::min(part.size() + 1, text.size()));
  return part;
}

Tree parsed(std::string_view text) {
  Tree tree;
  Folder* folder = nullptr;
  while (!text.empty()) {
    std::string_view line = take(text, '\n');
    if (line.starts_with('[')) {
      const std::string path = unescaped(line.substr(1, line.rfind(']') - 1));
      folder = &tree.try_emplace(upper(path), Folder{path, {}}).first->second;
    } else if (folder && !line.empty()) {
      Value value;
      value.name = unescaped(take(line, '\t'));
      value.type = atoi(std::string(take(line, '\t')).c_str());
      value.data = unescaped(line);
      folder->values[upper(value.name)] = value;
    }
  }
  return tree;
}

std::string written(const Tree& tree) {
  std::string text;
  for (const auto& [key, folder] : tree) {
    text += '[' + escaped(folder.path) + "]\n";
    for (const auto& [name, value] : folder.values) {
      text += escaped(value.name) + '\t' + std::to_string(value.type) + '\t' + escaped(value.data) + '\n';
    }
  }
  return text;
}

std::string file_path(const char* root) {
  return home_folder() + '/' + root;
}

/// Read afresh each time: other programs write while this one runs.
Tree load(const char* root) {
  const KeptError kept;
  std::string text;
  read_file(file_path(root), text);
  return parsed(text);
}

/// Lets `edit` change the tree while no other program does.
template <class Edit>
bool change(const char* root, Edit edit) {
  const std::string path = file_path(root);
  const Descriptor turn = take_turn(path);
  if (!turn) return false;
  Tree tree = load(root);
  if (!edit(tree)) return false;
  const std::string text = written(tree);
  Replacement file(path);
  uint32_t done = 0;
  return file && write_all(file.descriptor(), text.data(), text.size(), done) && file.finish();
}

/// Makes a key and those above it.
void make(Tree& tree, const std::string& path) {
  for (size_t end = 0; end != std::string::npos;) {
    end = path.find('\\', end + 1);
    const std::string part = path.substr(0, end);
    tree.try_emplace(upper(part), Folder{part, {}});
  }
}

/// The values of a key that is still there.
Folder* folder_of(Tree& tree, const OpenKey& key) {
  const auto found = tree.find(upper(key.path));
  return found == tree.end() ? nullptr : &found->second;
}

}  // namespace

Ref<Key> user_root() {
  return Ref<Key>(new OpenKey("User.registry", ""));
}

Ref<Key> machine_root() {
  return Ref<Key>(new OpenKey("Machine.registry", ""));
}

Ref<Key> open_key(const Ref<Key>& parent, const char* path, bool create) try {
  const Ref<Key> above = parent ? parent : user_root();
  const char* root = opened(*above).file;
  std::string full = opened(*above).path;
  for (std::string_view rest = path; !rest.empty();) {
    const std::string_view part = take(rest, '\\');
    if (!part.empty()) full.append(full.empty() ? "" : "\\").append(part);
  }
  const auto there = [&](const Tree& tree) { return full.empty() || tree.contains(upper(full)); };
  if (!there(load(root))) {
    const bool made = create && change(root, [&](Tree& tree) {
                        make(tree, full);
                        return true;
                      });
    if (!made) {
      if (!create) set_last_error(kFileMissing);
      return nullptr;
    }
  }
  return Ref<Key>(new OpenKey(root, full));
} catch (const std::bad_alloc&) {
  set_last_error(kNoMemory);
  return nullptr;
}

bool key_at(const Ref<Key>& key, uint32_t index, std::string& name) try {
  const OpenKey& own = opened(*key);
  const std::string start = own.path.empty() ? "" : upper(own.path) + '\\';
  const Tree tree = load(own.file);
  for (auto it = tree.lower_bound(start); it != tree.end() && it->first.starts_with(start); ++it) {
    if (it->first.find('\\', start.size()) != std::string::npos || index--) continue;
    name = it->second.path.substr(start.size());
    return true;
  }
  return fail(kNoMoreEntries);
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

bool read_value(const Ref<Key>& key, const char* name, uint32_t& type, void* data, uint32_t& size) try {
  Tree tree = load(opened(*key).file);
  Folder* folder = folder_of(tree, opened(*key));
  if (!folder || !folder->values.contains(upper(name))) return fail(kFileMissing);
  const Value& value = folder->values[upper(name)];
  const std::string& bytes = value.data;
  type = value.type;
  const uint32_t length = bytes.size() + (type == kValueText ? 1 : 0);
  const uint32_t room = std::exchange(size, length);
  if (!data) return true;
  if (room < length) return fail(kMoreData);
  memcpy(data, bytes.c_str(), length);
  return true;
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

bool write_value(const Ref<Key>& key, const char* name, uint32_t type, const void* data, uint32_t size) try {
  std::string bytes(static_cast<const char*>(data), size);
  if (type == kValueText) bytes.resize(strlen(bytes.c_str()));
  return change(opened(*key).file, [&](Tree& tree) {
    Folder* folder = folder_of(tree, opened(*key));
    if (!folder) return fail(kFileMissing);
    folder->values[upper(name)] = {name, type, bytes};
    return true;
  });
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

}  // namespace platform
