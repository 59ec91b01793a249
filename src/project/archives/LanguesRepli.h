#pragma once

#include <cstdint>
#include <span>

/// The languages (nation numbers) whose parts stand in for those of a missing one, in their order.
std::span<const uint8_t> LanguesRepli(uint32_t nLangue);
