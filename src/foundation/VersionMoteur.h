#pragma once

#include <cstdint>

/// The version stamp with its label, by which tools find it in the library file.
inline constexpr char kszVersionVI[] = "VersionVI: 01F160036b";
inline constexpr const char* kszTamponVersion = kszVersionVI + sizeof "VersionVI: " - 1;

/// What deployed projects are made for, and the oldest of them that still run.
constexpr uint32_t kVersionDeploiement = 10;
constexpr uint32_t kVersionDeploiementMinimale = 3;
