#include <gtest/gtest.h>

#include "support/Sandbox.h"

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  support::Sandbox sandbox;
  return RUN_ALL_TESTS();
}
