/*
 * Hands out the installed display, which is never deleted here, or a built-in default.
 */
#include "platform/display.h"

#include <atomic>

namespace platform {
namespace {

std::atomic<Display*> installed;

}  // namespace

Display& display() {
  static Display none;
  Display* p = installed;
  return p ? *p : none;
}

void install(Display* display) {
  installed = display;
}

}  // namespace platform
