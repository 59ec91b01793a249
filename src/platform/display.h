#pragma once

#include <cstdint>
#include <vector>

namespace platform {

/// Everything that would need a display. This one gives the answers of a machine without; tests install one
/// of their own.
class Display {
 public:
  virtual ~Display() = default;

  virtual std::vector<uint32_t> keyboards() { return {}; }    // the low 16 bits are a language
  virtual uint32_t activate_keyboard(uint32_t) { return 0; }  // answers the former one
  virtual bool font_has_euro() { return false; }
};

Display& display();
void install(Display* display);  // null: back to the one without

}  // namespace platform
