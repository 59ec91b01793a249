#pragma once

#include <cstdint>

/// What the engine runs for: 0, 6, 20 or kModeWeb. Set by the host before the project starts.
constexpr int32_t kModeWeb = 30;
inline int32_t gnModePlateforme = 0;
