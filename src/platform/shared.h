#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/ref.h"
#include "platform/waits.h"

namespace platform {

struct Zone : Counted {};

/// Named memory that processes share, at first 0. The name lives until the last zone and view of any process
/// are gone. A peer can change or shorten a zone while it is read: copy headers once, compare with size(),
/// and read inside guarded().
Ref<Zone> create_zone(const Name&, size_t size);  // joins an existing name, of whatever size; joined() tells
Ref<Zone> open_zone(const Name&);                 // 2 when nobody holds it
bool joined(const Zone&);
void* view(Zone&, bool read_only);  // all of it; null on failure
bool unview(void* address);         // 87: no view starts there
size_t size(const Zone&);
bool owner_trusted(const Zone&);  // made by this account or the administrator

}  // namespace platform
