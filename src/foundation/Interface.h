#pragma once

#include <cstdint>

/// The first six operations of every interface that is handed to component modules.
class IInterfaceModule {
 public:
  virtual uint32_t nGetVersion() { return 1; }            // 0
  virtual uint32_t nGetVersionCompatible() { return 1; }  // 1: the oldest one that still works with it
  virtual uint32_t nGetModule() { return 0; }             // 2: the engine
  virtual void ReserveTete1() {}                          // 3
  virtual void ReserveTete2() {}
  virtual void ReserveTete3() {}  // 5

 protected:
  IInterfaceModule() = default;
  ~IInterfaceModule() = default;
};
