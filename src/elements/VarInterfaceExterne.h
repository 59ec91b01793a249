#pragma once

#include <cstdint>

/// An element as component modules see it: they read and write a program's variables through it. What an
/// element hands out (CElement::piGetVariable) lives with it; who keeps it adds a reference.
class CVarInterfaceExterne {
 public:
  // clang-format off
#define RESERVE(n) virtual int32_t nReserve##n() { return 0; }
  virtual void AddRef() = 0;            // 0
  virtual void Release() = 0;           // 1
  RESERVE(2) RESERVE(3) RESERVE(4) RESERVE(5) RESERVE(6) RESERVE(7) RESERVE(8) RESERVE(9) RESERVE(10)
  RESERVE(11) RESERVE(12) RESERVE(13) RESERVE(14) RESERVE(15) RESERVE(16) RESERVE(17) RESERVE(18) RESERVE(19)
  RESERVE(20) RESERVE(21) RESERVE(22) RESERVE(23) RESERVE(24) RESERVE(25) RESERVE(26) RESERVE(27)
  virtual const char* pszGetNom() = 0;  // 28
#undef RESERVE
  // clang-format on

 protected:
  ~CVarInterfaceExterne() = default;
};
