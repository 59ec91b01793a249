#include "platform/processor.h"

#include <sys/mman.h>
#include <unistd.h>

#include <csignal>

#include "platform/memory.h"
#include "platform/settings.h"

namespace {

using namespace platform;

void raise(const Fault& fault) {
  throw fault;
}

/// The sanitisers must leave these faults to the processor.
#define UNCHECKED [[gnu::noinline, gnu::no_sanitize("address", "undefined")]]

struct Machine {
  Machine() {
    page = static_cast<char*>(reserve(page_size()));
    short_file = static_cast<char*>(mmap(nullptr, 4096, PROT_READ, MAP_SHARED, fileno(tmpfile()), 0));
    // mov eax,1; mov ecx,2; mov edx,3; mov ebx,4; mov esi,5; mov edi,6; std; fldz; mov [page],eax
    code = static_cast<uint8_t*>(heap.allocate(64));
    uint8_t* at = code;
    for (int reg : {0, 1, 2, 3, 6, 7}) {
      *at++ = 0xB8 + reg;
      const int32_t value = reg + 1;
      at = std::copy_n(reinterpret_cast<const uint8_t*>(&value), 4, at);
    }
    at = std::copy_n("\xFD\xD9\xEE", 3, at);
    store = at;
    *at++ = 0xA3;
    memcpy(at, &page, 4);
  }

  ExecutableHeap heap;
  char* page;  // unreadable
  char* short_file;
  uint8_t *code, *store;
};

Machine& machine() {
  static Machine machine;
  return machine;
}

volatile int g_sink;  // keeps results alive
int g_cleaned;
struct Cleanup {
  ~Cleanup() { ++g_cleaned; }
};

UNCHECKED int peek(const volatile char* address) {
  Cleanup cleanup;
  return *address;
}
UNCHECKED int divide(int a, int b) {
  Cleanup cleanup;
  return a / b;
}
UNCHECKED long double add_to_fault(long double a, const volatile int* address) {
  Cleanup cleanup;
  return a + *address;
}
UNCHECKED int peek_noexcept(const volatile char* address) noexcept {
  Cleanup cleanup;
  return *address;
}

struct Case {
  const char* name;
  void (*work)();
  uint32_t code;
  bool unwinds;
};
const Case kCases[] = {
    {"read", [] { peek(machine().page); }, kFaultAccess, true},
    {"past the end of a file", [] { peek(machine().short_file); }, kFaultAccess, true},
    {"division by zero", [] { g_sink = divide(1, 0); }, kFaultDivision, true},
    {"quotient too large", [] { g_sink = divide(INT32_MIN, -1); }, kFaultDivision, true},
    {"x87 expression", [] { g_sink = add_to_fault(1, reinterpret_cast<int*>(machine().page)); }, kFaultAccess,
     true},
    {"illegal instruction",
     [] {
       Cleanup cleanup;
       asm volatile("ud2");
     },
     kFaultInstruction, false},
    {"noexcept", [] { peek_noexcept(machine().page); }, kFaultAccess, false},
    {"C function",
     [] {
       Cleanup cleanup;
       g_sink = strtol(machine().page, nullptr, 10);
     },
     kFaultAccess, false},
    {"generated code", [] { reinterpret_cast<void (*)()>(machine().code)(); }, kFaultAccess, false},
    {"wild call", [] { reinterpret_cast<void (*)()>(machine().page)(); }, kFaultAccess, false},
};

uint16_t x87_control() {
  uint16_t control;
  asm volatile("fnstcw %0" : "=m"(control));
  return control;
}

void fault_in_every_way() {
  FloatMode mode;
  volatile long double one = 1;
  for (const Case& c : kCases) {
    for (int round = 0; round < 50; ++round) {
      g_cleaned = 0;
      uint32_t code = 0;
      try {
        guarded(raise, c.work);
      } catch (const Fault& fault) {
        code = fault.code;
      }
      ASSERT_EQ(code, c.code) << c.name;
      ASSERT_EQ(g_cleaned, c.unwinds) << c.name;
      ASSERT_EQ(x87_control(), 0x027F) << c.name;
      ASSERT_EQ(((one + 1) * (one + 2)) / ((one + 3) - (one + 1) * one), 3) << c.name;
    }
  }
}

TEST(Processor, FaultsArriveAsExceptionsOnEveryThread) {
  fault_in_every_way();
  std::thread(fault_in_every_way).join();
  fault_in_every_way();
}

TEST(Processor, AFaultCarriesTheRegisters) {
  try {
    guarded(raise, reinterpret_cast<void (*)()>(machine().code));
    FAIL();
  } catch (const Fault& fault) {
    EXPECT_EQ(fault.address, reinterpret_cast<uintptr_t>(machine().store));
    const uint32_t registers[] = {fault.eax, fault.ecx, fault.edx, fault.ebx, fault.esi, fault.edi};
    EXPECT_THAT(registers, testing::ElementsAre(1, 2, 3, 4, 7, 8));
  }
}

TEST(Processor, GuardsNest) {
  std::string order;
  EXPECT_FALSE(guarded([&] {
    EXPECT_FALSE(guarded([] { peek(machine().page); }));
    EXPECT_FALSE(guarded([] { peek_noexcept(machine().page); }));
    EXPECT_TRUE(guarded([&] { order += "quiet "; }));
    EXPECT_THROW(guarded([] { throw 7; }), int);
    // A fault of the translator belongs to the outer guard.
    order += "outer";
    guarded([](const Fault&) { peek(machine().page); }, [] { peek_noexcept(machine().page); });
    order += " never";
  }));
  EXPECT_EQ(order, "quiet outer");
}

TEST(Processor, AFaultOutsideAnyGuardEndsTheProcess) {
  testing::GTEST_FLAG(death_test_style) = "threadsafe";
  EXPECT_FALSE(guarded([] { peek(machine().page); }));
  EXPECT_DEATH(peek(machine().page), "SEGV");
}

UNCHECKED int recurse(int depth) {
  volatile char frame[500];
  frame[depth % 500] = 1;
  return depth < 0 ? 0 : recurse(depth + 1) + frame[0];
}

TEST(Processor, AnExhaustedStackComesBackToTheGuard) {
  const auto exhaust = [] {
    for (int round = 0; round < 3; ++round) {
      uint32_t code = 0;
      try {
        guarded(raise, [] { recurse(0); });
      } catch (const Fault& fault) {
        code = fault.code;
      }
      EXPECT_EQ(code, kFaultStack);
    }
  };
  exhaust();
  std::thread(exhaust).join();
}

TEST(Processor, LibraryEndPutsTheFormerHandlersBack) {
  struct sigaction former, current;
  sigaction(SIGSEGV, nullptr, &former);
  for (int round = 0; round < 2; ++round) {
    EXPECT_FALSE(guarded([] { peek(machine().page); }));
    release_fault_handlers();
    release_fault_handlers();
    sigaction(SIGSEGV, nullptr, &current);
    EXPECT_EQ(current.sa_sigaction, former.sa_sigaction);
  }
}

TEST(Processor, CpuidIsReplaceable) {
  EXPECT_GE(cpuid(0).eax, 1u);
  Override fixed{settings().cpuid, [](uint32_t leaf) { return CpuId{leaf, 1, 2, 3}; }};
  EXPECT_EQ(cpuid(9).eax, 9u);
}

}  // namespace
