#include "platform/display.h"

#include <atomic>

#include "platform/processes.h"

namespace platform {
namespace {

std::atomic<Display*> installed;

}  // namespace

Answer Display::message_box(const Box& box) {
  debug_output((box.caption + ": " + box.text + "\n").c_str());
  return box.buttons == kAbortRetryIgnore ? kAnswerIgnore : kNotShown;
}

Display& display() {
  static Display none;
  Display* p = installed;
  return p ? *p : none;
}

void install(Display* display) {
  installed = display;
}

}  // namespace platform
