#pragma once

#include <array>
#include <cstdint>

class CVM;

/// A place in compiled code.
using Position = const uint8_t*;

// Handlers come in two forms.
//
// A simple handler takes the machine. The position lies in the frame, where it reads its operands and where
// calls, errors and the debugger find it and may move it.
//
// A direct handler gets the position behind the opcode in a register and answers where to go on. The handlers
// of which tight loops consist have this form.
typedef void FormeSimple(CVM& vm) __attribute__((regparm(1)));
typedef Position FormeDirecte(CVM& vm, Position p) __attribute__((regparm(2)));

/// The handlers of a code format, by opcode.
using TableInstructions = std::array<FormeDirecte*, 256>;
