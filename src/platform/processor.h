#pragma once

#include <cstdint>
#include <type_traits>

namespace platform {

constexpr uint32_t kFaultAccess = 0xC0000005, kFaultAlignment = 0x80000002, kFaultInstruction = 0xC000001D,
                   kFaultDivision = 0xC0000094, kFaultStack = 0xC00000FD;

/// A processor fault with the registers at its place.
struct Fault {
  uint32_t code = 0, address = 0, ebp = 0, eax = 0, ebx = 0, ecx = 0, edx = 0, esi = 0, edi = 0;
};

/// Turns a fault into the caller's C++ exception; must leave by throwing.
using Translator = void (*)(const Fault&);

namespace detail {
void run_guarded(Translator translator, void (*work)(void*), void* data);
}  // namespace detail

/// Runs the work; a processor fault inside arrives here as the translator's exception, on the thread that
/// faulted. Where the stack cannot unwind (generated code, C functions, noexcept frames), destructors between
/// the fault and here do not run: keep guards close to the risky call and take no lock inside.
template <class F>
void guarded(Translator translator, F&& work) {
  using Work = std::remove_reference_t<F>;
  detail::run_guarded(
      translator, [](void* data) { (*static_cast<Work*>(data))(); },
      const_cast<void*>(static_cast<const void*>(&work)));
}

/// The same, answering false after a fault.
template <class F>
bool guarded(F&& work) {
  struct Faulted {};
  try {
    guarded([](const Fault&) { throw Faulted{}; }, work);
    return true;
  } catch (const Faulted&) {
    return false;
  }
}

struct CpuId {
  uint32_t eax = 0, ebx = 0, ecx = 0, edx = 0;
};
CpuId cpuid(uint32_t leaf);

/// The control words of both floating-point units.
struct FloatControl {
  uint16_t x87;
  uint32_t sse;
};

/// Until the end of its block: x87 at 53 bits, rounding to nearest, exceptions masked.
class FloatMode {
 public:
  FloatMode();
  ~FloatMode();
  FloatMode(const FloatMode&) = delete;
  FloatMode& operator=(const FloatMode&) = delete;

 private:
  FloatControl m_former;
};

// --- inside the layer only ---

/// Library end: puts the handlers back that were there before.
void release_fault_handlers();

}  // namespace platform
