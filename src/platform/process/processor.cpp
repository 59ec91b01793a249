#include "platform/processor.h"

#include <cpuid.h>
#include <sys/mman.h>
#include <ucontext.h>
#include <unwind.h>
#include <xmmintrin.h>

#include <atomic>
#include <csetjmp>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <utility>

#include "platform/memory.h"
#include "platform/settings.h"
#include "platform/threads/thread_state.h"

namespace platform {

namespace {

// The first use of an ordinary thread-local object allocates, which a signal handler must not do.
#define IN_HANDLER [[gnu::tls_model("initial-exec")]] constinit thread_local
IN_HANDLER struct Guard* t_guard = nullptr;
IN_HANDLER class FaultStack* t_stack = nullptr;

/// One running guarded().
struct Guard {
  Guard(Translator translator, const void* frame) : outer(t_guard), translator(translator), frame(frame) {}
  ~Guard() { t_guard = outer; }

  Guard* const outer;
  const Translator translator;
  const void* const frame;
  Fault fault;
  bool reading_stack = false;
  sigjmp_buf place;
};

constexpr int kSignals[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL};
struct sigaction g_former[SIGSEGV + 1];

// --- Can an exception pass from the fault to the guard? ---

uint32_t read_uleb(const uint8_t*& at) {
  uint32_t value = 0;
  for (int shift = 0;; shift += 7) {
    const uint8_t byte = *at++;
    value |= static_cast<uint32_t>(byte & 0x7F) << shift;
    if (byte < 0x80) return value;
  }
}

template <class T>
T read(const uint8_t*& at) {
  T value;
  memcpy(&value, std::exchange(at, at + sizeof value), sizeof value);
  return value;
}

uint32_t read_encoded(uint8_t encoding, const uint8_t*& at) {
  constexpr uint8_t kForm = 0x0F, kUleb = 1, kTwoBytes = 2;
  if ((encoding & kForm) == kUleb) return read_uleb(at);
  return (encoding & kForm) == kTwoBytes ? read<uint16_t>(at) : read<uint32_t>(at);
}

/// Looks an instruction up in its function's table of throwing places. One that is missing there ends the
/// process when an exception comes by: the compiler was sure that none can.
bool may_throw(const uint8_t* table, uint32_t offset) {
  constexpr uint8_t kOmitted = 0xFF;
  if (const uint8_t landing_base = *table++; landing_base != kOmitted) read_encoded(landing_base, table);
  if (*table++ != kOmitted) read_uleb(table);
  const uint8_t encoding = *table++;
  const uint32_t length = read_uleb(table);
  for (const uint8_t* const end = table + length; table < end;) {
    const uint32_t start = read_encoded(encoding, table);
    const uint32_t size = read_encoded(encoding, table);
    read_encoded(encoding, table);  // landing pad
    read_uleb(table);               // action
    if (offset < start) return false;
    if (offset < start + size) return true;
  }
  return false;
}

struct Walk {
  const void* guard;
  bool interrupted = false;  // past the handler's own frames
  bool free = false;
};

_Unwind_Reason_Code visit(_Unwind_Context* frame, void* data) {
  auto& walk = *static_cast<Walk*>(data);
  int at_instruction = 0;  // else the address is that after a call
  const uint32_t address = _Unwind_GetIPInfo(frame, &at_instruction) - !at_instruction;
  walk.interrupted |= at_instruction != 0;
  if (!walk.interrupted) return _URC_NO_REASON;
  if (_Unwind_GetCFA(frame) > reinterpret_cast<uintptr_t>(walk.guard)) {
    walk.free = true;
    return _URC_NORMAL_STOP;
  }
  const void* const table = _Unwind_GetLanguageSpecificData(frame);
  if (!table || may_throw(static_cast<const uint8_t*>(table), address - _Unwind_GetRegionStart(frame))) {
    return _URC_NO_REASON;
  }
  return _URC_NORMAL_STOP;
}

bool can_throw_to(const void* guard) {
  Walk walk{guard};
  _Unwind_Backtrace(visit, &walk);
  return walk.free;
}

// --- The signal handler ---

/// Entered as if the faulting instruction had called it, so its exception runs every cleanup on the way.
[[gnu::force_align_arg_pointer]] void throw_fault() {
  asm volatile("fnclex; emms");  // the registers of an interrupted x87 expression
  t_guard->translator(t_guard->fault);
  std::abort();
}

void pass_on(int signal, siginfo_t* info, void* context) {
  const struct sigaction& former = g_former[signal];
  if (former.sa_flags & SA_SIGINFO) return former.sa_sigaction(signal, info, context);
  if (former.sa_handler != SIG_DFL && former.sa_handler != SIG_IGN) return former.sa_handler(signal);
  const bool sent = info->si_code <= 0;
  if (sent && former.sa_handler == SIG_IGN) return;
  sigaction(signal, &former, nullptr);  // a fault comes back at once
  if (sent) raise(signal);
}

uint32_t code_of(int signal, const siginfo_t& info) {
  switch (signal) {
    case SIGFPE:
      return kFaultDivision;
    case SIGILL:
      return kFaultInstruction;
    case SIGBUS:
      if (info.si_code == BUS_ADRALN) return kFaultAlignment;
  }
  return kFaultAccess;
}

/// Only an exhausted stack makes an access near its pointer fail: what is in use lies above.
bool is_stack_exhausted(uint32_t address, uint32_t stack) {
  constexpr uint32_t kPush = 64, kLargestFrame = 1 << 20;
  return address - (stack - kPush) < kLargestFrame && !writable(reinterpret_cast<void*>(stack - 4), 4);
}

void on_fault(int signal, siginfo_t* info, void* context) {
  Guard* const guard = t_guard;
  const bool sent_by_program = info->si_code <= 0;
  if (!guard || sent_by_program) return pass_on(signal, info, context);
  if (!std::exchange(guard->reading_stack, true)) {
    auto& registers = static_cast<ucontext_t*>(context)->uc_mcontext.gregs;
    const auto word = [&](int number) { return static_cast<uint32_t>(registers[number]); };
    const bool exhausted =
        signal == SIGSEGV && is_stack_exhausted(reinterpret_cast<uintptr_t>(info->si_addr), word(REG_ESP));
    guard->fault = {exhausted ? kFaultStack : code_of(signal, *info),
                    word(REG_EIP),
                    word(REG_EBP),
                    word(REG_EAX),
                    word(REG_EBX),
                    word(REG_ECX),
                    word(REG_EDX),
                    word(REG_ESI),
                    word(REG_EDI)};
    if (!exhausted && can_throw_to(guard->frame)) {
      // A call of throw_fault; the unwinder takes the byte before the return address for the calling one.
      constexpr uint32_t kBackwards = 0x400;
      registers[REG_ESP] -= 4;
      *reinterpret_cast<uint32_t*>(registers[REG_ESP]) = word(REG_EIP) + 1;
      registers[REG_EIP] = reinterpret_cast<uint32_t>(throw_fault);
      registers[REG_EFL] &= ~kBackwards;
      guard->reading_stack = false;
      return;
    }
  }
  siglongjmp(guard->place, 1);
}

constinit std::atomic<bool> g_installed = false;

void install() {
  static constinit std::mutex installing;
  std::lock_guard lock(installing);
  if (g_installed) return;
  struct sigaction action {};
  action.sa_sigaction = on_fault;
  action.sa_flags = SA_SIGINFO | SA_ONSTACK | SA_NODEFER;
  for (int signal : kSignals) {
    sigaction(signal, nullptr, &g_former[signal]);
    sigaction(signal, &action, nullptr);
  }
  g_installed = true;
}

/// The separate stack of one thread.
class FaultStack {
 public:
  FaultStack() {
    void* const block = mmap(nullptr, kSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (block == MAP_FAILED) return;
    stack_t stack{};
    stack.ss_sp = m_block = block;
    stack.ss_size = kSize;
    sigaltstack(&stack, &m_former);
  }
  ~FaultStack() {
    if (!m_block) return;
    sigaltstack(&m_former, nullptr);
    munmap(m_block, kSize);
  }

 private:
  static constexpr size_t kSize = 64 * 1024;
  void* m_block = nullptr;
  stack_t m_former;
};

void prepare_for_faults() {
  if (!g_installed) install();
  if (t_stack) return;
  ThreadState::current();  // whose end frees it
  t_stack = new FaultStack;
}

FloatControl float_control() {
  FloatControl control;
  asm volatile("fnstcw %0" : "=m"(control.x87));
  control.sse = _mm_getcsr();
  return control;
}

void set_float_control(const FloatControl& control) {
  asm volatile("fnclex; fldcw %0" : : "m"(control.x87));  // an old exception must not fire once unmasked
  _mm_setcsr(control.sse);
}

}  // namespace

void release_fault_stack() {
  delete std::exchange(t_stack, nullptr);
}

void release_fault_handlers() {
  if (!g_installed.exchange(false)) return;
  for (int signal : kSignals) {
    struct sigaction current;
    sigaction(signal, nullptr, &current);
    if (current.sa_sigaction == on_fault) sigaction(signal, &g_former[signal], nullptr);
  }
}

void detail::run_guarded(Translator translator, void (*work)(void*), void* data) {
  prepare_for_faults();
  const FloatControl control = float_control();
  Guard guard(translator, __builtin_frame_address(0));
  if (sigsetjmp(guard.place, 0) == 0) {
    t_guard = &guard;
    work(data);
  } else {
    t_guard = guard.outer;  // a fault of the translator is not for this guard
    set_float_control(control);
    translator(guard.fault);
  }
}

CpuId cpuid(uint32_t leaf) {
  if (settings().cpuid) return settings().cpuid(leaf);
  CpuId id;
  __get_cpuid(leaf, &id.eax, &id.ebx, &id.ecx, &id.edx);
  return id;
}

FloatMode::FloatMode() : m_former(float_control()) {
  constexpr uint16_t kDoublePrecision = 0x027F;
  constexpr uint32_t kMasked = 0x1F80;
  set_float_control({kDoublePrecision, kMasked});
}

FloatMode::~FloatMode() {
  set_float_control(m_former);
}

}  // namespace platform
