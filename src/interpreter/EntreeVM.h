#pragma once

#include "interpreter/VM.h"

/// Keeps a machine alive while its code may drop it.
class ReferenceVM {
 public:
  explicit ReferenceVM(CVM& vm) : m_vm(vm) { m_vm.AddRef(); }
  ~ReferenceVM() { m_vm.Release(); }
  ReferenceVM(const ReferenceVM&) = delete;
  ReferenceVM& operator=(const ReferenceVM&) = delete;

 private:
  CVM& m_vm;
};

/// Held while code of a machine runs for a caller outside of it: one thread at a time.
class EntreeVM {
 public:
  explicit EntreeVM(CVM& vm) : m_reference(vm), m_verrou(vm.m_clVerrou, std::defer_lock) {
    if (!(vm.m_nOptions & 1)) m_verrou.lock();
  }

 private:
  const ReferenceVM m_reference;
  std::unique_lock<std::recursive_mutex> m_verrou;
};
