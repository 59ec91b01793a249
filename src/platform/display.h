#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace platform {

enum Buttons : uint32_t { kOk, kOkCancel, kAbortRetryIgnore, kYesNoCancel, kYesNo };
enum Answer : int {
  kNotShown,
  kAnswerOk,
  kAnswerCancel,
  kAnswerAbort,
  kAnswerRetry,
  kAnswerIgnore,
  kAnswerYes,
  kAnswerNo
};
enum Icon : uint32_t {
  kNoIcon = 0,
  kIconError = 0x10,
  kIconQuestion = 0x20,
  kIconWarning = 0x30,
  kIconNote = 0x40
};

struct Box {
  std::string text, caption;
  Buttons buttons = kOk;
  Icon icon = kNoIcon;
  uint32_t owner = 0;
};

/// Everything that would need a display. This one gives the answers of a machine without; tests install one
/// of their own.
class Display {
 public:
  virtual ~Display() = default;

  virtual Answer message_box(const Box&);                     // here it goes to the standard error
  virtual std::vector<uint32_t> keyboards() { return {}; }    // the low 16 bits are a language
  virtual uint32_t activate_keyboard(uint32_t) { return 0; }  // answers the former one
  virtual bool font_has_euro() { return false; }
};

Display& display();
void install(Display* display);  // null: back to the one without

}  // namespace platform
