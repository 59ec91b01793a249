#pragma once

#include "kovalin/currencies.h"

/// At library end.
void LibereTauxDeChange();
