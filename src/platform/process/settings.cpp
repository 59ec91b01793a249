#include "platform/settings.h"

#include <new>

namespace platform {

Settings& settings() {
  // Never destroyed: threads may still ask while the process ends.
  alignas(Settings) static std::byte room[sizeof(Settings)];
  static Settings& only = *new (room) Settings;
  return only;
}

}  // namespace platform
