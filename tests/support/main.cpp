#include <gtest/gtest.h>

#include "support/Sandbox.h"

/// A thread that ends at the same moment as the process may not come to giving its state back.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
  return "leak:platform::start(\n";
}

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  support::Sandbox sandbox;
  return RUN_ALL_TESTS();
}
