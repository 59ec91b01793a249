#pragma once

#include <cstdint>
#include <string>

#include "platform/ref.h"

namespace platform {

/// Settings that all programs of an account (or of the machine) share, in a tree of keys with values. Names
/// match in any case and stay as they were written. An empty registry is normal.
struct Key : Counted {};

enum ValueType : uint32_t { kValueText = 1, kValueBytes = 3, kValueNumber = 4, kValueTexts = 7 };

Ref<Key> user_root();
Ref<Key> machine_root();
/// The path may have several parts. Null parent: the user's root. Missing: 2.
Ref<Key> open_key(const Ref<Key>& parent, const char* path, bool create);

/// The name of a sub-key; their order stays the same. Past the last: 259.
bool key_at(const Ref<Key>& key, uint32_t index, std::string& name);

/// `size` is the room, then the true length, which a text's final NUL is part of. Null data: only type and
/// length. 2 missing, 234 too small.
bool read_value(const Ref<Key>& key, const char* name, uint32_t& type, void* data, uint32_t& size);
bool write_value(const Ref<Key>& key, const char* name, uint32_t type, const void* data, uint32_t size);

}  // namespace platform
