#pragma once

#include "platform/text/bounded.h"

// Inside the layer only.

namespace platform {

/// A finite real without its sign, in the form e, f or g of the printf family. Rounds half away from zero;
/// at most 1100 decimals, more than any real has. `lowest`: the first exponent that g writes plainly.
void put_real(Bounded<char>& out, double magnitude, char form, int precision, bool alternate,
              int lowest = -4);

}  // namespace platform
